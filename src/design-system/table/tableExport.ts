// Writes the rows of a table into a spreadsheet file, each value as what it is: an amount as a number, a day as a date.
import type { CellValue, Row as SheetRow } from "exceljs";
import { translate } from "../../i18n/useTranslate.js";
import { downloadFile } from "../../lib/downloadFile.js";
import type { ExportedTable } from "./exportedTable.js";

/**
 * The head counts as a row, so 99,999 records fit.
 */
const mostRows = 100_000;
/**
 * The message in `assertSpreadsheetBounds` spells this number out; change both together.
 */
const mostColumns = 256;
/** What a cell of the format can hold. */
const longestText = 32_767;

/**
 * A value with its looks; `fill` is an ARGB colour in hexadecimal, as the writer takes it.
 */
export type SpreadsheetCell = { value: CellValue; format?: string; bold?: boolean; fill?: string };
type CellOptions = Omit<SpreadsheetCell, "value">;

/** Null for an empty cell. */
export function spreadsheetCell(value: unknown, options: CellOptions = {}): SpreadsheetCell | null {
  // Zero and false are values and go on to the lines below.
  if (value === null || value === undefined || value === "") return null;
  // An unreadable date gives an empty cell, and a date without a format of its own gets the day
  // format.
  if (value instanceof Date) {
    return Number.isNaN(value.getTime()) ? null : { ...options, value, format: options.format ?? "yyyy-mm-dd" };
  }
  // NaN and the infinities have no form as a number in a sheet, so the cell stays empty.
  if (typeof value === "number") return Number.isFinite(value) ? { ...options, value } : null;
  if (typeof value === "boolean") return { ...options, value };
  return { ...options, value: String(value).slice(0, longestText) };
}

/**
 * Throws when a bound is passed; afterwards the compiler takes the argument for rows of cells.
 */
export function assertSpreadsheetBounds(rows: unknown): asserts rows is unknown[][] {
  if (!Array.isArray(rows)) throw new Error("Spreadsheet rows must be an array.");
  if (rows.length > mostRows) {
    throw new Error(translate("Spreadsheet export is limited to {count} rows.", { count: mostRows.toLocaleString() }));
  }
  for (const row of rows) {
    if (!Array.isArray(row)) throw new Error("Every spreadsheet row must be an array.");
    if (row.length > mostColumns) throw new Error(translate("Spreadsheet export is limited to 256 columns."));
  }
}

/**
 * Turns head and records into cells, checks the bounds, and only then loads the writer, so a table
 * that is too large fails early.
 */
export async function exportTableXlsx(fileName: string, { columns, rows }: ExportedTable): Promise<void> {
  const head = columns.map(({ header, key }) => spreadsheetCell(header ?? key, { bold: true, fill: "FFE2E8F0" }));
  const lines = rows.map((row) => columns.map(({ key, type }) => spreadsheetCell(exportValue(type, row[key]))));
  const cells = [head, ...lines];
  assertSpreadsheetBounds(cells);

  // The writer is large, and most people never export.
  const { Workbook } = await import("exceljs");
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet("Export");
  // Empty cells stay in the line as undefined, so that later values keep their column.
  for (const line of cells) writeLine(sheet.addRow(line.map((cell) => cell?.value)), line);
  for (const [index, { header, key }] of columns.entries()) {
    // In characters, from 12 to 40: a header of 4 letters gets 12, one of 20 gets 24, one of 50
    // gets 40. The sheet counts columns from 1.
    sheet.getColumn(index + 1).width = Math.max(12, Math.min(40, (header ?? key).length + 4));
  }
  const content = await workbook.xlsx.writeBuffer();
  downloadFile(fileName, content, "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet");
}

/** Amounts may arrive as decimal text and days as "2026-12-26": in a spreadsheet people reckon with them. */
function exportValue(type: ExportedTable["columns"][number]["type"], value: unknown): unknown {
  if (typeof value !== "string" || value === "") return value;
  // "1250.50" becomes 1250.5, while "1,250.50" is no number to `Number` and stays text.
  const isNumber = (type === "money" || type === "number") && Number.isFinite(Number(value));
  if (isNumber) return Number(value);
  return type === "date" || type === "datetime" ? new Date(value) : value;
}

/**
 * Adds looks only, since `addRow` has already set the values; a null cell is left as it is.
 */
function writeLine(row: SheetRow, line: readonly (SpreadsheetCell | null)[]): void {
  for (const [index, cell] of line.entries()) {
    const target = row.getCell(index + 1);
    if (cell?.format) target.numFmt = cell.format;
    if (cell?.bold) target.font = { bold: true };
    if (cell?.fill) target.fill = { type: "pattern", pattern: "solid", fgColor: { argb: cell.fill } };
  }
}
