// Keeps messages to the outside and the restore of a database apart: what is sent while its rows are being replaced would
// tell of records that no longer exist. Counted for each database, within this process.
import { AsyncLocalStorage } from "node:async_hooks";
import { physicalDatabaseOf } from "../../database/physicalDatabase.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { conflict, serviceUnavailable } from "../../errors.js";

type DatabaseState = { deliveries: number; restoring: boolean; whenIdle?: () => void };
type Delivery = { active: boolean };
type Restore = { active: boolean; parts: Promise<unknown>[] };

const states = new Map<string, DatabaseState>();
/** What the present work is part of, by database: it stays known to callbacks and timers that outlive it. */
const deliveries = new AsyncLocalStorage<ReadonlyMap<string, Delivery>>();
const restores = new AsyncLocalStorage<ReadonlyMap<string, Restore>>();

const usualWaitMilliseconds = 30_000;
const longestWaitMilliseconds = 60_000;

/** Runs what sends messages, webhooks or reports. Work within work that was admitted is admitted too. */
export async function withDeliveryLease<Result>(
  client: AnyClient | null | undefined,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  const { id, state } = databaseOf(client);
  const inherited = deliveries.getStore();
  if (state.restoring && !inherited?.get(id)?.active) {
    throw serviceUnavailable("Delivery is deferred while this database is being restored.", {
      code: "DELIVERY_RESTORE_IN_PROGRESS",
    });
  }
  const delivery = { active: true };
  state.deliveries += 1;
  try {
    return await deliveries.run(new Map(inherited).set(id, delivery), work);
  } finally {
    // Ended before it is counted out, so that a callback it left behind cannot deliver into the restore that now begins.
    delivery.active = false;
    state.deliveries -= 1;
    if (state.deliveries === 0) state.whenIdle?.();
  }
}

/**
 * Waits until nothing is being delivered from the database, and lets nothing begin until the work has ended. A restore within
 * a restore is part of it: the outer one waits for it and fails with it, also when its caller does neither.
 */
export function withRestoreBarrier<Result>(
  client: AnyClient | null | undefined,
  work: () => Result | Promise<Result>,
  { timeoutMs }: { timeoutMs?: number } = {},
): Promise<Result> {
  const { id, state } = databaseOf(client);
  const outer = restores.getStore()?.get(id);
  if (!outer) return restoreAlone(id, state, work, timeoutMs);
  const part = restoreWithin(id, state, outer, work);
  part.catch(() => undefined);
  return part;
}

/** Before a restore writes through a transaction, it proves that this one belongs to the database it protects. */
export function assertSameDatabase(expected: AnyClient | null | undefined, actual: AnyClient | null | undefined): void {
  if (databaseOf(expected).id !== databaseOf(actual).id) {
    throw conflict("The restore transaction does not match its protected physical database.", {
      code: "RESTORE_DATABASE_MISMATCH",
    });
  }
}

export function assertRestoreScope(client: AnyClient | null | undefined): void {
  const { id, state } = databaseOf(client);
  if (!state.restoring || !restores.getStore()?.get(id)?.active) {
    throw conflict("An external restore transaction requires an active restore barrier through commit or rollback.", {
      code: "RESTORE_SCOPE_REQUIRED",
    });
  }
}

function databaseOf(client: AnyClient | null | undefined): { id: string; state: DatabaseState } {
  const id = physicalDatabaseOf(client ?? getActiveClient());
  const state = states.get(id) ?? { deliveries: 0, restoring: false };
  states.set(id, state);
  return { id, state };
}

async function restoreAlone<Result>(
  id: string,
  state: DatabaseState,
  work: () => Result | Promise<Result>,
  timeoutMs = Number(process.env.KELO_RESTORE_DELIVERY_DRAIN_TIMEOUT_MS),
): Promise<Result> {
  refuseWithinDelivery(id);
  if (state.restoring) {
    throw conflict("This database is already being restored.", { code: "RESTORE_ALREADY_RUNNING" });
  }
  // Before anything is waited for: from here on no delivery may begin.
  state.restoring = true;
  try {
    if (state.deliveries > 0) await untilIdle(state, timeoutMs);
    return await runRestore(id, work);
  } finally {
    state.restoring = false;
  }
}

async function restoreWithin<Result>(
  id: string,
  state: DatabaseState,
  outer: Restore,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  refuseWithinDelivery(id);
  if (!outer.active || !state.restoring) {
    throw conflict("This restore invocation has already ended.", { code: "RESTORE_SCOPE_EXPIRED" });
  }
  const part = runRestore(id, work);
  outer.parts.push(part);
  return part;
}

/** It would wait for itself. */
function refuseWithinDelivery(id: string): void {
  if (deliveries.getStore()?.get(id)?.active) {
    throw conflict("A delivery operation cannot restore its own database.", { code: "RESTORE_DELIVERY_REENTRANT" });
  }
}

async function runRestore<Result>(id: string, work: () => Result | Promise<Result>): Promise<Result> {
  const restore: Restore = { active: true, parts: [] };
  const inside = new Map(restores.getStore()).set(id, restore);
  const [own] = await Promise.allSettled([restores.run(inside, async () => work())]);
  restore.active = false;
  const parts = await Promise.allSettled(restore.parts);
  if (own.status === "rejected") throw own.reason;
  for (const part of parts) if (part.status === "rejected") throw part.reason;
  return own.value;
}

function untilIdle(state: DatabaseState, requestedMilliseconds: number): Promise<void> {
  const wait = Math.min(longestWaitMilliseconds, Math.max(1, requestedMilliseconds || usualWaitMilliseconds));
  return new Promise((resolve, reject) => {
    const end = (settle: () => void) => {
      clearTimeout(timer);
      delete state.whenIdle;
      settle();
    };
    const timer = setTimeout(() => end(() => reject(stillDelivering())), wait);
    state.whenIdle = () => end(resolve);
  });
}

const stillDelivering = () =>
  serviceUnavailable(
    "Active deliveries did not finish before the restore timeout. No restore changes were made; stop delivery workers and retry.",
    { code: "BACKUP_DELIVERY_DRAIN_TIMEOUT" },
  );
