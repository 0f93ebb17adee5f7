// How the calculation rules reach whole cents. There are three ways, and they differ on a half: 1.005 becomes 1.01 through
// the ledger's rounding and 1.00 through `invoice`. Stored documents depend on which rule uses which.
import { decimal } from "./runtime/decimal.js";

/** The ledger's own functions, handed in by the host: see `lib/money.ts`. */
export type Round = (value: unknown, places?: number) => number;
export type SumExact = (amounts: readonly unknown[]) => number;
export type Allocate = (total: unknown, weights: readonly unknown[], places?: number) => number[];

export const places = 2;

/** Whole cents up to here add exactly in plain numbers: ten thousand million units of a currency. */
export const batchCentLimit = 1_000_000_000_000;

/** Exact amounts, to two-place text. */
export const exact = (value: string): string => decimal.quantize(value, places, "half-up");

/**
 * Rounds what the number really holds: 1.005 is stored a little below the half, and so gives 1.00. Far from a half, as after
 * adding whole cents, no text is needed to tell.
 */
export function invoice(value: number): number {
  const cents = Math.round(value * 100);
  const isClear = cents !== 0 && Math.abs(value * 100 - cents) < 0.25 && Math.abs(cents) <= batchCentLimit;
  return isClear ? cents / 100 : Number(value.toFixed(places));
}

/** The ledger's rounding, at the cost of a few additions for an amount that is in whole cents already. */
export function batchRound(value: number, round: Round): number {
  return wholeCents(value) === null ? round(value, places) : value + 0;
}

export function batchAdd(left: number, right: number, round: Round): number {
  const [leftCents, rightCents] = [wholeCents(left), wholeCents(right)];
  if (leftCents !== null && rightCents !== null && Math.abs(leftCents + rightCents) <= batchCentLimit) {
    return (leftCents + rightCents) / 100 + 0;
  }
  return round(left + right, places);
}

export function batchSum(amounts: readonly number[], sumExact: SumExact): number {
  let totalCents = 0;
  for (const amount of amounts) {
    const cents = wholeCents(amount);
    if (cents === null || Math.abs(totalCents + cents) > batchCentLimit) return sumExact(amounts);
    totalCents += cents;
  }
  return totalCents / 100 + 0;
}

/** Null unless the amount is exactly so many cents, few enough to be added as plain numbers. */
function wholeCents(amount: number): number | null {
  const cents = Math.round(amount * 100);
  return Math.abs(cents) <= batchCentLimit && amount === cents / 100 ? cents : null;
}
