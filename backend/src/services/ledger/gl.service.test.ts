// Manual journals against the real ledger: what is refused leaves nothing behind, and what is posted stays as it is.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountBalance, accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { createJournal, createJournalsAtomically, postJournal } from "./gl.service.js";
import type { JournalInput } from "./journalInput.js";

/**
 * Turns a refusal into one line such as "404 NOT_FOUND: Journal not found", so a test can compare
 * status, code and message together. Work that succeeds gives "done", which matches no expected
 * refusal.
 */
const outcomeOf = (work: Promise<unknown>) =>
  work.then(
    () => "done",
    ({ status, code, message }) => `${status} ${code}: ${message}`,
  );

/**
 * `lines` is loosened to unknown so that tests can hand in what the real type forbids, such as a
 * text or a list with null in it.
 */
type Given = Omit<JournalInput, "lines"> & { lines?: unknown };

/** 100 from cash to sales, unless something else is given. */
async function journal(given: Given = {}): Promise<JournalInput> {
  // One amount is a text and the other a number on purpose: both forms have to be read as the same
  // 100.
  const lines = [
    { accountId: await accountId("1000"), debit: "100.00" },
    { accountId: await accountId("4000"), credit: 100 },
  ];
  // What is given replaces a default whole, so `lines: []` leaves no lines at all. `Object.assign`
  // also keeps the result assignable to `JournalInput`, which a spread would not do with `lines`
  // of an unknown type.
  return Object.assign({ lines, postNow: true }, given);
}

const entries = ({ legalEntityId }: TestCompany) =>
  database.journalEntry.findMany({ where: { legalEntityId }, include: { lines: true }, orderBy: { id: "asc" } });

test("a posted journal stands in the books at once, a draft when it is posted, and only once", () =>
  inNewCompany({}, async (company) => {
    const { actorUserId, legalEntityId } = company;
    const posted = await createJournal(await journal({ actorUserId, description: "Till" }));
    expect(posted).toMatchObject({ entryNumber: "JE-1", status: "posted", createdById: actorUserId, bookId: null });
    // Without a currency of its own, a line is in the base currency, and says so.
    expect(posted.lines.map(({ currencyId, account }) => [currencyId, account.code])).toEqual([
      [company.currencyIds.USD, "1000"],
      [company.currencyIds.USD, "4000"],
    ]);
    // The text "false" must count as no, or this would be posted at once. The far date is accepted
    // because `writeJournal` checks the posting date only for journals posted immediately;
    // `postJournal` refuses it below.
    const draft = await createJournal(await journal({ postNow: "false", postingDate: "2031-01-01", book: "PRIMARY" }));
    expect(draft).toMatchObject({ status: "draft", postedAt: null, bookId: company.bookId });
    // Still 100: the draft adds nothing to the balance.
    expect(await accountBalance(await accountId("1000"))).toBe(100);
    expect(await outcomeOf(postJournal({ id: draft.id }))).toContain("422 POSTING_DATE_NOT_ALLOWED");

    const today = await createJournal(await journal({ postNow: false }));
    // The three calls queue at the company lock in `postDraft`. The first one posts, the others
    // find the entry posted and return it, so the balance grows by 100 once.
    const answers = await Promise.all([1, 2, 3].map(() => postJournal({ id: today.id, actorUserId })));
    expect(answers.map(({ status }) => status)).toEqual(["posted", "posted", "posted"]);
    expect(await accountBalance(await accountId("1000"))).toBe(200);
    const events = await database.businessEvent.findMany({ where: { legalEntityId, action: "journal.posted" } });
    // One event for each posted journal: the repeated calls add none. Both sides are sorted the
    // same way, so the order of the rows does not matter.
    expect(events.map(({ sourceId }) => sourceId).sort()).toEqual([posted.id, today.id].sort());
    expect(await outcomeOf(postJournal({ id: 999_999_999 }))).toBe("404 NOT_FOUND: Journal not found");
  }));

