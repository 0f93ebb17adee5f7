// Print layouts over HTTP. Everybody may arrange their own; the company's are a matter of its settings.
import { recordOf } from "../../../../lib/isRecord.js";
import { changeLayout, getLibraries } from "../../services/settings/printLayouts.service.js";
import { answer, bodyOf } from "../_http.js";
import { recordEvent } from "../audited.js";

export const list = answer("Load print layouts failed", (request) => getLibraries(Number(request.authUserId)));

export const change = answer("Save print layout failed", async (request, response) => {
  const { scope, operation } = bodyOf(request);
  // Just the company's scope needs the privilege; any other value goes on to the service together
  // with the user's id. A request without a user has no privileges and is refused as well.
  if (scope === "company" && !request.authUser?.privileges.includes("settings.manage")) {
    const error = "Company print layouts require settings.manage.";
    return response.status(403).json({ error, code: "AUTH_MISSING_PRIVILEGE" });
  }
  const documentType = String(request.params.documentType);
  const changed = await changeLayout({ userId: Number(request.authUserId), documentType, scope, operation });
  // `operation` is whatever the body held, so it is read as a record before its action is taken
  // for the audit entry.
  const { action } = recordOf(operation);
  const details = { documentType, scope, revision: changed.entry.revision, operation: action };
  // Comes after the awaited change because it reports success and needs the new revision; if the
  // change throws, this line is not reached.
  recordEvent(request, { area: "company", action: "changePrintLayout", success: true, details });
  return changed;
});
