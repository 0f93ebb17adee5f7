// Has an outside witness countersign every audit event. While a witness is configured and does not answer, nothing may be
// changed in the books: such changes could be rewritten later without anybody noticing.
import { Agent } from "node:https";
import { Prisma } from "../../../../generated/prisma/client.js";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { type DatabaseClient, getControlPlaneClient, type TransactionClient } from "../../database.js";
import { field } from "../../errors.js";
import { logger } from "../../logging.js";
import { limitOf } from "../../pagination.js";
import { type AuditCheckpoint, checkpointFor, keyIdOf, validateCheckpoint, verifyReceipt } from "./auditCheckpoint.js";
import type { ChainedEvent } from "./auditEvent.js";
import { askWitness } from "./auditWitnessRequest.js";
import { periodicJob } from "./periodicJob.js";

const probeLifeMilliseconds = 3000;

let known = { ok: false, at: Number.NEGATIVE_INFINITY };
let pendingProbe: Promise<boolean> | undefined;
const deliveries = new WeakMap<DatabaseClient, Promise<{ delivered: number }>>();

export const { start, stop, runOnce } = periodicJob(deliverEverywhere, { intervalMs: 10_000, isEnabled: configured });

export function configured(): boolean {
  return Boolean(process.env.KELO_AUDIT_WITNESS_URL);
}

/** Within the transaction that chains the events, so that none is without its checkpoint. */
export async function enqueue(
  transaction: TransactionClient,
  events: ChainedEvent[],
  scopeText: string,
): Promise<void> {
  if (!configured() || events.length === 0) return;
  const rows = events.map((event) => Prisma.sql`(${event.id}, ${JSON.stringify(checkpointFor(event, scopeText))})`);
  await transaction.$executeRaw`
    INSERT INTO audit_witness_outbox (event_id, checkpoint_json) VALUES ${Prisma.join(rows)}
    ON DUPLICATE KEY UPDATE event_id = audit_witness_outbox.event_id`;
}

/** Delivers what waits in the database, in its order. Whoever asks meanwhile shares the running delivery. */
export function flush(client: DatabaseClient, { limit = 100 } = {}): Promise<{ delivered: number }> {
  if (!configured()) return Promise.resolve({ delivered: 0 });
  const running = deliveries.get(client);
  if (running) return running;
  const delivery = deliver(client, limitOf(limit, 100, 500)).finally(() => deliveries.delete(client));
  deliveries.set(client, delivery);
  return delivery;
}

export async function probe(): Promise<{ ok: boolean; enabled: boolean }> {
  if (!configured()) return { ok: true, enabled: false };
  if (Date.now() - known.at < probeLifeMilliseconds) return { ok: known.ok, enabled: true };
  pendingProbe ??= askStatus().finally(() => {
    pendingProbe = undefined;
  });
  return { ok: await pendingProbe, enabled: true };
}

async function askStatus(): Promise<boolean> {
  const ok = await askWitness("/v1/status").then(
    ({ answer, publicKey }) => field(answer, "ok") === true && field(answer, "keyId") === keyIdOf(publicKey),
    () => false,
  );
  known = { ok, at: Date.now() };
  return ok;
}

async function deliver(client: DatabaseClient, limit: number): Promise<{ delivered: number }> {
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  let delivered = 0;
  try {
    const rows = await client.$queryRaw<{ checkpoint_json: string }[]>`
      SELECT checkpoint_json FROM audit_witness_outbox ORDER BY created_at, event_id LIMIT ${limit}`;
    for (const row of rows) {
      await deliverOne(client, validateCheckpoint(JSON.parse(row.checkpoint_json)), agent);
      delivered += 1;
    }
    return { delivered };
  } catch (error) {
    known = { ok: false, at: Date.now() };
    throw error;
  } finally {
    agent.destroy();
  }
}

async function deliverOne(client: DatabaseClient, checkpoint: AuditCheckpoint, agent: Agent): Promise<void> {
  const { answer, publicKey } = await askWitness("/v1/checkpoints", checkpoint, agent);
  const receipt = verifyReceipt(answer, publicKey);
  if (stableStringify(receipt.checkpoint) !== stableStringify(checkpoint)) {
    throw new Error("Audit witness returned another event's receipt");
  }
  await client.$transaction(async (transaction) => {
    const changed = await transaction.$executeRaw`
      UPDATE audit_event_log SET witness_receipt = ${JSON.stringify(receipt)}
      WHERE id = ${checkpoint.id} AND hash = ${checkpoint.hash}`;
    if (changed !== 1) throw new Error("The witnessed audit record is missing or changed");
    await transaction.$executeRaw`DELETE FROM audit_witness_outbox WHERE event_id = ${checkpoint.id}`;
  });
}

/** For what was left behind: by an outage of the witness, or by a process that ended before it had delivered. */
async function deliverEverywhere(): Promise<void> {
  if (!configured()) return;
  try {
    await flush(getControlPlaneClient());
  } catch (error) {
    const code = field(error, "code") ?? "WITNESS_RECOVERY_FAILED";
    logger.warn(`[audit-witness] Checkpoint recovery deferred: ${code}`);
  }
}
