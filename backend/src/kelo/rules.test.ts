// The calculation rules by the figures that an accountant works out by hand.
import { expect, test } from "vitest";
import { allocate, round, sumExact } from "../../../lib/money.js";
import { normalize } from "./bank-import.js";
import { amountScore, confidence, dateScore, preparedTextScore, prepareText } from "./bank-matching.js";
import { calculate, line } from "./budget-variance.js";
import {
  invoiceFinalTotals,
  invoiceLineTotals,
  invoiceTotals,
  payroll,
  payrollCompatible,
  progressiveTaxCompatible,
  ruleAmountCompatible,
} from "./calculation-previews.js";
import { accumulate } from "./cash-forecast.js";
import { bankAmount, bankCsvRecord, csvRecords } from "./import-mappings.js";
import { batchAdd, batchRound, batchSum, exact, invoice } from "./money-policy.js";
import { answerLine } from "./native-worker.js";
import { groupByType } from "./report-preparation.js";
import * as schedule from "./schedule-rules.js";

/**
 * Gives the message of a failure in place of a result, so that a refusal can be compared like any
 * value. The rows of a `test.each` table are worked out while the table is built, where an
 * uncaught error would stop the whole file and not one test.
 */
const outcomeOf = (work: () => unknown) => {
  try {
    return work();
  } catch (error) {
    return Object(error).message;
  }
};

// 9999999999.99 is 999,999,999,999 cents: one more reaches `batchCentLimit` and is still added in
// plain numbers, two more go to the ledger's `round`. 1.005 is not in whole cents, so `batchSum`
// hands its entire list to `sumExact`, which gives 1.01 + 2 = 3.01.
test.each([
  ["whole cents stay as they are", batchRound(12.34, round), 12.34],
  ["others go through the ledger's rounding", [batchRound(0.1 + 0.2, round), batchRound(1.005, round)], [0.3, 1.01]],
  [
    "sums at the limit and beyond",
    [batchAdd(9999999999.99, 0.01, round), batchAdd(9999999999.99, 0.02, round)],
    [1e10, 10000000000.01],
  ],
  ["each amount is rounded before it is added", [batchSum([1.005, 2], sumExact), batchSum([], sumExact)], [3.01, 0]],
  ["documents round what the number holds", [invoice(1.005), invoice(2.675), round(1.005)], [1, 2.67, 1.01]],
  ["exact text", ["2.345", "-2.345", "-0.001"].map(exact), ["2.35", "-2.35", "-0.00"]],
])("cents: %s", (_name, result, expected) => {
  expect(result).toEqual(expected);
});

// One or two digits after the last separator make a fraction, so "1,5" is 1.5. In "12,345.678"
// three digits follow, and both separators are dropped as grouping. A lone "-" has no digits and
// becomes "-0", which is written as "0".
test.each([
  ["(1,234.56)", "-1234.56"],
  ["1.234,56", "1234.56"],
  ["1,234", "1234"],
  ["1,5", "1.5"],
  ["12,345.678", "12345678"],
  [".5", "0.5"],
  ["12.", "12"],
  ["-", "0"],
  ["5-", "-5"],
  ["USD 1 000.00", "1000"],
  ["-0.00", "0"],
])("a bank writes %s and means %s", (text, amount) => {
  expect(bankAmount(text)).toBe(amount);
});

// The days with a time show why `looseDate` must be asked first: `compactDate` would run
// "2024-1-12 10:30" together as 20241121030 and read 2024-11-21. "20240131" has no separators and
// is left to `compactDate`.
test.each([
  ["20240131", "2024-01-31"],
  ["2024-01-31T10:30", "2024-01-31"],
  ["31/01/2024", "2024-01-31"],
  ["2024/1/5", "2024-01-05"],
  ["5/1/2024 10:30", "2024-01-05"],
  ["15/3/2021 10:30", "2021-03-15"],
  ["2024-1-12 10:30", "2024-01-12"],
  ["Total", undefined],
])("the statement's day %s is %s", (text, date) => {
  // The amount cell holds a blank, which counts as empty, so the amount is credit minus debit: 100
  // - 25.5 = 74.5. Column -1 finds no cell and yields an empty description and a null reference.
  const columns = { date: 0, amount: 1, debit: 2, credit: 3, description: -1, reference: -1 };
  expect(bankCsvRecord([text, " ", "25.5", "100"], columns)).toEqual(
    date ? { date, amount: "74.5", description: "", reference: null } : null,
  );
});

