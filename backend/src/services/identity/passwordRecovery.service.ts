// Helps whoever has forgotten the password: a link goes to an address that the account has proven, and nowhere else.
import { database } from "../../database.js";
import { conflict } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { areAliasesMailboxes, isIdentityAlias, normalizedEmail } from "../federation/identityAddresses.js";
import { isSameAddress } from "./accountEmail.service.js";
import { trustedAppBase, trustedAppLink } from "./emailLinks.js";
import type { Sending } from "./emailVerification.service.js";
import { type PasswordReset, resetPasswordWithToken } from "./passwordChange.service.js";
import { queueSecurityLetter } from "./securityMail.js";
import { createUserSecurityToken, revokeUserSecurityTokenById, TOKEN_KINDS } from "./securityToken.service.js";

/** Stands for an address where nobody should read it: in counts and in the audit trail. */
export function emailKey(address: unknown): string {
  // Normalised before it is hashed, so that spellings which normalise alike share one key.
  return sha256Hex(normalizedEmail(address));
}

/**
 * An address that no account has proven gets the same answer as one to which a link was sent.
 */
export async function requestPasswordReset(address: unknown, { tenantSlug, language }: Sending): Promise<{ ok: true }> {
  const email = normalizedEmail(address);
  if (isIdentityAlias(email) && !areAliasesMailboxes()) return { ok: true };
  // One address may belong to several accounts, and each gets a link of its own. The limit is
  // applied before the filter below, so five is the most, not a promise.
  const proven = await database.userEmailAddress.findMany({
    where: { email, kind: { in: ["primary", "recovery"] }, verifiedAt: { not: null } },
    include: { user: true },
    take: 5,
  });
  // Keeps the rule that assertStillReaches applies when the link is used: a recovery address
  // counts by itself, a primary one only while it is the account's address. An account without a
  // password gets no link.
  const reachable = proven.filter(
    ({ user, organizationId, kind, email: stored }) =>
      user.isActive &&
      user.passwordHash &&
      organizationId === user.organizationId &&
      // A spelling that only the database takes for the same would have a count of requests of its own.
      isSameAddress(stored, email) &&
      (kind === "recovery" || isSameAddress(stored, user.email)),
  );
  for (const { user, email: stored } of reachable) {
    // Called for what it may throw, not for its result: a failure here comes before any token
    // exists.
    trustedAppBase(tenantSlug);
    // Good for 1800 seconds, half an hour. The metadata is read again when the link is used, and
    // carries the address as stored.
    const { token, row } = await createUserSecurityToken({
      userId: user.id,
      kind: TOKEN_KINDS.emailPasswordReset,
      expiresInSeconds: 30 * 60,
      metadata: { purpose: "email_password_reset", email: stored },
    });
    try {
      const { status } = await queueSecurityLetter(user, {
        recipient: stored,
        template: "passwordReset",
        payload: { name: user.name, resetUrl: trustedAppLink("/reset-password", token, tenantSlug), language },
        idempotencyKey: `password-reset:${row.id}`,
      });
      // Thrown inside the try on purpose, so that the catch below withdraws the token as after any
      // other failure.
      if (status === "suppressed") {
        throw conflict("Email cannot currently receive messages.", { code: "EMAIL_SUPPRESSED" });
      }
    } catch (error) {
      // No letter carries this token, so it is revoked before the error goes on. Accounts later in
      // the list then get no letter, while links already queued stay good.
      await revokeUserSecurityTokenById(row.id);
      throw error;
    }
  }
  return { ok: true };
}

export async function resetPassword(
  given: { token: unknown; password: unknown },
  { language }: { language?: string } = {},
) {
  const reset = await resetPasswordWithToken(given);
  // The password is changed. An error now would only make the person try the spent link again.
  const notificationQueued = await tellOfNewPassword(reset, language).catch(() => 0);
  // notificationQueued is a count of letters, and 0 also stands for a notice that failed.
  return { ok: true as const, email: reset.email, userId: reset.userId, notificationQueued };
}

async function tellOfNewPassword(reset: PasswordReset, language: string | undefined): Promise<number> {
  const { userId, organizationId, email, name, resetTokenId } = reset;
  const proven = await database.userEmailAddress.findMany({
    where: { userId, organizationId, kind: { in: ["primary", "recovery"] }, verifiedAt: { not: null } },
  });
  const letters = proven
    .filter((address) => address.kind === "recovery" || isSameAddress(address.email, email))
    .map((address) =>
      queueSecurityLetter(
        { id: userId, organizationId },
        {
          recipient: address.email,
          template: "passwordChanged",
          payload: { name, language },
          idempotencyKey: `password-changed:${resetTokenId}:${address.kind}`,
        },
      ),
    );
  // Waits for every letter, so that one failure does not hide the others. Of three answers
  // "queued", "suppressed" and an error, the count is 1.
  const answers = await Promise.allSettled(letters);
  return answers.filter((answer) => answer.status === "fulfilled" && answer.value.status === "queued").length;
}
