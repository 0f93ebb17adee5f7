// Prepares one sensitive download.
import { authorizeExport } from "../../services/identity/exportAuthorization.service.js";
import { answer, bodyOf } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { userIdOf } from "./session.controller.js";
import { requireStepUp } from "./stepUp.js";

/**
 * Asks for a step-up, then has the service authorize one target path for this user and session.
 * The event is recorded after the service has succeeded, so a refusal thrown there leaves no
 * exportAuthorized entry from here.
 */
export const authorizeSensitiveExport = answer(
  "Export authorization failed",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "sensitiveExport"))) return;
    const { targetPath } = bodyOf(request);
    const sessionId = request.authSession?.sessionId;
    const authorization = await authorizeExport({ userId: userIdOf(request), sessionId, targetPath });
    recordSecurityEvent(request, "exportAuthorized", { targetPath });
    return authorization;
  },
  { defaultStatus: 400 },
);
