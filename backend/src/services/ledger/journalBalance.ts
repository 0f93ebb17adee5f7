// Double entry: what a journal debits, it credits, in the amounts of its lines and again in the company's own currency.
import { Decimal, decimalOrNull, toSafeNumber } from "../../../../lib/decimalArithmetic.js";
import { isPlainRecord } from "../../../../lib/isRecord.js";
import { roundMoney } from "../../../../lib/money.js";
import type { QueryArguments } from "../../database/queryArguments.js";
import { badRequest } from "../../errors.js";
import { assertAmountStoragePrecision } from "./currencyStorage.js";

/** A line as a posting service or a database query gives it. */
export type BalanceLine = { debit?: unknown; credit?: unknown; currencyId?: unknown; fxRate?: unknown };

/**
 * Unlike the lines' own `fxRate`, these values belong to the company. `baseCurrencyId` must
 * normalize to a positive whole id or the functional check throws; without
 * `baseCurrencyPrecision`, converted amounts are rounded to 2 decimals.
 */
export type FunctionalCurrency = {
  baseCurrencyId: unknown;
  baseCurrencyPrecision?: number;
  /** Also a journal in one foreign currency then needs its rates. */
  requireExplicitForeignRates?: boolean;
};

/**
 * The cents are the same totals times 100, so 12.34 comes with 1234.
 */
export type JournalTotals = { totalDebit: number; totalCredit: number; debitCents: number; creditCents: number };

type ExactTotals = { debit: Decimal; credit: Decimal };
type RatedLine = { line: BalanceLine; rate: Decimal };

/**
 * Given as text because a number literal with 18 significant digits would already be rounded
 * before Decimal saw it.
 */
const largestAmount = new Decimal("9999999999999999.99");
/** The decimals that the ledger keeps of a rate: what balances must do so with the rate as stored. */
const storedRateDecimals = 12;

/** The amounts of all lines, whatever their currencies: money that changes currency needs a pair of lines in each. */
export function assertBalancedJournal(lines: readonly BalanceLine[]): void {
  // This must look at the amounts as given, since `nominalTotals` works on rounded ones.
  for (const line of lines) {
    assertAmountStoragePrecision(line.debit);
    assertAmountStoragePrecision(line.credit);
  }
  const { debit, credit } = nominalTotals(lines);
  // The comparison is exact, with no tolerance. An empty list passes as 0 against 0; the demand
  // for two lines is made elsewhere, and only for posting.
  if (!debit.equals(credit)) throw unbalanced("JOURNAL_NOT_BALANCED", "Journal is not balanced", { debit, credit });
}

/**
 * Gives the totals without comparing them, so an unbalanced journal passes through; an invalid
 * line still throws.
 */
export function computeJournalTotals(lines: readonly BalanceLine[]): JournalTotals {
  return asNumbers(nominalTotals(lines));
}

/** Each side of each line is converted and rounded alone, as reports will show it: what then differs by a cent is refused. */
export function assertFunctionalCurrencyBalanced(lines: readonly BalanceLine[], options: FunctionalCurrency) {
  const exact = exactFunctionalTotals(lines, options);
  refuseFunctionalDifference(exact.totals);
  return functionalTotalsAsNumbers(exact);
}

export function computeFunctionalJournalTotals(lines: readonly BalanceLine[], options: FunctionalCurrency) {
  return functionalTotalsAsNumbers(exactFunctionalTotals(lines, options));
}

/** The same check for totals that no plain number could carry. */
export function assertExactFunctionalBalance(lines: readonly BalanceLine[], options: FunctionalCurrency): void {
  refuseFunctionalDifference(exactFunctionalTotals(lines, options).totals);
}

/** For callers who do not know the company: it checks journals that name several currencies and all their rates. */
export function assertExplicitFunctionalCurrencyBalanced(lines: readonly BalanceLine[]): void {
  // Ids are normalized first, so "7" and 7 count as one currency. A line without a usable id puts
  // null in the set.
  const currencyIds = new Set(lines.map((line) => normalizeCurrencyId(line.currencyId)));
  // Rates are read before the decision to skip, so a zero or negative rate throws even in a
  // journal of one currency.
  const rated = lines.map((line) => ({ line, rate: explicitFxRate(line.fxRate) }));
  // Which currency is the base is unknown here, so every line must carry a rate, base lines
  // included. One missing rate or currency id means that nothing can be concluded and the check is
  // left out.
  if (currencyIds.size < 2 || currencyIds.has(null) || !rated.every(isRated)) return;
  refuseFunctionalDifference(convertedTotals(rated, 2));
}

export type BalanceCheck = { deferFunctionalValidation?: boolean };

