// What decides how a document looks on paper: where pages end, how notes are cut, and which amounts it shows.
import { expect, test } from "vitest";
import { documentLanguagePack } from "../../i18n/documentLanguage.js";
import { documentFormatter } from "../../lib/documentFormatter.js";
import { invoicePrintDocument } from "./businessDocuments.js";
import { paginatePrintSections } from "./paginatePrintSections.js";
import { buildPrintDocument } from "./printDocument.js";
import { normalizePrintResult } from "./printResult.js";

/**
 * One part feeds both arguments of the paginator: it is passed whole as a section's measure, while
 * the number of its rows and `startNewPage` shape the section itself.
 */
type Part = { header: number; rows: number[]; startNewPage?: boolean };

// Expected pages list their rows as "section:row"; a string in their place is the pattern of the
// error. In the first case 10 + 40 + 40 fills 90 of 100, and a third row would make 130, so it
// opens a new page with the head counted again: 10 + 40.
test.each<[what: string, parts: Part[], height: number, pages: string[][] | string]>([
  [
    "the head is repeated where a section goes on",
    [{ header: 10, rows: [40, 40, 40] }],
    100,
    [["0:0", "0:1"], ["0:2"]],
  ],
  [
    "the second section's head takes room on the first page",
    [
      { header: 10, rows: [30] },
      { header: 10, rows: [30, 30] },
    ],
    100,
    [["0:0", "1:0"], ["1:1"]],
  ],
  [
    "a section begins a page of its own, unless nothing stands before it",
    [
      { header: 10, rows: [], startNewPage: true },
      { header: 10, rows: [30], startNewPage: true },
      { header: 10, rows: [30], startNewPage: true },
    ],
    100,
    [["1:0"], ["2:0"]],
  ],
  ["a document without rows has one page", [{ header: 10, rows: [] }], 100, [[]]],
  ["a row must fit with its head", [{ header: 10, rows: [95] }], 100, /taller than its printable area/.source],
  ["a region needs a height", [{ header: 10, rows: [5] }], 0, /no usable height/.source],
])("%s", (_what, parts, height, expected) => {
  const { sections } = buildPrintDocument({
    sections: parts.map(({ rows, startNewPage }) => ({
      startNewPage,
      columns: [],
      rows: rows.map(() => ({ values: [] })),
    })),
  });
  // Kept as a function, because `toThrow` must make the call itself to catch the error.
  const paginate = () =>
    paginatePrintSections(sections, parts, height).map((page) => page.map(({ section, row }) => `${section}:${row}`));
  if (typeof expected === "string") expect(paginate).toThrow(new RegExp(expected));
  else expect(paginate()).toEqual(expected);
});

// Lengths are in UTF-16 units, but the cut counts whole signs: 261 emoji become 260 and 1, which
// measure 520 and 2. In the third case the space stays with the word before it, giving 201, and
// 201 + 100 exceeds 260, so the second word starts a new line.
test.each([
  ["  ", []],
  ["x".repeat(600), [260, 260, 80]],
  [`${"a".repeat(200)} ${"b".repeat(100)}`, [201, 100]],
  ["😀".repeat(261), [520, 2]],
])("notes are cut between words, and never within a sign: %s", (notes, lengths) => {
  // Blank notes make no section at all, so `section` is undefined here and the fallback below
  // yields the empty list.
  const [section] = buildPrintDocument({ notes }).sections;
  expect((section?.rows ?? []).map(({ values }) => values[0]?.length)).toEqual(lengths);
});

test("an invoice prints its own currency, its draft state and what was paid in each currency", () => {
  const pack = { ...documentLanguagePack("en"), ...documentFormatter("en-US") };
  // `isDraft` must win over `statusLabel`: the page is expected to say "Draft", not "Sent", and to
  // show "DRAFT" as its number.
  const invoice = {
    currencyCode: "USD",
    isDraft: true,
    statusLabel: "Sent",
    lines: [{ id: 7, description: "DC cable", unitPrice: 62, lineTotal: 124, quantity: 2 }],
    showPaymentDetails: true,
    paymentBreakdown: [["AFN", 700]] as const,
  };
  const figures = { subtotal: 124, discount: 0, total: 124, paidTotal: 10, remaining: 114 };
  const printed = invoicePrintDocument(invoice, pack, figures);
  expect(printed.type).toBe("invoice");
  expect(printed.context.document).toMatchObject({ number: "DRAFT", status: "Draft", currency: "USD" });
  // The AFN payment keeps its own currency and stands in a separate section, as a row with a
  // single value.
  expect(printed.sections.map(({ rows }) => rows.map(({ values }) => values))).toEqual([
    [["1", "DC cable", "2", "USD 62.00", "USD 124.00"]],
    [["Paid (AFN): AFN 700.00"]],
  ]);
  // `paidTotal` and `remaining` come out under the keys `paid` and `balance`. `toEqual` also fails
  // on an extra total.
  expect(printed.context.totals).toEqual({
    ...{ subtotal: "USD 124.00", discount: "USD 0.00", total: "USD 124.00", paid: "USD 10.00", balance: "USD 114.00" },
  });
});

// A cancellation may be known only by its reason, in either spelling, and then carries no error. A
// missing answer counts as a failure with the general message, as no fallback is passed.
test.each([
  [{ success: true, filePath: "a.pdf" }, "success", null],
  [{ success: false, cancelled: true }, "cancelled", null],
  [{ success: false, failureReason: "Print job canceled" }, "cancelled", null],
  [{ success: false, failureReason: "Printer on fire" }, "failure", "Printer on fire"],
  [undefined, "failure", "The print action could not be completed."],
])("the answer %j of a print is a %s", (answer, status, error) =>
  expect(normalizePrintResult(answer)).toMatchObject({ status, error }),
);