test("what is refused takes no number and writes nothing", () =>
  inNewCompany({ lockedMonth: "2026-03" }, async (company) => {
    const { USD, AFN } = company.currencyIds;
    const [cash, sales] = [await accountId("1000"), await accountId("4000")];
    const pair = (debit: object, credit: object) => [
      { accountId: cash, ...debit },
      { accountId: sales, ...credit },
    ];
    // Customer, currency and account here belong to another company. Their ids are well formed, so
    // only a check of ownership can refuse them.
    const foreign = await inNewCompany({}, async ({ legalEntityId, currencyIds }) => ({
      customerId: (
        await database.customer.create({
          data: { legalEntityId, name: "Elsewhere", companyName: "", defaultCurrencyId: currencyIds.USD },
        })
      ).id,
      currencyId: currencyIds.AFN,
      accountId: await accountId("1000"),
    }));
    // The account is made both a header and inactive; the refusal expected below names the header.
    await database.account.update({
      where: { id: await accountId("1010") },
      data: { isPosting: false, isActive: false },
    });
    // Each case spoils one thing in a journal that would otherwise be posted, and names the start
    // or a part of the refusal. The reserved type is recognised despite its spaces and capitals.
    // 9007199254740993 is 2^53 + 1, the first whole number a JavaScript number cannot hold. One
    // AFN at 70 against one USD balances in amounts, but is 70 against 1 in the base currency.
    const cases: [Given, string][] = [
      [{ referenceType: " YearEndClosing " }, "422 RESERVED_REFERENCE_TYPE"],
      [{ lines: [] }, "400 VALIDATION_FAILED: At least 2 lines are required"],
      [{ lines: "all" }, "400 VALIDATION_FAILED: At least 2 lines are required"],
      [{ lines: [null, 5] }, "400 VALIDATION_FAILED: Each journal line"],
      [{ lines: pair({ debit: 100 }, { credit: 99.99 }) }, "400 JOURNAL_NOT_BALANCED"],
      [{ lines: pair({ debit: "0.005" }, { credit: "0.005" }) }, "422 CURRENCY_PRECISION_UNSUPPORTED"],
      [
        { lines: pair({ debit: "9007199254740993.01" }, { credit: "9007199254740993.01" }) },
        "422 MONEY_PRECISION_UNSAFE",
      ],
      [{ lines: pair({ debit: {} }, { credit: {} }) }, "400 JOURNAL_AMOUNT_INVALID"],
      [
        { lines: pair({ debit: 1, currencyId: 1.5 }, { credit: 1 }) },
        "400 JOURNAL_CURRENCY_INVALID: Journal line currency is invalid",
      ],
      [
        { lines: pair({ debit: 1, currencyId: foreign.currencyId }, { credit: 1 }) },
        "400 JOURNAL_CURRENCY_INVALID: One or more",
      ],
      [{ lines: pair({ debit: 1, currencyId: AFN }, { credit: 1, currencyId: AFN }) }, "400 JOURNAL_FX_RATE_REQUIRED"],
      [{ lines: pair({ debit: 1, fxRate: 0 }, { credit: 1 }) }, "400 JOURNAL_FX_RATE_INVALID"],
      [
        { lines: pair({ debit: 1, currencyId: AFN, fxRate: 70 }, { credit: 1, currencyId: USD }) },
        "400 JOURNAL_FUNCTIONAL_NOT_BALANCED",
      ],
      [{ book: "IFRS" }, "404 NOT_FOUND: Accounting book not found"],
      [{ postingDate: "2026-02-30" }, "400 VALIDATION_FAILED: Invalid date"],
      [{ autoReverseDate: "soon" }, "422 UNPROCESSABLE: Auto-reversal date must be a valid date"],
      [{ postingDate: "2026-03-15" }, "409 CONFLICT: Period 2026-03 is locked"],
      [{ postingDate: new Date(Date.now() + 7 * 86_400_000) }, "422 POSTING_DATE_NOT_ALLOWED"],
      [
        {
          lines: [
            { accountId: cash, debit: 1 },
            { accountId: "x", credit: 1 },
          ],
        },
        "400 VALIDATION_FAILED: One or more accounts are invalid",
      ],
      [
        {
          lines: [
            { accountId: cash, debit: 1 },
            { accountId: foreign.accountId, credit: 1 },
          ],
        },
        "400 VALIDATION_FAILED: One or more accounts are invalid",
      ],
      [
        {
          lines: [
            { accountId: cash, debit: 1 },
            { accountId: await accountId("1010"), credit: 1 },
          ],
        },
        "400 VALIDATION_FAILED: Account 1010 (Bank) is a header and cannot be posted",
      ],
      [
        { lines: pair({ debit: 1, customerId: foreign.customerId }, { credit: 1 }) },
        "404 RELATED_ENTITY_NOT_FOUND: Customer not found for this legal entity",
      ],
      [
        { lines: pair({ debit: 1, locationId: "abc" }, { credit: 1 }) },
        "404 RELATED_ENTITY_NOT_FOUND: Location not found for this legal entity",
      ],
      [{ lines: pair({ debit: 1, memo: {} }, { credit: 1 }) }, "400 VALIDATION_FAILED: Memo must be a text."],
    ];
    for (const [given, refusal] of cases) {
      expect(await outcomeOf(createJournal(await journal(given)))).toContain(refusal);
    }
    // Checked before anything valid is written, so a single leftover from any case would show.
    expect(await entries(company)).toEqual([]);
    // The first number is still free: a refusal after `allocateNextNumber` rolls back the
    // transaction and the number with it.
    expect((await createJournal(await journal())).entryNumber).toBe("JE-1");
    // A locked month does not stop a draft from being saved, only from being posted.
    const late = await createJournal(await journal({ postNow: false, postingDate: "2026-03-15" }));
    expect(await outcomeOf(postJournal({ id: late.id }))).toContain("Period 2026-03 is locked");
  }));

