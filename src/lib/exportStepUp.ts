// Downloads of sensitive data ask for the password once more. The server then lets this one download pass.
import { isRecord } from "../../lib/isRecord.js";
import { translate } from "../i18n/useTranslate.js";
import { ApiError, parseAuthResponse } from "./apiErrors.js";
import type { ApiRequestOptions } from "./apiRequest.js";
import { parseJson } from "./browserStorage.js";

export type StepUpCredentials = { reauthPassword: string } | { webauthnAssertion: unknown };
export type StepUpQuestion = {
  title: string;
  description: string;
  label: string;
  type: "password";
  required: true;
  confirmLabel: string;
};
type StepUpPrompt = (question: StepUpQuestion) => Promise<StepUpCredentials | null>;

let prompt: StepUpPrompt | null = null;

/** The dialogs register how they ask. Without one, the refusal reaches the page as it is. */
export function registerStepUpPrompt(ask: StepUpPrompt): () => void {
  prompt = ask;
  return () => {
    if (prompt === ask) prompt = null;
  };
}

/** Repeats a download that was refused for want of a fresh password; any other answer is returned as it came. */
export async function retryWithExportStepUp(
  path: string,
  options: ApiRequestOptions,
  answer: Response,
  send: (path: string, options: ApiRequestOptions) => Promise<Response>,
): Promise<Response> {
  const headers = new Headers(options.headers);
  const isDownload = (options.method ?? "GET").toUpperCase() === "GET" && /^\/(?!\/)/.test(path);
  if (answer.status !== 403 || !isDownload || headers.has("X-Kelo-Export-Token")) return answer;
  if (options.signal?.aborted || !prompt) return answer;
  const refusal = parseJson(await answer.clone().text());
  if (!isRecord(refusal) || refusal.code !== "EXPORT_STEP_UP_REQUIRED") return answer;

  const credentials = await prompt({
    title: translate("Authorize export"),
    description: translate("Verify your account before downloading sensitive workspace data."),
    label: translate("Current password"),
    type: "password",
    required: true,
    confirmLabel: translate("Authorize export"),
  });
  if (!credentials || options.signal?.aborted) return answer;

  const authorization = await send("/auth/exports/authorize", {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ ...credentials, targetPath: path.split("?")[0] }),
    signal: options.signal ?? null,
  });
  const { data, status } = await parseAuthResponse<{ token?: string }>(
    authorization,
    translate("Could not authorize this export."),
  );
  if (!data.token) throw new ApiError(translate("The server did not authorize this export."), { status });
  headers.set("X-Kelo-Export-Token", data.token);
  return send(path, { ...options, headers });
}
