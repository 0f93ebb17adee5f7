// Registers the first owner, once for each workspace, whoever else tries at the same moment.
import type { GlobalIdentity } from "../../../../generated/prisma/client.js";
import type { TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import {
  adoptOwnerReservation,
  releaseUnusedIdentity,
  reserveForNewUser,
} from "../federation/globalIdentity.service.js";
import { isIdentityAlias } from "../federation/identityAddresses.js";
import { ensureFullSetup } from "../frame/setup.service.js";
import type { UserPreferences } from "../settings/userPreferencesDocument.js";
import { ensureAccountSeeds, ensureOwnerAccount, type OwnerSeedResult } from "./accountSeeds.service.js";
import { createSessionForUser } from "./authSession.service.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import { getBootstrapDeveloperEmail, normalizeLoginEmail } from "./loginAddress.js";
import { withoutAuthenticatorApp } from "./mfa.service.js";
import { getOrganizationId } from "./organization.service.js";
import { assertOrganizationPasswordPolicy } from "./passwordRules.js";
import { hashPasswordAsync } from "./passwords.js";
import { mapUserWithPreferences, type PublicUser } from "./publicUser.js";
import { ensureRolesAndPermissions } from "./roles.service.js";
import { assertLoginSessionAllowed, loadUserWithIdentity } from "./signedInSession.service.js";
import { buildUniqueRoleEmail } from "./userAddress.service.js";
import { assertValidEmail, assertValidName } from "./userInput.js";

export type NewOwner = { email?: unknown; password?: unknown; name?: unknown };
export type RegisteredOwner = PublicUser & { preferences: UserPreferences; token: string };

type OwnerClaim = {
  organizationId: number;
  email: string;
  name: string;
  passwordHash: string;
  reservation: GlobalIdentity;
};

export async function registerFirstOwner(given: NewOwner): Promise<RegisteredOwner> {
  await ensureFullSetup();
  await ensureRolesAndPermissions();
  const organizationId = await getOrganizationId();
  const name = textOf(given.name).trim() || "Owner";
  const email =
    normalizeLoginEmail(given.email) || (await buildUniqueRoleEmail({ organizationId, name, roleName: "owner" }));
  const password = textOf(given.password);
  assertValidEmail(email);
  assertValidName(name);
  await assertOrganizationPasswordPolicy(password);

  const passwordHash = await hashPasswordAsync(password);
  const reservation = await reserveForNewUser({ name, email });
  const address = isIdentityAlias(email) ? reservation.alias : email;
  let ownerId: number;
  try {
    ownerId = await claimFirstOwner({ organizationId, email: address, name, passwordHash, reservation });
  } catch (error) {
    await releaseUnusedIdentity(reservation.id);
    throw error;
  }
  await ensureAccountSeeds();
  const owner = assertLoginSessionAllowed(await loadUserWithIdentity(ownerId));
  const { token } = await createSessionForUser(ownerId, { authenticationMethod: "owner_setup" });
  return { ...mapUserWithPreferences(owner), token };
}

/** For the account that developers start with: registers the owner that the request names, or the one of the settings. */
export async function bootstrapOwner(given: NewOwner): Promise<RegisteredOwner | OwnerSeedResult> {
  if (textOf(given.email).trim() && typeof given.password === "string" && given.password.length >= 6) {
    return registerFirstOwner(given);
  }
  const seeded = await ensureOwnerAccount();
  await ensureAccountSeeds();
  return seeded;
}

/** The organisation's row is locked first: of two who register at once, at whatever servers, the second finds an owner. */
function claimFirstOwner({ organizationId, email, name, passwordHash, reservation }: OwnerClaim): Promise<number> {
  return withLocalUserTransaction(async (transaction) => {
    const locked = await transaction.$queryRaw<unknown[]>`
      SELECT id FROM Organization WHERE id = ${organizationId} FOR UPDATE`;
    if (locked.length === 0) throw notFound("Default organization not found");
    const bootstrapId = await findConvertibleAccount(transaction, organizationId);
    const role = await transaction.role.findUnique({
      where: { organizationId_name: { organizationId, name: "owner" } },
    });
    if (!role) throw badRequest("owner role missing");

    const now = new Date();
    const data = {
      email,
      name,
      passwordHash,
      activatedAt: now,
      passwordChangedAt: now,
      completedOwnerWizardAt: now,
      isActive: true,
    };
    if (bootstrapId) await endFormerAccess(transaction, bootstrapId, now);
    const owner = bootstrapId
      ? await transaction.user.update({ where: { id: bootstrapId }, data })
      : await transaction.user.create({ data: { ...data, organizationId } });
    await transaction.userRole.createMany({ data: [{ userId: owner.id, roleId: role.id }], skipDuplicates: true });
    await adoptOwnerReservation(owner, reservation);
    return owner.id;
  });
}

/** The account that developers start with becomes the owner's own. Any other user means that there is an owner already. */
async function findConvertibleAccount(transaction: TransactionClient, organizationId: number): Promise<number | null> {
  const [first, second] = await transaction.$queryRaw<
    { id: number; organizationId: number; email: string; completedOwnerWizardAt: Date | null }[]
  >`SELECT id, organizationId, email, completedOwnerWizardAt FROM User ORDER BY id LIMIT 2 FOR UPDATE`;
  if (!first) return null;
  const isConvertible =
    !second &&
    first.organizationId === organizationId &&
    normalizeLoginEmail(first.email) === getBootstrapDeveloperEmail() &&
    !first.completedOwnerWizardAt;
  if (!isConvertible) throw conflict("An owner account already exists");
  return first.id;
}

/** Nothing that opened the account before may open the owner's, nor keep the owner out. */
async function endFormerAccess(transaction: TransactionClient, userId: number, now: Date): Promise<void> {
  await transaction.userSession.updateMany({ where: { userId, revokedAt: null }, data: { revokedAt: now } });
  await transaction.userSecurityToken.updateMany({ where: { userId, consumedAt: null }, data: { consumedAt: now } });
  await transaction.webauthnCredential.deleteMany({ where: { userId } });
  await transaction.userEmailAddress.deleteMany({ where: { userId } });
  await transaction.user.update({ where: { id: userId }, data: { ...withoutAuthenticatorApp, appLockPinHash: null } });
}