test("each line is worth whole cents, also where that leaves a cent over", () =>
  inNewCompany({}, async ({ currencyIds: { AFN } }) => {
    // 0.01 at 0.5 is half a cent. Two such lines, each rounded to a whole cent, make 0.02 or
    // nothing, while the credit of 0.02 comes to exactly 0.01. The amounts balance, their worth in
    // the base currency does not.
    const rated = { currencyId: AFN, fxRate: "0.5" };
    const lines = [
      { accountId: await accountId("1000"), debit: 0.01, ...rated },
      { accountId: await accountId("1000"), debit: 0.01, ...rated },
      { accountId: await accountId("4000"), credit: 0.02, ...rated },
    ];
    expect(await outcomeOf(createJournal(await journal({ lines })))).toContain("JOURNAL_FUNCTIONAL_NOT_BALANCED");
    // One seventieth to twelve decimals: 700 at this rate is 10.0000000002, which rounds to 10.00
    // on both sides.
    const third = { currencyId: AFN, fxRate: "0.014285714286" };
    const exact = await createJournal(
      await journal({
        lines: [
          { accountId: lines[0]?.accountId, debit: 700, ...third },
          { accountId: lines[2]?.accountId, credit: 700, ...third },
        ],
      }),
    );
    // The lines were read back from the database, so this shows that the rate is stored with all
    // twelve decimals.
    expect(exact.lines.map(({ fxRate }) => String(fxRate))).toEqual(["0.014285714286", "0.014285714286"]);
  }));

