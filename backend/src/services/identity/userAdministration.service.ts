// The users of an organisation, as their administrators see and change them.
import { database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, forbidden, notFound } from "../../errors.js";
import { recordIdOrNull, textOf } from "../../requestInput.js";
import {
  attachMembership,
  ensureForUsers,
  releaseMembership,
  releaseUnusedIdentity,
  reserveForNewUser,
} from "../federation/globalIdentity.service.js";
import { isIdentityAlias } from "../federation/identityAddresses.js";
import { issueActivationLink } from "./accountLinks.service.js";
import { ensureAccountSeeds } from "./accountSeeds.service.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { normalizeLoginEmail } from "./loginAddress.js";
import { getOrganizationId } from "./organization.service.js";
import { assertOrganizationPasswordPolicy } from "./passwordRules.js";
import { hashPasswordAsync } from "./passwords.js";
import { privilegesForRole } from "./privilegeCatalogue.js";
import { mapUser, type PublicUser } from "./publicUser.js";
import { type Actor, assertActorCanManageUserRole, assertActorOrganization } from "./roleGuards.js";
import { assertValidRoleName, normalizeRoleName } from "./roleNames.js";
import { pruneRoleIfUnused } from "./roles.service.js";
import { revokePasswordResetTokens } from "./securityToken.service.js";
import { revokeAllSessionsForUser } from "./sessionList.service.js";
import { loadUserWithIdentity } from "./signedInSession.service.js";
import { buildUniqueRoleEmail } from "./userAddress.service.js";
import { assertValidEmail, assertValidName } from "./userInput.js";
import { listUsersWithRoles, loadUserWithRoles, type UserWithRights } from "./userRights.js";
import { assignRole } from "./userRoles.service.js";

export type ListedUser = PublicUser & { legacyPasswordFormat: boolean };

type Given = Record<string, unknown>;

export async function getUsers(actor?: Pick<Actor, "organizationId">): Promise<ListedUser[]> {
  await ensureAccountSeeds();
  const organizationId = actor?.organizationId ?? (await getOrganizationId());
  const users = await listUsersWithRoles(organizationId);
  await ensureForUsers(users);
  return users.map((user) => ({
    ...mapUser(user),
    legacyPasswordFormat: Boolean(user.passwordHash) && !user.passwordHash?.startsWith("$2"),
  }));
}

export type CreatedUser = PublicUser & { inviteOnly?: true; activationPath?: string; activationExpiresAt?: Date };

/** The first user is always the owner, who registers elsewhere. */
export async function createUser(given: Given, actor: Actor | undefined): Promise<CreatedUser> {
  await ensureAccountSeeds();
  const organizationId = actor?.organizationId ?? (await getOrganizationId());
  if ((await database.user.count({ where: { organizationId } })) === 0) {
    throw conflict("Register the owner account first (Setup → Create owner).");
  }
  const name = textOf(given.name).trim();
  const roleName = normalizeRoleName(given.role, "accountant");
  const privileges = privilegesForRole(roleName, given.privileges);
  assertActorCanManageUserRole(actor, roleName, privileges);
  const isInvitation = given.inviteOnly === true;
  assertValidName(name);
  assertValidRoleName(roleName);
  const password = textOf(given.password);
  if (!isInvitation) await assertOrganizationPasswordPolicy(password);
  const email = normalizeLoginEmail(given.email) || (await buildUniqueRoleEmail({ organizationId, name, roleName }));
  assertValidEmail(email);
  // An address that could open two accounts would open neither. Aliases are always given out anew.
  const addresses = [{ email }, ...(isIdentityAlias(email) ? [] : [{ legacyLoginEmail: email }])];
  if ((await database.user.count({ where: { organizationId, OR: addresses } })) > 0) {
    throw conflict("User email already exists");
  }

  const now = new Date();
  const account = isInvitation
    ? { isActive: false, invitedAt: now }
    : {
        isActive: given.isActive !== false,
        passwordHash: await hashPasswordAsync(password),
        activatedAt: now,
        passwordChangedAt: now,
      };
  const id = await insertUser({ organizationId, name, email, ...account }, { roleName, privileges });
  const created = mapUser(await reload(id));
  if (!isInvitation) return created;
  const { path: activationPath, expiresAt: activationExpiresAt } = await issueActivationLink(created, actor.id);
  return { ...created, inviteOnly: true, activationPath, activationExpiresAt };
}

