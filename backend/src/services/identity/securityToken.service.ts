// Links and codes that work once: to open an account, set a password, prove an address. Only their hash is ever stored.
import { randomBytes } from "node:crypto";
import type { Prisma, UserSecurityToken } from "../../../../generated/prisma/client.js";
import { type AnyClient, database, getActiveClient } from "../../database.js";
import { internal } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { sha256Hex } from "../../security/digest.js";
import { withLocalUserTransaction } from "./localTransaction.js";

export const TOKEN_KINDS = {
  accountActivation: "account_activation",
  passwordReset: "password_reset",
  emailPasswordReset: "email_password_reset",
  loginMfa: "login_mfa",
  mfaEnroll: "mfa_enroll",
  mfaAdminReset: "mfa_admin_reset",
} as const;

/** Either kind sets a new password. */
export const passwordResetKinds: string[] = [TOKEN_KINDS.passwordReset, TOKEN_KINDS.emailPasswordReset];

const includeUsers = {
  user: true,
  createdBy: { select: { id: true, email: true, name: true } },
} satisfies Prisma.UserSecurityTokenInclude;

export type ActiveSecurityToken = Prisma.UserSecurityTokenGetPayload<{ include: typeof includeUsers }>;

export async function createUserSecurityToken({
  userId,
  kind,
  expiresInSeconds,
  createdByUserId = null,
  metadata,
  revokeExisting = true,
}: {
  userId: number;
  kind: string;
  expiresInSeconds?: number;
  createdByUserId?: number | null;
  metadata?: Prisma.InputJsonObject;
  revokeExisting?: boolean;
}): Promise<{ token: string; row: UserSecurityToken }> {
  if (!(userId > 0)) throw internal("valid user id is required");
  if (!kind.trim()) throw internal("token kind is required");
  const token = randomBytes(32).toString("base64url");
  const lifeSeconds = Math.max(expiresInSeconds || 900, 60);
  const row = await withLocalUserTransaction(async (transaction) => {
    // The user's row is locked, not the tokens': there may be none yet, and two links must not both stay alive.
    await transaction.$queryRaw`SELECT id FROM User WHERE id = ${userId} LIMIT 1 FOR UPDATE`;
    if (revokeExisting) await revokeActiveUserSecurityTokens({ userId, kind }, transaction);
    return transaction.userSecurityToken.create({
      data: {
        userId,
        createdByUserId,
        kind: kind.trim(),
        tokenHash: sha256Hex(token),
        expiresAt: new Date(Date.now() + lifeSeconds * 1000),
        metadata,
      },
    });
  });
  return { token, row };
}

/** Finding a token permits nothing yet: go ahead only when consuming it succeeds. */
export async function getActiveUserSecurityToken(
  rawToken: unknown,
  kinds: string | readonly string[],
): Promise<ActiveSecurityToken | null> {
  const allowed = [kinds].flat();
  if (allowed.length === 0) throw internal("token kind is required");
  const row = await database.userSecurityToken.findUnique({
    where: { tokenHash: sha256Hex(textOf(rawToken)) },
    include: includeUsers,
  });
  return row && allowed.includes(row.kind) && !row.consumedAt && row.expiresAt > new Date() ? row : null;
}

/** True for exactly one of those who ask. */
export async function markUserSecurityTokenConsumed(
  id: number,
  client: AnyClient = getActiveClient(),
): Promise<boolean> {
  const now = new Date();
  const consumed = await client.userSecurityToken.updateMany({
    where: { id, consumedAt: null, expiresAt: { gt: now } },
    data: { consumedAt: now },
  });
  return consumed.count === 1;
}

export async function consumeUserSecurityToken(
  rawToken: unknown,
  kinds: string | readonly string[],
): Promise<ActiveSecurityToken | null> {
  const row = await getActiveUserSecurityToken(rawToken, kinds);
  return row && (await markUserSecurityTokenConsumed(row.id)) ? row : null;
}

/** For whoever could not deliver the link. */
export async function revokeUserSecurityTokenById(id: number): Promise<boolean> {
  const revoked = await database.userSecurityToken.updateMany({
    where: { id, consumedAt: null },
    data: { consumedAt: new Date() },
  });
  return revoked.count === 1;
}

export async function revokeActiveUserSecurityTokens(
  { userId, kind }: { userId?: number; kind?: string },
  client: AnyClient = getActiveClient(),
): Promise<number> {
  if (!userId || !kind) return 0;
  const now = new Date();
  const revoked = await client.userSecurityToken.updateMany({
    where: { userId, kind, consumedAt: null, expiresAt: { gt: now } },
    data: { consumedAt: now },
  });
  return revoked.count;
}

/** After a new password, or a new address, no earlier link may set another. */
export async function revokePasswordResetTokens(userId: number, client: AnyClient, at = new Date()): Promise<void> {
  await client.userSecurityToken.updateMany({
    where: { userId, kind: { in: passwordResetKinds }, consumedAt: null },
    data: { consumedAt: at },
  });
}
