// One identity behind all that a person or organisation is to a company: customer, supplier, employee, lead. It follows from
// recorded links alone. Names, addresses and numbers never decide it, and a contradiction is refused, not repaired.
import { type Contact, Prisma } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { shortened } from "../../../../lib/shortened.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, field, internal, notFound } from "../../errors.js";
import { inActiveTransaction } from "../../inTransaction.js";
import { lockCompany } from "../ledger/companyLock.js";
import { exactIdOrNull } from "./contactMutation.service.js";
import { linkProfile, lockProfile, type ProfileRow, profileName, profileTables } from "./contactProfiles.js";
import { event } from "./crmCore.service.js";
import { enteredText } from "./enteredText.js";
import { ensureLegacyParty } from "./legacyParty.service.js";
import { partyKinds } from "./partyRecord.js";

export const KINDS = partyKinds;

/** Leads bear their own name here, as stored events and links do. */
const profileTypes = { customer: "customer", vendor: "vendor", employee: "employee", crmLead: "lead" } as const;
export type IdentityProfileType = keyof typeof profileTypes;
export const PROFILE_TABLES = Object.freeze({
  customer: profileTables.customer,
  vendor: profileTables.vendor,
  employee: profileTables.employee,
  crmLead: profileTables.lead,
});

type ProfileLinkage = {
  legalEntityId: unknown;
  profileType: string;
  profileId: unknown;
  actorUserId?: unknown;
  /** An identity that the calling service has made or found itself: never what a request names. */
  contactId?: unknown;
  reason?: string;
};

const longestName = 191;

/** All work on identities and profiles of one book goes one after the other. */
export async function lockIdentityBook(transaction: AnyClient, rawId: unknown): Promise<number> {
  if (field(transaction, "$transaction")) {
    throw internal("Contact identity changes require a caller-owned database transaction");
  }
  const legalEntityId = idOf(rawId, "accounting book");
  const scope = bookRequestContext.current();
  if (scope && scope.legalEntityId !== legalEntityId) throw contactNotFound();
  if ((await lockCompany(transaction, legalEntityId)) === null) throw notFound("Accounting book not found");
  return legalEntityId;
}

/** Always a new one: it looks for nobody. */
export async function createIdentity(
  transaction: TransactionClient,
  given: { legalEntityId: unknown; displayName: unknown; kind?: string; actorUserId?: unknown },
): Promise<Contact> {
  const displayName = typeof given.displayName === "string" ? enteredText(given.displayName) : "";
  if (!displayName || displayName.length > longestName) {
    throw badRequest("Contact display name must contain 1 to 191 characters");
  }
  const kind = KINDS.find((known) => known === (given.kind ?? "unknown"));
  if (!kind) throw badRequest("Contact kind must be unknown, person or organization");
  const actorUserId = actorOf(given.actorUserId);
  const legalEntityId = await lockIdentityBook(transaction, given.legalEntityId);
  const contact = await transaction.contact.create({
    data: { legalEntityId, displayName, kind, createdByUserId: actorUserId },
  });
  const result = { contactId: contact.id, originKey: contact.originKey, kind };
  await event(transaction, { legalEntityId, actorUserId }, "contact.identity.created", "contact", contact.id, result);
  return contact;
}

/** The identity of a profile. One that has none yet is linked first, and stays linked to it for good. */
export async function ensureProfileIdentity(transaction: TransactionClient, linkage: ProfileLinkage): Promise<Contact> {
  const { profileType, reason = "profile_creation" } = linkage;
  if (!isIdentityProfileType(profileType)) throw badRequest("Unsupported contact profile type");
  const profileId = idOf(linkage.profileId, "contact profile");
  const explicitId = isMissing(linkage.contactId) ? null : idOf(linkage.contactId, "contact identity");
  const actorUserId = actorOf(linkage.actorUserId);
  if (typeof reason !== "string" || !reason.trim() || reason.length > 1000) {
    throw badRequest("Invalid contact linkage reason");
  }
  const legalEntityId = await lockIdentityBook(transaction, linkage.legalEntityId);
  const type = profileTypes[profileType];
  const profile = await lockProfile(transaction, type, { id: profileId, legalEntityId });
  if (!profile) throw notFound("Contact profile not found in this accounting book");
  const asker = { legalEntityId, actorUserId };

  if (profile.contactId) {
    if (explicitId && explicitId !== profile.contactId) {
      throw conflict("This profile already belongs to another contact; explicit identity review is required", {
        code: "CONTACT_PROFILE_ALREADY_LINKED",
      });
    }
    const linked = await findContact(transaction, legalEntityId, profile.contactId);
    if (!linked) throw conflict("The profile has an invalid contact link", { code: "CONTACT_LINK_INVALID" });
    await preservePartyIdentity(transaction, asker, profileType, profile, linked);
    return linked;
  }

  const contact = explicitId
    ? await explicitContact(transaction, legalEntityId, explicitId)
    : await recordedContact(transaction, asker, profileType, profile, reason);
  if (type === "customer" || type === "vendor") {
    const { table } = profileTables[type];
    const holders = await transaction.$queryRaw<unknown[]>`
      SELECT id FROM ${Prisma.raw(table)} WHERE legalEntityId = ${legalEntityId} AND contactId = ${contact.id} LIMIT 1`;
    if (holders.length > 0) {
      throw conflict("This contact already has that business role", { code: "CONTACT_ROLE_EXISTS" });
    }
  }
  await linkProfile(transaction, type, profileId, { contactId: contact.id });
  await preservePartyIdentity(transaction, asker, profileType, profile, contact);
  const result = { contactId: contact.id, previousContactId: null, profileType, profileId, reason };
  await event(transaction, asker, "contact.profile.linked", profileType, profileId, result);
  return contact;
}

