// Finds or makes the user for whom an identity provider or a company directory vouches. There is no person behind the request:
// the trust comes from the administrator who connected the provider.
import type { User } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { conflict } from "../../errors.js";
import { isIdentityAlias, isLegacyInternalAlias } from "../federation/identityAddresses.js";
import { normalizeLoginEmail } from "./loginAddress.js";
import { getOrganizationId } from "./organization.service.js";
import { privilegesForRole } from "./privilegeCatalogue.js";
import { assertValidRoleName, normalizeRoleName } from "./roleNames.js";
import { ensureRolesAndPermissions } from "./roles.service.js";
import { insertUser } from "./userAdministration.service.js";
import { assertValidEmail } from "./userInput.js";

export type ExternalIdentity = {
  name?: string | null;
  email: string;
  role?: string | null;
  externalId?: string | null;
  isActive?: boolean;
};

type Match = { organizationId: number; email: string; externalId: string | null };

/** An existing user is returned whatever its state: the caller decides whether it may sign in. */
export async function provisionExternalUser(identity: ExternalIdentity): Promise<User> {
  const organizationId = await getOrganizationId();
  const email = normalizeLoginEmail(identity.email);
  assertValidEmail(email);
  const roleName = normalizeRoleName(identity.role, "accountant");
  assertValidRoleName(roleName);
  await ensureRolesAndPermissions();

  const externalId = identity.externalId || null;
  const existing = await findBound({ organizationId, email, externalId });
  if (existing) return bind(existing, externalId);
  const isActive = identity.isActive !== false;
  const id = await insertUser(
    {
      organizationId,
      email,
      name: identity.name?.trim() || email,
      isActive,
      ...(isActive ? { activatedAt: new Date() } : {}),
      ...(externalId ? { externalId } : {}),
    },
    { roleName, privileges: privilegesForRole(roleName) },
  );
  return database.user.findUniqueOrThrow({ where: { id } });
}

/** An address that this system made up says nothing about who somebody is. */
async function findBound({ organizationId, email, externalId }: Match): Promise<User | null> {
  const isMadeUp = isIdentityAlias(email) || isLegacyInternalAlias(email);
  const matches = [...(isMadeUp ? [] : [{ email }]), ...(externalId ? [{ externalId }] : [])];
  if (matches.length === 0) return null;
  return database.user.findFirst({ where: { organizationId, OR: matches }, orderBy: { id: "asc" } });
}

async function bind(user: User, externalId: string | null): Promise<User> {
  if (user.externalId && user.externalId !== externalId) {
    const text = "This company account is managed by another external identity.";
    throw conflict(text, { code: "EXTERNAL_IDENTITY_CONFLICT" });
  }
  if (!externalId || user.externalId === externalId) return user;
  return database.user.update({ where: { id: user.id }, data: { externalId } });
}
