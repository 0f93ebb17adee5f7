// Ways to get a journal past double entry or to change a posted one, tried through the database client.
import { AsyncResource } from "node:async_hooks";
import { expect, test } from "vitest";
import { Prisma } from "../../../generated/prisma/client.js";
import { database, type TransactionClient } from "../database.js";
import { toPublicError } from "../middleware/error.middleware.js";
import { assertStoredJournalBalanced } from "../services/ledger/storedJournals.js";
import { accountId, inNewCompany, type TestCompany } from "../testing/company.js";

/**
 * What a test gets to work with: the company, the ids of two of its accounts, and makers for lines
 * and entries that may be wrong on purpose.
 */
type Books = TestCompany & { cash: number; sales: number; line: LineMaker; entry: EntryMaker };
type LineMaker = (debit: number, credit: number, more?: object) => Prisma.JournalLineUncheckedCreateWithoutEntryInput;
type EntryMaker = (lines: object[], more?: object) => Prisma.JournalEntryUncheckedCreateInput;

const postingDate = new Date("2026-05-05");
/**
 * Counts on through the whole file, so that entries made by different tests or at the same time do
 * not share a number.
 */
let entries = 0;

/**
 * Gives each test books in a company of its own, which is why counts without a filter can be
 * compared with exact numbers further down.
 */
const withBooks = (work: (books: Books) => Promise<void>) =>
  inNewCompany({}, async (company) => {
    const [cash, sales] = [await accountId("1000"), await accountId("4000")];
    // The debit picks the account: line(5, 0) goes to cash and line(0, 5) to sales. A negative
    // debit counts as one and goes to cash, while line(0, 0) goes to sales.
    const line: LineMaker = (debit, credit, more) => ({ accountId: debit ? cash : sales, debit, credit, ...more });
    // The cast lets malformed lines past the type check, so that the client has to refuse them.
    // What is in more comes last and can replace a default, such as the status.
    const entry: EntryMaker = (lines, more) => ({
      legalEntityId: company.legalEntityId,
      entryNumber: `T-${++entries}`,
      postingDate,
      lines: { create: lines as never },
      ...more,
    });
    await work({ ...company, cash, sales, line, entry });
  });

const posted = { status: "posted" };

/**
 * Turns a rejection into a value, so that many outcomes can be compared in one list. An error
 * without a code is known by its message.
 */
const refusal = (query: Promise<unknown>) =>
  query.then(
    () => "allowed",
    (error) => error.code ?? error.message,
  );

test("a new entry", () =>
  withBooks(async ({ line, entry, currencyIds: { USD, AFN }, legalEntityId }) => {
    const create = (lines: object[], more?: object) => database.journalEntry.create({ data: entry(lines, more) });
    // Called without a rate, it names the currency and leaves fxRate undefined, which is the case
    // of a line whose rate is missing.
    const afn = (rate?: number) => ({ currencyId: AFN, fxRate: rate });
    const balanced = [line(5, 0), line(0, 5)];
    // Some cases agree in one respect and fail in another. Twice 1.005 balances but has a third
    // decimal. A debit and a credit of 100 balance, but at the rates 0.01 and 0.0105 they come to
    // 1.00 and 1.05. With a rate on one side alone, 1.00 stands against 100.
    const cases: [string, Promise<unknown>, string][] = [
      ["balanced", create(balanced, posted), "allowed"],
      ["a draft without lines", create([]), "allowed"],
      ["posted without lines", create([], posted), "JOURNAL_LINES_REQUIRED"],
      ["one cent short", create([line(5, 0), line(0, 4.99)]), "JOURNAL_NOT_BALANCED"],
      ["both sides on a line", create([line(5, 5), line(0, 0)]), "JOURNAL_LINE_NOT_ONE_SIDED"],
      ["negative", create([line(-5, 0), line(0, -5)]), "JOURNAL_AMOUNT_INVALID"],
      ["third decimals that add up", create([line(1.005, 0), line(0, 1.005)]), "CURRENCY_PRECISION_UNSUPPORTED"],
      ["beyond the column", create([line(1e17, 0), line(0, 1e17)]), "JOURNAL_AMOUNT_OUT_OF_RANGE"],
      [
        "a status that only the database reads as posted",
        create([line(5, 0)], { status: "Posted" }),
        "JOURNAL_STATUS_INVALID",
      ],
      [
        "rates that leave a difference",
        create([line(100, 0, afn(0.01)), line(0, 100, afn(0.0105))]),
        "JOURNAL_FUNCTIONAL_NOT_BALANCED",
      ],
      ["a rate on one line alone", create([line(100, 0, afn(0.01)), line(0, 100, afn())]), "JOURNAL_FX_RATE_REQUIRED"],
      [
        "two currencies, one amount",
        create([line(100, 0, afn(0.01)), line(0, 100)]),
        "JOURNAL_FUNCTIONAL_NOT_BALANCED",
      ],
      [
        "a currency that hides behind its code",
        database.journalEntry.create({
          data: {
            legalEntity: { connect: { id: legalEntityId } },
            entryNumber: "hidden",
            postingDate,
            lines: {
              create: [
                {
                  account: { connect: { id: balanced[0]?.accountId } },
                  debit: 100,
                  currency: { connect: { organizationId_code: { organizationId: 1, code: "AFN" } } },
                },
                {
                  account: { connect: { id: balanced[0]?.accountId } },
                  credit: 100,
                  currency: { connect: { id: USD } },
                },
              ],
            },
          },
        }),
        "JOURNAL_NESTED_WRITE_UNSUPPORTED",
      ],
      [
        "bulk creation of posted entries",
        database.journalEntry.createMany({ data: [{ legalEntityId, entryNumber: "b", postingDate, ...posted }] }),
        "JOURNAL_LINES_REQUIRED",
      ],
      [
        "upsert",
        database.journalEntry.upsert({ where: { id: -1 }, update: {}, create: entry([line(5, 0)], posted) }),
        "JOURNAL_LINES_REQUIRED",
      ],
    ];
    // The cases run side by side, and Promise.all keeps their order. The name stays beside each
    // outcome, so that a difference shows which case it belongs to.
    const outcomes = await Promise.all(cases.map(async ([name, query]) => [name, await refusal(query)]));
    expect(outcomes).toEqual(cases.map(([name, , expected]) => [name, expected]));
  }));

