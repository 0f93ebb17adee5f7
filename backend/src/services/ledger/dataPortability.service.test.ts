// A chart of accounts on its way out and in again: nothing changes on the way, and nothing of a bad file is taken.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { writeJournal } from "../../testing/journals.js";
import { testPassword } from "../../testing/people.js";
import { requestsIn } from "../../testing/requests.js";
import { createAccount } from "./chartOfAccounts.service.js";
import { exportChartOfAccounts, importChartOfAccounts } from "./dataPortability.service.js";

/**
 * Takes charts through export and import against the database, each test in a new company of its
 * own. The first checks that a file comes back unchanged, the next two follow parents and refusals
 * through small CSV files, and the last sends a large chart through the import and then over HTTP.
 * The helpers here build the CSV text and read back each account's parent by code.
 */
const header = "code,name,type,isPosting,isActive,parentCode";
/**
 * Every argument is one line below the header, so the third argument is row 3 in the messages and
 * in parentsNotSet.
 */
const importRows = (...rows: string[]) => importChartOfAccounts({ text: [header, ...rows].join("\n") });
/**
 * Shows parents by code, because ids differ from one run to the next.
 */
const parents = async ({ legalEntityId }: TestCompany) => {
  const accounts = await database.account.findMany({ where: { legalEntityId }, include: { parent: true } });
  return Object.fromEntries(accounts.map(({ code, parent }) => [code, parent?.code ?? null]));
};

