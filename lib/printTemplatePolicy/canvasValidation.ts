// Says why a layout may not be printed: blocks that are missing, hidden, cut off or unreadable would make a document worthless.
import { recordOf } from "../isRecord.js";
import {
  isKnownElement,
  looseNumber,
  maximumElements,
  type PrintCanvas,
  type PrintElement,
  type PrintRole,
  sanitizeCanvas,
  TEMPLATE_SCHEMA_VERSION,
} from "./printCanvas.js";
import { getPrintFields, paperDimensions, TRANSACTION_TYPES } from "./printDocuments.js";
import { fieldsNamedIn } from "./printText.js";

/**
 * Cleans a raw layout first, then judges the cleaned elements, and goes back to the raw ones to
 * find what the cleaning had to change. The checks return lists of messages, empty when nothing is
 * wrong, so one finding does not hide another. Checks made for each element also run on drafts;
 * the one that counts the protected blocks and looks for things lying over them is left to
 * finished layouts.
 */
type Box = Pick<PrintElement, "x" | "y" | "w" | "h">;

/**
 * The side value holds for the top edge too. On a sheet of 210 × 297, a block may reach 205 across
 * and 289 down.
 */
const margin = { side: 5, bottom: 8 };
const pageKinds = ["only", "first", "middle", "last"] as const;

/**
 * Roles tied to one field. Lines and totals are missing here because they are held to a type and a
 * least size instead.
 */
const boundFields: Partial<Record<PrintRole, [field: string, subject: string]>> = {
  identity: ["document.number", "Document identity"],
  status: ["document.status", "Record status"],
  party: ["party.name", "party"],
  date: ["document.date", "date"],
  currency: ["document.currency", "currency"],
};

/** A draft may still lack its protected blocks, or have something lying over them. */
export function validateCanvas(
  raw: unknown,
  documentType: string,
  { draft = false } = {},
): { layout: PrintCanvas | null; errors: string[] } {
  const layout = sanitizeCanvas(raw, documentType);
  if (!layout) return { layout, errors: ["Unknown document type or invalid layout."] };
  // The raw value is surely an object here, as the sanitizer returns null for anything else.
  const { schemaVersion, elements }: Record<string, unknown> = Object(raw);
  const rawElements: unknown[] = Array.isArray(elements) ? elements : [];
  // The raw values are tested because the cleaned layout would pass every time: it carries the
  // current version, has lost unknown types and is cut to the maximum number of elements.
  const errors = [
    ...(schemaVersion === TEMPLATE_SCHEMA_VERSION &&
    Array.isArray(elements) &&
    elements.length <= maximumElements &&
    elements.every(isKnownElement)
      ? []
      : ["Unsupported layout schema or element type."]),
    ...layout.elements.flatMap((element, index) => [
      ...(layout.elements.findIndex(({ id }) => id === element.id) < index
        ? [`Duplicate element ID: ${element.id}.`]
        : []),
      ...geometryErrors(element, rawElements, layout),
      ...contentErrors(element, documentType),
      ...bindingErrors(element),
      ...contrastErrors(element, layout.elements),
    ]),
    ...(draft ? [] : protectionErrors(layout)),
  ];
  // Some messages name no element, such as the one on the line-items region, and may arise several
  // times; the set keeps the first of each.
  return { layout, errors: [...new Set(errors)] };
}

function geometryErrors(element: PrintElement, rawElements: unknown[], { paper }: PrintCanvas): string[] {
  const { id, x, y, w, h } = element;
  const { width, height } = paperDimensions(paper);
  // Takes up the error of binary fractions, where 0.1 + 0.2 comes out slightly above 0.3.
  const tolerance = 0.001;
  const isInside =
    x >= margin.side &&
    y >= margin.side &&
    x + w <= width - margin.side + tolerance &&
    y + h <= height - margin.bottom + tolerance;
  // What had to be moved to fit is not where its author put it.
  const given = rawElements.map(recordOf).find((entry) => entry.id === id);
  // A width of 400 was cut to 356 and is reported, while the text "50" reads as 50 and passes. A
  // missing side fails even though it got a default, and so does an element whose own ID was
  // replaced, as no raw entry is found for it.
  const isAsGiven =
    given && (["x", "y", "w", "h"] as const).every((side) => looseNumber(given[side]) === element[side]);
  return [
    ...(isInside ? [] : [`${id} extends beyond the printable margin.`]),
    ...(isAsGiven ? [] : [`${id} has invalid geometry.`]),
  ];
}

function contentErrors({ id, type, src, field, text }: PrintElement, documentType: string): string[] {
  const known = new Set(getPrintFields(documentType).map((printField) => printField.id));
  const unknown = fieldsNamedIn(text).filter((name) => !known.has(name));
  return [
    ...(type === "image" && !src ? [`${id} must use a safe local image or encoded PNG/JPEG/WebP/GIF.`] : []),
    ...(type === "variable" && !known.has(field) ? [`${id} has an unavailable field binding.`] : []),
    ...unknown.map((name) => `Unknown field: ${name}.`),
  ];
}

