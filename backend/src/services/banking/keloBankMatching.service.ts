// Scores pairs of statement lines and documents for a review: each record is prepared once, and hopeless pairs are dropped early.
import { decimalOrNull } from "../../../../lib/decimalArithmetic.js";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { badRequest } from "../../errors.js";
import {
  amountScore,
  confidence,
  dateScore,
  type PreparedAmount,
  type PreparedText,
  prepareAmount,
  preparedAmountScore,
  preparedTextScore,
  prepareText,
  textScore,
} from "../../kelo/bank-matching.js";

/** A line of the statement, or a receipt or payment that it may stand for. */
export type MatchRecord = {
  amount?: unknown;
  date?: string | number | Date | null;
  description?: string | null;
  party?: string | null;
  reference?: string | null;
};
export type MatchScore = { confidence: number; factors: { amount: number; date: number; text: number } };
export type MatchScoreOptions = { toleranceDays?: unknown };

/**
 * An amount of null means that no decimal could be read, and a date of NaN that there is no usable
 * day. Both score 0 later instead of failing.
 */
export type PreparedMatch = { amount: PreparedAmount | null; date: number; text: PreparedText };
export type ReviewScorer = (
  line: PreparedMatch,
  candidate: PreparedMatch,
  minimumConfidence: number,
) => MatchScore | null;

/**
 * Applies when the tolerance is absent or 0, in reviews and in ordinary matching.
 */
export const defaultToleranceDays = 5;

/**
 * The flag must fit the side of the record: true takes the party's name, false the bank's
 * description.
 */
export function prepareReviewMatch(record: MatchRecord, candidate = false): PreparedMatch {
  const amount = decimalText(record.amount);
  return {
    amount: amount === null ? null : prepareAmount(amount),
    date: timeOf(record.date),
    text: prepareText(wordsOf(record, candidate)),
  };
}

/** Answers null for a pair that cannot reach the minimum, even if all its words were the same. */
export function createReviewScorer(options: MatchScoreOptions = {}): ReviewScorer {
  // Read once when the scorer is made, so an unusable tolerance fails before the first pair is
  // scored.
  const toleranceDays = toleranceOf(options);
  return (line, candidate, minimumConfidence) => {
    const amount = line.amount && candidate.amount ? preparedAmountScore(line.amount, candidate.amount) : 0;
    const date = dateFactor(line.date, candidate.date, toleranceDays);
    // The best that the words could add: 1 if both sides have some, otherwise 0. The comparison of
    // the words is thus spared for pairs whose amount and date already rule them out.
    const bestText = line.text.size > 0 && candidate.text.size > 0 ? 1 : 0;
    if (confidence(amount, date, bestText) < minimumConfidence) return null;
    return checkedScore(amount, date, preparedTextScore(line.text, candidate.text));
  };
}

/**
 * Scores a single pair without a minimum, so it answers with a score even for a hopeless one. It
 * prepares nothing for reuse; for many pairs createReviewScorer saves that repeated work.
 */
export function scoreReviewMatch(
  line: MatchRecord,
  candidate: MatchRecord,
  options: MatchScoreOptions = {},
): MatchScore {
  const toleranceDays = toleranceOf(options);
  const [left, right] = [decimalText(line.amount), decimalText(candidate.amount)];
  return checkedScore(
    left === null || right === null ? 0 : amountScore(left, right),
    dateFactor(timeOf(line.date), timeOf(candidate.date), toleranceDays),
    textScore(wordsOf(line, false), wordsOf(candidate, true)),
  );
}

export function timeOf(date: MatchRecord["date"]): number {
  // Null has to be caught first, because new Date(null) is the start of 1970 and would pass for a
  // real day.
  return date === null || date === undefined ? Number.NaN : new Date(date).getTime();
}

/**
 * Not rounded: times twelve hours apart give 0.5. NaN on either side stays NaN, which callers test
 * for.
 */
export const daysBetween = (a: number, b: number): number => Math.abs(a - b) / dayMilliseconds;

/** What is compared in words: the bank's description with the other party's name, each with its reference. */
export function wordsOf(record: MatchRecord, candidate: boolean): string {
  return `${(candidate ? record.party : record.description) ?? ""} ${record.reference ?? ""}`;
}

function dateFactor(a: number, b: number, toleranceDays: number): number {
  const days = daysBetween(a, b);
  return Number.isNaN(days) ? 0 : dateScore(days, toleranceDays);
}

function toleranceOf({ toleranceDays }: MatchScoreOptions): number {
  // Missing and 0 both mean the default of 5 days. A negative number such as -3, an infinite one,
  // or text that is no number is refused below.
  const given = Number(toleranceDays ?? 0);
  const tolerance = given === 0 ? defaultToleranceDays : given;
  if (!Number.isFinite(tolerance) || tolerance <= 0) {
    throw badRequest("Matching date tolerance must be a positive finite number.");
  }
  return tolerance;
}

function decimalText(amount: unknown): string | null {
  // Amounts go on as text, and null marks one that is no decimal; the callers turn that into an
  // amount factor of 0.
  return decimalOrNull(amount)?.toFixed() ?? null;
}

function checkedScore(amount: number, date: number, text: number): MatchScore {
  const score = { confidence: confidence(amount, date, text), factors: { amount, date, text } };
  const figures = [score.confidence, amount, date, text];
  // NaN fails both comparisons, so a broken calculation stops here instead of spreading into the
  // sorting and the thresholds.
  if (!figures.every((figure) => figure >= 0 && figure <= 1)) {
    throw new Error("Invalid bank matching calculation result.");
  }
  return score;
}
