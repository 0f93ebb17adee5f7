// What every write of a journal passes inside its transaction, before it reaches the database.
import { isPlainRecord } from "../../../lib/isRecord.js";
import type { TransactionClient } from "../database.js";
import {
  assertJournalCreateBalanced,
  assertJournalUpdateBalanced,
  extractCreateLines,
  writtenStatus,
} from "../services/ledger/journalBalance.js";
import {
  assertJournalCurrencyStorageSupported,
  assertStoredLinesPostable,
} from "../services/ledger/journalCurrencyStorage.js";
import { assertJournalMutationAllowed, restrictToMutableHeaders } from "../services/ledger/journalImmutability.js";
import type { DataModel } from "./dataModel.js";
import type { QueryArguments } from "./queryArguments.js";

/** The balance in the company's own currency is checked once, with that currency and its decimals at hand. */
const deferred = { deferFunctionalValidation: true };

/** Checks the write and answers the arguments to run it with. */
export async function guardJournalEntryWrite(
  transaction: TransactionClient,
  dataModel: DataModel,
  operation: string,
  args: QueryArguments,
): Promise<QueryArguments> {
  const headers = await assertJournalMutationAllowed(transaction, dataModel, operation, args);
  if (operation === "createMany") return args;
  if (operation === "create") {
    assertJournalCreateBalanced(args, deferred);
    await assertJournalCurrencyStorageSupported(transaction, companyOf(args), args);
    return args;
  }
  const restricted = restrictToMutableHeaders(args, operation, headers);
  if (operation === "delete" || operation === "deleteMany") return restricted;

  const companyId = companyOf(args);
  const changed = headers.map((header) => ({ ...header, legalEntityId: companyId || header.legalEntityId }));
  assertJournalUpdateBalanced(args, deferred);
  if (!extractCreateLines(args)) {
    if (writtenStatus(args) === "posted") await assertStoredLinesPostable(transaction, changed);
    return restricted;
  }
  await assertJournalCurrencyStorageSupported(transaction, changed[0]?.legalEntityId ?? 0, args);
  return withoutStoredLines(transaction, restricted, changed);
}

/** Zero where the write names no company: an update then leaves the entry with its own, and a creation will fail. */
function companyOf({ data }: QueryArguments): number {
  if (!isPlainRecord(data)) return 0;
  const { legalEntity, legalEntityId } = data;
  const connected =
    isPlainRecord(legalEntity) && isPlainRecord(legalEntity.connect) ? legalEntity.connect.id : undefined;
  return Number(connected ?? (isPlainRecord(legalEntityId) ? legalEntityId.set : legalEntityId)) || 0;
}

/**
 * New lines replace all that are there. Prisma would delete those that the transaction saw first, and leave lines that someone
 * added since to unbalance the entry.
 */
async function withoutStoredLines(
  transaction: TransactionClient,
  args: QueryArguments,
  entries: readonly { id: number }[],
) {
  for (const { id } of entries) await transaction.$executeRaw`DELETE FROM JournalLine WHERE entryId = ${id}`;
  if (!isPlainRecord(args.data) || !isPlainRecord(args.data.lines)) return args;
  return { ...args, data: { ...args.data, lines: { create: args.data.lines.create } } };
}
