// The layout that the program brings for every kind of document: the one that people start from when they design their own.
import {
  type PrintCanvas,
  type PrintElement,
  type PrintStyle,
  sanitizeCanvas,
  TEMPLATE_SCHEMA_VERSION,
} from "./printCanvas.js";
import { getPrintDescriptor, paperDimensions } from "./printDocuments.js";

/**
 * Computes the standard layout from the size of the sheet, lays a dark band under the masthead if
 * asked to, and passes the result through the same sanitizer as any other layout. Blocks state
 * only what differs from the sanitizer's defaults, so one without a placement stands on every
 * page. Their roles, sizes and gaps have to stay within what the canvas validation accepts, or the
 * layout counts as one that may not be printed.
 */
type Block = Pick<PrintElement, "id" | "type" | "x" | "y" | "w" | "h"> &
  Partial<Omit<PrintElement, "style">> & { style: Partial<PrintStyle> };

/**
 * Types not listed get "Party". Each label must also be among the sanitizer's standard labels, or
 * its systemText is emptied and the label can no longer be translated.
 */
const partyLabels: Readonly<Record<string, string>> = {
  invoice: "Bill to",
  bill: "Vendor",
  receipt: "Received from",
  payment: "Paid to",
  expense: "Paid to",
};
const brand = "#205f64";
const panel = "#edf4f2";
const closing = "Thank you for your business";

/** With `current`, the masthead stands on a dark band. Null for unknown documents. */
export function createClarityCanvas(documentType: string, { current = false } = {}): PrintCanvas | null {
  const descriptor = getPrintDescriptor(documentType);
  if (!descriptor) return null;
  const paper = { size: descriptor.paper, orientation: descriptor.orientation };
  const isSmall = paper.size === "A5";
  const blocks = blocksFor(paperDimensions(paper), isSmall, partyLabels[documentType] ?? "Party");
  const elements = current ? onDarkBand(blocks, isSmall) : blocks;
  // Sanitizing also enforces limits: a font size below 8 would be raised to 8 here without notice.
  return sanitizeCanvas({ schemaVersion: TEMPLATE_SCHEMA_VERSION, paper, elements }, documentType);
}

