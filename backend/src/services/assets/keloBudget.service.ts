// Budget against actual with the ledger's own rounding.
import { round } from "../../../../lib/money.js";
import { type BudgetLine, calculate } from "../../kelo/budget-variance.js";
import { logger } from "../../logging.js";

/**
 * Hands the ledger's `round` to the shared budget calculation. A failure is logged under a fixed
 * code, without its message, and the same error goes on.
 */
export function computeBudgetWithKelo(lines: readonly BudgetLine[], actualByAccount: ReadonlyMap<number, number>) {
  try {
    return calculate(lines, actualByAccount, round);
  } catch (error) {
    logger.error("Kelo budget calculation failed", { code: "KELO_BUDGET_FAILURE" });
    throw error;
  }
}
