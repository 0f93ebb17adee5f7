// Amounts as a bookkeeper reads them on screen.
import { expect, test } from "vitest";
import { fxAmountModel, fxAmountTitle } from "./foreignAmount.js";
import { formatCurrency, formatCurrencyTotals, formatMoney, sumByCurrency } from "./moneyFormat.js";
import { readTypedAmount } from "./typedAmount.js";

// The sign follows the value before rounding, so -0.004 keeps its minus, while -0 is not below
// zero and gets the plus. `blankZero` hides what is under half of the last decimal: with two
// decimals the limit is 0.005, so 0.0049 vanishes and 0.005 shows as 0.01.
test.each([
  [1234.5, { currency: "USD", showCode: true }, "USD 1,234.50"],
  [1234.5, { currency: "JPY" }, "1,235"],
  [1234.5, { currency: "KWD" }, "1,234.500"],
  [-1234.5, { currency: "USD", showCode: true, negative: "parentheses" }, "USD (1,234.50)"],
  [-0.004, {}, "-0.00"],
  [-0, { signed: true }, "+0.00"],
  [0.0049, { blankZero: true }, ""],
  [0.005, { blankZero: true }, "0.01"],
  ["12.3", {}, "12.30"],
  [null, {}, "0.00"],
  [undefined, {}, "—"],
  ["twelve", {}, "—"],
] as const)("%j with %j is written %j", (value, options, text) => expect(formatMoney(value, options)).toBe(text));

test("totals keep currencies apart and lose no cent", () => {
  const rows = [
    { amount: 0.1, currencyCode: "usd" },
    { amount: 0.2, currencyCode: "USD" },
    { amount: 10.6, currencyCode: "EUR" },
  ];
  // "usd" and "USD" share one total, and 0.30000000000000004 is rounded to 0.3.
  expect(sumByCurrency(rows)).toEqual({ USD: 0.3, EUR: 10.6 });
  // 0.004 dollars does not exceed the limit of 0.005 and is left out; 10.6 euros are shown whole.
  expect(formatCurrencyTotals({ USD: 0.004, EUR: 10.6 })).toBe("€11");
  expect(formatCurrency(12.5, "usdt")).toBe("USDT 12.50");
});

test("an amount from abroad without a rate has no value in the books, not the value zero", () => {
  const title = (rate?: number) => fxAmountTitle(fxAmountModel(100, "EUR", rate, "USD"));
  expect([title(1.1), title(), fxAmountModel(100, "EUR").baseAmount]).toEqual([
    "EUR 100.00 × 1.1 = USD 110.00",
    "EUR 100.00",
    null,
  ]);
});

// A comma before three digits groups them, and before one digit it is the decimal point. Text that
// is no amount comes back unchanged.
test.each([
  ["1,250.50", "1250.50"],
  ["1250,5", "1250.5"],
  ["1,250", "1250"],
  ["1 250", "1250"],
  ["۱۲۵۰٫۵", "1250.5"],
  ["-3", "-3"],
  ["12x", "12x"],
])("typed %j means %j", (typed, amount) => expect(readTypedAmount(typed)).toBe(amount));
