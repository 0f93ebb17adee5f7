// Keeps amounts that the ledger's two decimals cannot hold out of it. No amount is ever rounded to make it fit.
import { Decimal, decimalOrNull } from "../../../../lib/decimalArithmetic.js";
import { decimalsFor } from "../../../../lib/money.js";
import { unprocessable } from "../../errors.js";

export type CurrencyPrecision = { code?: string | null; precision?: unknown };

export const MAX_TRANSACTION_DECIMALS = 2;

const code = "CURRENCY_PRECISION_UNSUPPORTED";
/** In minor units: what the arithmetic of plain numbers leaves behind, and no person ever enters. */
const binaryNoise = new Decimal("0.0000001");

/** The decimals of a currency. Storing fewer than it officially has does not make it fit. */
export function assertSupportedCurrencyPrecision(currency: CurrencyPrecision = {}): number {
  const official = decimalsFor(currency.code);
  const precision = Number(currency.precision ?? official);
  const fits = (decimals: number) =>
    Number.isInteger(decimals) && decimals >= 0 && decimals <= MAX_TRANSACTION_DECIMALS;
  if (fits(precision) && fits(official)) return precision;
  throw unprocessable(
    `Currency ${currency.code || "selected"} requires unsupported precision. This release supports transaction currencies with 0–2 decimal places. Choose a supported currency; do not reduce a currency's official precision to force a posting.`,
    { code, expose: true },
  );
}

/** What is no amount at all passes: the check of the amounts themselves says that better. */
export function assertAmountStoragePrecision(value: unknown, decimals = MAX_TRANSACTION_DECIMALS): void {
  if (Number.isInteger(value)) return;
  const amount = decimalOrNull(value ?? null);
  if (!amount || amount.decimalPlaces() <= decimals) return;
  const minorUnits = amount.times(10 ** decimals);
  if (typeof value === "number" && minorUnits.minus(minorUnits.round()).abs().lessThanOrEqualTo(binaryNoise)) return;
  throw unprocessable(
    `Transaction amounts support at most ${decimals} decimal place(s). Enter an amount at the supported currency precision; the ledger will not silently round it.`,
    { code, expose: true },
  );
}
