// A posted journal never changes: a mistake is put right by a reversal and a new entry. Drafts change only in ways that can be
// checked, and under the lock of their entry, so that nobody posts what someone else is changing.
import { Prisma } from "../../../../generated/prisma/client.js";
import { decimalOrNull } from "../../../../lib/decimalArithmetic.js";
import { isPlainRecord } from "../../../../lib/isRecord.js";
import type { DataModel } from "../../database/dataModel.js";
import { asList, mapNestedRows, type QueryArguments } from "../../database/queryArguments.js";
import type { TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { assertAmountStoragePrecision } from "./currencyStorage.js";

export type JournalHeader = { id: number; legalEntityId: number; status: string };

const unsupported = (message: string) => conflict(message, { code: "JOURNAL_NESTED_WRITE_UNSUPPORTED" });
const isJournal = (model: string | undefined) => model === "JournalEntry" || model === "JournalLine";

/** However deep it is nested, a journal is not written through another record: there nobody would check its balance. */
export function assertNoIndirectRoroviWrites(dataModel: DataModel, model: string, args: QueryArguments): void {
  if (isJournal(model)) return;
  for (const row of [args.data, args.create, args.update].flatMap(asList)) {
    if (isPlainRecord(row)) refuseJournalsBelow(dataModel, model, row);
  }
}

/** Locks the entries that a write reaches and answers them, or refuses. A new entry has none. */
export async function assertJournalMutationAllowed(
  transaction: TransactionClient,
  dataModel: DataModel,
  operation: string,
  args: QueryArguments,
): Promise<JournalHeader[]> {
  const rows = asList(args.data).filter(isPlainRecord);
  for (const row of rows) {
    const status = isPlainRecord(row.status) ? row.status.set : row.status;
    // The database compares without regard to case: "Posted" would count as posted there, and as a draft here.
    if (status !== undefined && status !== "draft" && status !== "posted") {
      throw badRequest("A journal entry is either a draft or posted", { code: "JOURNAL_STATUS_INVALID" });
    }
    if (operation === "createMany" && status === "posted") {
      throw conflict("Posted journal headers cannot be bulk-created without complete balance-checked lines", {
        code: "JOURNAL_LINES_REQUIRED",
      });
    }
    assertJournalLineLinksSupported(dataModel, row);
  }
  if (operation === "create" || operation === "createMany") return [];

  return lockUnpostedParents(transaction, await reachedEntries(transaction, operation, args.where));
}

/** Checks a write made on lines themselves, and confines it to the lines whose entries are locked. */
export async function assertJournalLineMutationAllowed(
  transaction: TransactionClient,
  dataModel: DataModel,
  operation: string,
  args: QueryArguments,
): Promise<QueryArguments> {
  const isNew = operation === "create" || operation === "createMany";
  const parentIds = asList(args.data)
    .filter(isPlainRecord)
    .map((row) => checkedParentId(dataModel, row, isNew));
  if (isNew) {
    const ids = [...new Set(parentIds.map(Number))];
    const found = await transaction.journalEntry.count({ where: { id: { in: ids } } });
    if (found < ids.length) {
      throw notFound("Draft journal entry was not found in the selected accounting book", {
        code: "JOURNAL_ENTRY_NOT_FOUND",
      });
    }
    await lockUnpostedParents(transaction, ids);
    return args;
  }
  const where = isFilter<Prisma.JournalLineWhereInput>(args.where) ? args.where : {};
  const reached = await transaction.journalLine.findMany({ where, select: { id: true, entryId: true } });
  await lockUnpostedParents(
    transaction,
    reached.map(({ entryId }) => entryId),
  );
  // Joined to its entries, as the filter for the book has it, the statement would be refused: triggers read that table.
  return confineTo(
    args,
    operation,
    reached.map(({ id }) => id),
  );
}

/** Whatever the filter says by now, the statement reaches the records that were locked and checked, and no other. */
export function restrictToMutableHeaders(args: QueryArguments, operation: string, headers: readonly JournalHeader[]) {
  const confined = confineTo(
    args,
    operation,
    headers.map(({ id }) => id),
  );
  return { ...confined, where: { ...confined.where, status: { not: "posted" } } };
}

function confineTo(args: QueryArguments, operation: string, ids: readonly number[]) {
  return { ...args, where: { id: operation.endsWith("Many") ? { in: ids } : (ids[0] ?? -1) } };
}

async function reachedEntries(transaction: TransactionClient, operation: string, where: unknown) {
  const select = { id: true };
  if (!operation.endsWith("Many") && isFilter<Prisma.JournalEntryWhereUniqueInput>(where)) {
    const header = await transaction.journalEntry.findUnique({ where, select });
    return header ? [header.id] : [];
  }
  const headers = await transaction.journalEntry.findMany({
    where: isFilter<Prisma.JournalEntryWhereInput>(where) ? where : {},
    select,
  });
  return headers.map(({ id }) => id);
}

/** In the order of their ids, so that two writers never wait for each other; a locking read sees what was committed last. */
async function lockUnpostedParents(transaction: TransactionClient, ids: readonly unknown[]): Promise<JournalHeader[]> {
  const valid = [...new Set(ids.map(Number))].filter((id) => Number.isSafeInteger(id) && id > 0);
  if (valid.length === 0) return [];
  const headers = await transaction.$queryRaw<JournalHeader[]>`
    SELECT id, legalEntityId, status FROM JournalEntry WHERE id IN (${Prisma.join(valid)}) ORDER BY id FOR UPDATE`;
  if (headers.every(({ status }) => status !== "posted")) return headers;
  throw conflict("Posted journals are immutable. Post a reversal and replacement to correct the ledger.", {
    code: "POSTED_JOURNAL_IMMUTABLE",
  });
}

function refuseJournalsBelow(dataModel: DataModel, model: string, row: Record<string, unknown>) {
  for (const [name, value] of Object.entries(row)) {
    const target = dataModel.get(model)?.relations.get(name);
    if (!target || !isPlainRecord(value)) continue;
    if (isJournal(target)) {
      throw unsupported("Write journals through the journal posting service so balance and immutability checks run");
    }
    mapNestedRows(value, (nested) => {
      refuseJournalsBelow(dataModel, target, nested);
      return nested;
    });
  }
}

function assertJournalLineLinksSupported(dataModel: DataModel, row: Record<string, unknown>) {
  const { lines, ...header } = row;
  if (!onlyConnects(dataModel, "JournalEntry", header)) {
    throw unsupported("Write related ledger records through their posting services");
  }
  if (!isPlainRecord(lines)) return;
  if (["createMany", "connect", "connectOrCreate", "set", "disconnect", "upsert"].some((form) => form in lines)) {
    throw unsupported(
      "Create journal lines with a complete inline create payload; nested bulk creation and moving existing lines are unsupported",
    );
  }
  if (asList(lines.create).some((line) => isPlainRecord(line) && !onlyConnects(dataModel, "JournalLine", line))) {
    throw unsupported("Connect existing records in journal lines; nested record writes are unsupported");
  }
}

/** Checks a row written to the lines directly, and answers the entry that it names. */
function checkedParentId(dataModel: DataModel, row: Record<string, unknown>, isNew: boolean): unknown {
  const connected = isPlainRecord(row.entry) && isPlainRecord(row.entry.connect) ? row.entry.connect.id : undefined;
  if (!onlyConnects(dataModel, "JournalLine", row) || (row.entry !== undefined && connected === undefined)) {
    throw unsupported(
      "Connect existing records when editing draft journal lines; nested record writes are unsupported",
    );
  }
  for (const written of [row.debit, row.credit]) {
    if (written !== undefined) assertDraftAmount(written);
  }
  const parentId = connected ?? row.entryId;
  if (!isNew && parentId !== undefined) {
    throw unsupported(
      "Draft journal lines cannot be moved between entries; delete and recreate them in the intended draft",
    );
  }
  return parentId;
}

function assertDraftAmount(written: unknown) {
  if (isPlainRecord(written) && !("set" in written)) {
    throw conflict("Set draft journal amounts explicitly; arithmetic line mutations cannot be checked safely", {
      code: "JOURNAL_PARTIAL_LINE_UPDATE",
    });
  }
  const value = isPlainRecord(written) ? written.set : written;
  if (!decimalOrNull(value)?.greaterThanOrEqualTo(0)) {
    throw conflict("Draft journal amounts must be finite and non-negative", { code: "JOURNAL_AMOUNT_INVALID" });
  }
  assertAmountStoragePrecision(value);
}

function onlyConnects(dataModel: DataModel, model: string, row: Record<string, unknown>): boolean {
  const relations = dataModel.get(model)?.relations;
  return Object.entries(row).every(
    ([name, value]) =>
      !relations?.has(name) || !isPlainRecord(value) || Object.keys(value).every((form) => form === "connect"),
  );
}

/** The filter of the query itself, whose form Prisma checks wherever it runs. */
function isFilter<Filter>(where: unknown): where is Filter {
  return isPlainRecord(where);
}
