// Journals that undo themselves on a day that is known beforehand, such as an accrual on the first of the next month.
import { type AnyClient, database, getActiveClient } from "../../database.js";
import { notFound } from "../../errors.js";
import { toPublicError } from "../../middleware/error.middleware.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { companyAccountingDateKey, companyAccountingDateRange } from "./accountingDate.service.js";
import { assertAutoReverseTableAvailable } from "./autoReversalSchedule.js";
import { resolveLegalEntityId } from "./book.service.js";
import { createJournal } from "./gl.service.js";
import type { JournalInput } from "./journalInput.js";
import { postReversalForEntry } from "./journalReversal.service.js";

export type PendingReversal = {
  journalEntryId: number;
  autoReverseDate: Date;
  entryNumber: string;
  description: string | null;
  postingDate: Date;
  status: string;
};

export type ReversalResult =
  { journalEntryId: number; reversalEntryIds: number[] } | { journalEntryId: number; error: string };

export async function createJournalWithAutoReverse(input: JournalInput) {
  const journal = await createJournal(input);
  return { ...journal, autoReverseDate: input.autoReverseDate ?? null };
}

/** Due by the end of the company's day and not reversed yet, drafts among them, oldest first. */
export async function getPendingAutoReversals(
  options: { legalEntityId?: number | null; asOf?: unknown; client?: AnyClient } = {},
): Promise<PendingReversal[]> {
  const client = options.client ?? getActiveClient();
  const legalEntityId = await resolveLegalEntityId(options.legalEntityId, options.client);
  const toDate = await companyAccountingDateKey({ legalEntityId, value: options.asOf, label: "asOf", client });
  const { endExclusive } = await companyAccountingDateRange({ legalEntityId, toDate, client });
  await assertAutoReverseTableAvailable(client);
  return client.$queryRaw<PendingReversal[]>`
    SELECT schedule.journal_entry_id AS journalEntryId, schedule.auto_reverse_date AS autoReverseDate,
      entry.entryNumber, entry.description, entry.postingDate, entry.status
    FROM journal_auto_reverse AS schedule JOIN JournalEntry AS entry ON entry.id = schedule.journal_entry_id
    WHERE schedule.reversed_at IS NULL AND entry.legalEntityId = ${legalEntityId} AND schedule.auto_reverse_date < ${endExclusive}
    ORDER BY schedule.auto_reverse_date, schedule.journal_entry_id`;
}

/** Each by itself: one that cannot be reversed yet says why, waits for the next time, and holds up no other. */
export async function triggerAutoReversals(
  options: { legalEntityId?: number | null; asOf?: unknown; actorUserId?: number | null } = {},
): Promise<ReversalResult[]> {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  const results: ReversalResult[] = [];
  for (const { journalEntryId } of await getPendingAutoReversals({ legalEntityId, asOf: options.asOf })) {
    try {
      const reversalId = await reverseScheduled(legalEntityId, journalEntryId, options.actorUserId ?? null);
      if (reversalId !== null) results.push({ journalEntryId, reversalEntryIds: [reversalId] });
    } catch (error) {
      results.push({ journalEntryId, error: toPublicError(error).body.message });
    }
  }
  return results;
}

/** Null when somebody else has just done it. The reversal is dated on the scheduled day, whenever this runs. */
function reverseScheduled(legalEntityId: number, journalEntryId: number, actorUserId: number | null) {
  return database.$transaction(async (transaction) => {
    const [schedule] = await transaction.$queryRaw<{ reversalDate: Date; reversedAt: Date | null }[]>`
      SELECT auto_reverse_date AS reversalDate, reversed_at AS reversedAt FROM journal_auto_reverse
      WHERE journal_entry_id = ${journalEntryId} FOR UPDATE`;
    if (!schedule || schedule.reversedAt) return null;
    const entry = await transaction.journalEntry.findFirst({
      where: { id: journalEntryId, legalEntityId },
      include: { lines: { orderBy: { id: "asc" } } },
    });
    if (!entry) throw notFound("Scheduled journal not found");
    const reversal = await postReversalForEntry(transaction, entry, {
      legalEntityId,
      referenceType: "autoReversal",
      referenceId: journalEntryId,
      reversalDate: schedule.reversalDate,
      reason: "Scheduled auto-reversal",
      actorUserId,
    });
    await transaction.$executeRaw`
      UPDATE journal_auto_reverse SET reversed_at = NOW(3), reversal_entry_id = ${reversal.id}
      WHERE journal_entry_id = ${journalEntryId} AND reversed_at IS NULL`;
    return reversal.id;
  });
}
