// How amounts are written on screen. It only shows: what is posted is decided by the server.
import { currentUiLocale } from "../i18n/uiLanguage.js";

export type MoneyFormatOptions = {
  currency?: string | null;
  decimals?: number;
  negative?: "sign" | "parentheses";
  showCode?: boolean;
  signed?: boolean;
  /** Nothing in place of zero: for columns of open amounts. */
  blankZero?: boolean;
  /** For what is not known. */
  placeholder?: string;
};

const withoutDecimals = "JPY KRW VND CLP ISK XOF XAF XPF PYG RWF UGX".split(" ");
const withThreeDecimals = "BHD IQD JOD KWD LYD OMR TND".split(" ");
const formats = new Map<string, Intl.NumberFormat | null>();

export function currencyDecimals(code: string | null | undefined): 0 | 2 | 3 {
  const wanted = (code ?? "").trim().toUpperCase();
  if (withoutDecimals.includes(wanted)) return 0;
  return withThreeDecimals.includes(wanted) ? 3 : 2;
}

export function formatMoney(value: unknown, options: MoneyFormatOptions = {}): string {
  const { currency, negative = "sign", showCode, signed, blankZero, placeholder = "—" } = options;
  const amount = readAmount(value);
  if (amount === null) return placeholder;
  const decimals = options.decimals ?? currencyDecimals(currency);
  const size = Math.abs(amount);
  if (blankZero && size < 10 ** -decimals / 2) return "";
  const digits = formatDigits(size, decimals);
  const code = showCode && currency ? `${currency.toUpperCase()} ` : "";
  if (amount < 0) return code + (negative === "parentheses" ? `(${digits})` : `-${digits}`);
  return code + (signed ? "+" : "") + digits;
}

/** The amount alone, in two decimals and without a currency. */
export function formatAmount(value: unknown): string {
  return formatMoney(value);
}

export function isNegativeMoney(value: unknown): boolean {
  return (readAmount(value) ?? 0) < 0;
}

/** Null and the empty text count as 0; what is no number is not known. */
export function readAmount(value: unknown): number | null {
  const amount = value === undefined ? Number.NaN : Number(value);
  return Number.isFinite(amount) ? amount : null;
}

export function normalizeCurrencyCode(code: unknown, fallback: unknown = "USD"): string {
  const clean = (value: unknown) => (typeof value === "string" ? value.trim().toUpperCase() : "");
  return clean(code) || clean(fallback) || "USD";
}

export function companyDefaultCurrency(
  settings: { defaultCurrencyCode?: string | null; baseCurrencyCode?: string | null } | null | undefined,
  fallback = "USD",
): string {
  return normalizeCurrencyCode(settings?.defaultCurrencyCode || settings?.baseCurrencyCode, fallback);
}

/** With the currency's sign, as the language places it. */
export function formatCurrency(
  amount: unknown,
  code?: string | null,
  {
    minimumFractionDigits = 0,
    maximumFractionDigits = 2,
  }: { minimumFractionDigits?: number; maximumFractionDigits?: number } = {},
): string {
  const currency = normalizeCurrencyCode(code);
  const value = readAmount(amount ?? 0) ?? 0;
  const format = numberFormat(currentUiLocale(), {
    style: "currency",
    currency,
    minimumFractionDigits: Math.min(minimumFractionDigits, maximumFractionDigits),
    maximumFractionDigits,
  });
  return format?.format(value) ?? `${currency} ${value.toFixed(maximumFractionDigits)}`;
}

/** "€11 | $3": each currency on its own, since amounts in different ones are never added. */
export function formatCurrencyTotals(
  totals: Record<string, number> | null | undefined,
  fallbackAmount = 0,
  fallbackCode = "",
): string {
  const whole = { maximumFractionDigits: 0 };
  const shown = Object.entries(totals ?? {}).filter(([, amount]) => Math.abs(amount) > 0.005);
  if (shown.length === 0) return formatCurrency(fallbackAmount, fallbackCode, whole);
  return shown.map(([code, amount]) => formatCurrency(amount, code, whole)).join(" | ");
}

export function sumByCurrency<Row extends object>(
  rows: readonly Row[],
  amountField: keyof Row | "amount" = "amount",
  codeField: keyof Row | "currencyCode" = "currencyCode",
  fallbackCode = "USD",
): Record<string, number> {
  const totals: Record<string, number> = {};
  for (const row of rows) {
    const field = (name: PropertyKey): unknown => Reflect.get(row, name);
    const code = normalizeCurrencyCode(field(codeField), fallbackCode);
    const amount = readAmount(field(amountField) ?? 0) ?? 0;
    // Rounded after every addition, so that 0.1 and 0.2 make 0.3.
    totals[code] = Math.round(((totals[code] ?? 0) + amount) * 100) / 100;
  }
  return totals;
}

export function formatLocaleNumber(value: number, locale: string, options: Intl.NumberFormatOptions = {}): string {
  return numberFormat(locale, options)?.format(value) ?? String(value);
}

/** The point between whole and part: a comma in Spanish and Russian. */
export function decimalSeparator(locale: string): string {
  return (
    numberFormat(locale, {})
      ?.formatToParts(0.5)
      .find(({ type }) => type === "decimal")?.value ?? "."
  );
}

function formatDigits(size: number, decimals: number): string {
  const options = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
  return numberFormat(currentUiLocale(), options)?.format(size) ?? size.toFixed(decimals);
}

/** Formats are costly to make and a table needs thousands, so each is made once. */
function numberFormat(locale: string, options: Intl.NumberFormatOptions): Intl.NumberFormat | null {
  const key = locale + JSON.stringify(options);
  const known = formats.get(key);
  if (known !== undefined) return known;
  let format: Intl.NumberFormat | null = null;
  try {
    format = new Intl.NumberFormat(locale, options);
  } catch {
    // A code such as USDT is no currency to the browser: the caller writes it out.
  }
  formats.set(key, format);
  return format;
}
