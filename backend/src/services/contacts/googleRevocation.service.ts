// Withdraws a person's consent at Google once we no longer use it. The database queues that with the deletion itself, and it is
// tried again for hours: until it has worked, the person can neither connect nor exchange contacts.
import { randomUUID } from "node:crypto";
import type { GoogleContactConnection, GoogleOAuthRevocation, Prisma } from "../../../../generated/prisma/client.js";
import { hourMilliseconds } from "../../../../lib/durations.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { conflict } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { logger } from "../../logging.js";
import { sha256Hex } from "../../security/digest.js";
import { googleAddress } from "./googleAddresses.js";
import { type GoogleCredentials, openCredentials } from "./googleCredentials.js";

/** Whose consents are meant: without either, all of the database. */
export type RevocationScope = { userId?: number; legalEntityId?: number };
export type RevokedConnection = Pick<
  GoogleContactConnection,
  "id" | "connectedAt" | "organizationId" | "legalEntityId" | "userId" | "credentialsCiphertext"
>;

type Transport = (address: string, options: RequestInit) => Promise<Response>;

const LEASE_MS = 30_000;
const MAX_ATTEMPTS = 12;
const requestMilliseconds = 10_000;
const longestToken = 16_384;

export function pending(scope: RevocationScope = {}, client: AnyClient = getActiveClient()) {
  return inAllBooks(async () => {
    const queued = await client.googleOAuthRevocation.count({ where: pendingWhere(scope) });
    const failed = await client.googleOAuthRevocation.count({
      where: { ...pendingWhere(scope), attempts: { gte: MAX_ATTEMPTS } },
    });
    return { revocationPending: queued > 0, revocationFailed: failed > 0 };
  });
}

export async function assertNoPending(
  scope: RevocationScope = {},
  client: AnyClient = getActiveClient(),
): Promise<void> {
  if (!(await pending(scope, client)).revocationPending) return;
  throw stillPending(
    "Google access removal is still pending. Wait for completion before reconnecting; review your Google Account permissions if it fails.",
  );
}

/** For access that was granted anew while its connection went away. Queued twice, it is withdrawn once. */
export async function enqueue(connection: RevokedConnection, client: AnyClient = getActiveClient()): Promise<void> {
  const { id, connectedAt, organizationId, legalEntityId, userId, credentialsCiphertext } = connection;
  const job = {
    ...{ id: sha256Hex(`${id}:${credentialsCiphertext}`), connectionId: id, connectionAt: connectedAt },
    ...{ organizationId, legalEntityId, userId, credentialsCiphertext },
  };
  await inAllBooks(() => client.googleOAuthRevocation.createMany({ data: [job], skipDuplicates: true }));
}

/** Several servers may do this at once: each job is claimed by one of them, for as long as its lease lasts. */
export function processDue({
  scope = {},
  limit = 5,
  now = new Date(),
  client = getActiveClient(),
  transport = fetch,
}: {
  scope?: RevocationScope;
  limit?: number;
  now?: Date;
  client?: AnyClient;
  transport?: Transport;
} = {}): Promise<{ id: string; revoked: boolean }[]> {
  return inAllBooks(async () => {
    const isDue: Prisma.GoogleOAuthRevocationWhereInput = {
      ...pendingWhere(scope),
      attempts: { lt: MAX_ATTEMPTS },
      nextAttemptAt: { lte: now },
      OR: [{ leaseUntil: null }, { leaseUntil: { lte: now } }],
    };
    const jobs = await client.googleOAuthRevocation.findMany({
      where: isDue,
      orderBy: [{ createdAt: "asc" }, { id: "asc" }],
      take: Math.min(25, Math.max(1, Math.trunc(limit))),
    });
    const reports = [];
    for (const job of jobs) {
      const leaseToken = randomUUID();
      const { count } = await client.googleOAuthRevocation.updateMany({
        where: { ...isDue, id: job.id },
        data: { leaseToken, leaseUntil: new Date(Date.now() + LEASE_MS), attempts: { increment: 1 } },
      });
      if (count !== 1) continue;
      const failure = await revoke(job.credentialsCiphertext, transport);
      const revoked = failure === null && (await acknowledge(client, job, leaseToken));
      if (failure !== null) await postpone(client, job, leaseToken, failure);
      reports.push({ id: job.id, revoked });
    }
    return reports;
  });
}

