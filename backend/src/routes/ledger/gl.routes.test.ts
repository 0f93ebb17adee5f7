// The general ledger as people and programs reach it: through the whole chain, with their rights, and with what they mistype.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { writeJournal } from "../../testing/journals.js";
import { type Ask, requestsIn } from "../../testing/requests.js";

/**
 * The person who asks holds all three rights, so a refusal in these tests comes from the input or
 * the state of the books. Tests about missing rights make a second person. The userId belongs to
 * the same person as ask, which lets a test check authorship.
 */
const inLedger = (work: (given: { company: TestCompany; ask: Ask; userId: number }) => Promise<void>) =>
  inNewCompany({}, async (company) => {
    const privileges = ["reports.view", "gl.manage", "settings.manage"];
    const { ask, person } = await requestsIn(company, { privileges });
    await work({ company, ask, userId: person.id });
  });

/**
 * The requests run at the same time, but Promise.all returns the answers in the order of the
 * paths, so each can be compared by position with the expected list. An answer without message or
 * error becomes the bare status.
 */
const outcomesOf = async (ask: Ask, paths: readonly string[]) =>
  Promise.all(
    paths.map((path) =>
      ask("get", path).then(({ status, body }) => `${status} ${body.message ?? body.error ?? ""}`.trim()),
    ),
  );

test("a journal goes from the form into the books, once, and under its author's name", () =>
  inLedger(async ({ company, ask, userId }) => {
    // The body names the company's actor as author, yet the check below expects the person who
    // sent the request. One amount is text and the other a number, and both must be read as 12.5.
    const body = {
      ...{
        postingDate: "2026-03-01",
        description: "Till",
        postNow: true,
        actorUserId: company.actorUserId,
      },
      lines: [
        { accountId: await accountId("1000"), debit: "12.50" },
        { accountId: await accountId("4000"), credit: 12.5 },
      ],
    };
    const send = () => ask("post", "/gl/journals", body, { "Idempotency-Key": "till-1" });
    // The second request starts only after the first was answered, as when a client repeats
    // itself. Both carry the key "till-1".
    const [first, second] = [await send(), await send()];
    expect(first.status).toBe(200);
    expect(second.body).toEqual(first.body);
    // Matching against an array also compares its length, so a second journal would fail here.
    expect(await database.journalEntry.findMany()).toMatchObject([
      { createdById: userId, legalEntityId: company.legalEntityId },
    ]);

    const balance = await ask("get", "/gl/trial-balance?fromDate=2026-03-01&toDate=2026-03-31");
    expect(balance.body.rowsInBase).toMatchObject([
      { code: "1000", debit: 12.5 },
      { code: "4000", credit: 12.5 },
    ]);
    const ledger = await ask("get", `/gl/accounts/${await accountId("1000")}/rorovi?toDate=2026-12-31&pageSize=10`);
    expect(ledger.body).toMatchObject({ totalRows: 1, closingBalance: 12.5, rows: [{ journalId: first.body.id }] });
  }));

test("every mistake in a journal is told at once, and none becomes a fault of the server", () =>
  inLedger(async ({ ask }) => {
    const send = (body: object) =>
      ask("post", "/gl/journals", body).then((answer) => [answer.status, answer.body.message]);
    // The body holds five mistakes, and all five come back in one message, joined by semicolons. A
    // line's mistake is named with its index.
    expect(await send({ description: 5, postingDate: "soon", lines: [{ debit: -1 }] })).toEqual([
      400,
      "postingDate must be a valid date; description must be text; lines must have at least 2 item(s); lines[0].accountId is required; lines[0].debit must be ≥ 0",
    ]);
    // An empty array is also an object in JavaScript. It is answered like a body that has no
    // lines.
    expect(await send([])).toEqual([400, "lines is required"]);
    const cash = await accountId("1000");
    // The spread comes last, so a field given in the argument replaces the default: { debit:
    // "1e400" } takes the place of debit 1. Without it the two lines balance at 1.
    const pair = (line: object) => ({
      lines: [
        { accountId: cash, debit: 1, ...line },
        { accountId: cash, credit: 1 },
      ],
    });
    // Several of these slip through a plain conversion: Number("1e3") is 1000, Number([]) is 0 and
    // Number("1e400") is Infinity. 2 ** 40 is a whole number but does not fit into 32 bits.
    const nonsense = [
      { memo: {} },
      { projectId: "1e3" },
      { currencyId: [] },
      { fxRate: {} },
      { accountId: 1e30 },
      { debit: "1e400" },
      { customerId: 2 ** 40 },
    ];
    // Any status below 500 will do, since the point is that the server does not break. The second
    // argument of expect names the offending line when the check fails.
    for (const line of nonsense) expect((await send(pair(line)))[0], JSON.stringify(line)).toBeLessThan(500);
    // The text "false" is truthy in JavaScript, so a plain truth test on postNow would post this
    // balanced journal. The count at the end would show it.
    for (const more of [
      { book: {} },
      { referenceId: "x" },
      { referenceType: [] },
      { autoReverseDate: {} },
      { postNow: "false" },
    ]) {
      expect((await send({ ...pair({}), ...more }))[0], JSON.stringify(more)).toBeLessThan(500);
    }
    expect(await database.journalEntry.count({ where: { status: "posted" } })).toBe(0);
  }));

