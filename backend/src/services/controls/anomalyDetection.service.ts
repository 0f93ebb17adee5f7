// Looks at each journal after it was posted, and puts the unusual ones on a list for somebody to review.
import type { Decimal } from "decimal.js";
import { Prisma } from "../../../../generated/prisma/client.js";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { logEvent } from "../frame/audit.service.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { ensureSideTable } from "../frame/sideTables.js";
import { timezoneOrDefault } from "../ledger/accountingDate.service.js";
import {
  type AnomalyPolicy,
  DEFAULT_POLICY,
  evaluateJournal,
  type LocalTime,
  type RecentLine,
  type ScoredLine,
  type Trigger,
} from "./anomalyRules.js";

type PostedJournal = {
  id: number;
  legalEntityId: number;
  postingDate: Date;
  referenceType: string | null;
  referenceId: number | null;
  lines: readonly ScoredLine[];
};

type PolicyRow = {
  legal_entity_id: number | null;
  out_of_policy_amount_threshold: Decimal;
  duplicate_payment_window_days: number;
  business_hours_start: number;
  business_hours_end: number;
  flag_weekends: boolean | number;
  flag_threshold: number;
  flagged_pairs_json: unknown;
};

type ExceptionRow = {
  id: number;
  journalEntryId: number;
  entryNumber: string | null;
  referenceType: string | null;
  referenceId: number | null;
  score: number;
  triggers: unknown;
  status: string;
  dispositionNotes: string | null;
  dispositionByUserId: number | null;
  dispositionByName: string | null;
  dispositionAt: Date | null;
  createdAt: Date | null;
};

const statuses = ["open", "dismissed", "escalated"];
/** Making one costs more than all else that a posted journal is checked for. */
const clocks = new Map<string, Intl.DateTimeFormat>();

/** For the ledger, after the posting is certain. A failure here must not reach whoever posted. */
export async function evaluateAndFlag({
  journal,
  legalEntityId = journal.legalEntityId,
  at = new Date(),
}: {
  journal: PostedJournal;
  legalEntityId?: number;
  at?: Date;
}): Promise<{ flagged: boolean; score: number; triggers: Trigger[] } | null> {
  if (!journal.id || journal.lines.length === 0) return null;
  const { policy, timezone } = await readPolicy(legalEntityId);
  const { score, triggers } = evaluateJournal({
    ...{ lines: journal.lines, policy, at: localTime(at, timezone) },
    recentSimilar: await recentVendorLines(legalEntityId, journal, policy.duplicatePaymentWindowDays),
  });
  if (score < policy.flagThreshold || triggers.length === 0) return { flagged: false, score, triggers };

  await ensureSideTable("transaction_exception");
  await database.$executeRaw`
    INSERT INTO transaction_exception (legal_entity_id, journal_entry_id, reference_type, reference_id, score, triggers_json)
    VALUES (${legalEntityId}, ${journal.id}, ${journal.referenceType}, ${journal.referenceId}, ${score},
            ${JSON.stringify(triggers)}) AS found
    ON DUPLICATE KEY UPDATE score = found.score, triggers_json = found.triggers_json`;
  const details = { journalId: journal.id, score, rules: triggers.map(({ rule }) => rule) };
  const subject = { area: "compliance", entityType: "journalEntry", entityId: journal.id };
  void logEvent({ ...subject, action: "flagTransactionException", details });
  return { flagged: true, score, triggers };
}

export async function getPolicy(given: { legalEntityId?: number } = {}) {
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  return { legalEntityId, ...(await readPolicy(legalEntityId)).policy };
}

/** With the zone of the company's working hours, in one question: whoever posts a journal waits for the answer. */
async function readPolicy(legalEntityId: number): Promise<{ policy: AnomalyPolicy; timezone: string }> {
  await ensureSideTable("anomaly_policy");
  const [row] = await database.$queryRaw<(PolicyRow & { timezone: string | null })[]>`
    SELECT company.policySettings ->> '$.sections.regional.timezone' AS timezone, policy.*
    FROM LegalEntity AS company LEFT JOIN anomaly_policy AS policy ON policy.legal_entity_id = company.id
    WHERE company.id = ${legalEntityId}`;
  const timezone = timezoneOrDefault(row?.timezone);
  return { policy: row?.legal_entity_id ? policyOf(row) : DEFAULT_POLICY, timezone };
}

