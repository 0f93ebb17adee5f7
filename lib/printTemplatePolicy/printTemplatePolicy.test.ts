// Layouts that come from people and from older versions: what is kept, what is refused, and what prints in the end.
import { expect, test } from "vitest";
import { validateCanvas } from "./canvasValidation.js";
import { createClarityCanvas } from "./clarityCanvas.js";
import { type PrintCanvas, type PrintElement, safePrintImage, sanitizeCanvas } from "./printCanvas.js";
import { getPrintDescriptor, getPrintFields, PRINT_DOCUMENTS, paperDimensions } from "./printDocuments.js";
import { readPrintField, resolvePrintText } from "./printText.js";
import { changeTemplateEntry, selectedCanvas, type TemplateEntry } from "./templateEntry.js";

/**
 * Builds the layout anew at each call, so no case can spoil it for the next. The throw also tells
 * the compiler that null is ruled out.
 */
const invoice = () => {
  const canvas = createClarityCanvas("invoice");
  if (!canvas) throw new Error("There is no layout for invoices.");
  return canvas;
};
/**
 * The change is laid over the element one level deep: a given style replaces the whole style. An
 * id that matches nothing leaves the layout as it was, and the case would then test nothing.
 */
const withChange = (id: string, change: object) => ({
  ...invoice(),
  elements: invoice().elements.map((element) => (element.id === id ? { ...element, ...change } : element)),
});
const withElement = (element: object) => ({ ...invoice(), elements: [...invoice().elements, element] });
/**
 * Covers x from 8 to 204 and y from 40 to 70, ending just above the invoice's line-items at 72.
 * The party's name, the date and the currency lie within it, which the contrast cases below depend
 * on.
 */
const shape = { id: "shape", type: "shape", x: 8, y: 40, w: 196, h: 30 };

test("every layout that the program brings may be printed", () => {
  // The last type is not in the catalogue; it stands for lists that are recognised by the pattern
  // of their key alone.
  for (const documentType of [...Object.keys(PRINT_DOCUMENTS), "table_open_items_0a1b2c3d"]) {
    for (const current of [false, true]) {
      // The second argument of expect names the document type when a case of this loop fails.
      expect(validateCanvas(createClarityCanvas(documentType, { current }), documentType).errors, documentType).toEqual(
        [],
      );
    }
  }
  // A missing layout or element gives four undefined values, so the comparison fails with a
  // readable difference instead of an exception.
  const place = (documentType: string, wanted: string) => {
    const { x, y, w, h } = createClarityCanvas(documentType)?.elements.find(({ id }) => id === wanted) ?? {};
    return [x, y, w, h];
  };
  // On upright A4 the table ends at 8 + 194 = 202 of 210 mm, which leaves the same 8 mm on the
  // right as on the left.
  expect(place("invoice", "line-items")).toEqual([8, 72, 194, 163]);
  // The register lies on landscape A4: 209 + 80 = 289 of 297 mm across, and 152 + 42 = 194 of 210
  // mm down.
  expect(place("journalRegister", "financial-totals")).toEqual([209, 152, 80, 42]);
  expect(place("receipt", "line-items")).toEqual([8, 56, 194, 42]);
});

// Each row lists all the errors expected, in order: a string must match whole, a pattern in part.
// The invoice layout has 16 elements, so 85 more make 101, and an added one without a usable id is
// called "element-16", counted from zero. Limits are tried just past their edge: 4.999 for the
// margin, 89 for a table that needs 90. A filled shape counts as the background of text even when
// it comes after it in the list, and where two shapes cover the same place the later one decides.
test.each<[what: string, raw: unknown, errors: unknown[]]>([
  ["a text", "invoice", ["Unknown document type or invalid layout."]],
  [
    "101 elements",
    {
      ...invoice(),
      elements: [...invoice().elements, ...Array.from({ length: 85 }, (_, at) => ({ ...shape, id: `s${at}` }))],
    },
    [/^Unsupported layout schema/],
  ],
  ["an older schema", { ...invoice(), schemaVersion: "2" }, [/^Unsupported layout schema/]],
  ["an unknown element", withElement({ type: "component" }), [/^Unsupported layout schema/]],
  ["a place as text", withChange("party-label", { x: "8" }), []],
  ["a place off the sheet", withChange("party-label", { x: 400 }), [/beyond the printable margin/, /invalid geometry/]],
  ["no place", withChange("masthead-rule", { x: undefined }), ["masthead-rule has invalid geometry."]],
  ["a hair over the margin", withChange("masthead-rule", { x: 4.999 }), [/^masthead-rule extends beyond/]],
  ["an id with a blank", withElement({ ...shape, id: "my shape" }), ["element-16 has invalid geometry."]],
  ["an unknown field", withChange("party-label", { text: "{{ party.iban }}" }), ["Unknown field: party.iban."]],
  ["a document without its number", withChange("document-number", { field: "document.title" }), [/^Document identity/]],
  ["a narrow table", withChange("line-items", { w: 89 }), [/^The line-items region must be at least 90 × 24 mm/]],
  ["a missing block", withChange("currency", { role: "" }), ["Exactly one protected currency block is required."]],
  [
    "a note over the totals",
    withElement({ id: "note", type: "text", x: 150, y: 250, w: 20, h: 5, placement: "first" }),
    ["note overlaps protected block financial-totals."],
  ],
  [
    "white on white",
    withChange("party-name", { style: { color: "#ffffff" } }),
    ["party-name needs readable text contrast (at least 4.5:1)."],
  ],
  [
    "dark on dark",
    withElement({ ...shape, style: { fill: "#1d2d2e" } }),
    [/^party-name needs/, /^document-date/, /^currency/],
  ],
  [
    "dark on dark under a light shape",
    {
      ...invoice(),
      elements: [
        { ...shape, style: { fill: "#000000" } },
        { ...shape, id: "light", style: { fill: "#ffffff" } },
        ...invoice().elements,
      ],
    },
    [],
  ],
  [
    "a picture from elsewhere",
    withElement({ ...shape, id: "p", type: "image", src: "https://a.example/b.png" }),
    [/^p must use a safe/, /^p overlaps/, /^p overlaps/, /^p overlaps/],
  ],
])("a layout with %s is judged", (_what, raw, errors) =>
  expect(validateCanvas(raw, "invoice").errors).toEqual(
    errors.map((error) => (error instanceof RegExp ? expect.stringMatching(error) : error)),
  ),
);

