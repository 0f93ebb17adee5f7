// What people may do: the rights of all their roles together. A role's name never gives any right by itself.
import { Prisma, type User } from "../../../../generated/prisma/client.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { toDisplayRoleName } from "./roleNames.js";

export type UserRights = {
  /** The first role given to the person, under its stored name. Null while there is none. */
  firstRole: { id: number; name: string } | null;
  /** Its name as people read it. */
  role: string;
  privileges: string[];
};

export type UserWithRights = User & { rights: UserRights };

type Grant = { userId: number; roleId: number; roleName: string; privilege: string | null };

export async function loadUserWithRoles(
  userId: number,
  client: AnyClient = getActiveClient(),
): Promise<UserWithRights | null> {
  const [user, rights] = await Promise.all([
    client.user.findUnique({ where: { id: userId } }),
    loadRights([userId], client),
  ]);
  return user && { ...user, rights: rightsOf(userId, rights) };
}

/** One query, however many people: this runs with every request. */
export async function loadRights(
  userIds: readonly number[],
  client: AnyClient = getActiveClient(),
): Promise<Map<number, UserRights>> {
  if (userIds.length === 0) return new Map();
  const grants = await client.$queryRaw<Grant[]>`
    SELECT assignment.userId, role.id AS roleId, role.name AS roleName, permission.\`key\` AS privilege
    FROM UserRole AS assignment
    JOIN Role AS role ON role.id = assignment.roleId
    LEFT JOIN RolePermission AS granted ON granted.roleId = role.id
    LEFT JOIN Permission AS permission ON permission.id = granted.permissionId
    WHERE assignment.userId IN (${Prisma.join([...userIds])})
    ORDER BY assignment.id`;
  const grantsByUser = new Map<number, Grant[]>(userIds.map((userId) => [userId, []]));
  for (const grant of grants) grantsByUser.get(grant.userId)?.push(grant);
  return new Map([...grantsByUser].map(([userId, own]) => [userId, rightsFrom(own)]));
}

export function rightsOf(userId: number, rights: ReadonlyMap<number, UserRights>): UserRights {
  return rights.get(userId) ?? { firstRole: null, role: "custom", privileges: [] };
}

function rightsFrom(grants: readonly Grant[]): UserRights {
  const first = grants[0];
  return {
    firstRole: first ? { id: first.roleId, name: first.roleName } : null,
    role: toDisplayRoleName(first?.roleName),
    privileges: [...new Set(grants.flatMap(({ privilege }) => privilege ?? []))].sort(),
  };
}
