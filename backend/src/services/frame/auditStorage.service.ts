// Puts each audit event into the one chain of its database, or into the recovery journal while the database cannot take it.
import { setTimeout as wait } from "node:timers/promises";
import { Prisma } from "../../../../generated/prisma/client.js";
import { isDeadlock } from "../../database/undoneTransactions.js";
import {
  type DatabaseClient,
  database,
  getActiveClient,
  getActiveTenantSlug,
  type TransactionClient,
} from "../../database.js";
import { field } from "../../errors.js";
import { canOpenTransaction } from "../../inTransaction.js";
import { logger } from "../../logging.js";
import { sha256Hex } from "../../security/digest.js";
import { type AuditEvent, type ChainedEvent, chainEvent, type UnchainedEvent } from "./auditEvent.js";
import { appendToJournal, journalPathOf, readJournal, readLegacyEvents, readPending } from "./auditFiles.js";
import { enqueue, flush } from "./auditWitness.service.js";

type ChainHead = {
  hash: string | null;
  legacyImported: boolean;
  fallbackOffset: bigint;
  fallbackFile: string | null;
};

const attempts = 3;
const rowsPerInsert = 500;

type Links = ReadonlyMap<string, Pick<ChainedEvent, "previousHash" | "hash">>;
/** Takes events until its turn comes. */
type Batch = { events: UnchainedEvent[]; stored: Promise<Links> };

const pendingAppends = new Set<Promise<unknown>>();
const openBatches = new WeakMap<DatabaseClient, Batch>();
const latestBatches = new WeakMap<DatabaseClient, Promise<unknown>>();

/** Answers the event as it was stored, or as it was journalled; fails only when neither could be done. */
export function append(legacyPath: string, event: UnchainedEvent): Promise<AuditEvent> {
  const appended = store(legacyPath, event);
  pendingAppends.add(appended);
  const settle = () => pendingAppends.delete(appended);
  appended.then(settle, settle);
  return appended;
}

/** Resolves when every event recorded so far has found its place, or has failed to. */
export async function flushAuditEvents(): Promise<void> {
  await Promise.allSettled([...pendingAppends]);
}

export async function getHeadHash(): Promise<string | null> {
  const [head] = await database.$queryRaw<{ hash: string | null }[]>`SELECT hash FROM audit_chain_head WHERE id = 1`;
  return head?.hash ?? null;
}

/** What the files know of the trail, for when the database cannot be asked. */
export async function readFallback(legacyPath: string): Promise<{ events: AuditEvent[] }> {
  const legacyEvents = await readLegacyEvents(legacyPath);
  const events = new Map<string, AuditEvent>();
  for (const event of [...(await readJournal(journalPathOf(legacyPath))), ...legacyEvents]) {
    if (!events.has(event.id)) events.set(event.id, event);
  }
  return { events: [...events.values()] };
}

async function store(legacyPath: string, event: UnchainedEvent): Promise<AuditEvent> {
  try {
    return await appendCore(legacyPath, event);
  } catch {
    await appendToJournal(journalPathOf(legacyPath), event);
    logger.warn("[audit] Database audit unavailable; event persisted to the recovery journal.");
    return { ...event, previousHash: null, hash: null, pending: true };
  }
}

async function appendCore(legacyPath: string, event: UnchainedEvent): Promise<ChainedEvent> {
  const client = getActiveClient();
  // Inside somebody's transaction the event stands or falls with what it tells of, so the witness must not hear of it yet.
  if (!canOpenTransaction(client)) return linked(event, await extendChain(client, legacyPath, [event]));
  const chained = linked(event, await storeWithOthers(client, legacyPath, event));
  try {
    await flush(client);
  } catch (error) {
    const code = field(error, "code") ?? "WITNESS_DELIVERY_PENDING";
    logger.warn(`[audit-witness] Event remains in the durable outbox: ${code}`);
  }
  return chained;
}

/**
 * Events that come while others are being stored are stored together after them. Each in a transaction of its own, all
 * waiting for the one head of the chain, they would take every connection from those who work with the books.
 */
function storeWithOthers(client: DatabaseClient, legacyPath: string, event: UnchainedEvent): Promise<Links> {
  const open = openBatches.get(client);
  if (open) {
    open.events.push(event);
    return open.stored;
  }
  const events = [event];
  const turn = latestBatches.get(client) ?? Promise.resolve();
  const stored = turn.then(() => {
    openBatches.delete(client);
    return storeBatch(legacyPath, events);
  });
  openBatches.set(client, { events, stored });
  latestBatches.set(
    client,
    stored.catch(() => undefined),
  );
  return stored;
}

async function storeBatch(legacyPath: string, events: UnchainedEvent[]): Promise<Links> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await database.$transaction((transaction) => extendChain(transaction, legacyPath, events), {
        timeout: 60_000,
      });
    } catch (error) {
      if (attempt === attempts || !isDeadlock(error)) throw error;
      await wait(attempt * 10);
    }
  }
}