test("a journal of many lines is stored as one of few, to the last decimal", () =>
  withBooks(async ({ cash, sales, legalEntityId, currencyIds: { USD, AFN } }) => {
    // Values that are easily damaged on the way. In floating point 0.1 + 0.2 is
    // 0.30000000000000004 and has to match "0.30". The large amount has 18 digits, more than a
    // JavaScript number holds. The memo mixes quotes, a backslash, a null character and an emoji,
    // and 1e-12 is the other line's rate in another notation.
    const some: Prisma.JournalLineUncheckedCreateWithoutEntryInput[] = [
      { accountId: cash, debit: 0.1 + 0.2, currencyId: USD, memo: 'قهوه "؟" \\ \u0000 😀' },
      { accountId: sales, credit: "0.30", memo: null },
      { accountId: cash, debit: new Prisma.Decimal("9999999999999999.99"), currencyId: AFN, fxRate: "0.000000000001" },
      { accountId: sales, credit: "9999999999999999.99", currencyId: AFN, fxRate: 1e-12 },
    ];
    // Repeats the four lines, so 30 copies make an entry of 120 lines that balances just as the
    // short one does.
    const write = async (copies: number, status = "posted") => {
      const create = Array.from({ length: copies }, () => some).flat();
      const data = { legalEntityId, entryNumber: `L-${copies}-${status}`, status, postingDate, lines: { create } };
      // Read back in the order of their ids, since the comparison below depends on the lines
      // keeping the order in which they were given.
      return database.journalEntry.create({ data, include: { lines: { orderBy: { id: "asc" } } } });
    };
    const [few, large, draft] = [await write(1), await write(30), await write(30, "draft")];
    // Leaves out what differs between any two entries: the ids, the entry they belong to and the
    // time of creation.
    const valuesOf = ({ lines }: typeof few) => lines.map(({ id, entryId, createdAt, ...values }) => values);
    // The short entry is the measure: the 120 stored lines must equal its four, repeated 30 times,
    // in value and in order.
    expect(valuesOf(large)).toEqual(Array.from({ length: 30 }, () => valuesOf(few)).flat());
    expect([few.status, large.status, draft.status]).toEqual(["posted", "posted", "draft"]);

    // Replaces the first line for the calls below, since write reads the list when it is called.
    // The debit stays 0.30, so the lines still balance and the account that does not exist is what
    // gets refused.
    some[0] = { accountId: -1, debit: "0.30" };
    // Once with 4 lines and once with 160, so that a short and a long entry are shown to fail with
    // the same public status.
    const refusals = [1, 40].map((copies) => write(copies, "draft").catch((error) => toPublicError(error).status));
    expect(await Promise.all(refusals)).toEqual([409, 409]);
    // The three entries from above and no more: a refused creation must not leave its entry behind
    // without lines.
    expect(await database.journalEntry.count()).toBe(3);
  }));

