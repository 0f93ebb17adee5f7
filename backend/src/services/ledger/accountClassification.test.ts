// Accounts as companies name them, and the trial balances that a statement must refuse.
import { expect, test } from "vitest";
import { aggregateByAccount, classifyAccount, isOperatingLiability } from "./accountClassification.js";
import { functionalCurrencyRows, reportCurrencyRows } from "./reportCurrencyRows.js";

// Checks the keyword classification, the total for each account and the choice of trial balance
// rows on plain objects, without a database. The table holds names that match two lists: "Bank
// building fund" is cash because cash is tested before fixed assets, while "Bank Loan" is
// financing because cash keywords count for assets alone.
test.each([
  ["asset", "Petty Cash", "cash"],
  ["asset", "Bank building fund", "cash"],
  ["asset", "Office Equipment", "investing"],
  ["asset", "Accounts Receivable", "operating"],
  ["liability", "Bank Loan", "financing"],
  ["liability", "Customer deposits", "operating"],
  ["equity", "Cash paid in", "financing"],
  ["revenue", "Sales", "operating"],
])("the %s %s counts as %s", (type, name, expected) => {
  const row = { accountId: 1, code: "1", name, type };
  expect(classifyAccount(row)).toBe(expected);
  // A classify that answers null leaves the decision to the keywords.
  expect(classifyAccount(row, { classify: () => null })).toBe(expected);
  expect(isOperatingLiability({ ...row, type: "liability" }, { classify: () => "cash" })).toBe(false);
});

test("the currencies of an account add up to one amount, positive on its usual side", () => {
  const sales = { accountId: 4, code: "4000", name: "Sales", type: "revenue" };
  const rows = [
    { ...sales, debit: 0, credit: 0.1 },
    { ...sales, balance: -0.2 },
  ];
  // The first row gives 0.1 and the second 0.2. Plain addition would give 0.30000000000000004 and
  // fail here, so the sum must be exact.
  expect(aggregateByAccount(rows)).toEqual([{ ...sales, amount: 0.3 }]);
});

test("a trial balance with lines that could not be converted gives no rows", () => {
  const complete = { rows: [1], rowsInDefault: [2], rowsInBase: [3] };
  expect([reportCurrencyRows(complete), functionalCurrencyRows(complete)]).toEqual([[2], [3]]);
  const partial = { ...complete, totalsInDefault: { skippedLineCount: 3 } };
  // Lines skipped in the default currency do not matter while base rows exist.
  expect(functionalCurrencyRows(partial)).toEqual([3]);
  for (const rows of [reportCurrencyRows, functionalCurrencyRows]) {
    expect(() => rows({ ...partial, rowsInBase: undefined })).toThrow(/^3 journal line/);
  }
});