test("a row of the bank's file reports its first fault", () => {
  const row = { date: "31/01/2024", description: " Rent ", amount: "12.50", reference: " ", currency: " usd " };
  expect(normalize(row, "USD")).toEqual({
    date: "2024-01-31",
    description: "Rent",
    amount: "12.5",
    reference: null,
    currency: "USD",
  });
  // The amount and the currency are both wrong here, and the amount's complaint must win.
  expect(outcomeOf(() => normalize({ ...row, amount: "1,000.00", currency: "EUR" }, "USD"))).toContain(
    "decimal string",
  );
  expect(outcomeOf(() => normalize({ ...row, date: "1/2/2024", currency: "EUR" }, "USD"))).toBe(
    "CSV currency does not match the bank account currency.",
  );
});

test("cells are named by the header, whatever it says", () => {
  // The second "a" replaces the value of the first but keeps its place. [" "] is a single blank
  // cell and is skipped, while ["", ""] has two cells and stays. ["4"] fills only the first "a";
  // the later one is absent, reads as "" and wins.
  const rows = [["a", " __proto__ ", "a"], ["1", "2", "3"], [" "], ["", ""], ["4"]];
  // Entries are compared because `__proto__: "2"` in an object literal would not create a field of
  // that name, as `Object.fromEntries` does.
  expect(csvRecords(rows).map((record) => Object.entries(record))).toEqual([
    [
      ["a", "3"],
      ["__proto__", "2"],
    ],
    [
      ["a", ""],
      ["__proto__", ""],
    ],
    [
      ["a", ""],
      ["__proto__", ""],
    ],
  ]);
});

test.each([
  ["100", "100.004", 1],
  ["100", "101", 0.85],
  ["100", "110", 0.0859],
  ["100", "111.2", 0],
  ["-50", "50", 0],
  ["0", "0", 1],
])("the amounts %s and %s match by %d", (a, b, score) => {
  // Four places means a difference below 0.00005. Both orders are tried, since neither amount may
  // count as the reference.
  expect(amountScore(a, b)).toBeCloseTo(score, 4);
  expect(amountScore(b, a)).toBeCloseTo(score, 4);
});

test("dates and words that match a little", () => {
  expect([0, 2, 5, 10, 10.5].map((days) => dateScore(days, 5))).toEqual([1, 0.6, 0.1, 0.1, 0]);
  expect(preparedTextScore(prepareText("ACME INV-1001"), prepareText("Acme no 12 INV-1001"))).toBe(1);
  expect([confidence(1, 1, 0), confidence(0.85, 0.6, 0.5)]).toEqual([0.85, 0.735]);
});

test("more income than planned is good news, more cost is not", () => {
  // Account 3 has no actual figure below and must count as 0; with a budget of 0 its percentage is
  // null. Account 4 has a negative budget: -600 against -500 is a variance of -100 and -20
  // percent, so the percentage takes the sign of the variance.
  const lines = [
    { accountId: 1, amount: "1000", type: "expense" },
    { accountId: 2, amount: 1000, type: "revenue" },
    { accountId: 3, amount: 0, type: "expense" },
    { accountId: 4, amount: -500, type: "expense" },
  ];
  const { rows, totals } = calculate(
    lines,
    new Map([
      [1, 1200],
      [2, -1200],
      [4, -600],
    ]),
    round,
  );
  expect(
    rows.map(({ actual, variance, variancePct, favorable }) => [actual, variance, variancePct, favorable]),
  ).toEqual([
    [1200, 200, 20, false],
    [1200, 200, 20, true],
    [0, 0, null, true],
    [-600, -100, -20, true],
  ]);
  // Revenue and expense are added alike: 1000 + 1000 + 0 - 500 = 1500 and 1200 + 1200 + 0 - 600 =
  // 1800.
  expect(totals).toEqual({ budget: 1500, actual: 1800, variance: 300 });
  expect(line("1000", "-1200", true)).toMatchObject({
    actual: "1200.00",
    variance: "200",
    variancePct: "20",
    favorable: true,
  });
});

test("an invoice adds up the same way in the preview and when it is posted", () => {
  const lines = [{ lineSubtotal: 0.1, taxAmount: 0.03 }, { lineSubtotal: 0.2 }];
  expect([invoiceLineTotals(lines).subtotal, invoiceLineTotals(lines, true).subtotal]).toEqual([0.1 + 0.2, 0.3]);
  expect(invoiceFinalTotals(0.1 + 0.2, 0.03, 0, 70).totalAmount).toBe(0.33);
  const exactLines = [{ lineSubtotal: "99.995", taxAmount: "1.5" }];
  // The base total follows from the rounded total: 100.00 + 1.50 - 0.5 = 101.00, times 70.5 is
  // 7120.50. From the unrounded 100.995 it would be 7120.15.
  expect(invoiceTotals(exactLines, "0.5", "70.5")).toEqual({
    subtotal: "100.00",
    taxTotal: "1.50",
    discountAmount: "0.5",
    totalAmount: "101.00",
    baseTotal: "7120.50",
  });
});

