// The accounts of the ledger, as its pages show them and offer them to choose from.
import { useQuery } from "@tanstack/react-query";
import { textsToTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { formatMoney } from "../../lib/moneyFormat.js";

export const accountTypes = textsToTranslate({
  asset: "Asset",
  liability: "Liability",
  equity: "Equity",
  revenue: "Revenue",
  cogs: "Cost of goods sold",
  expense: "Expense",
  otherIncome: "Other income",
  otherExpense: "Other expense",
});

export const reportingClasses = textsToTranslate({
  currentAsset: "Current asset",
  nonCurrentAsset: "Non-current asset",
  currentLiability: "Current liability",
  nonCurrentLiability: "Non-current liability",
});

export type AccountType = keyof typeof accountTypes;
export type ReportingClass = keyof typeof reportingClasses;

export type Account = {
  id: number;
  code: string;
  name: string;
  type: AccountType;
  reportingClass: ReportingClass | null;
  parentId: number | null;
  isPosting: boolean;
  isActive: boolean;
};

const chartKey = ["chart-of-accounts"];

export function useChartOfAccounts() {
  return useQuery({ queryKey: chartKey, queryFn: () => getJson<Account[]>("/gl/chart-of-accounts") });
}

const creditTypes: readonly AccountType[] = ["liability", "equity", "revenue", "otherIncome"];

/** Those that journals may post to, found by code or by any part of the name, each with its balance. */
export function usePostingAccounts() {
  const { data, error } = useChartOfAccounts();
  const balances = useAccountBalances();
  const accounts = data?.filter(({ isPosting, isActive }) => isPosting && isActive);
  const options = accounts?.map(({ id, code, name }) => ({
    value: id,
    label: `${code} ${name}`,
    count: balances.has(id) ? formatMoney(balances.get(id)) : undefined,
  }));
  return { accounts, options, error };
}

type BalanceRow = { accountId: number; type: AccountType; balance: number };

/** In the company's own currency, and positive on the side on which accounts of the type usually stand. */
export function useAccountBalances(): ReadonlyMap<number, number> {
  const { data } = useQuery({
    queryKey: ["account-balances"],
    queryFn: () => getJson<{ rowsInBase: BalanceRow[] }>("/gl/trial-balance"),
  });
  return new Map(
    data?.rowsInBase.map(({ accountId, type, balance }) => [
      accountId,
      creditTypes.includes(type) ? -balance : balance,
    ]),
  );
}

export function accountPath(id: number): string {
  return `/gl/accounts?accountId=${id}`;
}
