// Which currency a journal line is in, and what it is worth in the company's own. Older lines may name no currency: then the
// document behind them tells, or the name of the account. A missing rate is never taken for 1.
import { Decimal, decimalOf, decimalOrNull } from "../../../../lib/decimalArithmetic.js";
import { roundMoney, toMoneyNumber } from "../../../../lib/money.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { dateKeyInTimezone, timezoneFromPolicy } from "./accountingDate.service.js";
import { latestExchangeRates } from "./exchangeRate.service.js";
import { type ReportCurrencies, readReportCurrencies } from "./reportCurrencies.js";

export type LineCurrency = { id: number | null; code: string | null };

/** The currencies of source documents by "arInvoice:17"; a document's reversal has a key of its own. */
export type SourceCurrencies = Map<string, { id: number; code: string }>;

export type LineToResolve = {
  currencyId?: number | null;
  /** The line's own; to be read with every line that has one. */
  currency?: { code: string | null } | null;
  entry?: { referenceType: string | null; referenceId: number | null } | null;
  account?: { code: string; name: string } | null;
};

/** A journal line, or the sum of many like lines that the database made. */
export type LineToConvert = LineToResolve & {
  debit: unknown;
  credit: unknown;
  fxRate?: unknown;
  lineCount?: number;
  /** How many of the summed lines were worth a rounded amount of their own in base currency: all of them or none. */
  pricedLineCount?: number;
  baseDebit?: unknown;
  baseCredit?: unknown;
};

export type Converted =
  { debit: number; credit: number } | { debit: null; credit: null; missingFxRate: true; currencyCode: string | null };

export type JournalCurrencyConverter = {
  defaultCurrencyId: number;
  defaultCurrencyCode: string;
  baseCurrencyId: number;
  baseCurrencyCode: string;
  convertLine: (line: LineToConvert) => Converted;
  convertLineToBase: (line: LineToConvert) => Converted;
  convertBalanceToBase: (amount: unknown, currencyCode: string | null | undefined) => number | null;
  convertBalanceToDefault: (amount: unknown, currencyCode: string | null | undefined) => number | null;
  lineCurrencyCode: (line: LineToResolve) => string | null;
  resolveLineCurrency: (line: LineToResolve) => LineCurrency;
};

export type ResolutionContext = {
  currencies: ReportCurrencies;
  sourceCurrencies: SourceCurrencies;
  /** Leaves a line unresolved where the default currency would only be a guess. */
  strict?: boolean;
};

export type ReportDimension = { type?: unknown; id?: unknown };
export type DimensionCondition = Partial<Record<"departmentId" | "projectId" | "locationId", number>>;

export const SOURCE_CURRENCY_MODELS = {
  arInvoice: "ARInvoice",
  arReceipt: "ARReceipt",
  apBill: "APBill",
  apPayment: "APPayment",
} as const;

const dimensionColumns = new Map<unknown, keyof DimensionCondition>([
  ["department", "departmentId"],
  ["project", "projectId"],
  ["location", "locationId"],
]);

