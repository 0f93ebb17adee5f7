// Journals that come back by themselves: reversals on their day, and recurring ones, each exactly once.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountBalance, accountId, inNewCompany } from "../../testing/company.js";
import { createJournalWithAutoReverse, getPendingAutoReversals, triggerAutoReversals } from "./autoReversal.service.js";
import { postJournal } from "./gl.service.js";
import { setPeriodLock } from "./period.service.js";
import { createRecurring, deleteRecurring, listRecurring, runDue, setStatus } from "./recurringTransaction.service.js";

/**
 * Runs journals through their schedules against the database, with each test in a company of its
 * own so that balances and lists hold just what it wrote. Most tests build on the two balanced
 * lines made here, create something scheduled, run it for a chosen day or without one, and then
 * read journals and balances back. Several runs are started at once or repeated, to show that an
 * occurrence is not written twice.
 */
const rent = async (amount = 100) => [
  { accountId: await accountId("6100"), debit: amount, memo: "Rent" },
  { accountId: await accountId("1000"), credit: amount },
];
/**
 * Sorted by posting date, so the expected lists do not depend on which run wrote a journal first.
 */
const daysOf = async (legalEntityId: number) =>
  (await database.journalEntry.findMany({ where: { legalEntityId }, orderBy: { postingDate: "asc" } })).map(
    ({ postingDate, status }) => `${postingDate.toISOString().slice(0, 10)} ${status}`,
  );

test("an accrual undoes itself once, on its day, whenever and by however many it is run", () =>
  inNewCompany({}, async () => {
    const accrue = (more: object) =>
      rent().then((lines) => createJournalWithAutoReverse({ lines, postingDate: "2026-01-31", ...more }));
    const accrual = await accrue({ postNow: true, autoReverseDate: "2026-02-01" });
    const later = await accrue({ postNow: true, autoReverseDate: "2026-03-01" });
    expect(accrual.autoReverseDate).toBe("2026-02-01");
    expect((await getPendingAutoReversals({ asOf: "2026-01-31" })).length).toBe(0);
    // In Kabul it is one o'clock in the morning of the day after.
    const night = new Date("2026-01-31T20:30:00Z");
    for (const asOf of [night, "2026-02-01"]) {
      const pending = await getPendingAutoReversals({ asOf });
      // The array must match in length too, so this also proves that the accrual due on 1 March is
      // not yet listed.
      expect(pending).toMatchObject([{ journalEntryId: accrual.id, status: "posted" }]);
    }

    const runs = await Promise.all([1, 2, 3].map(() => triggerAutoReversals({ asOf: "2026-02-15" })));
    const [done] = runs.flat();
    // Three runs at once must yield one entry between them: those that come too late report
    // nothing, not an error.
    expect(runs.flat()).toEqual([{ journalEntryId: accrual.id, reversalEntryIds: [expect.any(Number)] }]);
    const reversal = await database.journalEntry.findFirst({
      where: { referenceType: "autoReversal" },
      include: { lines: true },
    });
    expect(done).toMatchObject({ reversalEntryIds: [reversal?.id] });
    expect(reversal).toMatchObject({
      referenceId: accrual.id,
      description: `Reversal of ${accrual.entryNumber} — Scheduled auto-reversal`,
      postingDate: new Date("2026-02-01"),
    });
    // Two accruals of 100 make 200, and the single reversal takes one of them back.
    expect(await accountBalance(await accountId("6100"))).toBe(100);
    // Without asOf the run reaches the reversal of 1 March as well, which brings the remaining 100
    // to 0.
    await triggerAutoReversals();
    expect(await accountBalance(await accountId("6100"))).toBe(0);
    expect(await getPendingAutoReversals()).toEqual([]);
    expect(later.status).toBe("posted");
  }));

test("what cannot be undone yet says why, and waits without holding up the rest", () =>
  inNewCompany({}, async () => {
    const lines = await rent();
    // Without postNow it stays a draft, which is what its reversal will be refused for.
    const draft = await createJournalWithAutoReverse({
      lines,
      postingDate: "2026-01-31",
      autoReverseDate: "2026-02-01",
    });
    const locked = await createJournalWithAutoReverse({
      lines,
      postNow: true,
      postingDate: "2026-01-31",
      autoReverseDate: "2026-02-02",
    });
    const good = await createJournalWithAutoReverse({
      lines,
      postNow: true,
      postingDate: "2026-01-31",
      autoReverseDate: "2026-03-02",
    });
    // Has to be posted before February is locked. It carries no autoReverseDate and so does not
    // appear in the results below.
    await createJournalWithAutoReverse({ lines, postNow: true, postingDate: "2026-02-03" });
    await setPeriodLock({ periodName: "2026-02", isLocked: true });
    // The two refusals come ahead of the good one, which is reversed all the same.
    expect(await triggerAutoReversals()).toEqual([
      { journalEntryId: draft.id, error: "Only posted journals can be reversed" },
      { journalEntryId: locked.id, error: "Period 2026-02 is locked" },
      { journalEntryId: good.id, reversalEntryIds: [expect.any(Number)] },
    ]);
    await postJournal({ id: draft.id });
    await setPeriodLock({ periodName: "2026-02", isLocked: false });
    // The two that failed are taken up again, and the one already reversed does not come back.
    expect(await triggerAutoReversals()).toHaveLength(2);
  }));

