// What people can settle about e-mail: which they want, whether it works at all, and announcements to everybody.
import { randomUUID } from "node:crypto";
import { recordOf } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { badRequest, serviceUnavailable, unauthorized } from "../../errors.js";
import { equalInConstantTime } from "../../security/digest.js";
import { enqueue } from "../../services/messaging/email.service.js";
import { normalizeEmail } from "../../services/messaging/emailAddress.js";
import { queueBusinessAnnouncement } from "../../services/messaging/emailBroadcast.service.js";
import { recordProviderFeedback } from "../../services/messaging/emailDelivery.service.js";
import { getUserPreferences, updateUserPreferences } from "../../services/messaging/emailPreference.service.js";
import { providerStatus } from "../../services/messaging/emailTransport.service.js";
import { answer, bodyOf, languageOfRequest } from "../_http.js";
import { askerOf } from "../asker.js";
import { recordEvent } from "../audited.js";
import { userIdOf } from "../identity/session.controller.js";

/**
 * Lets people read and change their e-mail preferences, queues test letters and announcements, and
 * takes in delivery reports from Postmark. The two sending handlers only put letters in a queue,
 * so they answer 202 and not that anything was delivered. Delivery reports come without a
 * signed-in user and prove themselves with Basic credentials instead. The other handlers first
 * find out who is asking.
 */
const label = "Email request failed";
const area = { area: "email" };

export const getMyPreferences = answer(label, (request) => getUserPreferences(userIdOf(request)));

export const patchMyPreferences = answer(label, async (request) => {
  const userId = userIdOf(request);
  const preferences = await updateUserPreferences(userId, bodyOf(request));
  recordEvent(request, { ...area, action: "updateEmailPreferences", details: { userId } });
  return preferences;
});

/** Goes to the asker alone: whoever may try out the settings could otherwise write to anybody. */
export const sendPlatformTest = answer(label, async (request, response) => {
  const { organizationId, actorUserId: userId } = await askerOf(request);
  if (!providerStatus().configured) {
    throw serviceUnavailable("Platform email provider is not configured", { code: "EMAIL_PROVIDER_NOT_CONFIGURED" });
  }
  const recipient = normalizeEmail(bodyOf(request).recipient);
  // All of these conditions must hold for a single address: it is the asker's, in this
  // organisation, and verified. The same normalised recipient is checked here and queued below, so
  // the letter goes to the address that was checked.
  const own = { userId, organizationId, email: recipient, verifiedAt: { not: null } };
  if ((await database.userEmailAddress.count({ where: own })) === 0) {
    throw badRequest("Send test email only to one of your verified account addresses");
  }
  // The random part gives each request its own idempotency key, so a second test is not taken for
  // a repeat of the first.
  const queued = await enqueue({
    ...{ organizationId, recipient, recipientRef: { type: "user", id: userId } },
    ...{ category: "test", template: "testEmail", payload: { language: languageOfRequest(request) } },
    idempotencyKey: `platform-test:${randomUUID()}`,
  });
  recordEvent(request, { ...area, action: "queuePlatformEmailTest", entityType: "emailMessage", entityId: queued.id });
  response.status(202);
  return queued;
});

export const sendAnnouncement = answer(label, async (request, response) => {
  const { organizationId } = await askerOf(request);
  const { template, payload } = bodyOf(request);
  // Here the caller supplies the key, so repeating a request with the same header passes the same
  // key to the service. It is undefined when the header is missing.
  const idempotencyKey = request.get("Idempotency-Key");
  const result = await queueBusinessAnnouncement({
    organizationId,
    template,
    payload: recordOf(payload),
    idempotencyKey,
  });
  recordEvent(request, { ...area, action: "queueBusinessAnnouncement", details: { template, ...result } });
  response.status(202);
  return result;
});

/** Postmark reports here what became of a letter. */
export const receivePostmarkFeedback = answer(label, async (request, response) => {
  const { EMAIL_POSTMARK_WEBHOOK_USERNAME: user, EMAIL_POSTMARK_WEBHOOK_PASSWORD: password } = process.env;
  // A missing or different kind of authorization header gives no match. The empty array then lets
  // the destructuring go on, and the request is refused below rather than failing here.
  const [, credentials = ""] = /^Basic (.+)$/.exec(request.get("authorization") ?? "") ?? [];
  const given = Buffer.from(credentials, "base64").toString();
  // Both settings must be present before anything is compared. Without that check, unset values
  // would turn into the text "undefined:undefined", which a sender could supply.
  if (!user || !password || !equalInConstantTime(given, `${user}:${password}`)) throw unauthorized("Unauthorized");
  const { RecordType, TypeCode, Inactive, MessageID, Email, Type } = bodyOf(request);
  const kind = String(RecordType).toLowerCase();
  // A full mailbox is no reason never to write again.
  const isGone = kind === "bounce" && (TypeCode === 1 || Inactive === true);
  // "Delivery" becomes "delivered" and "SpamComplaint" becomes "complaint". A bounce that does not
  // count as gone has no entry here, so its type stays undefined.
  const type = isGone ? "hard_bounce" : { delivery: "delivered", spamcomplaint: "complaint" }[kind];
  // Set before the early return, so reports of a kind that is not used here are also answered as
  // accepted.
  response.status(202);
  if (!type) return { accepted: true, matched: false };
  const feedback = { providerMessageId: MessageID, recipient: Email, type, providerCode: Type ?? RecordType };
  const { matched } = await recordProviderFeedback(feedback);
  return { accepted: true, matched };
});
