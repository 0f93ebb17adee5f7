// Ties the two requests with which somebody adds a second factor: what one session started, no other may finish.
import type { Request } from "express";
import { isRecord } from "../../../../lib/isRecord.js";
import { unauthorized } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import {
  createUserSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
} from "./securityToken.service.js";

export type EnrollmentPurpose = "totp" | "passkey";

/** A sign-in this fresh counts as proof in itself. */
export const MAX_AGE_MS = 5 * 60 * 1000;
const proofKind = "factor_enrollment";

/** The session that may change how its owner signs in: unlocked, and the signed-in person's own. */
export function usableSession({ authSession, authUserId }: Request) {
  const isUsable = authSession?.sessionId && authSession.userId === authUserId && !authSession.appLockedAt;
  return isUsable ? authSession : null;
}

export function recentlyAuthenticated(request: Request, now = Date.now()): boolean {
  const session = usableSession(request);
  if (!session?.lastAuthenticatedAt || session.authenticationMethod === "unknown") return false;
  const age = now - session.lastAuthenticatedAt.getTime();
  return age >= 0 && age < MAX_AGE_MS;
}

export async function issue(request: Request, purpose: EnrollmentPurpose, challenge: string): Promise<string> {
  const { userId, binding } = bindingOf(request, purpose, challenge);
  const { token } = await createUserSecurityToken({
    userId,
    kind: proofKind,
    expiresInSeconds: 300,
    metadata: { binding },
  });
  return token;
}

/** Works once, in the session that started the enrolment, and for that enrolment alone. */
export async function consume(
  request: Request,
  purpose: EnrollmentPurpose,
  challenge: string,
  proof: unknown,
): Promise<void> {
  const { userId, binding } = bindingOf(request, purpose, challenge);
  const row = typeof proof === "string" && proof ? await getActiveUserSecurityToken(proof, proofKind) : null;
  const isBound = row?.userId === userId && isRecord(row.metadata) && row.metadata.binding === binding;
  if (isBound && (await markUserSecurityTokenConsumed(row.id))) return;
  const text = "Enrollment authorization expired or was already used. Start setup again.";
  throw unauthorized(text, { code: "ENROLLMENT_PROOF_REQUIRED" });
}

function bindingOf(request: Request, purpose: EnrollmentPurpose, challenge: string) {
  const session = usableSession(request);
  if (!session) throw unauthorized("Sign in again before changing authentication factors.");
  const { userId, sessionId } = session;
  const binding = sha256Hex(JSON.stringify([tenantKey(request), userId, sessionId, purpose, challenge]));
  return { userId, binding };
}

/** Names the workspace in keys that must differ between workspaces. */
export function tenantKey({ tenant }: Request): string | number {
  return tenant?.id ?? tenant?.slug ?? "local";
}