/** From the commit on nothing can be exchanged any more, whatever Google answers later. */
export async function disconnect(scope: RevocationScope & { userId: number }, client: AnyClient = getActiveClient()) {
  const { userId } = scope;
  if (!Number.isSafeInteger(userId) || userId < 1) throw new Error("A user is required for Google disconnect");
  return inAllBooks(async () => {
    const { count } = await inTransaction(client, async (transaction) => {
      // Whoever connects or renews access takes the same lock.
      await transaction.$queryRaw`SELECT id FROM User WHERE id = ${userId} FOR UPDATE`;
      return transaction.googleContactConnection.deleteMany({ where: pendingWhere(scope) });
    });
    await processDue({ scope, client });
    const state = await pending(scope, client);
    return { disconnected: !state.revocationPending, count, ...state };
  });
}

/** A database may go only after all consents in it have been withdrawn: their tokens go with it. */
export async function prepareDatabaseDeletion(client: AnyClient): Promise<void> {
  const tables = await client.$queryRaw<unknown[]>`
    SELECT 1 FROM information_schema.TABLES
    WHERE TABLE_SCHEMA = DATABASE() AND LOWER(TABLE_NAME) = 'googlecontactconnection'`;
  if (tables.length === 0) return;
  await inAllBooks(() => client.googleContactConnection.deleteMany({}));
  await processDue({ client, limit: 25 });
  if ((await pending({}, client)).revocationPending) {
    throw stillPending("Google access revocations must complete before this workspace database can be removed.");
  }
}

/** A person has one consent for all books. The query runs here, since a query begins only when it is waited for. */
function inAllBooks<Result>(work: () => Promise<Result>): Promise<Result> {
  return bookRequestContext.withoutScope(async () => await work());
}

function pendingWhere({ userId, legalEntityId }: RevocationScope) {
  return { ...(userId === undefined ? {} : { userId }), ...(legalEntityId === undefined ? {} : { legalEntityId }) };
}

/** Null once Google has confirmed it, else what stood in the way. Neither the token nor Google's words go any further. */
async function revoke(ciphertext: string, transport: Transport): Promise<string | null> {
  let credentials: GoogleCredentials;
  try {
    credentials = openCredentials(ciphertext);
  } catch {
    return "GOOGLE_REVOCATION_CREDENTIALS_UNREADABLE";
  }
  const token = credentials.refreshToken || credentials.accessToken;
  if (!token || token.length > longestToken) return "GOOGLE_REVOCATION_TOKEN_MISSING";
  try {
    const response = await transport(googleAddress("revocation"), {
      method: "POST",
      headers: { "Content-Type": "application/x-www-form-urlencoded" },
      body: new URLSearchParams({ token }).toString(),
      redirect: "manual",
      signal: AbortSignal.timeout(requestMilliseconds),
    });
    await response.body?.cancel().catch(() => undefined);
    return response.status === 200 ? null : `GOOGLE_REVOCATION_HTTP_${response.status || "INVALID"}`;
  } catch {
    return "GOOGLE_REVOCATION_UNAVAILABLE";
  }
}

/** Forgets the consent with all that was queued for it. One that the person has given since is another and stays. */
function acknowledge(client: AnyClient, job: GoogleOAuthRevocation, leaseToken: string): Promise<boolean> {
  const { id, connectionId, connectionAt } = job;
  return inTransaction(client, async (transaction) => {
    const [claimed] = await transaction.$queryRaw<{ leaseToken: string | null }[]>`
      SELECT leaseToken FROM GoogleOAuthRevocation WHERE id = ${id} FOR UPDATE`;
    if (claimed?.leaseToken !== leaseToken) return false;
    await transaction.googleContactConnection.deleteMany({ where: { id: connectionId, connectedAt: connectionAt } });
    // Deleting the connection has queued it once more.
    await transaction.googleOAuthRevocation.deleteMany({ where: { connectionId, connectionAt } });
    return true;
  });
}

async function postpone(client: AnyClient, job: GoogleOAuthRevocation, leaseToken: string, code: string) {
  const attempts = job.attempts + 1;
  const wait = Math.min(hourMilliseconds, 30_000 * 2 ** Math.min(attempts, 7));
  await client.googleOAuthRevocation.updateMany({
    where: { id: job.id, leaseToken },
    data: { leaseToken: null, leaseUntil: null, lastErrorCode: code, nextAttemptAt: new Date(Date.now() + wait) },
  });
  const manualReviewRequired = attempts >= MAX_ATTEMPTS;
  logger.warn("Google access revocation requires retry", { code, attempts, manualReviewRequired });
}

const stillPending = (text: string) => conflict(text, { code: "GOOGLE_REVOCATION_PENDING" });
