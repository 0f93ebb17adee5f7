// Which customers and vendors a person may register and see. One identity never adds up the rights of its roles: who sees the
// person does not yet see the account.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { CrmContext } from "./crmCore.service.js";

/** The two kinds of account that a company has with somebody. */
export type ProfileKind = "customer" | "vendor";

export const profileKinds = ["customer", "vendor"] as const;

type Asker = Pick<CrmContext, "legalEntityId" | "actorUserId" | "privileges">;
type OwnedProfile = { createdByUserId: number | null };

const managing = { customer: "customers.manage", vendor: "vendors.manage" } as const;

export function canCreate({ privileges }: Pick<Asker, "privileges">, kind: ProfileKind): boolean {
  return privileges.includes(managing[kind]) || privileges.includes("contacts.register");
}

export function where(asker: Asker, kind: ProfileKind): Prisma.CustomerWhereInput & Prisma.VendorWhereInput {
  const { legalEntityId, actorUserId } = asker;
  const reach = reachOf(asker, kind);
  if (reach === "all") return { legalEntityId };
  return reach === "own" ? { legalEntityId, createdByUserId: actorUserId } : { legalEntityId, id: { in: [] } };
}

/** The same in SQL, for a table under the given alias. */
export function sqlWhere(asker: Asker, kind: ProfileKind, alias: "customer" | "vendor"): Prisma.Sql {
  const { legalEntityId, actorUserId } = asker;
  const reach = reachOf(asker, kind);
  const profile = Prisma.raw(alias);
  if (reach === "none") return Prisma.sql`FALSE`;
  const ofBook = Prisma.sql`${profile}.legalEntityId = ${legalEntityId}`;
  return reach === "all" ? ofBook : Prisma.sql`${ofBook} AND ${profile}.createdByUserId = ${actorUserId}`;
}

export function visible(asker: Asker, kind: ProfileKind, profile: OwnedProfile): boolean {
  const reach = reachOf(asker, kind);
  return reach === "all" || (reach === "own" && profile.createdByUserId === asker.actorUserId);
}

/** The profiles that the actor may see, without saying who registered them. */
export function project<Profile extends OwnedProfile>(
  asker: Asker,
  kind: ProfileKind,
  profiles: readonly Profile[] = [],
): Omit<Profile, "createdByUserId">[] {
  return profiles
    .filter((profile) => visible(asker, kind, profile))
    .map(({ createdByUserId: _creator, ...profile }) => profile);
}

function reachOf({ privileges }: Asker, kind: ProfileKind): "all" | "own" | "none" {
  if (privileges.includes(managing[kind])) return "all";
  if (!privileges.includes("contacts.register")) return "none";
  return privileges.includes("marketing.activity.read") ? "all" : "own";
}
