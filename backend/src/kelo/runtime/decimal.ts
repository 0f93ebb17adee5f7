// Exact arithmetic on decimal text, the form in which amounts cross the border of a calculation rule: "-1234.5".
import { ruleFailure } from "./failure.js";

const longestText = 1024;

/** The value is `units` divided by ten to the power of `scale`. */
type Exact = { units: bigint; scale: number };

/** Whether what is cut off makes the last digit kept one greater; `half` is below, at or above 0 as the rest is to one half. */
const roundsAwayFromZero = {
  up: () => true,
  down: () => false,
  ceil: ({ negative }) => !negative,
  floor: ({ negative }) => negative,
  "half-up": ({ half }) => half >= 0,
  "half-down": ({ half }) => half > 0,
  "half-even": ({ half, odd }) => half > 0 || (half === 0 && odd),
  "half-ceil": ({ half, negative }) => half > 0 || (half === 0 && !negative),
  "half-floor": ({ half, negative }) => half > 0 || (half === 0 && negative),
} satisfies Record<string, (rest: { half: number; negative: boolean; odd: boolean }) => boolean>;

export type RoundingModeName = keyof typeof roundsAwayFromZero;

export const decimal = Object.freeze({
  modes: Object.freeze(Object.keys(roundsAwayFromZero)),

  /** The shortest text of the value. */
  from: (value: string): string => write(read(value)),

  add: (a: string, b: string): string => write(sum(read(a), read(b))),

  subtract: (a: string, b: string): string => write(sum(read(a), negated(read(b)))),

  multiply(a: string, b: string): string {
    const [left, right] = [read(a), read(b)];
    return write({ units: left.units * right.units, scale: left.scale + right.scale });
  },

  compare(a: string, b: string): -1 | 0 | 1 {
    const { units } = sum(read(a), negated(read(b)));
    return units === 0n ? 0 : units < 0n ? -1 : 1;
  },

  /** The quotient in its shortest text: 1 by 2 to two places is "0.5". */
  divide(a: string, b: string, places: number, mode: RoundingModeName): string {
    const [dividend, divisor] = [read(a), read(b)];
    checkRounding(places, mode);
    if (divisor.units === 0n) throw ruleFailure("KELO_DECIMAL_ZERO", "Decimal division by zero.");
    const numerator = dividend.units * tenTo(divisor.scale + places);
    const units = roundedQuotient(numerator, divisor.units * tenTo(dividend.scale), mode);
    return write({ units, scale: places });
  },

  /** Exactly so many decimals, zeros included. What rounds to nothing from below keeps its sign: "-0.00". */
  quantize(value: string, places: number, mode: RoundingModeName): string {
    const exact = read(value);
    checkRounding(places, mode);
    const units = roundedQuotient(exact.units * tenTo(places), tenTo(exact.scale), mode);
    return bounded(`${exact.units < 0n ? "-" : ""}${digits(units, places)}`);
  },

  /** Refused unless the number reads back as the same value. */
  toNumber(value: string): number {
    const text = write(read(value));
    const number = Number(text);
    if (Math.abs(number) > Number.MAX_SAFE_INTEGER || plainText(number) !== text) {
      throw ruleFailure("KELO_DECIMAL_PRECISION", "This decimal cannot round-trip through the numeric interface.");
    }
    return number;
  },
});

/** A finite number in decimal text without an exponent. */
export function plainText(number: number): string {
  const [, sign = "", whole = "0", fraction = "", exponent = "0"] =
    /^(-?)(\d+)(?:\.(\d+))?(?:e([+-]\d+))?$/.exec(String(number)) ?? [];
  const scale = fraction.length - Number(exponent);
  const units = BigInt(`${sign}${whole}${fraction}`);
  return write(scale < 0 ? { units: units * tenTo(-scale), scale: 0 } : { units, scale });
}

function read(text: string): Exact {
  if (typeof text !== "string" || text.length > longestText || !/^-?(0|[1-9]\d*)(\.\d+)?$/.test(text)) {
    throw ruleFailure(
      "KELO_DECIMAL_INPUT",
      "Use a finite decimal string without grouping or exponent, at most 1024 characters.",
    );
  }
  const point = text.indexOf(".");
  return { units: BigInt(text.replace(".", "")), scale: point < 0 ? 0 : text.length - point - 1 };
}

function write({ units, scale }: Exact): string {
  const text = digits(units, scale);
  return bounded(`${units < 0n ? "-" : ""}${scale > 0 ? text.replace(/\.?0+$/, "") : text}`);
}

function digits(units: bigint, scale: number): string {
  const text = String(units < 0n ? -units : units).padStart(scale + 1, "0");
  return scale === 0 ? text : `${text.slice(0, -scale)}.${text.slice(-scale)}`;
}

function bounded(text: string): string {
  if (text.length > longestText) throw ruleFailure("KELO_DECIMAL_RANGE", "Decimal result exceeds 1024 characters.");
  return text;
}

function sum(a: Exact, b: Exact): Exact {
  const scale = Math.max(a.scale, b.scale);
  return { units: a.units * tenTo(scale - a.scale) + b.units * tenTo(scale - b.scale), scale };
}

const negated = ({ units, scale }: Exact): Exact => ({ units: -units, scale });

const tenTo = (power: number): bigint => 10n ** BigInt(power);

function checkRounding(places: number, mode: string): void {
  if (!Number.isInteger(places) || places < 0 || places > 100) {
    throw ruleFailure("KELO_DECIMAL_PLACES", "Decimal places must be an integer from 0 to 100.");
  }
  if (!Object.hasOwn(roundsAwayFromZero, mode)) {
    throw ruleFailure("KELO_DECIMAL_ROUNDING", "Choose an explicit supported rounding mode.");
  }
}

/** Rounds once and on the exact rest, so no chain of roundings can push a value over a tie. */
function roundedQuotient(numerator: bigint, denominator: bigint, mode: RoundingModeName): bigint {
  const quotient = numerator / denominator;
  const rest = numerator % denominator;
  if (rest === 0n) return quotient;
  const negative = numerator < 0n !== denominator < 0n;
  const difference = magnitude(rest) * 2n - magnitude(denominator);
  const half = difference === 0n ? 0 : difference < 0n ? -1 : 1;
  if (!roundsAwayFromZero[mode]({ half, negative, odd: quotient % 2n !== 0n })) return quotient;
  return quotient + (negative ? -1n : 1n);
}

const magnitude = (value: bigint): bigint => (value < 0n ? -value : value);
