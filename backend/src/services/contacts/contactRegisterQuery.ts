// The SQL of the register of contacts. Parties that were merged count for the one that survived, and an account is a row of its
// own only where no row of a party stands for it.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { AnyClient } from "../../database.js";
import { type ProfileKind, profileKinds, sqlWhere } from "./contactProfileAccess.service.js";
import { all, type CrmAsker, can, partySqlScope } from "./crmCore.service.js";
import { containsText } from "./nameSearch.js";
import type { PartyRoleKey } from "./partyRecord.js";

export type RegisterFilter = { role: PartyRoleKey | null; search: string; isActive: boolean | null };
export type RegisterOrder = { sortKey: "displayName" | "isActive"; sortDir: "asc" | "desc" };
export type RegisterEntry = { kind: "customer" | "party" | "vendor"; id: number };

const profileColumns = {
  customer: ["companyName", "name", "email", "phone1", "phone2", "phone3", "phone4", "whatsapp"],
  vendor: ["name", "email", "phone", "whatsapp"],
} as const;

const longestMergeChain = 100;

/** One page, or the last there is when a later one is asked for. */
export async function findEntries(
  client: AnyClient,
  asker: CrmAsker,
  filter: RegisterFilter,
  { page, pageSize, ...order }: RegisterOrder & { page: number; pageSize: number },
): Promise<{ total: number; page: number; entries: RegisterEntry[] }> {
  const branches = directory(asker, filter);
  const pageWithin = (total: number) => Math.min(page, Math.max(1, Math.ceil(total / pageSize)));
  if (filter.search) {
    // Searching takes its time and finds little: done once, it gives the number and the page.
    const found = await client.$queryRaw<(RegisterEntry & { total: bigint; position: bigint })[]>`
      WITH RECURSIVE ${merged(asker)}, numbered AS (
        SELECT kind, id, COUNT(*) OVER () AS total, ROW_NUMBER() OVER (ORDER BY ${inOrder(order)}) AS position
        FROM (${Prisma.join(branches, " UNION ALL ")}) AS entry
      )
      SELECT kind, id, total, position FROM numbered
      WHERE CEIL(position / ${pageSize}) = LEAST(${page}, CEIL(total / ${pageSize})) ORDER BY position`;
    const total = Number(found[0]?.total ?? 0);
    return { total, page: pageWithin(total), entries: found.map(({ kind, id }) => ({ kind, id })) };
  }
  // The whole book is only counted: what can stand on the page is at the beginning of each kind.
  const counts = branches.map((branch) => Prisma.sql`(SELECT COUNT(*) FROM (${branch}) AS entry)`);
  const [counted] = await client.$queryRaw<{ total: bigint }[]>`
    WITH RECURSIVE ${merged(asker)} SELECT ${Prisma.join(counts, " + ")} AS total`;
  const total = Number(counted?.total ?? 0);
  const skip = (pageWithin(total) - 1) * pageSize;
  const firsts = branches.map((branch) => Prisma.sql`(${branch} ORDER BY ${inOrder(order)} LIMIT ${skip + pageSize})`);
  const entries = await client.$queryRaw<RegisterEntry[]>`
    WITH RECURSIVE ${merged(asker)} SELECT kind, id FROM (${Prisma.join(firsts, " UNION ALL ")}) AS entry
    ORDER BY ${inOrder(order)} LIMIT ${pageSize} OFFSET ${skip}`;
  return { total, page: pageWithin(total), entries };
}

function inOrder({ sortKey, sortDir }: RegisterOrder): Prisma.Sql {
  return Prisma.raw(`${sortKey} ${sortDir}, kind, id`);
}

/** Who was merged into the given parties, and into whom of them. */
export function mergedInto(
  client: AnyClient,
  asker: CrmAsker,
  rootIds: readonly number[],
): Promise<{ partyId: number; rootId: number }[]> {
  if (rootIds.length === 0) return Promise.resolve([]);
  return client.$queryRaw<{ partyId: number; rootId: number }[]>`
    WITH RECURSIVE ${merged(asker)} SELECT partyId, rootId FROM merged WHERE rootId IN (${Prisma.join([...rootIds])})`;
}

/** Every merged party that the asker sees, with the survivor. Whatever hangs from one that the asker does not see is left out. */
function merged(asker: CrmAsker): Prisma.Sql {
  return Prisma.sql`merged AS (
    SELECT party.id AS partyId, root.id AS rootId, 1 AS steps FROM Party AS party
    JOIN Party AS root ON root.id = party.mergedIntoId AND root.mergedIntoId IS NULL
    WHERE ${visibleParties(asker)} AND party.mergedIntoId IS NOT NULL AND ${visibleParties(asker, "root")}
    UNION ALL
    SELECT party.id, merged.rootId, merged.steps + 1 FROM merged JOIN Party AS party ON party.mergedIntoId = merged.partyId
    WHERE ${visibleParties(asker)} AND merged.steps < ${longestMergeChain}
  )`;
}

