// Copies the parties of customers and suppliers into a new book, together with what is known of them. No other role comes along,
// and no link to an outside address book goes on working there.
import type { CrmTag, Party } from "../../../../generated/prisma/client.js";
import type { TransactionClient } from "../../database.js";
import { badRequest } from "../../errors.js";
import { audit, prepare } from "../backup/partySourceBackup.service.js";

/**
 * Selects the source parties that the given accounts refer to, plus the chain of parties those
 * were merged into, and writes copies of them under the target legal entity. Copying the parties
 * yields a map from original to new number, and the later steps translate their party numbers
 * through it, so the parties must be written first. Contact points, addresses, roles,
 * relationships, tags and source identities follow on the caller's transaction. Related rows that
 * point to a party outside the selection are left behind.
 */
type CopiedProfile = { partyId: number | null };
type PartyCopy = {
  sourceLegalEntityId: number;
  targetLegalEntityId: number;
  /** The accounts that are copied into the new book. */
  customers: readonly CopiedProfile[];
  vendors: readonly CopiedProfile[];
};

/** The numbers of the copies, by those of the originals. */
export async function cloneProfileParties(
  transaction: TransactionClient,
  { sourceLegalEntityId, targetLegalEntityId: legalEntityId, customers, vendors }: PartyCopy,
): Promise<Map<number, number>> {
  const parties = await transaction.party.findMany({
    where: { legalEntityId: sourceLegalEntityId },
    orderBy: { id: "asc" },
  });
  const selected = withSurvivors(parties, [...customers, ...vendors]);
  if (selected.length === 0) return new Map();
  const copies = await copyParties(transaction, legalEntityId, selected);
  // Contact points, addresses, relationships and tags are filtered to copied parties before this
  // is called, so for them the 0 satisfies the type and is not a number to rely on.
  const copyOf = (partyId: number) => copies.get(partyId) ?? 0;
  const ofSource = { where: { legalEntityId: sourceLegalEntityId }, orderBy: { id: "asc" as const } };
  const isCopied = ({ partyId }: { partyId: number }) => copies.has(partyId);

  // The old id is dropped so that the database assigns a new one. The other columns travel by
  // spread, so a column added to the model later is copied without a change here.
  const points = (await transaction.partyContactPoint.findMany(ofSource)).filter(isCopied);
  await transaction.partyContactPoint.createMany({
    data: points.map(({ id: _id, ...point }) => ({ ...point, legalEntityId, partyId: copyOf(point.partyId) })),
  });
  const addresses = (await transaction.partyAddress.findMany(ofSource)).filter(isCopied);
  await transaction.partyAddress.createMany({
    data: addresses.map(({ id: _id, ...address }) => ({ ...address, legalEntityId, partyId: copyOf(address.partyId) })),
  });
  // Roles are derived from the accounts, not read from the source's role rows. A party with two
  // customer accounts gets one customer role, one found in both lists gets both roles, and a
  // survivor that came in only through a merge gets none.
  const rolesOf = (profiles: readonly CopiedProfile[], role: string) =>
    partyIdsOf(profiles).map((partyId) => ({ legalEntityId, partyId: copyOf(partyId), role }));
  await transaction.partyRole.createMany({ data: [...rolesOf(customers, "customer"), ...rolesOf(vendors, "vendor")] });
  // Both ends must have been copied, since a relationship with one end left behind would have
  // nothing to point to.
  const relationships = (await transaction.partyRelationship.findMany(ofSource)).filter(
    ({ fromPartyId, toPartyId }) => copies.has(fromPartyId) && copies.has(toPartyId),
  );
  await transaction.partyRelationship.createMany({
    data: relationships.map(({ fromPartyId, toPartyId, kind, title }) => ({
      ...{ legalEntityId, fromPartyId: copyOf(fromPartyId), toPartyId: copyOf(toPartyId), kind, title },
    })),
  });
  const links = await transaction.partyTag.findMany({ ...ofSource, include: { tag: true } });
  await copyTags(transaction, legalEntityId, links.filter(isCopied), copyOf);

  const partySourceIdentities = (await transaction.partySourceIdentity.findMany(ofSource)).filter(isCopied);
  const source = { legalEntity: { id: sourceLegalEntityId }, parties, partySourceIdentities };
  const plan = await prepare(transaction, legalEntityId, source);
  // The planned bindings still carry the source's party numbers. They are translated before the
  // insert, and the audit receives the same translated rows.
  const rows = plan.rows.map((binding) => ({ ...binding, partyId: copyOf(binding.partyId) }));
  await transaction.partySourceIdentity.createMany({ data: rows });
  await audit(transaction, legalEntityId, { ...plan, rows }, "party.source.clone.archived");
  return copies;
}