function blocksFor(
  { width, height }: { width: number; height: number },
  isSmall: boolean,
  partyLabel: string,
): Block[] {
  /** A5 and larger sheets differ in a few measures. */
  const either = (small: number, large: number) => (isSmall ? small : large);
  // Leaves 8 mm free on either side: 194 of a width of 210.
  const usable = width - 16;
  const left = 8;
  // The right column is 80 wide and ends 8 before the edge, so on a width of 210 it runs from 122
  // to 202.
  const right = width - 88;
  const top = either(56, 72);
  // Where the totals begin. The table stops 4 mm above: on a sheet 297 high, it runs from 72 to
  // 235 and the totals from 239 to 281.
  const end = height - either(46, 58);
  const bold = { fontWeight: 700 };
  // Without "as const", the value would widen to a plain string and no longer fit the style's
  // type.
  const atEnd = { align: "end" } as const;
  // The rule has to stay first, because the dark band takes its width from the first block. Number
  // and status share a row: one ends 40 mm before the right edge, the other starts at 38. The
  // closing texts are 88 narrower than the usable width, which keeps them 8 mm clear of the
  // totals.
  return [
    {
      ...{ id: "masthead-rule", type: "shape", shape: "line", x: left, y: either(27, 35), w: usable, h: 1 },
      style: { borderWidth: 0.4, borderColor: brand },
    },
    {
      ...{
        id: "company-name",
        type: "variable",
        field: "company.name",
        x: left,
        y: 9,
        w: 0.53 * usable,
        h: either(8, 12),
      },
      style: { ...bold, fontSize: either(14, 18) },
    },
    {
      ...{ id: "company-address", type: "variable", field: "company.address" },
      ...{ x: left, y: either(18, 24), w: 0.53 * usable, h: either(6, 8) },
      style: { fontSize: 8 },
    },
    {
      ...{ id: "document-title", type: "variable", field: "document.title", x: right, y: 9, w: 80, h: either(8, 12) },
      style: { ...bold, ...atEnd, fontSize: either(15, 20) },
    },
    {
      ...{ id: "document-number", type: "variable", field: "document.number", role: "identity" },
      ...{ x: right, y: either(18, 24), w: 48, h: 8 },
      style: { ...atEnd, fontSize: 8, font: "mono" },
    },
    {
      ...{ id: "record-status", type: "variable", field: "document.status", role: "status" },
      ...{ x: width - 38, y: either(18, 24), w: 30, h: 6 },
      style: { ...bold, ...atEnd, fontSize: 8 },
    },
    {
      ...{ id: "party-label", type: "text", text: partyLabel, systemText: partyLabel },
      ...{ x: left, y: either(29, 40), w: 0.52 * usable, h: 5 },
      style: { ...bold, fontSize: 8 },
    },
    {
      ...{ id: "party-name", type: "variable", field: "party.name", role: "party" },
      ...{ x: left, y: either(34, 46), w: 0.52 * usable, h: either(12, 16) },
      style: bold,
    },
    {
      ...{ id: "document-date", type: "variable", field: "document.date", role: "date" },
      ...{ x: right, y: either(30, 40), w: 40, h: 7 },
      style: { fontSize: 9 },
    },
    {
      ...{ id: "currency", type: "variable", field: "document.currency", role: "currency" },
      ...{ x: width - 43, y: either(30, 40), w: 35, h: 7 },
      style: { ...atEnd, fontSize: 9 },
    },
    {
      ...{
        id: "reference",
        type: "variable",
        field: "document.reference",
        x: right,
        y: either(39, 50),
        w: 80,
        h: either(11, 16),
      },
      style: { fontSize: 8, font: "mono" },
    },
    {
      ...{ id: "line-items", type: "table", role: "lines", x: left, y: top, w: usable, h: end - top - 4 },
      style: { fontSize: 9, fill: panel },
    },
    {
      ...{ id: "financial-totals", type: "totals", role: "totals", placement: "last" },
      ...{ x: right, y: end, w: 80, h: either(32, 42) },
      style: { fontSize: 9, fill: panel, borderWidth: 0.3, borderColor: brand },
    },
    {
      ...{ id: "closing-text", type: "text", text: closing, systemText: closing, placement: "last" },
      ...{ x: left, y: end + 3, w: usable - 88, h: 18 },
      style: { fontSize: 8 },
    },
    {
      ...{ id: "signature-rule", type: "shape", shape: "line", placement: "last" },
      ...{ x: left, y: height - 16, w: usable - 88, h: 1 },
      style: { borderWidth: 0.2 },
    },
    {
      ...{ id: "signature-label", type: "text", text: "Prepared by / Authorized by", placement: "last" },
      ...{ x: left, y: height - 14, w: usable - 88, h: 6 },
      style: { fontSize: 8 },
    },
  ];
}

function onDarkBand(blocks: Block[], isSmall: boolean): Block[] {
  // These blocks turn white, so each must lie wholly within the band. If one reached beyond it,
  // the contrast check would also count the white paper behind it and refuse the number or the
  // status.
  const masthead = ["company-name", "company-address", "document-title", "document-number", "record-status"];
  const { w = 0 } = blocks[0] ?? {};
  // The band comes first, as later shapes are painted above earlier ones. It ends at 34, or at 26
  // on A5, 1 mm above the rule.
  return [
    {
      ...{ id: "current-brand-band", type: "shape", shape: "rect", x: 8, y: 7, w, h: isSmall ? 19 : 27 },
      style: { fill: "#1d2d2e" },
    },
    ...blocks.map((block) =>
      masthead.includes(block.id) ? { ...block, style: { ...block.style, color: "#ffffff" } } : block,
    ),
  ];
}
