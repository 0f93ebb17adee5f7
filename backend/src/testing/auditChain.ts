// Checks the audit trail as an auditor would: with the stored rows and the published rule for their hashes alone.
import { createHash } from "node:crypto";
import { stableStringify } from "../../../lib/canonicalJson.js";
import { type AnyClient, database } from "../database.js";
import { flushAuditEvents } from "../services/frame/auditStorage.service.js";

type Row = {
  id: string;
  occurred_at: Date;
  action_key: string;
  area_key: string;
  is_success: number;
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

/** A new trail, as of a new database. What earlier tests were still recording is waited for. */
export async function emptyAuditTrail(): Promise<void> {
  await flushAuditEvents();
  await database.$executeRaw`DELETE FROM audit_event_log`;
  await database.$executeRaw`DELETE FROM audit_chain_head`;
}

/** Follows the chain from its head back to its first event. Answers the actions in their order, or what is wrong. */
export async function readAuditChain(client: AnyClient): Promise<{ actions: string[]; fault: string | null }> {
  const rows = await client.$queryRaw<Row[]>`SELECT * FROM audit_event_log`;
  const [head] = await client.$queryRaw<{ hash: string | null }[]>`SELECT hash FROM audit_chain_head`;
  const rowsByHash = new Map(rows.map((row) => [row.hash, row]));
  const actions: string[] = [];
  let link = head?.hash ?? null;
  while (link !== null) {
    const row = rowsByHash.get(link);
    if (!row) return { actions, fault: "an event is missing" };
    if (hashOf(row) !== row.hash) return { actions, fault: "an event was changed" };
    actions.unshift(row.action_key);
    link = row.previous_hash;
  }
  return { actions, fault: actions.length === rows.length ? null : "an event stands outside the chain" };
}

function hashOf(row: Row): string {
  const event = {
    id: row.id,
    at: row.occurred_at.toISOString(),
    action: row.action_key,
    area: row.area_key,
    success: Boolean(row.is_success),
    details: row.details_json === null ? null : JSON.parse(row.details_json),
    actorId: row.actor_id,
    actorName: row.actor_name,
    ip: row.ip_address,
    userAgent: row.user_agent,
    entityType: row.entity_type,
    entityId: row.entity_id,
    previousHash: row.previous_hash,
  };
  return createHash("sha256").update(stableStringify(event)).digest("hex");
}
