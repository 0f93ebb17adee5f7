// The ledger of an account: its pages make up the whole, and end at the balance that the trial balance shows.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany } from "../../testing/company.js";
import { writeJournal } from "../../testing/journals.js";
import { getAccountRorovi } from "./accountRorovi.service.js";
import { getTrialBalance } from "./trialBalance.service.js";

/**
 * Posts journals, reads an account's ledger both as the plain list and as pages, and holds the one
 * against the other. readPages follows nextCursor until it is null, and the tests compare the
 * joined pages with the whole. They cover pages that split a single day, a line without an
 * exchange rate, and the refusal of cut lists' and cursors' wrong uses. The last test deletes its
 * journals near the end, so the order of its checks matters.
 */
type Rorovi = Awaited<ReturnType<typeof getAccountRorovi>>;
/**
 * The plain list has no pageSize, which is what tells the two answers apart.
 */
type Page = Extract<Rorovi, { pageSize: number }>;
const isPage = (answer: Rorovi): answer is Page => "pageSize" in answer;

async function readPages(request: Parameters<typeof getAccountRorovi>[0]): Promise<Page[]> {
  const pages: Page[] = [];
  // A cursor is passed on the first round too, so the service answers in pages even if the request
  // names no page size.
  for (let cursor: string | null = ""; cursor !== null; cursor = pages.at(-1)?.nextCursor ?? null) {
    const page = await getAccountRorovi({ ...request, cursor });
    if (isPage(page)) pages.push(page);
  }
  return pages;
}

test.each(["1000", "2000"])("pages of account %s join without a gap, whatever lies on one day", (code) =>
  inNewCompany({}, async (company) => {
    const { USD, AFN } = company.currencyIds;
    // Written out of order on purpose of sorting: three journals share 1 March, so small pages
    // must break within a day and go on by line id. The range ends at 19:30 UTC on 31 March: the
    // journal a millisecond earlier is inside, the one at that instant is outside. Five of the
    // seven journals fall in the range, each with two lines on the account, which makes the 10
    // rows.
    const days = [
      "2025-03-25",
      "2025-03-01",
      "2025-03-01",
      "2025-03-31T19:29:59.999Z",
      "2025-03-31T19:30:00Z",
      "2025-02-10",
      "2025-03-01",
    ];
    for (const [index, day] of days.entries()) {
      await writeJournal(company, day, [
        { code: "1000", debit: `${index + 1}.10`, currencyId: USD },
        { code: "1000", debit: "0.01", currencyId: AFN, fxRate: "0.5" },
        { code: "2000", credit: `${index + 1}.10` },
        { code: "2000", credit: "0.01", currencyId: AFN, fxRate: "0.5" },
      ]);
    }
    // A draft inside the range: if it were counted, there would be 11 rows.
    await writeJournal(
      company,
      "2025-03-01",
      [
        { code: "1000", debit: "9" },
        { code: "2000", credit: "9" },
      ],
      { status: "draft" },
    );
    const request = { accountId: await accountId(code), fromDate: "2025-03-01", toDate: "2025-03-31" };
    const whole = await getAccountRorovi(request);
    expect(whole.rowCount).toBe(10);
    // A size of 10 equals the number of rows, so the one page must not announce another.
    for (const pageSize of [1, 3, 10, 100]) {
      const pages = await readPages({ ...request, pageSize });
      expect(pages.flatMap(({ rows }) => rows)).toEqual(whole.rows);
      expect(pages.at(-1)).toMatchObject({ totalRows: 10, closingBalance: whole.closingBalance, complete: true });
      for (const [index, page] of pages.entries()) {
        const before = pages.slice(0, index).flatMap(({ rows }) => rows);
        // Each page opens at the running balance where the one before it stopped, and its offset
        // is the number of rows already read. With a size of 3 the second page has offset 3.
        expect([page.openingBalance, page.rowOffset]).toEqual([before.at(-1)?.runningBalance ?? 0, before.length]);
      }
    }
    // The ledger is positive on the account's usual side, while the trial balance shows debit less
    // credit, so the sign turns for account 2000.
    const { rowsInBase } = await getTrialBalance({ ...request, periodActivity: true });
    expect(rowsInBase.find((row) => row.code === code)?.balance).toBe(
      Number(whole.closingBalance) * (code === "1000" ? 1 : -1),
    );
  }),
);

