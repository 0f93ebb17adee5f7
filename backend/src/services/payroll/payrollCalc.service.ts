// One employee's pay for one run: the gross, what is taken off it, what the employer adds, and what is paid out.
import { round, sumExact } from "../../../../lib/money.js";
import { type PayrollRule, type PayrollTotals, payrollCompatible } from "../../kelo/calculation-previews.js";

export type PayLineInput = {
  gross?: unknown;
  /** Where these are given, the gross is their sum. */
  earnings?: readonly { amount?: unknown }[] | null;
  rules?: readonly PayrollRule[];
};

export function computePayLine({ gross, earnings, rules = [] }: PayLineInput): PayrollTotals<number> {
  const total = earnings?.length ? sumExact(earnings.map(({ amount }) => Number(amount) || 0)) : Number(gross) || 0;
  return payrollCompatible(round(total), rules, round, sumExact);
}
