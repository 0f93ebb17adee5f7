// What a table makes of its rows and its address, where a mistake would show wrong records or lose work.
import { expect, test } from "vitest";
import { buildCsvText } from "../../lib/csvFile.js";
import { readTableQuery, writeTableQuery } from "../useTableUrlState.js";
import { assignRecordRoles, fitColumnsToWidth } from "./adaptiveTable.js";
import { exportedTable } from "./exportedTable.js";
import { spreadsheetCell } from "./tableExport.js";
import { groupableColumns, selectRows, sortAfterClick } from "./tableRows.js";
import { totalOf } from "./tableTotals.js";
import { withoutSaved } from "./useTableEdits.js";
import { restoreRowKey } from "./useTableSelection.js";

/**
 * The third row lacks a supplier and a due day and has its amount as text, so one small set covers
 * missing values, mixed types and a second currency.
 */
const bills = [
  { id: 1, supplier: "Ärzte 10", due: "2026-12-09", owed: 0.1, currencyCode: "AFN", invoiceId: "a" },
  { id: 2, supplier: "Arzte 9", due: "2026-12-10", owed: 0.2, currencyCode: "AFN", invoiceId: "b" },
  { id: 3, supplier: "", due: null, owed: "30.5", currencyCode: "USD", invoiceId: "c" },
];
const columns = [
  { key: "supplier" },
  { key: "due", type: "date" as const },
  { key: "owed", type: "money" as const },
  { key: "invoiceId" },
];

// Each case gives search text, filters, sort and the ids expected in order. By plain characters
// "Arzte 10" would come before "Arzte 9"; as 9 is less than 10, id 2 leads. Id 3 has no supplier
// and stays last in both directions. Without a sort the rows keep the order they came in.
test.each([
  [
    "numbers in names count as numbers, and what is missing comes last",
    "",
    [],
    [{ key: "supplier", dir: "asc" }],
    [2, 1, 3],
  ],
  ["also the other way round", "", [], [{ key: "supplier", dir: "desc" }], [1, 2, 3]],
  ["amounts sort by size though some arrive as text", "", [], [{ key: "owed", dir: "desc" }], [3, 2, 1]],
  ["accents and case do not matter", "arzte", [], [], [1, 2]],
  ["days compare as days", "", [{ key: "due", operator: "atMost", value: "2026-12-09" }], [], [1]],
  ["a filter on a column that is gone changes nothing", "", [{ key: "old", operator: "empty" }], [], [1, 2, 3]],
] as const)("%s", (_what, search, filters, sort, ids) =>
  expect(selectRows(bills, columns, { search, filters, sort }).map(({ id }) => id)).toEqual(ids),
);

// Plain addition of 0.1 and 0.2 gives 0.30000000000000004, which `toEqual` would refuse; 100 and
// 200 thousandths make 300, so 0.3. AFN stands first although 30.5 is more, because it is passed
// as the base currency.
test("currencies are never added together, nor a cent lost", () =>
  expect(totalOf({ key: "owed", type: "money" }, bills, "AFN")).toEqual([
    { currency: "AFN", amount: 0.3 },
    { currency: "USD", amount: 30.5 },
  ]));

test("rows are grouped by words that repeat, not by days, amounts or ids", () =>
  expect(groupableColumns(columns, bills).map(({ key }) => key)).toEqual(["supplier"]));

test("Shift adds a column that breaks ties, and a plain click leaves only its own", () => {
  // The column already sorted by stays first and decides; the added one only orders rows that are
  // equal in it.
  const two = sortAfterClick([{ key: "due", dir: "asc" }], "owed", true);
  expect(two).toEqual([
    { key: "due", dir: "asc" },
    { key: "owed", dir: "asc" },
  ]);
  // The first column turns round when clicked again, while the second starts at ascending once it
  // stands alone.
  expect(sortAfterClick(two, "due", false)).toEqual([{ key: "due", dir: "desc" }]);
  expect(sortAfterClick(two, "owed", false)).toEqual([{ key: "owed", dir: "asc" }]);
});

// A patch touches only what it names: `tab` survives, and a new direction keeps the sorted column.
// Page 1 and an empty filter list are not written at all, so an untouched table leaves a short
// address.
test.each([
  ["?tab=a", { search: "saffron", page: 1 }, "?tab=a&q=saffron"],
  ["?page=3&tab=a", { page: 1 }, "?tab=a"],
  ["?sort=amount%3Adesc", { sortDir: "asc" }, "?sort=amount%3Aasc"],
  ["?sort=amount", { sortKey: null }, ""],
  ["?filters=%5B%5D", { filters: [] }, ""],
] as const)("the address %s with %j becomes %s", (search, patch, expected) =>
  expect(writeTableQuery({ search }, patch)).toBe(expected),
);

