// Sample journals: never in a real company's database, only once, and as many as the chart of accounts allows.
import { expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany } from "../../testing/company.js";
import { askerIn, newCustomer } from "../../testing/contacts.js";
import { createJournalsAtomically } from "../ledger/gl.service.js";
import { ensurePeriodForDate, setPeriodLock } from "../ledger/period.service.js";
import { buildDemoJournalSpecs, fillWithSamples, getDemoStatus, seedDemoData } from "./demoData.service.js";
import { buildLoadTestBatch, daysBefore } from "./loadTestBatch.js";

// The setting is missing, lacks the prefix, fits the pattern but names another database than the
// connected one, has a capital letter, or has 49 characters after the prefix where 48 are allowed.
test.each([undefined, "kelo", "kelo_demo_shop", "kelo_demo_Shop", `kelo_demo_${"x".repeat(49)}`])(
  "a company's own database takes no samples, whatever the setting says: %s",
  async (name) => {
    vi.stubEnv("KELO_DEMO_DATABASE_NAME", name);
    expect(await getDemoStatus()).toMatchObject({ enabled: false, seeded: false });
    // The database check comes before setup and before the asker is looked up, so the user id
    // plays no part.
    await expect(seedDemoData({ actorUserId: 1 })).rejects.toMatchObject({
      status: 403,
      code: "DEMO_DATABASE_REQUIRED",
    });
    vi.unstubAllEnvs();
  },
);

test("a sample company is filled once, and a locked month only costs its journals", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const { id } = await newCustomer(company, { name: "A real customer" });
    // fillWithSamples is called directly, since seedDemoData would first ask for a demo database.
    // One customer is enough to make the ledger count as not empty.
    await expect(fillWithSamples(asker)).rejects.toMatchObject({ code: "DEMO_ROROVI_NOT_EMPTY" });
    await database.customer.delete({ where: { id } });

    // The first sample is dated 88 days back, so locking that period makes the ledger refuse it.
    // The period must exist before it can be locked.
    const { name: periodName } = await ensurePeriodForDate({ ...company, date: daysBefore(new Date(), 88) });
    await setPeriodLock({ periodName, isLocked: true });
    const { seeded, counts } = await fillWithSamples(asker);
    const posted = await database.journalEntry.findMany({ where: { status: "posted" }, orderBy: { id: "asc" } });
    expect([seeded, counts]).toEqual([true, { customers: 3, vendors: 2, journals: posted.length }]);
    const vendors = await database.vendor.findMany({ where: { legalEntityId: company.legalEntityId } });
    expect(vendors.map(({ name, phone }) => [name, phone])).toEqual([
      ["Initech Supplies", "+1 555 0200"],
      ["Umbrella Logistics", "+1 555 0211"],
    ]);
    // Of the 13 samples, the lock can cost at most the five from 88 to 63 days back: the next, 55
    // days back, lies 33 days after the first and so in a later month.
    expect(posted.length).toBeGreaterThan(5);
    // The marker goes to the first journal that is really posted, not to the first in the list.
    // Otherwise a refused first sample would leave the company unmarked.
    expect(posted.map(({ referenceType }) => referenceType)).toEqual([
      "demoSeed",
      ...posted.slice(1).map(() => "demo"),
    ]);
    expect(posted[0]?.description).not.toBe("Owner capital investment");
    // The marker is looked for before the ledger must be empty, so a second run returns quietly
    // instead of throwing.
    expect(await fillWithSamples(asker)).toEqual({
      ...{ seeded: false, reason: "Demo data already present", counts: {} },
    });
  }));

test("a journal needs both its accounts", () => {
  // Only the two cash sales, 70 and 33 days back, have both accounts; a null account counts as a
  // missing one. Noon is set in local time, so the expected 12:00Z holds where the tests run in
  // UTC.
  const sales = buildDemoJournalSpecs({ cash: 1, sales: 2, bank: null }, new Date("2026-04-10T03:00:00Z"));
  expect(sales.map(({ postingDate, lines }) => [postingDate.toISOString(), lines[0]?.debit])).toEqual([
    ["2026-01-30T12:00:00.000Z", 1200],
    ["2026-03-08T12:00:00.000Z", 950],
  ]);
});

test("load-test journals are the same for the same seed, and the ledger takes them", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const asOf = new Date("2026-01-31T10:00:00Z");
    // The count 2.7 is cut to 2. Each journal draws four times, for amount, debit, credit and day,
    // so another order of draws would change these figures. With seed 1 the first draw is about
    // 0.23646, and 1 + 0.23646 × 9999 gives 2365.32.
    const batch = buildLoadTestBatch({ count: 2.7, accountIds: [11, 12, 13], asOf });
    expect(batch.map(({ postingDate, lines }) => [postingDate.toISOString().slice(0, 10), ...lines])).toEqual([
      ["2025-05-19", { accountId: 12, debit: 2365.32, credit: 0 }, { accountId: 13, debit: 0, credit: 2365.32 }],
      ["2025-07-12", { accountId: 12, debit: 506.39, credit: 0 }, { accountId: 13, debit: 0, credit: 506.39 }],
    ]);
    // NaN is filtered out before the accounts are counted, which leaves one.
    expect(() => buildLoadTestBatch({ count: 1, accountIds: [11, Number.NaN] })).toThrow("at least 2 account ids");

    // The ledger needs accounts that exist, unlike the invented ids above. With just two, equal
    // picks are frequent, and the credit then moves to the other account.
    const accountIds = [await accountId("1000"), await accountId("4000")];
    const journals = buildLoadTestBatch({ count: 50, accountIds, asOf });
    await createJournalsAtomically(journals.map((journal) => ({ ...journal, legalEntityId, postNow: true })));
    expect(await database.journalEntry.count({ where: { status: "posted" } })).toBe(50);
  }));
