// Journals that come round every month or year: keyed once as a template, and written for each occurrence when someone asks.
import { booleanOf } from "../../../../lib/booleanOf.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { database, type TransactionClient } from "../../database.js";
import { badRequest } from "../../errors.js";
import { toPublicError } from "../../middleware/error.middleware.js";
import { readText, recordIdOrNull } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { ensureSideTable } from "../frame/sideTables.js";
import { companyAccountingDateKey } from "./accountingDate.service.js";
import { afterPosting, createJournal, runJournalCreateWithNumberRetry } from "./gl.service.js";
import type { JournalLineInput } from "./journalInput.js";
import { computeNextRunDate, type Frequency, readFrequency } from "./recurrence.js";

export type RecurringTemplate = {
  id: number;
  legalEntityId: number | null;
  kind: string;
  name: string;
  payload: { description?: unknown; lines: JournalLineInput[] };
  frequency: Frequency;
  interval: number;
  /** Days of the company, "YYYY-MM-DD". */
  startDate: string;
  nextRunDate: string;
  endDate: string | null;
  autoPost: boolean;
  status: "active" | "paused" | "completed";
  runCount: number;
  lastRunAt: string | null;
};

type TemplateRow = Omit<RecurringTemplate, "payload" | "autoPost" | "lastRunAt"> & {
  payload: RecurringTemplate["payload"] | string;
  autoPost: number | boolean;
  lastRunAt: Date | null;
};

const table = "recurring_transaction";
const longestName = 200;
/** For each template in one run; the rest follow on the next. */
const mostOccurrences = 240;

export async function createRecurring(
  input: Record<string, unknown> & { legalEntityId?: number | null; createdByUserId?: number | null },
): Promise<RecurringTemplate> {
  const legalEntityId = input.legalEntityId ?? (await getDefaultLegalEntityId());
  const name = readText(input.name, "name");
  if (!name) throw badRequest("name is required");
  if (name.length > longestName) throw badRequest(`name must have at most ${longestName} characters`);
  const frequency = readFrequency(input.frequency);
  const { kind = "journal", payload } = input;
  if (kind !== "journal") throw badRequest(`Unsupported recurring kind: ${readText(kind, "kind")}`);
  if (!isRecord(payload) || !Array.isArray(payload.lines) || payload.lines.length < 2) {
    throw badRequest("A journal template needs a payload with at least 2 lines");
  }
  const startDate = await companyAccountingDateKey({ legalEntityId, value: input.startDate, label: "startDate" });
  const endDate = input.endDate
    ? await companyAccountingDateKey({ legalEntityId, value: input.endDate, label: "endDate" })
    : null;
  const interval = Math.min(1200, Math.max(1, Math.trunc(Number(input.interval)) || 1));

  await ensureSideTable(table);
  const id = await database.$transaction(async (transaction) => {
    await transaction.$executeRaw`
      INSERT INTO recurring_transaction
        (legal_entity_id, name, payload_json, frequency, interval_count, start_date, next_run_date, end_date, auto_post, created_by_user_id)
      VALUES (${legalEntityId}, ${name}, ${JSON.stringify(payload)}, ${frequency}, ${interval}, ${startDate}, ${startDate},
        ${endDate}, ${Boolean(booleanOf(input.autoPost))}, ${input.createdByUserId ?? null})`;
    const [created] = await transaction.$queryRaw<{ id: bigint }[]>`SELECT LAST_INSERT_ID() AS id`;
    return Number(created?.id);
  });
  const [template] = (await listRecurring({ legalEntityId })).filter((listed) => listed.id === id);
  if (!template) throw new Error("The new recurring journal cannot be read back.");
  return template;
}

/** Those of older versions belong to no company, and every book sees them. */
export async function listRecurring(
  options: { legalEntityId?: number | null; includeInactive?: boolean } = {},
): Promise<RecurringTemplate[]> {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  await ensureSideTable(table);
  const rows = await database.$queryRaw<TemplateRow[]>`
    SELECT id, legal_entity_id AS legalEntityId, kind, name, payload_json AS payload, frequency, interval_count AS \`interval\`,
      DATE_FORMAT(start_date, '%Y-%m-%d') AS startDate, DATE_FORMAT(next_run_date, '%Y-%m-%d') AS nextRunDate,
      DATE_FORMAT(end_date, '%Y-%m-%d') AS endDate, auto_post AS autoPost, status, run_count AS runCount, last_run_at AS lastRunAt
    FROM recurring_transaction
    WHERE (legal_entity_id = ${legalEntityId} OR legal_entity_id IS NULL)
      AND (${options.includeInactive ?? true} OR status = 'active')
    ORDER BY next_run_date, id DESC`;
  return rows.map(({ payload, autoPost, lastRunAt, ...row }) => ({
    ...row,
    payload: typeof payload === "string" ? JSON.parse(payload) : payload,
    autoPost: Boolean(autoPost),
    lastRunAt: lastRunAt?.toISOString() ?? null,
  }));
}

