// Which receipt or payment is proposed for which line of the statement.
import { expect, test } from "vitest";
import { type MatchOptions, suggestMatches } from "./bankMatchingEngine.service.js";

const line = (id: number, amount: number, date: string, description: string) => ({ id, amount, date, description });
const receipt = (sourceId: number, amount: number, date: string, party: string, reference = "") => ({
  sourceType: "arReceipt",
  sourceId,
  amount,
  date,
  party,
  reference,
});

/**
 * Keeps only the document's id, the confidence and the automatic mark, so that an expected row
 * such as [1, 0.85, false] can be compared whole. A line without a match gives null for the id.
 */
const proposals = (lines: ReturnType<typeof line>[], receipts: ReturnType<typeof receipt>[], options: MatchOptions) =>
  suggestMatches(lines, receipts, options).map(({ match, confidence, autoApply }) => [
    match?.sourceId ?? null,
    confidence,
    autoApply,
  ]);

// The signs matter: for 100 against -100 the difference is 200, twice the larger amount, so the
// amount factor is 0 and the pair stays under the suggestion threshold.
test.each([
  ["nothing but amount and day", [receipt(1, 100, "2026-03-01", "Other")], [[1, 0.85, false]]],
  ["the same words two days later", [receipt(1, 100, "2026-03-03", "Acme")], [[1, 0.9, true]]],
  ["money in against money out", [receipt(1, -100, "2026-03-01", "Acme")], [[null, 0, false]]],
  ["equals: the first", [receipt(1, 100, "2026-03-01", "Acme"), receipt(2, 100, "2026-03-01", "Acme")], [[1, 1, true]]],
])("%s", (_name, receipts, expected) => {
  const lines = [line(1, 100, "2026-03-01", "ACME")];
  expect(proposals(lines, receipts, {})).toEqual(expected);
  // A review must find the same documents with the same scores; only the automatic mark is
  // dropped.
  expect(proposals(lines, receipts, { reviewOnly: true })).toEqual(expected.map(([id, score]) => [id, score, false]));
});

test("two lines want one receipt: the better match takes it, the other its next best", () => {
  const lines = [line(1, 100, "2026-03-02", "ACME"), line(2, 100, "2026-03-01", "ACME")];
  const receipts = [receipt(7, 100, "2026-03-01", "Acme"), receipt(8, 100, "2026-03-04", "Zeta")];
  expect(proposals(lines, receipts, { reviewOnly: true }).map(([id]) => id)).toEqual([8, 7]);
});

test("a review is limited, and needs a sensible tolerance", () => {
  const lines = Array.from({ length: 400 }, (_, index) => line(index, index, "2026-03-01", ""));
  const receipts = Array.from({ length: 251 }, (_, index) => receipt(index, index, "2026-03-01", ""));
  const review = (count: number, toleranceDays?: number) =>
    suggestMatches(lines, receipts.slice(0, count), { reviewOnly: true, toleranceDays });
  // 400 lines with 250 receipts make exactly 100,000 pairs, which is still allowed; one more
  // receipt makes 100,400. The tolerance of 0 is taken as not given.
  expect(review(250, 0).filter(({ match }) => match)).toHaveLength(250);
  expect(() => review(251)).toThrow(expect.objectContaining({ status: 422, code: "RECONCILE_REVIEW_LIMIT" }));
  expect(() => review(1, -3)).toThrow(expect.objectContaining({ status: 400 }));
});
