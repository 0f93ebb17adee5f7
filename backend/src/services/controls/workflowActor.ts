// People as the approval rules see them: with the roles and rights that the database gives them now, not those of a request.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { AnyClient } from "../../database.js";
import { forbidden } from "../../errors.js";
import { positive } from "../contacts/crmCore.service.js";

export type WorkflowActor = { userId: number; roleIds: readonly number[]; privileges: readonly string[] };

export async function requireWorkflowActor(
  client: AnyClient,
  legalEntityId: number,
  actorUserId: unknown,
  label = "Actor",
): Promise<WorkflowActor> {
  const userId = positive(actorUserId, label);
  const [actor] = await loadWorkflowActors(client, legalEntityId, Prisma.sql`person.id = ${userId}`);
  if (!actor) throw forbidden("An active user in this organization is required");
  return actor;
}

/** The active people of the company's organisation that the condition on `person` lets through. */
export async function loadWorkflowActors(
  client: AnyClient,
  legalEntityId: number,
  condition: Prisma.Sql,
): Promise<WorkflowActor[]> {
  const grants = await client.$queryRaw<{ userId: number; roleId: number | null; privilege: string | null }[]>`
    SELECT person.id AS userId, role.id AS roleId, permission.\`key\` AS privilege
    FROM LegalEntity AS company
    JOIN User AS person ON person.organizationId = company.organizationId AND person.isActive
    LEFT JOIN UserRole AS assignment ON assignment.userId = person.id
    LEFT JOIN Role AS role ON role.id = assignment.roleId AND role.organizationId = company.organizationId
    LEFT JOIN RolePermission AS granted ON granted.roleId = role.id
    LEFT JOIN Permission AS permission ON permission.id = granted.permissionId
    WHERE company.id = ${legalEntityId} AND ${condition}
    ORDER BY person.id`;
  const actors = new Map<number, { userId: number; roleIds: Set<number>; privileges: Set<string> }>();
  for (const { userId, roleId, privilege } of grants) {
    const actor = actors.get(userId) ?? { userId, roleIds: new Set<number>(), privileges: new Set<string>() };
    actors.set(userId, actor);
    if (roleId !== null) actor.roleIds.add(roleId);
    if (privilege !== null) actor.privileges.add(privilege);
  }
  return [...actors.values()].map(({ userId, roleIds, privileges }) => ({
    userId,
    roleIds: [...roleIds],
    privileges: [...privileges],
  }));
}
