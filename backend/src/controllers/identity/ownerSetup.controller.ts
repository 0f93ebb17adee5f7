// The first minutes of a new workspace: its state, its owner, and the end of the first steps.
import type { Request } from "express";
import { authorizedSetup } from "../../security/setupAccess.js";
import { verifyActiveSessionToken } from "../../services/identity/authSession.service.js";
import { bootstrapOwner, registerFirstOwner } from "../../services/identity/firstOwner.service.js";
import { presentedToken } from "../../services/identity/presentedToken.js";
import { establishSession } from "../../services/identity/sessionCookie.service.js";
import {
  completeFirstRunSetup,
  getSetupStatus as readSetupStatus,
} from "../../services/identity/setupStatus.service.js";
import { answer, bodyOf } from "../_http.js";

/** Strangers always hear that all is well: nobody can be led to claim a workspace that is not theirs. */
const anonymousStatus = { databaseOk: true, needsOwner: false, needsFirstRunSetup: false };

export const getSetupStatus = answer("Load setup status failed", async (request) => {
  const isAuthorized = authorizedSetup(request) || (await isSignedIn(request).catch(() => false));
  return { ...(isAuthorized ? await readSetupStatus() : anonymousStatus), auth: { sso: null } };
});

export const registerOwner = answer(
  "Register owner failed",
  async (request, response) => establishSession(request, response, await registerFirstOwner(bodyOf(request))),
  { defaultStatus: 400 },
);

export const bootstrap = answer("Bootstrap owner failed", async (request, response) =>
  establishSession(request, response, await bootstrapOwner(bodyOf(request))),
);

export const completeSetup = answer("Complete setup failed", () => completeFirstRunSetup());

async function isSignedIn(request: Request): Promise<boolean> {
  const { token } = presentedToken(request);
  const session = token ? await verifyActiveSessionToken(token, undefined, { currentIp: request.ip }) : null;
  return session !== null && !("rejected" in session) && !session.appLockedAt;
}
