// Puts open receivables and payables into the weeks in which they fall due.
import { batchAdd, batchRound, type Round } from "./money-policy.js";

export type ForecastRow<DueDate> = { amount: unknown; dueDate: DueDate };
export type ForecastColumn = { inflow: number; outflow: number };

/** Adds into the columns it is given. `locate` answers the column of a due date, or -1 for beyond the last week. */
export function accumulate<DueDate>(
  rows: readonly ForecastRow<DueDate>[],
  columns: readonly ForecastColumn[],
  beyond: ForecastColumn,
  payable: boolean,
  locate: (dueDate: DueDate) => number,
  round: Round,
): void {
  const field = payable ? "outflow" : "inflow";
  for (const row of rows) {
    const amount = batchRound(Number(row.amount) || 0, round);
    if (amount === 0) continue;
    const index = locate(row.dueDate);
    const column = index === -1 ? beyond : columns[index];
    if (!column) throw new RangeError(`The forecast has no column ${index}.`);
    column[field] = batchAdd(column[field], amount, round);
  }
}
