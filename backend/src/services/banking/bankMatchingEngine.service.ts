// Proposes, for each line of a bank statement, the receipt or payment that it most likely is. Decides nothing and writes nothing.
import { unprocessable } from "../../errors.js";
import { confidence, dateScore as dayScore, textScore } from "../../kelo/bank-matching.js";
import {
  createReviewScorer,
  daysBetween,
  defaultToleranceDays,
  type MatchRecord,
  type MatchScore,
  prepareReviewMatch,
  timeOf,
  wordsOf,
} from "./keloBankMatching.service.js";

/**
 * The id is the key under which a line's claim is kept, so it must be unique within one call. Two
 * lines with the same id would share one claim.
 */
export type StatementLine = Omit<MatchRecord, "party"> & { id: unknown };
export type MatchCandidate = Omit<MatchRecord, "description"> & { sourceType: string; sourceId: unknown };
export type MatchOptions = {
  autoThreshold?: unknown;
  suggestThreshold?: unknown;
  toleranceDays?: unknown;
  /** A person decides: nothing is marked for being applied by itself, and amounts are compared exactly. */
  reviewOnly?: boolean;
};
/**
 * Without a match, the confidence is 0 and the factors are left out.
 */
export type MatchSuggestion = {
  statementLineId: unknown;
  amount: unknown;
  match: Pick<MatchCandidate, "sourceType" | "sourceId" | "party" | "reference"> | null;
  confidence: number;
  factors?: MatchScore["factors"];
  autoApply: boolean;
};

type Pairing = MatchScore & { line: StatementLine; candidate: MatchCandidate };

export const DEFAULT_AUTO_THRESHOLD = 0.9;
export const DEFAULT_SUGGEST_THRESHOLD = 0.5;
/**
 * Counts lines times candidates, not records. The limit itself is still accepted.
 */
export const MAX_REVIEW_PAIRS = 100_000;

/** One suggestion for each line. No document is proposed twice: the better match takes it, then the earlier line. */
export function suggestMatches(
  lines: readonly StatementLine[],
  candidates: readonly MatchCandidate[],
  options: MatchOptions = {},
): MatchSuggestion[] {
  const reviewOnly = options.reviewOnly === true;
  // Only null and undefined bring in the defaults. Text that is no number becomes NaN, and as no
  // confidence compares as at least NaN, such a threshold lets nothing through.
  const autoThreshold = Number(options.autoThreshold ?? DEFAULT_AUTO_THRESHOLD);
  const threshold = Number(options.suggestThreshold ?? DEFAULT_SUGGEST_THRESHOLD);
  // Stands before the scoring, so that a refused review costs no more than a multiplication.
  // Ordinary matching has no such limit.
  if (reviewOnly && lines.length * candidates.length > MAX_REVIEW_PAIRS) {
    throw unprocessable(
      "Too many possible matches to review at once. Match some statement lines manually, then request suggestions again.",
      { code: "RECONCILE_REVIEW_LIMIT", details: { maxPairs: MAX_REVIEW_PAIRS } },
    );
  }

  const pairings = reviewOnly
    ? reviewPairings(lines, candidates, options, threshold)
    : numberPairings(lines, candidates, options, threshold);
  const claims = claimBest(pairings);
  // Goes over the lines and not the claims, so that lines without a match are answered too and the
  // order of the input is kept.
  return lines.map((line) => {
    const claim = claims.get(line.id);
    const answer = { statementLineId: line.id, amount: line.amount };
    if (!claim) return { ...answer, match: null, confidence: 0, autoApply: false };
    const { sourceType, sourceId, party, reference } = claim.candidate;
    return {
      ...answer,
      match: { sourceType, sourceId, party, reference },
      confidence: claim.confidence,
      factors: claim.factors,
      autoApply: !reviewOnly && claim.confidence >= autoThreshold,
    };
  });
}

/**
 * Scores one pair with ordinary numbers, where a review works on prepared decimals. Words come
 * from the description on the line's side and from the party on the candidate's.
 */
