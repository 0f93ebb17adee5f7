// What administrators do with the users of their organisation. Every change asks for a fresh proof first.
import type { Request, Response } from "express";
import { errorMessage } from "../../errors.js";
import {
  createAccountActivationInvite,
  createPasswordResetLink,
} from "../../services/identity/accountLinks.service.js";
import { getPermissions as listPermissions } from "../../services/identity/accountSeeds.service.js";
import * as administration from "../../services/identity/userAdministration.service.js";
import { answer, bodyOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { requireStepUp } from "./stepUp.js";

/**
 * Lists permissions and users, and carries out the changes administrators make to user accounts.
 * The two reads go straight to their services, while the five changes pass through administer,
 * which asks for the step-up proof, runs the change and records its outcome as a security event.
 * The signed-in user is handed to the user services along with each request, so they know who is
 * acting.
 */
export const getPermissions = answer("Load permissions failed", () => listPermissions());

export const getUsers = answer("Load users failed", (request) => administration.getUsers(request.authUser));

export const createUser = answer("Create user failed", (request, response) =>
  administer(request, response, "createUser", () => administration.createUser(bodyOf(request), request.authUser)),
);

export const updateUser = answer("Update user failed", (request, response) =>
  administer(request, response, "updateUser", () =>
    administration.updateUser(request.params.id, bodyOf(request), request.authUser),
  ),
);

export const deleteUser = answer("Delete user failed", (request, response) =>
  administer(request, response, "deleteUser", () => administration.deleteUser(request.params.id, request.authUser)),
);

export const createUserInviteLink = answer("Create invite link failed", (request, response) =>
  administer(request, response, "createUserInviteLink", () =>
    createAccountActivationInvite(request.params.id, request.authUser),
  ),
);

export const createUserPasswordResetLink = answer("Create password reset link failed", (request, response) =>
  administer(request, response, "createUserPasswordResetLink", () =>
    createPasswordResetLink(request.params.id, request.authUser),
  ),
);

/** The trail tells of refused changes too: somebody tried. */
async function administer<Result extends { email: string }>(
  request: Request,
  response: Response,
  action: string,
  change: () => Promise<Result>,
): Promise<Result | undefined> {
  // The action name serves both the proof and the trail, so renaming it changes both. When the
  // proof is not given, change has not been called yet and the caller gets undefined.
  if (!(await requireStepUp(request, response, action))) return;
  const { id } = request.params;
  // Both outcomes share one shape: the id from the route first, then the details. An id inside
  // details would replace the one from the route.
  const record = (success: boolean, details: Record<string, unknown>) =>
    recordSecurityEvent(request, action, { id, ...details }, { success });
  try {
    const result = await change();
    // This is why Result must carry an email: the trail names the account by address as well as by
    // id.
    record(true, { email: result.email });
    return result;
  } catch (error) {
    record(false, { error: errorMessage(error) });
    // Thrown again so that the request still fails after the attempt is recorded.
    throw error;
  }
}
