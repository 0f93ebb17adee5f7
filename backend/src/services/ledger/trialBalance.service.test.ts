// The trial balance against every single line: whatever is kept or summed on the way, the cents must be the same.
import { expect, test } from "vitest";
import { Decimal } from "../../../../lib/decimalArithmetic.js";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { setAfghaniRate, type TestLine, writeJournal } from "../../testing/journals.js";
import { getTrialBalance, type TrialBalance, type TrialBalanceRequest } from "./trialBalance.service.js";

/**
 * Reduces an answer to balances by account code, debit minus credit, so that revenue is negative.
 * Accounts without a row are missing here, not 0.
 */
const inBase = ({ rowsInBase }: TrialBalance) =>
  Object.fromEntries(rowsInBase.map(({ code, balance }) => [code, balance]));
/**
 * A balanced entry: cash in debit, revenue in credit, with the same extra fields on both lines.
 */
const pair = (amount: string, more: Partial<TestLine> = {}): TestLine[] => [
  { code: "1000", debit: amount, ...more },
  { code: "4000", credit: amount, ...more },
];

// Every answer is compared with a plain sum over the stored lines, which knows no months or
// shortcuts.
test("whole months, parts of months and single days add up to the lines, in every mode", () =>
  inNewCompany({}, async (company) => {
    const { USD, AFN } = company.currencyIds;
    // Kabul's days begin at 19:30 UTC of the day before.
    const instants = [
      "2025-03-20T19:29:59.999Z",
      "2025-03-20T19:30:00Z",
      "2025-03-31T20:00:00Z",
      "2025-04-01",
      "2025-04-16T12:00:00Z",
      "2025-04-30T19:30:00Z",
      "2025-05-02",
      "2026-01-31T19:30:00Z",
    ];
    // The amounts run 1.01, 10.01, 100.01 and so on, a power of ten for each instant. An entry
    // that is left out or counted twice therefore shows in its own digit of the sum.
    for (const [index, instant] of instants.entries()) {
      await writeJournal(company, instant, [
        ...pair(`${10 ** index}.01`, { currencyId: USD }),
        // Each is worth half a cent, and counts as a whole one.
        { code: "1010", debit: "0.01", currencyId: AFN, fxRate: "0.5" },
        { code: "1010", debit: "0.01", currencyId: AFN, fxRate: "0.5" },
        { code: "2000", credit: "0.02", currencyId: AFN, fxRate: "1" },
      ]);
    }
    const lines = await database.journalLine.findMany({
      where: { entry: { legalEntityId: company.legalEntityId } },
      include: { entry: true, account: true },
    });
    // The start holds back earlier lines of revenue accounts only, unless it bounds all: the other
    // accounts used here carry their balance from the beginning. The end is exclusive in both
    // modes.
    const expected = (start: string | null, end: string, startBoundsAll: boolean) => {
      const sums = new Map<string, Decimal>();
      for (const { account, entry, debit, credit, fxRate } of lines) {
        const bounded = startBoundsAll || account.type === "revenue";
        const before = start !== null && bounded && entry.postingDate < new Date(start);
        if (before || entry.postingDate >= new Date(end)) continue;
        // Rounded line by line before adding: twice 0.01 at 0.5 makes 0.01 + 0.01 = 0.02, where
        // rounding the sum would give 0.01. A line without a rate counts at 1.
        const worth = new Decimal(debit.minus(credit).toString()).times(String(fxRate ?? 1)).toDecimalPlaces(2);
        sums.set(account.code, (sums.get(account.code) ?? new Decimal(0)).plus(worth));
      }
      return Object.fromEntries([...sums].map(([code, sum]) => [code, sum.toNumber()]));
    };
    const days = ["2025-03-20", "2025-03-21", "2025-04-01", "2025-04-16", "2025-04-30", "2026-01-31"];
    // Kabul is four and a half hours ahead of UTC, so 21 March begins at 19:30 UTC on the 20th.
    // The first instant above, a millisecond earlier, still belongs to 20 March.
    const startOf = (day: string) => new Date(Date.parse(day) - 4.5 * 3_600_000).toISOString();
    // Adding 24 hours is enough here because Kabul does not change its clocks.
    const endOf = (day: string) => new Date(Date.parse(startOf(day)) + 86_400_000).toISOString();
    // Every last day with no start and with each start up to it, in both modes: 27 ranges and 54
    // requests. Dates written year first can be compared as text.
    const cases = days.flatMap((toDate) =>
      [null, ...days.filter((day) => day <= toDate)].flatMap((fromDate) =>
        [false, true].map((periodActivity) => ({ fromDate, toDate, periodActivity })),
      ),
    );
    // The request is kept beside its balances, so a mismatch names the range and mode it came
    // from.
    const found = await Promise.all(
      cases.map(async (request) => ({ ...request, ...inBase(await getTrialBalance(request)) })),
    );
    expect(found).toEqual(
      cases.map((request) => {
        const { fromDate, toDate, periodActivity } = request;
        // Without a first day the start stays null, and nothing is held back.
        return { ...request, ...expected(fromDate && startOf(fromDate), endOf(toDate), periodActivity) };
      }),
    );
  }));

