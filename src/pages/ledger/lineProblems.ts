// What is wrong with a single line of an entry, shown at the very cell where it is to be mended.
import { translate } from "../../i18n/useTranslate.js";

export type EntryLine = { accountId: string; debit: string; credit: string };

export function problemOfAccount({ accountId, debit, credit }: EntryLine): string | null {
  const hasAmount = Number(debit) > 0 || Number(credit) > 0;
  return hasAmount && !accountId ? translate("Choose the account for this amount.") : null;
}

/** The same for the whole entry, by the number of the line. */
export function problemsOfAccounts(lines: readonly EntryLine[]): string[] {
  return lines.flatMap((line, index) =>
    problemOfAccount(line) ? [translate("Line {number} has an amount but no account.", { number: index + 1 })] : [],
  );
}

export function problemOfAmount({ accountId, debit, credit }: EntryLine, side: "debit" | "credit"): string | null {
  const hasBoth = Number(debit) > 0 && Number(credit) > 0;
  if (hasBoth) return translate("A line is either a debit or a credit.");
  const hasNone = accountId !== "" && !(Number(debit) > 0) && !(Number(credit) > 0);
  return hasNone && side === "debit" ? translate("Enter an amount here or as a credit.") : null;
}
