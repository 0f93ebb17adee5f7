// Who may give rights to whom. Nobody hands out more than they hold, and only owners make owners.
import { type AnyClient, getActiveClient } from "../../database.js";
import { forbidden, notFound, unauthorized } from "../../errors.js";
import { normalizeRoleName } from "./roleNames.js";

/** The signed-in person who administers others. */
export type Actor = { id: number; organizationId: number | null; role: string; privileges: readonly string[] };

type Target = { organizationId: number | null };

export function assertActorCanManageUserRole(
  actor: Actor | undefined,
  roleName: string,
  privileges: readonly string[],
): asserts actor is Actor {
  if (!actor || !(actor.id > 0)) throw unauthorized("Authenticated user is required");
  if (normalizeRoleName(actor.role) === "owner") return;
  if (normalizeRoleName(roleName, "accountant") === "owner") throw forbidden("Only owner can assign owner role");
  if (privileges.includes("users.manage")) throw forbidden("Only owner can grant users.manage");
  if (privileges.some((privilege) => !actor.privileges.includes(privilege))) {
    throw forbidden("Cannot grant privileges you do not have");
  }
}

/** Without an actor it is the system itself that asks. */
export async function assertAdministrativeTargetScope(
  target: Target,
  actorUserId?: number | null,
  client: AnyClient = getActiveClient(),
): Promise<void> {
  if (actorUserId === null || actorUserId === undefined) return;
  if (!Number.isSafeInteger(actorUserId) || actorUserId < 1) throw unauthorized("Authenticated user is required.");
  const actor = await client.user.findUnique({ where: { id: actorUserId } });
  if (!actor?.isActive || !actor.organizationId || actor.organizationId !== target.organizationId) throw outOfScope();
}

export function assertActorOrganization(actor: Pick<Actor, "organizationId"> | undefined, target: Target): void {
  if (actor?.organizationId && actor.organizationId !== target.organizationId) throw outOfScope();
}

/** A user of another organisation looks like none at all. */
function outOfScope() {
  return notFound("user not found", { code: "USER_SCOPE_MISMATCH" });
}
