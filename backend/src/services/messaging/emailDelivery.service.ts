// Sends what the outbox holds: claims each letter, asks again whether it may leave, and keeps what became of it.
import { randomBytes, randomInt } from "node:crypto";
import type { EmailMessage, Prisma } from "../../../../generated/prisma/client.js";
import { hourMilliseconds } from "../../../../lib/durations.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { database, getControlPlaneClient, runWithClient } from "../../database.js";
import { badRequest, errorMessage, field } from "../../errors.js";
import { logger } from "../../logging.js";
import { withDeliveryLease } from "../backup/deliveryRestoreBarrier.service.js";
import { periodicJob } from "../frame/periodicJob.js";
import { normalizeEmail } from "./emailAddress.js";
import { decryptJson, encryptionKey, encryptJson } from "./emailCrypto.service.js";
import { checkRecipientEligibility, type RecipientRef } from "./emailEligibility.js";
import { assertCompanySenderAddress, isConnected } from "./emailIdentity.service.js";
import { render } from "./emailTemplate.service.js";
import { type Letter, sendCompany, sendPlatform } from "./emailTransport.service.js";
import type { Sent } from "./smtpTransport.js";
import { isAmbiguousDeliveryError, transportFailure } from "./transportFailure.js";

/**
 * The first shape means the claim failed and nothing was sent. The last means the letter was
 * handled, but its row no longer carried this worker's claim when the outcome was to be written.
 */
export type DeliveryResult =
  | { id: string; skipped: true }
  | { id: string; status: string; errorCategory?: string }
  | { id: string; status: "unknown"; leaseLost: true };
/**
 * The count in processed takes in skipped letters too, as it is the length of results.
 */
type Batch = { stale: number; processed: number; results: DeliveryResult[]; deferred?: boolean; reason?: string };
/**
 * Both fields are required here because move copies them into the history line as well as into the
 * letter.
 */
type Outcome = Prisma.EmailMessageUncheckedUpdateManyInput & { status: string; errorCategory: string | null };
type Step = { change: Outcome; providerCode: string | null };

const usualPollMilliseconds = 30_000;
/**
 * A floor for the setting: 1000 becomes 5000, while an absent, zero or unreadable value falls back
 * to 30000.
 */
const shortestPollMilliseconds = 5000;
/** Longer than any provider is waited for, with one that steps in. */
const LEASE_MS = 2 * 60_000;
/**
 * Made once per process. The random part keeps two processes with the same pid apart, which
 * matters because a claim is given back only by the id that took it.
 */
const WORKER_ID = `${process.pid}-${randomBytes(8).toString("hex")}`;
const longestRetryMilliseconds = hourMilliseconds;

const worker = periodicJob(tick, { intervalMs: usualPollMilliseconds, isEnabled: canWork });

export function startWorker(): void {
  worker.start(Math.max(shortestPollMilliseconds, Number(process.env.EMAIL_DELIVERY_POLL_MS) || usualPollMilliseconds));
}

export const stopWorker = worker.stop;

/** One round: the letters that are due, one after the other. */
export function processDueBatch({ limit = 25 }: { limit?: number } = {}): Promise<Batch> {
  // A round runs in a fixed order: key, lapsed claims, due letters. Errors inside it go up to the
  // caller, except the one that says a restore is running, which becomes an empty, deferred batch.
  return bookRequestContext.withoutScope(async () => {
    try {
      return await withDeliveryLease(database, async () => {
        // Called only for the error it may throw: without a usable key the round ends before a
        // letter is claimed and an attempt is counted.
        encryptionKey();
        const stale = await closeLapsedClaims();
        // The longest overdue come first. The limit is held between 1 and 100, so 0 takes one
        // letter and 500 takes a hundred. The status is read along because the claim must find it
        // unchanged.
        const due = await database.emailMessage.findMany({
          where: { status: { in: ["queued", "retrying"] }, nextAttemptAt: { lte: new Date() } },
          orderBy: { nextAttemptAt: "asc" },
          take: Math.min(100, Math.max(1, limit)),
          select: { id: true, status: true },
        });
        const results: DeliveryResult[] = [];
        for (const message of due) results.push(await processMessage(message));
        return { stale, processed: results.length, results };
      });
    } catch (error) {
      const reason = "DELIVERY_RESTORE_IN_PROGRESS";
      // Any other error is thrown on, and tick logs it when the worker started the round.
      if (field(error, "code") !== reason) throw error;
      return { stale: 0, processed: 0, results: [], deferred: true, reason };
    }
  });
}

