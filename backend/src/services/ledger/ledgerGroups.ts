// Adds up posted journal lines in the database by what decides their currency and worth. Whole months and days come from the
// kept totals of accounts; only what these cannot tell is read line by line, so that a report takes no longer as a company grows.
import { type AccountingBook, Prisma } from "../../../../generated/prisma/client.js";
import { type Decimal, decimalOf } from "../../../../lib/decimalArithmetic.js";
import type { AnyClient } from "../../database.js";
import { PL_TYPES } from "./accountClassification.js";
import { sqlBookClause } from "./book.service.js";
import type { DimensionCondition } from "./journalCurrency.service.js";
import { lineFigures, precisionOfTotals, type Sign, summedFigures, totalsBefore } from "./keptTotals.js";
import type { ReportCurrencies } from "./reportCurrencies.js";

export type LedgerSelection = {
  legalEntityId: number;
  book: Pick<AccountingBook, "id" | "isPrimary">;
  start: Date | null;
  endExclusive: Date;
  /** False: the start bounds income and costs alone, and everything else counts from the company's first day. */
  startBoundsAll: boolean;
  dimensions: DimensionCondition;
  /** The year whose closing entry is left out; "closed" leaves out those of all closed years. */
  withoutClosingOf: number | "closed" | null;
};

/** The sum of like lines. Only lines whose own currency is unknown are kept apart by document and rate. */
export type LedgerGroup = {
  accountId: number;
  /** Null, too, for a currency that is none of the organisation's. */
  currencyId: number | null;
  referenceType: string | null;
  referenceId: number | null;
  fxRate: Decimal | null;
  lineCount: number;
  debit: Decimal;
  credit: Decimal;
  /** Each line rounded by itself; null where the lines had no worth of their own. */
  base: { debit: Decimal; credit: Decimal } | null;
};

/** Numbers come in whatever form the database gives to the result of a union. */
type GroupRow = { referenceType: string | null } & Record<
  | "accountId"
  | "currencyId"
  | "referenceId"
  | "fxRate"
  | "isPriced"
  | "lineCount"
  | "debit"
  | "credit"
  | "baseDebit"
  | "baseCredit",
  unknown
>;

export async function sumLedgerGroups(
  client: AnyClient,
  selection: LedgerSelection,
  currencies: ReportCurrencies,
): Promise<LedgerGroup[]> {
  const rows = await client.$queryRaw<GroupRow[]>`
    SELECT accountId, currencyId, referenceType, referenceId, fxRate, isPriced, ${summedFigures}
    FROM (${Prisma.join(await partsOf(client, selection, currencies), " UNION ALL ")}) AS part
    GROUP BY accountId, currencyId, referenceType, referenceId, fxRate, isPriced HAVING SUM(lineCount) <> 0`;
  return rows.map((row) => {
    const currencyId = Number(row.currencyId) || null;
    const [debit, credit] = [decimalOf(row.debit), decimalOf(row.credit)];
    const priced = { debit: decimalOf(row.baseDebit), credit: decimalOf(row.baseCredit) };
    return {
      accountId: Number(row.accountId),
      currencyId,
      referenceType: row.referenceType,
      referenceId: Number(row.referenceId) || null,
      fxRate: row.fxRate === null ? null : decimalOf(row.fxRate),
      lineCount: Number(row.lineCount),
      debit,
      credit,
      base: currencyId === currencies.base.id ? { debit, credit } : Number(row.isPriced) ? priced : null,
    };
  });
}

async function partsOf(
  client: AnyClient,
  selection: LedgerSelection,
  currencies: ReportCurrencies,
): Promise<Prisma.Sql[]> {
  const sql = statementsFor(selection, currencies);
  const { start, endExclusive, startBoundsAll, withoutClosingOf } = selection;
  const hasTotals = Object.keys(selection.dimensions).length === 0 && currencies.base.precision === precisionOfTotals;
  if (!hasTotals) return [sql.lines(1, sql.selected)];

  const parts = sql.until(endExclusive, 1, Prisma.sql`TRUE`);
  if (start) {
    const bounded = startBoundsAll ? Prisma.sql`TRUE` : Prisma.sql`account.type IN (${Prisma.join([...PL_TYPES])})`;
    parts.push(...sql.until(start, -1, bounded));
  }
  if (withoutClosingOf !== null) {
    parts.push(sql.lines(-1, Prisma.sql`${sql.inRange} AND ${sql.isClosing} AND ${sql.isKnownCurrency}`));
  }
  const unknown = await client.$queryRaw<unknown[]>`
    SELECT 1 FROM account_total WHERE legalEntityId = ${selection.legalEntityId} AND span = 'month' AND lineCount <> 0
      AND currencyId NOT IN (${sql.knownCurrencies}) LIMIT 1`;
  if (unknown.length > 0) parts.push(sql.lines(1, Prisma.sql`${sql.selected} AND NOT ${sql.isKnownCurrency}`));
  return parts;
}

