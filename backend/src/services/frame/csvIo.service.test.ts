// CSV as spreadsheets, banks and other programs write it, and as they read what we write.
import { expect, test } from "vitest";
import { quoteCell } from "../../../../lib/spreadsheetText.js";
import { type CsvLimits, parseCsv, parseRows, toCsv } from "./csvIo.service.js";

// `strict` holds the error expected in strict mode; rows without it must read the same in both
// modes. Empty text gives no row, but a lone line break or an empty pair of quotes gives one row
// with one empty cell. In `a"b,c"d` the quote opens in the middle of the cell, so the comma
// becomes text.
test.each<{ text: string; rows: string[][]; strict?: string }>([
  {
    text: "a,b\n1,2\n",
    rows: [
      ["a", "b"],
      ["1", "2"],
    ],
  },
  {
    text: "a,b\r\n1,2",
    rows: [
      ["a", "b"],
      ["1", "2"],
    ],
  },
  { text: '"x, ""y""\nz",2', rows: [['x, "y"\nz', "2"]] },
  { text: "", rows: [] },
  { text: "\n", rows: [[""]] },
  { text: '""', rows: [[""]] },
  { text: "a,", rows: [["a", ""]] },
  { text: 'a"b,c"d', rows: [["ab,cd"]], strict: "Unexpected quote in CSV field." },
  { text: '"a"b', rows: [["ab"]], strict: "Unexpected text after a quoted CSV field." },
  { text: '"a,b', rows: [["a,b"]], strict: "Unclosed quoted CSV field." },
])("reads $text", ({ text, rows, strict }) => {
  expect(parseRows(text)).toEqual(rows);
  if (strict) expect(() => parseRows(text, { strict: true })).toThrow(strict);
  else expect(parseRows(text, { strict: true })).toEqual(rows);
});

// `within` sits at the limit or inside it, `beyond` below what the text needs. A time of -1 puts
// the deadline in the past, so the very first look at the clock stops the parser.
test.each<{ text: string; within: CsvLimits; beyond: CsvLimits; limit: string }>([
  { text: "a,b\n", within: { maxColumns: 2 }, beyond: { maxColumns: 1 }, limit: "column" },
  { text: "a\nb", within: { maxRows: 2 }, beyond: { maxRows: 1 }, limit: "row" },
  { text: "abc", within: { maxCellLength: 3 }, beyond: { maxCellLength: 2 }, limit: "cell length" },
  { text: "abc", within: { maxParseMs: 1000 }, beyond: { maxParseMs: -1 }, limit: "deadline" },
])("stops at the $limit limit", ({ text, within, beyond, limit }) => {
  expect(parseRows(text, within)).toEqual(parseRows(text));
  expect(() => parseRows(text, beyond)).toThrow(limit);
});

test("records are read by the names in the first row", () => {
  // The byte order mark goes, names and cells are trimmed, and the blank line yields no record.
  expect(parseCsv("\uFEFFName,Code\n Cash , 1000 \n\n")).toEqual([{ Name: "Cash", Code: "1000" }]);
});

// The number -5 stays a number, while the text "-5" is marked with an apostrophe. The row that
// starts with a line break needs both the mark and the quotes.
test.each([
  { value: "=1+1", cell: "'=1+1" },
  { value: -5, cell: "-5" },
  { value: "-5", cell: "'-5" },
  { value: "\t1", cell: "'\t1" },
  { value: "\uFF1D1", cell: "'\uFF1D1" },
  { value: "\u200B@x", cell: "'\u200B@x" },
  { value: "\n=1", cell: '"\'\n=1"' },
  { value: 'a,"b"', cell: '"a,""b"""' },
  { value: null, cell: "" },
])("a spreadsheet takes $value as data", ({ value, cell }) => expect(quoteCell(value)).toBe(cell));

test("records are written below all their field names", () => {
  // Names are collected in the order they first appear, and a field that a record lacks becomes an
  // empty cell.
  expect(toCsv([{ a: 1 }, { b: "x" }])).toBe("a,b\n1,\n,x");
  expect(toCsv([{ a: 1, b: 2 }], { columns: ["b"] })).toBe("b\n2");
  expect(
    toCsv([
      ["a", "b"],
      [1, -2],
    ]),
  ).toBe("a,b\n1,-2");
  expect(toCsv([])).toBe("");
});
