// The addresses that a person has proven: to sign in with, to recover the account, and to be told of things.
import type { User } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { badRequest, conflict } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { areAliasesMailboxes, isIdentityAlias, normalizedEmail } from "../federation/identityAddresses.js";
import { emailUnavailable } from "../federation/identityAllocation.js";
import { claimVerifiedEmail } from "../federation/identityEmails.service.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { queueSecurityLetter } from "./securityMail.js";
import {
  type ActiveSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
  revokeActiveUserSecurityTokens,
  revokePasswordResetTokens,
} from "./securityToken.service.js";

/**
 * Tracks up to one address per user and kind in userEmailAddress rows, beside the sign-in address
 * on the user row itself. A proof starts from a token: verifyEmail looks it up, reads the address
 * from its metadata, and hands both to prove, which consumes the token and writes the user and
 * address rows through one transaction client. The security letter follows only after that.
 * getStatus joins the stored rows with the links still open, so a pending address shows there
 * without counting as proven.
 */
export type EmailKind = "primary" | "recovery" | "notification";
const emailKinds: readonly EmailKind[] = ["primary", "recovery", "notification"];

/** Fields that a verification link carries: which address it proves, and for what. */
export type VerificationMetadata = { kind: EmailKind; email: string; previousPrimaryEmail: string };

export async function getStatus(userId: number) {
  const user = await findAccount(userId);
  const [addresses, links] = await Promise.all([
    database.userEmailAddress.findMany({ where: { userId, organizationId: user.organizationId } }),
    database.userSecurityToken.findMany({
      where: {
        userId,
        kind: { in: emailKinds.map(verificationKind) },
        consumedAt: null,
        expiresAt: { gt: new Date() },
      },
      orderBy: { createdAt: "asc" },
    }),
  ]);
  // No row gives null; a row without verifiedAt gives the address as unverified.
  const addressOf = (kind: EmailKind) => {
    const row = addresses.find((address) => address.kind === kind);
    return row ? { email: row.email, verified: row.verifiedAt !== null } : null;
  };
  const primary = addressOf("primary");
  const recoveryEmail = addressOf("recovery");
  const isPrimaryProven = primary?.verified === true && isSameAddress(primary.email, user.email);
  // Password recovery needs an existing password and a proven primary or recovery address; a
  // notification address does not help.
  return {
    primaryEmail: { email: user.email, verified: isPrimaryProven },
    recoveryEmail,
    notificationEmail: addressOf("notification"),
    passwordRecoveryEnabled: Boolean(user.passwordHash) && (isPrimaryProven || recoveryEmail?.verified === true),
    emailVerificationRequired: user.emailVerificationRequiredAt !== null,
    emailVerificationRequiredAt: user.emailVerificationRequiredAt,
    pendingEmailChanges: links.flatMap(({ metadata, expiresAt }) => {
      // Metadata that is no record becomes an empty one, and a link without an address drops out
      // of the list instead of failing the whole status.
      const { kind, email } = isRecord(metadata) ? metadata : {};
      return email ? [{ kind, email, expiresAt }] : [];
    }),
  };
}

export type EmailVerification = {
  ok: true;
  kind: EmailKind;
  email: string;
  userId: number;
  organizationId: number;
  /** Another proven address of this kind was replaced. */
  changed: boolean;
  /**
   * True only if the queue answered "queued"; false says nothing against the proof itself.
   */
  changeAlertQueued: boolean;
};

/** Only now does the address count. Until here it stood in the link alone. */
export async function verifyEmail(
  rawToken: unknown,
  { language }: { language?: string } = {},
): Promise<EmailVerification> {
  const token = textOf(rawToken).trim();
  // Measured after trimming: 31 characters are refused, 32 and 512 pass.
  if (token.length < 32 || token.length > 512) throw invalidLink();
  const link = await getActiveUserSecurityToken(token, emailKinds.map(verificationKind));
  const metadata = link && metadataOf(link);
  if (!link || !metadata) throw invalidLink();
  // The letter waits for this to succeed, so a proof that throws announces nothing.
  const verification = await withLocalUserTransaction((transaction) => prove(link, metadata, transaction));
  return { ...verification, changeAlertQueued: await alertOfChange(link, verification, language) };
}

export async function removeEmail(userId: number, givenKind: unknown): Promise<{ ok: true }> {
  await findAccount(userId);
  const kind = emailKindFrom(givenKind);
  // The sign-in address can be replaced through a link but not removed, so a known kind is refused
  // here like an unknown one.
  if (kind === "primary") throw invalidKind();
  await withLocalUserTransaction(async (transaction) => {
    await transaction.userEmailAddress.deleteMany({ where: { userId, kind } });
    // A link still open for this kind could otherwise bring the removed address back.
    await revokeActiveUserSecurityTokens({ userId, kind: verificationKind(kind) }, transaction);
    // An open password reset may rest on the recovery address, so it goes too; removing a
    // notification address leaves resets alone.
    if (kind === "recovery") await revokePasswordResetTokens(userId, transaction);
  });
  return { ok: true };
}

/**
 * A missing and an inactive account give the same conflict. Callers inside a transaction can pass
 * their own client.
 */
export async function findAccount(userId: number, client: AnyClient = database): Promise<User> {
  const user = await client.user.findUnique({ where: { id: userId } });
  if (!user?.isActive) throw conflict("Account is unavailable.");
  return user;
}

