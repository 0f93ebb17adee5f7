// Requests of the pages before the workspace, with the refusal as a sentence.
import { parseAuthResponse } from "../../lib/apiErrors.js";
import { type ApiRequestOptions, apiFetch } from "../../lib/apiRequest.js";

export async function postAuth<Answer>(
  path: string,
  body: object,
  fallback?: string,
  options: ApiRequestOptions = {},
): Promise<Answer> {
  const headers = { "Content-Type": "application/json" };
  const answer = await apiFetch(path, { ...options, method: "POST", headers, body: JSON.stringify(body) });
  return (await parseAuthResponse<Answer>(answer, fallback)).data;
}
