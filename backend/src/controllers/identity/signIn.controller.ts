// The front door: an address and a password, then a code where the account asks for one.
import type { Request, Response } from "express";
import { errorMessage, field } from "../../errors.js";
import { textOf } from "../../requestInput.js";
import {
  completeMfaLogin,
  createMfaLoginChallenge,
  findMfaLoginChallenge,
} from "../../services/identity/loginChallenge.service.js";
import {
  clearLoginFailures,
  getPostFailureThrottleSnapshot,
  LOGIN_MAX_FAILURES_PER_IDENTITY,
  LOGIN_MAX_FAILURES_PER_IP,
  recordLoginFailure,
  retryAfterSeconds,
} from "../../services/identity/loginThrottle.service.js";
import { isPasswordWorkFailure } from "../../services/identity/passwordWork.js";
import { establishSession } from "../../services/identity/sessionCookie.service.js";
import {
  createAuthenticatedSessionPayload,
  type SignedInPayload,
} from "../../services/identity/signedInSession.service.js";
import { authenticateCredentials } from "../../services/identity/signIn.service.js";
import { answer, bodyOf, callerOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { countTries } from "./countedTries.js";
import { isRefusal, sendPasswordWorkFailure } from "./stepUp.js";

/**
 * Turns an address and a password into a session, directly or by way of a code. `login` asks the
 * throttle before it checks the password; a right one clears the counts and gives either a session
 * or a challenge token, which `verifyMfaLogin` exchanges together with the code. Both ways end in
 * `signedIn`, which records the sign-in and sets up the session. A refused password goes to
 * `refuseLogin`, which counts it and then answers, while faults of the server are thrown on to the
 * wrapper and count against nobody.
 */
export const login = answer("Sign-in failed", async (request, response) => {
  const { email, password } = bodyOf(request);
  const attempt = { ip: request.ip ?? "", identity: textOf(email).trim().toLowerCase(), now: Date.now() };
  const details = { email: typeof email === "string" ? email : null };

  // Asked before any password work: a blocked try costs no hashing, and its answer does not tell
  // whether the password was right.
  const before = await getPostFailureThrottleSnapshot(attempt.ip, attempt.identity, attempt.now);
  if (before.blocked) {
    const { ip, identity } = attempt;
    const attempted = { ...details, ip, identity, retryAfterMs: before.retryAfterMs };
    recordSecurityEvent(request, "loginRateLimited", attempted, { success: false });
    // Returns without passing `refuseLogin`, so tries during a block are recorded but add no
    // failures.
    return sendLoginThrottle(response, before.retryAfterMs);
  }
  try {
    // The very text that failures are counted by: a list with an address in it would open the account, and count nothing.
    const { user, needsCompanyOwner } = await authenticateCredentials({ email: attempt.identity, password });
    // Cleared once the password is right, even if a code is still to come. Wrong codes are counted
    // under keys of their own, so this gives none of those tries back.
    await Promise.all([clearLoginFailures("ip", attempt.ip), clearLoginFailures("identity", attempt.identity)]);
    // The switch alone decides: an account whose factor is damaged must not open with the password only.
    if (user.mfaEnabledAt) {
      const { token: challengeToken } = await createMfaLoginChallenge(user.id, { needsCompanyOwner });
      recordSecurityEvent(request, "loginMfaChallengeIssued", details);
      return { mfaRequired: true, challengeToken };
    }
    // Reached only without a second factor. For the others the session payload is made after the
    // code, in `completeMfaLogin`.
    const payload = await createAuthenticatedSessionPayload(user.id, {
      needsCompanyOwner,
      ...callerOf(request),
      authenticationMethod: "password",
    });
    return signedIn(request, response, payload, details);
  } catch (error) {
    // Asked before `isRefusal`: busy password work says nothing about the password, so it gets a
    // notice to retry and is not counted.
    if (isPasswordWorkFailure(error)) {
      return sendPasswordWorkFailure(response, error, "Sign-in processing is busy. Try again shortly.");
    }
    // A fault of ours is no wrong password: it counts against nobody.
    if (!isRefusal(error)) throw error;
    return refuseLogin(request, response, error, { ...attempt, details });
  }
});

/**
 * Each try is counted before the code is looked at, and also for the user: neither many tries at one moment nor a new
 * challenge with the known password gives more of them.
 */
export const verifyMfaLogin = answer("Sign-in failed", async (request, response) => {
  const body = bodyOf(request);
  const challengeToken = textOf(body.challengeToken).trim();
  const tries = countTries(response);
  // The first 48 characters of the token name the count, and requests without a token share the
  // one called "unknown".
  if (!(await tries.admit(`login-mfa:${challengeToken.slice(0, 48) || "unknown"}`))) return;
  try {
    // The user is known only from the challenge, so the count by user has to come second. An
    // unknown challenge throws here and has used up a try of the first count alone.
    const challenge = await findMfaLoginChallenge(challengeToken);
    if (!(await tries.admit(`login-mfa-user:${challenge.userId}`))) return;
    const payload = await completeMfaLogin(challenge, { code: body.code, ...callerOf(request) });
    await tries.clear();
    return signedIn(request, response, payload, { email: challenge.user.email, via: "mfa" });
  } catch (error) {
    if (!isRefusal(error)) {
      // Tries are counted in advance, so a fault of the server has to hand them back before it is
      // thrown on.
      await tries.giveBack();
      throw error;
    }
    // When this was the last try allowed, the answer has been given already, and a 401 must not
    // follow it.
    if (tries.endWithLast()) return;
    response.status(401).json({ error: errorMessage(error) || "Verification failed." });
  }
});

export function sendLoginThrottle(response: Response, waitMilliseconds: number | undefined): void {
  response
    .status(429)
    .set("Retry-After", retryAfterSeconds(waitMilliseconds))
    .json({ error: "Too many sign-in attempts. Try again later.", code: "login_rate_limited" });
}

type FailedAttempt = { ip: string; identity: string; now: number; details: { email: string | null } };

async function refuseLogin(request: Request, response: Response, error: unknown, attempt: FailedAttempt) {
  const { ip, identity, now, details } = attempt;
  const status = Number(field(error, "status"));
  // The trail tells what was wrong; whoever tries learns only that something was.
  const reason = status === 400 ? errorMessage(error) : String(field(error, "code") ?? errorMessage(error));
  // A 400 is malformed input and no guess, so it is recorded but uses up no try. A 403 does count.
  if (status !== 400) {
    await Promise.all([
      recordLoginFailure("ip", ip, LOGIN_MAX_FAILURES_PER_IP, now),
      recordLoginFailure("identity", identity, LOGIN_MAX_FAILURES_PER_IDENTITY, now),
    ]);
    // Read again after both failures are stored, so that the try which reaches the limit is itself
    // told to wait.
    const after = await getPostFailureThrottleSnapshot(ip, identity, now);
    const counted = {
      ...details,
      error: reason,
      ip,
      identity,
      remainingIpAttempts: after.ipThrottle.remaining,
      remainingIdentityAttempts: after.identityThrottle.remaining,
      retryAfterMs: after.retryAfterMs,
    };
    // A failure that does not block leaves two entries, this one with the tries remaining and the
    // `login` one below. One that blocks returns before the second.
    recordSecurityEvent(request, after.blocked ? "loginTemporarilyBlocked" : "loginFailed", counted, {
      success: false,
    });
    if (after.blocked) return sendLoginThrottle(response, after.retryAfterMs);
  }
  recordSecurityEvent(request, "login", { ...details, error: reason }, { success: false });
  // Only 400 and 403 keep their status and text. Anything else, say a 404, turns into the same 401
  // with "Invalid credentials".
  const isTold = status === 400 || status === 403;
  response.status(isTold ? status : 401).json({ error: isTold ? errorMessage(error) : "Invalid credentials" });
}

function signedIn(request: Request, response: Response, payload: SignedInPayload, details: Record<string, unknown>) {
  // The person is named from the payload, with the address standing in for an empty name.
  const actor = { actorId: payload.id, actorName: payload.name || payload.email };
  recordSecurityEvent(request, "login", details, actor);
  return establishSession(request, response, payload);
}
