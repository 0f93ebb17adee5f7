// What undoing a document leaves in the ledger: nothing, once, and never in a closed month.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountBalance, accountId, inNewCompany } from "../../testing/company.js";
import {
  lockDocumentReference,
  postJournalRevisionReversals,
  postReversalForEntry,
  postReversalForReference,
} from "./journalReversal.service.js";
import { setPeriodLock } from "./period.service.js";

/**
 * Reference id 7 names no stored invoice. Entries are tied to it only by type and number, so a
 * test that needs a real document has to put its own id in its place.
 */
const onInvoice = (legalEntityId: number) => ({ legalEntityId, referenceType: "arInvoice", referenceId: 7 });

/**
 * Writes one posted entry straight to the database, with the same amount as a debit on 1100 and a
 * credit on 4000. The balance of 1100 therefore shows what still stands after reversals. The
 * default date lies in March 2026, the month that the amendment test locks.
 */
async function post(
  reference: { legalEntityId: number; referenceType: string; referenceId: number },
  entryNumber: string,
  amount: number,
  postingDate = "2026-03-10",
) {
  const [receivables, sales] = await Promise.all([accountId("1100"), accountId("4000")]);
  return database.journalEntry.create({
    data: {
      ...reference,
      entryNumber,
      status: "posted",
      postingDate: new Date(postingDate),
      lines: {
        create: [
          { accountId: receivables, debit: amount, memo: "Owed" },
          { accountId: sales, credit: amount },
        ],
      },
    },
    include: { lines: true },
  });
}

test("a cancelled invoice leaves nothing in the ledger, however often and by however many it is cancelled", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const invoice = onInvoice(legalEntityId);
    await post(invoice, "A-1", 100);
    await post(invoice, "A-2", 20.5);
    // Belongs to document 8, so its 1 has to survive: 100 + 20.5 + 1 − 120.5 = 1.
    await post({ ...invoice, referenceId: 8 }, "A-3", 1);
    const cancel = () =>
      postReversalForReference(database, { ...invoice, reversalDate: "2026-04-02", reason: "x".repeat(300) });
    // Started together so that they compete for the same two entries. However the work falls among
    // them, the answers must add up to one reversal for each entry.
    const results = await Promise.all([cancel(), cancel(), cancel()]);

    expect(results.flat()).toHaveLength(2);
    expect(await accountBalance(await accountId("1100"))).toBe(1);
    const reversal = await database.journalEntry.findFirstOrThrow({
      where: { referenceType: "arInvoiceReversal" },
      include: { lines: true },
    });
    expect(reversal.description).toMatch(/^Reversal of A-1 — x+$/);
    expect(reversal).toMatchObject({ status: "posted", postingDate: new Date("2026-04-02"), referenceId: 7 });
    // The prefix up to the dash and its space takes 18 characters, so 232 of the 300 characters of
    // the reason remain.
    expect(reversal.description).toHaveLength(250);
    // The credit line was written without a memo, so its reversal carries the bare word.
    expect(reversal.lines.map(({ memo }) => memo)).toEqual(["Reversal: Owed", "Reversal"]);
    expect(await postReversalForReference(database, { ...invoice, referenceId: 0 })).toEqual([]);
  }));

test("an amendment undoes each time only what stands, on its own day, and not in a locked month", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const invoice = onInvoice(legalEntityId);
    // No reversal date is passed, so each reversal takes the posting date of the entry it undoes.
    const amend = () => database.$transaction((transaction) => postJournalRevisionReversals(transaction, invoice));
    const first = await post(invoice, "A-1", 100);
    const [reversalId] = await amend();
    // An amendment's reversal refers to the journal entry it undoes, whereas a cancellation's
    // keeps the number of the document, 7 above.
    expect(await database.journalEntry.findUnique({ where: { id: reversalId } })).toMatchObject({
      referenceId: first.id,
      postingDate: first.postingDate,
    });
    await post(invoice, "A-2", 70);
    // Only A-2 is still standing. Undoing A-1 a second time would give two ids and leave −100 on
    // the account.
    expect(await amend()).toHaveLength(1);
    expect(await accountBalance(await accountId("1100"))).toBe(0);

    await post(invoice, "A-3", 50);
    await setPeriodLock({ periodName: "2026-03", isLocked: true });
    await expect(amend()).rejects.toThrow("Period 2026-03 is locked");
    // The refused amendment leaves A-3 as it was, with its full 50.
    expect(await accountBalance(await accountId("1100"))).toBe(50);
    // The cancellation lies in a month of its own.
    expect(await postReversalForReference(database, { ...invoice, reversalDate: "2026-04-01" })).toHaveLength(1);
  }));

test("a receipt that was amended before can still be withdrawn", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const receipt = { legalEntityId, referenceType: "arReceipt", referenceId: 7 };
    const first = await post(receipt, "R-1", 100);
    // This reversal carries the receipt's id, not that of the entry, so the marker in the reason
    // is what names R-1 by its id.
    await database.$transaction((transaction) =>
      postReversalForEntry(transaction, first, {
        ...receipt,
        referenceType: "arReceiptReversal",
        reason: `[originalJournalId:${first.id}] Amend receipt RCPT-1`,
      }),
    );
    // R-10 begins with the whole of R-1, so the start of an entry number is not enough to tell
    // which of the two was reversed.
    await post(receipt, "R-10", 90);
    expect(await postReversalForReference(database, receipt)).toHaveLength(1);
    expect(await postReversalForReference(database, receipt)).toHaveLength(0);
    expect(await accountBalance(await accountId("1100"))).toBe(0);
  }));

test("an invoice that someone else has saved meanwhile is not amended", () =>
  inNewCompany({}, async ({ legalEntityId, currencyIds: { USD: currencyId } }) => {
    const customer = await database.customer.create({
      data: { legalEntityId, name: "Asia Shop", companyName: "Asia Shop", defaultCurrencyId: currencyId },
    });
    const { id, updatedAt } = await database.aRInvoice.create({
      data: {
        legalEntityId,
        customerId: customer.id,
        currencyId,
        invoiceNumber: "INV-1",
        status: "sent",
        issueDate: new Date(),
        totalAmount: 1,
      },
    });
    const lock = (expectedUpdatedAt: Date) =>
      database.$transaction((transaction) =>
        lockDocumentReference(transaction, { ...onInvoice(legalEntityId), referenceId: id, expectedUpdatedAt }),
      );
    await lock(updatedAt);
    // One millisecond off the stored time is enough to be refused; it plays the part of a form
    // opened before another save.
    await expect(lock(new Date(updatedAt.getTime() - 1))).rejects.toMatchObject({ code: "CONCURRENT_EDIT" });
  }));
