// Open items of one customer or vendor: which charge each payment lands on, and how old the rest is.
import { expect, test } from "vitest";
import { type AgingRow, ageBucket, allocationIndex, settle } from "./aging-settlement.js";

/**
 * A side not named stays 0. The age is given apart from the date, since settle takes `days` as it
 * comes and works out no age of its own.
 */
function movement(rowKey: string, date: string, amounts: { debit?: number; credit?: number }, days = 0): AgingRow {
  const metadata = { kind: "invoice", sourceType: null, sourceId: null, reference: null, typeLabel: "Invoice", date };
  return { rowKey, currencyCode: "USD", debit: 0, credit: 0, ...amounts, days, metadata };
}
/**
 * Ties amounts on the debit side only. The unapplied pair is receivable first, then payable;
 * settle leaves a currency out where nothing is left over, hence the 0.
 */
const open = (rows: AgingRow[], debit: Record<string, number> = {}) => {
  const { openItems, receivable, payable, byCurrency } = settle(rows, { debit, credit: {} });
  return {
    items: openItems.map((item) => `${item.rowKey} ${item.side} ${item.remaining} ${item.bucket}`),
    unapplied: [receivable.unappliedByCurrency.USD ?? 0, payable.unappliedByCurrency.USD ?? 0],
    side: byCurrency.USD?.side,
  };
};

// In the first case 150 is tied to a charge of 100, so only 100 counts there. The other 50 of the
// payment goes to the oldest charge: 80 - 50 leaves 30. Seen from the payable side, debits of 180
// settle the credit of 150 and leave 30 unapplied.
test.each([
  [
    "what is tied to a charge cannot settle it twice; the rest settles the oldest",
    open(
      [
        movement("new", "2026-02-01", { debit: 100 }, 20),
        movement("old", "2026-01-01", { debit: 80 }, 51),
        movement("paid", "2026-02-02", { credit: 150 }),
      ],
      { new: 150 },
    ),
    { items: ["old receivable 30 days31To60"], unapplied: [0, 30], side: "receivable" },
  ],
  [
    "an allocation of a charge that is not there is no allocation",
    open([movement("a", "2026-01-01", { debit: 100 }), movement("r", "2026-01-02", { credit: 100.01 })], { gone: 100 }),
    { items: ["r payable 0.01 current"], unapplied: [0.01, 0], side: "payable" },
  ],
  [
    "a bill of the same party settles its invoice",
    open([movement("invoice", "2026-01-01", { debit: 100 }, -3), movement("bill", "2026-01-05", { credit: 30 })]),
    { items: ["invoice receivable 70 current"], unapplied: [0, 70], side: "receivable" },
  ],
  [
    "a cent is open",
    open([movement("invoice", "2026-01-01", { debit: 0.3 }, 91), movement("r", "2026-01-05", { credit: 0.29 })]),
    { items: ["invoice receivable 0.01 days90Plus"], unapplied: [0, 0.01], side: "receivable" },
  ],
])("%s", (_name, result, expected) => {
  expect(result).toEqual(expected);
});

test("currencies never settle each other", () => {
  const euros = { ...movement("receipt", "2026-01-02", { credit: 100 }), currencyCode: "EUR" };
  const { byCurrency, openItems } = settle([movement("invoice", "2026-01-01", { debit: 100 }), euros], {
    debit: {},
    credit: {},
  });
  // The currencies come in the order in which the rows first name them.
  expect(Object.entries(byCurrency).map(([code, { side, total }]) => [code, side, total])).toEqual([
    ["USD", "receivable", 100],
    ["EUR", "payable", 100],
  ]);
  // In one shared pool the two amounts of 100 would cancel out and leave no open item.
  expect(openItems).toHaveLength(2);
});

// The upper border belongs to the younger bucket, and half a day late is already overdue.
test("days fall into their bucket at its border", () => {
  expect([0, 0.5, 30, 31, 60, 61, 90, 91].map(ageBucket)).toEqual([
    "current",
    "days1To30",
    "days1To30",
    "days31To60",
    "days31To60",
    "days61To90",
    "days61To90",
    "days90Plus",
  ]);
});

// The key is also the name of a property that plain objects inherit, so the index must hold it as
// its own entry.
test("allocations add up cent by cent until one replaces them", () => {
  const event = (amount: number, replace = false) => ({ side: "debit" as const, key: "constructor", amount, replace });
  // Each addition rounds: 10.004 becomes 10, and 0.003 more is still 10, where one rounding at the
  // end would give 10.01. A replacing amount stays as it is until the next addition rounds it.
  const tied = (...events: ReturnType<typeof event>[]) => allocationIndex(events).debit.constructor;
  expect([
    tied(event(10.004), event(0.003)),
    tied(event(1), event(5.555, true)),
    tied(event(5.555, true), event(0)),
  ]).toEqual([10, 5.555, 5.55]);
});
