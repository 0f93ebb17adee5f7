// The chart of accounts against the real database: its tree, its history, and two people at once.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany } from "../../testing/company.js";
import { createAccount, getAccounts, getChartOfAccounts, updateAccount } from "./chartOfAccounts.service.js";
import { createJournal } from "./gl.service.js";

/**
 * Turns a promise into a value that can be compared: "done" when it fulfils, the pair [code,
 * message] when it rejects. Refusals can then run side by side in Promise.all without the first
 * one ending the wait.
 */
const outcomeOf = (work: Promise<unknown>) =>
  work.then(
    () => "done",
    ({ code, message }) => [code, message],
  );

test("a new expense stands below the active operating expenses, and others where they are put", () =>
  inNewCompany({}, async () => {
    // The spaces around code and name must be gone, and as no parent is given, createAccount looks
    // for the active operating expenses, here 6100.
    const operating = await accountId("6100");
    const fuel = await createAccount({ code: " 6400 ", name: " Fuel ", type: "expense" });
    expect(fuel).toMatchObject({ code: "6400", name: "Fuel", parentId: operating, isPosting: true, isActive: true });
    // The text "false" counts as false, and an asset gets no default parent, since that search is
    // made for expenses alone.
    expect(await createAccount({ code: "1300", name: "Deposits", type: "asset", isPosting: "false" })).toMatchObject({
      parentId: null,
      isPosting: false,
    });

    // With 6100 inactive, 6105 finds nothing to stand below and stays at the top. It bears the
    // name "Operating Expenses", though, so 6410, created after it, is placed under it by that
    // name.
    await updateAccount({ id: operating, isActive: false });
    const other = await createAccount({ code: "6105", name: "Operating Expenses", type: "expense" });
    const rent = await createAccount({ code: "6410", name: "Tolls", type: "expense" });
    expect([other.parentId, rent.parentId]).toEqual([null, other.id]);
    // On an update, null means the top of the tree; no default parent is sought again.
    expect((await updateAccount({ id: rent.id, parentId: null })).parentId).toBeNull();
    expect((await getAccounts()).map(({ code }) => code)).not.toContain("6100");
  }));

// A row with undefined as its code leaves the code open: the check then accepts whichever one the
// error carries. "toString" is a name that every plain object inherits, so it would slip through a
// lookup by property. 2 ** 31 - 1 is a well-formed id that no account has. The last row repeats an
// existing code, which the database's unique constraint refuses as P2002.
test.each([
  [{ code: " ", name: "A", type: "asset" }, [undefined, "Account code is required"]],
  [{ code: {}, name: "A", type: "asset" }, [undefined, "Account code must be a text."]],
  [{ code: "9", name: null, type: "asset" }, [undefined, "Account name is required"]],
  [{ code: "9", name: "A", type: "toString" }, [undefined, "Invalid account type"]],
  [
    { code: "9", name: "A", type: "liability", reportingClass: "currentAsset" },
    [undefined, "Reporting classification must match the account type"],
  ],
  [{ code: "9", name: "A", type: "asset", parentId: "x" }, [undefined, "Invalid parent account"]],
  [{ code: "9", name: "A", type: "asset", parentId: 2 ** 31 - 1 }, [undefined, "Parent account not found"]],
  [{ code: "1000", name: "A", type: "asset" }, ["P2002", expect.anything()]],
])("%j is refused", (input, [code, message]) =>
  inNewCompany({}, async () => {
    expect(await outcomeOf(createAccount(input))).toEqual([code ?? expect.anything(), message]);
  }),
);

test("another company's account is no parent", () =>
  inNewCompany({}, async () => {
    const foreign = await accountId("1000");
    // The inner company is now the current one. The foreign id exists in the database, but neither
    // the chart nor the account query of this company contains it, so the answer is the same as
    // for an id that does not exist.
    await inNewCompany({}, async () => {
      const refused = outcomeOf(createAccount({ code: "1300", name: "A", type: "asset", parentId: foreign }));
      expect(await refused).toEqual(["NOT_FOUND", "Parent account not found"]);
      expect(await outcomeOf(updateAccount({ id: foreign, name: "Mine" }))).toEqual(["NOT_FOUND", "Account not found"]);
    });
  }));

test("adding accounts and posting to others hold each other up, and refuse nobody", () =>
  inNewCompany({}, async () => {
    const lines = [
      { accountId: await accountId("1000"), debit: 5 },
      { accountId: await accountId("4000"), credit: 5 },
    ];
    // Forty pieces of work start together, with the codes 130 to 1319 all different. A deadlock or
    // timeout would turn up in the set as a second outcome beside "done".
    const outcomes = Array.from({ length: 20 }, (_, index) => [
      outcomeOf(createAccount({ code: `13${index}`, name: "Deposits", type: "asset" })),
      outcomeOf(createJournal({ lines, postNow: true })),
    ]);
    expect(new Set(await Promise.all(outcomes.flat()))).toEqual(new Set(["done"]));
  }));