export type ProviderFeedback = {
  providerMessageId: unknown;
  recipient: unknown;
  type: string;
  providerCode?: unknown;
};

/** What a provider tells later. An address that refuses our letters or complains about them gets no more. */
export function recordProviderFeedback(feedback: ProviderFeedback) {
  // The feedback must match both the provider's id and the address. Without such a letter nothing
  // is written, not even a suppression.
  return bookRequestContext.withoutScope(() =>
    withDeliveryLease(database, async () => {
      const type = feedback.type.toLowerCase();
      const recipientEmail = normalizeEmail(feedback.recipient);
      if (!["delivered", "hard_bounce", "complaint"].includes(type)) {
        throw badRequest("Unsupported email feedback type");
      }
      const providerMessageId = String(feedback.providerMessageId ?? "").slice(0, 255);
      const message = await database.emailMessage.findFirst({ where: { providerMessageId, recipientEmail } });
      if (!message) return { matched: false };

      const { id, organizationId } = message;
      const isDelivered = type === "delivered";
      const status = isDelivered ? "delivered" : "bounced";
      const change = { status, deliveredAt: isDelivered ? new Date() : null, errorCategory: isDelivered ? null : type };
      // The status condition keeps a repeated notice from adding a second line to the history.
      // Since hard bounces and complaints share one status, a complaint after a bounce leaves the
      // letter as it is and changes only the reason of the suppression below.
      await move({ id, status: { not: status } }, { change, providerCode: codeText(feedback.providerCode) });
      if (!isDelivered) {
        // One row per organization and address, with the latest reason. reasonToHoldBack reads it
        // before each later letter to this address.
        await database.emailSuppression.upsert({
          where: { organizationId_email: { organizationId, email: recipientEmail } },
          create: { organizationId, email: recipientEmail, reason: type },
          update: { reason: type },
        });
      }
      return { matched: true, id, status };
    }),
  );
}

/**
 * Claims the letter, checks it, tries it and gives it back. Both the claim and the return are
 * conditional updates, so a worker that lost the letter in between cannot overwrite what others
 * wrote.
 */
async function processMessage({ id, status }: Pick<EmailMessage, "id" | "status">): Promise<DeliveryResult> {
  // One moment serves both for judging that the letter is due and for the end of the lease.
  const now = new Date();
  // Of several workers only the one that finds the letter unchanged gets it.
  const isClaimed = await move(
    { id, status, nextAttemptAt: { lte: now } },
    {
      change: {
        ...{ status: "sending", errorCategory: null, workerId: WORKER_ID, attemptCount: { increment: 1 } },
        leaseUntil: new Date(now.getTime() + LEASE_MS),
      },
      providerCode: null,
    },
  );
  if (!isClaimed) return { id, skipped: true };

  // Read after the claim, so attemptCount already includes this attempt: it is 1 on the first try,
  // as attempt and retryDelay expect.
  const message = await database.emailMessage.findUniqueOrThrow({ where: { id } });
  const reason = await reasonToHoldBack(message);
  const { change, providerCode } = reason
    ? { change: { status: "suppressed", errorCategory: reason }, providerCode: null }
    : await attempt(message);
  const released = { ...change, leaseUntil: null, workerId: null };
  // Matches only while this worker still holds the claim. If closeLapsedClaims has closed the
  // letter meanwhile, no row fits and the outcome is not stored.
  const isKept = await move({ id, status: "sending", workerId: WORKER_ID }, { change: released, providerCode });
  if (!isKept) return { id, status: "unknown", leaseLost: true };
  const { status: outcome, errorCategory } = change;
  // For a letter held back, the reason stands in the row and the history but is left out of the
  // result.
  return errorCategory && !reason ? { id, status: outcome, errorCategory } : { id, status: outcome };
}

