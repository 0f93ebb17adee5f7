// The balances of all accounts, in the currencies they were posted in, in the company's own, and in the one to be shown. Every
// statement stands on these figures.
import { Decimal } from "../../../../lib/decimalArithmetic.js";
import { roundMoney, sumExact, toMoneyNumber } from "../../../../lib/money.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { notFound, unprocessable } from "../../errors.js";
import { isGiven } from "../../requestInput.js";
import { assertSupportedReportingBasis } from "../statements/reportingBasis.service.js";
import { companyAccountingDateRange } from "./accountingDate.service.js";
import { type BookSelector, resolveBook, resolveLegalEntityId } from "./book.service.js";
import { latestExchangeRates } from "./exchangeRate.service.js";
import {
  type DimensionCondition,
  dimensionLineWhere,
  loadSourceCurrenciesInto,
  type ReportDimension,
  referencesOf,
  resolveJournalLineCurrency,
} from "./journalCurrency.service.js";
import { type LedgerGroup, sumLedgerGroups } from "./ledgerGroups.js";
import { type ReportCurrencies, type ReportCurrency, readReportCurrencies } from "./reportCurrencies.js";

/**
 * Builds a trial balance from grouped ledger sums in three views: in the currency of the lines,
 * converted to base, and converted from base to a display currency. getTrialBalance first settles
 * entity, book, currencies and date range, because the later reads depend on them. Each group then
 * gets a currency and a worth in base, and goes into up to three RowSums, which add without
 * rounding and round when they give out rows. Totals are summed from those rounded rows. A group
 * that cannot be converted stays in the native rows, and its lines are counted as skipped in the
 * converted totals.
 */
export type TrialBalanceRequest = {
  legalEntityId?: number | null;
  /** "YYYY-MM-DD", or an instant of that day. */
  fromDate?: unknown;
  toDate?: unknown;
  /** One segment; ignored when it is none. */
  dimension?: ReportDimension | null;
  /** Up to three, refused when they make no sense. */
  dimensions?: unknown;
  displayCurrencyId?: unknown;
  book?: BookSelector;
  basis?: unknown;
  /** True: the movements between the dates. Otherwise balance-sheet accounts show their balance at the end. */
  periodActivity?: boolean;
  excludeYearEndClosing?: boolean;
  /**
   * Read only together with excludeYearEndClosing; on its own it changes nothing.
   */
  yearEndClosingFiscalYearId?: number | null;
  client?: AnyClient;
};

export type TrialBalanceRow = {
  accountId: number;
  code: string;
  name: string;
  type: string;
  currencyCode: string;
  debit: number;
  credit: number;
  /** Debit less credit. */
  balance: number;
};

type Sums = { debit: number; credit: number };
/** Lines without a rate are left out of the rows above, and counted here. */
type ConvertedTotals = Sums & { currencyCode: string; skippedLineCount: number };

export type TrialBalance = {
  fromDate: Date | null;
  toDate: Date;
  fromDateKey: string | null;
  toDateKey: string;
  rangeEndExclusive: Date;
  timezone: string;
  baseCurrencyCode: string;
  /** Across currencies: a sum to check the entries by, not an amount of money. */
  totals: Sums;
  totalsByCurrency: Record<string, Sums>;
  rowsInBase: TrialBalanceRow[];
  totalsInBase: ConvertedTotals;
  /**
   * In the display currency, which is the company's standard one unless the request names another.
   */
  rowsInDefault: TrialBalanceRow[];
  totalsInDefault: ConvertedTotals;
  rows: TrialBalanceRow[];
};

type Account = Pick<TrialBalanceRow, "code" | "name" | "type">;
/**
 * Unrounded, unlike Sums, whose plain numbers are already rounded.
 */
type ExactSums = { debit: Decimal; credit: Decimal };

/**
 * The locale is fixed, so the order of rows does not vary with the server. Digits compare as text:
 * account "1000" comes before "200".
 */
const { compare } = new Intl.Collator("en");

