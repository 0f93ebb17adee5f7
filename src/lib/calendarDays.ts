// Days as "YYYY-MM-DD", counted and named in the calendar of the language: in Dari and Pashto the solar year.
import { dayMilliseconds } from "../../lib/durations.js";

export type CalendarParts = { year: number; month: number; day: number };

const formats = new Map<string, Intl.DateTimeFormat>();

export function addDays(day: string, count: number): string {
  return toDay(Date.parse(`${day}T00:00:00Z`) + count * dayMilliseconds);
}

/** Year, month and day as the language counts them. */
export function partsOfDay(day: string, locale: string): CalendarParts {
  const numeric = { year: "numeric", month: "numeric", day: "numeric" } as const;
  const parts = formatOf(latinNumbers(locale), numeric).formatToParts(Date.parse(`${day}T00:00:00Z`));
  const read = (type: string) => Number(parts.find((part) => part.type === type)?.value ?? 0);
  return { year: read("year"), month: read("month"), day: read("day") };
}

/** The day with these parts in the language's calendar, or null when there is none, as with 31 February. */
function dayFromParts(wanted: CalendarParts, locale: string): string | null {
  const offset = partsOfDay("2000-07-01", locale).year - 2000;
  const guess = Date.UTC(wanted.year - offset, wanted.month - 1, wanted.day);
  if (!Number.isFinite(guess) || Math.abs(guess) > 8e15) return null;
  let day = toDay(guess);
  for (let attempt = 0; attempt < 12; attempt += 1) {
    const found = partsOfDay(day, locale);
    const distance = (wanted.year - found.year) * 365 + (wanted.month - found.month) * 30 + (wanted.day - found.day);
    if (distance === 0) return found.month === wanted.month && found.day === wanted.day ? day : null;
    day = addDays(day, distance);
  }
  return null;
}

/** All days of the month that the day lies in. */
export function daysOfMonth(day: string, locale: string): string[] {
  const { month, day: position } = partsOfDay(day, locale);
  const first = addDays(day, 1 - position);
  const days = Array.from({ length: 31 }, (_, index) => addDays(first, index));
  return days.filter((other) => partsOfDay(other, locale).month === month);
}

/** The same day of another month, or its last one when it is shorter. */
export function addMonths(day: string, count: number, locale: string): string {
  const { day: position } = partsOfDay(day, locale);
  let month = daysOfMonth(day, locale);
  for (let step = 0; step < Math.abs(count); step += 1) {
    const neighbour = count > 0 ? addDays(month.at(-1) ?? day, 1) : addDays(month[0] ?? day, -1);
    month = daysOfMonth(neighbour, locale);
  }
  return month[Math.min(position, month.length) - 1] ?? day;
}

export function monthTitle(day: string, locale: string): string {
  const time = Date.parse(`${day}T00:00:00Z`);
  if (partsOfDay(day, locale).year === new Date(time).getUTCFullYear()) {
    return formatOf(locale, { year: "numeric", month: "long" }).format(time);
  }
  // With a solar year browsers add the name of the era, which nobody writes.
  return `${formatOf(locale, { month: "long" }).format(time)} ${partsOfDay(day, locale).year}`;
}

/** 0 is the first day of the week, which is Saturday in Afghanistan and Monday in Russia. */
export function weekdayOf(day: string, locale: string): number {
  const weekday = new Date(`${day}T00:00:00Z`).getUTCDay();
  return (weekday - firstWeekday(locale) + 7) % 7;
}

export function weekdayNames(locale: string): string[] {
  // 2 January 2000 was a Sunday.
  const sunday = "2000-01-02";
  // The days have the same names in Pashto, but browsers know no short forms of them.
  const format = formatOf(locale.startsWith("ps") ? "fa-AF" : locale, { weekday: "narrow" });
  return Array.from({ length: 7 }, (_, index) =>
    format.format(Date.parse(`${addDays(sunday, firstWeekday(locale) + index)}T00:00:00Z`)),
  );
}

/**
 * Reads what people type for a day: "26", "26/12", "26 dec", "26.12.26", "2026-12-26". What is left out is taken from
 * the day given as `near`.
 */
export function parseDay(text: string, locale: string, near: string): string | null {
  const typed = text.trim().toLowerCase();
  const [a = 0, b, c] = (typed.match(/\d+/g) ?? []).map(Number);
  const numberCount = typed.match(/\d+/g)?.length ?? 0;
  const word = /\p{L}{3,}/u.exec(typed)?.[0];
  if (word) {
    // English names of months are understood everywhere: they stand on letters and invoices from abroad.
    for (const calendar of [locale, "en-US"]) {
      const month = monthNumberOf(word, calendar, near);
      const year = fullYear(b, partsOfDay(near, calendar).year);
      if (month && numberCount > 0) return dayFromParts({ day: a, month, year }, calendar);
    }
    return null;
  }
  const today = partsOfDay(near, locale);
  if (numberCount === 1 && typed.length <= 2) return dayFromParts({ ...today, day: a }, locale);
  if (b === undefined || numberCount > 3) return null;
  const parts = a > 31 ? { year: a, month: b, day: c ?? 1 } : { day: a, month: b, year: fullYear(c, today.year) };
  // Where the year is 1405, a year such as 2026 can only be that of another calendar.
  const isForeign = Math.abs(parts.year - today.year) > 300;
  return dayFromParts(parts, isForeign ? "en-US" : locale);
}

function fullYear(typed: number | undefined, current: number): number {
  if (typed === undefined) return current;
  return typed < 100 ? Math.floor(current / 100) * 100 + typed : typed;
}

function monthNumberOf(word: string, locale: string, near: string): number | null {
  const first = addMonths(near, 1 - partsOfDay(near, locale).month, locale);
  for (let index = 0; index < 12; index += 1) {
    const time = Date.parse(`${addMonths(first, index, locale)}T00:00:00Z`);
    if (formatOf(locale, { month: "long" }).format(time).toLowerCase().startsWith(word)) return index + 1;
  }
  return null;
}

function firstWeekday(locale: string): number {
  const region = new Intl.Locale(locale).maximize().region ?? "";
  if (["AF", "EG", "IR"].includes(region)) return 6;
  return ["US", "IN", "SA"].includes(region) ? 0 : 1;
}

function toDay(time: number): string {
  return new Date(time).toISOString().slice(0, 10);
}

/** The same calendar, but with numbers that can be read back. */
function latinNumbers(locale: string): string {
  const { calendar } = formatOf(locale, {}).resolvedOptions();
  return `en-u-ca-${calendar}-nu-latn`;
}

function formatOf(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = locale + JSON.stringify(options);
  const format = formats.get(key) ?? new Intl.DateTimeFormat(locale, { ...options, timeZone: "UTC" });
  formats.set(key, format);
  return format;
}
