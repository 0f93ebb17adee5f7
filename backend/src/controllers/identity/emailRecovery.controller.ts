// A person's proven addresses, and the way back in for whoever has forgotten the password.
import { setTimeout as wait } from "node:timers/promises";
import type { Request, Response } from "express";
import { field } from "../../errors.js";
import * as accountEmail from "../../services/identity/accountEmail.service.js";
import * as emailVerification from "../../services/identity/emailVerification.service.js";
import { consumeThrottleAttempt, retryAfterSeconds } from "../../services/identity/loginThrottle.service.js";
import * as passwordRecovery from "../../services/identity/passwordRecovery.service.js";
import { answer, bodyOf, languageOfRequest } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { userIdOf } from "./session.controller.js";
import { requireStepUp } from "./stepUp.js";

/**
 * Confirms, changes and removes a person's email addresses, and resets forgotten passwords by
 * letter. Each handler that acts asks admit first, which counts the attempt and answers 429 itself
 * when the count is used up. Handlers that need a session count by user id, those reached by link
 * or from the sign-in page by network address. Outcomes go to the security log, and failures are
 * mostly logged and then rethrown.
 */
const badRequestByDefault = { defaultStatus: 400 };
const failed = { success: false };
/** Longer than sending a letter takes, so that the time of the answer does not tell whether one was sent. */
const neutralAnswerMilliseconds = 400;

export const getStatus = answer("Email status could not be loaded", (request) =>
  accountEmail.getStatus(userIdOf(request)),
);

export const verifyEmail = answer(
  "Verification link is invalid or has expired",
  async (request, response) => {
    // Counted by network address, since no account is known until the token has been read. On
    // refusal the 429 is already sent and only the event is left to record.
    if (!(await admit(response, "email_verify_ip", addressKey(request), 30))) {
      return recordSecurityEvent(request, "emailVerificationRateLimited", {}, failed);
    }
    try {
      const { userId, changeAlertQueued, kind, email } = await accountEmail.verifyEmail(bodyOf(request).token, {
        language: languageOfRequest(request),
      });
      recordSecurityEvent(request, "emailVerified", { kind, changeAlertQueued }, ofAccount(userId));
      return { ok: true, kind, email };
    } catch (error) {
      // The failure is recorded and then thrown on, so the caller still gets the error. An error
      // without a code is logged as invalid_token.
      recordSecurityEvent(
        request,
        "emailVerificationFailed",
        { code: field(error, "code") ?? "invalid_token" },
        failed,
      );
      throw error;
    }
  },
  badRequestByDefault,
);

export const removeEmail = answer("Email address could not be removed", async (request, response) => {
  // Counted before the step-up, so failed proofs use up attempts too. changeEmail counts under the
  // same scope and person: three removals leave five changes out of the eight.
  if (!(await admit(response, "email_change", userIdOf(request), 8))) return;
  if (!(await requireStepUp(request, response, "removeEmail"))) return;
  const { kind } = bodyOf(request);
  const result = await accountEmail.removeEmail(userIdOf(request), kind);
  recordSecurityEvent(request, "emailAddressRemoved", { kind });
  return result;
});

/** For links from an administrator and from a letter alike. */
export const resetPassword = answer(
  "Password reset failed",
  async (request, response) => {
    if (!(await admit(response, "password_reset_ip", addressKey(request), 25))) {
      return recordSecurityEvent(request, "passwordResetRateLimited", {}, failed);
    }
    try {
      // Only these two fields are taken from the body; whatever else was sent doesn't reach the
      // service.
      const { token, password } = bodyOf(request);
      const { email, userId, notificationQueued } = await passwordRecovery.resetPassword(
        { token, password },
        { language: languageOfRequest(request) },
      );
      recordSecurityEvent(request, "passwordReset", { notificationQueued }, ofAccount(userId));
      return { ok: true, email };
    } catch (error) {
      // The event has the same name as on success and is told apart by success: false.
      recordSecurityEvent(request, "passwordReset", { code: field(error, "code") ?? "invalid_token" }, failed);
      throw error;
    }
  },
  badRequestByDefault,
);