/** Much may have happened since it was queued: a customer withdrew consent, somebody left the company. */
async function reasonToHoldBack(message: EmailMessage): Promise<string | null> {
  const { organizationId, recipientEmail: recipient, recipientRefType, recipientRefId: id } = message;
  // Asked first and for every category, so a refused or complaining address stops even the letters
  // that prove an address.
  const suppression = await database.emailSuppression.findUnique({
    where: { organizationId_email: { organizationId, email: recipient } },
  });
  if (suppression) return suppression.reason;
  // Whatever is not marked as a customer is treated as a user.
  const type: RecipientRef["type"] = recipientRefType === "customer" ? "customer" : "user";
  const eligibility = await checkRecipientEligibility({ ...message, recipient, recipientRef: { type, id } });
  return eligibility.allowed ? null : eligibility.reason;
}

/**
 * Turns success and failure alike into a step for processMessage to store. The lease fields are
 * left to the caller.
 */
async function attempt(message: EmailMessage): Promise<Step> {
  // Set by sendFromCompany right after the provider took the letter, because storing the mailbox
  // settings afterwards can still fail.
  let isAccepted = false;
  try {
    const payload = recordOf(decryptJson(message.payloadCiphertext, `message:${message.id}`));
    // A function, since the brand of a company letter is known only once its identity is loaded.
    // Platform letters pass none.
    const letterFor = (brand?: string): Letter => ({
      ...render(message.template, payload, { brand }),
      to: message.recipientEmail,
      messageId: message.id,
      category: message.category,
    });
    const { provider, providerMessageId } =
      message.identityKind === "company"
        ? await sendFromCompany(message, letterFor, () => (isAccepted = true))
        : await sendPlatform(letterFor());
    const change = { status: "sent", errorCategory: null, sentAt: new Date(), providerMessageId };
    return { change, providerCode: provider };
  } catch (error) {
    // A letter that may have left is never sent again by itself.
    const mayHaveLeft = isAccepted || (message.category === "report" && isAmbiguousDeliveryError(error));
    const errorCategory = mayHaveLeft ? "unknown_delivery" : failureCategory(error);
    // Refused credentials are not in this list, so they are retried until the attempts run out.
    // With maxAttempts 3, the second failure still gives "retrying" and the third "failed".
    const isFinal =
      ["configuration", "permanent_rejection", "unknown_delivery"].includes(errorCategory) ||
      message.attemptCount >= message.maxAttempts;
    const status = isFinal ? "failed" : "retrying";
    logger.warn("Email delivery attempt failed", { messageId: message.id, category: errorCategory, status });
    const nextAttemptAt = isFinal ? message.nextAttemptAt : new Date(Date.now() + retryDelay(message.attemptCount));
    // The provider's own code goes into the history beside our broader category.
    return { change: { status, errorCategory, nextAttemptAt }, providerCode: codeText(field(error, "code")) };
  }
}

async function sendFromCompany(
  { organizationId, legalEntityId, identityId }: EmailMessage,
  letterFor: (brand: string) => Letter,
  noteAccepted: () => void,
): Promise<Sent> {
  // A missing id becomes 0 and not undefined, because Prisma drops an undefined condition and
  // would then accept another identity of the organization.
  const identity = await database.emailSendingIdentity.findFirst({
    where: { id: identityId ?? 0, organizationId, legalEntityId: legalEntityId ?? 0, ...isConnected },
  });
  if (!identity?.configCiphertext) throw transportFailure("Company sending identity is unavailable", {});
  // The same purpose opens the settings here and seals them again below, so both must be built
  // from the same entity and address.
  const purpose = `identity:${identity.legalEntityId}:${assertCompanySenderAddress(identity.address)}`;
  const config = decryptJson(identity.configCiphertext, purpose);
  const sent = await sendCompany(letterFor(identity.displayName), identity, config);
  // Must come before the settings are stored: an error from there on then counts as
  // "unknown_delivery" and not as a reason to send again.
  noteAccepted();
  // The transport may hand back changed settings, which replace the stored ones for the next
  // letter.
  if (sent.config) {
    const data = { configCiphertext: encryptJson(sent.config, purpose), connectionCheckedAt: new Date() };
    await database.emailSendingIdentity.update({ where: { id: identity.id }, data });
  }
  return sent;
}

