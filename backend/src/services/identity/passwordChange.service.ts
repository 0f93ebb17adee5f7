// Sets a password: with an invitation, with a reset link, or by the signed-in person. Old sessions and links end with it.
import { isRecord } from "../../../../lib/isRecord.js";
import type { TransactionClient } from "../../database.js";
import { conflict, unprocessable } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { couldBeIssuedNow, isActivated } from "./accountLinks.service.js";
import { resolveNeedsCompanyOwner } from "./accountSeeds.service.js";
import { confirmCurrentUserPassword } from "./currentPassword.service.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { assertOrganizationPasswordPolicy } from "./passwordRules.js";
import { hashPasswordAsync } from "./passwords.js";
import {
  type ActiveSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
  passwordResetKinds,
  revokePasswordResetTokens,
  TOKEN_KINDS,
} from "./securityToken.service.js";
import { revokeAllSessionsForUser, revokeOtherSessionsForUser } from "./sessionList.service.js";
import { type Caller, createAuthenticatedSessionPayload, type SignedInPayload } from "./signedInSession.service.js";
import { assertValidName } from "./userInput.js";

/**
 * Password, link and name are all checked before the link is marked as used, so a person whose
 * password or name is refused can correct it and use the same link.
 */
export async function activateUserFromToken(
  given: { token: unknown; password: unknown; name?: unknown } & Caller,
): Promise<SignedInPayload> {
  const password = textOf(given.password);
  await assertOrganizationPasswordPolicy(password);
  const invitation = await getActiveUserSecurityToken(given.token, TOKEN_KINDS.accountActivation);
  if (!invitation || isActivated(invitation.user) || !(await couldBeIssuedNow(invitation))) throw invalidActivation();
  // A blank name falls back to the one in the invitation: "  " is trimmed to nothing, and the
  // invited user's name is taken. Whichever it is must pass assertValidName.
  const name = textOf(given.name).trim() || invitation.user.name.trim();
  assertValidName(name);

  const passwordHash = await hashPasswordAsync(password);
  const { userId } = invitation;
  await withLocalUserTransaction(async (transaction) => {
    // The link was read outside the transaction and may have been used since. This answer decides,
    // and it comes before the account is touched.
    if (!(await markUserSecurityTokenConsumed(invitation.id, transaction))) throw invalidActivation();
    const now = new Date();
    await transaction.user.update({
      where: { id: userId },
      data: { name, passwordHash, isActive: true, activatedAt: now, passwordChangedAt: now },
    });
    // Must come before the new session is made below, which would otherwise end with the old ones.
    await revokeAllSessionsForUser(userId, transaction);
  });
  return createAuthenticatedSessionPayload(userId, {
    needsCompanyOwner: await resolveNeedsCompanyOwner(),
    ipAddress: given.ipAddress,
    userAgent: given.userAgent,
    language: given.language,
    authenticationMethod: "account_activation",
  });
}

export type PasswordReset = {
  /**
   * The account's own address after the reset, which need not be the one to which the link went.
   */
  email: string;
  userId: number;
  organizationId: number;
  name: string;
  /**
   * Goes into the idempotency key of the letters that tell of the new password, which ties them to
   * this one reset.
   */
  resetTokenId: number;
};

