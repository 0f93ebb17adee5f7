// The currencies of a company at a glance: what they trade at, and the rates that the company has saved.
import { bookRequestContext } from "../../bookRequestContext.js";
import { database } from "../../database.js";
import { conflict, notFound } from "../../errors.js";
import { offeredCurrencies } from "./companyCurrencies.js";
import { type MarketRates, readMarketRates } from "./marketRates.js";

/**
 * Gathers what a dashboard shows of the current company's currencies. The company is read first,
 * since its organisation selects both the currencies and the saved rates; the market rates come
 * last and may fail without losing the rest. The codes of the offered currencies then narrow the
 * market rates and the history alike.
 */
const longestHistory = 500;

export async function getDashboardCurrencyRates() {
  const scope = bookRequestContext.current();
  if (!scope) throw conflict("Select an accounting book to view currency rates");
  const company = await database.legalEntity.findUnique({
    where: { id: scope.legalEntityId },
    select: { organizationId: true, baseCurrency: { select: { code: true } } },
  });
  if (!company) throw notFound("Legal entity not found");
  const { organizationId } = company;
  // Neither query needs the other, so they run together. One rate more than the longest history is
  // read: 501 rows prove that older ones exist, and the extra row is cut off again below.
  const [currencies, rates] = await Promise.all([
    database.currency.findMany({
      where: offeredCurrencies(organizationId),
      select: { id: true, code: true, name: true },
      orderBy: { code: "asc" },
    }),
    database.exchangeRate.findMany({
      where: { organizationId },
      include: { baseCurrency: { select: { code: true } }, quoteCurrency: { select: { code: true } } },
      orderBy: [{ rateDate: "desc" }, { id: "desc" }],
      take: longestHistory + 1,
    }),
  ]);
  const codes = new Set(currencies.map(({ code }) => code));
  // A company with one currency has nothing to compare it with.
  const market = currencies.length > 1 ? await readMarketRates().catch(() => null) : null;
  // Both market and marketError are null when there is only one currency, so a missing market
  // alone is no sign of failure. Dates are cut from the ISO text and are therefore days in UTC.
  return {
    baseCode: company.baseCurrency?.code ?? null,
    currencies,
    market: market && onlyFor(codes, market),
    marketError:
      currencies.length > 1 && !market
        ? "Market rates temporarily unavailable. Saved workspace history is still available."
        : null,
    checkedAt: new Date().toISOString(),
    historyTruncated: rates.length > longestHistory,
    history: rates
      .filter((rate) => codes.has(rate.baseCurrency.code) && codes.has(rate.quoteCurrency.code))
      .slice(0, longestHistory)
      .map((rate) => ({
        id: rate.id,
        date: rate.rateDate.toISOString().slice(0, 10),
        rate: rate.rate.toNumber(),
        baseCode: rate.baseCurrency.code,
        quoteCode: rate.quoteCurrency.code,
        source: rate.source || "Workspace",
      })),
  };
}

/**
 * Builds a new object and a new list of rates, so the market rates passed in stay whole.
 */
function onlyFor(codes: Set<string>, market: MarketRates): MarketRates {
  return { ...market, rates: Object.fromEntries(Object.entries(market.rates).filter(([code]) => codes.has(code))) };
}
