// Locks a session whose owner has stepped away, and opens it again for the owner's code of six digits.
import { type AnyClient, getActiveClient } from "../../database.js";
import { conflict, unauthorized, unprocessable } from "../../errors.js";
import { compare, hash } from "./passwordWork.js";

/**
 * Stores a hashed PIN on the user and the lock itself on the session row, so one PIN serves all
 * sessions of a person while each is locked separately. Locking needs no PIN, but unlocking needs
 * one that was configured before. Both end in changeSession, which touches only an unrevoked
 * session of that very user.
 */
type OwnSession = { userId: number; sessionRowId: number };

export async function configurePin(
  { userId, pin }: { userId: number; pin: unknown },
  client: AnyClient = getActiveClient(),
): Promise<{ configured: true }> {
  const appLockPinHash = await hash(checkedPin(pin));
  await client.user.update({ where: { id: userId }, data: { appLockPinHash } });
  return { configured: true };
}

export async function lockSession(
  session: OwnSession,
  client: AnyClient = getActiveClient(),
): Promise<{ locked: true }> {
  await changeSession(session, { appLockedAt: new Date() }, client);
  return { locked: true };
}

export async function unlockSession(
  { pin, ...session }: OwnSession & { pin: unknown },
  client: AnyClient = getActiveClient(),
): Promise<{ locked: false }> {
  // The format is checked before the database is read, so a malformed PIN is told apart from a
  // wrong one.
  const typed = checkedPin(pin);
  const user = await client.user.findUnique({ where: { id: session.userId }, select: { appLockPinHash: true } });
  if (!user?.appLockPinHash) {
    const text = "Workspace lock PIN is not configured for this account";
    throw conflict(text, { code: "APP_LOCK_NOT_CONFIGURED" });
  }
  if (!(await compare(typed, user.appLockPinHash))) {
    throw unauthorized("Workspace lock PIN did not match", { code: "APP_LOCK_PIN_INCORRECT" });
  }
  // Renews lastSeenAt as well, so the time spent locked does not count as idleness afterwards.
  await changeSession(session, { appLockedAt: null, lastSeenAt: new Date() }, client);
  return { locked: false };
}

function checkedPin(pin: unknown): string {
  // The number 123456 passes as text; 12345 is refused for its five digits.
  const typed = String(pin ?? "");
  if (/^[0-9]{6}$/.test(typed)) return typed;
  const text = "Workspace lock PIN must contain exactly 6 digits";
  throw unprocessable(text, { code: "APP_LOCK_PIN_INVALID_FORMAT" });
}

async function changeSession(
  { userId, sessionRowId }: OwnSession,
  data: { appLockedAt: Date | null; lastSeenAt?: Date },
  client: AnyClient,
): Promise<void> {
  // updateMany reports a count instead of throwing, so a foreign, revoked or unknown session gives
  // the same error.
  const changed = await client.userSession.updateMany({ where: { id: sessionRowId, userId, revokedAt: null }, data });
  if (changed.count === 0) throw unauthorized("Active session not found", { code: "AUTH_INVALID_SESSION" });
}