export function assertJournalCreateBalanced(args: QueryArguments, { deferFunctionalValidation }: BalanceCheck = {}) {
  const lines = extractCreateLines(args);
  // Null lines fail this too: an entry cannot be created as posted without at least two.
  if (writtenStatus(args) === "posted") requireTwoLines(lines);
  if (lines) assertLinesBalanced(lines, deferFunctionalValidation);
}

/** An update may restate all lines or none: a change of some could not be balanced without the others. */
export function assertJournalUpdateBalanced(args: QueryArguments, { deferFunctionalValidation }: BalanceCheck = {}) {
  const change = isPlainRecord(args.data) ? args.data.lines : undefined;
  if (!isPlainRecord(change)) return;
  const lines = extractCreateLines(args);
  // Whatever is left in `others` is a further nested operation, such as an update of single lines,
  // whose effect on the totals cannot be seen from `create`.
  const { deleteMany, create: _create, ...others } = change;
  // An empty `deleteMany` filter matches every line of the entry. With any condition in it, some
  // old lines could stay and add to the new ones unseen.
  const replacesAll =
    isPlainRecord(deleteMany) && Object.keys(deleteMany).length === 0 && Object.keys(others).length === 0;
  if (!lines || !replacesAll) {
    throw badRequest(
      "A journal update may only replace its complete line set (deleteMany + create); a partial line change cannot be balance-checked",
      { code: "JOURNAL_PARTIAL_LINE_UPDATE" },
    );
  }
  if (writtenStatus(args) === "posted") requireTwoLines(lines);
  assertLinesBalanced(lines, deferFunctionalValidation);
}

/** The lines that the write brings with it; null where it brings none. */
export function extractCreateLines(args: QueryArguments): QueryArguments[] | null {
  const change = isPlainRecord(args.data) ? args.data.lines : undefined;
  const create = isPlainRecord(change) ? change.create : undefined;
  if (create === undefined || create === null) return null;
  // The write may give one line or an array of them; both come out as a flat array. An empty array
  // stays empty and is not turned into null.
  return [create].flat().filter(isPlainRecord);
}

/**
 * Null stands for every unusable id: undefined, null, blank text, zero, negatives and fractions.
 */
export function normalizeCurrencyId(value: unknown): number | null {
  const id = typeof value === "string" && value.trim() === "" ? 0 : Number(value);
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}

/** The status that a write gives its entry, if any. */
export function writtenStatus(args: QueryArguments): unknown {
  const status = isPlainRecord(args.data) ? args.data.status : undefined;
  // A status can be written plainly or wrapped as `{ set: "posted" }`; both must be recognized, or
  // the wrapped form would escape the two-line rule.
  return isPlainRecord(status) ? status.set : status;
}

function requireTwoLines(lines: readonly unknown[] | null) {
  if (lines && lines.length >= 2) return;
  throw badRequest("At least 2 journal lines are required before posting", { code: "JOURNAL_LINES_REQUIRED" });
}

function assertLinesBalanced(lines: readonly BalanceLine[], deferFunctionalValidation = false) {
  // Deferring concerns the converted amounts alone: the nominal totals must agree in either case.
  assertBalancedJournal(lines);
  if (!deferFunctionalValidation) assertExplicitFunctionalCurrencyBalanced(lines);
}

function journalAmounts(line: BalanceLine): ExactTotals {
  const debit = decimalOrNull(line.debit ?? null);
  const credit = decimalOrNull(line.credit ?? null);
  if (!debit || !credit || debit.lessThan(0) || credit.lessThan(0)) {
    throw badRequest("Journal debits and credits must be finite, non-negative amounts", {
      code: "JOURNAL_AMOUNT_INVALID",
    });
  }
  if (debit.greaterThan(largestAmount) || credit.greaterThan(largestAmount)) {
    throw badRequest("Journal amounts exceed the ledger's DECIMAL(18, 2) storage range", {
      code: "JOURNAL_AMOUNT_OUT_OF_RANGE",
    });
  }
  // A line with zero on both sides is let through.
  if (!debit.isZero() && !credit.isZero()) {
    throw badRequest("A journal line cannot contain both a debit and a credit", { code: "JOURNAL_LINE_NOT_ONE_SIDED" });
  }
  return { debit: roundMoney(debit), credit: roundMoney(credit) };
}

function nominalTotals(lines: readonly BalanceLine[]): ExactTotals {
  return addUp(lines.map(journalAmounts));
}

function convertedTotals(lines: readonly RatedLine[], precision: number): ExactTotals {
  return addUp(
    lines.map(({ line, rate }) => {
      const { debit, credit } = journalAmounts(line);
      // Rounding before adding can part sides that agree nominally. At rate 1.3, a debit of 0.02
      // becomes 0.03, while two credits of 0.01 become 0.01 each, and the journal is refused with
      // 0.03 against 0.02.
      return { debit: roundMoney(debit.times(rate), precision), credit: roundMoney(credit.times(rate), precision) };
    }),
  );
}