test("a posted entry stays as it is, whichever way the change takes", () =>
  withBooks(async ({ line, entry, cash, legalEntityId, organizationId }) => {
    // Takes the year out of the period's data, because the year is created first and the period
    // then refers to it by its id.
    const { fiscalYear, ...period } = {
      ...{ legalEntityId, name: "2026-05", startDate: new Date("2026-05-01"), endDate: new Date("2026-05-31") },
      fiscalYear: {
        create: { legalEntityId, name: "2026", startDate: new Date("2026-01-01"), endDate: new Date("2026-12-31") },
      },
    };
    const { id: fiscalYearId } = await database.fiscalYear.create({ data: fiscalYear.create });
    const { id: periodId } = await database.accountingPeriod.create({ data: { ...period, fiscalYearId } });
    const created = await database.journalEntry.create({
      data: entry([line(5, 0), line(0, 5)], { ...posted, periodId }),
    });
    // A draft beside the posted entry, for the cases that touch both at once: one posted entry
    // among them is enough to have the whole write refused.
    const draft = await database.journalEntry.create({ data: entry([line(5, 0), line(0, 5)]) });
    const read = () => database.journalEntry.findUnique({ where: { id: created.id }, include: { lines: true } });
    // The state that the last line of this test compares with, lines included, so that a refusal
    // that still changed something would show.
    const before = await read();
    const { id, entryNumber } = created;
    const lineId = before?.lines[0]?.id;
    // The other unique key of an entry. The guard has to find the posted entry by it as well as by
    // its id.
    const number = { legalEntityId_entryNumber: { legalEntityId, entryNumber } };
    const newLine = { accountId: cash, debit: 1 };
    const immutable = "POSTED_JOURNAL_IMMUTABLE";
    const nested = "JOURNAL_NESTED_WRITE_UNSUPPORTED";
    const { journalEntry, journalLine, account, organization, legalEntity } = database;
    // Functions and not queries, so that an attempt starts when its turn comes. Direct writes
    // expect the immutable code, and ways through a relation the nested one. The last three delete
    // a company, a month and a year without naming a journal in their arguments, and so expect a
    // code that is not one of the guards'.
    const cases: [string, () => Promise<unknown>, string][] = [
      ["update", () => journalEntry.update({ where: { id }, data: { description: "" } }), immutable],
      ["update by number", () => journalEntry.update({ where: number, data: { description: "" } }), immutable],
      [
        "update of many, drafts among them",
        () => journalEntry.updateMany({ where: { id: { in: [id, draft.id] } }, data: { description: "" } }),
        immutable,
      ],
      [
        "upsert",
        () => journalEntry.upsert({ where: { id }, update: { description: "" }, create: entry([]) }),
        immutable,
      ],
      ["delete", () => journalEntry.delete({ where: { id } }), immutable],
      ["delete of all", () => journalEntry.deleteMany(), immutable],
      [
        "prepared update",
        () => database.$transaction([journalEntry.update({ where: { id }, data: { description: "" } })]),
        immutable,
      ],
      ["line update", () => journalLine.update({ where: { id: lineId }, data: { memo: "" } }), immutable],
      [
        "update of many lines",
        () => journalLine.updateMany({ where: { accountId: cash }, data: { memo: "" } }),
        immutable,
      ],
      [
        "line upsert",
        () => journalLine.upsert({ where: { id: lineId }, update: { memo: "" }, create: { ...newLine, entryId: id } }),
        immutable,
      ],
      ["line deletion", () => journalLine.deleteMany({ where: { entry: { id } } }), immutable],
      ["another line", () => journalLine.create({ data: { ...newLine, entryId: id } }), immutable],
      [
        "another line among those of a draft",
        () => journalLine.createMany({ data: [draft.id, id].map((entryId) => ({ ...newLine, entryId })) }),
        immutable,
      ],
      [
        "another line by the entry's number",
        () =>
          journalLine.create({ data: { account: { connect: { id: cash } }, debit: 1, entry: { connect: number } } }),
        nested,
      ],
      [
        "through the account",
        () => account.update({ where: { id: cash }, data: { journalLines: { deleteMany: {} } } }),
        nested,
      ],
      [
        "through the organisation and its companies",
        () =>
          organization.update({
            where: { id: organizationId },
            data: {
              legalEntities: { update: { where: { id: legalEntityId }, data: { journalEntries: { deleteMany: {} } } } },
            },
          }),
        nested,
      ],
      ["with its company", () => legalEntity.delete({ where: { id: legalEntityId } }), "P2039"],
      ["by deleting its month", () => database.accountingPeriod.deleteMany({ where: { id: periodId } }), "P2039"],
      ["by deleting its year", () => database.fiscalYear.delete({ where: { id: fiscalYearId } }), "P2039"],
    ];
    const outcomes = [];
    // One at a time, so that an outcome cannot come from another attempt that holds the same rows.
    for (const [name, attempt] of cases) outcomes.push([name, await refusal(attempt())]);
    expect(outcomes).toEqual(cases.map(([name, , expected]) => [name, expected]));
    expect(await read()).toEqual(before);
  }));

