// How far from today a posting may be dated, counted in the company's calendar days.
import { dayMilliseconds } from "../../../../lib/durations.js";
import { badRequest, serviceUnavailable } from "../../errors.js";
import { isGiven } from "../../requestInput.js";
import { accountingDateKey, instantOrNull } from "./accountingDate.service.js";

/**
 * Compares two calendar days, not two moments: the posting's day and today's are both taken in the
 * company's timezone, and their signed difference is held against the two limits. A date outside
 * the window comes back as a verdict with a message, while an unreadable date or an unusable limit
 * throws.
 */
export type PostingDateVerdict =
  { ok: true; deltaDays: number } | { ok: false; reason: "future" | "backdated"; message: string };

export function evaluatePostingDate({
  date,
  now = new Date(),
  maxFutureDays = 1,
  maxBackdateDays,
  timezone = "UTC",
}: {
  date?: unknown;
  now?: Date;
  maxFutureDays?: unknown;
  /** Without one, only locked periods keep postings out of the past. */
  maxBackdateDays?: unknown;
  timezone?: string;
}): PostingDateVerdict {
  const futureLimit = requireLimit("future", maxFutureDays);
  // Infinity makes the backdate check below unreachable. Null is not undefined, so it goes to
  // requireLimit and is refused.
  const backdateLimit = maxBackdateDays === undefined ? Infinity : requireLimit("backdate", maxBackdateDays);
  const day = accountingDateKey(postingInstantOrKey(date, now), timezone);
  // Half past eleven last night and half past midnight today are an hour apart but give -1.
  const deltaDays = Math.round((Date.parse(day) - Date.parse(accountingDateKey(now, timezone))) / dayMilliseconds);

  if (deltaDays > futureLimit) {
    return {
      ok: false,
      reason: "future",
      message: `Posting date is ${deltaDays} day(s) in the future. Posting dates cannot be more than ${futureLimit} day(s) ahead of today.`,
    };
  }
  // With a limit of 30, -30 still passes and -31 is refused.
  if (deltaDays < -backdateLimit) {
    return {
      ok: false,
      reason: "backdated",
      message: `Posting date is backdated ${-deltaDays} day(s), beyond the allowed ${backdateLimit}-day window. Post into an open current period instead.`,
    };
  }
  return { ok: true, deltaDays };
}

/** The moment of a posting for the ledger's own calendar. A day alone is its midnight in UTC. */
export function postingInstant(date: unknown): Date {
  const instant = instantOrNull(postingInstantOrKey(date, new Date()));
  if (!instant) throw badRequest("Invalid date");
  return instant;
}

function postingInstantOrKey(date: unknown, now: Date): unknown {
  if (!isGiven(date)) return now;
  if (!instantOrNull(date)) throw badRequest("Invalid date");
  // Hands back the value as given: 2026-03-01 turned into midnight UTC first would fall on 28
  // February in New York.
  return date;
}

function requireLimit(name: "future" | "backdate", limit: unknown): number {
  // Number() turns null and "" into 0, which would pass as a real limit of no days.
  const days = limit === null || limit === "" ? Number.NaN : Number(limit);
  if (Number.isInteger(days) && days >= 0) return days;
  throw serviceUnavailable(
    `The ${name} posting-date limit must be a non-negative whole number of days. Correct the posting policy configuration before posting.`,
    { code: "POSTING_POLICY_INVALID" },
  );
}
