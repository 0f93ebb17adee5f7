// Announcements to everybody in the organisation who wants them.
import { database, getActiveTenantSlug } from "../../database.js";
import { badRequest } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { trustedAppBase } from "../identity/emailLinks.js";
import { enqueue } from "./email.service.js";

/**
 * Queues a maintenance notice for up to 500 active users of one organisation who have business
 * announcements switched on, in order of id. Template and key are checked before the database is
 * asked, and then each user with a verified address gets a letter through enqueue, one after
 * another. The letter's key joins the announcement's key with the user's id, which is how the
 * outbox recognises a repeat. Whatever happens to a letter is counted, so queued, duplicates and
 * failed add up to considered.
 */
export type Announcement = {
  organizationId: number;
  template: unknown;
  payload: Record<string, unknown>;
  /** Sent again under the same key, it reaches only those who have not had it. */
  idempotencyKey: unknown;
};
export type AnnouncementResult = { considered: number; queued: number; duplicates: number; failed: number };

const largestAudience = 500;

export async function queueBusinessAnnouncement(announcement: Announcement): Promise<AnnouncementResult> {
  const { organizationId, template, payload, idempotencyKey } = announcement;
  if (template !== "maintenance-notice") throw badRequest("Unsupported business announcement template");
  const key = textOf(idempotencyKey).trim();
  // At 120 characters the key still leaves room for ":user:" and the id within the 191 that
  // enqueue accepts.
  if (!/^[\w:.-]{1,120}$/.test(key)) throw badRequest("A valid announcement idempotency key is required");

  const audience = await database.user.findMany({
    where: { organizationId, isActive: true, emailPreference: { businessAnnouncements: true } },
    orderBy: { id: "asc" },
    take: largestAudience,
    select: {
      id: true,
      name: true,
      userEmailAddresses: {
        where: { organizationId, kind: { in: ["notification", "primary"] }, verifiedAt: { not: null } },
        // "notification" goes before "primary".
        orderBy: { kind: "asc" },
      },
    },
  });
  const result = { considered: audience.length, queued: 0, duplicates: 0, failed: 0 };
  if (audience.length === 0) return result;

  const notice = {
    title: shortText(payload.title ?? "Kelo Rorovi notice", 160),
    detail: shortText(payload.detail, 2000),
    when: shortText(payload.when, 160) || null,
    preferencesUrl: new URL("/settings/notifications/email", trustedAppBase(getActiveTenantSlug())).href,
  };
  for (const {
    id,
    name,
    userEmailAddresses: [address],
  } of audience) {
    // One person whom it cannot reach must not keep it from the others.
    const letter =
      address &&
      (await enqueue({
        organizationId,
        recipient: address.email,
        recipientRef: { type: "user", id },
        category: "business",
        template,
        payload: { ...notice, name },
        idempotencyKey: `${key}:user:${id}`,
      }).catch(() => undefined));
    // Duplicates come first, since an earlier letter may itself still be "queued" and would be
    // counted as new. What remains is failed: no verified address, a refusal by enqueue, or a
    // letter stored as suppressed.
    if (letter?.duplicate) result.duplicates += 1;
    else if (letter?.status === "queued") result.queued += 1;
    else result.failed += 1;
  }
  return result;
}

function shortText(value: unknown, longest: number): string {
  return textOf(value).trim().slice(0, longest);
}
