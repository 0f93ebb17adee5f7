// Counts failed attempts, and blocks whoever goes on guessing. The counts lie in the database: a restart does not clear them,
// and all of our processes share them.
import type { LoginThrottle } from "../../../../generated/prisma/client.js";
import { database, type TransactionClient } from "../../database.js";
import { sha256Hex } from "../../security/digest.js";
import { withLocalUserTransaction } from "./localTransaction.js";

/** How long failures are counted together, and how long a block lasts. */
export const LOGIN_WINDOW_MS = 15 * 60 * 1000;
export const LOGIN_MAX_FAILURES_PER_IP = 10;
export const LOGIN_MAX_FAILURES_PER_IDENTITY = 5;

export type ThrottleSnapshot = { blocked: boolean; remaining: number; retryAfterMs?: number; expired?: true };

export async function getThrottleState(
  scopeType: string,
  key: unknown,
  limit: number,
  now = Date.now(),
): Promise<ThrottleSnapshot> {
  const scopeKey = storedKey(key);
  if (!scopeKey) return { blocked: false, remaining: limit };
  const bucket = await database.loginThrottle.findUnique({ where: { scopeType_scopeKey: { scopeType, scopeKey } } });
  const snapshot = snapshotOf(bucket, limit, now);
  if (bucket && snapshot.expired) {
    // Only as it was read: a failure counted in the meantime must not be lost.
    const { id, windowStartedAt, lastFailureAt } = bucket;
    await database.loginThrottle.deleteMany({ where: { id, windowStartedAt, lastFailureAt } }).catch(() => null);
  }
  return snapshot;
}

export async function recordLoginFailure(
  scopeType: string,
  key: unknown,
  limit: number,
  now = Date.now(),
): Promise<void> {
  const scopeKey = storedKey(key);
  if (!scopeKey) return;
  await withLocalUserTransaction(async (transaction) => {
    await count(await lockBucket(transaction, scopeType, scopeKey, now), transaction, limit, now);
  });
}

/** Decides and counts in one step, so that attempts sent at the same moment cannot all slip through. */
export async function consumeThrottleAttempt(
  scopeType: string,
  key: unknown,
  limit: number,
  now = Date.now(),
): Promise<ThrottleSnapshot> {
  const scopeKey = storedKey(key);
  if (!scopeKey) return { blocked: false, remaining: limit };
  return withLocalUserTransaction(async (transaction) => {
    const bucket = await lockBucket(transaction, scopeType, scopeKey, now);
    const snapshot = snapshotOf(bucket, limit, now);
    if (snapshot.blocked) return snapshot;
    const attempts = await count(bucket, transaction, limit, now);
    return { blocked: false, remaining: Math.max(limit - attempts, 0) };
  });
}

/** Takes an attempt back that came to nothing through a failure of the server. */
export async function returnThrottleAttempt(scopeType: string, key: unknown, limit: number): Promise<void> {
  await database.$executeRaw`
    UPDATE LoginThrottle
    SET blockedUntil = IF(failureCount <= ${limit}, NULL, blockedUntil), failureCount = GREATEST(failureCount, 1) - 1
    WHERE scopeType = ${scopeType} AND scopeKey = ${storedKey(key)}`;
}

export async function clearLoginFailures(scopeType: string, key: unknown): Promise<void> {
  const scopeKey = storedKey(key);
  if (scopeKey) await database.loginThrottle.deleteMany({ where: { scopeType, scopeKey } });
}

/** How things stand for the client's address and for the typed one, after a failed sign-in. */
export async function getPostFailureThrottleSnapshot(clientAddress: unknown, identityKey: unknown, now = Date.now()) {
  const [ipThrottle, identityThrottle] = await Promise.all([
    getThrottleState("ip", clientAddress, LOGIN_MAX_FAILURES_PER_IP, now),
    getThrottleState("identity", identityKey, LOGIN_MAX_FAILURES_PER_IDENTITY, now),
  ]);
  return {
    ipThrottle,
    identityThrottle,
    blocked: ipThrottle.blocked || identityThrottle.blocked,
    retryAfterMs: Math.max(ipThrottle.retryAfterMs ?? 0, identityThrottle.retryAfterMs ?? 0),
  };
}

/** For the `Retry-After` header. */
export function retryAfterSeconds(waitMilliseconds: number | undefined): string {
  return String(Math.max(Math.ceil((waitMilliseconds || LOGIN_WINDOW_MS) / 1000), 1));
}

/** Writes first and reads then: the write takes the row's lock, behind which other attempts on this bucket wait. */
async function lockBucket(
  transaction: TransactionClient,
  scopeType: string,
  scopeKey: string,
  now: number,
): Promise<LoginThrottle> {
  const at = new Date(now);
  await transaction.$executeRaw`
    INSERT INTO LoginThrottle (scopeType, scopeKey, failureCount, windowStartedAt, lastFailureAt)
    VALUES (${scopeType}, ${scopeKey}, 0, ${at}, ${at})
    ON DUPLICATE KEY UPDATE lastFailureAt = ${at}`;
  return transaction.loginThrottle.findUniqueOrThrow({ where: { scopeType_scopeKey: { scopeType, scopeKey } } });
}

async function count(bucket: LoginThrottle, transaction: TransactionClient, limit: number, now: number) {
  const isInWindow = now - bucket.windowStartedAt.getTime() <= LOGIN_WINDOW_MS;
  const failureCount = isInWindow ? bucket.failureCount + 1 : 1;
  await transaction.loginThrottle.update({
    where: { id: bucket.id },
    data: {
      failureCount,
      windowStartedAt: isInWindow ? bucket.windowStartedAt : new Date(now),
      blockedUntil: failureCount >= limit ? new Date(now + LOGIN_WINDOW_MS) : null,
    },
  });
  return failureCount;
}

function snapshotOf(bucket: LoginThrottle | null, limit: number, now: number): ThrottleSnapshot {
  if (!bucket) return { blocked: false, remaining: limit };
  const wait = (bucket.blockedUntil?.getTime() ?? 0) - now;
  if (wait > 0) return { blocked: true, remaining: 0, retryAfterMs: wait };
  if (now - bucket.windowStartedAt.getTime() > LOGIN_WINDOW_MS) {
    return { blocked: false, remaining: limit, expired: true };
  }
  return { blocked: false, remaining: Math.max(limit - bucket.failureCount, 0) };
}

/** Keys hold what somebody typed, however long: the column has an end, so a longer one is kept as its hash. */
function storedKey(key: unknown): string {
  const text = String(key ?? "")
    .trim()
    .toLowerCase();
  return text.length > 512 ? sha256Hex(text) : text;
}
