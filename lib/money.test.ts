// The cents that a careless rounding, sum or split would lose.
import { expect, test } from "vitest";
import { Decimal, toSafeNumber } from "./decimalArithmetic.js";
import { allocate, decimalsFor, equalWithinCent, round, sumCurrency, sumExact } from "./money.js";

// Compares rounding, sums, splits and comparisons of money with results worked out by hand, then
// checks that a decimal too fine or too large for a plain number is refused. The rows call the
// functions while the table is being built, so one that throws stops the file from loading instead
// of failing its own row.
test.each([
  ["a number is read by its text, not its binary value", round(2.675), 2.68],
  ["ties go away from zero", round(-0.125), -0.13],
  [
    "ties to the even neighbour",
    [round(2.665, 2, "half-even"), round(1.5, 0, "half-even"), round(2.5, 0, "half-even")],
    [2.66, 2, 2],
  ],
  ["no negative zero", Object.is(round(-0.001), 0), true],
  [
    "what is no number counts as nothing",
    [undefined, true, null, "abc", " ", "1,000", Number.NaN].map((value) => round(value)),
    [0, 0, 0, 0, 0, 0, 0],
  ],
  ["text with blanks and exponents", [round(" 12.345 "), round("1e3")], [12.35, 1000]],
  [
    "each amount is rounded before it is added",
    [sumExact([0.1, 0.2]), sumExact([0.005, 0.005]), sumCurrency([1.4, 1.4], "JPY")],
    [0.3, 0.02, 2],
  ],
  ["unreadable amounts are left out", [sumExact(["1.10", null, "x"]), sumExact(null)], [1.1, 0]],
  [
    "the odd cent goes to the largest remainder, then the first part",
    [allocate(100, [1, 1, 1]), allocate(10, [2, 1])],
    [
      [33.34, 33.33, 33.33],
      [6.67, 3.33],
    ],
  ],
  [
    "negative totals and weights of nothing",
    [allocate(-1, [1, 1, 1]), allocate(0.05, [0, 0]), allocate(1, [])],
    [[-0.33, -0.33, -0.34], [0.03, 0.02], []],
  ],
  [
    "half a cent is a difference",
    [equalWithinCent(1, 1.004), equalWithinCent(1, 1.005), equalWithinCent(1, undefined)],
    [true, false, false],
  ],
  ["decimals by currency", [" jpy ", "KWD", "XYZ", null, "constructor"].map(decimalsFor), [0, 3, 2, 2, 2]],
])("%s", (_name, result, expected) => {
  // For allocate(-1, [1, 1, 1]), -100 cents in three are floored to -34 each, 2 below the total.
  // The remainders are equal, so the first two parts get a cent back: -33, -33, -34.
  expect(result).toEqual(expected);
});

test.each(["9999999999999999.99", "0.30000000000000001", "1e400"])(
  "%s does not fit a number and is refused",
  (amount) => {
    // The amount stays text until Decimal reads it; as a number literal, 0.30000000000000001 would
    // already be 0.3.
    expect(() => toSafeNumber(new Decimal(amount))).toThrow(
      expect.objectContaining({ status: 422, code: "MONEY_PRECISION_UNSAFE" }),
    );
  },
);