/** The contact that a party and the profiles under it stand for. Reads only. */
export async function contactForParty(
  client: AnyClient,
  legalEntityId: number,
  partyId: number | null | undefined,
): Promise<Contact | null> {
  const contactId = partyId && (await contactIdsOfParties(client, legalEntityId, [partyId])).get(partyId);
  return contactId ? findContact(client, legalEntityId, contactId) : null;
}

/** The same for a whole page of parties. Those without a contact are missing from it. */
export async function contactIdsOfParties(
  client: AnyClient,
  legalEntityId: number,
  partyIds: readonly number[],
): Promise<Map<number, number>> {
  const found = new Map<number, number>();
  for (const { known, linked } of await readLinks(client, legalEntityId, {
    from: "partyId",
    ids: partyIds,
    to: "contactId",
  })) {
    if (found.has(known)) {
      throw linkConflict(
        "This ledger identity has conflicting contact provenance; explicit identity review is required",
      );
    }
    found.set(known, linked);
  }
  return found;
}

/** In the caller's transaction, in the one that the request runs in, or in one of its own. */
export function withIdentityTransaction<Result>(
  work: (transaction: TransactionClient) => Promise<Result>,
  { transaction = null }: { transaction?: TransactionClient | null } = {},
): Promise<Result> {
  return transaction ? work(transaction) : inActiveTransaction(work);
}

/**
 * Links what an older book still has without identity, each profile by itself, so that a run that stops halfway keeps what it
 * has done. Called again with `next` as `after`, it goes on from there.
 */
export async function backfillIdentities(given: {
  legalEntityId: unknown;
  apply?: boolean;
  batchSize?: number;
  after?: Partial<Record<IdentityProfileType, number>>;
  actorUserId?: number | null;
}) {
  const { apply = false, batchSize = 100, after = {}, actorUserId = null } = given;
  const legalEntityId = idOf(given.legalEntityId, "accounting book");
  if (typeof apply !== "boolean") throw badRequest("Backfill apply must be a boolean");
  if (!isRecord(after)) throw badRequest("Backfill cursors must be an object");
  if (!Number.isInteger(batchSize) || batchSize < 1 || batchSize > 500) {
    throw badRequest("Backfill batch size must be between 1 and 500");
  }
  const profiles: Partial<Record<IdentityProfileType, { profileId: number; contactId?: number }[]>> = {};
  const next: Partial<Record<IdentityProfileType, number>> = {};
  let hasMore = false;
  for (const profileType of Object.keys(profileTypes).filter(isIdentityProfileType)) {
    const cursor = after[profileType] ?? 0;
    if (!Number.isSafeInteger(cursor) || cursor < 0) throw badRequest("Invalid backfill cursor");
    const { table, columns } = PROFILE_TABLES[profileType];
    const found = await database.$queryRaw<{ id: number }[]>`
      SELECT id FROM ${Prisma.raw(table)}
      WHERE ${Prisma.raw(columns.legalEntityId)} = ${legalEntityId} AND ${Prisma.raw(String(columns.contactId))} IS NULL
        AND id > ${cursor}
      ORDER BY id LIMIT ${batchSize + 1}`;
    const batch = found.slice(0, batchSize);
    const records = [];
    for (const { id: profileId } of batch) {
      const linkage = { legalEntityId, profileType, profileId, actorUserId, reason: "legacy_backfill" };
      const contact =
        apply && (await withIdentityTransaction((transaction) => ensureProfileIdentity(transaction, linkage)));
      records.push(contact ? { profileId, contactId: contact.id } : { profileId });
    }
    profiles[profileType] = records;
    next[profileType] = batch.at(-1)?.id ?? cursor;
    hasMore ||= found.length > batchSize;
  }
  return { legalEntityId, dryRun: !apply, profiles, next, hasMore };
}

