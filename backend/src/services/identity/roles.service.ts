// Roles, and the rights that each of them carries, as they lie in the database.
import type { Role } from "../../../../generated/prisma/client.js";
import { DEFAULT_PERMISSIONS } from "../../../../lib/privileges.js";
import { type AnyClient, database, getActiveClient } from "../../database.js";
import { getOrganizationId } from "./organization.service.js";
import { isUserScopedRoleName, normalizeRoleName } from "./roleNames.js";

/** First requests arrive together: they share one run, and a later request checks again and repairs what is missing. */
const running = new WeakMap<AnyClient, Map<number, Promise<void>>>();

export async function ensureRolesAndPermissions(): Promise<void> {
  const client = getActiveClient();
  const organizationId = await getOrganizationId();
  const runs = running.get(client) ?? new Map<number, Promise<void>>();
  running.set(client, runs);
  const run = runs.get(organizationId) ?? seed(organizationId, client).finally(() => runs.delete(organizationId));
  runs.set(organizationId, run);
  return run;
}

/** Another process may add the same rights at this moment: the unique key keeps one of each. */
export async function ensurePermissions(keys: readonly string[], client: AnyClient = database): Promise<void> {
  const stored = await client.permission.findMany({ where: { key: { in: [...keys] } }, select: { key: true } });
  const known = new Set(stored.map(({ key }) => key));
  const missing = keys.filter((key) => !known.has(key));
  if (missing.length === 0) return;
  await client.permission.createMany({ data: missing.map((key) => ({ key, name: key })), skipDuplicates: true });
}

/** The role carries exactly these rights afterwards. Rights that `ensurePermissions` has not made are left out. */
export async function upsertRoleWithPermissions({
  organizationId,
  roleName,
  permissionKeys,
  client = database,
}: {
  organizationId: number;
  roleName: string;
  permissionKeys: readonly string[];
  client?: AnyClient;
}): Promise<Role> {
  const name = normalizeRoleName(roleName, "accountant");
  const role = await client.role.upsert({
    where: { organizationId_name: { organizationId, name } },
    create: { organizationId, name },
    update: {},
  });
  const [wanted, granted] = await Promise.all([
    client.permission.findMany({ where: { key: { in: [...permissionKeys] } }, select: { id: true } }),
    client.rolePermission.findMany({ where: { roleId: role.id }, select: { permissionId: true } }),
  ]);
  const wantedIds = new Set(wanted.map(({ id }) => id));
  const grantedIds = new Set(granted.map(({ permissionId }) => permissionId));
  const surplus = [...grantedIds].filter((id) => !wantedIds.has(id));
  const missing = [...wantedIds].filter((id) => !grantedIds.has(id));
  if (surplus.length > 0) {
    await client.rolePermission.deleteMany({ where: { roleId: role.id, permissionId: { in: surplus } } });
  }
  if (missing.length > 0) {
    await client.rolePermission.createMany({
      data: missing.map((permissionId) => ({ roleId: role.id, permissionId })),
      skipDuplicates: true,
    });
  }
  return role;
}

/** Removes a person's own role when the person has left it. */
export async function pruneRoleIfUnused(roleId: number, roleName: string, client: AnyClient = database): Promise<void> {
  if (!(roleId > 0) || !isUserScopedRoleName(roleName)) return;
  await client.role.deleteMany({ where: { id: roleId, users: { none: {} } } });
}

async function seed(organizationId: number, client: AnyClient): Promise<void> {
  await ensurePermissions(DEFAULT_PERMISSIONS, client);
  await upsertRoleWithPermissions({ organizationId, roleName: "owner", permissionKeys: DEFAULT_PERMISSIONS, client });
}
