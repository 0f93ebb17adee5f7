// Keeps every failure of the server itself, so that an administrator can see what went wrong and how healthy the system is.
import { hourMilliseconds } from "../../../../lib/durations.js";
import { database } from "../../database.js";
import { limitOf } from "../../pagination.js";
import { ensureSideTable } from "./sideTables.js";

export type RecordedError = {
  requestId?: string | null;
  method?: string | null;
  path?: string | null;
  status?: number | null;
  code?: unknown;
  message?: string | null;
  stack?: unknown;
  actorId?: number | null;
};

const startedAt = Date.now();

/** Never fails and is never waited for: reporting a failure must not cause another. */
export async function recordError(error: RecordedError): Promise<void> {
  const cut = (value: unknown, length: number) => (value ? String(value).slice(0, length) : null);
  try {
    await ensureSideTable("error_log");
    await database.$executeRaw`
      INSERT INTO error_log (request_id, method, path, status, code, message, stack, actor_id)
      VALUES (${cut(error.requestId, 64)}, ${cut(error.method, 10)}, ${cut(error.path, 512)}, ${error.status || null},
              ${cut(error.code, 80)}, ${cut(error.message, 1024)}, ${cut(error.stack, 8000)}, ${error.actorId || null})`;
  } catch {
    // The failure itself is in the log already.
  }
}

type ErrorRow = {
  id: bigint;
  occurred_at: Date;
  request_id: string | null;
  method: string | null;
  path: string | null;
  status: number | null;
  code: string | null;
  message: string | null;
  actor_id: number | null;
};

/** Newest first, without stacks. Empty where the table cannot be read: this list is looked at when things are broken. */
export async function listErrors(options: { limit?: number; status?: number; sinceHours?: number } = {}) {
  const limit = limitOf(options.limit, 100, 1000);
  const status = options.status || null;
  const since = options.sinceHours ? new Date(Date.now() - options.sinceHours * hourMilliseconds) : null;
  try {
    await ensureSideTable("error_log");
    const rows = await database.$queryRaw<ErrorRow[]>`
      SELECT id, occurred_at, request_id, method, path, status, code, message, actor_id FROM error_log
      WHERE (${status} IS NULL OR status = ${status}) AND (${since} IS NULL OR occurred_at >= ${since})
      ORDER BY occurred_at DESC, id DESC LIMIT ${limit}`;
    return rows.map((row) => ({
      id: Number(row.id),
      occurredAt: row.occurred_at.toISOString(),
      requestId: row.request_id,
      method: row.method,
      path: row.path,
      status: row.status,
      code: row.code,
      message: row.message,
      actorId: row.actor_id,
    }));
  } catch {
    return [];
  }
}

export async function getHealthSummary() {
  const connected = await database.$queryRaw`SELECT 1`.then(
    () => true,
    () => false,
  );
  const errors = { last1h: 0, last24h: 0, server5xx24h: 0 };
  try {
    await ensureSideTable("error_log");
    const [counts] = await database.$queryRaw<{ lastHour: bigint; lastDay: bigint; serverFaults: bigint }[]>`
      SELECT COUNT(CASE WHEN occurred_at >= NOW(3) - INTERVAL 1 HOUR THEN 1 END) AS lastHour,
             COUNT(CASE WHEN occurred_at >= NOW(3) - INTERVAL 1 DAY THEN 1 END) AS lastDay,
             COUNT(CASE WHEN occurred_at >= NOW(3) - INTERVAL 1 DAY AND status >= 500 THEN 1 END) AS serverFaults
      FROM error_log`;
    errors.last1h = Number(counts?.lastHour ?? 0);
    errors.last24h = Number(counts?.lastDay ?? 0);
    errors.server5xx24h = Number(counts?.serverFaults ?? 0);
  } catch {
    // An unreadable table leaves the counts at zero.
  }
  return {
    uptimeSeconds: Math.floor((Date.now() - startedAt) / 1000),
    serverTime: new Date().toISOString(),
    database: { connected },
    errors,
    status: !connected ? "down" : errors.server5xx24h > 0 ? "degraded" : "healthy",
  };
}
