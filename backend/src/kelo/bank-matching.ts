// How likely it is that a line of the bank statement is a given receipt or payment: by amount, date and words, from 0 to 1.
import { decimal } from "./runtime/decimal.js";

/** `near` and `far` are 1 % and 10 % of the amount, worked out when they are first needed. */
export type PreparedAmount = { value: string; magnitude: string; near: string; far: string };
export type PreparedText = ReadonlySet<string>;

export const WEIGHTS = Object.freeze({ amount: 0.6, date: 0.25, text: 0.15 });

export function prepareAmount(value: string): PreparedAmount {
  const text = decimal.from(value);
  return { value: text, magnitude: withoutSign(text), near: "", far: "" };
}

/** Differences are measured against the larger amount, and exactly: a cent decides. Scoring fills in `near` and `far`. */
export function preparedAmountScore(a: PreparedAmount, b: PreparedAmount): number {
  const difference = withoutSign(decimal.subtract(a.value, b.value));
  if (decimal.compare(difference, "0.005") < 0) return 1;
  const larger = decimal.compare(b.magnitude, a.magnitude) > 0 ? b : a;
  if (larger.magnitude === "0") return 0;
  larger.near ||= decimal.multiply(larger.magnitude, "0.01");
  if (decimal.compare(difference, larger.near) <= 0) return 0.85;
  larger.far ||= decimal.multiply(larger.magnitude, "0.1");
  if (decimal.compare(difference, larger.far) >= 0) return 0;
  const ratio = Number(decimal.divide(difference, larger.magnitude, 30, "half-up"));
  return Math.max(0, 0.85 * (1 - (ratio - 0.01) / 0.09));
}

export const amountScore = (a: string, b: string): number => preparedAmountScore(prepareAmount(a), prepareAmount(b));

export function dateScore(dayDifference: number, toleranceDays: number): number {
  if (dayDifference === 0) return 1;
  if (dayDifference >= toleranceDays) return dayDifference <= toleranceDays * 2 ? 0.1 : 0;
  return Math.max(0, 1 - dayDifference / toleranceDays);
}

/** The words of a text. Shorter ones than three characters occur everywhere and prove nothing. */
export function prepareText(value: string): PreparedText {
  const words = value.toLowerCase().split(/[^a-z0-9]+/);
  return new Set(words.filter((word) => word.length >= 3));
}

export function preparedTextScore(a: PreparedText, b: PreparedText): number {
  if (a.size === 0 || b.size === 0) return 0;
  let shared = 0;
  for (const word of a) if (b.has(word)) shared += 1;
  return shared / Math.min(a.size, b.size);
}

export const textScore = (left: string, right: string): number =>
  preparedTextScore(prepareText(left), prepareText(right));

export const confidence = (amount: number, date: number, text: number): number =>
  Math.round((amount * WEIGHTS.amount + date * WEIGHTS.date + text * WEIGHTS.text) * 1000) / 1000;

const withoutSign = (text: string): string => (text.startsWith("-") ? text.slice(1) : text);
