// Accounting dates are the company's calendar days, "YYYY-MM-DD", and mean the same wherever the server runs.
import { dayMilliseconds } from "../../../../lib/durations.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, field, notFound } from "../../errors.js";
import { isGiven, textOf } from "../../requestInput.js";
import { schema } from "../settings/companyPolicySchema.js";

export type AccountingDateRange = {
  timezone: string;
  fromDateKey: string | null;
  toDateKey: string;
  startInclusive: Date | null;
  endExclusive: Date;
  endInclusive: Date;
};

type CompanyDates = {
  legalEntityId: number;
  /** Given, even as null, they are not read again. */
  policySettings?: unknown;
  client?: AnyClient;
};

const regionalDefault = schema.sections.regional?.fields.find((field) => field.key === "timezone")?.default;
export const DEFAULT_TIMEZONE = typeof regionalDefault === "string" ? regionalDefault : "UTC";

const formatters = new Map<string, Intl.DateTimeFormat>();
/** First instants of days by zone and day: they are the same for every company. */
const boundaries = new Map<string, number>();
const maximumBoundaries = 512;
/** What the database can keep. */
const earliest = new Date("1000-01-01T00:00:00.000Z");
const latest = new Date("9999-12-31T23:59:59.999Z");

export function timezoneFromPolicy(policySettings: unknown): string {
  return timezoneOrDefault(field(field(field(policySettings, "sections"), "regional"), "timezone"));
}

/** For whoever has read the name of the zone alone. */
export function timezoneOrDefault(timezone: unknown): string {
  const name = textOf(timezone).trim();
  return formatterFor(name) ? name : DEFAULT_TIMEZONE;
}

/** Whether it names a zone. A fixed distance from UTC is none: it knows no summer time. */
export function isTimezone(name: string): boolean {
  return formatterFor(name) !== null;
}

export function dateKeyInTimezone(instant: Date, timezone: string): string {
  const formatter = requireTimezone(timezone);
  const parts = Object.fromEntries(formatter.formatToParts(instant).map((part) => [part.type, part.value]));
  return `${String(parts.year).padStart(4, "0")}-${parts.month}-${parts.day}`;
}

/** A text that is a day already stays that day; anything else is an instant, and its day depends on the zone. */
export function accountingDateKey(value: unknown, timezone: string, label = "date"): string {
  if (isDateKey(value)) return parseDateKey(value, label);
  const instant = instantOrNull(value);
  if (!instant) throw badRequest(`${label} must be a valid date`);
  return dateKeyInTimezone(instant, timezone);
}

export function addCalendarDays(dateKey: string, days = 0): string {
  return keyOf(new Date(midnight(parseDateKey(dateKey)).getTime() + Math.trunc(days) * dayMilliseconds));
}

/** The day stays where the month has it, else it becomes the month's last. */
export function addCalendarMonths(dateKey: string, months = 0): string {
  const [year = 0, month = 1, day = 1] = parseDateKey(dateKey).split("-").map(Number);
  const target = new Date(midnight("2000-01-01"));
  target.setUTCFullYear(year, month - 1 + Math.trunc(months), 1);
  const lastDay = new Date(target);
  lastDay.setUTCMonth(target.getUTCMonth() + 1, 0);
  target.setUTCDate(Math.min(day, lastDay.getUTCDate()));
  return keyOf(target);
}

export function previousAccountingDate(value: unknown, timezone: string): string {
  return addCalendarDays(accountingDateKey(value, timezone, "fromDate"), -1);
}

export function startOfAccountingDate(dateKey: string, timezone: string): Date {
  const key = parseDateKey(dateKey);
  const start = firstInstantFrom(key, timezone);
  if (dateKeyInTimezone(start, timezone) !== key) {
    throw badRequest(`${key} does not exist in company timezone ${timezone}`);
  }
  return start;
}

export function resolveAccountingDateRange({
  fromDate,
  toDate,
  now = new Date(),
  timezone = DEFAULT_TIMEZONE,
}: {
  fromDate?: unknown;
  toDate?: unknown;
  now?: Date;
  timezone?: string;
} = {}): AccountingDateRange {
  requireTimezone(timezone);
  const fromDateKey = isGiven(fromDate) ? accountingDateKey(fromDate, timezone, "fromDate") : null;
  const toDateKey = accountingDateKey(isGiven(toDate) ? toDate : now, timezone, "toDate");
  if (fromDateKey !== null && fromDateKey > toDateKey) throw badRequest("fromDate must be on or before toDate");
  const endExclusive = firstInstantFrom(addCalendarDays(toDateKey, 1), timezone);
  return {
    timezone,
    fromDateKey,
    toDateKey,
    startInclusive: fromDateKey === null ? null : startOfAccountingDate(fromDateKey, timezone),
    endExclusive,
    endInclusive: new Date(endExclusive.getTime() - 1),
  };
}

