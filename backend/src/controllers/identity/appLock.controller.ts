// The lock of the signed-in person's own session.
import type { Request } from "express";
import { field, unauthorized } from "../../errors.js";
import { configurePin, lockSession, unlockSession } from "../../services/identity/appLockSession.service.js";
import {
  clearLoginFailures,
  getThrottleState,
  recordLoginFailure,
} from "../../services/identity/loginThrottle.service.js";
import { answer, bodyOf } from "../_http.js";
import { userIdOf } from "./session.controller.js";
import { requireEnrollmentAuth, STEP_UP_MAX_FAILURES, sendStepUpThrottle } from "./stepUp.js";

export const configureAppLockPin = answer(
  "Configure workspace lock failed",
  async (request, response) => {
    if (!(await requireEnrollmentAuth(request, response, "configureAppLockPin"))) return;
    return configurePin({ userId: userIdOf(request), pin: bodyOf(request).pin });
  },
  { defaultStatus: 400 },
);

export const lockAppSession = answer("Lock workspace failed", (request) => lockSession(ownSession(request)));

export const unlockAppSession = answer("Unlock workspace failed", async (request, response) => {
  // In the database and for the person: neither another network nor a restart gives new tries.
  const key = `app-lock:${userIdOf(request)}`;
  const bucket = await getThrottleState("stepup", key, STEP_UP_MAX_FAILURES);
  if (bucket.blocked) return sendStepUpThrottle(response, bucket.retryAfterMs);
  try {
    const result = await unlockSession({ ...ownSession(request), pin: bodyOf(request).pin });
    await clearLoginFailures("stepup", key);
    return result;
  } catch (error) {
    const code = String(field(error, "code"));
    if (!["APP_LOCK_PIN_INCORRECT", "APP_LOCK_PIN_INVALID_FORMAT"].includes(code)) throw error;
    await recordLoginFailure("stepup", key, STEP_UP_MAX_FAILURES);
    const { blocked, retryAfterMs } = await getThrottleState("stepup", key, STEP_UP_MAX_FAILURES);
    if (!blocked) throw error;
    sendStepUpThrottle(response, retryAfterMs);
  }
});

export const getAppSessionLockStatus = answer("Load workspace lock failed", (request) => ({
  locked: Boolean(request.authSession?.appLockedAt),
}));

function ownSession(request: Request) {
  const sessionRowId = request.authSession?.id;
  if (!sessionRowId) throw unauthorized("Active session not found", { code: "AUTH_INVALID_SESSION" });
  return { userId: userIdOf(request), sessionRowId };
}