export async function updateUser(userId: unknown, given: Given, actor: Actor | undefined): Promise<PublicUser> {
  await ensureAccountSeeds();
  const user = await findTarget(userId, actor);
  if (given.email !== undefined && normalizeLoginEmail(given.email) !== normalizeLoginEmail(user.email)) {
    const text = "Change account email through verified account settings.";
    throw conflict(text, { code: "EMAIL_VERIFICATION_REQUIRED" });
  }
  const { role: currentRole, privileges: currentPrivileges, firstRole } = user.rights;
  if (currentRole === "owner") {
    if (normalizeRoleName(actor?.role) !== "owner") throw forbidden("Only owner can modify owner accounts");
    if (given.isActive === false) throw badRequest("Owner account cannot be deactivated");
  }
  // Whoever could take away rights that he does not have could then take over the account, and wait for them to be given back.
  assertActorCanManageUserRole(actor, currentRole, currentPrivileges);
  const roleName = normalizeRoleName(given.role, currentRole);
  const keepsRights = given.privileges === undefined && roleName === currentRole;
  const privileges = keepsRights ? currentPrivileges : privilegesForRole(roleName, given.privileges);
  assertActorCanManageUserRole(actor, roleName, privileges);
  assertValidRoleName(roleName);
  assertValidName(user.name);

  const isActive = given.isActive !== false;
  const password = textOf(given.password).trim();
  if (password) await assertOrganizationPasswordPolicy(password);
  const now = new Date();
  const newPassword = password
    ? {
        passwordHash: await hashPasswordAsync(password),
        passwordChangedAt: now,
        activatedAt: user.activatedAt ?? now,
      }
    : {};
  await withLocalUserTransaction(async (transaction) => {
    const { id, organizationId } = user;
    if (currentRole === "owner" && roleName !== "owner") await assertAnotherOwner(user, transaction);
    await transaction.user.update({ where: { id }, data: { isActive, ...newPassword } });
    await assignRole({ userId: id, organizationId, roleName, privileges, formerRole: firstRole }, transaction);
    if (password) await revokePasswordResetTokens(id, transaction, now);
    if (password || (user.isActive && !isActive)) await revokeAllSessionsForUser(id, transaction);
  });
  return mapUser(await reload(user.id));
}

export async function deleteUser(userId: unknown, actor: Actor | undefined): Promise<{ id: number; email: string }> {
  await ensureAccountSeeds();
  if (normalizeRoleName(actor?.role) !== "owner") throw forbidden("Only owner can delete users");
  if (Number(userId) === actor?.id) throw badRequest("Owner cannot delete the current signed-in user");
  const { id, email, organizationId, rights } = await findTarget(userId, actor);
  if (rights.role === "owner") throw badRequest("Owner account cannot be deleted");
  await withLocalUserTransaction(async (transaction) => {
    await transaction.userRole.deleteMany({ where: { userId: id } });
    await transaction.user.delete({ where: { id } });
    if (rights.firstRole) await pruneRoleIfUnused(rights.firstRole.id, rights.firstRole.name, transaction);
  });
  await releaseMembership({ id, organizationId });
  return { id, email };
}

export type NewUserRow = {
  organizationId: number;
  name: string;
  email: string;
  isActive: boolean;
  passwordHash?: string;
  invitedAt?: Date;
  activatedAt?: Date;
  passwordChangedAt?: Date;
  externalId?: string;
};

/** The person's name in the directory is reserved first, and given back when the user cannot be made. */
export async function insertUser(
  row: NewUserRow,
  { roleName, privileges }: { roleName: string; privileges: readonly string[] },
): Promise<number> {
  const { name, email, organizationId } = row;
  const reservation = await reserveForNewUser({ name, email });
  try {
    return await withLocalUserTransaction(async (transaction) => {
      const address = isIdentityAlias(email) ? reservation.alias : email;
      const user = await transaction.user.create({ data: { ...row, email: address } });
      await assignRole({ userId: user.id, organizationId, roleName, privileges }, transaction);
      await attachMembership(user, reservation);
      return user.id;
    });
  } catch (error) {
    await releaseUnusedIdentity(reservation.id);
    throw error;
  }
}

async function findTarget(userId: unknown, actor: Actor | undefined): Promise<UserWithRights> {
  const id = recordIdOrNull(userId);
  if (!id) throw badRequest("valid user id is required");
  const user = await loadUserWithRoles(id);
  if (!user) throw notFound("user not found");
  assertActorOrganization(actor, user);
  return user;
}

/** Only owners make owners. Their rows are locked: of the last two, only one can step down. */
async function assertAnotherOwner(
  { id, organizationId }: UserWithRights,
  transaction: TransactionClient,
): Promise<void> {
  const owners = await transaction.$queryRaw<{ id: number }[]>`
    SELECT account.id
    FROM Role AS role
    JOIN UserRole AS assignment ON assignment.roleId = role.id
    JOIN User AS account ON account.id = assignment.userId
    WHERE role.organizationId = ${organizationId} AND role.name = 'owner' AND account.isActive
    ORDER BY account.id FOR UPDATE`;
  if (owners.every((owner) => owner.id === id)) {
    throw conflict("The organization needs an owner. Make somebody else an owner first.", { code: "LAST_OWNER" });
  }
}

async function reload(userId: number): Promise<UserWithRights> {
  const user = await loadUserWithIdentity(userId);
  if (!user) throw notFound("user not found");
  return user;
}