test("a layout of nonsense becomes an empty one, and placeholders without an end hold nobody up", () => {
  // An object with a length is not an array, so its elements are dropped, and a paper that is no
  // object falls back to upright A4.
  expect(sanitizeCanvas({ paper: 5, elements: { length: 3 } }, "bill")).toEqual({
    ...{ schemaVersion: 2, documentType: "bill", elements: [] },
    paper: { size: "A4", orientation: "portrait" },
  });
  // Two braces and 1990 blanks that never close. A pattern with optional blanks around the name
  // could divide them in very many ways before giving up; the present one has a single way to read
  // them.
  const text = `{{${" ".repeat(1990)}`;
  const started = performance.now();
  expect(resolvePrintText(text, "bill", {})).toBe(text);
  // A generous bound: it is there to catch runaway backtracking, not to measure speed.
  expect(performance.now() - started).toBeLessThan(1000);
});

// A refused source becomes an empty text. Browsers take "//" at the start for another host and
// treat a backslash like a slash, so both forms would leave the site although they look like local
// paths.
test.each([
  ["data:image/png;base64,AAAA", true],
  ["data:image/svg+xml;base64,AAAA", false],
  ["/logo.png", true],
  ["//evil.example/logo.png", false],
  ["/\\evil.example", false],
  ["/my logo.png", false],
  [7, false],
])("the picture %j may be printed: %j", (source, isSafe) => expect(safePrintImage(source)).toBe(isSafe ? source : ""));

test("fields are read from the document alone", () => {
  const context = { company: { name: 1234.5 }, document: { dueDate: "1 May" }, party: "" };
  // In turn: a number becomes text, an object has no text of its own, a path ends where a value is
  // no object, and "constructor" is barred by name.
  expect(
    ["company.name", "company", "party.name", "company.constructor.name"].map((path) => readPrintField(context, path)),
  ).toEqual(["1234.5", "", "", ""]);
  // The unknown field vanishes together with its braces, while single braces are no placeholder
  // and stay.
  expect(resolvePrintText("Due {{ document.dueDate }}{{company.toString}} {x}", "invoice", context)).toBe(
    "Due 1 May {x}",
  );
  expect([
    getPrintFields("invoice").at(-1)?.id,
    getPrintFields("invoice").length,
    getPrintFields("expense").length,
  ]).toEqual(["customer.email", 33, 29]);
  // Refused in turn for being merely inherited, for a capital letter, for an empty middle part and
  // for seven hex digits instead of eight.
  expect(["constructor", "table_A_0a1b2c3d", "table__0a1b2c3d", "table_a_0a1b2c3"].map(getPrintDescriptor)).toEqual([
    null,
    null,
    null,
    null,
  ]);
  expect(paperDimensions({ size: "Letter", orientation: "landscape" })).toEqual({ width: 279.4, height: 215.9 });
});

/**
 * Revision 0 is what an entry not yet made has, so this fits only a first save. The blanks around
 * the name are there to show that they get trimmed.
 */
const save = { action: "save", expectedRevision: 0, id: "main", name: " Main ", layout: invoice(), makeDefault: true };
/**
 * Lacks the identity block that printing requires, yet may still be saved as a draft.
 */
const withoutNumber = withChange("document-number", { role: "" });
/**
 * Supplies the entry's current revision, or 0 for none. The operation is spread afterwards, so a
 * case can set a stale revision of its own.
 */
