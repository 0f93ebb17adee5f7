// Fiscal years and months, made by the first posting into them, and the rule that nothing is posted into a closed or locked one.
import type { AccountingPeriod, FiscalYear } from "../../../../generated/prisma/client.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { conflict, notFound, unprocessable } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { timezoneOrDefault } from "./accountingDate.service.js";
import { type BookSelector, listBooks, resolveBook, resolveLegalEntityId } from "./book.service.js";
import { lockCompany } from "./companyLock.js";
import { computeFiscalYearBounds, computeMonthBounds, periodNameForDate } from "./fiscalCalendar.js";
import { evaluatePostingDate, postingInstant } from "./postingDateWindow.js";

type PostingDate = {
  legalEntityId?: number | null;
  /** A time, an ISO text or a day; now when it is left out. */
  date?: Date | string | number | null;
  client?: AnyClient;
};

type PostingDateInBook = PostingDate & { book?: BookSelector };

/** The whole policy: the window around today, then the closed years and locked months. Posting services pass their transaction. */
export async function assertPostingDateAllowed({ client, ...posting }: PostingDateInBook): Promise<AccountingPeriod> {
  const legalEntityId = await resolveLegalEntityId(posting.legalEntityId, client);
  const instant = postingInstant(posting.date);
  const day = await lockPostingDay(client ?? database, legalEntityId, instant);
  const verdict = evaluatePostingDate({
    date: posting.date,
    timezone: timezoneOrDefault(day.timezone),
    maxFutureDays: process.env.KELO_MAX_FUTURE_POSTING_DAYS?.trim() || 1,
    maxBackdateDays: process.env.KELO_MAX_BACKDATE_DAYS?.trim() || undefined,
  });
  if (!verdict.ok) throw unprocessable(verdict.message, { code: "POSTING_DATE_NOT_ALLOWED" });
  return requireOpenPeriod(day, { ...posting, legalEntityId, date: instant, client });
}

export async function assertPeriodUnlocked({ client, ...posting }: PostingDateInBook): Promise<AccountingPeriod> {
  const legalEntityId = await resolveLegalEntityId(posting.legalEntityId, client);
  const date = postingInstant(posting.date);
  const day = await lockPostingDay(client ?? database, legalEntityId, date);
  return requireOpenPeriod(day, { ...posting, legalEntityId, date, client });
}

export async function ensurePeriodForDate({ date, client, ...company }: PostingDate): Promise<AccountingPeriod> {
  const legalEntityId = await resolveLegalEntityId(company.legalEntityId, client);
  const instant = postingInstant(date);
  return inTransaction(client ?? database, async (transaction) => {
    const fiscalYear = await ensureFiscalYearForDate({ legalEntityId, date: instant, client: transaction });
    const name = periodNameForDate(instant);
    const { start: startDate, end: endDate } = computeMonthBounds(instant);
    const period =
      (await lockPeriodNamed(transaction, legalEntityId, name)) ??
      (await transaction.accountingPeriod.create({
        data: { legalEntityId, fiscalYearId: fiscalYear.id, name, startDate, endDate },
      }));
    return requireContaining(period, instant);
  });
}

export async function ensureFiscalYearForDate({ date, client, ...company }: PostingDate): Promise<FiscalYear> {
  const legalEntityId = await resolveLegalEntityId(company.legalEntityId, client);
  const instant = postingInstant(date);
  return inTransaction(client ?? database, async (transaction) => {
    // The company's calendar may change until its first year exists, and does so under the same lock.
    await lockCompany(transaction, legalEntityId);
    return (
      (await lockFiscalYearOf(transaction, legalEntityId, instant)) ??
      (await createFiscalYear(transaction, legalEntityId, instant))
    );
  });
}

/** Newest first. Listing creates none. */
export async function listPeriods(legalEntityId?: number | null, client?: AnyClient): Promise<AccountingPeriod[]> {
  return (client ?? database).accountingPeriod.findMany({
    where: { legalEntityId: await resolveLegalEntityId(legalEntityId, client) },
    orderBy: { startDate: "desc" },
  });
}