test.each(["csv", "json"] as const)(
  "exported as %s and imported again, a chart is the same, here and elsewhere",
  (format) =>
    inNewCompany({}, async () => {
      // In JSON nothing marks text that begins like a formula, so it is refused there.
      const marked = format === "csv" ? ['=SUM(A1), "all"', "+100", "@home"] : [];
      // The names with apostrophes of their own test the removal of marks: "'quoted" and "''twice"
      // must keep every one. The comma, the quote mark and the line break test the quoting of
      // cells.
      const names = [...marked, "-5", "'quoted", "''twice", "نقد، کابل", "line\nbreak", "a'b"];
      // For CSV the codes begin with a plus sign too, so marking is tested in more than one
      // column. The second account is inactive, which shows that the flag survives.
      for (const [index, name] of names.entries())
        await createAccount({
          code: `${marked.length ? "+" : ""}9${index}`,
          name,
          type: "asset",
          isActive: index !== 1,
        });
      await createAccount({
        code: "1001.1",
        name: "Till",
        type: "asset",
        parentId: await accountId("1001"),
        isPosting: false,
      });
      // New expenses without a parent are put below the operating expenses, so here they all are.
      const parentId = await accountId("6100");
      await database.account.updateMany({ where: { code: { in: ["6200", "6300"] } }, data: { parentId } });
      const file = await exportChartOfAccounts({ format });
      const before = await database.account.findMany();
      const total = before.length;
      // Every row with a known code counts as updated, even where nothing in it differs.
      expect(await importChartOfAccounts({ text: file, format })).toEqual({
        created: 0,
        updated: total,
        total,
        parentsNotSet: [],
      });
      // Whole rows are compared, updatedAt included, so an import that wrote unchanged accounts
      // again would fail here.
      expect(await database.account.findMany()).toEqual(before);
      await inNewCompany({}, async ({ legalEntityId }) => {
        // An emptied chart makes every row of the file a new account, whose parent must be found
        // by code alone.
        await database.account.deleteMany({ where: { legalEntityId } });
        // The CSV goes in with a byte order mark before it. For JSON, which begins with a bracket,
        // the replacement takes the mark off again.
        expect(await importChartOfAccounts({ text: `\uFEFF${file}`.replace(/^\uFEFF\[/, "["), format })).toMatchObject({
          created: total,
          updated: 0,
        });
        expect(await importChartOfAccounts({ text: file, format })).toMatchObject({ created: 0, updated: total });
        expect(await exportChartOfAccounts({ format })).toBe(file);
      });
    }),
);

test("parents are found wherever they stand, and one that cannot be is named", () =>
  inNewCompany({}, async (company) => {
    // 6999 names a parent that stands one row below it. 6998 names none and, as a new expense,
    // goes below 6100. The parent of 1999 does not exist, and that of 1998 has another
    // classification. 6100 asks for 6998, which by then is its own child, so it stays without a
    // parent. The row of commas is skipped.
    const { parentsNotSet } = await importRows(
      "6999,Child,expense,no,maybe,6998",
      "6998,Parent,expense,,,",
      "1999,Lost,asset,,,none",
      "1998,Wrong,asset,,,2000",
      "6100,Operating Expenses,expense,,,6998",
      ",,,,,",
    );
    expect(await parents(company)).toMatchObject({ 6999: "6998", 6998: "6100", 1999: null, 1998: null, 6100: null });
    expect(parentsNotSet).toEqual([
      { row: 3, code: "1999", parentCode: "none", reason: "There is no account with this code." },
      {
        row: 4,
        code: "1998",
        parentCode: "2000",
        reason: "Parent account must use the same classification as its child",
      },
      { row: 5, code: "6100", parentCode: "6998", reason: "The selected parent is a descendant of this account" },
    ]);
    // "no" is one of the words for false; "maybe" is not, so it reads as true.
    expect(await database.account.findFirst({ where: { code: "6999" } })).toMatchObject({
      isPosting: false,
      isActive: true,
    });
  }));

test("of a file with one bad row nothing is taken", () =>
  inNewCompany({}, async (company) => {
    // Account 1000 now has posted activity, which is what makes the change of Cash to equity in
    // the first refusal forbidden.
    await writeJournal(company, "2026-01-01", [
      { code: "1000", debit: "1" },
      { code: "4000", credit: "1" },
    ]);
    const before = await database.account.findMany();
    // Stands before most of the bad rows. If rows were written one by one, this account would
    // remain and the comparison at the end would fail.
    const good = "1999,Good,asset,,,";
    // Each file comes with part of its expected message. The last repeats one row 10,001 times and
    // is refused for its length, not for the duplicates, because rows are counted before their
    // codes are looked at. The UTF-16 file read as Latin-1 has a zero byte between its letters, so
    // no column is recognised.
    const refusals: [Parameters<typeof importChartOfAccounts>[0], string][] = [
      [
        { text: [header, good, "1000,Cash,equity,,,"].join("\n") },
        "Account classification cannot change after journal activity has been posted",
      ],
      [{ text: [header, good, "2,,asset,,,"].join("\n") }, "Row 2: missing account name for code 2"],
      [{ text: [header, good, ",B,asset,,,"].join("\n") }, "Row 2: missing account code"],
      [{ text: [header, good, "2,B,Asset,,,"].join("\n") }, 'Row 2: invalid account type "Asset" for code 2'],
      [{ text: [header, good, good].join("\n") }, "Row 2: duplicate account code 1999 in the import"],
      [
        { text: [header, good, '2,"=HYPERLINK(""x"")",asset,,,'].join("\n") },
        "Row 2, column 2 contains a spreadsheet formula.",
      ],
      [
        { text: [header, good, `2,${"x".repeat(192)},asset,,,`].join("\n") },
        "Row 2: code and name may have at most 191 characters",
      ],
      [
        { text: "Code;Name\n1;Cash" },
        'The file has no column "code". It must name its columns: code, name, type, isPosting, isActive, parentCode.',
      ],
      [{ text: Buffer.from(`${header}\n${good}`, "utf16le").toString("latin1") }, "The file has no column"],
      [{ text: '{"code":1}', format: "json" }, "JSON import must be an array of rows"],
      [{ text: "[", format: "json" }, "The file is no valid JSON."],
      [{ text: `${header}\n${"9,x,asset,,,\n".repeat(10_001)}` }, "Import has 10001 rows; maximum is 10000."],
    ];
    for (const [file, message] of refusals) {
      await expect(importChartOfAccounts(file)).rejects.toMatchObject({ message: expect.stringContaining(message) });
    }
    // A header without rows is an empty import, not an error.
    expect(await importChartOfAccounts({ text: header })).toMatchObject({ total: 0 });
    expect(await database.account.findMany()).toEqual(before);
  }));

test("ten thousand accounts are taken in at once, and go out again as a download", () =>
  inNewCompany({}, async (company) => {
    // Each account hangs below the one at half its index: 95 has the parent 92, and the last,
    // 98999, stands fourteen levels below 90. With 9,000 rows the file stays within the import's
    // limit, yet is long enough for the export to use its worker path.
    const rows = Array.from(
      { length: 9_000 },
      (_, index) => `9${index},A${index},asset,,,${index === 0 ? "" : `9${Math.floor(index / 2)}`}`,
    );

    expect(await importRows(...rows)).toMatchObject({ created: 9_000, parentsNotSet: [] });
    const { ask } = await requestsIn(company, { privileges: ["system.configure"] });
    const targetPath = "/admin/export/chart-of-accounts";
    // The download needs a token, which is asked for with the password and the path and then sent
    // as a header.
    const proof = { reauthPassword: testPassword, targetPath };
    const { token } = (await ask("post", "/auth/exports/authorize", proof)).body;
    const download = await ask("get", targetPath, undefined, { "X-Kelo-Export-Token": token });
    expect(download.headers["content-disposition"]).toBe('attachment; filename="chart-of-accounts.csv"');
    // One line for each account and one for the header, so the file has no line break at its end.
    expect(download.text.split("\n")).toHaveLength((await database.account.count()) + 1);
    const send = (body: object) => ask("post", "/admin/import/chart-of-accounts", body).then(({ status }) => status);
    expect(await send({ text: `${header}\n1999,A,asset,,,` })).toBe(200);
    // A text that is no string and a JSON row that is no object are bad requests. The last text
    // has 1,048,576 characters and is refused as too large.
    expect([
      await send({ text: ["a"] }),
      await send({ text: "[5]", format: "json" }),
      await send({ text: "x".repeat(2 ** 20) }),
    ]).toEqual([400, 400, 413]);
  }));
