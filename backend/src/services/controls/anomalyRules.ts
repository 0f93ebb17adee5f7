// What makes a posted journal worth a second look. The rules only point to it: a flagged journal may be perfectly right.
import type { Decimal } from "decimal.js";
import { round } from "../../../../lib/money.js";

type Amount = Decimal | number | string;
export type ScoredLine = { accountId: number; vendorId?: number | null; debit: Amount; credit: Amount };
export type RecentLine = { vendorId: number; amount: Amount; journalEntryId: number; postingDate: Date };

export type AnomalyPolicy = {
  /** A line of this amount or more is out of policy; zero switches the rule off. */
  outOfPolicyAmountThreshold: number;
  duplicatePaymentWindowDays: number;
  /** Open from this hour up to, but not including, the other. */
  businessHoursStart: number;
  /**
   * The range does not wrap round midnight, so the start must lie below this hour: 22 and 6 would
   * put each hour of the day outside.
   */
  businessHoursEnd: number;
  flagWeekends: boolean;
  flagThreshold: number;
  /** Accounts that should not meet in one journal. */
  flaggedPairs: unknown[];
};

/**
 * Taken from the keys of the weight table, so a rule cannot name a severity that has no weight.
 */
type Severity = keyof typeof SEVERITY_WEIGHT;
export type Trigger = { rule: string; severity: Severity; detail: string };

/** The moment of the posting on the company's own clock. */
export type LocalTime = { weekday: string; hour: number };

const SEVERITY_WEIGHT = { high: 50, medium: 25, low: 10 };

export const DEFAULT_POLICY: AnomalyPolicy = {
  outOfPolicyAmountThreshold: 10_000,
  duplicatePaymentWindowDays: 3,
  businessHoursStart: 8,
  businessHoursEnd: 18,
  flagWeekends: true,
  flagThreshold: 25,
  flaggedPairs: [],
};

/**
 * Runs the four rules independently of each other and adds up the weights of those that fire. A
 * policy may be partial: a key left out keeps its default, while a given flaggedPairs replaces the
 * default list as a whole. Without a local time the off-hours rule is left out, and without
 * recentSimilar no duplicate can be found.
 */
export function evaluateJournal(given: {
  lines: readonly ScoredLine[];
  at: LocalTime | null;
  recentSimilar?: readonly RecentLine[];
  policy?: Partial<AnomalyPolicy>;
}): { score: number; triggers: Trigger[] } {
  const policy = { ...DEFAULT_POLICY, ...given.policy };
  const triggers = [
    checkDuplicatePayment(given.lines, given.recentSimilar ?? []),
    checkOutOfPolicyAmount(given.lines, policy),
    checkUnusualCombination(given.lines, policy),
    given.at && checkOffHoursActivity(given.at, policy),
  ].filter((trigger) => trigger !== null);
  // A repeated payment (50) on a weekday evening (25) scores 75. All four rules at their highest
  // would give 50 + 50 + 25 + 50 = 175, hence the cap at 100 below.
  const score = triggers.reduce((sum, { severity }) => sum + SEVERITY_WEIGHT[severity], 0);
  return { score: Math.min(100, score), triggers };
}

/**
 * Looks up each line by vendor and rounded amount among the recent ones. No dates are compared
 * here: whatever recentSimilar holds counts as recent, so the caller must choose its period.
 */
function checkDuplicatePayment(lines: readonly ScoredLine[], recentSimilar: readonly RecentLine[]): Trigger | null {
  // Amounts may come as Decimal, number or text. Rounding both sides alike lets "250.00" and 250
  // for vendor 7 meet under one key.
  const keyOf = (vendorId: number, amount: Amount) => `${vendorId}:${round(amount)}`;
  const earlier = new Map<string, RecentLine>();
  for (const line of recentSimilar) {
    const key = keyOf(line.vendorId, line.amount);
    // The first line with a key wins, so the order of recentSimilar decides which journal the
    // detail names.
    if (!earlier.has(key)) earlier.set(key, line);
  }
  for (const line of lines) {
    const amount = amountOf(line);
    // Lines without a vendor or with a zero amount are passed over.
    const repeated = line.vendorId && amount > 0 ? earlier.get(keyOf(line.vendorId, amount)) : undefined;
    if (!repeated) continue;
    const posted = repeated.postingDate.toISOString().slice(0, 10);
    const detail = `Same vendor and amount (${amount.toFixed(2)}) as journal #${repeated.journalEntryId}, posted ${posted}`;
    // The first repeated line ends the search, so several of them in one journal still add 50 only
    // once.
    return { rule: "duplicate_payment", severity: "high", detail };
  }
  return null;
}

function checkOutOfPolicyAmount(
  lines: readonly ScoredLine[],
  { outOfPolicyAmountThreshold: threshold }: AnomalyPolicy,
): Trigger | null {
  // The largest single line counts, not the journal's total. Starting from 0 gives a journal
  // without lines a result too. With a threshold of 10,000, a line of 10,000 is medium and one of
  // 20,000 is high.
  const largest = lines.reduce((most, line) => Math.max(most, amountOf(line)), 0);
  if (threshold <= 0 || largest < threshold) return null;
  return {
    rule: "out_of_policy_amount",
    severity: largest >= 2 * threshold ? "high" : "medium",
    detail: `A line amount (${largest.toFixed(2)}) exceeds the ${threshold.toFixed(2)} policy threshold`,
  };
}

function checkUnusualCombination(lines: readonly ScoredLine[], { flaggedPairs }: AnomalyPolicy): Trigger | null {
  const accounts = new Set(lines.map(({ accountId }) => accountId));
  // The pairs are of unknown shape, so an entry that is not a list is skipped, and Number lets an
  // account id kept as the text "12" match 12.
  const isHere = (pair: unknown): pair is unknown[] =>
    Array.isArray(pair) && accounts.has(Number(pair[0])) && accounts.has(Number(pair[1]));
  const found = flaggedPairs.find(isHere);
  if (!found) return null;
  const [a, b] = found;
  const detail = `Accounts ${a} and ${b} were flagged as an unusual combination and both appear in this journal`;
  return { rule: "unusual_gl_combination", severity: "medium", detail };
}

/**
 * Saturday at 20:00 meets both conditions and is high with the default policy; Saturday at 10:00
 * or Tuesday at 20:00 meets one and is medium.
 */
function checkOffHoursActivity({ weekday, hour }: LocalTime, policy: AnomalyPolicy): Trigger | null {
  // The weekday must come as the short English name, since the comparison is by exact text.
  const isWeekend = policy.flagWeekends && ["Sat", "Sun"].includes(weekday);
  const isOutside = hour < policy.businessHoursStart || hour >= policy.businessHoursEnd;
  if (!isWeekend && !isOutside) return null;
  const time = `${String(hour).padStart(2, "0")}:00`;
  return {
    rule: "off_hours_activity",
    severity: isWeekend && isOutside ? "high" : "medium",
    detail: isWeekend ? "Posted on a weekend" : `Posted outside business hours (${time} local)`,
  };
}

/** Only one side of a line carries an amount. */
function amountOf({ debit, credit }: ScoredLine): number {
  return Math.max(round(debit), round(credit));
}