// `toMatchObject` compares just the fields listed. "DESC" in capitals is no known direction, a
// condition whose key is a number is dropped, the value 5 is read as the text "5", and JSON that
// breaks off gives no filters.
test.each([
  ["?sort=amount:DESC&page=-3&size=abc", { sortKey: "amount", sortDir: null, page: null, pageSize: null }],
  [
    '?filters=[{"key":1},{"key":"due","operator":"is","value":5}]',
    { filters: [{ key: "due", operator: "is", value: "5" }] },
  ],
  ["?filters={", { filters: [] }],
])("an odd address %s reads as far as it makes sense", (search, expected) =>
  expect(readTableQuery(search)).toMatchObject(expected),
);

test("a value typed while the save ran stays, and so does a row that was refused", () => {
  const sent = { "1": { price: 5, name: "a" }, "2": { price: 6 } };
  // Only row 1 was taken. Its name equals what was sent and goes, its price is now 7 instead of 5
  // and stays. Row 2 stays whole although it equals what was sent.
  expect(withoutSaved({ "1": { price: 7, name: "a" }, "2": { price: 6 } }, sent, ["1"])).toEqual({
    "1": { price: 7 },
    "2": { price: 6 },
  });
});

// A key turns back into a number only where that number is written the same way: 05 would come
// back as "5", 12.0 as "12", and an empty text would become 0.
test.each([
  ["5", 5],
  ["05", "05"],
  ["12.0", "12.0"],
  ["", ""],
])("the key %j is the record %j again", (key, restored) => expect(restoreRowKey(key)).toBe(restored));

// Twenty columns are offered, more than fit in any case, so the width alone sets the count.
test.each([
  [699, 4],
  [839, 5],
  [1000, 9],
])("%i pixels have room for %i columns", (width, count) =>
  expect(
    fitColumnsToWidth(
      Array.from({ length: 20 }, (_, index) => ({ key: `c${index}`, mobileRole: "status" as const })),
      width,
    ),
  ).toHaveLength(count),
);

// Balance is an amount too, but debit and credit have taken both places, so it moves to the lines
// below, ahead of memo.
test("a record on a phone shows two amounts at most, and what else matters below", () => {
  const roles = assignRecordRoles([
    { key: "account", mobileRole: "primary", priority: 1 },
    { key: "debit", type: "money", priority: 1 },
    { key: "credit", type: "money", priority: 1 },
    { key: "balance", type: "money", priority: 2 },
    { key: "memo", priority: 3 },
  ]);
  expect([roles.primary?.key, roles.amounts.map(({ key }) => key), roles.secondary.map(({ key }) => key)]).toEqual([
    ...["account", ["debit", "credit"], ["balance", "memo"]],
  ]);
});

test("files for spreadsheets hold figures as figures, and no text that runs", () => {
  // The text that starts with an equals sign gets an apostrophe in front, the number -5 does not,
  // though it starts with a minus. Quotes inside a text are doubled, and null becomes an empty
  // cell.
  expect(buildCsvText([{ key: "a", header: 'Say "hi"' }], [{ a: "=1+1" }, { a: -5 }, { a: null }])).toBe(
    '\uFEFF"Say ""hi"""\r\n"\'=1+1"\r\n"-5"\r\n""',
  );
  // NaN and an invalid date have the types of real values but nothing to show, so they end up as
  // empty cells too.
  expect([Number.NaN, "", new Date("x"), null].map((value) => spreadsheetCell(value))).toEqual([
    null,
    null,
    null,
    null,
  ]);
});

test("a file names the currencies where amounts are in several, and has the text of cells without a value", () => {
  const given = [
    { key: "owed", type: "money" as const },
    { key: "left", type: "money" as const },
    { key: "state", render: () => "open" },
  ];
  // The last two bills are in AFN and USD, so a currency column follows the last money column. No
  // row has a field `left`, hence its empty text.
  const file = exportedTable(given, bills.slice(1), "AFN");
  expect(file.columns.map(({ key }) => key)).toEqual(["owed", "left", "left currency", "state"]);
  expect(file.rows[1]).toEqual({ owed: "30.5", left: "", "left currency": "USD", state: "open" });
  // The first two bills are both in the base currency, so no column is added.
  expect(exportedTable(given, bills.slice(0, 2), "AFN").columns).toHaveLength(3);
});
