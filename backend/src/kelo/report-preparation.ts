// Turns ledger balances into the lines of a statement: signed as people read them, in whole cents that add up.
import { decimal } from "./runtime/decimal.js";

/** `index` is the row's place in the host's own list; `balance` is debit minus credit. */
export type ReportRow = { index: number; type: string; balance: string };
export type ReportLine = { index: number; amount: string };
export type ReportGroup = { type: string; lines: ReportLine[]; subtotal: string };

const debitNormalTypes = new Set(["asset", "cogs", "expense", "otherExpense"]);

/** One group for each type asked for, in that order, empty ones included. */
export function groupByType(rows: readonly ReportRow[], types: readonly string[]): ReportGroup[] {
  const groups = new Map(types.map((type) => [type, { type, lines: [] as ReportLine[], subtotal: "0" }]));
  for (const row of rows) {
    const group = groups.get(row.type);
    if (group) addLine(group, row);
  }
  return [...groups.values()].map((group) => ({ ...group, subtotal: twoPlaces(group.subtotal) }));
}

export function group(rows: readonly ReportRow[], types: readonly string[]): Omit<ReportGroup, "type"> {
  const total = { lines: [] as ReportLine[], subtotal: "0" };
  for (const row of rows) if (types.includes(row.type)) addLine(total, row);
  return { lines: total.lines, subtotal: twoPlaces(total.subtotal) };
}

/** Sums what is shown, so that a reader who adds up the lines gets the subtotal. */
function addLine(target: { lines: ReportLine[]; subtotal: string }, { index, type, balance }: ReportRow): void {
  const amount = twoPlaces(debitNormalTypes.has(type) ? balance : decimal.subtract("0", balance));
  if (amount === "0.00" || amount === "-0.00") return;
  target.lines.push({ index, amount });
  target.subtotal = decimal.add(target.subtotal, amount);
}

const twoPlaces = (value: string): string => decimal.quantize(value, 2, "half-up");