function policyOf(row: PolicyRow): AnomalyPolicy {
  return {
    outOfPolicyAmountThreshold: Number(row.out_of_policy_amount_threshold),
    duplicatePaymentWindowDays: row.duplicate_payment_window_days,
    businessHoursStart: row.business_hours_start,
    businessHoursEnd: row.business_hours_end,
    flagWeekends: Boolean(row.flag_weekends),
    flagThreshold: row.flag_threshold,
    flaggedPairs: Array.isArray(row.flagged_pairs_json) ? row.flagged_pairs_json : [],
  };
}

/** What is not given stays as it is. */
export async function updatePolicy(given: Record<string, unknown> & { legalEntityId?: number }) {
  const { legalEntityId, ...current } = await getPolicy(given);
  const policy: AnomalyPolicy = {
    outOfPolicyAmountThreshold: numberOr(given, "outOfPolicyAmountThreshold", current, 1e13),
    duplicatePaymentWindowDays: numberOr(given, "duplicatePaymentWindowDays", current),
    businessHoursStart: numberOr(given, "businessHoursStart", current),
    businessHoursEnd: numberOr(given, "businessHoursEnd", current),
    flagThreshold: numberOr(given, "flagThreshold", current),
    flagWeekends: Boolean(given.flagWeekends ?? current.flagWeekends),
    flaggedPairs: Array.isArray(given.flaggedPairs) ? given.flaggedPairs : current.flaggedPairs,
  };
  const { businessHoursStart: start, businessHoursEnd: end } = policy;
  if (start < 0 || start >= 24) throw badRequest("businessHoursStart must be 0-23");
  if (end <= 0 || end > 24) throw badRequest("businessHoursEnd must be 1-24");
  if (start >= end) throw badRequest("businessHoursStart must be before businessHoursEnd");
  if (Array.isArray(given.flaggedPairs)) await requireOwnAccounts(legalEntityId, given.flaggedPairs);

  await database.$executeRaw`
    INSERT INTO anomaly_policy (legal_entity_id, out_of_policy_amount_threshold, duplicate_payment_window_days,
                                business_hours_start, business_hours_end, flag_weekends, flag_threshold, flagged_pairs_json)
    VALUES (${legalEntityId}, ${policy.outOfPolicyAmountThreshold}, ${policy.duplicatePaymentWindowDays}, ${start}, ${end},
            ${policy.flagWeekends}, ${policy.flagThreshold}, ${JSON.stringify(policy.flaggedPairs)}) AS given
    ON DUPLICATE KEY UPDATE out_of_policy_amount_threshold = given.out_of_policy_amount_threshold,
      duplicate_payment_window_days = given.duplicate_payment_window_days, business_hours_start = given.business_hours_start,
      business_hours_end = given.business_hours_end, flag_weekends = given.flag_weekends,
      flag_threshold = given.flag_threshold, flagged_pairs_json = given.flagged_pairs_json`;
  return getPolicy({ legalEntityId });
}

export async function listExceptions(given: { legalEntityId?: number; status?: unknown } = {}) {
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  const status = statuses.find((known) => known === given.status);
  return readExceptions(legalEntityId, status ? Prisma.sql`found.status = ${status}` : Prisma.sql`TRUE`);
}

export async function getException(given: { legalEntityId?: number; exceptionId: number }) {
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  const [exception] = await readExceptions(legalEntityId, Prisma.sql`found.id = ${given.exceptionId}`);
  if (!exception) throw notFound("Transaction exception not found");
  return exception;
}

export async function updateDisposition(given: {
  legalEntityId?: number;
  exceptionId: number;
  status: unknown;
  notes: string | null;
  dispositionByUserId: number | null;
}) {
  const { status, notes, dispositionByUserId, exceptionId } = given;
  if (!statuses.some((known) => known === status)) throw badRequest(`Invalid status: ${status}`);
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  await getException({ legalEntityId, exceptionId });
  await database.$executeRaw`
    UPDATE transaction_exception
    SET status = ${status}, disposition_notes = ${notes}, disposition_by_user_id = ${dispositionByUserId},
        disposition_at = ${new Date()}
    WHERE id = ${exceptionId} AND legal_entity_id = ${legalEntityId}`;
  return getException({ legalEntityId, exceptionId });
}

