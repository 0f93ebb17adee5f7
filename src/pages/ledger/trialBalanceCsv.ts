// The trial balance as the file that accountants' programs take in.
import type { Period } from "../../components/PeriodSelector.js";
import { csvCell } from "../../lib/csvFile.js";

export type TrialBalanceRow = {
  code: string;
  name: string;
  type: string;
  debit: number;
  credit: number;
  balance: number;
};

export function trialBalanceCsv(rows: readonly TrialBalanceRow[], currency: string, basis: string): string {
  const lines = rows.map(({ code, name, type, ...amounts }) => [
    ...[code, name, type, currency].map(csvCell),
    // No guard against formulas here: it would turn negative amounts into text.
    ...[amounts.debit, amounts.credit, amounts.balance].map((amount) => `"${amount.toFixed(2)}"`),
  ]);
  const head = ["Code", "Account", "Type", "Currency", "Debit", "Credit", "Balance"];
  return [["Reporting basis", basis].map(csvCell), [], head, ...lines].map((cells) => cells.join(",")).join("\n");
}

export function trialBalanceFileName({ from, to }: Period): string {
  return `trial-balance-${from ? `${from}-to-` : "to-"}${to}.csv`;
}
