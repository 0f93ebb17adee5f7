// Passkeys: register, list and remove them, and sign in with nothing else.
import type { Request, Response } from "express";
import { errorMessage } from "../../errors.js";
import { resolveNeedsCompanyOwner } from "../../services/identity/accountSeeds.service.js";
import * as enrollmentAuthorization from "../../services/identity/enrollmentAuthorization.service.js";
import {
  clearLoginFailures,
  getThrottleState,
  LOGIN_MAX_FAILURES_PER_IP,
  recordLoginFailure,
} from "../../services/identity/loginThrottle.service.js";
import {
  getAuthenticationOptions,
  listCredentialsForUser,
  verifyAuthentication,
} from "../../services/identity/passkeyAssertion.service.js";
import { challengeOf } from "../../services/identity/passkeyChallenge.service.js";
import { establishSession } from "../../services/identity/sessionCookie.service.js";
import { createAuthenticatedSessionPayload } from "../../services/identity/signedInSession.service.js";
import {
  deleteCredential,
  getRegistrationOptions,
  verifyRegistration,
} from "../../services/identity/webauthn.service.js";
import { answer, bodyOf, callerOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { userIdOf } from "./session.controller.js";
import { sendLoginThrottle } from "./signIn.controller.js";
import { isRefusal, requireEnrollmentAuth, requireStepUp } from "./stepUp.js";

/**
 * Runs passkey registration and sign-in as two steps each: a start handler hands out options, and
 * the matching finish handler verifies what the browser made of them. Registration belongs to a
 * known user and is held together by an enrolment proof, issued for the challenge and consumed at
 * the end. Sign-in has no user yet, so it is guarded by a count of failures per IP address and
 * ends by establishing a session. Most handlers share this default status of 400, while
 * finishLogin sets 500.
 */
const badRequestByDefault = { defaultStatus: 400 };

export const startRegistration = answer(
  "Could not start passkey registration",
  async (request, response) => {
    if (!(await requireEnrollmentAuth(request, response, "enrollPasskey"))) return;
    const { email = "", name = null } = request.authUser ?? {};
    const options = await getRegistrationOptions({ id: userIdOf(request), email, name });
    // The proof is issued for this very challenge, so the options must exist first. The client has
    // to send the proof back to finishRegistration.
    return { options, enrollmentProof: await enrollmentAuthorization.issue(request, "passkey", options.challenge) };
  },
  badRequestByDefault,
);

export const finishRegistration = answer(
  "Passkey registration failed",
  async (request) => {
    const { response, enrollmentProof, label } = bodyOf(request);
    // The challenge is taken from the browser's response and matched with the proof before the
    // credential is verified. The await matters: a rejection here keeps verifyRegistration from
    // running.
    await enrollmentAuthorization.consume(request, "passkey", challengeOf(response) ?? "", enrollmentProof);
    const credential = await verifyRegistration({ id: userIdOf(request) }, response, { label });
    recordSecurityEvent(request, "webauthnCredentialRegistered", { label: credential.label });
    return { credential };
  },
  badRequestByDefault,
);

export const listCredentials = answer("Could not load passkeys", async (request) => ({
  credentials: await listCredentialsForUser(userIdOf(request)),
}));

export const removeCredential = answer(
  "Could not remove passkey",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "removePasskey"))) return;
    const { id } = request.params;
    // The deletion is given the user's id together with the row id, so the passkey is looked for
    // on this account. A false result ends in 404 and records no removal.
    if (!(await deleteCredential(userIdOf(request), id))) {
      return response.status(404).json({ error: "Not found", message: "No such passkey on this account." });
    }
    recordSecurityEvent(request, "webauthnCredentialRemoved", { credentialRowId: id });
    return { ok: true };
  },
  badRequestByDefault,
);

export const startLogin = answer(
  "Could not start passkey sign-in",
  async (request, response) => {
    // When the address is blocked, the throttle answer has already been sent, so the handler must
    // stop without returning a body.
    if (await isAddressBlocked(request, response)) return;
    const { options } = await getAuthenticationOptions({ email: bodyOf(request).email });
    return { options };
  },
  badRequestByDefault,
);

/** A passkey asks for the person's finger, face or code itself: no second factor follows. */
export const finishLogin = answer(
  "Passkey sign-in failed",
  async (request, response) => {
    if (await isAddressBlocked(request, response)) return;
    try {
      const user = await verifyAuthentication(bodyOf(request).response);
      // Reached only once the assertion is verified. Clearing the count earlier would let a failed
      // attempt wipe out the failures before it.
      await clearLoginFailures("ip", request.ip);
      const payload = await createAuthenticatedSessionPayload(user.id, {
        needsCompanyOwner: await resolveNeedsCompanyOwner(),
        ...callerOf(request),
        authenticationMethod: "passkey",
      });
      // The event is given its actor explicitly, taken from the new session's payload. An empty
      // name falls back to the e-mail address.
      const actor = { actorId: payload.id, actorName: payload.name || payload.email };
      recordSecurityEvent(request, "login", { email: payload.email, method: "webauthn" }, actor);
      return establishSession(request, response, payload);
    } catch (error) {
      // Only refusals count against the address. Other errors, which may not be the person's
      // doing, are thrown on without using up an attempt.
      if (isRefusal(error)) {
        await recordLoginFailure("ip", request.ip, LOGIN_MAX_FAILURES_PER_IP);
        const details = { error: errorMessage(error), method: "webauthn" };
        recordSecurityEvent(request, "loginFailed", details, { success: false });
      }
      throw error;
    }
  },
  { defaultStatus: 500 },
);

/** The same count as for passwords: failures of both kinds close the address for both. */
async function isAddressBlocked(request: Request, response: Response): Promise<boolean> {
  // Scope, address and limit must match those given to recordLoginFailure in finishLogin, or the
  // block would be judged by a different count.
  const { blocked, retryAfterMs } = await getThrottleState("ip", request.ip, LOGIN_MAX_FAILURES_PER_IP);
  if (blocked) sendLoginThrottle(response, retryAfterMs);
  return blocked;
}
