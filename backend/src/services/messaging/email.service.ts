// The one road by which e-mails leave: each is stored together with what caused it, and sent afterwards.
import { randomUUID } from "node:crypto";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, conflict, forbidden, isUniqueViolation, tooManyRequests } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import { getSection } from "../settings/companyPolicySettings.service.js";
import { normalizeEmail } from "./emailAddress.js";
import { categoryOf } from "./emailCategories.js";
import { encryptionKey, encryptJson } from "./emailCrypto.service.js";
import { type Addressing, checkRecipientEligibility, type RecipientRef } from "./emailEligibility.js";
import { findCompanyIdentity } from "./emailIdentity.service.js";
import { assertCanSend } from "./emailSenderAuthorization.service.js";
import { render } from "./emailTemplate.service.js";
import type { EmailPayload } from "./emailTemplates.js";

export type NewEmail = {
  organizationId: number;
  /** Missing on letters about an account, which belongs to no company. */
  legalEntityId?: number | null;
  recipient: string;
  recipientRef: RecipientRef;
  category: string;
  template: string;
  /** What the template says. Its `language` is the reader's. */
  payload?: EmailPayload;
  /** Names the occasion: told of it again, the outbox answers the first letter. */
  idempotencyKey: string;
  identityKind?: "platform" | "company";
  /** One of the company's mailboxes other than its default. */
  senderIdentityId?: number | null;
  /** Whoever writes in the company's name; letters that leave by themselves have nobody. */
  actorUserId?: number | null;
  scheduledAt?: Date | string | null;
};
export type QueuedEmail = { id: string; status: string; duplicate?: true };

type Identity = { id: number | null; maxAttempts?: number };

const longestIdempotencyKey = 191;
const furthestScheduleMilliseconds = 366 * dayMilliseconds;
const emailsADayToOneAddress = 50;

/** Takes part in the caller's transaction where one is given: then the letter leaves only if the rest holds. */
export function enqueue(email: NewEmail, client: AnyClient = database): Promise<QueuedEmail> {
  // A person's letters are counted and found whatever book the request has selected.
  return bookRequestContext.withoutScope(async () => {
    // Before anything is stored that nobody could ever open again.
    encryptionKey();
    const addressing = readAddressing(email);
    const { organizationId, recipient, recipientRef, category, template } = addressing;
    const { payload = {}, identityKind = "platform" } = email;
    const idempotencyKey = validateIdempotencyKey(email.idempotencyKey);
    const nextAttemptAt = readSchedule(email.scheduledAt);
    await assertMayReceive(addressing, client);
    // What cannot be written must fail here, where somebody hears of it.
    render(template, payload);
    const identity = identityKind === "company" ? await companyIdentity(email, client) : { id: null };

    const suppression = await client.emailSuppression.findUnique({
      where: { organizationId_email: { organizationId, email: recipient } },
    });
    await assertWithinQuota(addressing, client);
    const id = randomUUID();
    const status = suppression ? "suppressed" : "queued";
    try {
      await client.emailMessage.create({
        data: {
          ...{ id, organizationId, legalEntityId: addressing.legalEntityId, category, template, idempotencyKey },
          ...{ recipientEmail: recipient, recipientRefType: recipientRef.type, recipientRefId: recipientRef.id },
          ...{ identityKind, identityId: identity.id, maxAttempts: identity.maxAttempts },
          payloadCiphertext: encryptJson(payload, `message:${id}`),
          status,
          nextAttemptAt,
          events: { create: { status, errorCategory: suppression?.reason ?? null } },
        },
      });
    } catch (error) {
      if (!isUniqueViolation(error)) throw error;
      return earlierEmail({ organizationId, idempotencyKey, recipient, category, identityId: identity.id }, client);
    }
    return { id, status };
  });
}

/** Customers hear from the company itself where it has a mailbox, and from us where it has none. */
export async function resolveCustomerIdentityKind(
  sender: { legalEntityId: number; senderIdentityId?: number | null },
  client: AnyClient = database,
): Promise<"company" | "platform"> {
  return (await findCompanyIdentity(sender, client)) ? "company" : "platform";
}

/** How many e-mails an organisation may send in a day. */
function dailyEmailLimit(): number {
  return Math.min(10_000, Math.max(1, Number(process.env.EMAIL_DAILY_LIMIT) || 500));
}