test("a closed year takes no posted entry and no line, not even by SQL, and says so", () =>
  withBooks(async ({ line, entry, cash, legalEntityId }) => {
    const year = { name: "2026", startDate: new Date("2026-01-01"), endDate: new Date("2026-12-31") };
    const { id } = await database.fiscalYear.create({ data: { legalEntityId, ...year } });
    // Takes the client as a parameter, so that the same posted entry can be tried inside a
    // transaction and outside one.
    const create = (client: TransactionClient) =>
      client.journalEntry.create({ data: entry([line(5, 0), line(0, 5)], posted) });
    // The entry is posted while the year is open, and the year is closed in the same transaction.
    // The line then comes by raw SQL, which does not pass the journal guards, so the database
    // itself has to refuse it.
    const addedLater = database.$transaction(async (transaction) => {
      const { id: entryId } = await create(transaction);
      await transaction.fiscalYear.update({ where: { id }, data: { isClosed: true } });
      await transaction.$executeRaw`INSERT INTO JournalLine (entryId, accountId, debit) VALUES (${entryId}, ${cash}, 1)`;
    });
    await expect(addedLater).rejects.toThrow("1644");
    // Closed once more, because the failed transaction above took its own closing of the year back
    // with it.
    await database.fiscalYear.update({ where: { id }, data: { isClosed: true } });
    // Had the creation succeeded, the entry itself would stand here, and the comparison with
    // status 409 would fail.
    const refused = await create(database).catch((error) => toPublicError(error));
    expect(refused).toMatchObject({ status: 409, body: { message: "The fiscal year of this journal is closed." } });
  }));

/**
 * One change to a draft. The client is a parameter, so that the same change can be made by someone
 * outside or from within an open transaction.
 */
type Work = (books: Books, draftId: number, client: TransactionClient) => Promise<unknown>;

/**
 * Sends no lines, so whether the entry balances can be judged from the stored lines alone.
 */
const post: Work = (_books, id, client) => client.journalEntry.update({ where: { id }, data: posted });
/**
 * Without a filter it reaches for whatever entries the books hold, including one that was added
 * after the transaction began.
 */
const postAll: Work = (_books, _id, client) => client.journalEntry.updateMany({ data: posted });
/**
 * A debit of 1 with no credit against it: a draft of 5 and 5 then stands at 6 against 5 and must
 * not be posted.
 */
const addLine: Work = ({ cash }, entryId, client) =>
  client.journalLine.create({ data: { entryId, accountId: cash, debit: 1 } });
/**
 * Deletes the stored lines and brings 7 and 7 in their place, so the result balances whatever
 * someone else added before, and two lines remain.
 */
const restateAndPost: Work = ({ line }, id, client) =>
  client.journalEntry.update({
    where: { id },
    data: { ...posted, lines: { deleteMany: {}, create: [line(7, 0), line(0, 7)] } },
  });