export async function setStatus({ id, status }: { id: unknown; status: unknown }): Promise<{ ok: true }> {
  if (status !== "active" && status !== "paused") throw badRequest("status must be active or paused");
  const legalEntityId = await getDefaultLegalEntityId();
  await ensureSideTable(table);
  await database.$executeRaw`
    UPDATE recurring_transaction SET status = ${status}, updated_at = NOW(3)
    WHERE id = ${recordIdOrNull(id)} AND (legal_entity_id = ${legalEntityId} OR legal_entity_id IS NULL)`;
  return { ok: true };
}

/** The journals that it has written stay. */
export async function deleteRecurring({ id }: { id: unknown }): Promise<{ ok: true }> {
  const legalEntityId = await getDefaultLegalEntityId();
  await ensureSideTable(table);
  await database.$executeRaw`
    DELETE FROM recurring_transaction
    WHERE id = ${recordIdOrNull(id)} AND (legal_entity_id = ${legalEntityId} OR legal_entity_id IS NULL)`;
  return { ok: true };
}

/** Writes every occurrence up to a day that has not been written yet. */
export async function runDue(options: { legalEntityId?: number | null; asOf?: unknown } = {}) {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  const ranAt = await companyAccountingDateKey({ legalEntityId, value: options.asOf, label: "asOf" });
  const active = await listRecurring({ legalEntityId, includeInactive: false });
  const results = [];
  for (const template of active.filter(({ nextRunDate }) => nextRunDate <= ranAt)) {
    results.push(await runTemplate(legalEntityId, template, ranAt));
  }
  const generated = results.reduce((sum, result) => sum + result.generated, 0);
  return { ranAt, dueCount: results.length, generated, results };
}

async function runTemplate(legalEntityId: number, template: RecurringTemplate, ranAt: string) {
  const { id, name, endDate } = template;
  const lastDay = endDate && endDate < ranAt ? endDate : ranAt;
  let nextRunDate = template.nextRunDate;
  let generated = 0;
  let error: string | null = null;
  while (nextRunDate <= lastDay && generated < mostOccurrences) {
    try {
      const day = nextRunDate;
      const following = await runJournalCreateWithNumberRetry(() => writeOccurrence(legalEntityId, template, day));
      // Another run has taken this occurrence, and goes on from there.
      if (following === null) break;
      nextRunDate = following;
      generated += 1;
    } catch (failure) {
      error = toPublicError(failure).body.message;
      break;
    }
  }
  const status = endDate !== null && nextRunDate > endDate ? "completed" : "active";
  await database.$executeRaw`
    UPDATE recurring_transaction SET status = ${status}, last_run_at = NOW(3), updated_at = NOW(3)
    WHERE id = ${id} AND next_run_date = ${nextRunDate} AND status = 'active'`;
  return { id, name, generated, nextRunDate, error };
}

/**
 * The journal and the template's next day are written together, so that no occurrence is written twice or left out: not by two
 * runs at once, and not by a stop in between. Answers the next day, or null when the occurrence is not due any more.
 */
async function writeOccurrence(
  legalEntityId: number,
  template: RecurringTemplate,
  day: string,
): Promise<string | null> {
  const following = computeNextRunDate(day, template.frequency, template.interval);
  const journal = await database.$transaction(async (transaction) => {
    if (!(await claimOccurrence(transaction, template.id, day))) return null;
    const { description, lines } = template.payload;
    const written = await createJournal(
      {
        legalEntityId: template.legalEntityId ?? legalEntityId,
        postingDate: day,
        description: description || `Recurring: ${template.name}`,
        lines,
        postNow: template.autoPost,
        referenceType: "recurring",
        referenceId: template.id,
      },
      { transaction, deferPostEffects: true },
    );
    await transaction.$executeRaw`
      UPDATE recurring_transaction SET next_run_date = ${following}, run_count = run_count + 1 WHERE id = ${template.id}`;
    return written;
  });
  if (journal?.status === "posted") await afterPosting(journal);
  return journal && following;
}

async function claimOccurrence(transaction: TransactionClient, id: number, day: string): Promise<boolean> {
  const due = await transaction.$queryRaw<unknown[]>`
    SELECT id FROM recurring_transaction WHERE id = ${id} AND next_run_date = ${day} AND status = 'active' FOR UPDATE`;
  return due.length > 0;
}
