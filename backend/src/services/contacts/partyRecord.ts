// A party as it is read and answered: with its roles, the ways to reach it, its labels, and the accounts that hang from it.
import type { Prisma } from "../../../../generated/prisma/client.js";
import { project } from "./contactProfileAccess.service.js";
import type { CrmAsker } from "./crmCore.service.js";

export const ROLE_KEYS = ["customer", "vendor", "lead", "prospect", "partner", "employee", "other"] as const;
export type PartyRoleKey = (typeof ROLE_KEYS)[number];

export const partyKinds = ["unknown", "person", "organization"] as const;

const profileFields = { id: true, name: true, createdByUserId: true } as const;

export const include = {
  roles: { orderBy: { id: "asc" } },
  // The first of a kind is the one that customer and vendor accounts show.
  contactPoints: { orderBy: { id: "asc" } },
  addresses: { orderBy: { id: "asc" } },
  tags: { include: { tag: true }, orderBy: { id: "asc" } },
  customerProfiles: { select: { ...profileFields, defaultCurrencyId: true }, orderBy: { id: "asc" } },
  vendorProfiles: { select: profileFields, orderBy: { id: "asc" } },
} satisfies Prisma.PartyInclude;

export type PartyRecord = Prisma.PartyGetPayload<{ include: typeof include }>;
export type SerializedParty = ReturnType<typeof serialize>;

/** To whoever sees the party, its accounts show only as far as their own rules allow. Without an asker none do. */
export function serialize(row: PartyRecord, asker?: CrmAsker) {
  return {
    ...row,
    roles: currentRoles(row),
    tags: row.tags.map(({ tag }) => tag),
    tagIds: row.tags.map(({ tagId }) => tagId),
    customerProfiles: asker ? project(asker, "customer", row.customerProfiles) : [],
    vendorProfiles: asker ? project(asker, "vendor", row.vendorProfiles) : [],
  };
}

export function currentRoles({ roles }: Pick<PartyRecord, "roles">): string[] {
  return roles.filter(({ effectiveUntil }) => !effectiveUntil).map(({ role }) => role);
}
