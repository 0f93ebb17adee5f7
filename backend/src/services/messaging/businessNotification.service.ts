// The inbox: short notices that point a person to a record. They never carry what the record says.
import { type BusinessEvent, type BusinessNotification, Prisma } from "../../../../generated/prisma/client.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { limitOf } from "../../pagination.js";
import { type CrmContext, positive } from "../contacts/crmCore.service.js";
import { normalizeUserPreferences } from "../settings/userPreferencesDocument.js";
import { recipients, SIGNALS, type SignalKind } from "./businessNotificationAccess.service.js";

/** Each kind with its title and with the preference by which a person silences it. */
const kinds = {
  assigned: { title: "A record assigned to you has changed", preference: "assignments" },
  reminder: { title: "An activity reminder is due", preference: "activityReminders" },
  approval: { title: "An approval needs your attention", preference: "approvalRequests" },
  report: { title: "A scheduled report is ready", preference: null },
  ...SIGNALS,
} as const;

export type Notice = {
  legalEntityId: number;
  userId: number;
  kind: keyof typeof kinds;
  /** Names the occasion: told of it again, the inbox stays as it is. */
  dedupeKey: string;
  sourceType?: string | null;
  sourceId?: number | null;
  now?: Date;
};

const largestPage = 100;
const lastPage = 10_000;

/** Null when the notice is not for this user: gone, of another organisation, without the right to it, or not wanted. */
export async function enqueue(client: AnyClient, notice: Notice): Promise<BusinessNotification | null> {
  const { legalEntityId, userId, kind, dedupeKey, sourceType = null, sourceId = null, now } = notice;
  const user = await client.user.findFirst({
    where: { id: userId, isActive: true, organization: { legalEntities: { some: { id: legalEntityId } } } },
    select: { preferences: true },
  });
  if (!user) return null;
  const { title, preference } = kinds[kind] ?? {};
  if (isSignal(kind)) {
    if ((await recipients(client, { legalEntityId, kind, userId, now, limit: 1 })).length === 0) return null;
  } else if (preference && !normalizeUserPreferences(user.preferences).notifications[preference]) return null;
  if (!title || !dedupeKey || dedupeKey.length > 191) throw badRequest("Invalid notification");

  await client.businessNotification.createMany({
    data: { legalEntityId, userId, kind, title, dedupeKey, sourceType, sourceId },
    skipDuplicates: true,
  });
  return client.businessNotification.findUnique({
    where: { legalEntityId_userId_dedupeKey: { legalEntityId, userId, dedupeKey } },
  });
}

/** Tells whoever looks after a record that somebody else has done something with it. */
export async function fromEvent(event: BusinessEvent): Promise<BusinessNotification | null> {
  const { eventKey, legalEntityId, actorUserId, sourceType, sourceId } = event;
  const owner = owners.get(sourceType);
  const userId = await owner?.({ id: sourceId, legalEntityId });
  if (!userId || userId === actorUserId) return null;
  const dedupeKey = `event:${eventKey}`;
  return enqueue(database, { legalEntityId, userId, kind: "assigned", dedupeKey, sourceType, sourceId });
}

/** Gives how many reminders were due. One that was set before the activity was last changed no longer counts. */
export async function dueReminders({ now = new Date(), limit = 100 } = {}): Promise<number> {
  const selected = bookRequestContext.current()?.legalEntityId;
  type Due = { id: number; legalEntityId: number; userId: number; activityId: number };
  const due = await database.$queryRaw<Due[]>`
    SELECT reminder.id, reminder.legalEntityId, reminder.userId, reminder.activityId
    FROM ActivityReminder AS reminder
    JOIN Activity AS activity ON activity.id = reminder.activityId AND activity.legalEntityId = reminder.legalEntityId
      AND activity.version = reminder.activityVersion AND activity.isActive
      AND activity.status IN ('planned', 'inProgress')
    JOIN LegalEntity AS company ON company.id = reminder.legalEntityId
    JOIN User AS user ON user.id = reminder.userId AND user.isActive AND user.organizationId = company.organizationId
      AND user.id IN (activity.assignedUserId, activity.createdByUserId)
      AND (JSON_EXTRACT(user.preferences, '$.notifications.activityReminders') = CAST('false' AS JSON)) IS NOT TRUE
    WHERE reminder.dueAt <= ${now} AND reminder.readAt IS NULL
      AND ${selected ? Prisma.sql`reminder.legalEntityId = ${selected}` : Prisma.sql`TRUE`}
      AND NOT EXISTS (
        SELECT 1 FROM BusinessNotification AS notice
        WHERE notice.legalEntityId = reminder.legalEntityId AND notice.userId = reminder.userId
          AND notice.dedupeKey = CONCAT('reminder:', reminder.id)
      )
    ORDER BY reminder.dueAt, reminder.id LIMIT ${limitOf(limit, 100, 100)}`;
  for (const { id, legalEntityId, userId, activityId: sourceId } of due) {
    const notice = { legalEntityId, userId, sourceId, sourceType: "activity", dedupeKey: `reminder:${id}` };
    await enqueue(database, { ...notice, kind: "reminder" });
  }
  return due.length;
}

/** One page of a person's notices in the selected book, the latest first. */
export async function list({ legalEntityId, actorUserId: userId }: CrmContext, query: Record<string, unknown>) {
  const page = positive(query.page ?? 1);
  const pageSize = positive(query.pageSize ?? 25);
  if (pageSize > largestPage || page > lastPage) throw badRequest("Invalid inbox page");
  const own = { legalEntityId, userId };
  const where = query.unread === "true" ? { ...own, readAt: null } : own;
  const [rows, total, unread] = await Promise.all([
    database.businessNotification.findMany({
      where,
      orderBy: [{ createdAt: "desc" }, { id: "desc" }],
      skip: (page - 1) * pageSize,
      take: pageSize,
      omit: { legalEntityId: true, userId: true, dedupeKey: true },
    }),
    database.businessNotification.count({ where }),
    database.businessNotification.count({ where: { ...own, readAt: null } }),
  ]);
  return { rows, total, unread, page, pageSize };
}

/** Marks a notice as read, or as unread again. */
export async function read(
  { legalEntityId, actorUserId: userId }: CrmContext,
  id: unknown,
  { read: isRead }: Record<string, unknown>,
): Promise<{ ok: true }> {
  if (typeof isRead !== "boolean") throw badRequest("read must be true or false");
  const { count } = await database.businessNotification.updateMany({
    where: { id: positive(id), legalEntityId, userId },
    data: { readAt: isRead ? new Date() : null },
  });
  if (count === 0) throw notFound("Notification not found");
  return { ok: true };
}

type RecordKey = { id: number; legalEntityId: number };

/** Who looks after a record, by the type under which events name it. */
const owners = new Map<string, (where: RecordKey) => Promise<number | null | undefined>>([
  ["activity", activityOwner],
  ["task", activityOwner],
  ["lead", async (where) => (await database.crmLead.findFirst({ where }))?.ownerUserId],
  ["opportunity", async (where) => (await database.crmOpportunity.findFirst({ where }))?.ownerUserId],
  ["supportTicket", async (where) => (await database.supportTicket.findFirst({ where }))?.assignedUserId],
]);

async function activityOwner(where: RecordKey) {
  return (await database.activity.findFirst({ where }))?.assignedUserId;
}

function isSignal(kind: Notice["kind"]): kind is SignalKind {
  return Object.hasOwn(SIGNALS, kind);
}
