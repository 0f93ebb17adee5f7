// What a person reads when a request was refused or got no answer: one sentence.
import { isRecord } from "../../lib/isRecord.js";
import { translateFinishedText } from "../i18n/translate.js";
import { currentUiLanguage } from "../i18n/uiLanguage.js";
import { translate } from "../i18n/useTranslate.js";
import { parseJson } from "./browserStorage.js";
import { clientPlatform } from "./desktopBridge.js";

/** A request that failed. `status` is 0 when no answer came; programs go by the `code`. */
export class ApiError extends Error {
  override name = "ApiError";
  readonly status: number;
  readonly code: string | null;
  readonly details: unknown;

  constructor(message: string, { status, code, details }: { status: number; code?: string | null; details?: unknown }) {
    super(message);
    this.status = status;
    this.code = code ?? null;
    this.details = details;
  }
}

/** A refusal of the sign-in routes. Says how long to wait after too many attempts. */
export class AuthError extends ApiError {
  readonly retryAfterMs: number | null;
  /** What people read. The message also names the code, for support. */
  readonly sentence: string;

  constructor(sentence: string, options: { status: number; code: string | null; retryAfterMs: number | null }) {
    super(options.code ? `${sentence} (${options.code})` : sentence, options);
    this.sentence = sentence;
    this.retryAfterMs = options.retryAfterMs;
  }
}

export type AuthResult<Data> = { data: Data; status: number; code: string | null; retryAfterMs: number | null };

const fifteenMinutes = 900_000;

/** The sentence for a failed answer. It reads the answer's body. */
export async function readApiErrorMessage(answer: Response, fallback?: string): Promise<string> {
  return errorMessageOf(answer.status, await answer.text().catch(() => ""), fallback);
}

export function errorMessageOf(status: number, text: string, fallback?: string): string {
  const body = text.trim();
  if (!body) return fallback || translate("Request failed ({status})", { status });
  const parsed = parseJson(body);
  const record = isRecord(parsed) ? parsed : {};
  if (isText(record.message)) return inUiLanguage(record.message);
  if (status === 403 && isText(record.missingPrivilege)) {
    return translate("Access denied (needs privilege: {key}).", { key: record.missingPrivilege });
  }
  if (status === 403 && Array.isArray(record.missingPrivileges) && record.missingPrivileges.length > 0) {
    return translate("Access denied (needs privileges: {keys}).", { keys: record.missingPrivileges.join(", ") });
  }
  if (isText(record.error)) return inUiLanguage(record.error);
  if ([502, 503, 504].includes(status)) {
    return translate(
      "Temporary gateway error ({status}). The local API may still be warming up; retry in a few seconds.",
      { status },
    );
  }
  if (body.startsWith("<") && status >= 500) {
    return translate(
      "Server error ({status}). Confirm that the API is running and that the development server's proxy target matches its port.",
      { status },
    );
  }
  return body.length > 400 ? `${body.slice(0, 400)}…` : body;
}

/** Reads an answer of the `/auth` routes; a refusal is thrown as `AuthError`. */
export async function parseAuthResponse<Data = Record<string, unknown>>(
  answer: Response,
  fallback?: string,
): Promise<AuthResult<Data>> {
  const text = await answer.text().catch(() => "");
  const parsed = parseJson(text);
  const body = isRecord(parsed) ? parsed : {};
  const { status } = answer;
  const code = isText(body.code) ? body.code : null;
  const retryAfterMs = readRetryAfter(answer.headers.get("Retry-After"));
  // The routes answer what their callers name as Data; nothing here depends on its fields.
  if (answer.ok) return { data: body as Data, status, code, retryAfterMs };
  const given = [body.message, body.error, text.length < 200 ? text : "", fallback].find(isText);
  const sentence = given
    ? inUiLanguage(given)
    : translate("Request failed ({status})", { status: status || "unknown" });
  throw new AuthError(sentence, {
    status,
    code,
    retryAfterMs: status === 429 ? (retryAfterMs ?? fifteenMinutes) : retryAfterMs,
  });
}

/** A network failure as an `ApiError` that says what to do. An abort and every other error stay as they are. */
export function toApiUnreachableError(error: unknown, address: string): unknown {
  const message = error instanceof Error ? error.message : String(error ?? "");
  if (error instanceof Error && error.name === "AbortError") return error;
  if (!/failed to fetch|networkerror|load failed|fetch failed/i.test(message)) return error;
  return new ApiError(
    clientPlatform() === "desktop"
      ? translate("Cannot reach the local API right now. It may still be starting. Please retry in a few seconds.")
      : translate("Cannot reach the API. Confirm the backend is running and retry."),
    { status: 0, code: "API_UNREACHABLE", details: { url: address, cause: message || "fetch_failed" } },
  );
}

/** The sentence of any failure, for places that show one. */
export function messageOf(error: unknown, fallback?: string): string {
  if (error instanceof AuthError) return error.sentence;
  if (error instanceof Error && error.message) return error.message;
  return fallback ?? translate("Something went wrong.");
}

/** The server speaks English; the sentences that people meet are translated like our own. */
export function inUiLanguage(sentence: string): string {
  return translateFinishedText(currentUiLanguage(), sentence.trim());
}

function readRetryAfter(header: string | null): number | null {
  if (!header) return null;
  const seconds = Number(header);
  if (seconds > 0) return Math.ceil(seconds * 1000);
  const wait = Math.ceil(Date.parse(header) - Date.now());
  return wait > 0 ? wait : null;
}

function isText(value: unknown): value is string {
  return typeof value === "string" && value.trim() !== "";
}
