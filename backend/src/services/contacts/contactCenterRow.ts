// A registration as the contact center shows it: a customer or a supplier, in the same words, with the other roles of the person.
import type { Prisma } from "../../../../generated/prisma/client.js";
import { groupBy } from "../../../../lib/groupBy.js";
import type { AnyClient } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import type { ContactCandidate } from "./contactDuplicates.service.js";
import { positiveId } from "./contactMutation.service.js";
import { type ProfileKind, profileKinds } from "./contactProfileAccess.service.js";
import { contactTypeOf } from "./registrationInput.js";

/** Whose registrations are shown: one's own, or everybody's. */
export type RegistrationViewer = { legalEntityId: number; actorUserId: number; canViewAll: boolean };
/**
 * Derived from what readRows returns, so a field added or removed there changes this type and its
 * users.
 */
export type ContactCenterRow = Awaited<ReturnType<typeof readRows>>[number];
/**
 * An id alone is not enough, because customers and vendors are numbered in separate tables.
 */
export type ContactKey = { contactType: ProfileKind; id: number };

/**
 * Selected for both kinds, so that their rows can be handled alike. The kept names of creator and
 * last editor are needed by personOf, and the contact supplies the kind and display name.
 */
const shownFields = {
  ...{ id: true, partyId: true, contactId: true, name: true, email: true, whatsapp: true, address: true },
  ...{ businessType: true, notes: true, isActive: true, createdAt: true, updatedAt: true },
  ...{ createdByUserId: true, updatedByUserId: true, createdByName: true, updatedByName: true },
  contact: { select: { kind: true, displayName: true } },
} as const;
/**
 * The two tables name these columns differently; readRows brings them together under name and
 * phone. With satisfies, the exact selection stays in the type, from which Prisma infers the
 * fields of the result.
 */
const customerFields = { ...shownFields, companyName: true, phone1: true } satisfies Prisma.CustomerSelect;
const vendorFields = { ...shownFields, phone: true } satisfies Prisma.VendorSelect;

/** The given registrations in the given order, without those that the viewer may not see. */
export async function readRows(client: AnyClient, viewer: RegistrationViewer, keys: readonly ContactKey[]) {
  // Splits the keys by table. A kind that does not occur gives an empty list, for which the query
  // finds nothing.
  const idsOf = (kind: ProfileKind) => keys.flatMap(({ contactType, id }) => (contactType === kind ? [id] : []));
  // Applied even though the caller already chose the keys, so a key from elsewhere cannot show a
  // registration that the viewer may not see.
  const visible = visibleTo(viewer);
  const customers = await client.customer.findMany({
    where: { ...visible, id: { in: idsOf("customer") } },
    select: customerFields,
  });
  const vendors = await client.vendor.findMany({
    where: { ...visible, id: { in: idsOf("vendor") } },
    select: vendorFields,
  });
  // A customer is shown under the company name if there is one, otherwise under its own name, with
  // phone1 as the phone. The original two fields stay in the row beside them.
  const profiles = [
    ...customers.map(({ companyName, phone1, ...customer }) => ({
      ...{ ...customer, contactType: "customer" as const, name: companyName || customer.name, phone: phone1 },
      ...{ companyName, phone1 },
    })),
    ...vendors.map((vendor) => ({ ...vendor, contactType: "vendor" as const })),
  ];
  // 0 stands for a missing user here and again in personOf, so both sides must use the same
  // substitute.
  const userIds = profiles.flatMap(({ createdByUserId, updatedByUserId }) => [
    createdByUserId ?? 0,
    updatedByUserId ?? 0,
  ]);
  const users = await client.user.findMany({ where: { id: { in: userIds } }, select: { id: true, name: true } });
  const userNames = new Map(users.map(({ id, name }) => [id, name]));
  // Roles are fetched for all the profiles together and then looked up in memory, which avoids
  // queries for every row.
  const rolesOf = await readRoles(client, viewer, profiles);
  const rows = profiles.map(({ contact, ...profile }) => ({
    ...profile,
    createdBy: personOf(profile.createdByUserId, profile.createdByName, userNames),
    updatedBy: personOf(profile.updatedByUserId, profile.updatedByName, userNames),
    contactKind: contact?.kind ?? "unknown",
    identityDisplayName: contact?.displayName ?? null,
    rowKey: rowKeyOf(profile),
    roles: rolesOf(profile),
  }));
  // The database promises no order for a list of ids, and the two kinds were read apart. Looking
  // the rows up by key restores the requested order, such as vendor:3 before customer:1, and
  // leaves out keys that found nothing.
  const byKey = new Map(rows.map((row) => [row.rowKey, row]));
  return keys.flatMap((key) => byKey.get(rowKeyOf(key)) ?? []);
}

