// The records of other domains that stand for a person: each points to its party and, but for opportunities, to its contact.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { AnyClient, TransactionClient } from "../../database.js";
import type { PartyRoleKey } from "./partyRecord.js";

/** The names that stand in SQL come from here alone. */
type ProfileTable = {
  model: string;
  table: string;
  /** What the party is to the company because of such a record. */
  role: PartyRoleKey;
  columns: { legalEntityId: string; partyId: string; contactId: string | null };
};

/** The fields that all or some of them have. */
export type ProfileRow = {
  id: number;
  partyId: number | null;
  contactId?: number | null;
  customerId?: number | null;
  ownerUserId?: number | null;
  createdByUserId?: number | null;
} & {
  [Field in
    | ("companyName" | "company" | "displayName" | "name" | "businessType" | "source" | "notes" | "email")
    | ("phone" | "phone1" | "phone2" | "phone3" | "phone4" | "whatsapp")
    | ("address" | "city" | "province" | "country" | "postalCode")]?: string | null;
};

const usualColumns = { legalEntityId: "legalEntityId", partyId: "partyId", contactId: "contactId" };

const tables = {
  customer: { model: "Customer", table: "Customer", role: "customer", columns: usualColumns },
  vendor: { model: "Vendor", table: "Vendor", role: "vendor", columns: usualColumns },
  employee: { model: "Employee", table: "Employee", role: "employee", columns: usualColumns },
  lead: {
    model: "CrmLead",
    table: "crm_lead",
    role: "lead",
    columns: { legalEntityId: "legal_entity_id", partyId: "party_id", contactId: "contact_id" },
  },
  opportunity: {
    model: "CrmOpportunity",
    table: "CrmOpportunity",
    role: "prospect",
    columns: { ...usualColumns, contactId: null },
  },
} as const satisfies Record<string, ProfileTable>;

export type ProfileType = keyof typeof tables;

export const profileTables: Readonly<Record<ProfileType, ProfileTable>> = Object.freeze(tables);

export function isProfileType(type: string): type is ProfileType {
  return Object.hasOwn(profileTables, type);
}

/** The record as it is at this moment, whatever the transaction has seen of it before, and nobody else's until it ends. */
export async function lockProfile(
  transaction: TransactionClient,
  type: ProfileType,
  { id, legalEntityId }: { id: number; legalEntityId: number },
): Promise<ProfileRow | undefined> {
  const { table, columns } = profileTables[type];
  const selected = type === "lead" ? leadColumns : Prisma.sql`*`;
  const [row] = await transaction.$queryRaw<ProfileRow[]>`
    SELECT ${selected} FROM ${Prisma.raw(table)}
    WHERE id = ${id} AND ${Prisma.raw(columns.legalEntityId)} = ${legalEntityId} FOR UPDATE`;
  return row;
}

/** Says to whom the record belongs. That changes nothing about it, so it does not count as its latest change. */
export async function linkProfile(
  client: AnyClient,
  type: ProfileType,
  id: number,
  link: { partyId: number } | { contactId: number },
): Promise<void> {
  const { table, columns } = profileTables[type];
  const [column, target] = "partyId" in link ? [columns.partyId, link.partyId] : [columns.contactId, link.contactId];
  if (!column) throw new Error(`${table} has no contact of its own`);
  await client.$executeRaw`UPDATE ${Prisma.raw(table)} SET ${Prisma.raw(column)} = ${target} WHERE id = ${id}`;
}

/** What people call it. Somebody without a name is at least told apart. */
export function profileName(type: string, { id, companyName, displayName, name }: ProfileRow): string {
  return companyName?.trim() || displayName?.trim() || name?.trim() || `${type} #${id}`;
}

const leadColumns = Prisma.sql`id, name, company, email, phone, source, notes, party_id AS partyId, contact_id AS contactId,
  customer_id AS customerId, owner_user_id AS ownerUserId, created_by_user_id AS createdByUserId`;