test("nonsense in a query is refused with a sentence", () =>
  inLedger(async ({ ask }) => {
    const cash = await accountId("1000");
    // Paths and answers pair up by position, so a new path needs its answer at the same place. An
    // empty fromDate counts as not given, while an empty displayCurrencyId or journalId is
    // refused. A date must exist in the calendar and stand without a time, and a field given twice
    // is refused instead of one value being picked.
    expect(
      await outcomesOf(ask, [
        "/gl/trial-balance?fromDate=2024-02-30",
        "/gl/trial-balance?toDate=2024-02-01T10:00",
        "/gl/trial-balance?toDate=2024-02-01&toDate=2024-02-02",
        "/gl/trial-balance?fromDate=2024-02-02&toDate=2024-02-01",
        "/gl/trial-balance?displayCurrencyId=012",
        "/gl/trial-balance?displayCurrencyId=",
        "/gl/trial-balance?book=A&book=B",
        "/gl/trial-balance?fromDate=&basis=accrual",
        "/gl/accounts/x/rorovi",
        `/gl/accounts/${cash}/rorovi?pageSize=1000`,
        `/gl/accounts/${cash}/rorovi?cursor[]=1`,
        "/gl/journals?journalId=0",
        "/gl/journals?journalId=",
        "/gl/journals?register=1&search=a&search=b",
        "/gl/journals/pending-reversals?asOf=never",
      ]),
    ).toEqual([
      "400 fromDate must be a valid YYYY-MM-DD accounting date",
      "400 toDate must be a valid YYYY-MM-DD accounting date",
      "400 toDate must be a valid YYYY-MM-DD accounting date",
      "400 fromDate must be on or before toDate",
      "400 displayCurrencyId must be a positive integer",
      "400 displayCurrencyId must be a positive integer",
      "400 book can be given only once.",
      "200",
      "400 A valid id is required.",
      "400 Rorovi page size must be between 1 and 250.",
      "200",
      "400 Invalid journal id",
      "400 Invalid journal id",
      "400 Search must be a text.",
      "400 asOf must be a valid date",
    ]);
  }));

test("the register finds, filters and sorts, and ends where it ends", () =>
  inLedger(async ({ company, ask }) => {
    // The 9 appears twice so that sorting by amount has a tie to settle.
    const amounts = [10, 9, 100, 9];
    for (const [index, amount] of amounts.entries()) {
      const lines = [
        { code: "1000", debit: `${amount}` },
        { code: "4000", credit: `${amount}` },
      ];
      // Entries 0 and 2 fall in January, 1 and 3 in February. Only the first is a draft.
      await writeJournal(company, `2026-0${(index % 2) + 1}-15`, lines, { status: index === 0 ? "draft" : "posted" });
    }
    const entries = await database.journalEntry.findMany({ orderBy: { id: "asc" } });
    for (const [index, { id }] of entries.entries()) {
      // Posted entries never change, so their texts are set behind the ledger's back.
      const [number, description] = [`JE-${[8, 9, 10, 11][index]}`, ["Café 100%", "Rent", null, "café"][index] ?? null];
      await database.$executeRaw`UPDATE JournalEntry SET entryNumber = ${number}, description = ${description} WHERE id = ${id}`;
    }
    const register = async (query: string) => {
      const { body } = await ask("get", `/gl/journals?register=1&${query}`);
      return {
        numbers: body.rows.map((row: { entryNumber: string }) => row.entryNumber.slice(3)).join(" "),
        page: body.page,
        total: body.total,
      };
    };
    const numbers = async (query: string) => (await register(query)).numbers;
    // Four rows at three a page make two pages. Asking for page 9 gives the last one, which holds
    // the remaining row.
    expect(await register("pageSize=3&page=9")).toEqual({ numbers: "8", page: 2, total: 4 });
    expect(await numbers("sortKey=entryNumber&sortDir=asc")).toBe("8 9 10 11");
    // The amounts are 10 for JE-8, 9 for JE-9, 100 for JE-10 and 9 for JE-11. In the tie at 9 the
    // later entry comes first, even though the sort ascends. The same holds for equal dates in the
    // next check.
    expect(await numbers("sortKey=amount&sortDir=asc")).toBe("11 9 8 10");
    expect(await numbers("sortKey=postingDate&sortDir=asc")).toBe("10 8 11 9");
    // Every plain object inherits a toString, so looking the key up in one would find something
    // that is no column. The unknown key falls back to the newest first, and "ASC" in capitals
    // does not turn the order round.
    expect(await numbers("sortKey=toString&sortDir=ASC")).toBe("11 10 9 8");
    expect(await numbers("status=draft")).toBe("8");
    // "CAF" finds both spellings, so case does not count. "0%25" arrives as "0%" and is taken
    // literally: as a wildcard it would also find JE-10. The third search matches the posting
    // date, the last the entry number.
    expect([
      await numbers("search=CAF"),
      await numbers("search=0%25"),
      await numbers("search=2026-02"),
      await numbers("search=je-1"),
    ]).toEqual(["11 8", "8", "11 9", "11 10"]);
    // The id outranks the other filters: JE-8 is a draft and has no x in its texts, yet it is
    // found.
    expect(await numbers(`journalId=${entries[0]?.id}&status=posted&search=x`)).toBe("8");
    // An export ignores the page size and returns all four rows as one page. Without a direction
    // the numbers descend.
    expect(await register("export=1&pageSize=1&sortKey=entryNumber")).toEqual({
      numbers: "11 10 9 8",
      page: 1,
      total: 4,
    });
    expect(await register("search=nothing")).toEqual({ numbers: "", page: 1, total: 0 });

    // Without register or page the body is the bare array of journals, and each keeps its lines in
    // the order they were written, cash first.
    const all = (await ask("get", "/gl/journals")).body;
    expect(all.map(({ lines }: { lines: { account: { code: string } }[] }) => lines[0]?.account.code)).toEqual([
      "1000",
      "1000",
      "1000",
      "1000",
    ]);
    // Giving a page turns the bare array into an object with rows and totals. The first page takes
    // the three newest entries, so the oldest is left for the second.
    expect((await ask("get", "/gl/journals?page=2&pageSize=3")).body).toMatchObject({
      rows: [{ id: entries[0]?.id }],
      total: 4,
      totalPages: 2,
      hasPrev: true,
    });
    expect((await ask("get", "/gl/journals?register=1&export=1&search=nothing")).body.rows).toEqual([]);
  }));