async function readExceptions(legalEntityId: number, condition: Prisma.Sql) {
  await ensureSideTable("transaction_exception");
  const rows = await database.$queryRaw<ExceptionRow[]>`
    SELECT found.id, found.journal_entry_id AS journalEntryId, entry.entryNumber, found.reference_type AS referenceType,
           found.reference_id AS referenceId, found.score, found.triggers_json AS triggers, found.status,
           found.disposition_notes AS dispositionNotes, found.disposition_by_user_id AS dispositionByUserId,
           reviewer.name AS dispositionByName, found.disposition_at AS dispositionAt, found.created_at AS createdAt
    FROM transaction_exception AS found
    JOIN JournalEntry AS entry ON entry.id = found.journal_entry_id
    LEFT JOIN User AS reviewer ON reviewer.id = found.disposition_by_user_id
    WHERE found.legal_entity_id = ${legalEntityId} AND ${condition}
    ORDER BY found.created_at DESC, found.id DESC`;
  return rows.map((row) => ({ ...row, triggers: Array.isArray(row.triggers) ? row.triggers : [] }));
}

/** Payments to the journal's vendors in the days before it, and whatever else was posted to them. */
async function recentVendorLines(
  legalEntityId: number,
  { id, postingDate, lines }: PostedJournal,
  windowDays: number,
): Promise<RecentLine[]> {
  const vendorIds = [...new Set(lines.flatMap(({ vendorId }) => vendorId ?? []))];
  if (vendorIds.length === 0) return [];
  return database.$queryRaw`
    SELECT line.vendorId, GREATEST(line.debit, line.credit) AS amount, entry.id AS journalEntryId, entry.postingDate
    FROM JournalLine AS line JOIN JournalEntry AS entry ON entry.id = line.entryId
    WHERE line.vendorId IN (${Prisma.join(vendorIds)}) AND entry.legalEntityId = ${legalEntityId}
      AND entry.status = 'posted' AND entry.id <> ${id}
      AND entry.postingDate BETWEEN ${new Date(postingDate.getTime() - windowDays * dayMilliseconds)} AND ${postingDate}
    ORDER BY entry.postingDate, line.id`;
}

/** Working hours are those of the company, wherever the server stands. */
function localTime(at: Date, timeZone: string): LocalTime | null {
  if (Number.isNaN(at.getTime())) return null;
  const clock =
    clocks.get(timeZone) ??
    new Intl.DateTimeFormat("en-US", { timeZone, weekday: "short", hour: "numeric", hourCycle: "h23" });
  clocks.set(timeZone, clock);
  const { weekday = "", hour } = Object.fromEntries(clock.formatToParts(at).map(({ type, value }) => [type, value]));
  return { weekday, hour: Number(hour) };
}

async function requireOwnAccounts(legalEntityId: number, pairs: unknown[]): Promise<void> {
  const ids = pairs.flatMap((pair) => (Array.isArray(pair) && pair.length >= 2 ? pair.slice(0, 2).map(Number) : [0]));
  if (!ids.every((id) => Number.isSafeInteger(id) && id > 0))
    throw badRequest("Each flagged pair must name two accounts");
  const distinct = [...new Set(ids)];
  const own = await database.account.count({ where: { legalEntityId, id: { in: distinct } } });
  if (own !== distinct.length) throw notFound("An account of a flagged pair was not found");
}

function numberOr(
  given: Record<string, unknown>,
  name: keyof AnomalyPolicy,
  current: AnomalyPolicy,
  limit = 36_500,
): number {
  const value = given[name] ?? current[name];
  const amount = typeof value === "number" || (typeof value === "string" && value.trim()) ? Number(value) : Number.NaN;
  if (!(Math.abs(amount) <= limit)) throw badRequest(`${name} must be a number`);
  return amount;
}
