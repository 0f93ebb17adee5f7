// What kind of account a row of the trial balance is, so that every statement calls the same accounts cash, debt or working capital.
import { sumExact } from "../../../../lib/money.js";

export type CashFlowClass = "cash" | "operating" | "investing" | "financing";

/** A row whose amounts are already converted: rows of different currencies must not be mixed. */
export type ClassifiedRow = {
  accountId: number;
  code?: string | null;
  name?: string | null;
  type: string;
  debit?: number;
  credit?: number;
  balance?: number;
};

export type ClassificationOptions = {
  /** Overrules the keywords where it knows better. */
  classify?: (row: ClassifiedRow) => CashFlowClass | null | undefined;
};

/** Types whose accounts grow on the debit side. */
export const DEBIT_NORMAL: readonly string[] = ["asset", "cogs", "expense", "otherExpense"];
export const PL_TYPES: readonly string[] = ["revenue", "cogs", "expense", "otherIncome", "otherExpense"];

export const CASH_KEYWORDS = ["cash", "bank", "checking", "savings", "petty", "on hand", "money market"] as const;
export const FIXED_ASSET_KEYWORDS = [
  "fixed asset",
  "equipment",
  "machinery",
  "vehicle",
  "building",
  "land",
  "furniture",
  "property",
  "plant",
  "leasehold",
  "intangible",
  "goodwill",
  "depreciat",
  "amortiz",
  "investment",
] as const;
export const DEBT_KEYWORDS = [
  "loan",
  "note payable",
  "notes payable",
  "borrow",
  "bond",
  "mortgage",
  "line of credit",
  "debt",
  "lease liability",
] as const;
export const DEPRECIATION_KEYWORDS = ["depreciat", "amortiz"] as const;

/** What the account holds, positive on its usual side. */
export function signedAmount(row: ClassifiedRow): number {
  const balance = row.balance ?? sumExact([row.debit ?? 0, -(row.credit ?? 0)]);
  return DEBIT_NORMAL.includes(row.type) || balance === 0 ? balance : -balance;
}

export function nameMatches(row: ClassifiedRow, keywords: readonly string[]): boolean {
  const text = `${row.code ?? ""} ${row.name ?? ""}`.toLowerCase();
  return keywords.some((keyword) => text.includes(keyword));
}

/** Companies name their accounts freely and mark none as cash, so the name decides; cash comes before all else. */
export function classifyAccount(row: ClassifiedRow, { classify }: ClassificationOptions = {}): CashFlowClass {
  const overruled = classify?.(row);
  if (overruled) return overruled;
  if (row.type === "asset") {
    if (nameMatches(row, CASH_KEYWORDS)) return "cash";
    return nameMatches(row, FIXED_ASSET_KEYWORDS) ? "investing" : "operating";
  }
  if (row.type === "liability") return nameMatches(row, DEBT_KEYWORDS) ? "financing" : "operating";
  return row.type === "equity" ? "financing" : "operating";
}

export function isCashAccount(row: ClassifiedRow, options?: ClassificationOptions): boolean {
  return classifyAccount(row, options) === "cash";
}

/** Owed in the course of business, and paid from the cash at hand. */
export function isOperatingLiability(row: ClassifiedRow, options?: ClassificationOptions): boolean {
  return row.type === "liability" && classifyAccount(row, options) === "operating";
}

export function isDebtLiability(row: ClassifiedRow, options?: ClassificationOptions): boolean {
  return row.type === "liability" && classifyAccount(row, options) === "financing";
}

export function isDepreciationExpense(row: ClassifiedRow): boolean {
  return ["expense", "otherExpense"].includes(row.type) && nameMatches(row, DEPRECIATION_KEYWORDS);
}

/** One amount for each account, where the trial balance has a row for each of its currencies. */
export function aggregateByAccount(rows: readonly ClassifiedRow[]) {
  const accounts = new Map<number, ClassifiedRow[]>();
  for (const row of rows) accounts.set(row.accountId, [...(accounts.get(row.accountId) ?? []), row]);
  return [...accounts.values()].flatMap((ofAccount) => {
    const [first] = ofAccount;
    if (!first) return [];
    const { accountId, code, name, type } = first;
    return [{ accountId, code, name, type, amount: sumExact(ofAccount.map(signedAmount)) }];
  });
}
