// The kept totals are the sums of the lines, whatever was written, in whatever way.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany } from "../../testing/company.js";
import { runWithValidatedRestore } from "./roroviWriteContext.js";

/** Compared as the database adds them up, so that nothing is lost on the way. */
async function expectTotalsToMatchLines(legalEntityId: number, lineCount: number) {
  const kept = await database.$queryRaw`
    SELECT span, start, accountId, bookId, currencyId, isRated, lineCount, debit, credit, baseDebit, baseCredit
    FROM account_total WHERE legalEntityId = ${legalEntityId} AND lineCount <> 0 ORDER BY span, 2, 3, 4, 5, 6`;
  const summed = await database.$queryRaw`
    SELECT span, IF(span = 'day', DATE(entry.postingDate), DATE(DATE_FORMAT(entry.postingDate, '%Y-%m-01'))) AS start,
      line.accountId, COALESCE(entry.bookId, 0) AS bookId, COALESCE(line.currencyId, 0) AS currencyId,
      line.fxRate IS NOT NULL AS isRated, COUNT(*) AS lineCount, SUM(line.debit) AS debit, SUM(line.credit) AS credit,
      SUM(ROUND(line.debit * COALESCE(line.fxRate, 0), 2)) AS baseDebit,
      SUM(ROUND(line.credit * COALESCE(line.fxRate, 0), 2)) AS baseCredit
    FROM JournalLine AS line JOIN JournalEntry AS entry ON entry.id = line.entryId
      JOIN (SELECT 'month' AS span UNION ALL SELECT 'day') AS spans
    WHERE entry.legalEntityId = ${legalEntityId} AND entry.status = 'posted'
    GROUP BY 1, 2, 3, 4, 5, 6 ORDER BY span DESC, 2, 3, 4, 5, 6`;
  const asText = (rows: unknown) =>
    JSON.parse(JSON.stringify(rows, (_key, value) => (typeof value === "bigint" ? Number(value) : value)));
  expect(asText(kept)).toEqual(asText(summed));
  const [{ total, stray } = { total: 0, stray: 0 }] = await database.$queryRaw<{ total: bigint; stray: bigint }[]>`
    SELECT COUNT(*) AS total, COUNT(CASE WHEN NOT line.postingDate <=> entry.postingDate THEN 1 END) AS stray
    FROM JournalLine AS line JOIN JournalEntry AS entry ON entry.id = line.entryId WHERE entry.legalEntityId = ${legalEntityId}`;
  expect({ lines: Number(total), stray: Number(stray) }).toEqual({ lines: lineCount, stray: 0 });
}

test("totals follow the lines through everything that can happen to them", () =>
  inNewCompany({}, async ({ legalEntityId, bookId, currencyIds: { USD, AFN } }) => {
    const [cash, sales] = [await accountId("1000"), await accountId("4000")];
    let number = 0;
    // As a restore writes them: the sums must hold for old journals too, which nobody would accept today.
    const write = (status: string, postingDate: string, more: { bookId?: number } = {}) =>
      runWithValidatedRestore(() =>
        database.journalEntry.create({
          data: {
            legalEntityId,
            entryNumber: `T-${++number}`,
            status,
            postingDate: new Date(postingDate),
            ...more,
            lines: {
              create: [
                { accountId: cash, debit: "0.01", currencyId: AFN, fxRate: "0.5" },
                { accountId: cash, debit: "0.01", currencyId: AFN, fxRate: "0.5" },
                { accountId: sales, credit: "0.02", currencyId: AFN },
                { accountId: cash, debit: "1234567890123456.78", currencyId: USD, fxRate: 1 },
                { accountId: sales, credit: "1234567890123456.78" },
              ],
            },
          },
        }),
      );
    await write("posted", "2026-01-31T23:59:59.999Z");
    await write("posted", "2026-02-01", { bookId });
    const draft = await write("draft", "2026-02-28");
    const removed = await write("posted", "2026-03-01");
    await expectTotalsToMatchLines(legalEntityId, 20);

    await database.$executeRaw`UPDATE JournalEntry SET status = 'posted', postingDate = '2026-03-05', bookId = ${bookId} WHERE id = ${draft.id}`;
    await expectTotalsToMatchLines(legalEntityId, 20);
    await database.$executeRaw`UPDATE JournalLine SET accountId = ${sales}, debit = 5, fxRate = 2 WHERE entryId = ${draft.id} AND debit > 1`;
    await expectTotalsToMatchLines(legalEntityId, 20);
    await database.$executeRaw`UPDATE JournalEntry SET postingDate = '2025-12-31' WHERE id = ${draft.id}`;
    await expectTotalsToMatchLines(legalEntityId, 20);
    await database.$executeRaw`DELETE FROM JournalLine WHERE entryId = ${draft.id} AND credit > 0`;
    await expectTotalsToMatchLines(legalEntityId, 18);
    await database.$executeRaw`DELETE FROM JournalEntry WHERE id = ${removed.id}`;
    await expectTotalsToMatchLines(legalEntityId, 13);
    await database.$executeRaw`UPDATE JournalEntry SET status = 'draft' WHERE id = ${draft.id}`;
    await expectTotalsToMatchLines(legalEntityId, 13);
  }));