export const changeEmail = answer("Email change could not be started", async (request, response) => {
  if (!(await admit(response, "email_change", userIdOf(request), 8))) return;
  // The step-up comes before anything is read from the body, so no letter is started for somebody
  // who hasn't proven who they are.
  if (!(await requireStepUp(request, response, "changeEmail"))) return;
  const { kind, email } = bodyOf(request);
  try {
    const result = await emailVerification.changeEmail(userIdOf(request), { kind, email }, sendingFor(request));
    recordSecurityEvent(request, "emailVerificationRequested", { kind });
    return result;
  } catch (error) {
    // Without a code this records null, not invalid_token, because no token is involved at this
    // step.
    recordSecurityEvent(request, "emailVerificationRequested", { kind, code: field(error, "code") ?? null }, failed);
    throw error;
  }
});

export const resendVerification = answer("Verification email could not be sent", async (request, response) => {
  // No step-up is asked here, but the scope is its own, with a limit of five, so resending doesn't
  // use up the attempts for changes.
  if (!(await admit(response, "email_resend", userIdOf(request), 5))) return;
  const { kind } = bodyOf(request);
  const result = await emailVerification.resendVerification(userIdOf(request), kind, sendingFor(request));
  recordSecurityEvent(request, "emailVerificationResent", { kind });
  return result;
});

export const forgotPassword = answer(
  "Recovery request could not be processed",
  async (request, response) => {
    const { email } = bodyOf(request);
    // The key stands for the address both in the count and in the log, so the address as typed
    // isn't written there.
    const identityHash = passwordRecovery.emailKey(email);
    // The order matters: when the network address is refused, the second admit doesn't run, so the
    // person's own count is spared and the 429 is sent only once.
    const isAdmitted =
      (await admit(response, "password_forgot_ip", addressKey(request), 20)) &&
      (await admit(response, "password_forgot_email", identityHash, 5));
    if (!isAdmitted) return recordSecurityEvent(request, "passwordRecoveryRateLimited", { identityHash }, failed);
    // The answer waits for the slower of the two: sending in 150 ms is answered after 400 ms,
    // sending in 900 ms after 900 ms. The second callback turns a rejection into a text, so a
    // failed delivery neither ends the wait early nor changes the answer.
    const [failure] = await Promise.all([
      passwordRecovery.requestPasswordReset(email, sendingFor(request)).then(
        () => null,
        (error) => String(field(error, "code") ?? "delivery_error"),
      ),
      wait(neutralAnswerMilliseconds),
    ]);
    const details = { identityHash, ...(failure ? { code: failure } : {}) };
    // A failure shows only in this event; the caller reads the same message either way.
    recordSecurityEvent(request, "passwordRecoveryRequested", details, { success: failure === null });
    return { ok: true, message: "If a verified account matches, a reset link will be sent." };
  },
  badRequestByDefault,
);

function sendingFor(request: Request): emailVerification.Sending {
  return { tenantSlug: request.tenant?.slug, language: languageOfRequest(request) };
}

/** Every attempt counts here, also a successful one. */
async function admit(response: Response, scopeType: string, key: string | number, limit: number): Promise<boolean> {
  const { blocked, retryAfterMs } = await consumeThrottleAttempt(scopeType, key, limit);
  if (blocked) {
    const message = "Too many requests. Try again later.";
    // Status and header must be set before json, which sends the response.
    response.status(429).set("Retry-After", retryAfterSeconds(retryAfterMs));
    response.json({ error: "Too Many Requests", code: "EMAIL_RATE_LIMITED", message });
  }
  return !blocked;
}

function addressKey({ ip }: Request): string {
  // Requests with a missing or blank address share the key "unknown", and so one count.
  return ip?.trim().slice(0, 64) || "unknown";
}

/** Who opens a link has no session: the link itself tells whose account it is. */
function ofAccount(userId: number) {
  return { actorId: userId, entityType: "user", entityId: userId };
}