async function extendChain(
  transaction: TransactionClient,
  legacyPath: string,
  events: UnchainedEvent[],
): Promise<Links> {
  const journalPath = journalPathOf(legacyPath);
  const journalMark = sha256Hex(journalPath);
  const head = await lockHead(transaction);
  const headHash = head.legacyImported ? head.hash : await importLegacyEvents(transaction, legacyPath);
  const from = head.fallbackFile === journalMark ? Number(head.fallbackOffset) : 0;
  const { events: backlog, position } = await readPending(journalPath, from);

  const { links, newHead } = await chainNewEvents(transaction, [...backlog, ...events], headHash);
  await transaction.$executeRaw`
    UPDATE audit_chain_head
    SET hash = ${newHead}, legacyImported = TRUE, fallbackOffset = ${position}, fallbackFile = ${journalMark}
    WHERE id = 1`;
  return links;
}

function linked(event: UnchainedEvent, links: Links): ChainedEvent {
  const link = links.get(event.id);
  if (!link) throw new Error("An audit event was not chained.");
  return { ...event, previousHash: link.previousHash, hash: link.hash };
}

/** Whoever extends the chain holds this one row, so that all processes on a database extend one chain in one order. */
async function lockHead(transaction: TransactionClient): Promise<ChainHead> {
  // Not INSERT IGNORE: that shares the lock of an existing row, and two sharers who both want more of it never end.
  await transaction.$executeRaw`INSERT INTO audit_chain_head (id) VALUES (1) ON DUPLICATE KEY UPDATE id = id`;
  const [head] = await transaction.$queryRaw<ChainHead[]>`
    SELECT hash, legacyImported, fallbackOffset, fallbackFile FROM audit_chain_head WHERE id = 1 FOR UPDATE`;
  if (!head) throw new Error("The head of the audit chain is missing.");
  return { ...head, legacyImported: Boolean(head.legacyImported) };
}

/** Links the events in their order. One that is in the chain already, replayed a second time, keeps its place. */
async function chainNewEvents(transaction: TransactionClient, events: UnchainedEvent[], headHash: string | null) {
  // A locking read, since an older picture of the table may belong to the transaction that we are in.
  const known = await transaction.$queryRaw<{ id: string; previous_hash: string | null; hash: string }[]>`
    SELECT id, previous_hash, hash FROM audit_event_log
    WHERE id IN (${Prisma.join(events.map(({ id }) => id))}) FOR SHARE`;
  const links = new Map(known.map((row) => [row.id, { previousHash: row.previous_hash, hash: row.hash }]));
  const added: ChainedEvent[] = [];
  let newHead = headHash;
  for (const event of events) {
    if (links.has(event.id)) continue;
    const chained = chainEvent(event, newHead);
    links.set(event.id, chained);
    added.push(chained);
    newHead = chained.hash;
  }
  await insertEvents(transaction, added);
  await enqueue(transaction, added, getActiveTenantSlug() || process.env.KELO_AUDIT_WITNESS_SCOPE || "control");
  return { links, newHead };
}

/** Once for each database: takes over the file of earlier versions, and answers the hash that the chain goes on from. */
async function importLegacyEvents(transaction: TransactionClient, legacyPath: string): Promise<string | null> {
  const events = await readLegacyEvents(legacyPath);
  await insertEvents(transaction, events.toReversed());
  const [newestRow] = await transaction.$queryRaw<{ occurred_at: Date; hash: string }[]>`
    SELECT occurred_at, hash FROM audit_event_log ORDER BY occurred_at DESC, id DESC LIMIT 1`;
  const [newestEvent] = events;
  const fileIsNewer = newestEvent && (!newestRow || new Date(newestEvent.at) >= newestRow.occurred_at);
  return (fileIsNewer ? newestEvent.hash : newestRow?.hash) ?? null;
}

async function insertEvents(transaction: TransactionClient, events: ChainedEvent[]): Promise<void> {
  for (let start = 0; start < events.length; start += rowsPerInsert) {
    const rows = events.slice(start, start + rowsPerInsert).map(
      (event) => Prisma.sql`(${event.id}, ${new Date(event.at)}, ${event.action}, ${event.area}, ${event.success},
        ${event.details === null || event.details === undefined ? null : JSON.stringify(event.details)},
        ${event.actorId ?? null}, ${event.actorName ?? null}, ${event.ip ?? null}, ${event.userAgent ?? null},
        ${event.entityType ?? null}, ${event.entityId ?? null}, ${event.previousHash ?? null}, ${event.hash})`,
    );
    await transaction.$executeRaw`
      INSERT INTO audit_event_log (id, occurred_at, action_key, area_key, is_success, details_json, actor_id, actor_name,
                                   ip_address, user_agent, entity_type, entity_id, previous_hash, hash)
      VALUES ${Prisma.join(rows)} ON DUPLICATE KEY UPDATE id = audit_event_log.id`;
  }
}
