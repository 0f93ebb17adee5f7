// Rounds, adds, splits and compares money without drift. Every result is exact or refused.
import { Decimal, decimalOf, decimalOrNull, toSafeNumber } from "./decimalArithmetic.js";

export type RoundingMode = "half-up" | "half-even";

/** Decimals of the currencies whose number is known; every other code has two. */
export const CURRENCY_DECIMALS: Readonly<Record<string, number>> = Object.freeze({
  ...decimalsOf(0, "JPY KRW VND CLP ISK XOF XAF XPF PYG RWF UGX GNF KMF DJF BIF VUV"),
  ...decimalsOf(3, "BHD IQD JOD KWD LYD OMR TND"),
  ...decimalsOf(2, "USD EUR GBP AFN PKR INR AED SAR"),
});
export const DEFAULT_DECIMALS = 2;

export function decimalsFor(currencyCode: string | null | undefined): number {
  const code = String(currencyCode ?? "")
    .trim()
    .toUpperCase();
  return Object.hasOwn(CURRENCY_DECIMALS, code) ? (CURRENCY_DECIMALS[code] ?? DEFAULT_DECIMALS) : DEFAULT_DECIMALS;
}

/** What cannot be read as a number counts as 0: guards that must refuse it read amounts with `decimalOrNull`. */
export function round(value: unknown, decimals = DEFAULT_DECIMALS, mode: RoundingMode = "half-up"): number {
  return toSafeNumber(roundMoney(decimalOf(value), decimals, mode));
}

export function roundCurrency(
  value: unknown,
  currencyCode: string | null | undefined,
  mode: RoundingMode = "half-up",
): number {
  return round(value, decimalsFor(currencyCode), mode);
}

/** The sum of the rounded amounts, as they stand on the document, not the rounded sum. */
export function sumExact(amounts: Iterable<unknown> | null | undefined, decimals = DEFAULT_DECIMALS): number {
  let total = new Decimal(0);
  for (const amount of amounts ?? []) {
    const decimal = decimalOrNull(amount);
    if (decimal) total = total.plus(roundMoney(decimal, decimals));
  }
  return toSafeNumber(total);
}

export function sumCurrency(
  amounts: Iterable<unknown> | null | undefined,
  currencyCode: string | null | undefined,
): number {
  return sumExact(amounts, decimalsFor(currencyCode));
}

/** Splits a total by weights so that the parts add up to it: the largest remainders take the cents left over. */
export function allocate(total: unknown, weights: readonly unknown[], decimals = DEFAULT_DECIMALS): number[] {
  if (weights.length === 0) return [];
  const minorUnits = new Decimal(10).pow(decimals);
  const totalUnits = roundMoney(decimalOf(total), decimals).times(minorUnits);

  let shares = weights.map((weight) => decimalOf(weight));
  let shareSum = shares.reduce((sum, share) => sum.plus(share), new Decimal(0));
  if (shareSum.isZero()) {
    shares = shares.map(() => new Decimal(1));
    shareSum = new Decimal(shares.length);
  }

  const parts = shares.map((share, index) => {
    const exact = totalUnits.times(share);
    const units = exact.dividedBy(shareSum).floor();
    return { index, units, remainder: exact.minus(units.times(shareSum)) };
  });
  const leftOver = totalUnits.minus(parts.reduce((sum, part) => sum.plus(part.units), new Decimal(0))).toNumber();
  const ranked = [...parts].sort((a, b) => b.remainder.comparedTo(a.remainder) || a.index - b.index);
  for (const part of ranked.slice(0, Math.max(0, leftOver))) part.units = part.units.plus(1);

  return parts.map((part) => toSafeNumber(part.units.dividedBy(minorUnits)));
}

/** True when the amounts differ by less than half a cent. */
export function equalWithinCent(a: unknown, b: unknown, decimals = DEFAULT_DECIMALS): boolean {
  const first = decimalOrNull(a);
  const second = decimalOrNull(b);
  if (!first || !second) return false;
  return first
    .minus(second)
    .abs()
    .lessThan(new Decimal("0.5").dividedBy(new Decimal(10).pow(decimals)));
}

/** Rounds inside exact arithmetic; ties go away from zero unless told otherwise. */
export function roundMoney(value: Decimal, decimals = DEFAULT_DECIMALS, mode: RoundingMode = "half-up"): Decimal {
  return value.toDecimalPlaces(decimals, mode === "half-even" ? Decimal.ROUND_HALF_EVEN : Decimal.ROUND_HALF_UP);
}

/** A stored or calculated amount as a plain number, refused when the number cannot carry it exactly. */
export function toMoneyNumber(value: Decimal): number {
  return toSafeNumber(new Decimal(value.toString()));
}

function decimalsOf(decimals: number, codes: string): Record<string, number> {
  return Object.fromEntries(codes.split(" ").map((code) => [code, decimals]));
}
