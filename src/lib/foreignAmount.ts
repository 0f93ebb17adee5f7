// An amount in another currency, and what it comes to in the company's own where the rate is known.
import { normalizeCurrencyCode, readAmount } from "./moneyFormat.js";

export type ForeignAmount = {
  isForeign: boolean;
  code: string;
  baseCode: string;
  amount: number;
  rate: number | null;
  /** Null when it cannot be known: without a rate there is no amount, not an amount of zero. */
  baseAmount: number | null;
};

export function fxAmountModel(
  amount: unknown,
  currencyCode: string | null | undefined,
  rate?: unknown,
  baseCode: string | null = "USD",
  baseAmount?: unknown,
): ForeignAmount {
  const base = normalizeCurrencyCode(baseCode);
  const code = normalizeCurrencyCode(currencyCode, base);
  const value = readAmount(amount ?? 0) ?? 0;
  const knownRate = Number(rate) > 0 && Number.isFinite(Number(rate)) ? Number(rate) : null;
  const isForeign = code !== base;
  const given = baseAmount === null || baseAmount === undefined || baseAmount === "" ? null : readAmount(baseAmount);
  const converted = isForeign ? (knownRate === null ? null : value * knownRate) : value;
  return { isForeign, code, baseCode: base, amount: value, rate: knownRate, baseAmount: given ?? converted };
}

/** "EUR 100.00 × 1.1 = USD 110.00"; empty for an amount in the company's own currency. */
export function fxAmountTitle({ isForeign, code, baseCode, amount, rate, baseAmount }: ForeignAmount): string {
  if (!isForeign) return "";
  const parts = [`${code} ${amount.toFixed(2)}`];
  if (rate !== null) parts.push(`× ${rate}`);
  if (baseAmount !== null) parts.push(`= ${baseCode} ${baseAmount.toFixed(2)}`);
  return parts.join(" ");
}
