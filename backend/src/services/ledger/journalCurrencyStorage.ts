// Checks the lines of a journal write against the currencies that they are in, and their balance in the company's own.
import { Prisma } from "../../../../generated/prisma/client.js";
import { groupBy } from "../../../../lib/groupBy.js";
import { isPlainRecord } from "../../../../lib/isRecord.js";
import type { QueryArguments } from "../../database/queryArguments.js";
import type { TransactionClient } from "../../database.js";
import { conflict } from "../../errors.js";
import { assertAmountStoragePrecision, assertSupportedCurrencyPrecision } from "./currencyStorage.js";
import {
  assertExactFunctionalBalance,
  assertJournalCreateBalanced,
  type BalanceLine,
  extractCreateLines,
  normalizeCurrencyId,
} from "./journalBalance.js";

type CurrencyRow = { id: number; code: string; precision: number; isBase: number };
type StoredLine = BalanceLine & { entryId: number };

/** For a write that brings its lines. The company is that of the entry, whether the write names it or not. */
export async function assertJournalCurrencyStorageSupported(
  transaction: TransactionClient,
  legalEntityId: number,
  args: QueryArguments,
): Promise<void> {
  const lines = extractCreateLines(args);
  if (lines) await assertLinesFit(transaction, legalEntityId, lines.map(withCurrencyId));
}

/**
 * For entries that are posted as they stand. Their rows are locked, so the lines are read as they are now: an older view,
 * which the transaction may have kept from its first query, could show lines that someone has changed since.
 */
export async function assertStoredLinesPostable(
  transaction: TransactionClient,
  entries: readonly { id: number; legalEntityId: number }[],
): Promise<void> {
  if (entries.length === 0) return;
  const ids = entries.map(({ id }) => id);
  const stored = await transaction.$queryRaw<StoredLine[]>`
    SELECT entryId, currencyId, fxRate, debit, credit FROM JournalLine
    WHERE entryId IN (${Prisma.join(ids)}) ORDER BY id FOR SHARE`;
  const linesOf = groupBy(stored, ({ entryId }) => entryId);
  for (const { id } of entries) {
    const create = linesOf.get(id) ?? [];
    assertJournalCreateBalanced({ data: { status: "posted", lines: { create } } }, { deferFunctionalValidation: true });
  }
  for (const [legalEntityId, ofCompany] of groupBy(entries, (entry) => entry.legalEntityId)) {
    const sets = ofCompany.map(({ id }) => linesOf.get(id) ?? []);
    await assertLinesFit(transaction, legalEntityId, ...sets);
  }
}

async function assertLinesFit(
  transaction: TransactionClient,
  legalEntityId: number,
  ...journals: readonly BalanceLine[][]
) {
  const currencyIds = journals.flatMap((lines) => lines.map((line) => normalizeCurrencyId(line.currencyId) ?? 0));
  const currencies = await transaction.$queryRaw<CurrencyRow[]>`
    SELECT currency.id, currency.code, currency.precision, currency.id = company.baseCurrencyId AS isBase
    FROM LegalEntity AS company
    JOIN Currency AS currency ON currency.id IN (company.baseCurrencyId, ${Prisma.join([...new Set([0, ...currencyIds])])})
    WHERE company.id = ${legalEntityId}`;
  const precisions = new Map(currencies.map((currency) => [currency.id, assertSupportedCurrencyPrecision(currency)]));
  const baseCurrencyId = currencies.find(({ isBase }) => Number(isBase) === 1)?.id ?? null;
  const baseCurrencyPrecision = precisions.get(baseCurrencyId ?? 0) ?? 2;
  const currencyOf = (line: BalanceLine) => normalizeCurrencyId(line.currencyId) ?? baseCurrencyId;
  for (const lines of journals) {
    // Two decimals and the balance were checked before, and nothing here is converted.
    const isConverted = (line: BalanceLine) => currencyOf(line) !== baseCurrencyId || (line.fxRate ?? null) !== null;
    if (baseCurrencyPrecision === 2 && !lines.some(isConverted)) continue;
    for (const line of lines) {
      const precision = precisions.get(currencyOf(line) ?? 0) ?? 2;
      assertAmountStoragePrecision(line.debit, precision);
      assertAmountStoragePrecision(line.credit, precision);
    }
    if (baseCurrencyId) assertExactFunctionalBalance(lines, { baseCurrencyId, baseCurrencyPrecision });
  }
}

/** A currency connected by anything but its id would pass for the base currency. */
function withCurrencyId(line: QueryArguments): BalanceLine {
  if (!isPlainRecord(line.currency)) return line;
  const connected = isPlainRecord(line.currency.connect) ? normalizeCurrencyId(line.currency.connect.id) : null;
  if (connected) return { ...line, currencyId: connected };
  throw conflict("Connect existing records in journal lines; nested record writes are unsupported", {
    code: "JOURNAL_NESTED_WRITE_UNSUPPORTED",
  });
}