function statementsFor(selection: LedgerSelection, { base, all }: ReportCurrencies) {
  const { legalEntityId, book, start, endExclusive, startBoundsAll, withoutClosingOf } = selection;
  const knownCurrencies = Prisma.join(all.map(({ id }) => id));
  const isKnownCurrency = Prisma.sql`COALESCE(line.currencyId IN (${knownCurrencies}), FALSE)`;

  const bounds = [Prisma.sql`entry.postingDate < ${endExclusive}`];
  if (start && startBoundsAll) bounds.push(Prisma.sql`entry.postingDate >= ${start}`);
  if (start && !startBoundsAll) {
    bounds.push(Prisma.sql`(account.type NOT IN (${Prisma.join([...PL_TYPES])}) OR entry.postingDate >= ${start})`);
  }
  for (const [column, id] of Object.entries(selection.dimensions)) {
    bounds.push(Prisma.sql`line.${Prisma.raw(column)} = ${id}`);
  }
  const inRange = Prisma.join(bounds, " AND ");

  const closedYears =
    withoutClosingOf === "closed"
      ? Prisma.sql`(SELECT id FROM FiscalYear WHERE legalEntityId = ${legalEntityId} AND isClosed)`
      : Prisma.sql`(${withoutClosingOf ?? 0})`;
  const isClosing = Prisma.sql`entry.referenceType = 'yearEndClosing' AND entry.referenceId IN ${closedYears}`;
  const selected = withoutClosingOf === null ? inRange : Prisma.sql`${inRange} AND NOT COALESCE(${isClosing}, FALSE)`;

  /** Posted lines of the book, added or taken away. */
  const lines = (sign: Sign, condition: Prisma.Sql) => Prisma.sql`
    SELECT line.accountId, IF(${isKnownCurrency}, line.currencyId, 0) AS currencyId,
      IF(${isKnownCurrency}, NULL, entry.referenceType) AS referenceType,
      IF(${isKnownCurrency}, NULL, entry.referenceId) AS referenceId,
      IF(${isKnownCurrency}, NULL, line.fxRate) AS fxRate,
      line.currencyId IS NOT NULL AND line.fxRate IS NOT NULL AS isPriced, ${lineFigures(sign, base.precision)}
    FROM JournalEntry AS entry JOIN JournalLine AS line ON line.entryId = entry.id
      JOIN Account AS account ON account.id = line.accountId
    WHERE entry.legalEntityId = ${legalEntityId} AND entry.status = 'posted' AND ${sqlBookClause(book, "entry")}
      AND ${condition}`;

  /** Everything in known currencies before an instant. */
  const until = (bound: Date, sign: Sign, accounts: Prisma.Sql) => {
    const { figures, condition, hours } = totalsBefore(bound, sign, selection);
    const totals = Prisma.sql`
      SELECT total.accountId, total.currencyId, NULL AS referenceType, NULL AS referenceId, NULL AS fxRate,
        total.isRated AS isPriced, ${figures}
      FROM account_total AS total JOIN Account AS account ON account.id = total.accountId
      WHERE ${condition} AND total.currencyId IN (${knownCurrencies}) AND ${accounts}`;
    if (!hours) return [totals];
    const inHours = Prisma.sql`entry.postingDate >= ${hours.start} AND entry.postingDate < ${hours.endExclusive}`;
    return [totals, lines(hours.sign, Prisma.sql`${inHours} AND ${accounts} AND ${isKnownCurrency}`)];
  };

  return { selected, inRange, isClosing, isKnownCurrency, knownCurrencies, lines, until };
}