async function explicitContact(transaction: TransactionClient, legalEntityId: number, id: number): Promise<Contact> {
  const contact = await findContact(transaction, legalEntityId, id);
  if (!contact) throw contactNotFound();
  if (!contact.isActive) {
    throw conflict("Inactive contacts cannot receive a new profile", { code: "CONTACT_INACTIVE" });
  }
  return contact;
}

/** Whom the records already name: a lead's customer, else the party. Without either it is somebody new. */
async function recordedContact(
  transaction: TransactionClient,
  asker: { legalEntityId: number; actorUserId: number | null },
  profileType: IdentityProfileType,
  profile: ProfileRow,
  reason: string,
): Promise<Contact> {
  if (profileType === "crmLead" && profile.customerId) {
    const customer = { profileType: "customer", profileId: profile.customerId };
    return ensureProfileIdentity(transaction, { ...asker, ...customer, reason });
  }
  return (
    (await contactForParty(transaction, asker.legalEntityId, profile.partyId)) ??
    createIdentity(transaction, {
      ...asker,
      displayName: shortened(profileName(profileType, profile), longestName),
      kind: profileType === "employee" ? "person" : "unknown",
    })
  );
}

/** Keeps one party to one contact: the profile joins the party that the contact has, or gets the contact's first one. */
async function preservePartyIdentity(
  transaction: TransactionClient,
  asker: { legalEntityId: number; actorUserId: number | null },
  profileType: IdentityProfileType,
  profile: ProfileRow,
  contact: Contact,
): Promise<void> {
  const { legalEntityId } = asker;
  const type = profileTypes[profileType];
  const links = await readLinks(transaction, legalEntityId, { from: "contactId", ids: [contact.id], to: "partyId" });
  const partyIds = [...new Set([...links.map(({ linked }) => linked), ...(profile.partyId ? [profile.partyId] : [])])];
  if (partyIds.length > 1) {
    throw linkConflict("This contact would combine different ledger identities; explicit identity review is required");
  }
  const [partyId] = partyIds;
  if (!partyId) {
    await ensureLegacyParty(transaction, asker, type, profile);
    return;
  }
  if (profile.partyId) return;
  const available = { id: partyId, legalEntityId, isActive: true, mergedIntoId: null };
  if (!(await transaction.party.findFirst({ where: available, select: { id: true } }))) {
    throw conflict("The shared ledger identity is unavailable for another role", { code: "CONTACT_PARTY_UNAVAILABLE" });
  }
  await linkProfile(transaction, type, profile.id, { partyId });
  const { role } = profileTables[type];
  await transaction.partyRole.createMany({ data: [{ legalEntityId, partyId, role }], skipDuplicates: true });
}

/** Follows the links between parties and contacts, those of all profiles included. Each pair comes once. */
async function readLinks(
  client: AnyClient,
  legalEntityId: number,
  { from, ids, to }: { from: "partyId" | "contactId"; ids: readonly number[]; to: "partyId" | "contactId" },
): Promise<{ known: number; linked: number }[]> {
  if (ids.length === 0) return [];
  const links = [
    { table: "Party", columns: { legalEntityId: "legalEntityId", partyId: "id", contactId: "contactId" } },
    ...Object.values(PROFILE_TABLES),
  ].map(({ table, columns }) => {
    const [known, linked] = [Prisma.raw(String(columns[from])), Prisma.raw(String(columns[to]))];
    return Prisma.sql`SELECT ${known} AS known, ${linked} AS linked FROM ${Prisma.raw(table)}
      WHERE ${Prisma.raw(columns.legalEntityId)} = ${legalEntityId}
        AND ${known} IN (${Prisma.join([...ids])}) AND ${linked} IS NOT NULL`;
  });
  return client.$queryRaw`${Prisma.join(links, " UNION ")}`;
}

function findContact(client: AnyClient, legalEntityId: number, id: number): Promise<Contact | null> {
  return client.contact.findFirst({ where: { id, legalEntityId } });
}

function isIdentityProfileType(type: string): type is IdentityProfileType {
  return Object.hasOwn(profileTypes, type);
}

function actorOf(value: unknown): number | null {
  return isMissing(value) ? null : idOf(value, "contact actor");
}

function idOf(value: unknown, label: string): number {
  const id = exactIdOrNull(value);
  if (id === null) throw badRequest(`Invalid ${label}`);
  return id;
}

const isMissing = (value: unknown): boolean => value === undefined || value === null;
const contactNotFound = () => notFound("Contact not found in this accounting book");
const linkConflict = (text: string) => conflict(text, { code: "CONTACT_PARTY_LINK_CONFLICT" });
