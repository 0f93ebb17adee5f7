// Times as histories, lists and notices show them, in the language of the screen and the person's time zone.
import { isRecord } from "../../lib/isRecord.js";
import { languageOf } from "../i18n/languages.js";
import { currentUiLanguage, currentUiLocale } from "../i18n/uiLanguage.js";
import { translate } from "../i18n/useTranslate.js";
import { partsOfDay } from "./calendarDays.js";
import { readStoredProfile } from "./session.js";

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

export function formatDateTime(
  value: unknown,
  language: string = currentUiLanguage(),
  options: Intl.DateTimeFormatOptions = {},
): string {
  const date = value instanceof Date ? value : new Date(value ? String(value) : Number.NaN);
  const time = typeof value === "number" ? new Date(value) : date;
  if (Number.isNaN(time.getTime())) return translate("Not available");
  try {
    const format = new Intl.DateTimeFormat(dayFirst(languageOf(language).locale), {
      year: "numeric",
      month: "short",
      day: "numeric",
      hour: "numeric",
      minute: "2-digit",
      timeZone: displayTimeZone(),
      ...options,
    });
    // With a solar year some browsers name the era, which nobody writes.
    const parts = format.formatToParts(time).filter(({ type }) => type !== "era");
    return parts
      .map(({ value }) => value)
      .join("")
      .trim();
  } catch {
    return time.toLocaleString();
  }
}

/** "2 hours ago", and after a week the date itself. */
export function formatRelativeTime(
  value: unknown,
  language: string = currentUiLanguage(),
  { now = Date.now() }: { now?: number } = {},
): string {
  const time = value instanceof Date ? value.getTime() : typeof value === "string" ? Date.parse(value) : Number.NaN;
  if (Number.isNaN(time)) return translate("Not available");
  const distance = time - now;
  const size = Math.abs(distance);
  const format = new Intl.RelativeTimeFormat(languageOf(language).locale, { numeric: "auto", style: "short" });
  if (size < minute) return format.format(0, "second");
  if (size < hour) return format.format(Math.round(distance / minute), "minute");
  if (size < day) return format.format(Math.round(distance / hour), "hour");
  if (size < 7 * day) return format.format(Math.round(distance / day), "day");
  return formatDateTime(value, language, { year: undefined });
}

/**
 * A day of the books, "2026-12-26", as people write it: "26 Dec", with the year when it is another one.
 * A day has no time zone, so none is applied.
 */
export function formatDay(day: string | null | undefined, options: { year?: "always" | "auto" } = {}): string {
  const time = Date.parse(`${day?.slice(0, 10)}T00:00:00Z`);
  if (Number.isNaN(time)) return "";
  const key = `${time}${currentUiLocale()}${options.year}`;
  const text = dayTexts.get(key) ?? writeDay(time, options);
  dayTexts.set(key, text);
  return text;
}

/** A list of ten thousand records has each day many times over. */
const dayTexts = new Map<string, string>();

function writeDay(time: number, options: { year?: "always" | "auto" }): string {
  const locale = dayFirst(currentUiLocale());
  const needsYear = options.year === "always" || new Date(time).getUTCFullYear() !== new Date().getFullYear();
  const { year, day: number } = partsOfDay(new Date(time).toISOString().slice(0, 10), locale);
  const isSolar = year < 1700;
  const format = dayFormat(locale, isSolar ? { month: "long" } : needsYear ? dayAndYear : dayOnly);
  return isSolar ? `${number} ${format.format(time)}${needsYear ? ` ${year}` : ""}` : format.format(time);
}

/** English days are written as in most of the world, day first. */
function dayFirst(locale: string): string {
  return locale === "en-US" ? "en-GB" : locale;
}

const dayOnly = { day: "numeric", month: "short" } as const;
const dayAndYear = { ...dayOnly, year: "numeric" } as const;
const dayFormats = new Map<string, Intl.DateTimeFormat>();

/** A table writes hundreds of days, and a format takes long to make. */
function dayFormat(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = locale + JSON.stringify(options);
  const format = dayFormats.get(key) ?? new Intl.DateTimeFormat(locale, { ...options, timeZone: "UTC" });
  dayFormats.set(key, format);
  return format;
}

/** The zone the person chose for themselves; the device's own as long as they have not. */
function displayTimeZone(): string | undefined {
  const preferences = readStoredProfile()?.preferences?.erp;
  const zone = isRecord(preferences) && typeof preferences.timezone === "string" ? preferences.timezone : "";
  return zone && zone !== "UTC" ? zone : undefined;
}