/** Made for one report: its rates are those of the company's day at `asOf`, and its lines' documents are read at once. */
export async function createJournalCurrencyConverter(
  options: {
    legalEntityId?: number | null;
    lines?: readonly LineToResolve[];
    asOf?: Date;
    client?: AnyClient;
    sourceCurrencyByRef?: SourceCurrencies;
    strictCurrency?: boolean;
  } = {},
): Promise<JournalCurrencyConverter> {
  const { client = getActiveClient(), lines = [], asOf = new Date(), strictCurrency: strict = false } = options;
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  const currencies = await readReportCurrencies(client, legalEntityId);
  const { base, standard, all, organizationId } = currencies;
  const day = dateKeyInTimezone(asOf, timezoneFromPolicy(currencies.policySettings));
  const rates = await latestExchangeRates(client, { organizationId, baseCurrencyId: base.id, day });
  const sourceCurrencies =
    options.sourceCurrencyByRef ??
    (await loadSourceCurrenciesInto(client, referencesOf(lines), new Map(), legalEntityId));
  const resolve = (line: LineToResolve) => resolveJournalLineCurrency(line, { currencies, sourceCurrencies, strict });

  const rateOf = (code: string) => rates.get(all.find((currency) => currency.code === code)?.id ?? 0) ?? null;
  const toBase = { baseCode: base.code, rateOf, targetRate: new Decimal(1) };
  const toDefault = { ...toBase, targetRate: standard.id === base.id ? new Decimal(1) : rateOf(standard.code) };

  function convert(line: LineToConvert, target: ConversionContext): Converted {
    const { code } = resolve(line);
    const unresolved = strict && code === null;
    const [debit, credit] = (["debit", "credit"] as const).map((side) =>
      unresolved ? null : intoTarget(baseValueOf(line, side, code, currencies, toBase), target),
    );
    if (!debit || !credit) return { debit: null, credit: null, missingFxRate: true, currencyCode: code };
    return { debit: debit.toNumber(), credit: credit.toNumber() };
  }

  /** Money that is held now is worth what it would bring now, whatever it was worth when it came. */
  function convertBalance(amount: unknown, currencyCode: string | null | undefined, target: ConversionContext) {
    const code = (currencyCode ?? "").trim().toUpperCase();
    const balance = decimalOrNull(amount ?? undefined);
    if (!balance || !all.some((currency) => currency.code === code)) return null;
    if (balance.isZero()) return 0;
    const value = intoTarget(valueInBase(balance, code, null, target), target);
    return value && toMoneyNumber(roundMoney(value, (target === toBase ? base : standard).precision));
  }

  return {
    defaultCurrencyId: standard.id,
    defaultCurrencyCode: standard.code,
    baseCurrencyId: base.id,
    baseCurrencyCode: base.code,
    convertLine: (line) => convert(line, toDefault),
    convertLineToBase: (line) => convert(line, toBase),
    convertBalanceToBase: (amount, code) => convertBalance(amount, code, toBase),
    convertBalanceToDefault: (amount, code) => convertBalance(amount, code, toDefault),
    lineCurrencyCode: (line) => resolve(line).code,
    resolveLineCurrency: resolve,
  };
}

export function resolveJournalLineCurrency(line: LineToResolve, context: ResolutionContext): LineCurrency {
  const { currencies, sourceCurrencies, strict = false } = context;
  const unresolved = { id: null, code: null };
  if (strict && line.currencyId) return currencies.all.find(({ id }) => id === line.currencyId) ?? unresolved;
  const ownCode = line.currency?.code?.trim().toUpperCase();
  if (ownCode) return { id: line.currencyId ?? null, code: ownCode };

  const source = sourceCurrencies.get(`${line.entry?.referenceType ?? ""}:${line.entry?.referenceId ?? ""}`);
  if (source) return strict ? (currencies.all.find(({ id }) => id === source.id) ?? unresolved) : source;

  const words = `${line.account?.code ?? ""} ${line.account?.name ?? ""}`.toUpperCase().split(/[^A-Z0-9]+/);
  const named = currencies.all.find(({ code }) => words.includes(code));
  if (named) return { id: named.id, code: named.code };
  return strict ? unresolved : { id: currencies.standard.id, code: currencies.standard.code };
}

/** The reference ids of lines by type, as `loadSourceCurrenciesInto` takes them. */
export function referencesOf(lines: readonly Pick<LineToResolve, "entry">[]): Map<string, Set<number>> {
  const references = new Map<string, Set<number>>();
  for (const { entry } of lines) {
    if (!entry?.referenceType || !entry.referenceId) continue;
    const ids = references.get(entry.referenceType) ?? new Set();
    references.set(entry.referenceType, ids.add(entry.referenceId));
  }
  return references;
}

