// Exact text arithmetic, calendar days and sorting: what every calculation rule stands on.
import { expect, test } from "vitest";
import { datetime } from "./datetime.js";
import { decimal, plainText } from "./decimal.js";
import { list } from "./list.js";

/**
 * Runs the decimal, datetime and list helpers through tables of inputs and expected outcomes. The
 * decimal table works out its results while the tests are still being collected, whereas the
 * refusal table holds functions that run inside the test, where outcomeOf turns a thrown error
 * into its code. A call that wrongly succeeds gives back its result instead, which then fails to
 * match the expected code.
 */
const outcomeOf = (work: () => unknown) => {
  try {
    return work();
  } catch (error) {
    // Object() lets even a thrown null be read; an error without a code gives undefined and so
    // fails the comparison.
    return Object(error).code;
  }
};
const { from, add, subtract, multiply, divide, quantize, compare, toNumber } = decimal;
const ones = (length: number) => "1".repeat(length);

test.each([
  ["shortest text", ["1.50", "-0", "0.000", "2.000", "-0.10", "100"].map(from), ["1.5", "0", "0", "2", "-0.1", "100"]],
  ["longest operand", from(ones(1024)).length, 1024],
  ["exact sums and products", [add("0.1", "0.2"), subtract("0", "0"), multiply("-1", "0")], ["0.3", "0", "0"]],
  [
    "quotients are cut, not padded",
    [divide("1", "3", 2, "half-up"), divide("1", "2", 2, "half-up"), divide("-2", "3", 0, "half-up")],
    ["0.33", "0.5", "-1"],
  ],
  [
    "quantities are padded, and keep the sign of what vanishes",
    ["1.5", "-0.004", "-0", "-2.345"].map((value) => quantize(value, 2, "half-up")),
    ["1.50", "-0.00", "0.00", "-2.35"],
  ],
  ["no digit after the point", [quantize("-0.4", 0, "half-up"), quantize("0.5", 0, "half-up")], ["-0", "1"]],
  ["equal values in different texts", [compare("1.0", "1"), compare("-0", "0"), compare("-2", "1")], [0, 0, -1]],
  ["numbers that carry the value", [toNumber("0.10"), toNumber("-7")], [0.1, -7]],
  [
    "numbers as plain text",
    [1e21, 1.5e-7, -0, 12.25].map(plainText),
    ["1000000000000000000000", "0.00000015", "0", "12.25"],
  ],
])("decimal text: %s", (_name, result, expected) => {
  expect(result).toEqual(expected);
});

test.each([
  ["up", "-3 -2 -2 2 2 3"],
  ["down", "-2 -1 -1 1 1 2"],
  ["ceil", "-2 -1 -1 2 2 3"],
  ["floor", "-3 -2 -2 1 1 2"],
  ["half-up", "-3 -2 -1 1 2 3"],
  ["half-down", "-2 -1 -1 1 1 2"],
  ["half-even", "-2 -2 -1 1 2 2"],
  ["half-ceil", "-2 -1 -1 1 2 3"],
  ["half-floor", "-3 -2 -1 1 1 2"],
] as const)("rounding %s", (mode, expected) => {
  // The expected numbers stand in this order. Ties tell the half modes apart: for 1.5 and 2.5
  // half-even gives 2 and 2, half-up 2 and 3, half-down 1 and 2. The 1.4 shows that only ties are
  // affected, since each half mode gives 1.
  const values = ["-2.5", "-1.5", "-1.4", "1.4", "1.5", "2.5"];
  expect(values.map((value) => quantize(value, 0, mode)).join(" ")).toBe(expected);
});

// Rows with two faults fix the order of the checks: 101 places or an unknown rounding mode is
// reported before the zero divisor. Two operands of 600 digits are each accepted, but their
// product would have 1199.
test.each([
  ...["007", "+1", ".5", "5.", "1e3", "1,000", " 1", "", "١", ones(1025)].map((text) => [
    () => from(text),
    "KELO_DECIMAL_INPUT",
  ]),
  [() => Reflect.apply(from, null, [5]), "KELO_DECIMAL_INPUT"],
  [() => multiply(ones(600), ones(600)), "KELO_DECIMAL_RANGE"],
  [() => quantize(ones(1000), 100, "half-up"), "KELO_DECIMAL_RANGE"],
  [() => divide("1", "-0.00", 101, "half-up"), "KELO_DECIMAL_PLACES"],
  [() => Reflect.apply(divide, null, ["1", "0", 2, "HALF-UP"]), "KELO_DECIMAL_ROUNDING"],
  [() => divide("1", "-0.00", 2, "half-up"), "KELO_DECIMAL_ZERO"],
  [() => toNumber("0.30000000000000001"), "KELO_DECIMAL_PRECISION"],
] as [() => unknown, string][])("%s is refused with %s", (work, code) => {
  expect(outcomeOf(work)).toBe(code);
});

test.each([
  ["2024-02-29", "2024-02-29"],
  ["2023-02-29", "Invalid calendar date."],
  ["0000-01-01", "Use a date-only string YYYY-MM-DD with year 0001 through 9999."],
  ["2024-1-05", "Use a date-only string YYYY-MM-DD with year 0001 through 9999."],
  ["2024-03-10T12:00:00+03:00", "2024-03-10T09:00:00.000Z"],
  ["2024-03-10T00:10:00.5-04:30", "2024-03-10T04:40:00.500Z"],
  [
    "2024-03-10T12:00Z",
    "Use an ISO instant with seconds and an explicit Z or numeric offset; up to millisecond precision.",
  ],
  ["2024-03-10T24:00:00Z", "Invalid instant time or offset."],
  ["2024-03-10T12:00:00+24:00", "Invalid instant time or offset."],
  ["0001-01-01T00:00:00+01:00", "Instant is outside years 0001 through 9999."],
  ["9999-12-31T23:30:00-01:00", "Instant is outside years 0001 through 9999."],
])("%s reads as %s", (text, expected) => {
  const read = () => (text.includes("T") ? datetime.instant(text) : datetime.date(text));
  let outcome: string;
  try {
    outcome = read();
  } catch (error) {
    // Reached only when reading throws; a row that expects a message also fails if the text is
    // accepted, because the outcome is then the value read.
    expect(error).toMatchObject({ code: "KELO_DATETIME" });
    outcome = Object(error).message;
  }
  expect(outcome).toBe(expected);
});

test("equal keys keep their order in both directions, and texts sort as texts", () => {
  const rows = [
    { day: "9", id: 1 },
    { day: "10", id: 2 },
    { day: "9", id: 3 },
  ];
  // As texts "10" comes before "9", so id 2 leads when ascending. Descending is not the ascending
  // list reversed, which would give 3, 1, 2: the two nines stay as 1, 3.
  const ids = (order: "asc" | "desc") => list.sortBy(rows, "day", order).map(({ id }) => id);
  expect([ids("asc"), ids("desc")]).toEqual([
    [2, 1, 3],
    [1, 3, 2],
  ]);
  expect(outcomeOf(() => list.sortBy([1, "1"]))).toBe("KELO_LIST_KEY");
  // The missing field gives undefined as its key, which is refused rather than sorted to one end.
  expect(outcomeOf(() => list.sortBy([{}], "day"))).toBe("KELO_LIST_KEY");
});
