// The currencies of an organisation. What is posted in a currency fixes its decimals, and keeps it from being deleted.
import { type Currency, Prisma } from "../../../../generated/prisma/client.js";
import { decimalsFor } from "../../../../lib/money.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, conflict, field } from "../../errors.js";
import { readText } from "../../requestInput.js";
import {
  currentCompany,
  offeredCurrencies,
  readCurrencyCode,
  refuseBlocked,
  requireCurrency,
} from "./companyCurrencies.js";
import { assertSupportedCurrencyPrecision } from "./currencyStorage.js";

/**
 * Lists, creates, changes and deletes the currencies of an organisation, which currentCompany
 * names at the start of every exported function. Input fields arrive unchecked and pass through
 * readCurrencyCode, readText or readPrecision before they are written. A change of precision has a
 * fixed order: lock, read the currency, count what is posted, then update, all in one transaction.
 * A deletion counts posted lines first and leaves other uses for the foreign keys to report.
 */
export type CurrencyInput = { code?: unknown; name?: unknown; symbol?: unknown; precision?: unknown };

export async function listCurrencies(): Promise<Currency[]> {
  const { organizationId } = await currentCompany();
  return database.currency.findMany({ where: offeredCurrencies(organizationId), orderBy: { code: "asc" } });
}

export async function createCurrency(input: CurrencyInput): Promise<Currency> {
  const { organizationId } = await currentCompany();
  const code = readCurrencyCode(input.code);
  // Only an absent precision takes the decimals known for the code. An explicit null goes on to
  // readPrecision, which makes 2 of it.
  const precision = readPrecision(code, input.precision === undefined ? decimalsFor(code) : input.precision);
  // A blank name falls back to the code, so a currency is never stored without one.
  const name = readText(input.name, "Currency name") || code;
  return database.currency.create({
    data: { organizationId, code, name, symbol: readText(input.symbol, "Currency symbol") || null, precision },
  });
}

/** The code stays: documents and rates are known by it. */
export async function updateCurrency(id: unknown, input: CurrencyInput): Promise<Currency> {
  const { organizationId } = await currentCompany();
  // One transaction holds the locks, the count and the update together, since row locks end with
  // their transaction.
  return database.$transaction(async (transaction) => {
    // Postings take the company first and its currencies after it; the same order keeps both from waiting for each other.
    if (input.precision !== undefined) await lockCurrency(transaction, organizationId, Number(id) || 0);
    // Read after the lock, so the precision compared below is the one that the lock keeps still
    // until the update.
    const currency = await requireCurrency(transaction, organizationId, id);
    refuseBlocked(currency.code);
    const data: Prisma.CurrencyUpdateInput = {};
    // A field that is left out stays as it is. A blank name keeps the stored one, while a blank
    // symbol below clears the symbol to null.
    if (input.name !== undefined) data.name = readText(input.name, "Currency name") || currency.name;
    if (input.symbol !== undefined) data.symbol = readText(input.symbol, "Currency symbol") || null;
    if (input.precision !== undefined) {
      data.precision = readPrecision(currency.code, input.precision);
      // Sending the stored value again is no change: with 2 stored, "2" is read as the number 2
      // and passes even when postings exist.
      if (data.precision !== currency.precision) await refuseWhenPosted(transaction, currency);
    }
    return transaction.currency.update({ where: { id: currency.id }, data });
  });
}

/** Its exchange rates go with it. */
export async function deleteCurrency(id: unknown) {
  const company = await currentCompany();
  const { organizationId } = company;
  const currency = await requireCurrency(database, organizationId, id);
  const { code } = currency;
  if (currency.id === company.baseCurrencyId) throw badRequest("Base currency cannot be deleted");
  if (currency.id === company.defaultSalesCurrencyId) {
    throw badRequest("Default sales currency cannot be deleted until another default is chosen");
  }
  // Counted before the delete is tried, so that the refusal can give the number of lines; a
  // foreign key error would not tell it.
  const postedJournalLineCount = await countPostedLines(database, currency.id);
  if (postedJournalLineCount > 0) {
    throw conflict(
      `Currency ${code} is used by ${postedJournalLineCount} posted journal line(s) and cannot be deleted. Deactivate or stop using it for new transactions instead.`,
      { code: "CURRENCY_USED_BY_POSTED_ROROVI", details: { currencyId: currency.id, postedJournalLineCount } },
    );
  }
  // Rates and currency go in one transaction: if the currency cannot be deleted, its rates come
  // back.
  try {
    return await database.$transaction(async (transaction) => {
      // A currency may stand on either side of a rate, so both columns are searched. The number
      // removed goes into the answer.
      const rates = await transaction.exchangeRate.deleteMany({
        where: { organizationId, OR: [{ baseCurrencyId: currency.id }, { quoteCurrencyId: currency.id }] },
      });
      await transaction.currency.delete({ where: { id: currency.id } });
      return { ok: true, id: currency.id, code, removedExchangeRates: rates.count };
    });
  } catch (error) {
    // P2003 is Prisma's code for a failed foreign key. Every other error goes on unchanged.
    if (field(error, "code") !== "P2003") throw error;
    throw badRequest("Currency is still used by transactions or documents and cannot be deleted", { cause: error });
  }
}

