// The record behind every session token: a token counts only while its session is live, so that it can be ended at once.
import { randomBytes } from "node:crypto";
import type { UserSession } from "../../../../generated/prisma/client.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { internal } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { createToken, verifyTokenPayload } from "./authToken.service.js";
import { describeUserAgent } from "./deviceLabel.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { getSettings } from "./organizationSettings.service.js";
import { activeTrustMetadata } from "./sessionTrust.js";

const authenticationMethods = [
  "password",
  "password_mfa",
  "passkey",
  "oidc",
  "saml",
  "account_activation",
  "owner_setup",
] as const;
/** How the person proved who they are. */
export type AuthenticationMethod = (typeof authenticationMethods)[number] | "unknown";

export type NewSession = { token: string; sessionId: string; expiresAt: Date };

export type ActiveSession = {
  /** The row, by which the person's own session list addresses it. */
  id: number;
  userId: number;
  sessionId: string;
  expiresAt: Date;
  appLockedAt: Date | null;
  authenticationMethod: AuthenticationMethod;
  lastAuthenticatedAt: Date | null;
  trusted: boolean;
};

/** A genuine session used from another address than it was opened from, where the organisation forbids that. */
export type RejectedSession = { rejected: "ip_changed" };

export type SessionOptions = {
  ipAddress?: string | null;
  userAgent?: string | null;
  authenticationMethod?: AuthenticationMethod;
  /** Absent means now. Null is kept: a refreshed session must not look freshly signed in. */
  lastAuthenticatedAt?: Date | null;
  trustedAt?: Date | null;
  trustExpiresAt?: Date | null;
  expiresInSeconds?: number;
};

export const SESSION_TTL_SECONDS = 8 * 60 * 60;
const touchIntervalMilliseconds = 5 * 60 * 1000;
const minuteMilliseconds = 60 * 1000;

export async function createSessionForUser(
  userId: number,
  options: SessionOptions = {},
  client: AnyClient = getActiveClient(),
): Promise<NewSession> {
  const now = new Date();
  await client.userSession.updateMany({
    where: { userId, revokedAt: null, expiresAt: { lte: now } },
    data: { revokedAt: now },
  });
  const settings = await getSettings({ client });
  await enforceConcurrentSessionCap(userId, settings.maxConcurrentSessions, client);

  const token = createToken(userId, {
    sessionId: randomBytes(24).toString("base64url"),
    expiresInSeconds: options.expiresInSeconds ?? settings.sessionLifetimeHours * 60 * 60,
  });
  const payload = verifyTokenPayload(token);
  if (!payload?.sessionId) throw internal("session_token_generation_failed");

  const userAgent = options.userAgent?.slice(0, 255) || null;
  const trust = activeTrustMetadata(options, settings.trustedDevicePolicy, now);
  const expiresAt = new Date(payload.exp * 1000);
  await client.userSession.create({
    data: {
      userId,
      sessionId: payload.sessionId,
      sessionTokenHash: sha256Hex(token),
      expiresAt,
      lastSeenAt: now,
      ipAddress: options.ipAddress?.slice(0, 64) || null,
      userAgent,
      deviceLabel: userAgent ? describeUserAgent(userAgent) : null,
      authenticationMethod: normalizeAuthenticationMethod(options.authenticationMethod),
      lastAuthenticatedAt: options.lastAuthenticatedAt === undefined ? now : options.lastAuthenticatedAt,
      trustedAt: trust?.trustedAt ?? null,
      trustExpiresAt: trust?.trustExpiresAt ?? null,
    },
  });
  return { token, sessionId: payload.sessionId, expiresAt };
}

