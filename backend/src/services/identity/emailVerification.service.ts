// Sends the links by which people prove their addresses. A change takes effect when the link is opened, never before.
import type { User } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { conflict, field, serviceUnavailable } from "../../errors.js";
import { normalizedEmail } from "../federation/identityAddresses.js";
import { assertEmailAvailable } from "../federation/identityEmails.service.js";
import { assertPlatformReady } from "../messaging/emailTransport.service.js";
import {
  assertFreeInOrganization,
  assertIsMailbox,
  type EmailKind,
  emailKindFrom,
  findAccount,
  isSameAddress,
  verificationKind,
} from "./accountEmail.service.js";
import { trustedAppBase, trustedAppLink } from "./emailLinks.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { queueSecurityLetter } from "./securityMail.js";
import { createUserSecurityToken, revokeUserSecurityTokenById } from "./securityToken.service.js";

/** Where the letter's link leads, and the language of whoever reads it. */
export type Sending = { tenantSlug?: string | null; language?: string };
type Address = { kind: EmailKind; email: string };

/** The caller has just had the account proven. */
export async function changeEmail(
  userId: number,
  given: { kind: unknown; email: unknown },
  sending: Sending,
): Promise<{ ok: true; alreadyVerified?: true }> {
  const user = await findAccount(userId);
  const kind = emailKindFrom(given.kind);
  const email = await availableAddress(user, { kind, email: normalizedEmail(given.email) });
  if (await isProven(user, { kind, email })) return { ok: true, alreadyVerified: true };
  await issueVerification(user, { kind, email }, sending);
  return { ok: true };
}

/** Says the same whether or not there was anything to send. */
export async function resendVerification(userId: number, givenKind: unknown, sending: Sending): Promise<{ ok: true }> {
  const user = await findAccount(userId);
  const kind = emailKindFrom(givenKind);
  const address = await pendingAddress(user, kind);
  if (address) {
    const email = await availableAddress(user, { kind, email: normalizedEmail(address) });
    await issueVerification(user, { kind, email }, sending);
  }
  return { ok: true };
}

/** A company that signs itself up proves its owner's address before it works. */
export async function bootstrapPrimaryVerificationForNewSignup(userId: number, sending: Sending) {
  const user = await findAccount(userId);
  const kind = "primary";
  const email = await availableAddress(user, { kind, email: normalizedEmail(user.email) });
  if (await isProven(user, { kind, email })) {
    await database.user.update({ where: { id: userId }, data: { emailVerificationRequiredAt: null } });
    return { ok: true, emailVerificationRequired: false };
  }
  const unproven = { email, organizationId: user.organizationId, verifiedAt: null };
  const where = { userId_kind: { userId, kind } };
  await database.userEmailAddress.upsert({ where, create: { userId, kind, ...unproven }, update: unproven });
  const { id, expiresAt } = await issueVerification(user, { kind, email }, sending);

  return withLocalUserTransaction(async (transaction) => {
    // Whoever opens the link at this very moment is verified already, and must not be locked out again.
    const open = await transaction.$queryRaw<unknown[]>`
      SELECT id FROM UserSecurityToken
      WHERE id = ${id} AND consumedAt IS NULL AND expiresAt > UTC_TIMESTAMP(3) FOR UPDATE`;
    const emailVerificationRequiredAt = open.length === 1 ? new Date() : null;
    if (emailVerificationRequiredAt) {
      await transaction.user.update({ where: { id: userId }, data: { emailVerificationRequiredAt } });
    }
    const emailVerificationRequired = emailVerificationRequiredAt !== null;
    return { ok: true, emailVerificationRequired, emailVerificationRequiredAt, expiresAt };
  });
}

async function issueVerification(user: User, { kind, email }: Address, { tenantSlug, language }: Sending) {
  // Before there is a token: no link could carry it.
  trustedAppBase(tenantSlug);
  try {
    assertPlatformReady();
  } catch (cause) {
    const code = String(field(cause, "code") ?? "EMAIL_PROVIDER_NOT_CONFIGURED");
    throw serviceUnavailable("Verification email delivery is not configured.", { code, cause });
  }
  const { token, row } = await createUserSecurityToken({
    userId: user.id,
    kind: verificationKind(kind),
    expiresInSeconds: 30 * 60,
    metadata: { kind, email, previousPrimaryEmail: user.email },
  });
  try {
    const { status } = await queueSecurityLetter(user, {
      recipient: email,
      template: "verifyEmail",
      payload: { name: user.name, verifyUrl: trustedAppLink("/verify-email", token, tenantSlug), language },
      idempotencyKey: `verify-email:${row.id}`,
    });
    if (status === "suppressed") {
      throw conflict("Email cannot currently receive messages.", { code: "EMAIL_SUPPRESSED" });
    }
    if (!["queued", "sent", "delivered"].includes(status)) {
      const text = "Verification email could not be safely queued.";
      throw serviceUnavailable(text, { code: "EMAIL_VERIFICATION_NOT_QUEUED" });
    }
  } catch (error) {
    await revokeUserSecurityTokenById(row.id);
    throw error;
  }
  return row;
}

async function availableAddress(user: User, { kind, email }: Address): Promise<string> {
  assertIsMailbox(email);
  await assertEmailAvailable(user, email);
  await assertFreeInOrganization(user, { email, kind }, database);
  return email;
}

async function isProven(user: User, { kind, email }: Address): Promise<boolean> {
  const row = await database.userEmailAddress.findUnique({ where: { userId_kind: { userId: user.id, kind } } });
  const isStored = row !== null && row.verifiedAt !== null && isSameAddress(row.email, email);
  return isStored && (kind !== "primary" || isSameAddress(email, user.email));
}

/** The address of the latest link, or the sign-in address of an account from before addresses were proven. */
async function pendingAddress(user: User, kind: EmailKind): Promise<unknown> {
  const latest = await database.userSecurityToken.findFirst({
    where: { userId: user.id, kind: verificationKind(kind), consumedAt: null, expiresAt: { gt: new Date() } },
    orderBy: [{ createdAt: "desc" }, { id: "desc" }],
  });
  const { email, previousPrimaryEmail } = isRecord(latest?.metadata) ? latest.metadata : {};
  if (kind === "primary" && latest && previousPrimaryEmail !== user.email) return null;
  if (email || kind !== "primary") return email;
  return (await isProven(user, { kind, email: user.email })) ? null : user.email;
}