test("a line without a rate blanks the balance from there on, and says why", () =>
  inNewCompany({}, async (company) => {
    const line = { currencyId: company.currencyIds.AFN };
    const pair = (amount: string, more = {}) => [
      { code: "1000", debit: amount, ...more },
      { code: "4000", credit: amount, ...more },
    ];
    // 10 at 0.3333333 is 3.333333, which the ledger shows as 3.33.
    await writeJournal(company, "2025-03-01", pair("10", { ...line, fxRate: "0.3333333" }));
    const { lines } = await writeJournal(company, "2025-03-02", pair("20", line));
    await writeJournal(company, "2025-03-03", pair("5"));
    const request = { accountId: await accountId("1000"), toDate: "2025-12-31" };
    const whole = await getAccountRorovi(request);
    // The line of 5 still has its own amount, but its balance stays null because an unknown amount
    // lies before it.
    expect(whole.rows.map(({ baseAmount, runningBalance }) => [baseAmount, runningBalance])).toEqual([
      [3.33, 3.33],
      [null, null],
      [5, null],
    ]);
    expect(whole).toMatchObject({
      complete: false,
      closingBalance: null,
      warnings: [{ code: "MISSING_HISTORICAL_FX_RATE", lineId: lines[0]?.id, currencyCode: "AFN" }],
    });
    const pages = await readPages({ ...request, pageSize: 2 });
    // The first page holds the line without a rate and warns of it by itself and for the range.
    // The second holds only the line of 5, yet opens at null, because the missing rate lies before
    // it, and repeats the range warning.
    expect(
      pages.map(({ openingBalance, warnings, rows }) => [
        openingBalance,
        warnings.map(({ code }) => code),
        rows.at(-1)?.runningBalance,
      ]),
    ).toEqual([
      [0, ["MISSING_HISTORICAL_FX_RATE", "MISSING_HISTORICAL_FX_RATE_IN_RANGE"], null],
      [null, ["MISSING_HISTORICAL_FX_RATE_IN_RANGE"], null],
    ]);
  }));

test("a list that is cut says so, and a cursor is good for its own list alone", () =>
  inNewCompany({}, async (company) => {
    for (const debit of ["1", "2", "3"]) {
      await writeJournal(company, "2025-03-01", [
        { code: "1000", debit },
        { code: "1010", credit: debit },
      ]);
    }
    const request = { accountId: await accountId("1000"), toDate: "2025-03-31" };
    expect(await getAccountRorovi({ ...request, limit: -5 })).toMatchObject({
      rowCount: 1,
      truncated: true,
      closingBalance: null,
      warnings: [{ code: "ACCOUNT_ROROVI_LIMIT_REACHED" }],
    });
    // Exactly as many lines as the limit is not a cut: 1 + 2 + 3 gives the closing balance of 6.
    expect(await getAccountRorovi({ ...request, limit: "3" })).toMatchObject({ truncated: false, closingBalance: 6 });

    const [first] = await readPages({ ...request, pageSize: 2 });
    const cursor = first?.nextCursor ?? "";
    // Turns a refusal into text such as "400 VALIDATION_FAILED"; "answered" means that nothing was
    // thrown. A cursor in more replaces the good one.
    const refusalOf = (more: object) =>
      getAccountRorovi({ ...request, cursor, ...more }).then(
        () => "answered",
        ({ status, code }) => `${status} ${code}`,
      );
    // Decoded, changed in its version alone and encoded again, so the cursor stays readable and is
    // refused only for not matching its scope.
    const withVersion = Buffer.from(Buffer.from(cursor, "base64url").toString().replace('"v":1', '"v":2')).toString(
      "base64url",
    );
    const invalid = [
      { toDate: "2025-04-30" },
      { accountId: await accountId("1010") },
      { cursor: `${cursor}+` },
      { cursor: "A".repeat(1025) },
      { cursor: withVersion },
      { cursor: { a: 1 } },
    ];
    for (const more of invalid) expect(await refusalOf(more)).toBe("400 ACCOUNT_ROROVI_CURSOR_INVALID");
    // The page size is checked before the cursor is read, so these give the validation code; 251
    // is one more than the largest page.
    for (const pageSize of [0, 251, 2.5, "x"]) expect(await refusalOf({ pageSize })).toBe("400 VALIDATION_FAILED");
    // Shows that the cursor is good before the journals go, so the next refusal can only come from
    // their removal.
    expect(await refusalOf({})).toBe("answered");
    await database.$executeRaw`DELETE FROM JournalEntry WHERE legalEntityId = ${company.legalEntityId}`;
    expect(await refusalOf({})).toBe("400 ACCOUNT_ROROVI_CURSOR_INVALID");
    // The account is checked before the cursor, so the cursor that is now refused does not hide
    // these answers.
    expect([await refusalOf({ accountId: "" }), await refusalOf({ accountId: 999_999_999 })]).toEqual([
      "400 VALIDATION_FAILED",
      "404 NOT_FOUND",
    ]);
  }));