/** The parties of the accounts, and whoever they were merged into, up to the survivor. */
function withSurvivors(parties: readonly Party[], profiles: readonly CopiedProfile[]): Party[] {
  const byId = new Map(parties.map((party) => [party.id, party]));
  const selection = new Set(partyIdsOf(profiles));
  const selected = [];
  // A set goes on through what is added to it on the way.
  for (const id of selection) {
    const party = byId.get(id);
    // Also reached when a merge link leads to a party outside the source entity's list, not only
    // for an account's own party.
    if (!party) throw badRequest("Cannot clone a profile linked to a foreign or missing Party");
    selected.push(party);
    // With an account on party 5, merged into 8, which was merged into 9, the loop visits 5, 8 and
    // 9. The set ignores a number it already holds, so shared survivors are selected once and a
    // circle of links would still end.
    if (party.mergedIntoId) selection.add(party.mergedIntoId);
  }
  return selected;
}

/**
 * Works in two passes: the parties go in without their merge links, and the links are set once the
 * new numbers of the survivors are known.
 */
async function copyParties(
  transaction: TransactionClient,
  legalEntityId: number,
  selected: readonly Party[],
): Promise<Map<number, number>> {
  await transaction.party.createMany({
    data: selected.map(({ kind, displayName, legalName, industry, source, notes, customFields, isActive }) => ({
      ...{ legalEntityId, kind, displayName, legalName, industry, source, notes, isActive },
      customFields: customFields ?? undefined,
    })),
  });
  // Numbered in the order in which they were given.
  const created = await lastOf(selected.length, (page) =>
    transaction.party.findMany({ where: { legalEntityId }, select: { id: true }, ...page }),
  );
  // Pairs by position: originals 5, 8, 9 with new rows 101, 102, 103 give 5 to 101, 8 to 102 and 9
  // to 103. This holds only while the rows just inserted are the newest of this entity, so nothing
  // may add parties to it between the insert and the read.
  const copies = new Map(selected.map(({ id }, position) => [id, created[position]?.id ?? 0]));
  const merges = selected.flatMap(({ id, mergedIntoId }) =>
    mergedIntoId ? [{ id: copies.get(id), survivor: copies.get(mergedIntoId) }] : [],
  );
  // One statement sets all the links. Each survivor has a copy because the selection followed the
  // merge links, and an empty list joins to no rows and changes nothing.
  await transaction.$executeRaw`
    UPDATE Party AS party JOIN JSON_TABLE(${JSON.stringify(merges)}, '$[*]' COLUMNS (
      id INT PATH '$.id', survivor INT PATH '$.survivor')) AS merged ON merged.id = party.id
    SET party.mergedIntoId = merged.survivor WHERE party.legalEntityId = ${legalEntityId}`;
  return copies;
}

/** Only the labels that somebody bears. */
async function copyTags(
  transaction: TransactionClient,
  legalEntityId: number,
  links: readonly { partyId: number; tagId: number; tag: CrmTag }[],
  copyOf: (partyId: number) => number,
) {
  // Keyed by tag id, so a tag borne by ten parties is created once.
  const tags = [...new Map(links.map(({ tag }) => [tag.id, tag])).values()];
  await transaction.crmTag.createMany({
    data: tags.map(({ name, color, isActive }) => ({ legalEntityId, name, color, isActive })),
  });
  const created = await lastOf(tags.length, (page) =>
    transaction.crmTag.findMany({ where: { legalEntityId }, select: { id: true }, ...page }),
  );
  const tagCopies = new Map(tags.map(({ id }, position) => [id, created[position]?.id ?? 0]));
  await transaction.partyTag.createMany({
    data: links.map(({ partyId, tagId }) => ({
      ...{ legalEntityId, partyId: copyOf(partyId), tagId: tagCopies.get(tagId) ?? 0 },
    })),
  });
}

/**
 * Reads the newest rows from the top and turns them round to ascending order, so that they line up
 * with the insert: a count of 3 finds 103, 102, 101 and answers 101, 102, 103.
 */
async function lastOf<Row>(
  count: number,
  find: (page: { orderBy: { id: "desc" }; take: number }) => Promise<Row[]>,
): Promise<Row[]> {
  return (await find({ orderBy: { id: "desc" }, take: count })).reverse();
}

/**
 * An account without a party adds an empty array, which flattening removes: 4, null, 4 becomes
 * just 4.
 */
function partyIdsOf(profiles: readonly CopiedProfile[]): number[] {
  return [...new Set(profiles.flatMap(({ partyId }) => partyId ?? []))];
}