test("several journals are written together or not at all, whoever else posts meanwhile", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId } = company;
    const good = { ...(await journal()), legalEntityId };
    const bad = { ...good, lines: [] };
    // The good journal comes first and is already written when the bad one fails, so the empty
    // ledger below proves the rollback.
    expect(await outcomeOf(createJournalsAtomically([good, bad]))).toContain("At least 2 lines");
    expect(await outcomeOf(createJournalsAtomically([{ ...good, legalEntityId: 0 }]))).toContain(
      "Every journal requires a legal entity",
    );
    expect(await outcomeOf(createJournalsAtomically([]))).toContain("At least one journal is required");
    expect(await entries(company)).toEqual([]);

    // 3 + 8 + 2 journals compete for the numbers of one company, batches and single ones mixed.
    await Promise.all([
      createJournalsAtomically([good, good, good]),
      ...Array.from({ length: 8 }, () => createJournal(good)),
      createJournalsAtomically([good, good]),
    ]);
    // Compared as numbers, since as text JE-10 would sort before JE-2. The run from 1 to 13 shows
    // neither a gap nor a duplicate.
    const numbers = (await entries(company)).map(({ entryNumber }) => Number(entryNumber.slice(3)));
    expect(numbers.sort((a, b) => a - b)).toEqual(Array.from({ length: 13 }, (_, index) => index + 1));
    expect(await accountBalance(await accountId("1000"))).toBe(1300);
  }));

test("within somebody's transaction a journal goes the way of the rest", () =>
  inNewCompany({}, async (company) => {
    const given = await journal({ postNow: false });
    // The error comes after the journal was written, so only the rollback of the caller's
    // transaction can remove it.
    const undone = database.$transaction(async (transaction) => {
      await createJournal(given, { transaction });
      throw new Error("something else went wrong");
    });
    await expect(undone).rejects.toThrow("something else");
    expect(await entries(company)).toEqual([]);
    await database.$transaction(async (transaction) => {
      // Posting inside a foreign transaction is refused unless the caller defers what follows.
      // This happens before any write, so the same transaction can go on with the next call.
      expect(await outcomeOf(createJournal({ ...given, postNow: true }, { transaction }))).toContain(
        "422 UNPROCESSABLE",
      );
      await createJournal({ ...given, postNow: true }, { transaction, deferPostEffects: true });
    });
    // 100 and not 200: the refused attempt left nothing.
    expect(await accountBalance(await accountId("1000"))).toBe(100);
  }));

test("where journals need approval, they are saved first and posted when they have it", () =>
  inNewCompany({}, async ({ legalEntityId, actorUserId }) => {
    // The policy starts at 1000, while the journals of this test are worth 100.
    const policy = {
      name: "Large journals",
      conditions: { minAmount: 1000 },
      steps: [{ name: "Owner", userId: actorUserId, roleId: null, dueHours: 24, escalationUserId: null }],
    };
    await database.workflowPolicy.create({
      data: { legalEntityId, actionKey: "journal.post", isActive: true, ...policy },
    });
    // `refuseUnderApproval` asks only whether an active policy exists, not for its conditions, so
    // even 100 cannot be posted directly.
    expect(await outcomeOf(createJournal(await journal()))).toContain("409 WORKFLOW_DRAFT_REQUIRED");
    // Saved as a draft, the same 100 is posted without any approval, because at this point the
    // minimum amount counts. The 0 is read as no, like false.
    const small = await createJournal(await journal({ postNow: 0 }));
    expect((await postJournal({ id: small.id, actorUserId })).status).toBe("posted");
  }));

// Midnight in New York is 05:00 in UTC on the same date and is kept. In Kabul and Kiritimati
// midnight falls on 31 January in UTC, which would put the journal into the wrong month, so the
// start of the UTC day is expected instead.
test.each([
  ["America/New_York", "2026-02-01T05:00:00.000Z"],
  ["Asia/Kabul", "2026-02-01T00:00:00.000Z"],
  ["Pacific/Kiritimati", "2026-02-01T00:00:00.000Z"],
])("a day in %s is that day also in the reports", (timezone, instant) =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const policySettings = { sections: { regional: { timezone } } };
    await database.legalEntity.update({ where: { id: legalEntityId }, data: { policySettings } });
    const { postingDate } = await createJournal(await journal({ postingDate: "2026-02-01" }));
    expect(postingDate.toISOString()).toBe(instant);
  }),
);
