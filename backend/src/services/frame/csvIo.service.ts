// Reads and writes CSV. What is written opens as data in a spreadsheet: text that it would run as a formula is marked as text.
import { quoteCell } from "../../../../lib/spreadsheetText.js";
import { csvRecords } from "../../kelo/import-mappings.js";

export type CsvLimits = {
  /** Refuses quotes where they do not belong, instead of making the best of them. */
  strict?: boolean;
  maxRows?: number;
  maxColumns?: number;
  maxCellLength?: number;
  maxParseMs?: number;
};

/** The clock costs more than a character. */
const charactersBetweenLooksAtTheClock = 4096;

export function parseRows(
  text: string | null | undefined,
  {
    strict = false,
    maxRows = Infinity,
    maxColumns = Infinity,
    maxCellLength = Infinity,
    maxParseMs = Infinity,
  }: CsvLimits = {},
): string[][] {
  const source = text ?? "";
  const deadline = Date.now() + maxParseMs;
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = "";
  let isQuoted = false;
  let hasJustClosed = false;

  const endCell = () => {
    row.push(cell);
    cell = "";
    hasJustClosed = false;
    if (row.length > maxColumns) throw new Error("CSV exceeds the column limit.");
  };
  const endRow = () => {
    rows.push(row);
    row = [];
    if (rows.length > maxRows) throw new Error("CSV exceeds the row limit.");
  };

  for (let position = 0; position < source.length; position += 1) {
    if (position % charactersBetweenLooksAtTheClock === 0 && Date.now() > deadline) {
      throw new Error("CSV parsing exceeded its deadline.");
    }
    if (cell.length > maxCellLength) throw new Error("CSV exceeds the cell length limit.");
    const character = source.charAt(position);
    if (isQuoted) {
      if (character !== '"') cell += character;
      else if (source[position + 1] === '"') {
        cell += '"';
        position += 1;
      } else {
        isQuoted = false;
        hasJustClosed = true;
      }
      continue;
    }
    if (strict && hasJustClosed && !/[,\n\r]/.test(character)) {
      throw new Error("Unexpected text after a quoted CSV field.");
    }
    if (character === '"') {
      if (strict && cell) throw new Error("Unexpected quote in CSV field.");
      isQuoted = true;
    } else if (character === ",") endCell();
    else if (character === "\n") {
      endCell();
      endRow();
    } else if (character !== "\r") cell += character;
  }
  if (strict && isQuoted) throw new Error("Unclosed quoted CSV field.");
  if (cell.length > maxCellLength) throw new Error("CSV exceeds the cell length limit.");
  if (cell || row.length > 0 || hasJustClosed) {
    endCell();
    endRow();
  }
  return rows;
}

/** One record for each row below the first, which names the columns. */
export function parseCsv(text: string | null | undefined, { trim = true } = {}): Record<string, string>[] {
  return csvRecords(parseRows(text), trim);
}

/** Rows of cells as they are, or records below the names of their fields. */
export function toCsv(
  data: readonly (readonly unknown[])[] | readonly Readonly<Record<string, unknown>>[],
  { columns }: { columns?: readonly string[] } = {},
): string {
  if (isRows(data)) return data.map(quoteRow).join("\n");
  if (data.length === 0) return "";
  const names = columns ?? [...new Set(data.flatMap((record) => Object.keys(record)))];
  return [names, ...data.map((record) => names.map((name) => record[name]))].map(quoteRow).join("\n");
}

function isRows(data: readonly unknown[]): data is readonly (readonly unknown[])[] {
  return Array.isArray(data[0]);
}

const quoteRow = (cells: readonly unknown[]): string => cells.map(quoteCell).join(",");
