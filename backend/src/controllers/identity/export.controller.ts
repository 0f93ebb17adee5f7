// Prepares one sensitive download.
import { logEvent } from "../../services/frame/audit.service.js";
import { authorizeExport } from "../../services/identity/exportAuthorization.service.js";
import { actorMeta, answer, bodyOf } from "../_http.js";
import { userIdOf } from "./session.controller.js";
import { requireStepUp } from "./stepUp.js";

export const authorizeSensitiveExport = answer(
  "Export authorization failed",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "sensitiveExport"))) return;
    const { targetPath } = bodyOf(request);
    const sessionId = request.authSession?.sessionId;
    const authorization = await authorizeExport({ userId: userIdOf(request), sessionId, targetPath });
    void logEvent({ action: "exportAuthorized", area: "security", details: { targetPath }, ...actorMeta(request) });
    return authorization;
  },
  { defaultStatus: 400 },
);