test("pre-tax deductions lower the tax, and the employer's share lowers nothing", () => {
  // The open band is listed first on purpose: the order of bands must not matter. The pension
  // takes 50, so 950 is taxable, and the tax is 10 percent of the 450 above 500. Insurance is 10
  // percent of the gross 1000 and leaves the net at 1000 - 95 = 905.
  const rules = [
    { name: "Pension", type: "percent", rate: 0.05, preTax: true },
    { name: "Income tax", type: "bands", bands: [{ rate: 0.1 }, { upTo: 500, rate: 0 }] },
    { name: "Insurance", type: "percent", rate: 0.1, employer: true },
  ];
  expect(payrollCompatible(1000, rules, round, sumExact)).toEqual({
    gross: 1000,
    taxable: 950,
    deductions: [
      { name: "Pension", type: "percent", amount: 50 },
      { name: "Income tax", type: "bands", amount: 45 },
    ],
    employerContributions: [{ name: "Insurance", type: "percent", amount: 100 }],
    totalDeductions: 95,
    totalEmployerCost: 100,
    net: 905,
  });
  const exactRules = [
    { name: "Pension", type: "percent", amount: "0", rate: "0.05", preTax: true, bands: [] },
    {
      name: "Income tax",
      type: "bands",
      amount: "0",
      rate: "0",
      bands: [
        { upTo: "500", rate: "0" },
        { upTo: null, rate: "0.1" },
      ],
    },
  ];
  expect(payroll("1000", exactRules)).toMatchObject({ taxable: "950.00", totalDeductions: "95.00", net: "905.00" });
  const bands = [{ upTo: 5000, rate: 0 }, { upTo: 12500, rate: 0.02 }, { upTo: 100000, rate: 0.1 }, { rate: 0.2 }];
  // Income exactly at the edge stays in the lower band: 5000 at nothing and 7500 at 2 percent make
  // 150.
  expect(progressiveTaxCompatible(12500, bands)).toBe(150);
  expect(ruleAmountCompatible({ name: "Levy", type: "percent", rate: 0.1, cap: 30 }, 1000, 1000, round)).toBe(30);
});

test("money falls into the week in which it is due", () => {
  const columns = [
    { inflow: 0, outflow: 0 },
    { inflow: 0, outflow: 0 },
  ];
  const beyond = { inflow: 0, outflow: 0 };
  // Week 9 has no column, but 0.004 rounds to zero and is skipped before its week is looked up, so
  // nothing is thrown. The -50 lowers the inflow to 50.1 and does not become an outflow.
  const rows = [
    { amount: 0.004, dueDate: 9 },
    { amount: "100.1", dueDate: 1 },
    { amount: -50, dueDate: 1 },
    { amount: 7, dueDate: -1 },
  ];
  accumulate(rows, columns, beyond, false, (week) => week, round);
  expect([columns[1]?.inflow, beyond.inflow, columns[0]?.inflow]).toEqual([50.1, 7, 0]);
});

test("a statement's lines are signed as people read them, and add up to the subtotal", () => {
  const rows = [
    { index: 0, type: "liability", balance: "-1500.456" },
    { index: 1, type: "asset", balance: "0.105" },
    { index: 2, type: "asset", balance: "0.205" },
    { index: 3, type: "asset", balance: "-0.004" },
    { index: 4, type: "equity", balance: "5" },
  ];
  // The subtotal adds the rounded lines, 0.11 + 0.21 = 0.32, though the balances themselves add up
  // to 0.31. Row 3 rounds to "-0.00" and is left out, and equity was not asked for. The
  // liability's credit balance turns positive.
  expect(groupByType(rows, ["asset", "liability", "expense"])).toEqual([
    {
      type: "asset",
      lines: [
        { index: 1, amount: "0.11" },
        { index: 2, amount: "0.21" },
      ],
      subtotal: "0.32",
    },
    { type: "liability", lines: [{ index: 0, amount: "1500.46" }], subtotal: "1500.46" },
    { type: "expense", lines: [], subtotal: "0.00" },
  ]);
});

