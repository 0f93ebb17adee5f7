// Amounts and dates on printed documents, in the language of the document and not of the screen.

type DocumentFormatter = {
  money: (amount: unknown, code?: string | null) => string;
  date: (value: unknown) => string;
};
type Formats = { number: Intl.NumberFormat | null; date: Intl.DateTimeFormat | null };

/**
 * Shared by all formatters, with one entry for each locale text. A locale that could not be used
 * is kept too, so it is not tried again.
 */
const known = new Map<string, Formats>();

export function documentFormatter(locale: string): DocumentFormatter {
  return {
    money(amount, code) {
      // `Number(null)` and `Number("")` are both 0, so without this check a missing amount would
      // print as 0.00 instead of a dash.
      const value = amount === null || amount === undefined || amount === "" ? Number.NaN : Number(amount);
      if (!Number.isFinite(value)) return "—";
      // Without a number format the digits come ungrouped: 1234.5 becomes "1234.50".
      const digits = formatsOf(locale).number?.format(value) ?? value.toFixed(2);
      return `${(code || "USD").toUpperCase()} ${digits}`;
    },
    date: (value) => formatDocumentDate(locale, value),
  };
}

export function formatDocumentDate(locale: string, value: unknown): string {
  if (!value) return "—";
  const date = value instanceof Date ? value : new Date(String(value));
  if (Number.isNaN(date.getTime())) return "—";
  try {
    return formatsOf(locale).date?.format(date) ?? date.toISOString().slice(0, 10);
  } catch {
    return date.toISOString().slice(0, 10);
  }
}

function formatsOf(locale: string): Formats {
  const formats = known.get(locale) ?? makeFormats(locale);
  known.set(locale, formats);
  return formats;
}

function makeFormats(locale: string): Formats {
  try {
    return {
      number: new Intl.NumberFormat(locale, { minimumFractionDigits: 2, maximumFractionDigits: 2 }),
      date: new Intl.DateTimeFormat(locale, {
        year: "numeric",
        month: "short",
        day: "numeric",
        calendar: "gregory",
      }),
    };
  } catch {
    // `Intl` throws on a malformed locale tag. The nulls make the callers fall back to
    // `toFixed(2)` and the ISO day, so a document still prints.
    return { number: null, date: null };
  }
}
