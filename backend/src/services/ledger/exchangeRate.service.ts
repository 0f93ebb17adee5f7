// What one unit of a currency is worth in the company's base currency, day by day.
import { Prisma } from "../../../../generated/prisma/client.js";
import { Decimal, decimalOrNull } from "../../../../lib/decimalArithmetic.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { limitOf } from "../../pagination.js";
import { isGiven, readText, recordIdOrNull } from "../../requestInput.js";
import { companyAccountingDateKey, instantOrNull } from "./accountingDate.service.js";
import { currentCompany } from "./companyCurrencies.js";

export type RateToSave = { baseCurrencyId: number; quoteCurrencyId: number; rate: Decimal; source: string };
export type CompanyOfRates = { id: number; organizationId: number; policySettings: unknown };

const withCurrencies = { baseCurrency: true, quoteCurrency: true } as const;
const largestRate = new Decimal("1e12");

/** Newest first. */
export async function listExchangeRates({ limit }: { limit?: unknown } = {}) {
  const { organizationId } = await currentCompany();
  return database.exchangeRate.findMany({
    where: { organizationId },
    include: withCurrencies,
    orderBy: [{ rateDate: "desc" }, { id: "desc" }],
    take: limitOf(limit, 120, 500),
  });
}

/** One rate for a pair and day: saving again replaces it. */
export async function upsertExchangeRate(input: {
  baseCurrencyId?: unknown;
  quoteCurrencyId?: unknown;
  rate?: unknown;
  rateDate?: unknown;
  source?: unknown;
}) {
  const company = await currentCompany();
  const baseCurrencyId = recordIdOrNull(input.baseCurrencyId);
  const quoteCurrencyId = recordIdOrNull(input.quoteCurrencyId);
  if (!baseCurrencyId || !quoteCurrencyId) throw badRequest("baseCurrencyId and quoteCurrencyId are required");
  if (baseCurrencyId === quoteCurrencyId) throw badRequest("Base and quote currency must differ");
  const rate = storableRate(decimalOrNull(input.rate ?? ""));
  if (!rate) throw badRequest("rate must be finite and > 0");
  const rateDate = await rateDayOf(company, input.rateDate);
  const found = await database.currency.count({
    where: { organizationId: company.organizationId, id: { in: [baseCurrencyId, quoteCurrencyId] } },
  });
  if (found !== 2) throw badRequest("Invalid currency id for this organization");

  const source = readText(input.source, "Source").slice(0, 120) || "manual";
  const [saved] = await saveRates(company.organizationId, rateDate, [
    { baseCurrencyId, quoteCurrencyId, rate, source },
  ]);
  return saved;
}

/** In one statement, whoever else saves the same day: the later values win and the rows keep their ids. */
export async function saveRates(organizationId: number, rateDate: Date, rates: readonly RateToSave[]) {
  if (rates.length === 0) return [];
  const rows = rates.map(
    ({ baseCurrencyId, quoteCurrencyId, rate, source }) =>
      Prisma.sql`(${organizationId}, ${baseCurrencyId}, ${quoteCurrencyId}, ${rateDate}, ${rate.toFixed()}, ${source})`,
  );
  return database.$transaction(async (transaction) => {
    await transaction.$executeRaw`
      INSERT INTO ExchangeRate (organizationId, baseCurrencyId, quoteCurrencyId, rateDate, rate, source)
      VALUES ${Prisma.join(rows)} AS saved
      ON DUPLICATE KEY UPDATE rate = saved.rate, source = saved.source`;
    const pairs = rates.map(({ baseCurrencyId, quoteCurrencyId }) => ({ baseCurrencyId, quoteCurrencyId }));
    return transaction.exchangeRate.findMany({
      where: { organizationId, rateDate, OR: pairs },
      include: withCurrencies,
      orderBy: { quoteCurrency: { code: "asc" } },
    });
  });
}

/** The rate as the ledger keeps it, with 12 decimals; null when nothing usable is left of it. */
export function storableRate(rate: Decimal | null): Decimal | null {
  const stored = rate?.toDecimalPlaces(12);
  return stored?.greaterThan(0) && stored.lessThan(largestRate) ? stored : null;
}

/** The company's day that a date names, today when there is none, as its midnight in UTC. */
export async function rateDayOf(company: CompanyOfRates, value: unknown): Promise<Date> {
  // A plain number such as 20260321 would count as milliseconds, and name a day in 1970.
  if (isGiven(value) && (typeof value === "number" || !instantOrNull(value)))
    throw badRequest("Invalid exchange rate date");
  const { id: legalEntityId, policySettings } = company;
  return new Date(await companyAccountingDateKey({ legalEntityId, policySettings, value }));
}

/**
 * What one unit of each currency was worth on the company's day. The latest rate decides: where it is unusable, the currency
 * has none, since an older one would be taken for today's.
 */
export async function latestExchangeRates(
  client: AnyClient,
  { organizationId, baseCurrencyId, day }: { organizationId: number; baseCurrencyId: number; day: string },
): Promise<Map<number, Decimal>> {
  const dayEnd = new Date(`${day}T23:59:59.999Z`);
  const rows = await client.$queryRaw<{ currencyId: number; rate: unknown }[]>`
    SELECT currency.id AS currencyId, (
      SELECT rate FROM ExchangeRate WHERE organizationId = ${organizationId} AND baseCurrencyId = ${baseCurrencyId}
        AND quoteCurrencyId = currency.id AND rateDate <= ${dayEnd} ORDER BY rateDate DESC, id DESC LIMIT 1
    ) AS rate FROM Currency AS currency WHERE currency.organizationId = ${organizationId}`;
  return new Map(
    rows.flatMap(({ currencyId, rate }) => {
      const usable = rate === null ? null : decimalOrNull(rate);
      return usable?.greaterThan(0) ? [[currencyId, usable]] : [];
    }),
  );
}