test("a recurring journal catches up, once for each occurrence, also when two people run it", () =>
  inNewCompany({}, async ({ legalEntityId, actorUserId }) => {
    const template = {
      name: "Rent",
      frequency: "monthly",
      payload: { lines: await rent() },
      createdByUserId: actorUserId,
    };
    const monthly = await createRecurring({ ...template, startDate: "2026-01-31", autoPost: true });
    expect(monthly).toMatchObject({
      nextRunDate: "2026-01-31",
      status: "active",
      interval: 1,
      runCount: 0,
      autoPost: true,
    });
    const runs = await Promise.all([1, 2].map(() => runDue({ asOf: "2026-05-01" })));
    // How the four occurrences split between the runs is left open, since a run stops once the
    // other has claimed its day. Only the sum is fixed.
    expect(runs[0]?.generated ?? 0).toBe(4 - (runs[1]?.generated ?? 0));
    // After 28 April the next day is 28 May, past the 1 May of the run, so there are four.
    expect(await daysOf(legalEntityId)).toEqual([
      "2026-01-31 posted",
      "2026-02-28 posted",
      "2026-03-28 posted",
      "2026-04-28 posted",
    ]);
    expect((await listRecurring())[0]).toMatchObject({ nextRunDate: "2026-05-28", runCount: 4, status: "active" });
    // A template whose next day lies ahead is filtered out before it is run, so there is no result
    // at all rather than one with 0 generated.
    expect(await runDue({ asOf: "2026-05-01" })).toMatchObject({ dueCount: 0, generated: 0, results: [] });
    expect(await accountBalance(await accountId("6100"))).toBe(400);
    expect(await database.journalEntry.findFirst({ where: { legalEntityId } })).toMatchObject({
      description: "Recurring: Rent",
      referenceType: "recurring",
      referenceId: monthly.id,
    });
  }));

test("it ends on its last day, stops where a journal is refused, and rests while it is paused", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    // Every second week is 14 days: from 5 January to 19 January, 2 February and 16 February.
    const template = { name: "Rent", frequency: "weekly", interval: 2, payload: { lines: await rent() } };
    // The end date falls exactly on the third occurrence, which must still be written.
    const ending = await createRecurring({ ...template, startDate: "2026-01-05", endDate: "2026-02-02" });
    await setStatus({ id: ending.id, status: "paused" });
    // Paused templates are not even read for a run, hence no due count.
    expect((await runDue()).dueCount).toBe(0);
    await setStatus({ id: ending.id, status: "active" });
    // The next day moves on to 16 February, beyond the end date, and that is what completes the
    // template.
    expect((await runDue()).results).toMatchObject([{ generated: 3, nextRunDate: "2026-02-16", error: null }]);
    expect((await listRecurring())[0]?.status).toBe("completed");
    expect(await daysOf(legalEntityId)).toEqual(["2026-01-05 draft", "2026-01-19 draft", "2026-02-02 draft"]);
    // Completed templates are still listed, so this one must go for the count of 1 at the end to
    // hold.
    await deleteRecurring({ id: ending.id });

    const blocked = await createRecurring({ ...template, startDate: "2026-12-01" });
    // Creating a template does not check its accounts. The refusal comes only when the journal is
    // written.
    await database.account.update({ where: { id: await accountId("6100") }, data: { isActive: false } });
    // A refused journal leaves the next day and the active status as they were, so the second run
    // tries the same occurrence and gives the same answer.
    for (let run = 0; run < 2; run += 1) {
      expect((await runDue()).results).toEqual([
        {
          id: blocked.id,
          name: "Rent",
          generated: 0,
          nextRunDate: "2026-12-01",
          error: "Account 6100 (Operating Expenses) is inactive",
        },
      ]);
    }
    // From inside another company the delete matches no row and raises no error. The list read
    // afterwards in the first company shows that the template survived.
    await inNewCompany({}, async () => {
      await deleteRecurring({ id: blocked.id });
      expect(await listRecurring()).toEqual([]);
    });
    expect(await listRecurring()).toHaveLength(1);
  }));

test("a template needs a name, a rhythm and lines", () =>
  inNewCompany({}, async () => {
    // There is no startDate here: the name, frequency, kind and lines are checked before any date
    // is read.
    const good = { name: "Rent", frequency: "monthly", payload: { lines: await rent() } };
    const refusals = [
      [{ name: " " }, "name is required"],
      [{ name: "x".repeat(201) }, "name must have at most 200 characters"],
      [{ frequency: "hourly" }, "frequency must be one of daily, weekly, monthly, quarterly, yearly"],
      [{ kind: "invoice" }, "Unsupported recurring kind: invoice"],
      [{ payload: { lines: [1] } }, "A journal template needs a payload with at least 2 lines"],
      [{ startDate: "2026-02-30" }, "startDate must be a valid YYYY-MM-DD accounting date"],
    ] as const;
    // Each case overrides one field of the good template, so the message can only come from that
    // field.
    for (const [given, message] of refusals) {
      await expect(createRecurring({ ...good, ...given })).rejects.toMatchObject({ status: 400, message });
    }
    // A template completes through a run, not by hand. The status is checked before the id is
    // used, so no template 1 has to exist.
    await expect(setStatus({ id: 1, status: "completed" })).rejects.toMatchObject({ status: 400 });
  }));