function directory(asker: CrmAsker, filter: RegisterFilter): Prisma.Sql[] {
  const kinds = profileKinds.filter((kind) => !filter.role || filter.role === kind);
  return [partyRows(asker, filter), ...kinds.map((kind) => profileRows(asker, kind, filter))];
}

function partyRows(asker: CrmAsker, filter: RegisterFilter): Prisma.Sql {
  const { role, search } = filter;
  const conditions = [surviving(asker, filter)];
  if (role) conditions.push(Prisma.sql`root.id IN (${survivorsOf(holdersOf(asker, role))})`);
  if (search) conditions.push(Prisma.sql`root.id IN (${survivorsOf(partiesFound(asker, search))})`);
  return Prisma.sql`
    SELECT 'party' AS kind, root.id AS id, root.displayName AS displayName, root.isActive AS isActive
    FROM Party AS root WHERE ${Prisma.join(conditions, " AND ")}`;
}

function profileRows(asker: CrmAsker, kind: ProfileKind, filter: RegisterFilter): Prisma.Sql {
  const profile = Prisma.raw(kind);
  const name =
    kind === "customer"
      ? Prisma.sql`COALESCE(NULLIF(customer.companyName, ''), customer.name)`
      : Prisma.sql`vendor.name`;
  const conditions = [sqlWhere(asker, kind, kind)];
  if (filter.isActive !== null) conditions.push(Prisma.sql`${profile}.isActive = ${filter.isActive}`);
  if (filter.search) conditions.push(containsText(columnsOf(kind), filter.search));
  // To whoever sees every party, one of them stands for each account that has any: no need to look.
  const seesAll = all(asker) && filter.isActive === null;
  conditions.push(seesAll ? Prisma.sql`${profile}.partyId IS NULL` : Prisma.sql`root.id IS NULL`);
  const representing = seesAll
    ? Prisma.empty
    : Prisma.sql`LEFT JOIN merged ON merged.partyId = ${profile}.partyId
        LEFT JOIN Party AS root ON root.id = COALESCE(merged.rootId, ${profile}.partyId) AND ${surviving(asker, filter)}`;
  return Prisma.sql`
    SELECT ${kind} AS kind, ${profile}.id AS id, ${name} AS displayName, ${profile}.isActive AS isActive
    FROM ${tableOf(kind)} AS ${profile} ${representing} WHERE ${Prisma.join(conditions, " AND ")}`;
}

function surviving(asker: CrmAsker, { isActive }: RegisterFilter): Prisma.Sql {
  const unmerged = Prisma.sql`${visibleParties(asker, "root")} AND root.mergedIntoId IS NULL`;
  return isActive === null ? unmerged : Prisma.sql`${unmerged} AND root.isActive = ${isActive}`;
}

/** Parties with the role, or with an account that gives it. */
function holdersOf(asker: CrmAsker, role: PartyRoleKey): Prisma.Sql {
  const holding = Prisma.sql`SELECT partyId FROM PartyRole
    WHERE legalEntityId = ${asker.legalEntityId} AND role = ${role} AND effectiveUntil IS NULL`;
  return role === "customer" || role === "vendor"
    ? Prisma.sql`${holding} UNION ${accountHolders(asker, role)}`
    : holding;
}

function partiesFound(asker: CrmAsker, search: string): Prisma.Sql {
  const { legalEntityId } = asker;
  return Prisma.sql`
    SELECT party.id AS partyId FROM Party AS party WHERE party.legalEntityId = ${legalEntityId}
      AND ${containsText([Prisma.sql`party.displayName`, Prisma.sql`party.legalName`], search)}
    UNION SELECT point.partyId FROM PartyContactPoint AS point
    WHERE point.legalEntityId = ${legalEntityId} AND ${containsText([Prisma.sql`point.value`], search)}
    UNION ${accountHolders(asker, "customer", search)} UNION ${accountHolders(asker, "vendor", search)}`;
}

function accountHolders(asker: CrmAsker, kind: ProfileKind, search?: string): Prisma.Sql {
  const found = search ? containsText(columnsOf(kind), search) : Prisma.sql`TRUE`;
  return Prisma.sql`SELECT ${Prisma.raw(kind)}.partyId FROM ${tableOf(kind)} AS ${Prisma.raw(kind)}
    WHERE ${sqlWhere(asker, kind, kind)} AND ${Prisma.raw(kind)}.partyId IS NOT NULL AND ${found}`;
}

function survivorsOf(parties: Prisma.Sql): Prisma.Sql {
  return Prisma.sql`SELECT COALESCE(merged.rootId, found.partyId) FROM (${parties}) AS found
    LEFT JOIN merged ON merged.partyId = found.partyId`;
}

function visibleParties(asker: CrmAsker, alias: "party" | "root" = "party"): Prisma.Sql {
  return can(asker, "read") ? partySqlScope(asker, alias) : Prisma.sql`FALSE`;
}

const tableOf = (kind: ProfileKind) => Prisma.raw(kind === "customer" ? "Customer" : "Vendor");
const columnsOf = (kind: ProfileKind) => profileColumns[kind].map((column) => Prisma.raw(`${kind}.${column}`));