function bindingErrors({ type, role, field, placement, w, h }: PrintElement): string[] {
  const errors = [];
  // An element without a role, or with one that has no fixed field, leaves both names undefined
  // and skips the check.
  const [boundField, subject] = (role && boundFields[role]) || [];
  if (boundField && !(type === "variable" && field === boundField && placement === "every")) {
    errors.push(`${subject} must remain bound and repeat on every page.`);
  }
  // Type and role must come together: a table without the role is refused, and so is the role on
  // another type. The totals below follow the same pattern.
  const isTable = type === "table" && role === "lines" && placement === "every" && w >= 90 && h >= 24;
  if ((type === "table" || role === "lines") && !isTable) {
    errors.push("The line-items region must be at least 90 × 24 mm and repeat on every page.");
  }
  const isTotals = type === "totals" && role === "totals" && placement === "last" && w >= 55 && h >= 22;
  if ((type === "totals" || role === "totals") && !isTotals) {
    errors.push("The protected totals must appear on the last page.");
  }
  return errors;
}

function contrastErrors(element: PrintElement, elements: readonly PrintElement[]): string[] {
  const { id, role, style } = element;
  if (!role) return [];
  // Each kind of page is judged by itself, as backdrops differ. White text on every page over a
  // dark band on the first passes there, but fails on a middle page, where it stands on white
  // paper.
  const isReadable = pageKinds
    .filter((kind) => appearsOn(element, kind))
    .flatMap((kind) =>
      backgroundsOf(
        element,
        elements.filter((other) => appearsOn(other, kind)),
      ),
    )
    .every((background) => contrastRatio(style.color, background) >= 4.5);
  const isHidden = style.fill.toLowerCase() === style.color.toLowerCase();
  return [
    ...(isReadable ? [] : [`${id} needs readable text contrast (at least 4.5:1).`]),
    ...(isHidden ? [`${id} must use readable foreground and background colors.`] : []),
  ];
}

/** Every colour that may lie right behind the element's text. */
function backgroundsOf(element: PrintElement, elements: readonly PrintElement[]): string[] {
  if (element.style.fill !== "transparent") return [element.style.fill];
  const behind = elements.filter(
    (other) => other.type === "shape" && other.style.fill !== "transparent" && overlap(other, element),
  );
  // The last shape that covers the whole element hides those before it, so only it and the later
  // ones count. With none, the index is -1: white paper and all the shapes behind are taken.
  const covering = behind.findLastIndex((shape) => contains(shape, element));
  return [behind[covering]?.style.fill ?? "#ffffff", ...behind.slice(covering + 1).map(({ style }) => style.fill)];
}

function protectionErrors({ documentType, elements }: PrintCanvas): string[] {
  const isTransaction = TRANSACTION_TYPES.includes(documentType);
  const required = ["identity", "status", "lines", "totals", ...(isTransaction ? ["party", "date", "currency"] : [])];
  const missing = required.filter((role) => elements.filter((element) => element.role === role).length !== 1);
  // Shapes are painted beneath everything else, so they cannot hide a protected block.
  const contents = elements.filter(({ type }) => type !== "shape");
  // Placement is ignored on purpose of the one-page document, which shows every element: blocks
  // for the first and the last page would meet there. Two protected blocks that overlap are
  // reported once from each side.
  const overlaps = elements
    .filter(({ role }) => role)
    .flatMap((block) =>
      contents
        .filter((other) => other.id !== block.id && overlap(block, other))
        .map((other) => `${other.id} overlaps protected block ${block.id}.`),
    );
  return [...missing.map((role) => `Exactly one protected ${role} block is required.`), ...overlaps];
}

function appearsOn({ placement }: PrintElement, kind: (typeof pageKinds)[number]): boolean {
  return kind === "only" || placement === "every" || placement === kind;
}

/** Blocks that touch, or nearly so, do not overlap. */
function overlap(a: Box, b: Box): boolean {
  const slack = 0.3;
  // Both ends must reach past each other by more than the slack. A block from 0 to 10 and one
  // starting at 9.8 share 0.2 and pass; starting at 9.5, they overlap.
  const meet = (start: number, length: number, otherStart: number, otherLength: number) =>
    start + length - otherStart > slack && otherStart + otherLength - start > slack;
  return meet(a.x, a.w, b.x, b.w) && meet(a.y, a.h, b.y, b.h);
}

function contains(outer: Box, inner: Box): boolean {
  return (
    outer.x <= inner.x &&
    outer.y <= inner.y &&
    outer.x + outer.w >= inner.x + inner.w &&
    outer.y + outer.h >= inner.y + inner.h
  );
}

/** As the web's accessibility rules (WCAG 2) measure it. */
function contrastRatio(color: string, background: string): number {
  // Sorting makes the order of the two colours irrelevant. Black and white give 1.05 / 0.05 = 21,
  // equal colours give 1.
  const [darker = 0, lighter = 0] = [luminance(color), luminance(background)].sort((a, b) => a - b);
  return (lighter + 0.05) / (darker + 0.05);
}

function luminance(color: string): number {
  // Expects the form #rrggbb and skips the "#". The word "transparent" would end in NaN, which is
  // why callers filter it out first.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(color.slice(start, start + 2), 16) / 255;
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
