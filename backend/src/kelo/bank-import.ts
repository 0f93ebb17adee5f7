// One row of the bank's fixed CSV layout, checked. The order of the checks decides which fault a row reports.
import { datetime } from "./runtime/datetime.js";
import { decimal } from "./runtime/decimal.js";

/** The cells as they stand in the file. */
export type BankImportRow = Record<"date" | "description" | "amount" | "reference" | "currency", string>;
export type NormalizedBankRow = {
  date: string;
  description: string;
  amount: string;
  reference: string | null;
  currency: string;
};

export function normalize(row: BankImportRow, currency: string): NormalizedBankRow {
  const dayFirst = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(row.date.trim());
  const date = dayFirst ? `${dayFirst[3]}-${dayFirst[2]}-${dayFirst[1]}` : row.date.trim();
  const amount = decimal.from(row.amount.trim());
  const reference = row.reference.trim() || null;
  const named = row.currency.trim().toUpperCase();
  if (named && named !== currency) throw new Error("CSV currency does not match the bank account currency.");
  return { date: datetime.date(date), description: row.description.trim(), amount, reference, currency };
}