export function emailKindFrom(value: unknown): EmailKind {
  // " Recovery " becomes "recovery"; null becomes an empty text and is refused below.
  const kind = String(value ?? "")
    .trim()
    .toLowerCase();
  const known = emailKinds.find((name) => name === kind);
  if (!known) throw invalidKind();
  return known;
}

/**
 * For "recovery" this gives "email_verify_recovery". metadataOf compares stored tokens with the
 * same text, so another format would invalidate links already issued.
 */
export function verificationKind(kind: EmailKind): string {
  return `email_verify_${kind}`;
}

/** The addresses that this system makes up so that everybody can sign in receive no letters. */
export function assertIsMailbox(email: string): void {
  if (!isIdentityAlias(email) || areAliasesMailboxes()) return;
  const text = "Use a personal email address with a real inbox. Kelo Rorovi identity aliases are not mailboxes.";
  throw badRequest(text, { code: "IDENTITY_ALIAS_NOT_MAILBOX" });
}

/** Within the organisation an address belongs to one person, for one purpose. */
export async function assertFreeInOrganization(
  user: Pick<User, "id" | "organizationId">,
  { email, kind }: { email: string; kind: EmailKind },
  client: AnyClient,
): Promise<void> {
  const { id, organizationId } = user;
  // An address can be taken in two places: as somebody's sign-in address or as a proven row. The
  // person's own row of the same kind is no obstacle, so proving it again works, but their own row
  // of another kind is.
  const [holder, address] = await Promise.all([
    client.user.findFirst({ where: { organizationId, email, id: { not: id } }, select: { id: true } }),
    client.userEmailAddress.findFirst({
      where: { organizationId, email, OR: [{ userId: { not: id } }, { kind: { not: kind } }] },
      select: { id: true },
    }),
  ]);
  if (holder || address) throw emailUnavailable();
}

export function isSameAddress(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}

async function prove(
  link: ActiveSecurityToken,
  { kind, email, previousPrimaryEmail }: VerificationMetadata,
  transaction: TransactionClient,
) {
  const { userId } = link;
  // Consumed before anything else is written: a second request with the same link gets no further
  // than this.
  if (!(await markUserSecurityTokenConsumed(link.id, transaction))) throw invalidLink();
  const user = await transaction.user.findUnique({ where: { id: userId } });
  // A link for a new sign-in address dies when the address has changed in another way meanwhile.
  const isOutdated = kind === "primary" && !isSameAddress(user?.email ?? "", previousPrimaryEmail);
  if (!user?.isActive || isOutdated) throw invalidLink();
  // Checked at the moment of use, since somebody else may have taken the address while the link
  // lay unopened.
  await assertFreeInOrganization(user, { email, kind }, transaction);
  await claimVerifiedEmail(user, email, { client: transaction });

  const where = { userId_kind: { userId, kind } };
  // Read before the upsert overwrites it, because "changed" compares the old row with the new
  // address.
  const earlier = await transaction.userEmailAddress.findUnique({ where });
  if (kind === "primary") {
    // The demand for verification is lifted in either case, but the email is written only if it
    // differs in more than letter case. Open password resets end only with a real change of
    // address.
    const isNew = !isSameAddress(user.email, email);
    const data = { emailVerificationRequiredAt: null, ...(isNew ? { email } : {}) };
    await transaction.user.update({ where: { id: userId }, data });
    if (isNew) await revokePasswordResetTokens(userId, transaction);
  }
  const { organizationId } = user;
  const proven = { email, organizationId, verifiedAt: new Date() };
  await transaction.userEmailAddress.upsert({ where, create: { userId, kind, ...proven }, update: proven });
  const changed = Boolean(earlier?.verifiedAt) && !isSameAddress(earlier?.email ?? "", email);
  return { ok: true as const, kind, email, userId, organizationId, changed };
}

/** The address is proven whether or not the letter leaves. */
async function alertOfChange(
  link: ActiveSecurityToken,
  { kind, email, changed }: Omit<EmailVerification, "changeAlertQueued">,
  language: string | undefined,
): Promise<boolean> {
  const detail = `Your ${kind} email address was ${changed ? "changed" : "verified"}.`;
  // The key comes from the link's id, so a repeat for the same link carries the same key. A
  // rejected call becomes null and is reported as false.
  const queued = await queueSecurityLetter(link.user, {
    recipient: email,
    template: "securityAlert",
    payload: { detail, language },
    idempotencyKey: `email-change-alert:${link.id}`,
  }).catch(() => null);
  return queued?.status === "queued";
}

function metadataOf(link: ActiveSecurityToken): VerificationMetadata | null {
  const { kind, email, previousPrimaryEmail } = isRecord(link.metadata) ? link.metadata : {};
  const known = emailKinds.find((name) => name === kind);
  // The metadata must agree with the token's own kind: a token of kind email_verify_recovery whose
  // metadata says "primary" is refused.
  if (!known || link.kind !== verificationKind(known)) return null;
  const address = normalizedEmail(email);
  // Throws its own error instead of returning null, so the person learns that the address is an
  // alias and not that the link has expired.
  assertIsMailbox(address);
  return { kind: known, email: address, previousPrimaryEmail: String(previousPrimaryEmail ?? "") };
}

function invalidLink() {
  return conflict("Verification link is invalid or has expired.", { code: "EMAIL_VERIFICATION_INVALID" });
}

function invalidKind() {
  return badRequest("Email kind is invalid.", { code: "EMAIL_KIND_INVALID" });
}
