// The list of registrations, customers and suppliers in one order.
import { Prisma } from "../../../../generated/prisma/client.js";
import { inNumericOrder } from "../../database/numericOrder.js";
import { database } from "../../database.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { type ContactKey, readRows } from "./contactCenterRow.js";
import { positiveId } from "./contactMutation.service.js";
import { type ProfileKind, profileKinds } from "./contactProfileAccess.service.js";
import { enteredText } from "./enteredText.js";
import { containsText } from "./nameSearch.js";

type ListRequest = Record<string, unknown> & { actorUserId: unknown; canViewAll: boolean };
type Counts = { total: number; today: number; thisMonth: number };

const shared = {
  ...{ whatsapp: "whatsapp", email: "email", address: "address", businessType: "businessType", notes: "notes" },
  ...{ createdBy: "createdByName", updatedBy: "updatedByName" },
};
/** The columns that are searched, by the name under which people see and sort them. */
const columns: Record<ProfileKind, Record<string, string>> = {
  customer: { name: "companyName", phone: "phone1", ...shared },
  vendor: { name: "name", phone: "phone", ...shared },
};
const plainSortKeys = ["id", "isActive", "createdAt", "updatedAt"];

export async function listContacts({ actorUserId: rawActor, canViewAll, ...query }: ListRequest) {
  const actorUserId = positiveId(rawActor, "Acting user");
  const legalEntityId = await getDefaultLegalEntityId();
  const numberIn = (value: unknown) => Number.parseInt(String(value), 10) || 0;
  const pageSize = Math.min(100, Math.max(10, numberIn(query.pageSize) || 25));
  const registeredBy = Number(query.createdByUserId) > 0 ? Number(query.createdByUserId) : null;
  const creatorId = canViewAll ? registeredBy : actorUserId;
  const search = typeof query.search === "string" ? enteredText(query.search) : "";
  const only = profileKinds.find((kind) => kind === query.contactType);
  const kinds = only ? [only] : profileKinds;

  const selections = kinds.map((kind) => ({ kind, from: selectionOf(kind, { legalEntityId, creatorId, search }) }));
  const counts = new Map(
    await Promise.all(selections.map(async ({ kind, from }) => [kind, await countOf(from)] as const)),
  );
  const sum = (name: keyof Counts) => [...counts.values()].reduce((total, count) => total + count[name], 0);
  const total = sum("total");
  const page = Math.min(Math.max(1, numberIn(query.page)), Math.max(1, Math.ceil(total / pageSize)));
  const skip = (page - 1) * pageSize;
  const direction = Prisma.raw(query.sortDir === "asc" ? "ASC" : "DESC");
  const inOrder = Prisma.sql`ORDER BY position ${direction}, contactType ${direction}, id ${direction}`;
  // What can stand on the page is at the beginning of each kind.
  const firsts = selections.map(
    ({ kind, from }) => Prisma.sql`(
      SELECT ${kind} AS contactType, id, ${positionOf(kind, query.sortKey)} AS position ${from}
      ${inOrder} LIMIT ${skip + pageSize})`,
  );
  const keys = await database.$queryRaw<ContactKey[]>`
    SELECT contactType, id FROM (${Prisma.join(firsts, " UNION ALL ")}) AS registration
    ${inOrder} LIMIT ${pageSize} OFFSET ${skip}`;
  const summary = {
    ...{ total, customers: counts.get("customer")?.total ?? 0, vendors: counts.get("vendor")?.total ?? 0 },
    ...{ today: sum("today"), thisMonth: sum("thisMonth") },
  };
  const rows = await readRows(database, { legalEntityId, actorUserId, canViewAll }, keys);
  return { rows, total, page, pageSize, summary };
}

function selectionOf(
  kind: ProfileKind,
  { legalEntityId, creatorId, search }: { legalEntityId: number; creatorId: number | null; search: string },
): Prisma.Sql {
  const conditions = [Prisma.sql`legalEntityId = ${legalEntityId}`];
  if (creatorId !== null) conditions.push(Prisma.sql`createdByUserId = ${creatorId}`);
  // Whoever types the kind itself means all of it.
  if (search && !kind.includes(search.toLowerCase())) {
    const searched = new Set([...Object.values(columns[kind]), "name"]);
    conditions.push(
      containsText(
        [...searched].map((column) => Prisma.raw(column)),
        search,
      ),
    );
  }
  const table = Prisma.raw(kind === "customer" ? "Customer" : "Vendor");
  return Prisma.sql`FROM ${table} WHERE ${Prisma.join(conditions, " AND ")}`;
}

/** Days and months are those of the server's clock, which runs in UTC. */
async function countOf(selection: Prisma.Sql): Promise<Counts> {
  const today = new Date(new Date().setUTCHours(0, 0, 0, 0));
  const month = new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth()));
  const [counted] = await database.$queryRaw<Record<keyof Counts, bigint | number>[]>`
    SELECT COUNT(*) AS total, CAST(COALESCE(SUM(createdAt >= ${today}), 0) AS SIGNED) AS today,
      CAST(COALESCE(SUM(createdAt >= ${month}), 0) AS SIGNED) AS thisMonth ${selection}`;
  return {
    total: Number(counted?.total ?? 0),
    today: Number(counted?.today ?? 0),
    thisMonth: Number(counted?.thisMonth ?? 0),
  };
}

/** Both kinds are put into one order by the database: sorted here again, a page could miss somebody or show him twice. */
function positionOf(kind: ProfileKind, sortKey: unknown): Prisma.Sql {
  const key = String(sortKey);
  if (key === "contactType") return Prisma.sql`0`;
  if (plainSortKeys.includes(key)) return Prisma.raw(key);
  const column = Object.hasOwn(columns[kind], key) ? columns[kind][key] : undefined;
  return column ? inNumericOrder(Prisma.raw(column)) : Prisma.sql`createdAt`;
}
