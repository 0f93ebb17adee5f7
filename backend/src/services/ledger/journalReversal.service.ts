// Posted journals never change: what was posted wrongly is undone by a mirrored entry, and the pair nets to zero on every account.
import { type JournalEntry, type JournalLine, Prisma } from "../../../../generated/prisma/client.js";
import type { AnyClient, TransactionClient } from "../../database.js";
import { conflict } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { instantOrNull } from "./accountingDate.service.js";
import { lockCompany } from "./companyLock.js";
import { allocateNextNumber } from "./numbering.service.js";
import { assertPostingDateAllowed } from "./period.service.js";

export type JournalWithLines = JournalEntry & { lines: JournalLine[] };

export type DocumentReference = { legalEntityId: number; referenceType: string; referenceId: number };

type ReversalOptions = {
  /** The day of the reversal itself; now when it is left out. */
  reversalDate?: Date | string | null;
  reason?: string | null;
  actorUserId?: number | null;
};

const longestText = 250;
/** These are amended under the same type of reversal as they are cancelled, so one reversal does not mean that all is undone. */
const cashDocuments = ["arReceipt", "apPayment"];

/** Withdraws a document from the ledger. A second time there is nothing left to do. Answers the new entries' ids. */
export async function postReversalForReference(
  client: AnyClient,
  { legalEntityId, referenceType, referenceId, ...options }: Partial<DocumentReference> & ReversalOptions,
): Promise<number[]> {
  if (!legalEntityId || !referenceType || !referenceId) return [];
  const reference = { legalEntityId, referenceType, referenceId };
  return inTransaction(client, async (transaction) => {
    await lockCompany(transaction, legalEntityId);
    const standing = cashDocuments.includes(referenceType)
      ? await unreversedCashJournals(transaction, reference)
      : await uncancelledJournals(transaction, reference);
    const ids: number[] = [];
    for (const entry of standing) {
      const reversal = { ...reference, referenceType: `${referenceType}Reversal`, ...options };
      ids.push((await postReversalForEntry(transaction, entry, reversal)).id);
    }
    return ids;
  });
}

/** Undoes what a document has posted so far, each entry on its own day: the caller then posts the amended document. */
export async function postJournalRevisionReversals(
  transaction: TransactionClient,
  reference: DocumentReference,
  { actorUserId }: Pick<ReversalOptions, "actorUserId"> = {},
): Promise<number[]> {
  const ids: number[] = [];
  for (const entry of await liveJournalsForReference(transaction, reference)) {
    const reversal = await postReversalForEntry(transaction, entry, {
      legalEntityId: reference.legalEntityId,
      referenceType: `${reference.referenceType}RevisionReversal`,
      referenceId: entry.id,
      reversalDate: entry.postingDate,
      reason: "Document amendment",
      actorUserId,
    });
    ids.push(reversal.id);
  }
  return ids;
}

/** Posts the mirror of one entry. Whether it was reversed before is for the caller to know. */
export async function postReversalForEntry(
  transaction: TransactionClient,
  entry: JournalWithLines,
  {
    legalEntityId,
    referenceType,
    referenceId,
    reversalDate,
    reason,
    actorUserId = null,
  }: DocumentReference & ReversalOptions,
): Promise<JournalWithLines> {
  if (entry.status !== "posted") throw conflict("Only posted journals can be reversed");
  if (entry.lines.length === 0) throw conflict("A posted journal without lines cannot be reversed");
  if (entry.legalEntityId !== legalEntityId) throw conflict("Journal belongs to a different legal entity");
  const date = reversalDate ?? new Date();
  await assertPostingDateAllowed({ legalEntityId, date, book: entry.bookId, client: transaction });

  const description = `Reversal of ${entry.entryNumber}${reason ? ` — ${reason}` : ""}`;
  return transaction.journalEntry.create({
    data: {
      legalEntityId,
      bookId: entry.bookId,
      entryNumber: await allocateNextNumber(transaction, legalEntityId, "journalEntry"),
      status: "posted",
      postingDate: instantOrNull(date) ?? new Date(),
      postedAt: new Date(),
      createdById: actorUserId,
      postedById: actorUserId,
      description: cut(description),
      referenceType,
      referenceId,
      lines: { create: entry.lines.map(mirror) },
    },
    include: { lines: true },
  });
}

