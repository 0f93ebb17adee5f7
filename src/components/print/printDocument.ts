// The one form that every document and report takes before it is printed: facts for the head, tables, and totals.
import { isRecord } from "../../../lib/isRecord.js";

export type PrintColumn = {
  label: string;
  /** "end" holds figures, which read from left to right in every language. */
  align: "start" | "end";
  /** Against the other columns; 0 leaves the width to what it holds. */
  width: number;
};
/** A row with a single value in a table of several columns goes across all of them. */
export type PrintRow = { id: string; values: string[] };
export type PrintSection = {
  id: string;
  title: string;
  startNewPage: boolean;
  /** In millimetres. */
  minRowHeight: number;
  columns: PrintColumn[];
  rows: PrintRow[];
};
export type PrintTotal = { key: string; label: string; value: string; strong: boolean };
export type PrintParty = { name: string; address: string; phone: string; email: string };
type DocumentFact = (typeof documentFacts)[number];

export type PrintContext = {
  company: PrintParty & { taxId: string };
  party: PrintParty;
  customer: PrintParty;
  vendor: PrintParty;
  document: Record<DocumentFact, string>;
  totals: Record<string, string>;
  report: { period: string; filters: string };
};
export type PrintDocument = {
  type: string;
  language: string;
  logoUrl: string;
  sections: PrintSection[];
  totals: PrintTotal[];
  context: PrintContext;
};

type Given<Names extends string> = Partial<Record<Names, unknown>> | null;
export type PrintDocumentInput = {
  type?: string;
  company?: Given<
    "tradeName" | "name" | "address" | "city" | "country" | "phone" | "companyEmail" | "email" | "taxId" | "logoUrl"
  >;
  /** `lines` holds texts, or pairs of a label and a value. */
  party?: Given<"name" | "address" | "lines" | "phone" | "email">;
  document?: Given<DocumentFact>;
  sections?: readonly {
    id?: unknown;
    title?: unknown;
    startNewPage?: unknown;
    minRowHeight?: unknown;
    columns: readonly { label?: unknown; align?: unknown; width?: unknown }[];
    rows: readonly { id?: unknown; values: readonly unknown[] }[];
  }[];
  totals?: readonly { key?: unknown; label?: unknown; value?: unknown; strong?: unknown }[];
  notes?: string;
  language?: string;
  period?: string;
  filters?: string;
};

const documentFacts = [
  ...(["title", "number", "date", "dueDate", "status", "currency", "reference", "source", "method"] as const),
] as const;
const longestNoteLine = 260;

/** Takes what there is; what is missing is left empty on paper. */
export function buildPrintDocument(input: PrintDocumentInput): PrintDocument {
  const company = input.company ?? {};
  const party = partyOf(input.party ?? {});
  const facts = input.document ?? {};
  const totals = (input.totals ?? []).map((total) => ({
    key: textOf(total.key),
    label: textOf(total.label),
    value: textOf(total.value),
    strong: Boolean(total.strong),
  }));
  return {
    type: input.type ?? "",
    language: input.language ?? "en",
    logoUrl: textOf(company.logoUrl),
    sections: [...(input.sections ?? []).map(readSection), ...notesSection(input.notes ?? "")],
    totals,
    context: {
      company: {
        name: firstText(company.tradeName, company.name),
        address: joinTexts([company.address, company.city, company.country], ", "),
        phone: textOf(company.phone),
        email: firstText(company.companyEmail, company.email),
        taxId: textOf(company.taxId),
      },
      party,
      customer: party,
      vendor: party,
      document: Object.fromEntries(documentFacts.map((fact) => [fact, textOf(facts[fact])])) as Record<
        DocumentFact,
        string
      >,
      totals: Object.fromEntries(totals.filter(({ key }) => key).map(({ key, value }) => [key, value])),
      report: { period: input.period ?? "", filters: input.filters ?? "" },
    },
  };
}

/** The lines under a name, "Phone: 0700 123 456", with `separator` between them. */
export function joinPartyLines(lines: unknown, separator: string): string {
  const texts = Array.isArray(lines) ? lines : [];
  return joinTexts(
    texts.map((line: unknown) => (Array.isArray(line) ? line.map(textOf).join(": ") : line)),
    separator,
  );
}

export function textOf(value: unknown): string {
  return value === null || value === undefined ? "" : String(value);
}

function joinTexts(values: readonly unknown[], separator: string): string {
  return values.map(textOf).filter(Boolean).join(separator);
}

export function firstText(...values: readonly unknown[]): string {
  return values.map(textOf).find(Boolean) ?? "";
}

function partyOf(party: NonNullable<PrintDocumentInput["party"]>): PrintParty {
  return {
    name: textOf(party.name),
    address: textOf(party.address) || joinPartyLines(party.lines, ", "),
    phone: textOf(party.phone),
    email: textOf(party.email),
  };
}

function readSection(section: NonNullable<PrintDocumentInput["sections"]>[number], place: number): PrintSection {
  return {
    id: textOf(section.id) || `section-${place}`,
    title: textOf(section.title),
    startNewPage: Boolean(section.startNewPage),
    minRowHeight: Math.max(0, numberOf(section.minRowHeight)),
    columns: section.columns.map(({ label, align, width }) => ({
      label: textOf(label),
      align: align === "end" || align === "right" ? "end" : "start",
      width: numberOf(width),
    })),
    rows: section.rows.map((row, index) => ({
      id: textOf(row.id) || `row-${place}-${index}`,
      values: row.values.map(textOf),
    })),
  };
}

function notesSection(notes: string): PrintSection[] {
  if (notes.trim() === "") return [];
  const title = "Notes / purpose";
  return [
    {
      ...{ id: "authored-notes", title, startNewPage: false, minRowHeight: 0 },
      columns: [{ label: title, width: 100, align: "start" }],
      rows: cutIntoLines(notes).map((line, index) => ({ id: `note-${index}`, values: [line] })),
    },
  ];
}

/** A long note must be able to go on over the page, so it is cut between words. */
function cutIntoLines(notes: string): string[] {
  const lines: string[] = [];
  let line = "";
  for (const token of notes.match(/^\s+|\S+\s*/g) ?? []) {
    if (line !== "" && line.length + token.length > longestNoteLine) {
      lines.push(line);
      line = "";
    }
    // Whole signs are counted, so that none is cut in half.
    let signs = [...token];
    for (; signs.length > longestNoteLine; signs = signs.slice(longestNoteLine)) {
      lines.push(signs.slice(0, longestNoteLine).join(""));
    }
    line += signs.join("");
  }
  return line === "" ? lines : [...lines, line];
}

function numberOf(value: unknown): number {
  const number = isRecord(value) ? Number.NaN : Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}
