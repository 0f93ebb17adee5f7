// What can be done with a person's sessions from outside them: list, end and trust them. A session that is over is never touched.
import { type AnyClient, getActiveClient } from "../../database.js";
import { recordIdOrNull } from "../../requestInput.js";
import { sha256Hex } from "../../security/digest.js";
import { type AuthenticationMethod, normalizeAuthenticationMethod } from "./authSession.service.js";
import { verifyTokenPayload } from "./authToken.service.js";
import type { TrustedDevicePolicy } from "./securityPolicy.js";
import { activeTrustMetadata } from "./sessionTrust.js";

/**
 * `current` and `isCurrent` hold the same value. The three trust fields come from
 * activeTrustMetadata rather than straight from the row, so they follow the policy passed in.
 */
export type SessionListEntry = {
  id: number;
  sessionId: string;
  current: boolean;
  isCurrent: boolean;
  expiresAt: Date;
  lastSeenAt: Date;
  createdAt: Date;
  ipAddress: string | null;
  userAgent: string | null;
  deviceLabel: string;
  authenticationMethod: AuthenticationMethod;
  lastAuthenticatedAt: Date | null;
  trusted: boolean;
  trustedAt: Date | null;
  trustExpiresAt: Date | null;
};

/**
 * "not_found" also covers another person's session and one already revoked or expired, so the
 * answer does not tell these apart.
 */
export type SessionRevocation =
  { revoked: true; reason: null } | { revoked: false; reason: "invalid_session_id" | "not_found" | "current_session" };

export type SessionTrustResult =
  | { trusted: true; trustedAt: Date; trustExpiresAt: Date }
  | { trusted: false; reason: "invalid_trust_request" | "session_not_active" };

export async function listActiveSessionsForUser(
  userId: number,
  {
    currentSessionId,
    trustedDevicePolicy,
  }: { currentSessionId?: string | null; trustedDevicePolicy?: TrustedDevicePolicy } = {},
  client: AnyClient = getActiveClient(),
): Promise<SessionListEntry[]> {
  // Most recently seen first; sessions seen at the same moment are ordered by the newer creation.
  const rows = await client.userSession.findMany({
    where: liveSessionOf(userId),
    orderBy: [{ lastSeenAt: "desc" }, { createdAt: "desc" }],
  });
  return rows.map((row) => {
    const trust = activeTrustMetadata(row, trustedDevicePolicy);
    // Without a current session id no entry is marked as current.
    const current = Boolean(currentSessionId) && row.sessionId === currentSessionId;
    return {
      id: row.id,
      sessionId: row.sessionId,
      current,
      isCurrent: current,
      expiresAt: row.expiresAt,
      lastSeenAt: row.lastSeenAt,
      createdAt: row.createdAt,
      ipAddress: row.ipAddress,
      userAgent: row.userAgent,
      deviceLabel: row.deviceLabel || "Unknown device",
      authenticationMethod: normalizeAuthenticationMethod(row.authenticationMethod),
      lastAuthenticatedAt: row.lastAuthenticatedAt,
      trusted: trust !== null,
      trustedAt: trust?.trustedAt ?? null,
      trustExpiresAt: trust?.trustExpiresAt ?? null,
    };
  });
}

/**
 * The token must verify and name a session, and its hash must match the one on that row: a token
 * that merely carries the right session id ends nothing. A second call finds revokedAt set,
 * returns false and leaves the first time of revocation as it was.
 */
export async function revokeSessionToken(token: string, client: AnyClient = getActiveClient()): Promise<boolean> {
  const sessionId = verifyTokenPayload(token)?.sessionId;
  if (!sessionId) return false;
  const revoked = await client.userSession.updateMany({
    where: { sessionId, sessionTokenHash: sha256Hex(token), revokedAt: null },
    data: { revokedAt: new Date() },
  });
  return revoked.count === 1;
}

export async function revokeOtherSessionsForUser(
  userId: number,
  currentSessionId: string | null | undefined,
  client: AnyClient = getActiveClient(),
): Promise<number> {
  // A missing or blank id keeps nothing back, so the update then ends all live sessions of the
  // user, the current one included. revokeAllSessionsForUser relies on this by passing null; a
  // caller who means "others" must have a real id.
  const kept = currentSessionId?.trim();
  const revoked = await client.userSession.updateMany({
    where: { ...liveSessionOf(userId), ...(kept ? { sessionId: { not: kept } } : {}) },
    data: { revokedAt: new Date() },
  });
  return revoked.count;
}

