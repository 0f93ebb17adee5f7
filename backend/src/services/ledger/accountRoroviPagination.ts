// Pages of an account's ledger, read forward from a cursor. The opening balance, the totals and the lines of a page are of one
// moment, and cost the same on the last page as on the first.
import { type AccountingBook, Prisma } from "../../../../generated/prisma/client.js";
import { Decimal, decimalOf } from "../../../../lib/decimalArithmetic.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import type { AnyClient, TransactionClient } from "../../database.js";
import { badRequest, field } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { isGiven } from "../../requestInput.js";
import { type AccountLine, buildAccountRoroviRows, naturalBalance } from "./accountRoroviRows.js";
import { sqlBookClause } from "./book.service.js";
import { lineFigures, precisionOfTotals, type Sign, summedFigures, totalsBefore } from "./keptTotals.js";
import type { ReportCurrency } from "./reportCurrencies.js";

/** The posted lines of one account in one book. */
export type AccountSelection = {
  account: { id: number; type: string };
  legalEntityId: number;
  book: Pick<AccountingBook, "id" | "isPrimary">;
  base: ReportCurrency;
  start: Date | null;
  endExclusive: Date;
};

/** A line by its place in the order: by day, and within the day by id. */
type Place = { at: Date; id: number };
type Figures = { lineCount: number; missingRates: number; balance: Decimal };
type FigureRow = Record<
  "currencyId" | "isRated" | "lineCount" | "debit" | "credit" | "baseDebit" | "baseCredit",
  unknown
>;

const largestPage = 250;
const longestCursor = 1024;

export async function getAccountRoroviPage(
  client: AnyClient,
  selection: AccountSelection,
  { pageSize: requestedSize, cursor }: { pageSize?: unknown; cursor?: unknown },
) {
  const pageSize = isGiven(requestedSize) ? Number(requestedSize) : 100;
  if (!Number.isSafeInteger(pageSize) || pageSize < 1 || pageSize > largestPage) {
    throw badRequest(`Rorovi page size must be between 1 and ${largestPage}.`);
  }
  const anchor = readCursor(cursor, scopeOf(selection));
  const work = async (transaction: TransactionClient) => {
    if (anchor && !(await isStillThere(transaction, selection, anchor))) throw cursorInvalid();
    const range = await figuresOf(transaction, selection, null);
    const before = anchor
      ? await figuresOf(transaction, selection, anchor)
      : { lineCount: 0, missingRates: 0, balance: new Decimal(0) };
    const lines = await readAccountLines(transaction, selection, pageSize + 1, anchor);
    return { range, before, lines };
  };
  const { range, before, lines } = await inTransaction(client, work, { isolationLevel: "RepeatableRead" });

  const opening = before.missingRates === 0 ? before.balance : null;
  const { rows, warnings } = buildAccountRoroviRows(
    selection.account,
    lines.slice(0, pageSize),
    selection.base,
    opening,
  );
  if (range.missingRates > 0) {
    warnings.push({
      code: "MISSING_HISTORICAL_FX_RATE_IN_RANGE",
      message: `${range.missingRates} posted line(s) in this date range have no valid historical exchange rate. The full balance is unavailable.`,
    });
  }
  const hasNext = lines.length > pageSize;
  const last = rows.at(-1);
  const complete = range.missingRates === 0;
  return {
    rows,
    warnings,
    rowCount: rows.length,
    totalRows: range.lineCount,
    pageSize,
    hasNext,
    nextCursor: hasNext && last ? writeCursor(scopeOf(selection), { at: last.postingDate, id: last.lineId }) : null,
    openingBalance: opening && toMoneyNumber(opening),
    rowOffset: before.lineCount,
    closingBalance: complete ? toMoneyNumber(range.balance) : null,
    complete,
    truncated: false,
  };
}

/** In order, from the first or from after a place. The lines carry their day, so that the database reads no others. */
export async function readAccountLines(
  client: AnyClient,
  selection: AccountSelection,
  limit: number,
  after: Place | null = null,
): Promise<AccountLine[]> {
  const from = after
    ? Prisma.sql`AND line.postingDate >= ${after.at} AND (line.postingDate > ${after.at} OR line.id > ${after.id})`
    : Prisma.empty;
  return client.$queryRaw<AccountLine[]>`
    SELECT line.id AS lineId, entry.id AS journalId, entry.entryNumber, entry.postingDate, entry.description, line.memo,
      entry.referenceType, entry.referenceId, line.debit, line.credit, line.currencyId, line.fxRate,
      UPPER(TRIM(currency.code)) AS currencyCode
    FROM JournalLine AS line STRAIGHT_JOIN JournalEntry AS entry ON entry.id = line.entryId
      LEFT JOIN Currency AS currency ON currency.id = line.currencyId
    WHERE ${conditionOf(selection)} ${from} ORDER BY line.postingDate, line.id LIMIT ${limit}`;
}

