// Where people set their own passwords: with an invitation, or with the password that they have.
import { activateUserFromToken, changePassword as change } from "../../services/identity/passwordChange.service.js";
import { establishSession } from "../../services/identity/sessionCookie.service.js";
import { answer, bodyOf, callerOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { userIdOf } from "./session.controller.js";
import { requireStepUp } from "./stepUp.js";

/**
 * Activation turns an invitation token and a new password into a signed-in session at once. A
 * change of password needs a step-up first, and the event is recorded after the change has
 * succeeded.
 */
export const activateAccount = answer(
  "Account activation failed",
  async (request, response) => {
    const { token, password, name } = bodyOf(request);
    const signedIn = await activateUserFromToken({ token, password, name, ...callerOf(request) });
    return establishSession(request, response, signedIn);
  },
  { defaultStatus: 400 },
);

export const changePassword = answer(
  "Change password failed",
  async (request, response) => {
    const { currentPassword, newPassword, webauthnAssertion } = bodyOf(request);
    // The step-up gets its proof by hand because the body calls the password currentPassword,
    // while the proof calls it reauthPassword.
    const proof = { reauthPassword: currentPassword, webauthnAssertion };
    if (!(await requireStepUp(request, response, "changePassword", proof))) return;
    const userId = userIdOf(request);
    const currentSessionId = request.authSession?.sessionId;
    // isConfirmed may be true only because the step-up above has passed; moving this call ahead of
    // it would make the claim false.
    const result = await change({ userId, currentPassword, newPassword, currentSessionId, isConfirmed: true });
    // Only the user id is logged, neither of the passwords.
    recordSecurityEvent(request, "changePassword", { userId });
    return result;
  },
  { defaultStatus: 400 },
);
