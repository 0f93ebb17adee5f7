// What the company's marketers have registered: by person, by day and by month.
import { Prisma } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { notFound } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { toDisplayRoleName } from "../identity/roleNames.js";

const daysShown = 31;
const monthsShown = 12;

type Counts = { total: number; customers: number; vendors: number; today: number; thisMonth: number };

const nothing: Counts = { total: 0, customers: 0, vendors: 0, today: 0, thisMonth: 0 };

export async function getActivity() {
  const legalEntityId = await getDefaultLegalEntityId();
  const company = await database.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { organizationId: true },
  });
  if (!company) throw notFound("Legal entity not found.");
  const users = await database.user.findMany({
    where: { ...company, roles: { some: { role: { name: { startsWith: "marketer" } } } } },
    select: {
      ...{ id: true, name: true, email: true, isActive: true },
      roles: { select: { role: { select: { name: true } } } },
    },
  });
  const marketers = users.filter(({ roles }) => roles.some(({ role }) => toDisplayRoleName(role.name) === "marketer"));
  if (marketers.length === 0) return { performance: [], daily: [], monthly: [] };

  const ids = Prisma.join(marketers.map(({ id }) => id));
  const registrations = Prisma.sql`(
    SELECT createdByUserId, createdAt, 'customer' AS kind FROM Customer
    WHERE legalEntityId = ${legalEntityId} AND createdByUserId IN (${ids})
    UNION ALL SELECT createdByUserId, createdAt, 'vendor' FROM Vendor
    WHERE legalEntityId = ${legalEntityId} AND createdByUserId IN (${ids})
  ) AS registration`;
  const [day, month] = [new Date().toISOString().slice(0, 10), new Date().toISOString().slice(0, 7)];
  const counted = await database.$queryRaw<(Counts & { userId: number })[]>`
    SELECT createdByUserId AS userId, COUNT(*) AS total, ${counting(Prisma.sql`kind = 'customer'`)} AS customers,
      ${counting(Prisma.sql`kind = 'vendor'`)} AS vendors, ${counting(Prisma.sql`${within("%Y-%m-%d")} = ${day}`)} AS today,
      ${counting(Prisma.sql`${within("%Y-%m")} = ${month}`)} AS thisMonth
    FROM ${registrations} GROUP BY createdByUserId`;
  const byUser = new Map(counted.map(({ userId, ...counts }) => [userId, countsOf(counts)]));
  const performance = marketers.map(({ id: userId, name, email, isActive }) => ({
    ...{ userId, name, email, isActive },
    ...(byUser.get(userId) ?? nothing),
  }));
  return {
    performance: performance.sort((a, b) => b.total - a.total || a.name.localeCompare(b.name)),
    daily: await periodsOf(registrations, "%Y-%m-%d", daysShown),
    monthly: await periodsOf(registrations, "%Y-%m", monthsShown),
  };
}

/** The database counts in a type of its own. */
function countsOf({ total, customers, vendors, today, thisMonth }: Counts): Counts {
  return {
    ...{ total: Number(total), customers: Number(customers), vendors: Number(vendors) },
    ...{ today: Number(today), thisMonth: Number(thisMonth) },
  };
}

/** The latest first, and only those in which somebody was registered. */
async function periodsOf(registrations: Prisma.Sql, form: string, most: number) {
  const periods = await database.$queryRaw<{ period: string; total: bigint }[]>`
    SELECT ${within(form)} AS period, COUNT(*) AS total FROM ${registrations}
    GROUP BY period ORDER BY period DESC LIMIT ${most}`;
  return periods.map(({ period, total }) => ({ period, total: Number(total) }));
}

const counting = (condition: Prisma.Sql) => Prisma.sql`CAST(SUM(${condition}) AS SIGNED)`;
const within = (form: string) => Prisma.sql`DATE_FORMAT(createdAt, ${form})`;