export async function getTrialBalance(request: TrialBalanceRequest = {}): Promise<TrialBalance> {
  const client = request.client ?? getActiveClient();
  assertSupportedReportingBasis(request.basis);
  const legalEntityId = await resolveLegalEntityId(request.legalEntityId, request.client);
  const book = await resolveBook(legalEntityId, request.book, client);
  const currencies = await readReportCurrencies(client, legalEntityId);
  const { fromDate, toDate } = request;
  const { policySettings, organizationId, base } = currencies;
  const range = await companyAccountingDateRange({ legalEntityId, policySettings, fromDate, toDate });
  // Settled before the ledger is summed, so an unknown currency fails early.
  const display = displayCurrency(currencies, request.displayCurrencyId);

  const groups = await sumLedgerGroups(
    client,
    {
      legalEntityId,
      book,
      start: range.startInclusive,
      endExclusive: range.endExclusive,
      startBoundsAll: request.periodActivity === true,
      dimensions: mergeDimensions(request.dimension, request.dimensions ?? []),
      withoutClosingOf: request.excludeYearEndClosing ? (request.yearEndClosingFiscalYearId ?? "closed") : null,
    },
    currencies,
  );
  // These need the groups at most, not each other, so they run together. Rates are asked for the
  // last day of the range, not for today.
  const [accounts, resolved, rates] = await Promise.all([
    readAccounts(client, legalEntityId),
    resolverOf(client, legalEntityId, groups, currencies),
    latestExchangeRates(client, { organizationId, baseCurrencyId: base.id, day: range.toDateKey }),
  ]);

  const native = new RowSums();
  const inBase = new RowSums();
  const inDisplay = new RowSums();
  const skipped = { base: 0, display: 0 };
  // Base is worth one of itself, so its rate is not looked up. Another currency without a rate
  // leaves the display rows empty and every line skipped there.
  const displayRate = display.id === base.id ? new Decimal(1) : rates.get(display.id);
  for (const group of groups) {
    const account = accounts.get(group.accountId);
    const currency = resolved(group, account);
    // Added before any conversion, so that a group without a rate still shows in its own currency.
    native.add(group.accountId, currency.code, group);
    const worth = baseWorth(group, currency.id, currencies, rates);
    // Counts lines, not groups: a group of 3 lines without a worth in base adds 3 to both
    // counters, since the display amount is derived from base. If only the display rate is
    // missing, just the display counter grows.
    if (!worth) skipped.base += group.lineCount;
    if (!worth || !displayRate) skipped.display += group.lineCount;
    if (!worth) continue;
    inBase.add(group.accountId, base.code, worth);
    if (!displayRate) continue;
    // Rates are base units for one foreign unit, hence multiplied on the way into base and divided
    // on the way out. At a rate of 1.25, a worth of 100 in base is shown as 80.
    const shown = { debit: worth.debit.dividedBy(displayRate), credit: worth.credit.dividedBy(displayRate) };
    inDisplay.add(group.accountId, display.code, shown);
  }

  const rows = native.rows(accounts, 2);
  const rowsInBase = inBase.rows(accounts, base.precision);
  const rowsInDefault = inDisplay.rows(accounts, display.precision);
  return {
    fromDate: range.startInclusive,
    toDate: range.endInclusive,
    fromDateKey: range.fromDateKey,
    toDateKey: range.toDateKey,
    rangeEndExclusive: range.endExclusive,
    timezone: range.timezone,
    baseCurrencyCode: base.code,
    totals: sumOf(rows, 2),
    totalsByCurrency: sumsByCurrency(rows),
    rowsInBase,
    totalsInBase: { currencyCode: base.code, ...sumOf(rowsInBase, base.precision), skippedLineCount: skipped.base },
    rowsInDefault,
    totalsInDefault: {
      currencyCode: display.code,
      ...sumOf(rowsInDefault, display.precision),
      skippedLineCount: skipped.display,
    },
    rows,
  };
}

/** Exact sums by account and currency, rounded once, when they become the rows that people read. */
class RowSums {
  readonly #sums = new Map<string, ExactSums & { accountId: number; currencyCode: string }>();

  /**
   * A whole LedgerGroup fits as the last argument, because only debit and credit are taken from
   * it.
   */
  add(accountId: number, currencyCode: string, { debit, credit }: ExactSums): void {
    const key = `${accountId} ${currencyCode}`;
    const sum = this.#sums.get(key) ?? { accountId, currencyCode, debit: new Decimal(0), credit: new Decimal(0) };
    sum.debit = sum.debit.plus(debit);
    sum.credit = sum.credit.plus(credit);
    this.#sums.set(key, sum);
  }

  rows(accounts: ReadonlyMap<number, Account>, precision: number): TrialBalanceRow[] {
    const rows = [...this.#sums.values()].map(({ accountId, currencyCode, ...sums }) => {
      // An account that is not in the map still gets a row, with these fallbacks, so its amounts
      // are not lost from the totals.
      const { code = "", name = "", type = "" } = accounts.get(accountId) ?? {};
      // The balance is taken from the rounded sides, so each row adds up as shown. At precision 2,
      // debit 10.004 and credit 3.006 become 10.00 and 3.01 with balance 6.99, although the exact
      // difference would round to 7.00.
      const [debit, credit] = [roundMoney(sums.debit, precision), roundMoney(sums.credit, precision)];
      const amounts = {
        debit: toMoneyNumber(debit),
        credit: toMoneyNumber(credit),
        balance: toMoneyNumber(debit.minus(credit)),
      };
      return { accountId, code, name, type, currencyCode, ...amounts };
    });
    return rows.sort((a, b) => compare(a.code, b.code) || compare(a.currencyCode, b.currencyCode));
  }
}