/**
 * Gives a whole number from 0 to 2 or throws. "1" becomes 1, while "1.5", "abc" and "3" all fail
 * the range test below. In that branch the first assertion throws if the currency itself
 * officially has more than two decimals; otherwise it passes, and the general message follows. The
 * last assertion also refuses an allowed number, such as 2, for a currency that officially needs
 * three.
 */
function readPrecision(code: string, value: unknown): number {
  const precision = value === null || value === "" ? 2 : Number(readText(value, "Currency precision"));
  if (!Number.isInteger(precision) || precision < 0 || precision > 2) {
    // Three official decimals are refused in their own words, which say why.
    assertSupportedCurrencyPrecision({ code, precision: 2 });
    throw badRequest(
      "Currency precision must be a whole number from 0 to 2; higher precision is not supported by this release",
    );
  }
  return assertSupportedCurrencyPrecision({ code, precision });
}

/**
 * Locks the companies that have this base currency, in the order of their ids, and then the
 * currency; the rows returned are not needed. It must run on a transaction client, or the locks
 * would be gone before the caller reads anything.
 */
async function lockCurrency(transaction: AnyClient, organizationId: number, currencyId: number): Promise<void> {
  await transaction.$queryRaw`
    SELECT id FROM LegalEntity WHERE organizationId = ${organizationId} AND baseCurrencyId = ${currencyId}
    ORDER BY id FOR UPDATE`;
  await transaction.$queryRaw`SELECT id FROM Currency WHERE id = ${currencyId} FOR UPDATE`;
}

/**
 * Counts two kinds of use, because a company's base currency matters to its posted entries even
 * when their lines are in another currency. No posted lines but 3 posted entries in companies with
 * this base is therefore still a refusal, with both numbers in its details.
 */
async function refuseWhenPosted(client: AnyClient, currency: Currency): Promise<void> {
  const postedJournalLineCount = await countPostedLines(client, currency.id);
  const postedBaseEntryCount = await count(
    client,
    Prisma.sql`
      SELECT COUNT(*) AS total FROM JournalEntry JOIN LegalEntity ON LegalEntity.id = JournalEntry.legalEntityId
      WHERE JournalEntry.status = 'posted' AND LegalEntity.baseCurrencyId = ${currency.id}`,
  );
  if (postedJournalLineCount + postedBaseEntryCount === 0) return;
  throw conflict(`Currency ${currency.code} precision cannot change after posted ledger usage`, {
    code: "CURRENCY_PRECISION_LOCKED",
    details: { currencyId: currency.id, postedJournalLineCount, postedBaseEntryCount },
  });
}

/** In every company of the organisation: by SQL, since the database client shows only the selected one. */
function countPostedLines(client: AnyClient, currencyId: number): Promise<number> {
  // Lines have no status of their own here, so the entry is joined to leave out what is not
  // posted.
  return count(
    client,
    Prisma.sql`
      SELECT COUNT(*) AS total FROM JournalLine JOIN JournalEntry ON JournalEntry.id = JournalLine.entryId
      WHERE JournalLine.currencyId = ${currencyId} AND JournalEntry.status = 'posted'`,
  );
}

/**
 * The query must name its result "total". COUNT arrives as a bigint, which JSON cannot write and
 * which cannot be added to a number, so it is converted.
 */
async function count(client: AnyClient, query: Prisma.Sql): Promise<number> {
  const [row] = await client.$queryRaw<{ total: bigint }[]>(query);
  return Number(row?.total ?? 0);
}
