// The rows of an account statement, and how all of its figures are rounded, dated and added up.
import { Decimal } from "../../../../lib/decimalArithmetic.js";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import type { AgingBucket, BucketTotals } from "../../kelo/aging-settlement.js";
import { invoice } from "../../kelo/money-policy.js";
import { dateKeyInTimezone } from "../ledger/accountingDate.service.js";

export type PartyType = "customer" | "vendor";

/** One document's effect on what a customer or vendor and the company owe each other. */
export type PartyStatementMovement = {
  /** Names the document within the account. */
  rowKey: string;
  kind: "arInvoice" | "salesReturn" | "purchaseReturn" | "arReceipt" | "apBill" | "apPayment";
  docType: "invoice" | "credit" | "reversal" | "receipt" | "refund" | "bill" | "payment" | "transfer";
  typeLabel: string;
  /** The document that a reader opens from here. */
  sourceType: PartyStatementMovement["kind"] | "apExpense" | null;
  sourceId: number | null;
  /** The company's day, "YYYY-MM-DD". */
  date: string;
  dueDate: string | null;
  reference: string;
  description: string;
  status: string;
  currencyCode: string;
  /** By how much the party owes the company more. */
  debit: number;
  /** By how much the company owes the party more. */
  credit: number;
  method: string | null;
  bankAccountName: string | null;
  direction: "inbound" | "outbound" | null;
  /** Cash that was paid together with a bill. */
  atBillSettlement?: true;
};

/** Amounts by currency code, in the order in which the currencies first appear. */
export type CurrencyMap = Record<string, number>;

export type BalanceState = "settled" | "theyOweUs" | "weOweThem";

export const AGING_BUCKETS: readonly AgingBucket[] = ["current", "days1To30", "days31To60", "days61To90", "days90Plus"];

/** Less than this is nothing. */
export const lessThanCent = 0.005;

/**
 * To whole cents by what the number really holds, so that 1.005 gives 1.00. Statements that customers have in their hands were
 * added up this way, step by step, and must come out the same again.
 */
export function round2(value: number | null | undefined): number {
  return invoice(value || 0) + 0;
}

/** A stored amount; refused where a number would lose its cents. */
export function amountOf(value: unknown): number {
  const amount = Number(value ?? 0);
  return round2(Math.abs(amount) < 1e12 ? amount : toMoneyNumber(new Decimal(String(value))));
}

/** Tells the company's day of a stored date; empty text where there is none. */
export type DayOf = (date: Date | string | null | undefined) => string;

/**
 * Documents entered by the day stand at midnight in UTC, which west of Greenwich is still the evening before. Those entered by
 * the minute count on the day that the company's clock showed, as they do in the ledger.
 */
export function companyDays(timezone: string): DayOf {
  const known = new Map<number, string>();
  return (date) => {
    if (!date) return "";
    if (typeof date === "string" && date.endsWith(" 00:00:00.000")) return date.slice(0, 10);
    const instant = typeof date === "string" ? Date.parse(`${date}Z`) : date.getTime();
    const day = known.get(instant) ?? dayOfInstant(instant, timezone);
    known.set(instant, day);
    return day;
  };
}

export function normalizeCode(code: string | null | undefined, fallback?: string | null): string {
  return (code?.trim() || fallback || "USD").toUpperCase();
}

export function addToMap(map: CurrencyMap, code: string, amount: number): void {
  if (amount !== 0) map[code] = round2((map[code] ?? 0) + amount);
}

export function emptyBuckets(): BucketTotals {
  return { current: 0, days1To30: 0, days31To60: 0, days61To90: 0, days90Plus: 0, total: 0 };
}

export function balanceState(netInDisplay: number): BalanceState {
  if (Math.abs(netInDisplay) < lessThanCent) return "settled";
  return netInDisplay > 0 ? "theyOweUs" : "weOweThem";
}

function dayOfInstant(instant: number, timezone: string): string {
  const date = new Date(instant);
  return instant % dayMilliseconds === 0 ? date.toISOString().slice(0, 10) : dateKeyInTimezone(date, timezone);
}
