// Tables as CSV files that every spreadsheet opens as data, in any script.
import { quoteCell, spreadsheetText } from "../../lib/spreadsheetText.js";
import { downloadFile } from "./downloadFile.js";

/** Tells spreadsheets that the text is UTF-8. */
const byteOrderMark = "\uFEFF";
const lineEnd = "\r\n";

type CsvColumn = { key: string; header?: string };

/** A cell in quotes, whatever it holds. */
export function csvCell(value: unknown): string {
  return `"${spreadsheetText(value).replaceAll('"', '""')}"`;
}

export function buildCsvText(
  columns: readonly CsvColumn[],
  rows: readonly Readonly<Record<string, unknown>>[],
): string {
  const head = columns.map(({ header, key }) => csvCell(header ?? key));
  const lines = rows.map((row) => columns.map(({ key }) => csvCell(row[key])));
  return byteOrderMark + [head, ...lines].map((cells) => cells.join(",")).join(lineEnd);
}

/** Without columns, the first row names them. */
export function downloadCsv(
  fileName: string,
  rows: readonly Readonly<Record<string, unknown>>[],
  columns: readonly { key: string; label?: string }[] = [],
): void {
  const shown: readonly { key: string; label?: string }[] =
    columns.length > 0 ? columns : Object.keys(rows[0] ?? {}).map((key) => ({ key }));
  const lines = [shown.map(({ key, label }) => label ?? key), ...rows.map((row) => shown.map(({ key }) => row[key]))];
  const text = lines.map((cells) => cells.map(quoteCell).join(",")).join(lineEnd);
  downloadFile(`${fileName.replace(/\.csv$/i, "")}.csv`, byteOrderMark + text, "text/csv;charset=utf-8;");
}
