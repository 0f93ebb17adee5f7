// Budget against actual: how far off each account is, and whether that is good news.
import { exact, places, type Round } from "./money-policy.js";
import { decimal } from "./runtime/decimal.js";

/**
 * The amount may be text: `calculate` turns it into a number, and what is not a number counts as
 * 0.
 */
export type BudgetLine = {
  accountId: number;
  amount: unknown;
  code?: string | null;
  name?: string | null;
  type?: string | null;
};
export type BudgetRow = {
  accountId: number;
  code: string | null;
  name: string | null;
  type: string | null;
  budget: number;
  actual: number;
  variance: number;
  /** Null where nothing was budgeted. */
  variancePct: number | null;
  favorable: boolean;
};
/**
 * Without a verdict of its own: the same plus is good on an income row and bad on a cost row.
 */
export type BudgetTotals = { budget: number; actual: number; variance: number };

export type ExactBudgetRow = {
  budget: string;
  actual: string;
  variance: string;
  variancePct: string | null;
  favorable: boolean;
};

/** The actual map holds each account's balance, debit minus credit: income stands there with a minus. */
export function calculate(
  lines: readonly BudgetLine[],
  actualByAccount: ReadonlyMap<number, number>,
  round: Round,
): { rows: BudgetRow[]; totals: BudgetTotals } {
  const totals = { budget: 0, actual: 0, variance: 0 };
  // `line` holds just the amount here and hides the exported function of that name.
  const rows = lines.map(({ accountId, code = null, name = null, type = null, ...line }) => {
    // Every other type, a missing one included, is judged as a cost.
    const revenue = type === "revenue" || type === "otherIncome";
    const budget = round(Number(line.amount) || 0, places);
    // An account without an entry in the map had no movement and counts as 0.
    const signed = Number(actualByAccount.get(accountId)) || 0;
    const actual = round(revenue ? -signed : signed, places);
    // Taken from the rounded figures, so that each row adds up as shown.
    const variance = round(actual - budget, places);
    // The absolute budget keeps the sign of the variance: -150 against -200 is +50, thus 25
    // percent and not -25.
    const variancePct = budget === 0 ? null : round((variance / Math.abs(budget)) * 100, 1);
    // Landing exactly on budget is favorable for income and cost alike.
    const favorable = revenue ? actual >= budget : actual <= budget;
    // Totals add the rounded rows, and rounding after each step keeps binary fractions from piling
    // up.
    totals.budget = round(totals.budget + budget, places);
    totals.actual = round(totals.actual + actual, places);
    totals.variance = round(totals.variance + variance, places);
    return { accountId, code, name, type, budget, actual, variance, variancePct, favorable };
  });
  return { rows, totals };
}

/** One account in exact text. */
export function line(budget: string, signedActual: string, revenue: boolean): ExactBudgetRow {
  const planned = exact(budget);
  const actual = exact(revenue ? decimal.subtract("0", signedActual) : signedActual);
  const variance = decimal.subtract(actual, planned);
  const size = decimal.compare(planned, "0") < 0 ? decimal.subtract("0", planned) : planned;
  // Multiplied before the division, because the quotient keeps one decimal: 10 of 80 gives 12.5,
  // while dividing first would round to 0.1 and end at 10. A budget of zero has no percentage and
  // must not reach the division.
  const variancePct =
    decimal.compare(planned, "0") === 0 ? null : decimal.divide(decimal.multiply(variance, "100"), size, 1, "half-up");
  const order = decimal.compare(actual, planned);
  return { budget: planned, actual, variance, variancePct, favorable: revenue ? order >= 0 : order <= 0 };
}

/**
 * No rows give "0" in each field.
 */
export function totals(rows: readonly Pick<ExactBudgetRow, "budget" | "actual" | "variance">[]) {
  const sum = (field: "budget" | "actual" | "variance") =>
    rows.reduce((total, row) => decimal.add(total, row[field]), "0");
  return { budget: sum("budget"), actual: sum("actual"), variance: sum("variance") };
}
