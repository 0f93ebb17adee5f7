// Double entry of the journals that are stored already, for whoever has written them past the guards.
import { bookRequestContext } from "../../bookRequestContext.js";
import type { AnyClient } from "../../database.js";
import { badRequest } from "../../errors.js";

/**
 * Refuses when the lines of the entry do not balance; where none is named, those of any posted entry of the selected book, or
 * of all. Lines that name several currencies and every rate must balance in the company's own currency too.
 */
export async function assertStoredJournalBalanced(client: AnyClient, entryId: number | null = null): Promise<void> {
  const legalEntityId = bookRequestContext.current()?.legalEntityId ?? null;
  const [unbalanced] = await client.$queryRaw<{ isNominal: number; debit: string; credit: string }[]>`
    SELECT nominalDebit <> nominalCredit AS isNominal,
      IF(nominalDebit <> nominalCredit, nominalDebit, baseDebit) AS debit,
      IF(nominalDebit <> nominalCredit, nominalCredit, baseCredit) AS credit
    FROM (
      SELECT SUM(line.debit) AS nominalDebit, SUM(line.credit) AS nominalCredit,
        SUM(ROUND(line.debit * line.fxRate, 2)) AS baseDebit, SUM(ROUND(line.credit * line.fxRate, 2)) AS baseCredit,
        COUNT(DISTINCT line.currencyId) > 1 AND COUNT(line.currencyId + line.fxRate) = COUNT(*) AS isRated
      FROM JournalLine AS line JOIN JournalEntry AS entry ON entry.id = line.entryId
      WHERE entry.id = ${entryId} OR (
        ${entryId} IS NULL AND entry.status = 'posted' AND (${legalEntityId} IS NULL OR entry.legalEntityId = ${legalEntityId}))
      GROUP BY line.entryId
    ) AS totals
    WHERE nominalDebit <> nominalCredit OR (isRated AND baseDebit <> baseCredit) LIMIT 1`;
  if (!unbalanced) return;
  const { isNominal, debit, credit } = unbalanced;
  const reason = Number(isNominal) ? "Journal is not balanced" : "Journal is not balanced in the functional currency";
  throw badRequest(`${reason}: debits ${debit} != credits ${credit}`, {
    code: Number(isNominal) ? "JOURNAL_NOT_BALANCED" : "JOURNAL_FUNCTIONAL_NOT_BALANCED",
  });
}
