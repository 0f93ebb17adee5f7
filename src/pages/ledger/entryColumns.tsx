// The columns that the lines of every entry have, whether it is written once or comes round: an account, a debit, a credit.
import type { ReactNode } from "react";
import type { LineColumn } from "../../design-system/TransactionLineTable.js";
import { translate } from "../../i18n/useTranslate.js";
import { accountName } from "./accountName.js";
import type { usePostingAccounts } from "./accounts.js";
import { type EntryLine, problemOfAccount, problemOfAmount } from "./lineProblems.js";

/**
 * Describes the columns of a table of entry lines: a select for the account, and one amount column
 * each for debit and credit. Both functions take wasChecked, and while it is false errorOf gives
 * null for each line, so a half-typed entry shows no problems. Once it is true, the checks in
 * lineProblems decide what stands at which cell.
 */
export function accountColumn<Line extends EntryLine>(
  { accounts = [], options = [] }: ReturnType<typeof usePostingAccounts>,
  wasChecked: boolean,
): LineColumn<Line> {
  return {
    key: "accountId",
    label: translate("Account"),
    type: "select",
    options,
    placeholder: translate("Add account"),
    // The line holds the id as text, so the account's id is made text before the two are compared.
    // An empty accountId is returned as it is, without a search.
    render: ({ accountId }) => accountId && accountName(accounts.find(({ id }) => String(id) === accountId)),
    errorOf: (line) => (wasChecked ? problemOfAccount(line) : null),
  };
}

export function amountColumns<Line extends EntryLine>(
  wasChecked: boolean,
  render?: (line: Line, side: "debit" | "credit") => ReactNode,
): LineColumn<Line>[] {
  const labels = { debit: translate("Debit"), credit: translate("Credit") };
  return (["debit", "credit"] as const).map((side) => ({
    key: side,
    label: labels[side],
    type: "amount",
    rule: true,
    render: render && ((line) => render(line, side)),
    // The side matters: a line with both amounts gets the message in both cells, but a line with
    // an account and no amount gets it under debit alone.
    errorOf: (line) => (wasChecked ? problemOfAmount(line, side) : null),
  }));
}