export async function readRow(client: AnyClient, viewer: RegistrationViewer, rawType: unknown, rawId: unknown) {
  const [row] = await readRows(client, viewer, [readKey(rawType, rawId)]);
  // A registration that exists but is hidden from the viewer gets the same answer as one that does
  // not exist.
  if (!row) throw notFound("Contact not found.");
  return row;
}

/** What tells people apart, to look for possible duplicates. */
export function candidateOf({ contactType, name, phone, whatsapp, email }: ContactCenterRow): ContactCandidate {
  return { contactType, name, phone, whatsapp, email };
}

/**
 * The one condition for rows and for roles alike. Without canViewAll it narrows both to what the
 * acting user created; the legal entity is fixed in either case.
 */
export function visibleTo({ legalEntityId, actorUserId, canViewAll }: RegistrationViewer) {
  return { legalEntityId, ...(canViewAll ? {} : { createdByUserId: actorUserId }) };
}

function readKey(rawType: unknown, rawId: unknown): ContactKey {
  const contactType = contactTypeOf(rawType);
  if (!contactType) throw badRequest("Invalid contact.");
  // Whatever positiveId objects to is replaced by the same message as for a wrong type.
  try {
    return { contactType, id: positiveId(rawId, "Contact profile") };
  } catch {
    throw badRequest("Invalid contact.");
  }
}

async function readRoles(
  client: AnyClient,
  viewer: RegistrationViewer,
  profiles: readonly (ContactKey & { contactId: number | null })[],
): Promise<(profile: ContactKey & { contactId: number | null }) => ContactKey[]> {
  // Profiles without a contact drop out here; the returned function answers for them by itself.
  const contactIds = profiles.flatMap(({ contactId }) => contactId ?? []);
  const query = {
    where: { ...visibleTo(viewer), contactId: { in: contactIds } },
    select: { id: true, contactId: true },
    orderBy: { id: "asc" },
  } as const;
  const [customers, vendors] = [await client.customer.findMany(query), await client.vendor.findMany(query)];
  // Follows the order of profileKinds, and within a kind the ids ascend, so the roles of a person
  // come in a steady order.
  const held = profileKinds.flatMap((contactType) =>
    (contactType === "customer" ? customers : vendors).map((profile) => ({ ...profile, contactType })),
  );
  const byContact = groupBy(held, ({ contactId }) => contactId);
  return (profile) => {
    // A profile linked to a contact gets every visible role of that contact, its own included. If
    // customer 4 and vendor 9 share a contact, both rows list both. Without a contact, the profile
    // is its own only role.
    const roles = profile.contactId ? byContact.get(profile.contactId) : [profile];
    return (roles ?? []).map(({ contactType, id }) => ({ contactType, id }));
  };
}

/** The name that was kept with the record outlives its person. */
function personOf(id: number | null, keptName: string | null, userNames: ReadonlyMap<number, string>) {
  // The kept name also goes before the user's present one, so a later renaming does not show. An
  // empty kept name falls through to the user; if neither is found, the answer is null.
  const name = keptName || userNames.get(id ?? 0);
  return name === undefined ? null : { id, name };
}

/**
 * Used both to file the rows and to find them again, so the two cannot drift apart.
 */
const rowKeyOf = ({ contactType, id }: ContactKey) => `${contactType}:${id}`;
