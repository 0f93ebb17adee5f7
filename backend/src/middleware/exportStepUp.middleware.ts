// Lets a sensitive download through only with the token for which the person has just proved the account.
import type { RequestHandler } from "express";
import { consumeExportAuthorization, isSensitiveExportPath } from "../services/identity/exportAuthorization.service.js";
import { getSettings } from "../services/identity/organizationSettings.service.js";
import { sendAuthError } from "./privileges.middleware.js";

export const requireExportStepUp: RequestHandler = async (request, response, next) => {
  const { authUserId, authSession, path } = request;
  // The router answers HEAD with the handlers of GET.
  const isDownload = request.method === "GET" || request.method === "HEAD";
  if (!authUserId || !isDownload || !isSensitiveExportPath(path)) return next();
  if (!(await getSettings()).exportRequiresStepUp) return next();
  const isAuthorized = await consumeExportAuthorization({
    token: request.get("x-kelo-export-token"),
    userId: authUserId,
    sessionId: authSession?.sessionId,
    targetPath: path,
  });
  if (isAuthorized) return next();
  const message = "Confirm your current password or passkey before downloading this export.";
  sendAuthError(request, response, 403, { code: "EXPORT_STEP_UP_REQUIRED", message });
};