test("two people who move accounts below each other at once close no circle", () =>
  inNewCompany({}, async () => {
    const [cash, bank] = [await accountId("1000"), await accountId("1010")];
    // Whichever update locks the company first goes through. If cash moves below bank, the other
    // one reads the chart afterwards, starts at cash, finds bank as its parent and so meets the
    // account it is moving.
    const outcomes = await Promise.all([
      outcomeOf(updateAccount({ id: cash, parentId: bank })),
      outcomeOf(updateAccount({ id: bank, parentId: cash })),
    ]);
    // Either of the two may win, so the outcomes are made into text and sorted before they are
    // compared.
    expect(outcomes.map(String).sort()).toEqual([
      "ACCOUNT_HIERARCHY_CYCLE,The selected parent is a descendant of this account",
      "done",
    ]);
  }));

test("an account keeps its type once it has a history, a part in postings, or children", () =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const loan = await createAccount({
      code: "2500",
      name: "Loan",
      type: "liability",
      reportingClass: "currentLiability",
    });
    const part = await createAccount({ code: "2510", name: "Part", type: "liability", parentId: loan.id });
    // Writes straight to the database, so that the status can be chosen freely. Both lines go to
    // the loan and cancel out: a balance of zero must still count as history once the entry is
    // posted.
    const entry = (status: string, postingDate = new Date()) =>
      database.journalEntry.create({
        data: {
          legalEntityId,
          entryNumber: `T-${status}`,
          status,
          postingDate,
          lines: {
            create: [
              { accountId: loan.id, debit: 5 },
              { accountId: loan.id, credit: 5 },
            ],
          },
        },
      });
    await entry("draft");
    const toEquity = (id: number, more = {}) => outcomeOf(updateAccount({ id, type: "equity", ...more }));
    // While the two accounts are linked, neither can change its type first: the loan has a
    // liability below it, the part a liability above it. Detaching the part frees both, and the
    // draft entry does not stand in the way.
    expect(await toEquity(loan.id)).toMatchObject(["ACCOUNT_CHILD_TYPE_MISMATCH", expect.anything()]);
    expect(await toEquity(part.id)).toMatchObject(["ACCOUNT_PARENT_TYPE_MISMATCH", expect.anything()]);
    expect(await toEquity(part.id, { parentId: null })).toBe("done");
    expect(await toEquity(loan.id)).toBe("done");
    // "currentLiability" does not belong to equity, so the change of type has cleared it.
    expect(await database.account.findUnique({ where: { id: loan.id } })).toMatchObject({ reportingClass: null });
    await entry("posted");
    // Naming the type that the account already has is no change, so posted history does not block
    // the new name.
    expect(await outcomeOf(updateAccount({ id: loan.id, type: "equity", name: "Same type" }))).toBe("done");
    expect(await outcomeOf(updateAccount({ id: loan.id, type: "liability" }))).toMatchObject([
      "ACCOUNT_TYPE_HAS_POSTED_HISTORY",
      expect.anything(),
    ]);
    // Account 1000 has no posted lines in this test; being named in glDefaults is enough to fix
    // its type.
    await database.legalEntity.update({
      where: { id: legalEntityId },
      data: { glDefaults: { cash: await accountId("1000") } },
    });
    expect(await toEquity(await accountId("1000"))).toMatchObject([
      "CONTROL_ACCOUNT_TYPE_IMMUTABLE",
      expect.anything(),
    ]);
  }));

test("whoever edits an older version is told", () =>
  inNewCompany({}, async () => {
    const { id, updatedAt } = await createAccount({ code: "1300", name: "A", type: "asset" });
    // Moves the expected time back from the real one: a minute is refused, 900 milliseconds are
    // tolerated. The refused edit wrote nothing, so both are measured against the same updatedAt.
    const expecting = (milliseconds: number) => new Date(updatedAt.getTime() - milliseconds).toISOString();
    expect(await outcomeOf(updateAccount({ id, name: "B", expectedUpdatedAt: expecting(60_000) }))).toMatchObject([
      "CONCURRENT_EDIT",
      expect.stringContaining("This account was changed by someone else"),
    ]);
    expect(await outcomeOf(updateAccount({ id, name: "B", expectedUpdatedAt: expecting(900) }))).toBe("done");
  }));

test("the public API reads the chart in pages, newest first", () =>
  inNewCompany({}, async () => {
    const ids = (await getChartOfAccounts()).map(({ id }) => id).sort((a, b) => b - a);
    const first = await getChartOfAccounts({ pageSize: "2" });
    expect(first).toMatchObject({ data: [{ id: ids[0] }, { id: ids[1] }], hasNext: true, nextCursor: ids[1] });
    // The cursor itself is excluded: after the second smallest id, one account is left.
    expect(await getChartOfAccounts({ cursor: ids.at(-2) })).toMatchObject({
      data: [{ id: ids.at(-1) }],
      hasNext: false,
      nextCursor: null,
    });
    for (const wrong of [{ cursor: 0 }, { pageSize: 501 }, { pageSize: "05" }, { cursor: ["1", "2"] }]) {
      expect(await outcomeOf(getChartOfAccounts(wrong))).toMatchObject(["API_PAGINATION_INVALID", expect.anything()]);
    }
  }));
