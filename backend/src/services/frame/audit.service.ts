// The audit trail: every operation that changes something leaves an event here, and nothing fails because of it.
import { dirname, join } from "node:path";
import { Prisma } from "../../../../generated/prisma/client.js";
import { installationRoot } from "../../../../lib/installationRoot.js";
import { likeText } from "../../database/likeText.js";
import { type AnyClient, database, getActiveClient, getActiveTenantSlug } from "../../database.js";
import { errorMessage, field, internal } from "../../errors.js";
import { logger } from "../../logging.js";
import { limitOf } from "../../pagination.js";
import { isGiven } from "../../requestInput.js";
import { type AuditEvent, buildEvent, type EventDescription } from "./auditEvent.js";
import { append, readFallback } from "./auditStorage.service.js";
import { protectJson } from "./piiStorage.js";

export type EventFilters = {
  limit?: number;
  area?: string;
  action?: string;
  entityType?: string;
  entityId?: number | string | null;
  actorId?: number | null;
  fromDate?: string | Date;
  toDate?: string | Date;
  search?: string;
};

type EventRow = {
  id: string;
  occurred_at: Date;
  action_key: string;
  area_key: string;
  is_success: number | boolean;
  details_json: string | null;
  actor_id: number | null;
  actor_name: string | null;
  ip_address: string | null;
  user_agent: string | null;
  entity_type: string | null;
  entity_id: string | null;
  previous_hash: string | null;
  hash: string;
};

const checkedClients = new WeakSet<AnyClient>();

/**
 * Records what was done, after it was done, whether it succeeded or not. Never throws and never rejects, so callers need
 * not wait for it. Who must know that the event was kept waits and looks for null, which means that it was not.
 */
export function logEvent(description: EventDescription): Promise<AuditEvent | null> {
  try {
    return append(legacyAuditPath(), buildEvent(description)).catch((error) => {
      logger.warn(`[audit] Durable audit write failed: ${field(error, "code") ?? "AUDIT_WRITE_FAILED"}`);
      return null;
    });
  } catch (error) {
    logger.warn(`[audit] logEvent skipped: ${errorMessage(error)}`);
    return Promise.resolve(null);
  }
}

/** Newest first. When the table cannot be read, what the files hold; never a failure. */
export async function getEvents(filters: EventFilters = {}): Promise<AuditEvent[]> {
  const limit = limitOf(filters.limit, 200, 2000);
  try {
    await ensureDbAuditTable();
    const rows = await database.$queryRaw<EventRow[]>`
      SELECT id, occurred_at, action_key, area_key, is_success, details_json, actor_id, actor_name, ip_address, user_agent,
             entity_type, entity_id, previous_hash, hash
      FROM audit_event_log WHERE ${Prisma.join(conditionsOf(filters), " AND ")}
      ORDER BY occurred_at DESC, id DESC LIMIT ${limit}`;
    if (rows.length > 0) return await eventsOf(rows);
  } catch {
    // The files are asked instead.
  }
  try {
    const { events } = await readFallback(legacyAuditPath());
    return events.filter((event) => matches(event, filters)).slice(0, limit);
  } catch {
    return [];
  }
}

/** Each company's database has a folder of its own in the hosted service, so that no event lands in another's chain. */
function legacyAuditPath(): string {
  const chosenFolder = process.env.KELO_AUDIT_DATA_DIR?.trim();
  const desktopSettings = process.env.DESKTOP_ENV_PATH?.trim();
  const slug = getActiveTenantSlug();
  const ofTenant = slug ? ["tenants", slug] : [];
  if (chosenFolder) return join(chosenFolder, ...ofTenant, "audit-log.json");
  if (desktopSettings) return join(dirname(desktopSettings), "audit-data", "audit-log.json");
  return join(installationRoot, "backend", "data", ...ofTenant, "audit-log.json");
}

