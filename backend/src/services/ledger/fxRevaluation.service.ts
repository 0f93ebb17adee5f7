// Restates open invoices and bills in foreign currencies at the rate of a day: the gain or loss is posted, and reversed the day after.
import { Decimal } from "../../../../lib/decimalArithmetic.js";
import { roundMoney, toMoneyNumber } from "../../../../lib/money.js";
import { database } from "../../database.js";
import { unprocessable } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { companyAccountingDateKey, companyAccountingDateRange } from "./accountingDate.service.js";
import { type Exposure, listForeignExposures } from "./foreignExposures.js";

/**
 * Without a company the default one is used. `asOf` may be of any type, since
 * `companyAccountingDateKey` turns it into a day before it is used.
 */
export type RevaluationInput = { legalEntityId?: number | null; asOf?: unknown };

/**
 * Works out the figures and leaves the writing to `postRevaluation`, which calls this before it
 * locks the company and then posts `arDelta` and `apDelta` less what earlier postings of that day
 * still add.
 */
export async function previewRevaluation({ legalEntityId, asOf: day }: RevaluationInput = {}) {
  const company = await revaluedCompany(legalEntityId ?? (await getDefaultLegalEntityId()));
  const asOf = await lastInstantOf(company, day);
  const exposures = await listForeignExposures(company, asOf);
  const valued = exposures.map((exposure) => ({ exposure, value: revalue(exposure) }));
  // A document without a usable rate goes to `skipped`. One whose difference rounds to zero
  // appears in neither list and is not counted in `documentCount`.
  const details = valued.flatMap(({ exposure, value }) =>
    value && !value.delta.isZero() ? [{ ...describe(exposure), ...value }] : [],
  );
  // Adds differences that are already rounded, so each total agrees with the documents listed.
  const totalOf = (kind: Exposure["kind"]) =>
    details.filter((detail) => detail.kind === kind).reduce((sum, { delta }) => sum.plus(delta), new Decimal(0));
  const [arDelta, apDelta] = [totalOf("ar"), totalOf("ap")];
  // More owed by customers is a gain, more owed to suppliers a loss: 50 on receivables and 20 on
  // payables net to 30.
  return {
    asOf,
    baseCurrencyCode: company.baseCurrencyCode,
    arDelta: toMoneyNumber(arDelta),
    apDelta: toMoneyNumber(apDelta),
    netAdjustment: toMoneyNumber(arDelta.minus(apDelta)),
    documentCount: details.length,
    details: details.map(({ delta, bookedBase, currentBase, ...detail }) => ({
      ...detail,
      bookedBase: toMoneyNumber(bookedBase),
      currentBase: toMoneyNumber(currentBase),
      delta: toMoneyNumber(delta),
    })),
    skipped: valued.flatMap(({ exposure: { kind, id, currency }, value }) =>
      value ? [] : [{ kind, id, currency, reason: "missing exchange rate" }],
    ),
  };
}

async function revaluedCompany(legalEntityId: number) {
  const company = await database.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { organizationId: true, policySettings: true, baseCurrency: { select: { id: true, code: true } } },
  });
  if (!company?.baseCurrency) throw unprocessable("Legal entity currency setup is incomplete");
  const { organizationId, policySettings, baseCurrency } = company;
  return {
    legalEntityId,
    organizationId,
    policySettings,
    baseCurrencyId: baseCurrency.id,
    baseCurrencyCode: baseCurrency.code,
  };
}

/**
 * The last instant of the company's day that also lies in that day of the ledger's own calendar: the posting then falls into
 * the month in which reports show it, on either side of Greenwich.
 */
async function lastInstantOf(company: { legalEntityId: number; policySettings: unknown }, day: unknown): Promise<Date> {
  // On 2026-02-01 New York's day ends at 04:59:59.999Z on the 2nd, so the 1st at 23:59:59.999Z is
  // taken; Kabul's ends at 19:29:59.999Z on the 1st and stands. `postRevaluation` cuts its day out
  // of this instant in UTC, so it must not slip into the next date.
  const key = await companyAccountingDateKey({ ...company, value: day, label: "asOf" });
  const { endInclusive } = await companyAccountingDateRange({ ...company, toDate: key });
  return new Date(Math.min(endInclusive.getTime(), Date.parse(`${key}T23:59:59.999Z`)));
}

function describe({ kind, id, number, currency, openBalance, bookedRate, currentRate }: Exposure) {
  const foreignBalance = openBalance.toNumber();
  return {
    kind,
    id,
    number,
    currency,
    foreignBalance,
    bookedRate: bookedRate?.toNumber() ?? null,
    currentRate: currentRate?.toNumber() ?? null,
  };
}

/** Null without a usable rate. */
function revalue({ openBalance, bookedRate, currentRate }: Exposure) {
  // A rate that is null, zero or negative ends here.
  if (!bookedRate?.greaterThan(0) || !currentRate?.greaterThan(0)) return null;
  const balance = new Decimal(openBalance.toString());
  // The difference is taken before rounding. In cents, 1.00 at 0.014 and at 0.016 shows 0.01 and
  // 0.02, yet the delta of 0.002 rounds to zero, so `delta` need not equal the two shown values
  // subtracted.
  const booked = balance.times(bookedRate.toString());
  const current = balance.times(currentRate.toString());
  return {
    bookedBase: roundMoney(booked),
    currentBase: roundMoney(current),
    delta: roundMoney(current.minus(booked)),
  };
}