export async function listFiscalYears(legalEntityId?: number | null, client?: AnyClient) {
  return (client ?? database).fiscalYear.findMany({
    where: { legalEntityId: await resolveLegalEntityId(legalEntityId, client) },
    orderBy: { startDate: "desc" },
    include: {
      periods: {
        select: { id: true, name: true, isLocked: true, startDate: true, endDate: true },
        orderBy: { startDate: "asc" },
      },
    },
  });
}

type PeriodOption = { legalEntityId?: number | null; periodName: string; client?: AnyClient };

/** Postings under way hold the month's row, so the lock waits for them and keeps out the next. */
export async function setPeriodLock({
  legalEntityId,
  periodName,
  isLocked,
  book,
  client,
}: PeriodOption & { isLocked: boolean; book?: BookSelector }) {
  const active = client ?? database;
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  const period = await requirePeriod(active, companyId, periodName);
  const lock = { isLocked, lockedAt: isLocked ? new Date() : null };
  const named = book === undefined || book === null ? null : await resolveBook(companyId, book, client);
  if (!named || named.isPrimary) return active.accountingPeriod.update({ where: { id: period.id }, data: lock });

  const key = { periodId: period.id, bookId: named.id };
  await active.periodBookLock.upsert({
    where: { periodId_bookId: key },
    create: { ...key, ...lock },
    update: lock,
  });
  return { ...period, ...lock, bookId: named.id, bookCode: named.code };
}

export async function listPeriodBookLocks({ legalEntityId, periodName, client }: PeriodOption) {
  const active = client ?? database;
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  const period = await requirePeriod(active, companyId, periodName);
  const books = await listBooks({ legalEntityId: companyId, client });
  const locks = await active.periodBookLock.findMany({ where: { periodId: period.id } });
  return books.map(({ id, code, isPrimary }) => {
    const lock = isPrimary ? period : locks.find(({ bookId }) => bookId === id);
    return { bookId: id, code, isPrimary, isLocked: lock?.isLocked ?? false, lockedAt: lock?.lockedAt ?? null };
  });
}

async function requireOpenPeriod(
  { year, period: existing }: PostingDay,
  { legalEntityId, date, book, client }: PostingDateInBook & { legalEntityId: number; date: Date },
): Promise<AccountingPeriod> {
  const named = book === undefined || book === null ? null : await resolveBook(legalEntityId, book, client);
  const parallelBook = named?.isPrimary ? null : named;
  if (year?.isClosed && !parallelBook) throw conflict(`Fiscal year ${year.name} is closed`);
  const period = existing
    ? requireContaining(existing, date)
    : await ensurePeriodForDate({ legalEntityId, date, client });
  if (!parallelBook) {
    if (period.isLocked) throw conflict(`Period ${period.name} is locked`);
    return period;
  }
  const [lock] = await (client ?? database).$queryRaw<{ isLocked: number | boolean }[]>`
    SELECT isLocked FROM PeriodBookLock WHERE periodId = ${period.id} AND bookId = ${parallelBook.id} FOR SHARE`;
  if (lock?.isLocked) throw conflict(`Period ${period.name} is locked for book ${parallelBook.code}`);
  return period;
}

async function createFiscalYear(
  transaction: TransactionClient,
  legalEntityId: number,
  instant: Date,
): Promise<FiscalYear> {
  const company = await transaction.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { useCustomFiscalYear: true, fiscalYearStartMonth: true, fiscalYearStartDay: true },
  });
  if (!company) throw notFound("Legal entity not found");
  const { start, end, label } = computeFiscalYearBounds(instant, company);
  const others = await transaction.fiscalYear.findMany({
    where: { legalEntityId, OR: [{ name: label }, { startDate: { lte: end }, endDate: { gte: start } }] },
    orderBy: { startDate: "asc" },
  });
  const overlapping = others.find(({ name }) => name !== label);
  if (overlapping) {
    throw conflict(
      `Fiscal year ${label} overlaps existing fiscal year ${overlapping.name}. Fiscal-year envelopes may not overlap.`,
      { code: "FISCAL_YEAR_OVERLAP" },
    );
  }
  // A year of that name that held the date would have been found before.
  if (others.length > 0) {
    throw conflict(
      `Fiscal calendar conflicts with existing fiscal year ${label}. Historical fiscal-year boundaries cannot be changed after periods are created.`,
      { code: "FISCAL_CALENDAR_CONFLICT" },
    );
  }
  return transaction.fiscalYear.create({ data: { legalEntityId, name: label, startDate: start, endDate: end } });
}