export function scoreMatch(
  line: Omit<MatchRecord, "party">,
  candidate: Omit<MatchRecord, "description">,
  { toleranceDays }: Pick<MatchOptions, "toleranceDays"> = {},
): MatchScore {
  const amount = amountScore(line.amount, candidate.amount);
  // A tolerance of 0 or none is passed as undefined, which makes the default parameter of
  // dateScore step in.
  const date = dateScore(
    line.date,
    candidate.date,
    Number(toleranceDays ?? 0) === 0 ? undefined : Number(toleranceDays),
  );
  const text = textScore(wordsOf(line, false), wordsOf(candidate, true));
  return { confidence: confidence(amount, date, text), factors: { amount, date, text } };
}

/**
 * Full score for equal amounts, 0.85 up to 1 % apart, then a straight fall to 0 at 10 %. For 100
 * against 95 the relative difference is 0.05, which gives 0.85 × (1 - 0.04 / 0.09), about 0.47.
 */
export function amountScore(a: unknown, b: unknown): number {
  const [left, right] = [Number(a ?? 0), Number(b ?? 0)];
  const difference = Math.abs(left - right);
  // Less than half a cent counts as equal, which absorbs floating-point remainders. Two zeros also
  // end here, so the division below has a divisor above zero.
  if (difference < 0.005) return 1;
  const relative = difference / Math.max(Math.abs(left), Math.abs(right));
  if (relative <= 0.01) return 0.85;
  // Written as a negation so that NaN, from an amount that is no number, also ends at 0.
  if (!(relative < 0.1)) return 0;
  return Math.max(0, 0.85 * (1 - (relative - 0.01) / 0.09));
}

export function dateScore(
  a: MatchRecord["date"],
  b: MatchRecord["date"],
  toleranceDays = defaultToleranceDays,
): number {
  // A missing or unreadable date gives NaN days and scores 0, so the pair can still be carried by
  // its amount and words.
  const days = daysBetween(timeOf(a), timeOf(b));
  return Number.isNaN(days) ? 0 : dayScore(days, toleranceDays);
}

function reviewPairings(
  lines: readonly StatementLine[],
  candidates: readonly MatchCandidate[],
  options: MatchOptions,
  threshold: number,
): Pairing[] {
  if (lines.length === 0 || candidates.length === 0) return [];
  const score = createReviewScorer(options);
  // Prepared once outside the loop over the lines, since each candidate is met again for every
  // line.
  const prepared = candidates.map((candidate) => ({ candidate, record: prepareReviewMatch(candidate, true) }));
  return lines.flatMap((line) => {
    const record = prepareReviewMatch(line);
    return prepared.flatMap(({ candidate, record: other }) => {
      const result = score(record, other, threshold);
      // The scorer drops only pairs that could not reach the threshold with perfect words. Those
      // it did score may still lie below it, hence the second comparison.
      return result && result.confidence >= threshold ? [{ ...result, line, candidate }] : [];
    });
  });
}

function numberPairings(
  lines: readonly StatementLine[],
  candidates: readonly MatchCandidate[],
  options: MatchOptions,
  threshold: number,
): Pairing[] {
  return lines.flatMap((line) =>
    candidates.flatMap((candidate) => {
      const result = scoreMatch(line, candidate, options);
      return result.confidence >= threshold ? [{ ...result, line, candidate }] : [];
    }),
  );
}

function claimBest(pairings: readonly Pairing[]): Map<unknown, Pairing> {
  const claims = new Map<unknown, Pairing>();
  const taken = new Set<string>();
  // Goes from the best pair down. The sort is stable and the pairings were built line by line, so
  // equal scores favour the earlier line, then the earlier candidate. A copy is sorted because
  // sort changes its array.
  for (const pairing of [...pairings].sort((a, b) => b.confidence - a.confidence)) {
    // The type belongs to the key, since documents of different types may have the same id.
    const document = JSON.stringify([pairing.candidate.sourceType, pairing.candidate.sourceId]);
    // A taken document is passed over without ending the search, so a line that lost it can still
    // claim its next best further down.
    if (claims.has(pairing.line.id) || taken.has(document)) continue;
    claims.set(pairing.line.id, pairing);
    taken.add(document);
  }
  return claims;
}
