// Exact decimal numbers: read from anything, and given back as a plain number only when no digit is lost.
import { Decimal as DecimalBase } from "decimal.js";
import { createHttpError } from "./httpError.js";

/** Amounts are summed, converted and compared in this type. 80 digits hold every product of stored amounts and rates exactly. */
export const Decimal = DecimalBase.clone({ precision: 80, rounding: DecimalBase.ROUND_HALF_UP, defaults: true });
export type Decimal = DecimalBase;

/** Reads loose input; null where it is no number. A number is read through its shortest text, so 2.675 is exactly that. */
export function decimalOrNull(value: unknown): Decimal | null {
  if (value === null) return new Decimal(0);
  const text = decimalText(value);
  if (text === null) return null;
  if (text === "") return new Decimal(0);
  if (!/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)) return null;
  const decimal = new Decimal(text);
  return decimal.isFinite() ? decimal : null;
}

/** For amounts that are known to be numbers, such as those of the database: nothing there counts as 0. */
export function decimalOf(value: unknown): Decimal {
  return decimalOrNull(value) ?? new Decimal(0);
}

/** The number that carries the value exactly, or a refusal: a rounded total would be a wrong total. */
export function toSafeNumber(value: Decimal): number {
  const number = value.toNumber();
  if (!Number.isFinite(number) || !new Decimal(number).equals(value)) {
    throw createHttpError("This amount exceeds the precision supported by the numeric interface.", {
      status: 422,
      code: "MONEY_PRECISION_UNSAFE",
      expose: true,
    });
  }
  return number === 0 ? 0 : number;
}

function decimalText(value: unknown): string | null {
  if (typeof value === "string") return value.trim();
  if (typeof value === "number" || typeof value === "bigint") return String(value);
  // The database layer brings a decimal type of its own, so a decimal is told by what it is, not by its class.
  if (DecimalBase.isDecimal(value)) return String(value);
  return null;
}
