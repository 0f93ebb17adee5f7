// The pages of a list, also when someone types nonsense into the address.
import { expect, test } from "vitest";
import { assertNoConcurrentEdit } from "./concurrency.js";
import { buildKeysetResult, buildPageResult, normalizeKeysetParams, normalizePageParams } from "./pagination.js";

// Feeds the paging functions and the check for concurrent edits with good, extreme and senseless
// values, and compares the results whole or in part. Nothing here touches a database. Page 3 of
// size 50 skips (3 - 1) * 50 = 100 rows, and 1e30 is held to the largest id, which keeps the skip
// within range too.
test.each([
  { page: "3", pageSize: "50", gives: { page: 3, pageSize: 50, skip: 100, take: 50 } },
  { page: "0", pageSize: 1000, gives: { page: 1, pageSize: 500, skip: 0, take: 500 } },
  { page: "abc", pageSize: "abc", gives: { page: 1, pageSize: 50, skip: 0, take: 50 } },
  { page: 1.9, pageSize: 0.5, gives: { page: 1, pageSize: 1, skip: 0, take: 1 } },
  { page: "1e30", pageSize: 1, gives: { page: 2147483647, pageSize: 1, skip: 2147483646, take: 1 } },
  { page: -4, pageSize: -4, gives: { page: 1, pageSize: 1, skip: 0, take: 1 } },
])("page $page of size $pageSize", ({ gives, ...asked }) => expect(normalizePageParams(asked)).toEqual(gives));

// With 50 rows a page, 101 rows make three pages and no rows still make one. Page 4 lies past the
// end: it has a page before it but none after.
test.each([
  { total: 0, page: 1, gives: { totalPages: 1, hasNext: false, hasPrev: false } },
  { total: 101, page: 2, gives: { totalPages: 3, hasNext: true, hasPrev: true } },
  { total: 101, page: 4, gives: { totalPages: 3, hasNext: false, hasPrev: true } },
])("page $page of $total rows", ({ total, page, gives }) =>
  expect(buildPageResult({ rows: [], total, page, pageSize: 50 })).toMatchObject(gives),
);

test("a cursor leads from page to page until the last", () => {
  const rows = [9, 7, 4].map((id) => ({ id }));
  const page = (fetched: typeof rows) => buildKeysetResult({ rows: fetched, pageSize: 2, getCursor: ({ id }) => id });
  // Three rows fetched for a page of two prove that more follow. The cursor is 7, the last row
  // shown, and not the surplus 4, which would otherwise be skipped on the next page.
  expect(page(rows)).toEqual({ rows: rows.slice(0, 2), pageSize: 2, hasNext: true, nextCursor: 7 });
  expect(page(rows.slice(2))).toMatchObject({ hasNext: false, nextCursor: null });
  expect(["120.9", "abc", "", undefined].map((cursor) => normalizeKeysetParams({ cursor }).cursor)).toEqual([
    120,
    null,
    null,
    null,
  ]);
});

// A difference of 900 ms passes and one of 1001 ms is refused, whereas a text that is no date, or
// no value, lets the save through.
test.each([
  { expected: 900, refused: false },
  { expected: -1001, refused: true },
  { expected: "soon", refused: false },
  { expected: null, refused: false },
])("a record changed $expected ms from the version one has open: refused $refused", ({ expected, refused }) => {
  const currentUpdatedAt = new Date("2026-03-21T10:00:00.000Z");
  const expectedUpdatedAt =
    typeof expected === "number" ? new Date(currentUpdatedAt.getTime() + expected).toISOString() : expected;
  const save = () => assertNoConcurrentEdit({ currentUpdatedAt, expectedUpdatedAt, entityLabel: "bill" });
  if (refused) expect(save).toThrow(/^This bill was changed by someone else/);
  else expect(save).not.toThrow();
});