function exactFunctionalTotals(lines: readonly BalanceLine[], options: FunctionalCurrency) {
  const baseCurrencyId = normalizeCurrencyId(options.baseCurrencyId);
  if (!baseCurrencyId) {
    throw badRequest("Legal entity base currency is required to validate this journal", {
      code: "JOURNAL_BASE_CURRENCY_REQUIRED",
    });
  }
  // A line that names no currency counts as base currency. Its rate is still read, so an invalid
  // one throws even where it would not be used.
  const read = lines.map((line) => {
    return {
      line,
      currencyId: normalizeCurrencyId(line.currencyId) ?? baseCurrencyId,
      rate: explicitFxRate(line.fxRate),
    };
  });
  const currencyIds = [...new Set(read.map(({ currencyId }) => currencyId))];
  const isMixed = currencyIds.length > 1;
  const foreign = read.filter(({ currencyId }) => currencyId !== baseCurrencyId);
  const hasRates = foreign.some(({ rate }) => rate);
  // One rate obliges all foreign lines. With base 1 and both lines in currency 2, no rates at all
  // is accepted, but a rate on only one of them is refused.
  const needsRates = isMixed || hasRates || options.requireExplicitForeignRates === true;
  if (needsRates && foreign.some(({ rate }) => !rate)) {
    throw badRequest(
      isMixed
        ? "Every foreign-currency journal line must include an exchange rate in a mixed-currency journal"
        : "Every foreign-currency journal line requires a stored exchange rate in base-currency units per one foreign-currency unit so rounded functional balances can be validated",
      { code: "JOURNAL_FX_RATE_REQUIRED" },
    );
  }
  // Base lines count at 1 whatever rate they carry. The fallback for foreign lines is reached only
  // when `needsRates` is false, because a missing rate has thrown by then.
  const one = new Decimal(1);
  // A journal in one foreign currency without any rate balances if its amounts do.
  const rated = read.map(({ line, currencyId, rate }) => ({
    line,
    rate: currencyId === baseCurrencyId ? one : (rate ?? one),
  }));
  const totals = convertedTotals(rated, options.baseCurrencyPrecision ?? 2);
  // When `hasImplicitUniformRate` is true, the totals are still foreign amounts and not their
  // worth in base currency.
  return { totals, currencyIds, hasImplicitUniformRate: foreign.length > 0 && !needsRates };
}

function functionalTotalsAsNumbers({
  totals,
  currencyIds,
  hasImplicitUniformRate,
}: ReturnType<typeof exactFunctionalTotals>) {
  return { ...asNumbers(totals), currencyIds, isMixedCurrency: currencyIds.length > 1, hasImplicitUniformRate };
}

function explicitFxRate(value: unknown): Decimal | null {
  // Null means that no rate was given, which callers may accept; a rate that was given but is
  // unusable throws below.
  if (value === undefined || value === null || (typeof value === "string" && value.trim() === "")) return null;
  // Rounding comes before the test for zero: 0.0000000000004 is positive but would be stored as 0,
  // so it is refused.
  const rate = decimalOrNull(value)?.toDecimalPlaces(storedRateDecimals);
  if (rate?.greaterThan(0)) return rate;
  throw badRequest("Journal line exchange rates must be greater than zero", { code: "JOURNAL_FX_RATE_INVALID" });
}

function isRated(line: { line: BalanceLine; rate: Decimal | null }): line is RatedLine {
  return line.rate !== null;
}

function addUp(amounts: readonly ExactTotals[]): ExactTotals {
  // Adding starts from a Decimal zero, so no lines give 0 and no sum passes through floating
  // point.
  const total = (side: keyof ExactTotals) => amounts.reduce((sum, amount) => sum.plus(amount[side]), new Decimal(0));
  return { debit: total("debit"), credit: total("credit") };
}

function refuseFunctionalDifference(totals: ExactTotals) {
  if (totals.debit.equals(totals.credit)) return;
  throw unbalanced("JOURNAL_FUNCTIONAL_NOT_BALANCED", "Journal is not balanced in the functional currency", totals);
}

function unbalanced(code: string, reason: string, { debit, credit }: ExactTotals) {
  return badRequest(`${reason}: debits ${debit.toFixed(2)} != credits ${credit.toFixed(2)}`, { code });
}

function asNumbers({ debit, credit }: ExactTotals): JournalTotals {
  // Multiplying by 100 happens while the totals are still Decimals; with plain numbers, 0.29 * 100
  // gives 28.999999999999996.
  return {
    totalDebit: toSafeNumber(debit),
    totalCredit: toSafeNumber(credit),
    debitCents: toSafeNumber(debit.times(100)),
    creditCents: toSafeNumber(credit.times(100)),
  };
}