/** The posted entries of a document that no amendment has replaced. */
export async function liveJournalsForReference(
  client: AnyClient,
  { legalEntityId, referenceType, referenceId }: DocumentReference,
): Promise<JournalWithLines[]> {
  const entries = await client.journalEntry.findMany({
    where: { legalEntityId, referenceType, referenceId, status: "posted" },
    include: { lines: true },
    orderBy: { id: "asc" },
  });
  const replaced = await client.journalEntry.findMany({
    where: {
      legalEntityId,
      referenceType: `${referenceType}RevisionReversal`,
      referenceId: { in: entries.map(({ id }) => id) },
      status: "posted",
    },
    select: { referenceId: true },
  });
  return entries.filter(({ id }) => !replaced.some((reversal) => reversal.referenceId === id));
}

/** The entries of a receipt or payment without a reversal of their own. A reversal names the entry that it undoes. */
async function unreversedCashJournals(
  client: AnyClient,
  { legalEntityId, referenceType, referenceId }: DocumentReference,
): Promise<JournalWithLines[]> {
  const reversalType = `${referenceType}Reversal`;
  const entries = await client.journalEntry.findMany({
    where: { legalEntityId, referenceType: { in: [referenceType, reversalType] }, referenceId, status: "posted" },
    include: { lines: true },
    orderBy: { id: "asc" },
  });
  const reversals = entries
    .filter((entry) => entry.referenceType === reversalType)
    .map((entry) => entry.description ?? "");
  const isReversed = ({ id, entryNumber }: JournalEntry) =>
    reversals.some(
      (description) =>
        description.includes(`[originalJournalId:${id}]`) ||
        description === `Reversal of ${entryNumber}` ||
        description.startsWith(`Reversal of ${entryNumber} — `),
    );
  return entries.filter((entry) => entry.referenceType === referenceType && !isReversed(entry));
}

/** Keeps an invoice or bill from being changed by two people at once, from here to the end of the transaction. */
export async function lockDocumentReference(
  transaction: TransactionClient,
  {
    legalEntityId,
    referenceType,
    referenceId,
    expectedUpdatedAt,
  }: DocumentReference & { expectedUpdatedAt?: Date | string | null },
): Promise<void> {
  const table = { arInvoice: "ARInvoice", apBill: "APBill" }[referenceType];
  if (!table) throw new Error("Unsupported document amendment reference");
  await lockCompany(transaction, legalEntityId);
  const [document] = await transaction.$queryRaw<{ updatedAt: Date }[]>`
    SELECT id, updatedAt FROM ${Prisma.raw(table)}
    WHERE id = ${referenceId} AND legalEntityId = ${legalEntityId} FOR UPDATE`;
  if (document && expectedUpdatedAt && document.updatedAt.getTime() !== new Date(expectedUpdatedAt).getTime()) {
    throw conflict("The document changed concurrently. Reload before saving.", { code: "CONCURRENT_EDIT" });
  }
}

async function uncancelledJournals(transaction: TransactionClient, reference: DocumentReference) {
  const { legalEntityId, referenceType, referenceId } = reference;
  // With a lock, so that it finds a cancellation that was committed after this transaction first read the table.
  const cancellations = await transaction.$queryRaw<unknown[]>`
    SELECT id FROM JournalEntry
    WHERE legalEntityId = ${legalEntityId} AND referenceType = ${`${referenceType}Reversal`}
      AND referenceId = ${referenceId} AND status = 'posted'
    LIMIT 1 FOR UPDATE`;
  return cancellations.length > 0 ? [] : liveJournalsForReference(transaction, reference);
}

function mirror({ id: _id, entryId: _entryId, createdAt: _createdAt, ...line }: JournalLine) {
  const memo = line.memo ? cut(`Reversal: ${line.memo}`) : "Reversal";
  return { ...line, debit: line.credit, credit: line.debit, memo };
}

function cut(text: string): string {
  return text.slice(0, longestText);
}
