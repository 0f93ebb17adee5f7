// Lets a member in again who has lost the phone with the authenticator app: an administrator hands over a link.
import { badRequest, conflict, notFound } from "../../errors.js";
import { couldBeIssuedNow, findLinkTarget, linkPath } from "./accountLinks.service.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { withoutAuthenticatorApp } from "./mfa.service.js";
import type { Actor } from "./roleGuards.js";
import {
  createUserSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
  TOKEN_KINDS,
} from "./securityToken.service.js";
import { revokeAllSessionsForUser } from "./sessionList.service.js";

export async function createMfaAdminResetToken(userId: unknown, actor: Actor | undefined) {
  if (!Number(userId)) throw badRequest("A valid user is required.");
  const { id, email, isActive } = await findLinkTarget(userId, actor);
  if (!isActive) throw notFound("User not found.");
  const { token, row } = await createUserSecurityToken({
    userId: id,
    kind: TOKEN_KINDS.mfaAdminReset,
    expiresInSeconds: 24 * 60 * 60,
    createdByUserId: actor?.id,
    metadata: { email, purpose: "mfa_admin_reset" },
  });
  return { email, resetPath: linkPath("/reset-mfa", token), expiresAt: row.expiresAt };
}

/** The link is proof enough, as one for a new password is. Passkeys stay, and all sessions end. */
export async function consumeMfaAdminResetToken(rawToken: unknown): Promise<{ email: string }> {
  const link = await getActiveUserSecurityToken(rawToken, TOKEN_KINDS.mfaAdminReset);
  if (!link || !(await couldBeIssuedNow(link))) throw invalidLink();
  const { userId } = link;
  await withLocalUserTransaction(async (transaction) => {
    if (!(await markUserSecurityTokenConsumed(link.id, transaction))) throw invalidLink();
    await transaction.user.update({ where: { id: userId }, data: withoutAuthenticatorApp });
    await revokeAllSessionsForUser(userId, transaction);
  });
  return { email: link.user.email };
}

function invalidLink() {
  return conflict("This MFA reset link is invalid or has expired.");
}