type PostingDay = {
  timezone: string | null;
  year: { name: string; isClosed: boolean } | null;
  period: AccountingPeriod | null;
};

/**
 * What a posting must know of its day, in one question, since others wait for it. The locks are shared: postings do not wait
 * for each other here, but nobody closes the year or month until they are done. And a read with a lock sees what was committed
 * last, where the transaction's own view may be older.
 */
async function lockPostingDay(client: AnyClient, legalEntityId: number, instant: Date): Promise<PostingDay> {
  const rows = await client.$queryRaw<
    (AccountingPeriod & { timezone: string | null; yearName: string | null; yearIsClosed: number | boolean })[]
  >`
    SELECT company.policySettings ->> '$.sections.regional.timezone' AS timezone,
      year.name AS yearName, year.isClosed AS yearIsClosed, period.*
    FROM LegalEntity AS company
    LEFT JOIN FiscalYear AS year
      ON year.legalEntityId = company.id AND year.startDate <= ${instant} AND year.endDate >= ${instant}
    LEFT JOIN AccountingPeriod AS period
      ON period.legalEntityId = year.legalEntityId AND period.name = ${periodNameForDate(instant)}
    WHERE company.id = ${legalEntityId} FOR SHARE OF year, period`;
  // Of years that overlap, a closed one decides.
  const row = rows.find(({ yearIsClosed }) => yearIsClosed) ?? rows[0];
  if (!row) throw notFound("Legal entity not found");
  const { timezone, yearName, yearIsClosed, ...period } = row;
  return {
    timezone,
    year: yearName === null ? null : { name: yearName, isClosed: Boolean(yearIsClosed) },
    period: period.id === null ? null : { ...period, isLocked: Boolean(period.isLocked) },
  };
}

async function lockFiscalYearOf(client: AnyClient, legalEntityId: number, instant: Date): Promise<FiscalYear | null> {
  const [year] = await client.$queryRaw<FiscalYear[]>`
    SELECT * FROM FiscalYear
    WHERE legalEntityId = ${legalEntityId} AND startDate <= ${instant} AND endDate >= ${instant}
    ORDER BY isClosed DESC LIMIT 1 FOR SHARE`;
  return year ? { ...year, isClosed: Boolean(year.isClosed) } : null;
}

async function lockPeriodNamed(
  client: AnyClient,
  legalEntityId: number,
  name: string,
): Promise<AccountingPeriod | null> {
  const [period] = await client.$queryRaw<AccountingPeriod[]>`
    SELECT * FROM AccountingPeriod WHERE legalEntityId = ${legalEntityId} AND name = ${name} FOR SHARE`;
  return period ? { ...period, isLocked: Boolean(period.isLocked) } : null;
}

/** Rows made under another calendar keep working for every date inside them. */
function requireContaining(period: AccountingPeriod, instant: Date): AccountingPeriod {
  if (period.startDate <= instant && instant <= period.endDate) return period;
  throw conflict(`Accounting period ${period.name} has immutable boundaries that conflict with its calendar month.`, {
    code: "ACCOUNTING_PERIOD_CALENDAR_CONFLICT",
  });
}

async function requirePeriod(client: AnyClient, legalEntityId: number, name: string): Promise<AccountingPeriod> {
  const period = await client.accountingPeriod.findUnique({ where: { legalEntityId_name: { legalEntityId, name } } });
  if (!period) throw notFound(`Period ${name} not found`);
  return period;
}
