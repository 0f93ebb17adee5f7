// Reads what banks and spreadsheets write in CSV cells: dates and amounts in the forms that occur.
import { decimal } from "./runtime/decimal.js";

/** Where each column stands in a row of cells; -1 where the file has none. */
export type StatementColumns = Record<"date" | "amount" | "debit" | "credit" | "description" | "reference", number>;

/** Money in is positive, money out negative. */
export type StatementRecord = { date: string; amount: string; description: string; reference: string | null };

/** One record for each row after the header, by the header's names. A name twice: the later column counts. */
export function csvRecords(rows: readonly (readonly string[])[], trim = true): Record<string, string>[] {
  const clean = (cell: string) => (trim ? cell.trim() : cell);
  const [header = [], ...body] = rows;
  return body
    .filter((cells) => cells.length !== 1 || cells[0]?.trim() !== "")
    .map((cells) => Object.fromEntries(header.map((name, index) => [clean(name), clean(cells[index] ?? "")])));
}

/** Null for a row without a date: a heading, a total, an empty line. */
export function bankCsvRecord(cells: readonly string[], columns: StatementColumns): StatementRecord | null {
  // The loose reader comes first: run together, the digits of "15/3/2021 10:30" would read as a day of the year 1532.
  const date = looseDate(cells[columns.date]) || compactDate(cells[columns.date]);
  if (!date) return null;
  const single = cells[columns.amount]?.trim();
  const amount = single
    ? bankAmount(single)
    : decimal.subtract(bankAmount(cells[columns.credit]), bankAmount(cells[columns.debit]));
  const reference = cells[columns.reference];
  return {
    date,
    amount,
    description: cells[columns.description]?.trim() ?? "",
    reference: reference ? reference.trim() : null,
  };
}

/** The last separator is the decimal point only before one or two digits: "1,234" is a thousand and more. */
export function bankAmount(raw: string | null | undefined): string {
  const text = raw?.trim() ?? "";
  const negative = text.startsWith("-") || text.endsWith("-") || /^\(.*\)$/s.test(text);
  const [, whole = "", fraction = ""] = /^(.*?)(?:[.,](\d{1,2}))?$/.exec(text.replace(/[^\d.,]/g, "")) ?? [];
  const digits = whole.replace(/[.,]/g, "").replace(/^0+(?=\d)/, "") || "0";
  return decimal.from(`${negative ? "-" : ""}${digits}${fraction ? `.${fraction}` : ""}`);
}

/** Year first, in eight digits with or without separators; a time may follow. */
export function compactDate(raw: string | null | undefined): string {
  const [, year, month, day] = /^(\d{4})(\d{2})(\d{2})/.exec(raw?.replace(/\D/g, "") ?? "") ?? [];
  const possible = Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= 31;
  return possible ? `${year}-${month}-${day}` : "";
}

/** Year first or day first, with separators; a time may follow. */
export function looseDate(raw: string | null | undefined): string {
  const [text = ""] = raw?.trim().split(/[\sT]/, 1) ?? [];
  const yearFirst = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})$/.exec(text);
  const dayFirst = /^(\d{1,2})[-/](\d{1,2})[-/](\d{4})$/.exec(text);
  const [year, month = "", day = ""] = yearFirst?.slice(1) ?? dayFirst?.slice(1).reverse() ?? [];
  return year ? `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}` : "";
}