// In each row, meanwhile is finished by someone else before work begins in the transaction. The
// outcome is that of the transaction, and lines is what the first draft holds at the end: 3 where
// the other person's line stays and the posting is refused.
test.each<{ name: string; meanwhile: Work; work: Work; outcome: string; lines: number }>([
  {
    name: "posted as it stands, after another line",
    meanwhile: addLine,
    work: post,
    outcome: "JOURNAL_NOT_BALANCED",
    lines: 3,
  },
  {
    name: "posted among many, after another line",
    meanwhile: addLine,
    work: postAll,
    ...{ outcome: "JOURNAL_NOT_BALANCED", lines: 3 },
  },
  {
    name: "posted among many, after a new draft without lines",
    // The new draft has no lines and appears after the transaction's first read. Posting many is
    // allowed here, but the empty draft must not end up posted, which the count of posted entries
    // without lines checks below.
    meanwhile: ({ entry }, _id, client) => client.journalEntry.create({ data: entry([]) }),
    work: postAll,
    ...{ outcome: "allowed", lines: 2 },
  },
  {
    name: "restated and posted, after another line",
    meanwhile: addLine,
    work: restateAndPost,
    outcome: "allowed",
    lines: 2,
  },
  {
    name: "given another line, after it was posted",
    meanwhile: post,
    work: addLine,
    outcome: "POSTED_JOURNAL_IMMUTABLE",
    lines: 2,
  },
  {
    name: "deleted, after it was posted",
    meanwhile: post,
    // The filter asks for drafts, and in the transaction's earlier view the entry still is one.
    // The refusal shows that the guard goes by the present state.
    work: (_books, id, client) => client.journalEntry.deleteMany({ where: { id, status: "draft" } }),
    ...{ outcome: "POSTED_JOURNAL_IMMUTABLE", lines: 2 },
  },
])("a draft is $name by someone else, whom a transaction does not see", ({ meanwhile, work, outcome, lines }) =>
  withBooks(async (books) => {
    const { id } = await database.journalEntry.create({ data: books.entry([books.line(5, 0), books.line(0, 5)]) });
    // Bound before the transaction starts, so that it runs outside the transaction's async
    // context. Otherwise the client would take its journal write for one made beside the open
    // transaction and refuse it.
    const someoneElse = AsyncResource.bind(async () => meanwhile(books, id, database));
    const result = database.$transaction(async (transaction) => {
      // From its first query on, the transaction sees the books as they are now.
      await transaction.journalLine.count();
      // Awaited, so the other person's change is committed before the transaction does its own
      // work, which still looks at the books through its earlier view.
      await someoneElse();
      await work(books, id, transaction);
    });
    expect(await refusal(result)).toBe(outcome);
    // Counted outside the transaction, after its end: this is what was really stored, whether it
    // was committed or rolled back.
    expect(await database.journalLine.count({ where: { entryId: id } })).toBe(lines);
    expect(await database.journalEntry.count({ where: { ...posted, lines: { none: {} } } })).toBe(0);
    await assertStoredJournalBalanced(database);
  }),
);

// Does not foresee single outcomes, since they depend on who comes first. What is checked at the
// end are rules that must hold after any order of events.
test("whatever many people do to the same drafts at once, what is posted balances and stays", () =>
  withBooks(async (books) => {
    const { line, entry } = books;
    const drafts: number[] = [];
    for (let count = 0; count < 4; count += 1) {
      drafts.push((await database.journalEntry.create({ data: entry([line(5, 0), line(0, 5)]) })).id);
    }
    // Holds each posted entry as it was read right after its posting, to be compared with its
    // state when everybody is done.
    const postings = new Map<number, unknown>();
    const read = (id: number) => database.journalEntry.findUnique({ where: { id }, include: { lines: true } });
    // The first three change the lines of a draft: one adds a debit of 1, one deletes such debits,
    // and one sets the debits to 4, which no longer match a credit of 5. The fourth posts.
    const works: Work[] = [
      addLine,
      (_books, entryId, client) => client.journalLine.deleteMany({ where: { entryId, debit: 1 } }),
      (_books, entryId, client) =>
        client.journalLine.updateMany({ where: { entryId, debit: { gt: 0 } }, data: { debit: 4 } }),
      async (given, id, client) => {
        // An odd id is posted with the lines it has, an even one with new lines. If the posting is
        // refused, the error skips the next step and nothing is recorded.
        await (id % 2 ? post : restateAndPost)(given, id, client);
        postings.set(id, await read(id));
      },
    ];
    // Eight people start together and take twelve turns each, 96 in all. One person's turns follow
    // each other, while those of different people overlap.
    const people = Array.from({ length: 8 }, async (_, person) => {
      for (let turn = 0; turn < 12; turn += 1) {
        const id = drafts[(person + turn) % drafts.length] ?? 0;
        // A refusal is a proper outcome here, for instance when the draft is already posted. It is
        // dropped so that the person goes on with the next turn.
        await works[(person * 5 + turn * 3) % works.length]?.(books, id, database).catch(() => undefined);
      }
    });
    await Promise.all(people);
    await assertStoredJournalBalanced(database);
    // Without a single posting the loop below would compare nothing, and the test would pass
    // without having shown anything.
    expect(postings.size).toBeGreaterThan(0);
    // Whatever was tried after the posting, the entry and its lines must still equal what was read
    // then.
    for (const [id, asPosted] of postings) expect(await read(id)).toEqual(asPosted);
  }));
