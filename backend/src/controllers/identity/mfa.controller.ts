// The signed-in person's authenticator app: set it up, switch it off, renew the codes for emergencies.
import type { Request, Response } from "express";
import { errorMessage, field } from "../../errors.js";
import * as enrollmentAuthorization from "../../services/identity/enrollmentAuthorization.service.js";
import {
  completeMfaEnrollment,
  disableMfaForUser,
  regenerateRecoveryCodesForUser,
  startMfaEnrollment as start,
} from "../../services/identity/mfaEnrollment.service.js";
import { isPasswordWorkFailure } from "../../services/identity/passwordWork.js";
import { confirmStepUpAuth } from "../../services/identity/stepUpProof.service.js";
import { answer, bodyOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { countTries } from "./countedTries.js";
import { userIdOf } from "./session.controller.js";
import { auditStepUpFailure, isRefusal, noteFreshProof, requireEnrollmentAuth } from "./stepUp.js";

/**
 * Setting up an authenticator app takes two requests: the first hands out a challenge token and an
 * enrollment proof, the second must bring both back with a code. Switching the app off and
 * renewing the recovery codes both run through runMfaManagementAction, which counts the try,
 * checks the password or passkey, and only then acts.
 */
const badRequestByDefault = { defaultStatus: 400 };

export const startMfaEnrollment = answer(
  "Start MFA enrollment failed",
  async (request, response) => {
    if (!(await requireEnrollmentAuth(request, response, "enrollMfa"))) return;
    const enrollment = await start(userIdOf(request));
    // The proof is issued for this very challenge token, so it can't be made before start has
    // returned.
    const enrollmentProof = await enrollmentAuthorization.issue(request, "totp", enrollment.challengeToken);
    return { ...enrollment, enrollmentProof };
  },
  badRequestByDefault,
);

export const verifyMfaEnrollment = answer(
  "Verify MFA enrollment failed",
  async (request) => {
    const { challengeToken, enrollmentProof, code } = bodyOf(request);
    // Consumed before the code is checked: if the proof is refused, the enrollment isn't
    // completed. A missing token is passed as an empty text.
    await enrollmentAuthorization.consume(request, "totp", String(challengeToken ?? ""), enrollmentProof);
    return completeMfaEnrollment({ userId: userIdOf(request), challengeToken, code });
  },
  badRequestByDefault,
);

export const disableMfa = answer(
  "Disable MFA failed",
  (request, response) =>
    runMfaManagementAction(request, response, "disableMfa", () =>
      disableMfaForUser(userIdOf(request), bodyOf(request).code),
    ),
  badRequestByDefault,
);

export const regenerateMfaRecoveryCodes = answer(
  "Regenerate recovery codes failed",
  async (request, response) => {
    const result = await runMfaManagementAction(request, response, "regenerateMfaRecoveryCodes", () =>
      regenerateRecoveryCodesForUser(userIdOf(request)),
    );
    // There is no result when the request was refused and answered, so no event claims new codes
    // in that case.
    if (result) recordSecurityEvent(request, "mfaRecoveryCodesRegenerated");
    return result;
  },
  badRequestByDefault,
);

/**
 * Wrong passwords and wrong codes share one budget, across all the person's sessions. It is cleared only when the action
 * itself has succeeded: whoever has the password must not get endless tries at the code.
 */
async function runMfaManagementAction<Result>(
  request: Request,
  response: Response,
  targetAction: string,
  action: () => Promise<Result>,
): Promise<Result | undefined> {
  const userId = request.authUserId;
  const tenant = enrollmentAuthorization.tenantKey(request);
  // The target action isn't part of the key, so tries at switching off and at renewing codes add
  // up. Writing the parts as JSON keeps their borders: "a" with "bc" can't become the same key as
  // "ab" with "c".
  const key = JSON.stringify([tenant, userId ?? "unknown", "mfa-management"]);
  const tries = countTries(response);
  if (!(await tries.admit(key))) {
    auditStepUpFailure(request, targetAction, "stepUpRateLimited");
    return;
  }
  // Tells the catch block which of the two steps failed; it must turn true between the check and
  // the action.
  let isProven = false;
  try {
    const { currentPassword, webauthnAssertion } = bodyOf(request);
    await confirmStepUpAuth({ userId, currentPassword, webauthnAssertion });
    isProven = true;
    const result = await action();
    await tries.clear();
    await noteFreshProof(request);
    return result;
  } catch (error) {
    // Here the password check itself could not be done, so the caller is told to come back in a
    // second.
    if (isPasswordWorkFailure(error)) response.set("Retry-After", "1");
    const isWrongProof = !isProven && isRefusal(error) && !isPasswordWorkFailure(error);
    // Two cases cost a try: a refused proof, and a wrong code after a good proof. For anything
    // else, such as a failed database call inside the action, the try is given back and the error
    // thrown on.
    if (!isWrongProof && field(error, "code") !== "MFA_CODE_INCORRECT") {
      await tries.giveBack();
      throw error;
    }
    auditStepUpFailure(request, targetAction, isProven ? "invalidMfaCode" : "invalidCurrentAccountProof");
    // On the last try the wait has already been sent, and a second answer would fail; before that,
    // the 401 below is sent.
    if (tries.endWithLast()) return;
    const message = errorMessage(error) || "Account verification failed.";
    response.status(401).json({ error: "Unauthorized", message });
  }
}
