// The links that an administrator hands to a user instead of a password: to open a new account, or to choose a new password.
import type { User } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { badRequest, conflict, isAppError, notFound } from "../../errors.js";
import { recordIdOrNull } from "../../requestInput.js";
import { ensureAccountSeeds } from "./accountSeeds.service.js";
import { type Actor, assertActorCanManageUserRole, assertAdministrativeTargetScope } from "./roleGuards.js";
import { type ActiveSecurityToken, createUserSecurityToken, TOKEN_KINDS } from "./securityToken.service.js";
import { loadUserWithRoles, type UserWithRights } from "./userRights.js";

export type ActivationInvite = { email: string; activationPath: string; expiresAt: Date };
export type PasswordResetLink = { email: string; resetPath: string; expiresAt: Date };

const sevenDaysInSeconds = 7 * 24 * 60 * 60;

export async function createAccountActivationInvite(
  userId: unknown,
  actor: Actor | undefined,
): Promise<ActivationInvite> {
  return inviteToActivate(await findLinkTarget(userId, actor), actor);
}

/** Who has no password yet gets an invitation. A reset changes the password alone: a closed account stays closed. */
export async function createPasswordResetLink(
  userId: unknown,
  actor: Actor | undefined,
): Promise<PasswordResetLink | ActivationInvite> {
  const user = await findLinkTarget(userId, actor);
  if (!user.passwordHash) return inviteToActivate(user, actor);
  const { token, row } = await createUserSecurityToken({
    userId: user.id,
    kind: TOKEN_KINDS.passwordReset,
    expiresInSeconds: 30 * 60,
    createdByUserId: actor?.id,
    metadata: { email: user.email, purpose: "password_reset" },
  });
  return { email: user.email, resetPath: linkPath("/reset-password", token), expiresAt: row.expiresAt };
}

export async function issueActivationLink(user: { id: number; email: string }, actorUserId: number | undefined) {
  const { token, row } = await createUserSecurityToken({
    userId: user.id,
    kind: TOKEN_KINDS.accountActivation,
    expiresInSeconds: sevenDaysInSeconds,
    createdByUserId: actorUserId,
    metadata: { email: user.email, purpose: "activation" },
  });
  return { path: linkPath("/activate-account", token), expiresAt: row.expiresAt };
}

/**
 * Whoever holds such a link can enter as the user, and the issuer sees it. So it takes the same rights as giving the user
 * the role that the user has: else it would be a way into the owner's account.
 */
export async function findLinkTarget(userId: unknown, actor: Actor | undefined): Promise<UserWithRights> {
  await ensureAccountSeeds();
  const id = recordIdOrNull(userId);
  if (!id) throw badRequest("valid user id is required");
  const user = await loadUserWithRoles(id);
  if (!user) throw notFound("user not found");
  await assertAdministrativeTargetScope(user, actor?.id);
  assertActorCanManageUserRole(actor, user.rights.role, user.rights.privileges);
  return user;
}

/**
 * Between issue and use, the user may have been given more rights, and the issuer fewer or notice. So a link is worth what one
 * issued at this moment would be.
 */
export async function couldBeIssuedNow({ userId, createdByUserId }: ActiveSecurityToken): Promise<boolean> {
  const issuer = createdByUserId ? await loadUserWithRoles(createdByUserId) : null;
  try {
    await findLinkTarget(userId, issuer ? { ...issuer, ...issuer.rights } : undefined);
    return true;
  } catch (error) {
    if (isAppError(error)) return false;
    throw error;
  }
}

/** From then on the account has a password of its own, which an invitation must not replace. */
export function isActivated({ passwordHash, activatedAt }: Pick<User, "passwordHash" | "activatedAt">): boolean {
  return Boolean(passwordHash && activatedAt);
}

/** A path at the client's own address, whatever that is. */
export function linkPath(page: string, token: string): string {
  return `${page}?token=${encodeURIComponent(token)}`;
}

async function inviteToActivate(user: UserWithRights, actor: Actor | undefined): Promise<ActivationInvite> {
  if (isActivated(user)) {
    throw conflict("User already activated. Generate a password reset link instead.");
  }
  const { path, expiresAt } = await issueActivationLink(user, actor?.id);
  await database.user.update({ where: { id: user.id }, data: { invitedAt: new Date() } });
  return { email: user.email, activationPath: path, expiresAt };
}