/** In base currency: what the lines were posted at, else what their currency was worth at the end; null without a rate. */
function baseWorth(
  group: LedgerGroup,
  currencyId: number | null,
  { base }: ReportCurrencies,
  rates: ReadonlyMap<number, Decimal>,
): ExactSums | null {
  if (group.base) return group.base;
  // Without a known currency the amounts are taken to be in base already.
  if (!currencyId || currencyId === base.id) return group;
  // The group's own rate goes first. One that is missing, zero or negative gives way to the rate
  // at the end of the range.
  const rate = group.fxRate?.greaterThan(0) ? group.fxRate : rates.get(currencyId);
  if (!rate) return null;
  // For a base currency without decimals each group is rounded before it is summed: two groups
  // worth 10.4 each make 20, not 21. Otherwise the exact product is passed on.
  const worth = (amount: Decimal) => (base.precision === 0 ? roundMoney(amount.times(rate), 0) : amount.times(rate));
  return { debit: worth(group.debit), credit: worth(group.credit) };
}

/** Only lines without a currency of their own need their documents read. */
async function resolverOf(
  client: AnyClient,
  legalEntityId: number,
  groups: readonly LedgerGroup[],
  currencies: ReportCurrencies,
) {
  const entries = groups.filter(({ currencyId }) => !currencyId).map((entry) => ({ entry }));
  const sourceCurrencies = await loadSourceCurrenciesInto(client, referencesOf(entries), new Map(), legalEntityId);
  const codes = new Map(currencies.all.map((currency) => [currency.id, currency]));
  return (group: LedgerGroup, account: Account | undefined): { id: number | null; code: string } => {
    // Falls through for a group without a currency, and also for one whose currency is not in the
    // list.
    const own = codes.get(group.currencyId ?? 0);
    if (own) return own;
    const { id, code } = resolveJournalLineCurrency({ entry: group, account }, { currencies, sourceCurrencies });
    // The id may stay null, which baseWorth reads as base. The code may not, being part of the key
    // in RowSums.
    return { id, code: code ?? currencies.standard.code };
  };
}

async function readAccounts(client: AnyClient, legalEntityId: number): Promise<Map<number, Account>> {
  const select = { id: true, code: true, name: true, type: true };
  const accounts = await client.account.findMany({ where: { legalEntityId }, select });
  return new Map(accounts.map((account) => [account.id, account]));
}

function displayCurrency({ all, standard }: ReportCurrencies, requestedId: unknown): ReportCurrency {
  if (!isGiven(requestedId)) return standard;
  // The id arrives untyped, so "7" and 7 both match. Text that is no number becomes NaN, equals no
  // id and ends as not found.
  const requested = all.find(({ id }) => id === Number(requestedId));
  if (!requested) throw notFound("Display currency not found for this company");
  return requested;
}

/** Segments of different kinds apply together. */
function mergeDimensions(lenient: ReportDimension | null | undefined, strict: unknown): DimensionCondition {
  if (!Array.isArray(strict) || strict.length > 3) throw unprocessable("Invalid report dimensions");
  const conditions = strict.map((dimension: ReportDimension | null) => {
    const condition = dimensionLineWhere(dimension);
    const id = Number(dimension?.id);
    // Here a segment that yields no condition is an error, whereas the single lenient one then
    // simply adds nothing.
    if (!condition || !Number.isSafeInteger(id) || id < 1) throw unprocessable("Invalid report dimension");
    return condition;
  });
  const merged = new Map(Object.entries(dimensionLineWhere(lenient) ?? {}));
  for (const [column, id] of conditions.flatMap((condition) => Object.entries(condition))) {
    // The map starts with the lenient segment, so a clash with that one is caught too. The same
    // column with id 5 twice passes; 5 and then 7 is refused.
    if (merged.has(column) && merged.get(column) !== id) throw unprocessable("Conflicting report dimensions");
    merged.set(column, id);
  }
  return Object.fromEntries(merged);
}

/** The sum of the rows as they are shown, so that a reader who adds them up comes to the same. */
function sumOf(rows: readonly TrialBalanceRow[], precision: number): Sums {
  // Three rows of 0.333, shown as 0.33, total 0.99 and not 1.00.
  return {
    debit: sumExact(
      rows.map(({ debit }) => debit),
      precision,
    ),
    credit: sumExact(
      rows.map(({ credit }) => credit),
      precision,
    ),
  };
}

function sumsByCurrency(rows: readonly TrialBalanceRow[]): Record<string, Sums> {
  // Only currencies that have a row get an entry; no rows give an empty record.
  const codes = [...new Set(rows.map(({ currencyCode }) => currencyCode))];
  return Object.fromEntries(
    codes.map((code) => [
      code,
      sumOf(
        rows.filter(({ currencyCode }) => currencyCode === code),
        2,
      ),
    ]),
  );
}
