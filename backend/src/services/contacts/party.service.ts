// The people and organisations that a company deals with: who they are, what they are to it, and how to reach them.
import { Prisma } from "../../../../generated/prisma/client.js";
import { type AnyClient, database } from "../../database.js";
import {
  type CrmContext,
  enumeration,
  page as pageOf,
  partySqlScope,
  positive,
  record,
  requireAction,
  text,
  transaction,
} from "./crmCore.service.js";
import { containsText } from "./nameSearch.js";
import { findDuplicates, readIdentity } from "./partyDuplicates.js";
import { include, ROLE_KEYS, type SerializedParty, serialize } from "./partyRecord.js";
import { writeInTransaction } from "./partyWriter.js";

type Values = Record<string, unknown>;

export async function list(asker: CrmContext, query: Values = {}) {
  requireAction(asker, "read");
  const { page, pageSize } = pageOf(query);
  const condition = listCondition(asker, query);
  const [[count], found] = await Promise.all([
    database.$queryRaw<{ total: bigint }[]>`SELECT COUNT(*) AS total FROM Party AS party WHERE ${condition}`,
    database.$queryRaw<{ id: number }[]>`
      SELECT party.id FROM Party AS party WHERE ${condition}
      ORDER BY party.displayName, party.id LIMIT ${pageSize} OFFSET ${(page - 1) * pageSize}`,
  ]);
  const parties = await database.party.findMany({ where: { id: { in: found.map(({ id }) => id) } }, include });
  const byId = new Map(parties.map((party) => [party.id, party]));
  const rows = found.flatMap(({ id }) => byId.get(id) ?? []).map((party) => serialize(party, asker));
  return { rows, total: Number(count?.total ?? 0), page, pageSize };
}

/** Also one that is inactive or merged: its history stays readable. */
export async function get(asker: CrmContext, id: unknown): Promise<SerializedParty> {
  requireAction(asker, "read");
  return serialize(await readRecord(database, asker, id, { active: false }), asker);
}

export async function create(asker: CrmContext, input: Values): Promise<SerializedParty> {
  requireAction(asker, "create");
  return transaction(asker, (opened) => writeInTransaction(opened, asker, input));
}

export async function update(asker: CrmContext, id: unknown, input: Values): Promise<SerializedParty> {
  requireAction(asker, "edit");
  return transaction(asker, async (opened) =>
    writeInTransaction(opened, asker, input, await readRecord(opened, asker, id)),
  );
}

export async function duplicates(asker: CrmContext, query: Values) {
  requireAction(asker, "read");
  const except = query.partyId ? positive(query.partyId) : undefined;
  return { matches: await findDuplicates(database, asker, readIdentity(query), except) };
}

async function readRecord(client: AnyClient, asker: CrmContext, rawId: unknown, options?: { active: boolean }) {
  const { id } = await record(client, asker, "party", rawId, options);
  return client.party.findUniqueOrThrow({ where: { id }, include });
}

function listCondition(asker: CrmContext, { search, role, tagId, ownerUserId }: Values): Prisma.Sql {
  const conditions = [partySqlScope(asker), Prisma.sql`party.isActive = 1 AND party.mergedIntoId IS NULL`];
  const wanted = text(search, 200);
  if (wanted) {
    conditions.push(Prisma.sql`(${containsText([Prisma.sql`party.displayName`], wanted)} OR party.id IN (
      SELECT point.partyId FROM PartyContactPoint AS point
      WHERE point.legalEntityId = ${asker.legalEntityId} AND ${containsText([Prisma.sql`point.value`], wanted)}))`);
  }
  if (role) {
    conditions.push(Prisma.sql`party.id IN (
      SELECT partyId FROM PartyRole
      WHERE legalEntityId = ${asker.legalEntityId} AND role = ${enumeration(role, ROLE_KEYS)} AND effectiveUntil IS NULL)`);
  }
  if (tagId) conditions.push(Prisma.sql`party.id IN (SELECT partyId FROM PartyTag WHERE tagId = ${positive(tagId)})`);
  if (ownerUserId) conditions.push(Prisma.sql`party.ownerUserId = ${positive(ownerUserId)}`);
  return Prisma.join(conditions, " AND ");
}
