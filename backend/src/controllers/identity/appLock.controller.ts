// The lock of the signed-in person's own session.
import type { Request } from "express";
import { field, unauthorized } from "../../errors.js";
import { configurePin, lockSession, unlockSession } from "../../services/identity/appLockSession.service.js";
import { answer, bodyOf } from "../_http.js";
import { countTries } from "./countedTries.js";
import { userIdOf } from "./session.controller.js";
import { requireEnrollmentAuth } from "./stepUp.js";

/**
 * Sets the PIN of the workspace lock, locks and unlocks the current session, and tells whether it
 * is locked. Locking and unlocking take their session from ownSession, so a request can't name
 * another one. Unlocking counts a try first, then looks at the PIN, then clears the count or gives
 * the try back.
 */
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
  const tries = countTries(response);
  if (!(await tries.admit(`app-lock:${userIdOf(request)}`))) return;
  try {
    const result = await unlockSession({ ...ownSession(request), pin: bodyOf(request).pin });
    await tries.clear();
    return result;
  } catch (error) {
    // A PIN of the wrong format costs a try just like an incorrect one; other failures, such as a
    // database error, give it back.
    const isWrong = ["APP_LOCK_PIN_INCORRECT", "APP_LOCK_PIN_INVALID_FORMAT"].includes(String(field(error, "code")));
    if (!isWrong) await tries.giveBack();
    // On the last wrong try endWithLast has already sent the answer, so the error must not be
    // thrown as well. Earlier wrong tries are rethrown.
    if (!isWrong || !tries.endWithLast()) throw error;
  }
});

export const getAppSessionLockStatus = answer("Load workspace lock failed", (request) => ({
  locked: Boolean(request.authSession?.appLockedAt),
}));

function ownSession(request: Request) {
  const sessionRowId = request.authSession?.id;
  // Thrown before the service is called.
  if (!sessionRowId) throw unauthorized("Active session not found", { code: "AUTH_INVALID_SESSION" });
  return { userId: userIdOf(request), sessionRowId };
}
