// Today's exchange rates, fetched from a public service and saved as the company's own.
import { Decimal, decimalOrNull } from "../../../../lib/decimalArithmetic.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { errorMessage, internal, notFound } from "../../errors.js";
import { currentCompany } from "./companyCurrencies.js";
import { type RateToSave, rateDayOf, saveRates, storableRate } from "./exchangeRate.service.js";

const defaultUrl = "https://open.er-api.com/v6/latest/{base}";
const timeoutMilliseconds = 20_000;

type RateTable = { rates: Record<string, unknown>; updatedAt: string | null; provider: string };

export async function syncExchangeRatesFromWeb({ rateDate: given }: { rateDate?: unknown } = {}) {
  const company = await currentCompany();
  const { organizationId, baseCurrency } = company;
  if (!baseCurrency) throw notFound("Legal entity base currency not found");
  const currencies = await database.currency.findMany({ where: { organizationId }, orderBy: { code: "asc" } });
  const rateDate = await rateDayOf(company, given);
  // Asked before anything is written.
  const table = await fetchRateTable(baseCurrency.code);

  const rates: RateToSave[] = [];
  const skipped: { code: string; reason: string }[] = [];
  const source = `${table.provider} (live)`.slice(0, 120);
  for (const { id, code } of currencies) {
    if (id === baseCurrency.id) continue;
    const unitsPerBase = decimalOrNull(table.rates[code] ?? 0);
    if (!unitsPerBase?.greaterThan(0)) {
      skipped.push({ code, reason: "Not returned by API for this base" });
      continue;
    }
    // The service says how much of the currency one unit of the base buys; the ledger keeps what the currency is worth.
    const rate = storableRate(new Decimal(1).dividedBy(unitsPerBase));
    if (rate) rates.push({ baseCurrencyId: baseCurrency.id, quoteCurrencyId: id, rate, source });
    else skipped.push({ code, reason: "Invalid computed rate" });
  }
  const updated = await saveRates(organizationId, rateDate, rates);
  return {
    baseCurrency,
    rateDate: rateDate.toISOString().slice(0, 10),
    provider: table.provider,
    apiTimeUtc: table.updatedAt,
    updatedCount: updated.length,
    updated,
    skipped,
  };
}

async function fetchRateTable(baseCode: string): Promise<RateTable> {
  const template = process.env.EXCHANGE_RATE_API_URL?.trim() || defaultUrl;
  const url = template.replace("{base}", () => encodeURIComponent(baseCode));
  const document = await fetchJson(url);
  const { result, rates, base_code: answeredBase = baseCode } = document;
  // Rates against another currency would be saved as if they were against ours.
  if (result !== "success" || !isRecord(rates) || answeredBase !== baseCode) {
    throw internal(String(document["error-type"] ?? "Exchange rate API returned an error"));
  }
  return {
    rates,
    updatedAt: typeof document.time_last_update_utc === "string" ? document.time_last_update_utc : null,
    provider: typeof document.provider === "string" && document.provider ? document.provider : "ExchangeRate-API",
  };
}

async function fetchJson(url: string): Promise<Record<string, unknown>> {
  let response: Response;
  let document: unknown;
  try {
    response = await fetch(url, { signal: AbortSignal.timeout(timeoutMilliseconds) });
    if (response.ok) document = await response.json();
  } catch (error) {
    // Marked as ours: a bare "timeout" would be taken for one of the database.
    throw internal(errorMessage(error), { cause: error });
  }
  if (!response.ok) throw internal(`Exchange rate API HTTP ${response.status}`);
  return isRecord(document) ? document : {};
}