test("whoever lacks the right is told which, and nobody reaches another company", () =>
  inLedger(async ({ company, ask }) => {
    const { ask: reader } = await requestsIn(company, { privileges: ["reports.view"] });
    // The last path only reads, but it needs "gl.manage" all the same, so a reader is refused
    // there too.
    for (const [method, path] of [
      ["post", "/gl/journals"],
      ["put", "/gl/journals/1/post"],
      ["put", "/gl/periods/2026-01/lock"],
      ["get", "/gl/journals/pending-reversals"],
    ] as const) {
      expect(await reader(method, path, method === "get" ? undefined : {})).toMatchObject({
        status: 403,
        body: { code: "AUTH_MISSING_PRIVILEGE" },
      });
    }
    // The account id is looked up inside the callback, while the other company is the current one.
    // Outside it, the code "1000" would lead to an account of the first company.
    const foreign = await inNewCompany({}, async (other) => {
      const { id } = await writeJournal(other, "2026-01-01", [
        { code: "1000", debit: "5" },
        { code: "4000", credit: "5" },
      ]);
      return { id, account: await accountId("1000"), legalEntityId: other.legalEntityId };
    });
    // A foreign account or journal is answered as if it did not exist, and the register just finds
    // no rows. Naming a foreign legal entity outright gives 403.
    expect((await ask("get", `/gl/accounts/${foreign.account}/rorovi`)).status).toBe(404);
    expect((await ask("put", `/gl/journals/${foreign.id}/post`)).status).toBe(404);
    expect((await ask("get", `/gl/journals?register=1&journalId=${foreign.id}`)).body.total).toBe(0);
    expect((await ask("get", `/gl/trial-balance?legalEntityId=${foreign.legalEntityId}`)).status).toBe(403);
  }));

test("a month is locked by what says so", () =>
  inLedger(async ({ company, ask }) => {
    await writeJournal(company, "2026-01-15", [
      { code: "1000", debit: "5" },
      { code: "4000", credit: "5" },
    ]);
    const body = {
      lines: [
        { accountId: await accountId("1000"), debit: 1 },
        { accountId: await accountId("4000"), credit: 1 },
      ],
      postNow: true,
      postingDate: "2026-01-20",
    };
    // The same body is accepted before the lock, so the 409 further down can only come from the
    // lock.
    expect((await ask("post", "/gl/journals", body)).status).toBe(200);
    const lock = async (isLocked: unknown) =>
      (await ask("put", "/gl/periods/2026-01/lock", { isLocked })).body.isLocked;
    // The array is evaluated from left to right, so the month is locked before the journal is
    // sent.
    expect([await lock("true"), (await ask("post", "/gl/journals", body)).status]).toEqual([true, 409]);
    // The lock accepts true as a word or as a boolean. "yes" is neither, and it leaves the month
    // open even though it was locked just before.
    expect([await lock("false"), await lock(true), await lock("yes")]).toEqual([false, true, false]);
    // Locking does not create a period: a month the company does not have gives 404.
    expect((await ask("put", "/gl/periods/1999-01/lock", { isLocked: true })).status).toBe(404);
  }));