/** Fills the map it is given. The reversal of a document is in the document's currency. */
export async function loadSourceCurrenciesInto(
  client: AnyClient,
  referenceIds: ReadonlyMap<string, ReadonlySet<number>>,
  sourceCurrencies: SourceCurrencies,
  legalEntityId?: number,
): Promise<SourceCurrencies> {
  const find = (type: keyof typeof SOURCE_CURRENCY_MODELS) => {
    const ids = [...(referenceIds.get(type) ?? []), ...(referenceIds.get(`${type}Reversal`) ?? [])];
    if (ids.length === 0) return [];
    const query = {
      where: { id: { in: ids }, legalEntityId },
      select: { id: true, currency: { select: { id: true, code: true } } },
    };
    if (type === "arInvoice") return client.aRInvoice.findMany(query);
    if (type === "arReceipt") return client.aRReceipt.findMany(query);
    return type === "apBill" ? client.aPBill.findMany(query) : client.aPPayment.findMany(query);
  };
  await Promise.all(
    (["arInvoice", "arReceipt", "apBill", "apPayment"] as const).map(async (type) => {
      for (const { id, currency } of await find(type)) {
        if (!currency?.code) continue;
        const known = { id: currency.id, code: currency.code.trim().toUpperCase() };
        sourceCurrencies.set(`${type}:${id}`, known).set(`${type}Reversal:${id}`, known);
      }
    }),
  );
  return sourceCurrencies;
}

/** The segment that a report is limited to, as a condition on lines. What is no usable segment limits nothing. */
export function dimensionLineWhere(dimension: ReportDimension | null | undefined): DimensionCondition | null {
  const column = dimensionColumns.get(dimension?.type);
  const id = Number(dimension?.id || Number.NaN);
  return column && Number.isFinite(id) ? { [column]: id } : null;
}

export type ConversionContext = {
  baseCode: string;
  rateOf: (currencyCode: string) => Decimal | null;
  /** What one unit of the currency to show is worth in base currency; null without a rate. */
  targetRate: Decimal | null;
};

/** An amount in the currency to show, or null without a rate. Not rounded: whoever adds amounts up rounds the total. */
export function convertAmountToDefault(
  amount: unknown,
  currencyCode: string | null,
  lineRate: unknown,
  context: ConversionContext,
): number | null {
  const value = intoTarget(valueInBase(decimalOf(amount), currencyCode, lineRate, context), context);
  return value?.toNumber() ?? null;
}

/** A line that was posted with a rate is worth what it was posted at, to the cent. */
function baseValueOf(
  line: LineToConvert,
  side: "debit" | "credit",
  code: string | null,
  { base }: ReportCurrencies,
  context: ConversionContext,
): Decimal | null {
  const summed = side === "debit" ? line.baseDebit : line.baseCredit;
  const isSum = Boolean(line.lineCount);
  if (isSum && line.pricedLineCount === line.lineCount && summed !== undefined && summed !== null)
    return decimalOf(summed);

  const value = valueInBase(decimalOf(line[side]), code, line.fxRate, context);
  const isPriced = line.currencyId === base.id || (Boolean(line.currencyId) && decimalOf(line.fxRate).greaterThan(0));
  const rounds = isSum ? base.precision === 0 : isPriced;
  return value && rounds ? roundMoney(value, base.precision) : value;
}

function valueInBase(amount: Decimal, code: string | null, lineRate: unknown, context: ConversionContext) {
  const currencyCode = (code ?? "").toUpperCase();
  if (!currencyCode || currencyCode === context.baseCode) return amount;
  const own = decimalOf(lineRate);
  const rate = own.greaterThan(0) ? own : context.rateOf(currencyCode);
  return rate && amount.times(rate);
}

function intoTarget(baseValue: Decimal | null, { targetRate }: ConversionContext): Decimal | null {
  return baseValue && targetRate && baseValue.dividedBy(targetRate);
}