// What rounding leaves over falls to the last period: 333.33 twice, then 333.34. Declining balance
// takes two fifths of what remains, 400, 240, 144 and 86.4, and ends with 129.6 - 100 = 29.6 to
// stop at the salvage value. The catch-up is 1500 * 4 / 12 - 400 = 100. In the lease, 294.1 bears
// 2.94 interest, and after the payment of 100 the liability is 197.04.
test.each([
  ["straight line", schedule.straightLine(1000, 3, round), [333.33, 333.33, 333.34]],
  ["straight line, a year", schedule.straightLine(100, 12, round).slice(-2), [8.33, 8.37]],
  ["declining to the salvage value", schedule.decliningBalance(1000, 100, 5, 2, round), [400, 240, 144, 86.4, 29.6]],
  ["declining to nothing", schedule.decliningBalance(1000, 0, 3, 2, round), [666.67, 222.22, 111.11]],
  ["units produced", schedule.production("100", ["1", "1", "1"], "3"), ["33.33", "33.34", "33.33"]],
  ["more units than planned", schedule.production("1000", ["100", "300", "700"], "1000"), ["100", "300", "600"]],
  ["the end of a short month", schedule.monthDate("2024-01-31", 1, false), "2024-02-29"],
  ["back over the year's end", schedule.monthDate("2024-01-15", -1, false), "2023-12-15"],
  [
    "before all calendars",
    outcomeOf(() => schedule.monthDate("0001-01-15", -1, false)),
    "Schedule exceeds calendar years 0001-9999",
  ],
  [
    "equal months",
    schedule.monthly(100, 3, "2024-01-31", allocate, round).map(({ date, amount }) => [date, amount]),
    [
      ["2024-01-31", 33.34],
      ["2024-02-29", 33.33],
      ["2024-03-31", 33.33],
    ],
  ],
  [
    "book values",
    schedule
      .depreciationRows(1000, [333.33, 333.33, 333.34], "2024-03-15", round)
      .map(({ date, bookValue }) => [date, bookValue]),
    [
      ["2024-03-01", 666.67],
      ["2024-04-01", 333.34],
      ["2024-05-01", 0],
    ],
  ],
  [
    "half done",
    [schedule.percentComplete(1000, 0.55, 300, round), schedule.percentComplete(1000, 1.2, 1100, round)],
    [250, 0],
  ],
  ["billed ahead in part", schedule.funding(500, 300, 100, round), { fromDeferred: 200, fromContractAsset: 300 }],
  [
    "a contract catches up",
    schedule.modification(1500, 400, 4, 12, "cumulative_catchup", round),
    { catchUp: 100, remainingAmount: 1000 },
  ],
  [
    "a contract looks ahead",
    schedule.modification(1500, 400, 4, 12, "prospective", round),
    { catchUp: 0, remainingAmount: 1100 },
  ],
  [
    "a finance lease",
    schedule
      .leaseAmounts([100, 100, 100], 0.01, 294.1, 294.1, true, round, sumExact)
      .map((row) => [row.interest, row.closingLiability, row.rouAmortization, row.rouCarrying]),
    [
      [2.94, 197.04, 98.03, 196.07],
      [1.97, 99.01, 98.03, 98.04],
      [0.99, 0, 98.04, 0],
    ],
  ],
  [
    "an operating lease costs the same each period",
    schedule
      .leaseAmounts([100, 100, 100], 0.01, 294.1, 294.1, false, round, sumExact)
      .map((row) => round(row.interest + row.rouAmortization)),
    [100, 100, 100],
  ],
  [
    "nothing to spread",
    [schedule.straightLine(100, 0, round), schedule.leaseAmounts([], 0.01, 0, 0, true, round, sumExact)],
    [[], []],
  ],
])("schedules: %s", (_name, result, expected) => {
  expect(result).toEqual(expected);
});

test.each([
  [
    { id: 7, task: "schedule-month", payload: { start: "2024-01-31", offset: 1, firstDay: true } },
    { id: 7, result: "2024-02-01" },
  ],
  [
    { id: 8, task: "bank-review", payload: {} },
    { id: 8, error: { code: "KELO_NATIVE_CALCULATION", status: 500, message: "Unsupported native calculation" } },
  ],
  [
    { id: 9, task: "bank-score", payload: { left: "x", right: "1" } },
    { id: 9, error: { code: "KELO_DECIMAL_INPUT" } },
  ],
])("the native program answers %j", (request, answer) => {
  // `toMatchObject` allows more fields than are listed, so the last case fixes only the id and the
  // code of the refusal, not its status or wording.
  expect(JSON.parse(answerLine(JSON.stringify(request)))).toMatchObject(answer);
});
