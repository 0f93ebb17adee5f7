// Gives a user a role with exactly the chosen rights: one role for each person, so that a change for one changes nobody else.
import type { TransactionClient } from "../../database.js";
import { toStoredRoleNameForUser } from "./roleNames.js";
import { pruneRoleIfUnused, upsertRoleWithPermissions } from "./roles.service.js";

type Assignment = {
  userId: number;
  organizationId: number;
  roleName: string;
  privileges: readonly string[];
  /** The role that the person leaves. It goes when nobody holds it any more. */
  formerRole?: { id: number; name: string } | null;
};

export async function assignRole(
  { userId, organizationId, roleName, privileges, formerRole }: Assignment,
  transaction: TransactionClient,
): Promise<void> {
  const role = await upsertRoleWithPermissions({
    organizationId,
    roleName: toStoredRoleNameForUser(roleName, userId),
    permissionKeys: privileges,
    client: transaction,
  });
  await transaction.userRole.deleteMany({ where: { userId, roleId: { not: role.id } } });
  await transaction.userRole.createMany({ data: [{ userId, roleId: role.id }], skipDuplicates: true });
  if (formerRole && formerRole.id !== role.id) await pruneRoleIfUnused(formerRole.id, formerRole.name, transaction);
}
