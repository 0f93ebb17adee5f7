// Two records of one person become one, and parties are related to each other. A merge moves nothing: the merged party keeps
// its accounts and documents and points to the survivor, so that it can be undone.
import type { PartyRelationship } from "../../../../generated/prisma/client.js";
import { badRequest, conflict } from "../../errors.js";
import {
  type CrmContext,
  enumeration,
  event,
  record,
  requireAction,
  text,
  transaction,
  version,
} from "./crmCore.service.js";
import { get } from "./party.service.js";

/**
 * Relates parties to each other, previews a merge, carries it out and undoes it. A merge sets a
 * link from the source to the target and raises both versions; undoing clears that link again.
 * Permission is checked before any record is loaded, and each write shares a transaction with the
 * event that records it. Merging and unmerging also hand the versions the caller expects to a
 * check against the loaded records.
 */
type Values = Record<string, unknown>;

const relationshipKinds = ["contactFor", "employedBy", "parent", "subsidiary", "partner", "other"] as const;

/** Directed. Saved again, the link takes the new title. */
export async function relationship(asker: CrmContext, id: unknown, input: Values): Promise<PartyRelationship> {
  requireAction(asker, "edit");
  const { legalEntityId } = asker;
  return transaction(asker, async (opened) => {
    const { id: fromPartyId } = await record(opened, asker, "party", id);
    const { id: toPartyId } = await record(opened, asker, "party", input.toPartyId);
    // Compares the numbers of the loaded records, because the inputs are of unknown type and the
    // same party could be given in two forms.
    if (fromPartyId === toPartyId) throw badRequest("A contact cannot relate to itself");
    const kind = enumeration(input.kind, relationshipKinds);
    const title = text(input.title, 120);
    // The key is from, to and kind, so one pair can hold both employedBy and contactFor, and the
    // opposite direction is a row of its own.
    const related = await opened.partyRelationship.upsert({
      where: { fromPartyId_toPartyId_kind: { fromPartyId, toPartyId, kind } },
      create: { legalEntityId, fromPartyId, toPartyId, kind, title },
      update: { title },
    });
    const result = { relationshipId: related.id, toPartyId };
    await event(opened, asker, "crm.party.related", "party", fromPartyId, result);
    return related;
  });
}

/**
 * Only reads. It takes no versions and reserves nothing, so either party may change before the
 * merge, which therefore repeats these conditions on its own records.
 */
export async function mergePreview(asker: CrmContext, id: unknown, input: Values) {
  requireAction(asker, "configure");
  const source = await get(asker, id);
  const target = await get(asker, input.targetPartyId);
  if (source.id === target.id || source.mergedIntoId || target.mergedIntoId) {
    throw conflict("Choose two distinct surviving contacts");
  }
  if (source.kind !== target.kind) throw conflict("A person and organization cannot be merged");
  const idsOf = (profiles: readonly { id: number }[]) => profiles.map((profile) => profile.id);
  return {
    source,
    target,
    retainedCustomerIds: idsOf([...source.customerProfiles, ...target.customerProfiles]),
    retainedVendorIds: idsOf([...source.vendorProfiles, ...target.vendorProfiles]),
    financialRecordsUnchanged: true,
  };
}

export async function merge(asker: CrmContext, id: unknown, input: Values) {
  requireAction(asker, "configure");
  return transaction(asker, async (opened) => {
    const source = await record(opened, asker, "party", id);
    const target = await record(opened, asker, "party", input.targetPartyId);
    // Both parties are checked because both rows are changed below.
    version(source, input.expectedVersion);
    version(target, input.targetVersion);
    // Only the links of these two are tested. A party that others were merged into may itself be
    // merged: 5 into 8 and then 8 into 9 leaves the chain 5, 8, 9, which readers of the link have
    // to follow to its end.
    if (source.id === target.id || source.mergedIntoId || target.mergedIntoId || source.kind !== target.kind) {
      throw conflict("Choose two distinct compatible surviving contacts");
    }
    const reason = text(input.reason, 2000, true);
    // The target is raised although nothing else in it changes, so that a version read before the
    // merge is out of date for either party.
    const raised = { version: { increment: 1 } };
    await opened.party.update({ where: { id: source.id }, data: { mergedIntoId: target.id, ...raised } });
    await opened.party.update({ where: { id: target.id }, data: raised });
    // The source was loaded before the update, so this is its version before the merge: 4 is
    // recorded when the row now holds 5.
    const result = { sourcePartyId: source.id, targetPartyId: target.id, reason, sourceVersion: source.version };
    await event(opened, asker, "crm.party.merged", "party", target.id, result);
    return { partyId: target.id, mergedPartyId: source.id };
  });
}

/**
 * Undoes a single link. In a chain 5, 8, 9, releasing 8 leaves 5 merged into 8.
 */
export async function unmerge(asker: CrmContext, id: unknown, input: Values) {
  requireAction(asker, "configure");
  return transaction(asker, async (opened) => {
    const party = await record(opened, asker, "party", id);
    version(party, input.expectedVersion);
    if (!party.mergedIntoId) throw conflict("This contact is not merged");
    // Looked up before the link is cleared, since afterwards the party no longer tells where it
    // pointed. The former target is only named in the event; its row and version stay as they are.
    const { id: formerTargetPartyId } = await record(opened, asker, "party", party.mergedIntoId);
    const reason = text(input.reason, 2000, true);
    await opened.party.update({
      where: { id: party.id },
      data: { mergedIntoId: null, version: { increment: 1 } },
    });
    await event(opened, asker, "crm.party.unmerged", "party", party.id, { formerTargetPartyId, reason });
    return { partyId: party.id };
  });
}