/** Reading an older table would show people events without their names and records. */
async function ensureDbAuditTable(): Promise<void> {
  const client = getActiveClient();
  if (checkedClients.has(client)) return;
  const [found] = await client.$queryRaw<{ columns: bigint }[]>`
    SELECT COUNT(*) AS columns FROM information_schema.COLUMNS
    WHERE TABLE_SCHEMA = DATABASE() AND TABLE_NAME = 'audit_event_log'
      AND COLUMN_NAME IN ('entity_type', 'entity_id', 'actor_name')`;
  if (Number(found?.columns) !== 3) {
    throw internal("audit_event_log is outdated; deploy all database migrations before starting the application");
  }
  checkedClients.add(client);
}

function conditionsOf(filters: EventFilters): Prisma.Sql[] {
  const { area, action, entityType, entityId, actorId, fromDate, toDate, search } = filters;
  const conditions = [Prisma.sql`TRUE`];
  if (area) conditions.push(Prisma.sql`area_key = ${area}`);
  if (action) conditions.push(Prisma.sql`action_key = ${action}`);
  if (entityType) conditions.push(Prisma.sql`entity_type = ${entityType}`);
  if (isGiven(entityId)) conditions.push(Prisma.sql`entity_id = ${String(entityId)}`);
  if (isGiven(actorId)) conditions.push(Prisma.sql`actor_id = ${Number(actorId)}`);
  if (fromDate) conditions.push(Prisma.sql`occurred_at >= ${new Date(fromDate)}`);
  if (toDate) conditions.push(Prisma.sql`occurred_at <= ${new Date(toDate)}`);
  if (search) {
    const pattern = `%${likeText(search)}%`;
    conditions.push(Prisma.sql`(action_key LIKE ${pattern} OR area_key LIKE ${pattern} OR actor_name LIKE ${pattern}
      OR details_json LIKE ${pattern})`);
  }
  return conditions;
}

function matches(event: AuditEvent, filters: EventFilters): boolean {
  const { area, action, entityType, entityId, actorId, fromDate, toDate, search } = filters;
  const searched = [event.action, event.area, event.actorName, JSON.stringify(event.details)].join("\n").toLowerCase();
  return (
    (!area || event.area === area) &&
    (!action || event.action === action) &&
    (!entityType || event.entityType === entityType) &&
    (!isGiven(entityId) || event.entityId === String(entityId)) &&
    (!isGiven(actorId) || event.actorId === Number(actorId)) &&
    (!fromDate || new Date(event.at) >= new Date(fromDate)) &&
    (!toDate || new Date(event.at) <= new Date(toDate)) &&
    (!search || searched.includes(search.toLowerCase()))
  );
}

async function eventsOf(rows: EventRow[]): Promise<AuditEvent[]> {
  const names = await namesOfActors(rows);
  return rows.map((row) => ({
    id: row.id,
    at: row.occurred_at.toISOString(),
    action: row.action_key,
    area: row.area_key,
    success: Boolean(row.is_success),
    details: detailsOf(row),
    actorId: row.actor_id,
    actorName: row.actor_name || names.get(row.actor_id ?? 0) || null,
    ip: row.ip_address || null,
    userAgent: row.user_agent || null,
    entityType: row.entity_type || null,
    entityId: row.entity_id || null,
    previousHash: row.previous_hash || null,
    hash: row.hash,
  }));
}

/** One damaged row must not hide all the others. */
function detailsOf(row: EventRow): unknown {
  if (row.details_json === null) return null;
  try {
    return protectJson(JSON.parse(row.details_json), true);
  } catch {
    logger.warn("[audit] The details of an event cannot be read.", { eventId: row.id });
    return null;
  }
}

/** Events of earlier versions carry no name: today's has to do. */
async function namesOfActors(rows: EventRow[]): Promise<Map<number, string>> {
  const nameless = new Set(rows.flatMap((row) => (row.actor_id && !row.actor_name ? [row.actor_id] : [])));
  if (nameless.size === 0) return new Map();
  try {
    const users = await database.user.findMany({
      where: { id: { in: [...nameless] } },
      select: { id: true, name: true, email: true },
    });
    return new Map(users.map(({ id, name, email }) => [id, name?.trim() || email.trim()]));
  } catch {
    return new Map();
  }
}
