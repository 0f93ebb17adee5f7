// What the small tools work out.
import { expect, test } from "vitest";
import { convertCurrency } from "./convertCurrency.js";
import { evaluateSum } from "./evaluateSum.js";

// Runs evaluateSum and convertCurrency through tables of cases, each row a test of its own. The
// sums cover precedence, percentages, signs and input that must give null.
test.each([
  ["2+3*4", 14],
  ["0.1+0.2", 0.3],
  ["200+10%", 220],
  ["200-10%", 180],
  ["200*10%", 20],
  ["-5*-2", 10],
  ["100/8/2", 6.25],
  ["1/0", null],
  ["5+", null],
  ["*5", null],
  ["2 3", 23],
  ["1.2.3", null],
  ["alert(1)", null],
  ["", null],
])("%s comes to %s", (typed, result) => expect(evaluateSum(typed)).toBe(result));

// The rows take each way in turn: no rate needed, the inverse (140 / 70), through USD (10 * 1.25 *
// 70), and none, as no rate touches EUR.
test.each([
  [100, "EUR", "EUR", {}, 100],
  [140, "AFN", "USD", { "USD->AFN": 70 }, 2],
  [10, "EUR", "AFN", { "EUR->USD": 1.25, "USD->AFN": 70 }, 875],
  [10, "EUR", "AFN", { "USD->AFN": 70 }, null],
])("%i %s in %s with the rates %j is %s", (amount, from, to, rates, result) =>
  expect(convertCurrency(amount, from, to, rates, [{ code: "USD" }, { code: "AFN" }, { code: "EUR" }])).toBe(result),
);
