// The layout of a printed document: which elements stand where on the sheet, in millimetres. It holds no values and runs nothing.
import { recordOf } from "../isRecord.js";
import { shortened } from "../shortened.js";
import { getPrintDescriptor, type Paper } from "./printDocuments.js";

export const TEMPLATE_SCHEMA_VERSION = 2;
export const maximumElements = 100;

const elementTypes = ["text", "variable", "shape", "table", "totals", "logo", "image"] as const;
const roles = ["identity", "status", "lines", "totals", "party", "date", "currency"] as const;
const placements = ["first", "last", "every"] as const;
const standardLabels = [
  ...["Bill to", "Vendor", "Paid to", "Received from", "Party"],
  ...["Thank you for your business", "Prepared by", "Authorized by"],
];

export type PrintElementType = (typeof elementTypes)[number];
/** Marks a block without which the document would not be one: its number, its lines, its totals. */
export type PrintRole = (typeof roles)[number];

export type PrintStyle = {
  /** In points. */
  fontSize: number;
  fontWeight: number;
  font: "sans" | "serif" | "mono";
  color: string;
  fill: string;
  borderColor: string;
  borderWidth: number;
  align: "start" | "center" | "end";
};

export type PrintElement = {
  id: string;
  type: PrintElementType;
  locked: boolean;
  role: PrintRole | "";
  x: number;
  y: number;
  w: number;
  h: number;
  text: string;
  /** Which standard label the text shows, so that it can be translated. */
  systemText: string;
  src: string;
  field: string;
  shape: "line" | "rect";
  /** On which pages. A document of one page shows every element. */
  placement: (typeof placements)[number];
  style: PrintStyle;
};

export type PrintCanvas = {
  schemaVersion: typeof TEMPLATE_SCHEMA_VERSION;
  documentType: string;
  paper: Paper;
  elements: PrintElement[];
};

/** A well-formed layout from any value: what cannot be used is dropped or takes its default. Null for unknown documents. */
export function sanitizeCanvas(raw: unknown, documentType: string): PrintCanvas | null {
  const descriptor = getPrintDescriptor(documentType);
  if (!descriptor || typeof raw !== "object" || raw === null) return null;
  const canvas: Record<string, unknown> = { ...raw };
  const paper = recordOf(canvas.paper);
  const elements = Array.isArray(canvas.elements) ? canvas.elements.slice(0, maximumElements) : [];
  return {
    schemaVersion: TEMPLATE_SCHEMA_VERSION,
    documentType,
    paper: {
      size: oneOf(paper.size, ["A4", "A5", "Letter"], descriptor.paper),
      orientation: paper.orientation === "landscape" ? "landscape" : "portrait",
    },
    elements: elements.filter(isKnownElement).map((element, position) => readElement(recordOf(element), position)),
  };
}

export function isKnownElement(element: unknown): boolean {
  return elementTypes.some((type) => type === recordOf(element).type);
}

/** Shapes lie under everything else, the later above the earlier. */
export function canvasPaintOrder<Element extends Pick<PrintElement, "type">>(elements: readonly Element[]): Element[] {
  const isShape = ({ type }: Element) => type === "shape";
  return [...elements.filter(isShape), ...elements.filter((element) => !isShape(element))];
}

/** The picture itself, or a path on this server: an address elsewhere would learn who prints what. Else an empty text. */
export function safePrintImage(value: unknown): string {
  if (typeof value !== "string") return "";
  const isPicture = /^data:image\/(png|jpeg|webp|gif);base64,[A-Za-z0-9+/=\s]+$/.test(value);
  return isPicture || /^\/(?!\/)[^\s\\]*$/.test(value) ? value : "";
}

/** Null for what is no number. A blank text counts as 0, as in a form. */
export function looseNumber(value: unknown): number | null {
  if (value === undefined || (typeof value === "object" && value !== null)) return null;
  if (typeof value === "string" && !/^[\s\d.eE+-]*$/.test(value)) return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

function readElement(raw: Record<string, unknown>, position: number): PrintElement {
  const millimetres = (value: unknown, least: number, fallback: number) => numberIn(value, least, 356, fallback);
  return {
    id: typeof raw.id === "string" && isLayoutId(raw.id) ? raw.id : `element-${position}`,
    type: oneOf(raw.type, elementTypes, "text"),
    locked: raw.locked === true,
    role: oneOf(raw.role, [...roles, ""], ""),
    x: millimetres(raw.x, 0, 10),
    y: millimetres(raw.y, 0, 10),
    w: millimetres(raw.w, 1, 50),
    h: millimetres(raw.h, 1, 10),
    text: textOf(raw.text, 2000),
    systemText: oneOf(raw.systemText, standardLabels, ""),
    src: safePrintImage(raw.src),
    field: textOf(raw.field, 80),
    shape: oneOf(raw.shape, ["line", "rect"], "rect"),
    placement: oneOf(raw.placement, placements, "every"),
    style: readStyle(recordOf(raw.style)),
  };
}

function readStyle(raw: Record<string, unknown>): PrintStyle {
  const weight = looseNumber(raw.fontWeight);
  return {
    fontSize: numberIn(raw.fontSize, 8, 30, 10),
    fontWeight: [400, 500, 600, 700].find((known) => known === weight) ?? 400,
    font: oneOf(raw.font, ["sans", "serif", "mono"], "sans"),
    color: colorOf(raw.color, "#203335"),
    fill: colorOf(raw.fill, "transparent"),
    borderColor: colorOf(raw.borderColor, "#cbd7d1"),
    borderWidth: numberIn(raw.borderWidth, 0, 2, 0),
    align: oneOf(raw.align, ["start", "center", "end"], "start"),
  };
}

/** Ids of elements and of named layouts have one form. */
export function isLayoutId(value: unknown): value is string {
  return typeof value === "string" && /^[\w-]{1,64}$/.test(value);
}

function numberIn(value: unknown, least: number, most: number, fallback: number): number {
  return Math.min(most, Math.max(least, looseNumber(value) ?? fallback));
}

function textOf(value: unknown, longest: number): string {
  return typeof value === "string" ? shortened(value, longest) : "";
}

function colorOf(value: unknown, fallback: string): string {
  return typeof value === "string" && /^#[0-9a-f]{6}$/i.test(value) ? value : fallback;
}

function oneOf<Choice extends string>(value: unknown, choices: readonly Choice[], fallback: NoInfer<Choice>): Choice {
  return choices.find((choice) => choice === value) ?? fallback;
}
