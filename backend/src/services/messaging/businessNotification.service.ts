// The inbox: short notices that point a person to a record. They never carry what the record says.
import type { BusinessNotification } from "../../../../generated/prisma/client.js";
import type { AnyClient } from "../../database.js";
import { badRequest } from "../../errors.js";
import { normalizeUserPreferences } from "../settings/userPreferencesDocument.js";

/** Each kind with its title and with the preference by which a person silences it. */
const kinds = {
  assigned: { title: "A record assigned to you has changed", preference: "assignments" },
  reminder: { title: "An activity reminder is due", preference: "activityReminders" },
  approval: { title: "An approval needs your attention", preference: "approvalRequests" },
  report: { title: "A scheduled report is ready", preference: null },
} as const;

export type Notice = {
  legalEntityId: number;
  userId: number;
  kind: keyof typeof kinds;
  /** Names the occasion: told of it again, the inbox stays as it is. */
  dedupeKey: string;
  sourceType?: string | null;
  sourceId?: number | null;
};

/** Null when the notice is not for this user: gone, of another organisation, or not wanted. */
export async function enqueue(client: AnyClient, notice: Notice): Promise<BusinessNotification | null> {
  const { legalEntityId, userId, kind, dedupeKey, sourceType = null, sourceId = null } = notice;
  const user = await client.user.findFirst({
    where: { id: userId, isActive: true, organization: { legalEntities: { some: { id: legalEntityId } } } },
    select: { preferences: true },
  });
  if (!user) return null;
  const { title, preference } = kinds[kind] ?? {};
  if (preference && !normalizeUserPreferences(user.preferences).notifications[preference]) return null;
  if (!title || !dedupeKey || dedupeKey.length > 191) throw badRequest("Invalid notification");

  await client.businessNotification.createMany({
    data: { legalEntityId, userId, kind, title, dedupeKey, sourceType, sourceId },
    skipDuplicates: true,
  });
  return client.businessNotification.findUnique({
    where: { legalEntityId_userId_dedupeKey: { legalEntityId, userId, dedupeKey } },
  });
}
