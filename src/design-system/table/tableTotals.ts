// What a column comes to. Currencies are never added together: each has a total of its own.
import { formatMoney } from "../../lib/moneyFormat.js";
import { currencyOf, readField, type TableColumn } from "./tableColumn.js";

export type CurrencyTotal = { currency: string; amount: number };

/** The largest first. Rows that do not count, such as voided ones, are left out. */
export function totalOf<Row>(
  column: TableColumn<Row>,
  rows: readonly Row[],
  baseCurrency: string,
  isVoided?: (row: Row) => boolean,
): CurrencyTotal[] {
  // In thousandths, so that 0.1 and 0.2 make 0.3 however many rows there are.
  const sums = new Map<string, number>();
  for (const row of rows) {
    const amount = Number(readField(row, column.key) ?? 0);
    if (!Number.isFinite(amount) || isVoided?.(row)) continue;
    const currency = currencyOf(column, row) ?? baseCurrency;
    sums.set(currency, (sums.get(currency) ?? 0) + Math.round(amount * 1000));
  }
  return [...sums]
    .map(([currency, sum]) => ({ currency, amount: sum / 1000 }))
    .sort((a, b) => Number(b.currency === baseCurrency) - Number(a.currency === baseCurrency) || b.amount - a.amount);
}

/** The totals of all columns that have one; none where there is nothing to add. */
export function columnTotals<Row>(
  columns: readonly TableColumn<Row>[],
  rows: readonly Row[],
  baseCurrency: string,
  isVoided?: (row: Row) => boolean,
): Record<string, CurrencyTotal[]> {
  const totalled = rows.length > 0 ? columns.filter(({ total }) => total) : [];
  return Object.fromEntries(totalled.map((column) => [column.key, totalOf(column, rows, baseCurrency, isVoided)]));
}

/** The longest text of each total, to make room for it. */
export function totalTexts(totals: Record<string, readonly CurrencyTotal[]>): Record<string, string> {
  const texts = Object.entries(totals).map(([key, sums]) => {
    const written = sums.map(({ currency, amount }) => formatMoney(amount, { currency, showCode: true }));
    return [key, written.reduce((longest, text) => (text.length > longest.length ? text : longest), "")];
  });
  return Object.fromEntries(texts);
}
