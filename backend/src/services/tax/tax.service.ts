// The rates of a tax code over the years. A document is taxed at the rate of its own day, whenever it or the rate was entered.
import type { TaxRate } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { recordIdOrNull } from "../../requestInput.js";
import { ensureFullSetup, getDefaultLegalEntityId } from "../frame/setup.service.js";
import { instantOrNull } from "../ledger/accountingDate.service.js";

type DatedRate = Pick<TaxRate, "rate" | "startDate" | "endDate">;
/**
 * Null or left out means the default company.
 */
type CompanyOption = { legalEntityId?: number | null };

/** What the database has room for. */
const largestRate = 1e10;
/**
 * addTaxRate relies on this order to find the next planned rate, and listTaxCodes hands its
 * history out in it.
 */
const latestFirst = { rates: { orderBy: { startDate: "desc" } } } as const;

/** The rate in force at an instant: its start is included, its end is not. Of several, the one that began last. */
export function resolveEffectiveRate<Rate extends Pick<DatedRate, "startDate" | "endDate">>(
  rates: readonly Rate[] | null | undefined,
  asOf: unknown = new Date(),
): Rate | null {
  const instant = instantOrNull(asOf);
  // A date that cannot be read finds no rate; it does not fall back to today.
  if (!instant) return null;
  // With one rate from 2000-01-01 to 2026-01-01 and another from 2026-01-01 on, the instant
  // 2026-01-01 fails the first test of the end and passes only the second, so rates that adjoin
  // never both apply.
  const inForce = (rates ?? []).filter(
    ({ startDate, endDate }) => startDate <= instant && (!endDate || instant < endDate),
  );
  return [...inForce].sort((a, b) => b.startDate.getTime() - a.startDate.getTime())[0] ?? null;
}

export async function listTaxCodes(options: CompanyOption & { asOf?: unknown } = {}) {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  await ensureFullSetup();
  const codes = await database.taxCode.findMany({
    where: { legalEntityId },
    include: latestFirst,
    orderBy: { code: "asc" },
  });
  return codes.map(({ id, code, name, isActive, rates }) => ({
    ...{ id, code, name, isActive },
    ...inForce(rates, options.asOf),
    rateHistory: rates.map(({ id, rate, startDate, endDate }) => ({ id, rate: Number(rate), startDate, endDate })),
  }));
}

/**
 * Throws only for a tax code that the company does not have. A code without a rate on that day
 * answers 0, with null for both dates.
 */
export async function getEffectiveRate({
  taxCodeId,
  asOf,
  ...company
}: CompanyOption & { taxCodeId: unknown; asOf?: unknown }) {
  const legalEntityId = company.legalEntityId ?? (await getDefaultLegalEntityId());
  const id = recordIdOrNull(taxCodeId);
  const found = id && (await database.taxCode.findFirst({ where: { id, legalEntityId }, include: latestFirst }));
  if (!found) throw notFound("Tax code not found");
  return { taxCodeId: found.id, code: found.code, ...inForce(found.rates, asOf) };
}

/** Closes the rate that was in force without an end. History that is complete is never cut, nor is what is already planned. */
export async function addTaxRate(
  input: CompanyOption & { taxCodeId: unknown; rate?: unknown; startDate?: unknown; endDate?: unknown },
): Promise<{ ok: true }> {
  const { rate, startDate, requestedEnd } = readRate(input);
  const legalEntityId = input.legalEntityId ?? (await getDefaultLegalEntityId());
  const id = recordIdOrNull(input.taxCodeId);
  await database.$transaction(async (transaction) => {
    // Holds the tax code's row until the transaction ends, so that additions to one code go one
    // after another. It has to come before the rates are read: otherwise two calls could both find
    // the date free and both write.
    await transaction.$queryRaw`SELECT id FROM TaxCode WHERE id = ${id} AND legalEntityId = ${legalEntityId} FOR UPDATE`;
    const taxCode = id && (await transaction.taxCode.findFirst({ where: { id, legalEntityId }, include: latestFirst }));
    if (!taxCode) throw notFound("Tax code not found");

    const start = startDate.getTime();
    // Dates are objects, so equality has to be tested on their milliseconds.
    if (taxCode.rates.some((known) => known.startDate.getTime() === start)) {
      throw conflict("A tax rate already starts on this date");
    }
    const earlier = taxCode.rates.filter((known) => known.startDate < startDate);
    // The list runs from the latest start down, so its last entry is the nearest one ahead: of
    // starts in 2028 and 2027, a rate from 2026 gets 2027.
    const following = taxCode.rates.filter((known) => known.startDate > startDate).at(-1);
    // Without an end of its own, a rate runs up to the next planned one: added from 2025-01-01
    // before one from 2026-01-01, it ends on 2026-01-01. With nothing planned it stays open.
    const endDate = requestedEnd ?? following?.startDate ?? null;
    // An end on the very day the next rate starts is allowed, since the end itself is not
    // included.
    if (following && endDate && endDate > following.startDate) {
      throw conflict("Tax rate dates overlap a scheduled rate");
    }
    // Open rates pass here because they have no end; the update below closes them.
    if (earlier.some((known) => known.endDate && known.endDate > startDate)) {
      throw conflict("Tax rate dates overlap existing bounded history");
    }
    // Runs before the new rate is written and touches only earlier starts, so neither the new rate
    // nor a planned one is closed by it.
    await transaction.taxRate.updateMany({
      where: { taxCodeId: taxCode.id, startDate: { lt: startDate }, endDate: null },
      data: { endDate: startDate },
    });
    await transaction.taxRate.create({ data: { taxCodeId: taxCode.id, rate, startDate, endDate } });
  });
  return { ok: true };
}

function readRate(input: { rate?: unknown; startDate?: unknown; endDate?: unknown }) {
  // Number turns null and a blank string into 0, which would record a missing rate as a real rate
  // of zero.
  const isNumber = typeof input.rate === "number" || (typeof input.rate === "string" && input.rate.trim() !== "");
  const rate = isNumber ? Number(input.rate) : Number.NaN;
  // Put as a positive range so that NaN fails it too. Zero is a valid rate, while the upper bound
  // itself is refused.
  if (!(rate >= 0 && rate < largestRate)) throw badRequest("Tax rate must be finite and non-negative");
  if (!input.startDate) throw badRequest("startDate is required");
  const startDate = instantOrNull(input.startDate);
  const requestedEnd = input.endDate ? instantOrNull(input.endDate) : null;
  if (!startDate || (input.endDate && !(requestedEnd && requestedEnd > startDate))) {
    throw badRequest("Tax rate dates must be valid and endDate must be later than startDate");
  }
  return { rate, startDate, requestedEnd };
}

function inForce(rates: readonly DatedRate[], asOf: unknown) {
  // Null has to be replaced here, because the default in resolveEffectiveRate covers only
  // undefined.
  const current = resolveEffectiveRate(rates, asOf ?? new Date());
  return {
    rate: Number(current?.rate ?? 0),
    effectiveFrom: current?.startDate ?? null,
    effectiveTo: current?.endDate ?? null,
  };
}
