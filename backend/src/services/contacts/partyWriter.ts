// The one writer of parties. What a field is left out of stays as it was; lists that are given replace the former ones.
import { booleanOf } from "../../../../lib/booleanOf.js";
import { recordOf } from "../../../../lib/isRecord.js";
import type { TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import {
  assignee,
  type CrmAsker,
  customFields,
  enumeration,
  event,
  positive,
  text,
  version,
} from "./crmCore.service.js";
import { type ContactPoint, keyOf, points } from "./partyContactPoints.js";
import { reviewDuplicates } from "./partyDuplicates.js";
import { mirrorIntoProfiles } from "./partyProfiles.js";
import { include, type PartyRecord, partyKinds, ROLE_KEYS, type SerializedParty, serialize } from "./partyRecord.js";

/**
 * Creates a party or changes an existing one inside a transaction that the caller brings. The
 * input is first checked and merged with the stored record, then the name and contact points
 * decide whether duplicates are looked for, and only after that is the party row written. Contact
 * points, roles, addresses and tags follow, since they need the party's id. The profiles are then
 * mirrored from a fresh read, and a last read supplies the event and the answer.
 */
type PartyInput = Record<string, unknown>;

const addressKinds = ["main", "billing", "shipping", "registered", "branch", "other"] as const;

/** Under the book's lock, so that of two people who enter somebody at once the second is shown what the first has saved. */
export async function writeInTransaction(
  transaction: TransactionClient,
  asker: CrmAsker,
  input: PartyInput,
  existing?: PartyRecord,
): Promise<SerializedParty> {
  if (existing) {
    version(existing, input.expectedVersion);
    // A party that was merged into another is refused before anything is read or written for it.
    if (existing.mergedIntoId) throw conflict("Edit the surviving contact after a merge");
  }
  const { legalEntityId, actorUserId } = asker;
  const values = await readValues(transaction, asker, input, existing);
  // Null and an empty list differ from here on: null, for an existing party whose points were left
  // out, keeps the stored ones, while an empty list on an update deletes them all.
  const contactPoints = isGiven(input.contactPoints) ? points(input.contactPoints) : existing ? null : [];
  // An edit of the notes alone skips the duplicate review. A new party has no former identity to
  // equal, so it goes through it.
  const review = isSameIdentity(existing, values.displayName, contactPoints)
    ? null
    : await reviewDuplicates(
        transaction,
        asker,
        { name: values.displayName, points: contactPoints ?? existing?.contactPoints ?? [] },
        { decision: input.duplicateDecision, partyId: existing?.id },
      );

  // Only an update counts the version up, and only a create sets the legal entity and the creator.
  // The lists below are checked after this write, so a refused role or tag depends on the
  // transaction to undo it.
  const { id } = existing
    ? await transaction.party.update({
        where: { id: existing.id },
        data: { ...values, version: { increment: 1 } },
        select: { id: true },
      })
    : await transaction.party.create({
        data: { ...values, legalEntityId, createdByUserId: actorUserId },
        select: { id: true },
      });
  const owner = { legalEntityId, partyId: id };
  if (contactPoints) await replacePoints(transaction, owner, contactPoints);
  // Without roles a new party becomes a prospect and an existing one keeps its own. A null also
  // turns into prospect, whereas an empty list ends all current roles.
  if (isGiven(input.roles) || !existing) await replaceRoles(transaction, owner, input.roles ?? ["prospect"]);
  if (isGiven(input.addresses)) await replaceAddresses(transaction, owner, input.addresses);
  if (isGiven(input.tagIds)) await replaceTags(transaction, owner, input.tagIds);

  // Read anew because the record passed in still holds the former lists.
  await mirrorIntoProfiles(transaction, asker, await readParty(transaction, id));
  if (review) {
    // The review is spread last, so a member of the same name in it would win over the two before
    // it.
    const result = { partyId: id, decision: "separate", ...review };
    await event(transaction, asker, "crm.party.duplicateReviewed", "party", id, result);
  }
  const written = await readParty(transaction, id);
  const action = existing ? "crm.party.updated" : "crm.party.created";
  await event(transaction, asker, action, "party", id, { partyId: id, version: written.version });
  return serialize(written, asker);
}

async function readValues(
  transaction: TransactionClient,
  asker: CrmAsker,
  input: PartyInput,
  existing: PartyRecord | undefined,
) {
  // A stored text that was left out is taken over as it is, without being measured again; for a
  // new party the missing value still goes through the check.
  const textOf = (name: "legalName" | "industry" | "source" | "notes", most: number) =>
    isGiven(input[name]) || !existing ? text(input[name], most) : existing[name];
  // Those of before are looked at too: a person who has left cannot go on owning what others change.
  const userOf = (name: "ownerUserId" | "marketerUserId", standard: number | null) =>
    assignee(transaction, asker, isGiven(input[name]) ? input[name] : existing ? existing[name] : standard, {
      current: existing?.[name],
    });
  // Unlike the other texts, the display name is checked even when it comes from the stored record.
  // The customFields key is absent when an update leaves it out, so that the column is not
  // touched.
  return {
    kind: isGiven(input.kind) ? enumeration(input.kind, partyKinds) : (existing?.kind ?? "person"),
    displayName: text(isGiven(input.displayName) ? input.displayName : existing?.displayName, 200, true),
    legalName: textOf("legalName", 200),
    industry: textOf("industry", 100),
    source: textOf("source", 100),
    notes: textOf("notes", 20_000),
    ownerUserId: await userOf("ownerUserId", asker.actorUserId),
    marketerUserId: await userOf("marketerUserId", null),
    ...(isGiven(input.customFields) || !existing
      ? { customFields: await customFields(transaction, asker, "party", input.customFields) }
      : {}),
  };
}

/** Null is a value: it empties the field, or is refused where one is needed. */
function isGiven(value: unknown): boolean {
  return value !== undefined;
}

function isSameIdentity(
  existing: PartyRecord | undefined,
  displayName: string,
  contactPoints: ContactPoint[] | null,
): boolean {
  // This also answers for a new party: its former name is undefined, which equals no text, so
  // existing is certain to be there below.
  if (existing?.displayName !== displayName) return false;
  // Sorting makes the order irrelevant: keys b, a equal a, b. A changed order alone therefore asks
  // for no review.
  const keysOf = (list: readonly ContactPoint[]) => list.map(keyOf).sort().join("\n");
  return contactPoints === null || keysOf(contactPoints) === keysOf(existing.contactPoints);
}

type Owner = { legalEntityId: number; partyId: number };

async function replacePoints(transaction: TransactionClient, owner: Owner, contactPoints: readonly ContactPoint[]) {
  // The rows are made anew in the order given rather than matched with the old ones, so nothing
  // should hold on to their ids.
  await transaction.partyContactPoint.deleteMany({ where: owner });
  await transaction.partyContactPoint.createMany({ data: contactPoints.map((point) => ({ ...owner, ...point })) });
}

/** A role that is taken away only ends: what was booked under it stays explained. */
async function replaceRoles(transaction: TransactionClient, owner: Owner, given: unknown) {
  if (!Array.isArray(given)) throw badRequest("Roles must be a list");
  // Each role is checked before repeats are dropped, so one unknown role refuses the whole list.
  const roles = [...new Set(given.map((role: unknown) => enumeration(role, ROLE_KEYS)))];
  // Rows that exist, ended ones included, are skipped here and revived by the next step. With
  // customer ended and vendor current, giving only customer inserts nothing, reopens customer and
  // ends vendor.
  await transaction.partyRole.createMany({ data: roles.map((role) => ({ ...owner, role })), skipDuplicates: true });
  await transaction.partyRole.updateMany({
    where: { ...owner, role: { in: roles } },
    data: { effectiveUntil: null },
  });
  // Only roles still open are ended, so one that ended earlier keeps its first date.
  await transaction.partyRole.updateMany({
    where: { ...owner, role: { notIn: roles }, effectiveUntil: null },
    data: { effectiveUntil: new Date() },
  });
}

async function replaceAddresses(transaction: TransactionClient, owner: Owner, given: unknown) {
  if (!Array.isArray(given) || given.length > 20) throw badRequest("Use up to 20 addresses");
  // Several addresses may be marked primary here; partyGeography then picks none of them.
  const addresses = given.map((entry: unknown) => {
    const address = recordOf(entry);
    return {
      ...owner,
      kind: enumeration(address.kind, addressKinds, "main"),
      label: text(address.label, 80),
      line1: text(address.line1, 500, true),
      line2: text(address.line2, 500),
      city: text(address.city, 100),
      province: text(address.province, 100),
      country: text(address.country, 100),
      postalCode: text(address.postalCode, 32),
      isPrimary: booleanOf(address.isPrimary) === true,
    };
  });
  await transaction.partyAddress.deleteMany({ where: owner });
  await transaction.partyAddress.createMany({ data: addresses });
}

async function replaceTags(transaction: TransactionClient, owner: Owner, given: unknown) {
  if (!Array.isArray(given) || given.length > 50) throw badRequest("Use up to 50 tags");
  // Repeats must go before the count below: for 4, 4 the database finds one tag, which would not
  // match a length of two.
  const tagIds = [...new Set(given.map((id: unknown) => positive(id)))];
  const { legalEntityId } = owner;
  // One count proves that each tag exists, is active and belongs to this legal entity. A tag since
  // made inactive is refused even if the party already had it.
  const known = await transaction.crmTag.count({ where: { legalEntityId, id: { in: tagIds }, isActive: true } });
  if (known !== tagIds.length) throw notFound("Tag not found");
  await transaction.partyTag.deleteMany({ where: owner });
  await transaction.partyTag.createMany({ data: tagIds.map((tagId) => ({ ...owner, tagId })) });
}

function readParty(transaction: TransactionClient, id: number): Promise<PartyRecord> {
  return transaction.party.findUniqueOrThrow({ where: { id }, include });
}
