// Steps that change who gets in: the person proves once more who they are.
import { promptCredentials } from "../../design-system/dialogs.js";
import { translate } from "../../i18n/useTranslate.js";
import { ApiError, messageOf } from "../../lib/apiErrors.js";
import { sendJson } from "../../lib/apiRequest.js";
import type { StepUpCredentials } from "../../lib/exportStepUp.js";
import { showToast } from "../../lib/toasts.js";

type Question = { title: string; description?: string; variant?: "danger" };

export function verifyIdentity(question: Question): Promise<StepUpCredentials | null> {
  return promptCredentials({ ...question, label: translate("Current password"), required: true });
}

/** True when the step was taken: the screen then shows it. Why it failed is said, and nothing of a cancelled question. */
export async function takeProvenStep(question: Question, send: (credentials: StepUpCredentials) => Promise<unknown>) {
  const credentials = await verifyIdentity(question);
  if (!credentials) return false;
  try {
    await send(credentials);
    return true;
  } catch (failure) {
    showToast({ message: messageOf(failure), tone: "error" });
    return false;
  }
}

/**
 * Starts an enrolment. The server asks for a proof only when the last one is some minutes old; the same request then goes
 * out once more with it. Null when the question was cancelled.
 */
export async function withEnrollmentStepUp<Answer>(path: string): Promise<Answer | null> {
  try {
    return await sendJson<Answer>("POST", path, {});
  } catch (failure) {
    if (!(failure instanceof ApiError) || failure.status !== 401 || failure.code !== "STEP_UP_REQUIRED") throw failure;
  }
  const credentials = await verifyIdentity({ title: translate("Confirm that it is you") });
  return credentials && sendJson<Answer>("POST", path, credentials);
}