// In April, 10 April in New York lasts until 04:00 UTC on the 11th. The rate of the 11th must
// still not count: 50 at 0.02 is 1, while 9 would give 450.
test("the rate of a day counts on that day, also where it begins later than in Greenwich", () =>
  inNewCompany({}, async (company) => {
    const policySettings = { sections: { regional: { timezone: "America/New_York" } } };
    await database.legalEntity.update({ where: { id: company.legalEntityId }, data: { policySettings } });
    await setAfghaniRate(company, "2025-04-10", "0.02");
    await setAfghaniRate(company, "2025-04-11", "9");
    await writeJournal(company, "2025-04-10T12:00:00Z", pair("50", { currencyId: company.currencyIds.AFN }));
    expect((await getTrialBalance({ toDate: "2025-04-10" })).totalsInBase).toMatchObject({ debit: 1, credit: 1 });
  }));

test("lines without a currency are read in that of their document, their account, or sales", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId, currencyIds } = company;
    // The lines of the next two entries name no currency, so AFN can reach them only through this
    // bill.
    const bill = await database.aPBill.create({
      data: {
        legalEntityId,
        billNumber: "B-1",
        issueDate: new Date("2025-04-01"),
        currencyId: currencyIds.AFN,
        subtotal: 700,
        totalAmount: 700,
      },
    });
    const reference = { referenceId: bill.id };
    await writeJournal(
      company,
      "2025-04-01",
      [
        { code: "6100", debit: "700" },
        { code: "2000", credit: "700" },
      ],
      { ...reference, referenceType: "apBill" },
    );
    // The reversal refers to the bill under another type and must find the same currency.
    // Otherwise its 700 would not cancel the first entry.
    await writeJournal(
      company,
      "2025-04-02",
      [
        { code: "2000", debit: "700" },
        { code: "6100", credit: "700" },
      ],
      { ...reference, referenceType: "apBillReversal" },
    );
    // No document stands behind this entry. The expected rows show its first line in AFN and its
    // second in USD, although both say 100.
    await writeJournal(company, "2025-04-03", [
      { code: "1002", debit: "100" },
      { code: "3000", credit: "100" },
    ]);
    // The lines carry no rate of their own, so this one values them: 700 AFN is 9.80 and 100 AFN
    // is 1.40.
    await setAfghaniRate(company, "2025-04-01", "0.014");

    const { rows, rowsInBase, totalsInBase } = await getTrialBalance({ toDate: "2025-12-31" });
    expect(rows.map(({ code, currencyCode, debit, credit }) => [code, currencyCode, debit, credit])).toEqual([
      ["1002", "AFN", 100, 0],
      ["2000", "AFN", 700, 700],
      ["3000", "USD", 0, 100],
      ["6100", "AFN", 700, 700],
    ]);
    expect(rowsInBase.map(({ code, balance }) => [code, balance])).toEqual([
      ["1002", 1.4],
      ["2000", 0],
      ["3000", -100],
      ["6100", 0],
    ]);
    // Debits are 9.80 + 9.80 + 1.40 = 21 and credits 9.80 + 9.80 + 100 = 119.60. They differ
    // because the last entry sets 100 AFN against 100 USD.
    expect(totalsInBase).toEqual({ currencyCode: "USD", debit: 21, credit: 119.6, skippedLineCount: 0 });
  }));

