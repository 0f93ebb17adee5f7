// Gives a test people of its own, with the rights and the session that it asks for.
import { randomUUID } from "node:crypto";
import type { Prisma, User } from "../../../generated/prisma/client.js";
import { database } from "../database.js";
import { ensureForUser } from "../services/federation/globalIdentity.service.js";
import { createSessionForUser, type SessionOptions } from "../services/identity/authSession.service.js";
import { getOrganizationId } from "../services/identity/organization.service.js";
import { getSettings, updateSettings } from "../services/identity/organizationSettings.service.js";
import { hashPasswordAsync } from "../services/identity/passwords.js";
import { privilegesForRole } from "../services/identity/privilegeCatalogue.js";
import { toStoredRoleNameForUser } from "../services/identity/roleNames.js";
import { ensureRolesAndPermissions, upsertRoleWithPermissions } from "../services/identity/roles.service.js";
import type { SecurityPolicyPatch } from "../services/identity/securityPolicy.js";

export const testPassword = "Correct-Horse-7";

export type TestPerson = User & { authorization: { Authorization: string }; sessionId: string; password: string };

export type NewPersonOptions = {
  role?: string;
  privileges?: string[];
  organizationId?: number;
  user?: Partial<Prisma.UserUncheckedCreateInput>;
  session?: SessionOptions;
};

/** A person with a password and an open session, to be sent along with `.set(person.authorization)`. */
export async function newPerson({
  role = "accountant",
  privileges,
  organizationId,
  user,
  session = { authenticationMethod: "password" },
}: NewPersonOptions = {}): Promise<TestPerson> {
  await ensureRolesAndPermissions();
  const organization = organizationId ?? (await getOrganizationId());
  passwordHash ??= hashPasswordAsync(testPassword);
  const person = await database.user.create({
    data: {
      organizationId: organization,
      email: `${randomUUID()}@people.example`,
      name: "Test Person",
      passwordHash: await passwordHash,
      activatedAt: new Date(),
      ...user,
    },
  });
  const { id: roleId } = await upsertRoleWithPermissions({
    organizationId: organization,
    roleName: toStoredRoleNameForUser(role, person.id),
    permissionKeys: privilegesForRole(role, privileges),
  });
  await database.userRole.create({ data: { userId: person.id, roleId } });
  await ensureForUser(person);
  const { token, sessionId } = await createSessionForUser(person.id, session);
  return { ...person, authorization: { Authorization: `Bearer ${token}` }, sessionId, password: testPassword };
}

/** The policy holds for the whole database: it is put back afterwards, for the tests that follow. */
export async function withSecurityPolicy<Result>(
  patch: SecurityPolicyPatch,
  work: () => Promise<Result>,
): Promise<Result> {
  await getOrganizationId();
  const before = await getSettings({ forceRefresh: true });
  await updateSettings(patch);
  try {
    return await work();
  } finally {
    await updateSettings(before);
  }
}

/** Hashing takes its time on purpose: everybody in the tests has the same password. */
let passwordHash: Promise<string> | undefined;