export async function companyAccountingDateRange({
  fromDate,
  toDate,
  now,
  ...company
}: CompanyDates & { fromDate?: unknown; toDate?: unknown; now?: Date }): Promise<AccountingDateRange> {
  return resolveAccountingDateRange({ fromDate, toDate, now, timezone: await companyTimezone(company) });
}

/** The company's day of a value; today when there is none. */
export async function companyAccountingDateKey({
  value,
  label = "date",
  ...company
}: CompanyDates & { value?: unknown; label?: string }): Promise<string> {
  if (isDateKey(value)) return parseDateKey(value, label);
  return accountingDateKey(isGiven(value) ? value : new Date(), await companyTimezone(company), label);
}

/**
 * When a posting takes place. A day alone becomes the first moment that is this day in UTC and for the company: periods are
 * found by the one, reports by the other, and west of Greenwich the midnight in UTC is still the evening before.
 */
export async function companyPostingInstant({ value, ...company }: CompanyDates & { value?: unknown }): Promise<Date> {
  if (!isGiven(value)) return new Date();
  const instant = instantOrNull(value);
  if (!instant) throw badRequest("Invalid date");
  if (!isDateKey(value)) return instant;
  const start = startOfAccountingDate(parseDateKey(value), await companyTimezone(company));
  return new Date(Math.max(start.getTime(), instant.getTime()));
}

/** A time, a count of milliseconds or an ISO 8601 text; null for anything else. Looser texts would be guessed at. */
export function instantOrNull(value: unknown): Date | null {
  const text = typeof value === "string" ? value.trim() : null;
  if (text !== null && !(/^\d{4}-\d\d-\d\d([T ]\d\d:\d\d.*)?$/.test(text) && isRealDay(text.slice(0, 10)))) return null;
  if (text === null && typeof value !== "number" && !(value instanceof Date)) return null;
  const instant = new Date(text ?? Number(value));
  return instant >= earliest && instant <= latest ? instant : null;
}

export function isDateKey(value: unknown): value is string {
  return typeof value === "string" && /^\d{4}-\d\d-\d\d$/.test(value.trim());
}

/**
 * The first instant of the day, or of the next one where the zone skipped it. Searched, not calculated: some days have 23
 * hours, some 25.
 */
function firstInstantFrom(key: string, timezone: string): Date {
  requireTimezone(timezone);
  const cacheKey = `${timezone}|${key}`;
  const known = boundaries.get(cacheKey);
  if (known !== undefined) return new Date(known);

  const nominal = midnight(key).getTime();
  let before = nominal - 1.5 * dayMilliseconds;
  let first = nominal + 1.5 * dayMilliseconds;
  while (first - before > 1) {
    const middle = before + Math.floor((first - before) / 2);
    if (dateKeyInTimezone(new Date(middle), timezone) < key) before = middle;
    else first = middle;
  }
  boundaries.set(cacheKey, first);
  const [oldest] = boundaries.keys();
  if (boundaries.size > maximumBoundaries && oldest !== undefined) boundaries.delete(oldest);
  return new Date(first);
}

async function companyTimezone({ legalEntityId, policySettings, client = database }: CompanyDates): Promise<string> {
  if (policySettings !== undefined) return timezoneFromPolicy(policySettings);
  const company = await client.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { policySettings: true },
  });
  if (!company) throw notFound("Legal entity not found");
  return timezoneFromPolicy(company.policySettings);
}

function parseDateKey(dateKey: string, label = "date"): string {
  const key = dateKey.trim();
  if (!isDateKey(key) || !isRealDay(key)) throw badRequest(`${label} must be a valid YYYY-MM-DD accounting date`);
  return key;
}

/** JavaScript takes 31 February for a day in March, and the database the year 24 for one of our century. */
function isRealDay(dateKey: string): boolean {
  const instant = midnight(dateKey);
  return instant >= earliest && keyOf(instant) === dateKey;
}

function midnight(dateKey: string): Date {
  return new Date(`${dateKey}T00:00:00.000Z`);
}

function keyOf(utcMidnight: Date): string {
  return utcMidnight.toISOString().slice(0, 10);
}

function requireTimezone(timezone: string): Intl.DateTimeFormat {
  const formatter = formatterFor(timezone);
  if (!formatter) throw badRequest("A valid IANA company timezone is required");
  return formatter;
}

/** Making a formatter costs far more than using it. */
function formatterFor(timezone: string): Intl.DateTimeFormat | null {
  const known = formatters.get(timezone);
  if (known || !/^[a-z]/i.test(timezone)) return known ?? null;
  try {
    const formatter = new Intl.DateTimeFormat("en-u-ca-gregory-nu-latn", {
      timeZone: timezone,
      year: "numeric",
      month: "2-digit",
      day: "2-digit",
    });
    formatters.set(timezone, formatter);
    return formatter;
  } catch {
    return null;
  }
}