test("without a rate nothing is guessed: the lines are counted, and stay in their own currency", () =>
  inNewCompany({}, async (company) => {
    const { AFN, USD } = company.currencyIds;
    await writeJournal(company, "2025-04-01", pair("50", { currencyId: AFN }));
    await writeJournal(company, "2025-04-01", pair("7", { currencyId: USD }));
    const find = (more: TrialBalanceRequest = {}) => getTrialBalance({ toDate: "2025-04-30", ...more });
    // Both AFN lines are counted as skipped, and the base total holds the 7 USD alone. Only the
    // totals by currency still show the 50.
    expect(await find()).toMatchObject({
      totalsByCurrency: { AFN: { debit: 50, credit: 50 }, USD: { debit: 7, credit: 7 } },
      totalsInBase: { debit: 7, skippedLineCount: 2 },
      totalsInDefault: { debit: 7, skippedLineCount: 2 },
    });

    await setAfghaniRate(company, "2025-04-10", "0.02");
    // The latest row decides, even when it is unusable, and a later day's does not count yet.
    await setAfghaniRate(company, "2025-05-01", "9");
    // The AFN entry is now worth 50 × 0.02 = 1, which makes 8 with the 7 in USD.
    expect((await find()).totalsInBase).toMatchObject({ debit: 8, skippedLineCount: 0 });
    // The same 8 USD shown in AFN is 8 / 0.02 = 400.
    expect((await find({ displayCurrencyId: AFN })).totalsInDefault).toMatchObject({
      currencyCode: "AFN",
      debit: 400,
      skippedLineCount: 0,
    });
    // This zero is the latest rate up to 30 April and hides the usable one of the 10th. The AFN
    // lines are skipped in the base currency again; for a display in AFN no line can be converted,
    // so all 4 are skipped and no rows remain.
    await setAfghaniRate(company, "2025-04-20", "0");
    const shownInAfn = await find({ displayCurrencyId: AFN });
    expect([
      shownInAfn.totalsInBase,
      shownInAfn.rowsInDefault,
      shownInAfn.totalsInDefault.skippedLineCount,
    ]).toMatchObject([{ debit: 7, skippedLineCount: 2 }, [], 4]);
  }));