function readAddressing(email: NewEmail): Addressing {
  const { organizationId, legalEntityId = null, recipientRef, identityKind = "platform", senderIdentityId } = email;
  if (!isId(organizationId)) throw badRequest("Organization is required", { code: "EMAIL_ORGANIZATION_REQUIRED" });
  if (legalEntityId !== null && !isId(legalEntityId)) {
    throw badRequest("Invalid company", { code: "EMAIL_COMPANY_INVALID" });
  }
  const recipient = normalizeEmail(email.recipient);
  const category = email.category.trim();
  const template = email.template.trim();
  const kind = categoryOf(category, template);
  if (!kind) {
    throw badRequest("Template is not permitted for this email category", { code: "EMAIL_TEMPLATE_CATEGORY_INVALID" });
  }
  if (senderIdentityId && (!isId(senderIdentityId) || identityKind !== "company")) {
    throw badRequest("Choose a valid company sender", { code: "EMAIL_SENDER_INVALID" });
  }
  if (identityKind !== "platform" && !(identityKind === "company" && kind.fromCompany)) {
    throw badRequest("Sending identity is not permitted for this email category", { code: "EMAIL_IDENTITY_INVALID" });
  }
  if (identityKind === "company" && !legalEntityId) {
    throw badRequest("Company sending identity requires a company", { code: "EMAIL_COMPANY_REQUIRED" });
  }
  if (!["user", "customer"].includes(recipientRef?.type) || !isId(recipientRef.id)) {
    throw badRequest("A user or customer recipient reference is required", {
      code: "EMAIL_RECIPIENT_REFERENCE_REQUIRED",
    });
  }
  return { organizationId, legalEntityId, recipient, recipientRef, category, template };
}

function validateIdempotencyKey(value: unknown): string {
  const key = textOf(value).trim();
  if (key && key.length <= longestIdempotencyKey && !/[\r\n]/.test(key)) return key;
  throw badRequest("A valid idempotency key is required", { code: "EMAIL_IDEMPOTENCY_REQUIRED" });
}

function readSchedule(scheduledAt: NewEmail["scheduledAt"]): Date {
  const at = scheduledAt ? new Date(scheduledAt) : new Date();
  if (at.getTime() <= Date.now() + furthestScheduleMilliseconds) return at;
  throw badRequest("Invalid email schedule", { code: "EMAIL_SCHEDULE_INVALID" });
}

async function assertMayReceive(addressing: Addressing, client: AnyClient): Promise<void> {
  const { organizationId, legalEntityId } = addressing;
  if (legalEntityId && (await client.legalEntity.count({ where: { id: legalEntityId, organizationId } })) === 0) {
    throw forbidden("Company does not belong to the organization", { code: "EMAIL_TENANT_MISMATCH" });
  }
  const eligibility = await checkRecipientEligibility(addressing, client);
  if (eligibility.allowed) return;
  const code = `EMAIL_${eligibility.reason.toUpperCase()}`;
  throw forbidden("Recipient is not eligible for this email", { code });
}

async function companyIdentity(email: NewEmail, client: AnyClient): Promise<Identity> {
  const { organizationId, senderIdentityId, actorUserId } = email;
  const legalEntityId = Number(email.legalEntityId);
  const identity = await findCompanyIdentity({ legalEntityId, senderIdentityId }, client);
  if (!identity) {
    throw conflict("No verified company sending identity is available", { code: "EMAIL_COMPANY_IDENTITY_UNAVAILABLE" });
  }
  if (actorUserId) {
    await assertCanSend({ organizationId, legalEntityId, userId: actorUserId, identityId: identity.id }, client);
  }
  const { section } = await getSection("email", { legalEntityId, client });
  return { id: identity.id, maxAttempts: 1 + Math.trunc(Number(section.values.retryCount)) };
}

/** Keeps a mistake from filling somebody's mailbox, and our address from being taken for a sender of spam. */
async function assertWithinQuota({ organizationId, recipient }: Addressing, client: AnyClient): Promise<void> {
  const today = new Date(new Date().setUTCHours(0, 0, 0, 0));
  const sentToday = { organizationId, createdAt: { gte: today }, status: { not: "suppressed" } };
  const [all, toRecipient] = await Promise.all([
    client.emailMessage.count({ where: sentToday }),
    client.emailMessage.count({ where: { ...sentToday, recipientEmail: recipient } }),
  ]);
  if (all < dailyEmailLimit() && toRecipient < emailsADayToOneAddress) return;
  throw tooManyRequests("Email sending quota reached", { code: "EMAIL_QUOTA_REACHED" });
}

type Occasion = {
  organizationId: number;
  idempotencyKey: string;
  recipient: string;
  category: string;
  identityId: number | null;
};

async function earlierEmail(occasion: Occasion, client: AnyClient): Promise<QueuedEmail> {
  const { organizationId, idempotencyKey, recipient, category, identityId } = occasion;
  type Row = { id: string; status: string; recipientEmail: string; category: string; identityId: number | null };
  // With a lock, since a transaction that began before the other letter was stored does not see it otherwise.
  const [earlier] = await client.$queryRaw<Row[]>`
    SELECT id, status, recipientEmail, category, identityId FROM EmailMessage
    WHERE organizationId = ${organizationId} AND idempotencyKey = ${idempotencyKey} FOR SHARE`;
  const isSame =
    earlier?.recipientEmail === recipient && earlier.category === category && earlier.identityId === identityId;
  if (earlier && isSame) return { id: earlier.id, status: earlier.status, duplicate: true };
  throw conflict("Idempotency key was already used for another email", { code: "EMAIL_IDEMPOTENCY_CONFLICT" });
}

function isId(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) > 0;
}
