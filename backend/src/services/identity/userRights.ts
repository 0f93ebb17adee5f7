// Users together with what they may do: the rights of all their roles. A role's name never gives any right by itself.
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

type Row = Omit<User, "isActive"> & {
  isActive: number;
  firstRole: UserRights["firstRole"];
  privilegeKeys: string[] | null;
};

export async function loadUserWithRoles(
  userId: number,
  client: AnyClient = getActiveClient(),
): Promise<UserWithRights | null> {
  const [user] = await loadUsers(Prisma.sql`account.id = ${userId}`, client);
  return user ?? null;
}

/** The latest first. */
export function listUsersWithRoles(organizationId: number): Promise<UserWithRights[]> {
  return loadUsers(Prisma.sql`account.organizationId = ${organizationId}`, getActiveClient());
}

/** One statement, because it runs with every request: asked table by table, the same would cost five. */
async function loadUsers(condition: Prisma.Sql, client: AnyClient): Promise<UserWithRights[]> {
  const rows = await client.$queryRaw<Row[]>`
    SELECT account.*, (
      SELECT JSON_OBJECT('id', role.id, 'name', role.name)
      FROM UserRole AS assignment JOIN Role AS role ON role.id = assignment.roleId
      WHERE assignment.userId = account.id ORDER BY assignment.id LIMIT 1
    ) AS firstRole, (
      SELECT JSON_ARRAYAGG(permission.\`key\`)
      FROM UserRole AS assignment
      JOIN RolePermission AS granted ON granted.roleId = assignment.roleId
      JOIN Permission AS permission ON permission.id = granted.permissionId
      WHERE assignment.userId = account.id
    ) AS privilegeKeys
    FROM User AS account
    WHERE ${condition}
    ORDER BY account.id DESC`;
  return rows.map(({ firstRole, privilegeKeys, isActive, ...user }) => ({
    ...user,
    isActive: Boolean(isActive),
    rights: {
      firstRole,
      role: toDisplayRoleName(firstRole?.name),
      privileges: [...new Set(privilegeKeys)].sort(),
    },
  }));
}