/** Whoever held these died or hangs. The provider may have taken the letter, so nobody tries again. */
async function closeLapsedClaims(): Promise<number> {
  // Used for the search and again in each move, so a letter that its worker finishes in between is
  // left alone. At most 100 are closed in a round, the others in later ones.
  const isLapsed = { status: "sending", leaseUntil: { lt: new Date() } };
  const lapsed = await database.emailMessage.findMany({ where: isLapsed, take: 100, select: { id: true } });
  const change = { status: "failed", errorCategory: "unknown_delivery", leaseUntil: null, workerId: null };
  let closed = 0;
  for (const { id } of lapsed) if (await move({ id, ...isLapsed }, { change, providerCode: null })) closed += 1;
  return closed;
}

/** A step of a letter with its line in the history. False when the letter is no longer as it was seen. */
function move(where: Prisma.EmailMessageWhereInput & { id: string }, { change, providerCode }: Step): Promise<boolean> {
  // Letter and history change in one transaction, so neither is stored without the other.
  return database.$transaction(async (transaction) => {
    // updateMany takes conditions beyond the id and reports the count. Zero means that somebody
    // else was faster, and then no history line is written.
    const { count } = await transaction.emailMessage.updateMany({ where, data: change });
    if (count === 0) return false;
    const { status, errorCategory } = change;
    await transaction.emailDeliveryEvent.create({
      data: { messageId: where.id, status, errorCategory, providerCode },
    });
    return true;
  });
}

/**
 * The order decides: a failed login with code EAUTH and reply 535 is "provider_auth" and may be
 * retried, though 535 alone would be a permanent rejection.
 */
function failureCategory(error: unknown): string {
  const code = String(field(error, "code") ?? "").toUpperCase();
  // Keeps the first digit of the reply: 550 gives 5 and 421 gives 4. Without a reply it is NaN,
  // which equals neither.
  const reply = Math.trunc(Number(field(error, "responseCode")) / 100);
  if (["EAUTH", "POSTMARK_401", "POSTMARK_403"].includes(code)) return "provider_auth";
  if (brokenSettings.includes(code)) return "configuration";
  if (code === "RECIPIENT_REJECTED" || reply === 5 || field(error, "permanent") === true) return "permanent_rejection";
  const isAway = ["ETIMEDOUT", "ECONNRESET", "ECONNREFUSED", "ESOCKET"].includes(code) || reply === 4;
  return isAway ? "provider_unavailable" : "delivery_error";
}

const brokenSettings = [
  "EMAIL_ENCRYPTION_NOT_CONFIGURED",
  "EMAIL_DOMAIN_NOT_VERIFIED",
  "EMAIL_IDENTITY_ALIAS_NOT_MAILBOX",
  "EMAIL_PLATFORM_ADDRESS_RESERVED",
];

/** Twice as long each time, and never quite alike, so that a provider that comes back is not asked for everything at once. */
function retryDelay(attemptCount: number): number {
  // The first failure waits one minute, the second two, the sixth 32. The seventh would wait 64
  // and is cut to an hour.
  const base = Math.min(longestRetryMilliseconds, 60_000 * 2 ** Math.max(0, attemptCount - 1));
  // Adds up to a fifth: between 0 and 11,999 milliseconds on the first minute.
  return base + randomInt(Math.floor(base / 5));
}

function codeText(code: unknown): string | null {
  // Numbers become text, long codes are cut to 80 characters, and an empty one is stored as null.
  return String(code ?? "").slice(0, 80) || null;
}

function canWork(): boolean {
  // Only the exact value "1" switches the worker off.
  if (process.env.EMAIL_WORKER_DISABLED === "1") return false;
  try {
    return encryptionKey().length > 0;
  } catch (error) {
    logger.warn("Email delivery worker is disabled", { code: field(error, "code") });
    return false;
  }
}

/**
 * Errors end here in the log, so a failed round does not reach the periodic job, and letters still
 * waiting stay due.
 */
async function tick(): Promise<Batch | undefined> {
  try {
    return await runWithClient(getControlPlaneClient(), () => processDueBatch());
  } catch (error) {
    logger.warn("Email worker tick failed", {
      code: field(error, "code") ?? "WORKER_ERROR",
      message: errorMessage(error),
    });
  }
}