/** Of the whole range, or of its lines up to and with a place. */
async function figuresOf(client: TransactionClient, selection: AccountSelection, upTo: Place | null): Promise<Figures> {
  const rows = await client.$queryRaw<FigureRow[]>`
    SELECT currencyId, isRated, ${summedFigures}
    FROM (${Prisma.join(figureParts(selection, upTo), " UNION ALL ")}) AS part GROUP BY currencyId, isRated`;
  const figures = { lineCount: 0, missingRates: 0, balance: new Decimal(0) };
  for (const row of rows) {
    const lineCount = Number(row.lineCount);
    const isForeign = ![0, selection.base.id].includes(Number(row.currencyId));
    const [debit, credit] = isForeign ? [row.baseDebit, row.baseCredit] : [row.debit, row.credit];
    figures.lineCount += lineCount;
    if (isForeign && !Number(row.isRated)) figures.missingRates += lineCount;
    const worth = { debit: decimalOf(debit), credit: decimalOf(credit) };
    figures.balance = figures.balance.plus(naturalBalance(selection.account, worth));
  }
  return figures;
}

function figureParts(selection: AccountSelection, upTo: Place | null): Prisma.Sql[] {
  const { start, endExclusive, base } = selection;
  const end = upTo?.at ?? endExclusive;
  const sameDay = upTo
    ? [sumOfLines(selection, 1, Prisma.sql`line.postingDate = ${upTo.at} AND line.id <= ${upTo.id}`)]
    : [];
  if (base.precision !== precisionOfTotals) return [sumOfLines({ ...selection, endExclusive: end }, 1), ...sameDay];
  return [...everythingBefore(selection, end, 1), ...(start ? everythingBefore(selection, start, -1) : []), ...sameDay];
}

function everythingBefore(selection: AccountSelection, instant: Date, sign: Sign): Prisma.Sql[] {
  const { figures, condition, hours } = totalsBefore(instant, sign, selection);
  const totals = Prisma.sql`
    SELECT total.currencyId, total.isRated, ${figures}
    FROM account_total AS total WHERE total.accountId = ${selection.account.id} AND ${condition}`;
  return hours ? [totals, sumOfLines({ ...selection, ...hours }, hours.sign)] : [totals];
}

function sumOfLines(selection: AccountSelection, sign: Sign, condition = Prisma.sql`TRUE`): Prisma.Sql {
  return Prisma.sql`
    SELECT COALESCE(line.currencyId, 0) AS currencyId, line.fxRate IS NOT NULL AS isRated,
      ${lineFigures(sign, selection.base.precision)}
    FROM JournalLine AS line STRAIGHT_JOIN JournalEntry AS entry ON entry.id = line.entryId
    WHERE ${conditionOf(selection)} AND ${condition}`;
}

function conditionOf({ account, legalEntityId, book, start, endExclusive }: AccountSelection): Prisma.Sql {
  const fromStart = start ? Prisma.sql`AND line.postingDate >= ${start}` : Prisma.empty;
  return Prisma.sql`line.accountId = ${account.id} AND line.postingDate < ${endExclusive} ${fromStart}
    AND entry.legalEntityId = ${legalEntityId} AND entry.status = 'posted' AND ${sqlBookClause(book, "entry")}`;
}

async function isStillThere(client: TransactionClient, selection: AccountSelection, { at, id }: Place) {
  const rows = await client.$queryRaw<unknown[]>`
    SELECT 1 FROM JournalLine AS line JOIN JournalEntry AS entry ON entry.id = line.entryId
    WHERE line.id = ${id} AND line.postingDate = ${at} AND ${conditionOf(selection)}`;
  return rows.length > 0;
}

/** What a cursor must agree with: it was made for one account, book and range, and means nothing elsewhere. */
function scopeOf({ account, legalEntityId, book, start, endExclusive }: AccountSelection) {
  return {
    v: 1,
    account: account.id,
    entity: legalEntityId,
    book: book.id,
    from: start?.toISOString() ?? null,
    to: endExclusive.toISOString(),
  };
}

function writeCursor(scope: object, { at, id }: Place): string {
  return Buffer.from(JSON.stringify({ ...scope, id, at: at.toISOString() })).toString("base64url");
}

function readCursor(cursor: unknown, scope: object): Place | null {
  if (!isGiven(cursor)) return null;
  if (typeof cursor !== "string" || cursor.length > longestCursor || !/^[\w-]+$/.test(cursor)) throw cursorInvalid();
  const content = parse(Buffer.from(cursor, "base64url").toString("utf8"));
  const [id, at] = [field(content, "id"), field(content, "at")];
  const agrees = Object.entries(scope).every(([name, value]) => field(content, name) === value);
  if (!agrees || typeof id !== "number" || !Number.isSafeInteger(id) || id < 1 || typeof at !== "string") {
    throw cursorInvalid();
  }
  const date = new Date(at);
  if (Number.isNaN(date.getTime()) || date.toISOString() !== at) throw cursorInvalid();
  return { at: date, id };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

const cursorInvalid = () =>
  badRequest("This ledger page is no longer valid. Return to the first page.", {
    code: "ACCOUNT_ROROVI_CURSOR_INVALID",
  });