const change = (entry: unknown, operation: object, scope: "company" | "personal" = "company") =>
  changeTemplateEntry(
    entry,
    "invoice",
    { expectedRevision: (entry as TemplateEntry | null)?.revision ?? 0, ...operation },
    { scope, actor: "user:1" },
  );

test("versions are only ever added, and one of them prints", () => {
  let entry = change(null, save);
  expect(entry).toMatchObject({ revision: 1, selection: { id: "main", version: 1 }, templates: [{ name: "Main" }] });
  // Saved without becoming the default, so the incomplete layout is accepted as version 2 while
  // version 1 goes on printing.
  entry = change(entry, { ...save, expectedRevision: 1, makeDefault: false, layout: withoutNumber });
  expect(entry.selection).toEqual({ id: "main", version: 1 });
  // Selecting checks the layout in full, which the draft fails; entry is not assigned here and
  // stays at revision 2.
  expect(() => change(entry, { action: "select", id: "main", version: 2 })).toThrow(/protected identity block/);
  // Restoring copies version 1 to the end as version 3 instead of going back to it. The version
  // may come as text.
  entry = change(entry, { action: "restore", id: "main", version: "1" });
  expect(entry).toMatchObject({ revision: 3, selection: { id: "main", version: 3 } });

  const prints = (
    personal: Record<string, TemplateEntry>,
    company: Record<string, TemplateEntry>,
  ): PrintCanvas | null => selectedCanvas({ personal, company }, "invoice");
  const inherit = change(null, { action: "inherit" }, "personal");
  // Points at a version that does not exist.
  const missing: TemplateEntry = { ...entry, selection: { id: "main", version: 9 } };
  expect(prints({}, { invoice: entry })).toEqual(invoice());
  expect(prints({ invoice: inherit }, { invoice: entry })).toEqual(invoice());
  // A personal "original" is a choice in its own right and overrules the company's layout; only
  // "inherit" passes the question on.
  expect(prints({ invoice: change(null, { action: "original" }, "personal") }, { invoice: entry })).toBeNull();
  // A broken personal choice prints the original and does not fall back on the company's.
  expect(prints({ invoice: missing }, { invoice: entry })).toBeNull();
});

/**
 * Fills an entry up to the limits on layouts and versions. Each layout keeps just its first
 * element, so that the limit on storage is not what refuses first.
 */
const full = (layouts: number, versions: number): TemplateEntry => ({
  ...{ revision: 7, selection: "original" },
  templates: Array.from({ length: layouts }, (_, index) => ({
    ...{ id: index === 0 ? "main" : `other-${index}`, name: "A layout" },
    versions: Array.from({ length: versions }, (_version, at) => ({
      ...{ number: at + 1, createdAt: "", actor: "" },
      layout: { ...invoice(), elements: invoice().elements.slice(0, 1) as PrintElement[] },
    })),
  })),
});

// Some rows break two rules at once to pin down which is reported: a bad layout before a bad id,
// and too many layouts before a missing name. The revision "0" fails because text never equals a
// number here. In the last row 3 × 20 versions share one layout in memory, but JSON writes it out
// 60 times, which passes the storage limit.
test.each<[entry: TemplateEntry | null, operation: object, refusal: string | RegExp, status: number]>([
  [null, { ...save, expectedRevision: "0" }, /^This print layout changed on another device/, 409],
  [full(1, 1), save, /^This print layout changed on another device/, 409],
  [null, { ...save, layout: withoutNumber, id: "not an id" }, "Exactly one protected identity block is required.", 400],
  [null, { ...save, id: "not an id" }, "Invalid layout identity.", 400],
  [null, { ...save, name: " " }, "Give the layout a name.", 400],
  [
    full(12, 1),
    { ...save, expectedRevision: 7, id: "new", name: "" },
    "The document already has 12 named layouts.",
    400,
  ],
  [full(1, 30), { ...save, expectedRevision: 7 }, /^The layout has 30 saved revisions/, 400],
  [null, { action: "inherit" }, "Company defaults cannot inherit a personal layout.", 400],
  [null, { action: "delete" }, "Unknown print layout operation.", 400],
  [
    {
      ...full(1, 1),
      templates: Array(3).fill({ ...save, versions: Array(20).fill({ number: 1, layout: invoice() }) }),
    },
    { ...save, expectedRevision: 7 },
    /exceeds the safe storage limit/,
    400,
  ],
])("a change of layout is refused: case %#", (entry, operation, refusal, status) => {
  // The copy shows afterwards that a refused operation left the entry it was given untouched.
  const before = structuredClone(entry);
  expect(() => change(entry, operation)).toThrow(
    expect.objectContaining({
      status,
      message: typeof refusal === "string" ? refusal : expect.stringMatching(refusal),
    }),
  );
  expect(entry).toEqual(before);
});
