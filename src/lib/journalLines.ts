// Finds what is wrong with the lines of a journal before they are sent, in words the person can act on.
import { translate } from "../i18n/useTranslate.js";
import { type DraftLine, journalBalance } from "./journalBalance.js";
import { formatAmount } from "./moneyFormat.js";

export type DraftJournalLine = DraftLine & { accountId?: string | number | null };
export type JournalLineCheck = { ok: boolean; errors: string[] };

export function validateJournalLines(
  draft: { lines?: readonly DraftJournalLine[] } | null | undefined,
): JournalLineCheck {
  const lines = Array.isArray(draft?.lines) ? draft.lines : [];
  // A missing amount or a text that is no number becomes NaN, which is not above 0, so it counts
  // as no amount, as do zero and negative ones. An empty or 0 `accountId` counts as no account.
  const checked = lines.map((line: DraftJournalLine) => ({
    hasAccount: Boolean(line.accountId),
    hasDebit: Number(line.debit) > 0,
    hasCredit: Number(line.credit) > 0,
  }));
  const errors: string[] = [];
  // A line with both sides filled still counts as complete here. The loop below reports it on its
  // own.
  const complete = checked.filter(({ hasAccount, hasDebit, hasCredit }) => hasAccount && (hasDebit || hasCredit));
  if (complete.length < 2) {
    errors.push(translate("Add at least two lines, each with an account and a debit or credit amount."));
  }
  // Runs over every line and not only the complete ones, so that the number matches the line's
  // place in the draft. A wholly blank line gets no message.
  for (const [index, { hasAccount, hasDebit, hasCredit }] of checked.entries()) {
    const number = index + 1;
    if (hasDebit && hasCredit) {
      errors.push(translate("Line {number} has both a debit and a credit — a line can only be one.", { number }));
    } else if (hasAccount && !hasDebit && !hasCredit) {
      errors.push(translate("Line {number} has an account but no amount.", { number }));
    }
  }
  const { hasAmounts, isBalanced, difference } = journalBalance(lines);
  if (hasAmounts && !isBalanced) {
    // The difference is debits less credits, so debits of 100 against credits of 120 give -20,
    // told to the person as 20.00.
    const amount = formatAmount(Math.abs(difference));
    errors.push(translate("Debits must equal credits — you're off by {amount}.", { amount }));
  }
  return { ok: errors.length === 0, errors };
}