/** Replaces the session by a fresh one. Of two refreshes at once, one gets the successor and the other nothing. */
export async function rotateSession(
  oldToken: string,
  client: AnyClient = getActiveClient(),
  { ipAddress, userAgent }: { ipAddress?: string | null; userAgent?: string | null } = {},
): Promise<NewSession | null> {
  const session = await verifyActiveSessionToken(oldToken, client);
  if (!session || "rejected" in session || session.appLockedAt) return null;
  const old = await client.userSession.findUnique({ where: { sessionTokenHash: sha256Hex(oldToken) } });
  if (!old) return null;

  return withLocalUserTransaction(async (transaction) => {
    const now = new Date();
    const claimed = await transaction.userSession.updateMany({
      where: { id: old.id, userId: old.userId, revokedAt: null, appLockedAt: null, expiresAt: { gt: now } },
      data: { revokedAt: now },
    });
    if (claimed.count !== 1) return null;
    const trust = activeTrustMetadata(old);
    return createSessionForUser(
      old.userId,
      {
        ipAddress: ipAddress || old.ipAddress,
        userAgent: userAgent || old.userAgent,
        authenticationMethod: normalizeAuthenticationMethod(old.authenticationMethod),
        lastAuthenticatedAt: old.lastAuthenticatedAt,
        ...trust,
      },
      transaction,
    );
  }, client);
}

/**
 * The live session behind a token. A rejected one is an object too: look for `rejected` before you take it for a session.
 * Without a current address the network is not looked at.
 */
export async function verifyActiveSessionToken(
  token: string,
  client: AnyClient = getActiveClient(),
  { currentIp }: { currentIp?: string | null } = {},
): Promise<ActiveSession | RejectedSession | null> {
  const payload = verifyTokenPayload(token);
  if (!payload?.sessionId) return null;
  const [[row], settings] = await Promise.all([
    // Plain SQL, since this runs with every request: the client's own query takes twice the time.
    client.$queryRaw<UserSession[]>`SELECT * FROM UserSession WHERE sessionTokenHash = ${sha256Hex(token)}`,
    getSettings({ client }),
  ]);
  const now = new Date();
  if (!row || row.sessionId !== payload.sessionId || row.userId !== payload.userId) return null;
  if (row.revokedAt || row.expiresAt <= now) return null;

  const idleLimit = (settings.sessionIdleMinutes ?? 0) * minuteMilliseconds;
  const idle = now.getTime() - row.lastSeenAt.getTime();
  if (idleLimit && idle > idleLimit) {
    await client.userSession
      .updateMany({ where: { id: row.id, revokedAt: null }, data: { revokedAt: now } })
      .catch(ignore);
    return null;
  }
  if (settings.ipChangeReauth && currentIp && row.ipAddress && currentIp !== row.ipAddress) {
    return { rejected: "ip_changed" };
  }

  if (idle >= (idleLimit ? Math.min(touchIntervalMilliseconds, idleLimit / 2) : touchIntervalMilliseconds)) {
    const touched = client.userSession.update({ where: { id: row.id }, data: { lastSeenAt: now } }).catch(ignore);
    // Where idle sessions end, the next request must see that this one came.
    if (idleLimit) await touched;
  }
  return {
    id: row.id,
    userId: row.userId,
    sessionId: row.sessionId,
    expiresAt: row.expiresAt,
    appLockedAt: row.appLockedAt,
    authenticationMethod: normalizeAuthenticationMethod(row.authenticationMethod),
    lastAuthenticatedAt: row.lastAuthenticatedAt,
    trusted: activeTrustMetadata(row, settings.trustedDevicePolicy, now) !== null,
  };
}

export function normalizeAuthenticationMethod(method: string | null | undefined): AuthenticationMethod {
  const name = method?.trim().toLowerCase();
  return authenticationMethods.find((known) => known === name) ?? "unknown";
}

/** Makes room for the session about to open: the sessions longest unseen end, the new sign-in never does. */
async function enforceConcurrentSessionCap(userId: number, most: number | null, client: AnyClient): Promise<void> {
  if (most === null) return;
  const live = await client.userSession.findMany({
    where: { userId, revokedAt: null, expiresAt: { gt: new Date() } },
    orderBy: [{ lastSeenAt: "asc" }, { createdAt: "asc" }],
    select: { id: true },
  });
  const surplus = live.slice(0, Math.max(live.length - (most - 1), 0)).map(({ id }) => id);
  if (surplus.length === 0) return;
  await client.userSession.updateMany({ where: { id: { in: surplus } }, data: { revokedAt: new Date() } });
}

function ignore(): void {}
