// The rows of a trial balance that a statement may add up. A partly converted balance is refused, never shown as a total.
import { unprocessable } from "../../errors.js";

export type ConvertedTrialBalance<Row> = {
  rows?: Row[];
  rowsInDefault?: Row[];
  totalsInDefault?: { skippedLineCount?: number };
  rowsInBase?: Row[];
  totalsInBase?: { skippedLineCount?: number };
};

export function reportCurrencyRows<Row>(trialBalance: ConvertedTrialBalance<Row>): Row[] {
  refuseIncomplete(trialBalance.totalsInDefault);
  return trialBalance.rowsInDefault ?? trialBalance.rows ?? [];
}

/**
 * For movements between two days: in the display currency both ends would be converted at rates of their own, and the
 * difference would show movements that nobody posted.
 */
export function functionalCurrencyRows<Row>(trialBalance: ConvertedTrialBalance<Row>): Row[] {
  if (!trialBalance.rowsInBase) return reportCurrencyRows(trialBalance);
  refuseIncomplete(trialBalance.totalsInBase);
  return trialBalance.rowsInBase;
}

function refuseIncomplete(totals: { skippedLineCount?: number } | undefined): void {
  const skippedLineCount = totals?.skippedLineCount ?? 0;
  if (skippedLineCount === 0) return;
  throw unprocessable(
    `${skippedLineCount} journal line(s) cannot be converted to the reporting currency. Add the missing exchange rates for the report date and run the report again.`,
    { code: "REPORT_INCOMPLETE", details: { skippedLineCount } },
  );
}