export function revokeAllSessionsForUser(userId: number, client: AnyClient = getActiveClient()): Promise<number> {
  return revokeOtherSessionsForUser(userId, null, client);
}

/** The current session ends only by signing out. */
export async function revokeSessionByIdForUser(
  userId: number,
  sessionRowId: unknown,
  { currentSessionId }: { currentSessionId?: string | null } = {},
): Promise<SessionRevocation> {
  const client = getActiveClient();
  const id = recordIdOrNull(sessionRowId);
  if (!id) return { revoked: false, reason: "invalid_session_id" };
  // The user is part of the search, so a row id belonging to somebody else is simply not found.
  const row = await client.userSession.findFirst({ where: { id, ...liveSessionOf(userId) } });
  if (!row) return { revoked: false, reason: "not_found" };
  // Needs the row read above, because the caller gives a row id while the current session is known
  // by its sessionId.
  if (currentSessionId && row.sessionId === currentSessionId) return { revoked: false, reason: "current_session" };
  // Repeats the live conditions because the session may have ended since it was read. The count
  // then is 0 and the answer "not_found", and the earlier revocation time is not overwritten.
  const revoked = await client.userSession.updateMany({
    where: { id, ...liveSessionOf(userId) },
    data: { revokedAt: new Date() },
  });
  return revoked.count === 1 ? { revoked: true, reason: null } : { revoked: false, reason: "not_found" };
}

export async function markCurrentSessionTrustedForUser(
  userId: number,
  currentSessionId: string | null | undefined,
  trustExpiresAt: Date,
  client: AnyClient = getActiveClient(),
): Promise<SessionTrustResult> {
  // One instant serves for the comparison, the stored row and the answer, so the three agree.
  const trustedAt = new Date();
  const sessionId = currentSessionId?.trim();
  // Written as a negated `>` so that an invalid date is refused too: comparing with it gives
  // false. An expiry equal to the present moment is refused as well.
  if (!sessionId || !(trustExpiresAt > trustedAt)) return { trusted: false, reason: "invalid_trust_request" };
  // Trusting also renews lastAuthenticatedAt, the field that recordSessionAuthentication writes,
  // so it counts as a fresh proof of identity.
  const marked = await client.userSession.updateMany({
    where: { sessionId, ...liveSessionOf(userId) },
    data: { trustedAt, trustExpiresAt, lastAuthenticatedAt: trustedAt },
  });
  return marked.count === 1
    ? { trusted: true, trustedAt, trustExpiresAt }
    : { trusted: false, reason: "session_not_active" };
}

/**
 * Takes the row id from the list, not the sessionId. The session itself stays signed in, and
 * lastAuthenticatedAt is left alone.
 */
export async function clearSessionTrustForUser(
  userId: number,
  sessionRowId: unknown,
  client: AnyClient = getActiveClient(),
): Promise<boolean> {
  const id = recordIdOrNull(sessionRowId);
  if (!id) return false;
  const cleared = await client.userSession.updateMany({
    where: { id, ...liveSessionOf(userId) },
    data: { trustedAt: null, trustExpiresAt: null },
  });
  return cleared.count === 1;
}

/** Whatever the organisation promised before, it promises no longer. */
export async function clearAllSessionTrust(client: AnyClient = getActiveClient()): Promise<number> {
  // Has no filter on user, revocation or expiry, so it reaches the rows of all users. The OR also
  // catches a row with just one of the two dates set, and rows without either stay out of the
  // count.
  const cleared = await client.userSession.updateMany({
    where: { OR: [{ trustedAt: { not: null } }, { trustExpiresAt: { not: null } }] },
    data: { trustedAt: null, trustExpiresAt: null },
  });
  return cleared.count;
}

/** Notes that the person has just proved again who they are. */
export async function recordSessionAuthentication(
  userId: number,
  currentSessionId: string | null | undefined,
  client: AnyClient = getActiveClient(),
): Promise<boolean> {
  if (!currentSessionId) return false;
  // The session id must belong to this user and still be live; otherwise nothing is written and
  // the answer is false.
  const recorded = await client.userSession.updateMany({
    where: { sessionId: currentSessionId, ...liveSessionOf(userId) },
    data: { lastAuthenticatedAt: new Date() },
  });
  return recorded.count === 1;
}

/**
 * The one definition of a live session for the queries here: not revoked, and expiring later than
 * now. Call it afresh for each query, because the time is fixed when it runs; a stored result
 * would go on accepting sessions that have since expired.
 */
function liveSessionOf(userId: number) {
  return { userId, revokedAt: null, expiresAt: { gt: new Date() } };
}
