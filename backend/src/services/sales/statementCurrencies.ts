// What the amounts of an account are worth in one currency. Where there is no rate, an amount is left out and its currency named.
import { getActiveClient } from "../../database.js";
import { badRequest, unprocessable } from "../../errors.js";
import type { BucketTotals, CurrencyAging } from "../../kelo/aging-settlement.js";
import { readText } from "../../requestInput.js";
import { latestExchangeRates } from "../ledger/exchangeRate.service.js";
import { type ReportCurrencies, type ReportCurrency, readReportCurrencies } from "../ledger/reportCurrencies.js";
import { AGING_BUCKETS, type CurrencyMap, emptyBuckets, round2 } from "./statementRows.js";

export type DisplayCurrencies = ReportCurrencies & {
  display: ReportCurrency;
  /** Somebody asked for this currency: then a missing rate is an error, not a gap. */
  strict: boolean;
};

/** By currency code; null without a usable rate. */
export type Factors = ReadonlyMap<string, number | null>;
export type DisplayRates = { factors: Factors; missing: string[] };

export async function loadCurrencyContext(
  legalEntityId: number,
  { displayCurrencyCode }: { displayCurrencyCode?: unknown } = {},
): Promise<DisplayCurrencies> {
  const currencies = await readReportCurrencies(getActiveClient(), legalEntityId);
  const all = currencies.all.toSorted((a, b) => (a.code < b.code ? -1 : 1));
  const code = readText(displayCurrencyCode, "displayCurrencyCode").toUpperCase();
  const requested = all.find((currency) => currency.code === code);
  if (code && !requested) throw badRequest(`Display currency ${code} is not available`);
  return { ...currencies, all, display: requested ?? currencies.standard, strict: code !== "" };
}

/** What an amount in each currency is to be multiplied by, at the latest rates of the company's day. */
export async function buildRateTable(
  { organizationId, base, all, display, strict }: DisplayCurrencies,
  day: string,
): Promise<DisplayRates> {
  const rates = await latestExchangeRates(getActiveClient(), { organizationId, baseCurrencyId: base.id, day });
  const worth = ({ id }: ReportCurrency) => (id === base.id ? 1 : (rates.get(id)?.toNumber() ?? null));
  const displayWorth = worth(display);
  if (strict && displayWorth === null) {
    throw unprocessable("Missing exchange rate for the selected display currency");
  }
  const factors = new Map<string, number | null>();
  for (const currency of all) {
    const own = worth(currency);
    const factor = own === null || displayWorth === null ? null : own / displayWorth;
    factors.set(currency.code, currency.id === display.id ? 1 : factor);
  }
  const missing = [...factors].flatMap(([code, factor]) => (factor === null ? [code] : []));
  if (strict && missing.length > 0) throw unprocessable(`Missing exchange rate for ${missing[0]}`);
  return { factors, missing };
}

/** The total in the display currency, rounded once. */
export function convertMap(amounts: CurrencyMap, factors: Factors): number {
  return round2(Object.entries(amounts).reduce((total, [code, amount]) => total + amount * factorOf(factors, code), 0));
}

export function agingToDisplay(
  byCurrency: Readonly<Record<string, CurrencyAging>>,
  factors: Factors,
  side: "receivable" | "payable",
): BucketTotals {
  const converted = emptyBuckets();
  for (const [code, aging] of Object.entries(byCurrency)) {
    const factor = factorOf(factors, code);
    for (const bucket of [...AGING_BUCKETS, "total"] as const) {
      converted[bucket] = round2(converted[bucket] + aging[side][bucket] * factor);
    }
  }
  return converted;
}

/** Without a rate an amount counts as nothing here: who shows the total also shows which currencies it leaves out. */
export function factorOf(factors: Factors, code: string): number {
  return factors.get(code) ?? 0;
}
