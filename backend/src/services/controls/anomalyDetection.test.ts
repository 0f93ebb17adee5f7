// Which posted journals are put before a reviewer, and why.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";
import { evaluateAndFlag } from "./anomalyDetection.service.js";
import { evaluateJournal } from "./anomalyRules.js";

/** In Kabul: a Wednesday at nine in the morning, half past four in London. */
const workingHours = new Date("2026-04-01T04:30:00Z");

// A case states only what departs from an ordinary Wednesday at 17 with an amount of 100. The
// bounds matter: an amount equal to the threshold already scores 25, and the closing hour 18
// already counts as outside working hours. Saturday at 23 scores 50 under a single rule. The pair
// 2, 1 matches although the journal debits 1 and credits 2, and the "x" among the pairs is passed
// over.
test.each([
  { journal: "an ordinary one", rules: [], score: 0 },
  { journal: "one of the threshold itself", amount: 10_000, rules: ["out_of_policy_amount"], score: 25 },
  { journal: "one of twice the threshold", amount: 20_000, rules: ["out_of_policy_amount"], score: 50 },
  { journal: "one before opening", hour: 7, rules: ["off_hours_activity"], score: 25 },
  { journal: "one at closing time", hour: 18, rules: ["off_hours_activity"], score: 25 },
  { journal: "one on a Saturday night", weekday: "Sat", hour: 23, rules: ["off_hours_activity"], score: 50 },
  {
    journal: "one between flagged accounts",
    pairs: [[3, 4], "x", [2, 1]],
    rules: ["unusual_gl_combination"],
    score: 25,
  },
])("$journal scores $score", ({ amount = 100, hour = 17, weekday = "Wed", pairs = [], rules, score }) => {
  const lines = [
    { accountId: 1, debit: amount, credit: 0 },
    { accountId: 2, debit: 0, credit: amount },
  ];
  // Only the pairs are given, so the remaining limits are the rules' own defaults, and no recent
  // vendor lines take part.
  const found = evaluateJournal({ lines, at: { weekday, hour }, policy: { flaggedPairs: pairs } });
  expect({ score: found.score, rules: found.triggers.map(({ rule }) => rule) }).toEqual({ score, rules });
});

test("a vendor paid the same again within three days is flagged, and stays with its reviewer", () =>
  inNewCompany({}, async (company) => {
    const vendor = await database.vendor.create({ data: { legalEntityId: company.legalEntityId, name: "Paper & Co" } });
    const pay = (entryNumber: string, day: string, amount: number) =>
      post(company, { entryNumber, day, amount, vendor });
    // The window of three days before April 1 reaches back to March 29, so for JE-2 the payment of
    // March 30 counts and that of March 28 does not. JE-3 differs by one hundredth and matches
    // nothing.
    const first = await pay("JE-1", "2026-03-28", 500);
    const late = await pay("JE-2", "2026-04-01", 500);
    const other = await pay("JE-3", "2026-04-01", 500.01);
    const second = await pay("JE-4", "2026-03-30", 500);

    // The time is fixed within working hours, so that the hour of the test run cannot add a
    // trigger.
    const flagged = async (journal: typeof first) => (await evaluateAndFlag({ journal, at: workingHours }))?.triggers;
    expect(await flagged(first)).toEqual([]);
    expect(await flagged(other)).toEqual([]);
    // The list must have exactly one entry: JE-4 is found though it was entered last, because the
    // posting date decides.
    expect(await flagged(late)).toMatchObject([
      { detail: expect.stringContaining(`#${second.id}, posted 2026-03-30`) },
    ]);

    const { ask, person } = await requestsIn(company, { privileges: ["audit.read", "settings.manage"] });
    const [exception, ...others] = (await ask("get", "/compliance/transaction-exceptions?status=open")).body;
    // The first and the third journal had no triggers, so they left no exception behind.
    expect([exception.entryNumber, exception.score, others]).toEqual(["JE-2", 50, []]);
    const path = `/compliance/transaction-exceptions/${exception.id}`;
    expect((await ask("put", path, { status: "done" })).body.message).toBe("Invalid status: done");
    await ask("put", path, { status: "dismissed", notes: "Two deliveries" });
    // Evaluating the journal again updates only the score and triggers of the row it already has.
    // The status, notes and reviewer set just before must survive that.
    await flagged(late);
    expect((await ask("get", path)).body).toMatchObject({
      ...{ status: "dismissed", dispositionNotes: "Two deliveries", dispositionByUserId: person.id },
    });
  }));

test("the rules are the company's own, and nonsense is refused", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: ["audit.read", "settings.manage"] });
    const path = "/compliance/anomaly-policy";
    const [cash, sales] = [await accountId("1000"), await accountId("4000")];
    // 24 is out of range, while 19 is a valid hour but comes after the default closing at 18. A
    // pair with one account is malformed and gives 400; 999,999 is well formed but not found,
    // hence 404. The amount sent as text is accepted and converted.
    const cases: [object, number][] = [
      [{ businessHoursStart: 24 }, 400],
      [{ businessHoursStart: 19 }, 400],
      [{ flagThreshold: "many" }, 400],
      [{ flaggedPairs: [[cash]] }, 400],
      [{ flaggedPairs: [[cash, 999_999]] }, 404],
      [{ flaggedPairs: [[cash, sales]], outOfPolicyAmountThreshold: "50.5" }, 200],
    ];
    // The cases run one after another on the same policy, and the only accepted one comes last.
    for (const [change, status] of cases) {
      expect((await ask("put", path, change)).status, JSON.stringify(change)).toBe(status);
    }
    // What the accepted change left out still has its default, which also shows that the refused
    // changes stored nothing.
    expect((await ask("get", path)).body).toEqual({
      ...{ legalEntityId: company.legalEntityId, outOfPolicyAmountThreshold: 50.5, duplicatePaymentWindowDays: 3 },
      ...{ businessHoursStart: 8, businessHoursEnd: 18, flagWeekends: true, flagThreshold: 25 },
      flaggedPairs: [[cash, sales]],
    });
  }));

/**
 * Writes a posted journal straight to the database, so that the test itself decides when each one
 * is evaluated. Only the debit line names the vendor, and the lines are included because
 * evaluateAndFlag reads them from the journal it is given.
 */
async function post(
  { legalEntityId }: TestCompany,
  given: { entryNumber: string; day: string; amount: number; vendor: { id: number } },
) {
  const { entryNumber, day, amount, vendor } = given;
  return database.journalEntry.create({
    data: {
      ...{ legalEntityId, entryNumber, status: "posted", postingDate: new Date(day) },
      lines: {
        create: [
          { accountId: await accountId("2000"), vendorId: vendor.id, debit: amount },
          { accountId: await accountId("1000"), credit: amount },
        ],
      },
    },
    include: { lines: true },
  });
}