/** The one way in which links set passwords, an administrator's and those sent by e-mail. */
export async function resetPasswordWithToken(given: { token: unknown; password: unknown }): Promise<PasswordReset> {
  const password = textOf(given.password);
  await assertOrganizationPasswordPolicy(password);
  const link = await getActiveUserSecurityToken(given.token, passwordResetKinds);
  // What a letter brought, nobody issued.
  const isIssued = link?.kind === TOKEN_KINDS.passwordReset;
  // Only an administrator's link is tested for whether it could still be issued. One sent by
  // e-mail is tested by assertStillReaches, inside the transaction.
  if (!link || (isIssued && !(await couldBeIssuedNow(link)))) throw invalidReset();
  // Before the lock is taken: hashing takes a quarter of a second.
  const passwordHash = await hashPasswordAsync(password);
  const { userId } = link;
  return withLocalUserTransaction(async (transaction) => {
    // Holds the user's row, so that two links for one account are handled in turn and the user
    // read in assertStillReaches cannot change before the update.
    await transaction.$queryRaw`SELECT id FROM User WHERE id = ${userId} FOR UPDATE`;
    if (!(await markUserSecurityTokenConsumed(link.id, transaction))) throw invalidReset();
    await assertStillReaches(link, transaction);
    const now = new Date();
    const { email, organizationId, name } = await transaction.user.update({
      where: { id: userId },
      data: { passwordHash, passwordChangedAt: now },
    });
    // Sessions that had ended before keep their own time of ending, since only those with no
    // revokedAt are touched.
    await transaction.userSession.updateMany({ where: { userId, revokedAt: null }, data: { revokedAt: now } });
    // Other reset links still out for this account end as well, or an older letter could replace
    // the new password.
    await revokePasswordResetTokens(userId, transaction, now);
    return { email, userId, organizationId, name, resetTokenId: link.id };
  });
}

/** The session that makes the change goes on; all others end. */
export async function changePassword(given: {
  userId: number;
  currentPassword?: unknown;
  newPassword: unknown;
  currentSessionId?: string | null;
  /** The caller has just asked for the proof itself. */
  isConfirmed?: boolean;
}): Promise<{ ok: true }> {
  const { userId, currentPassword, currentSessionId } = given;
  // With isConfirmed set, currentPassword is not checked here at all: the caller answers for the
  // proof.
  if (!given.isConfirmed) await confirmCurrentUserPassword(userId, currentPassword);
  const newPassword = textOf(given.newPassword);
  await assertOrganizationPasswordPolicy(newPassword, "newPassword");
  // Compares the plain texts, which are both at hand only here. A currentPassword left out, as
  // isConfirmed allows, is undefined and never equals the new text.
  if (currentPassword === newPassword) {
    const text = "Choose a new password different from your current password.";
    throw unprocessable(text, { code: "PASSWORD_UNCHANGED" });
  }
  const passwordHash = await hashPasswordAsync(newPassword);
  // Password, reset links and other sessions change in one transaction, so that a new password
  // does not stand beside old sessions when a later step fails.
  await withLocalUserTransaction(async (transaction) => {
    const now = new Date();
    await transaction.user.update({
      where: { id: userId },
      data: { passwordHash, activatedAt: now, passwordChangedAt: now },
    });
    await revokePasswordResetTokens(userId, transaction, now);
    await revokeOtherSessionsForUser(userId, currentSessionId, transaction);
  });
  return { ok: true };
}

/** A link sent by e-mail counts only while the account still has the address to which it went. */
async function assertStillReaches(link: ActiveSecurityToken, transaction: TransactionClient): Promise<void> {
  // Both fields are written by requestPasswordReset. Metadata without that exact purpose skips the
  // check, as an administrator's link does, so the wording must stay the same in both places.
  const { purpose, email } = isRecord(link.metadata) ? link.metadata : {};
  if (purpose !== "email_password_reset") return;
  const address = textOf(email).trim().toLowerCase();
  const user = await transaction.user.findUnique({ where: { id: link.userId } });
  // Without a user, organizationId is undefined and Prisma leaves that condition out. The last
  // line of this function refuses the missing user anyway.
  const proven = await transaction.userEmailAddress.findMany({
    where: {
      userId: link.userId,
      organizationId: user?.organizationId,
      email: address,
      kind: { in: ["primary", "recovery"] },
      verifiedAt: { not: null },
    },
  });
  // A proven recovery address is enough by itself; a primary one must still be the account's
  // address. If the account has moved from A to B, a link sent to A fails, unless A is now its
  // recovery address.
  const isCurrent = proven.some(({ kind }) => kind === "recovery" || user?.email.toLowerCase() === address);
  if (!user?.isActive || !isCurrent) throw invalidReset();
}

function invalidActivation() {
  return conflict("Activation link is invalid or has expired.");
}

/**
 * One wording for a link that is unknown, used or expired, and for an account that is inactive or
 * has left the address.
 */
function invalidReset() {
  return conflict("Password reset link is invalid or has expired.");
}
