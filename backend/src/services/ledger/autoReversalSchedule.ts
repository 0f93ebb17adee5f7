// When a journal is to be reversed by itself: one row beside the journal, written in the journal's own transaction.
import { type AnyClient, getActiveClient, type TransactionClient } from "../../database.js";

/** Fails where the table is missing. Each company's database may be another one, so it is asked every time. */
export async function assertAutoReverseTableAvailable(client: AnyClient = getActiveClient()): Promise<void> {
  await client.$queryRaw`SELECT journal_entry_id FROM journal_auto_reverse LIMIT 1`;
}

/** A journal has one schedule: given again, the later date counts. */
export async function scheduleAutoReversal(
  transaction: TransactionClient,
  journalEntryId: number,
  autoReverseDate: Date,
): Promise<void> {
  await assertAutoReverseTableAvailable(transaction);
  await transaction.$executeRaw`
    INSERT INTO journal_auto_reverse (journal_entry_id, auto_reverse_date) VALUES (${journalEntryId}, ${autoReverseDate})
    ON DUPLICATE KEY UPDATE auto_reverse_date = ${autoReverseDate}`;
}