test("the closing entry of a closed year is left out where it is asked, and nothing else", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId } = company;
    // The year starts out open, since it is not marked as closed until further down.
    const year = await database.fiscalYear.create({
      data: {
        legalEntityId,
        name: "FY",
        startDate: new Date("2024-03-21"),
        endDate: new Date("2025-03-20T23:59:59.999Z"),
      },
    });
    const USD = { currencyId: company.currencyIds.USD };
    await writeJournal(company, "2025-03-01", pair("100", USD));
    const closing = [
      { code: "4000", debit: "100", ...USD },
      { code: "3100", credit: "100", ...USD },
    ];
    // Moves the revenue of 100 to account 3100, and refers to its fiscal year.
    await writeJournal(company, "2025-03-20", closing, { referenceType: "yearEndClosing", referenceId: year.id });
    // Has the type of a closing but names no year, so it must stay in every answer. It is the 1 in
    // 101.
    await writeJournal(company, "2025-03-20", pair("1", USD), { referenceType: "yearEndClosing" });
    const balances = async (more: TrialBalanceRequest) =>
      inBase(await getTrialBalance({ fromDate: "2025-01-01", toDate: "2025-12-31", ...more }));
    const excludeYearEndClosing = true;
    // The year is still open, so its closing entry stays although the exclusion is asked for:
    // revenue is -100 + 100 - 1 = -1.
    expect(await balances({ excludeYearEndClosing })).toEqual({ 1000: 101, 3100: -100, 4000: -1 });
    // Naming the year leaves its closing entry out even while the year is open; account 3100
    // vanishes and revenue is back at -101.
    expect(await balances({ excludeYearEndClosing, yearEndClosingFiscalYearId: year.id })).toEqual({
      1000: 101,
      4000: -101,
    });
    // Once the year is closed the exclusion works without naming it. Without the flag the closing
    // entry still counts, as the last check shows.
    await database.fiscalYear.update({ where: { id: year.id }, data: { isClosed: true } });
    expect(await balances({ excludeYearEndClosing })).toEqual({ 1000: 101, 4000: -101 });
    expect(await balances({})).toEqual({ 1000: 101, 3100: -100, 4000: -1 });
  }));

test("a segment has a trial balance of its own, and nonsense is refused", () =>
  inNewCompany({}, async (company) => {
    const {
      legalEntityId,
      currencyIds: { USD, AFN },
    } = company;
    const project = await database.project.create({ data: { legalEntityId, code: "P", name: "Bridge" } });
    // Half a cent on each of two days, and each line is rounded by itself, so the project has 0.02
    // and not 0.01. The 5 USD further down belongs to no project and must not appear.
    await writeJournal(company, "2025-04-01", pair("0.01", { currencyId: AFN, fxRate: "0.5", projectId: project.id }));
    await writeJournal(company, "2025-04-02", pair("0.01", { currencyId: AFN, fxRate: "0.5", projectId: project.id }));
    await writeJournal(company, "2025-04-01", pair("5", { currencyId: USD }));
    const dimension = { type: "project", id: String(project.id) };
    // One segment given alone, or twice in a list, must give the same answer: a repetition is not
    // a conflict and does not count double.
    for (const request of [{ dimension }, { dimensions: [dimension, dimension] }]) {
      expect(inBase(await getTrialBalance({ toDate: "2025-12-31", ...request }))).toEqual({ 1000: 0.02, 4000: -0.02 });
    }
    // Turns both outcomes into text, so that one refusal does not end Promise.all before the other
    // requests are compared.
    const refusalOf = (request: TrialBalanceRequest) =>
      getTrialBalance(request).then(
        () => "answered",
        ({ status, message }) => `${status} ${message}`,
      );
    // Requests and expected texts match by position. The one that is answered shows that the basis
    // is read without regard to spaces and capitals, and that a region without any lines is no
    // error. 30 February is refused, not moved on to March.
    expect(
      await Promise.all(
        [
          { dimensions: [dimension, { type: "project", id: 999 }] },
          { dimensions: [{ type: "department", id: 0 }] },
          { dimensions: [null, null, null, null] },
          { dimensions: "project" },
          { displayCurrencyId: 999_999 },
          { basis: " Cash" },
          { basis: " ACCRUAL ", dimension: { type: "region", id: 1 } },
          { book: "NONE" },
          { fromDate: "2025-02-30" },
        ].map(refusalOf),
      ),
    ).toEqual([
      "422 Conflicting report dimensions",
      "422 Invalid report dimension",
      "422 Invalid report dimensions",
      "422 Invalid report dimensions",
      "404 Display currency not found for this company",
      expect.stringContaining("422 Cash-basis"),
      "answered",
      "404 Accounting book not found",
      expect.stringContaining("400"),
    ]);
  }));
