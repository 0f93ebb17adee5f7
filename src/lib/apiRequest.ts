// Every call to the server goes through here: it names the client, the session and the selected accounting book.
import { changesData } from "../../lib/httpMethods.js";
import { isRecord } from "../../lib/isRecord.js";
import { currentUiLanguage } from "../i18n/uiLanguage.js";
import { translate } from "../i18n/useTranslate.js";
import { selectedBookId } from "./accountStorage.js";
import { ApiError, errorMessageOf, toApiUnreachableError } from "./apiErrors.js";
import { markSessionLocked } from "./appLock/appLockConfig.js";
import { isDeviceLocked, lockRefusal } from "./appLock/appLockGate.js";
import { parseJson } from "./browserStorage.js";
import { clientVersion } from "./buildInfo.js";
import { noteServerReachable } from "./connectivity.js";
import { clientPlatform, type DesktopBridge } from "./desktopBridge.js";
import { retryWithExportStepUp } from "./exportStepUp.js";
import { isPathUnder } from "./pathPrefix.js";
import { markSessionEnded, readStoredProfile, sessionToken, updateStoredUser } from "./session.js";
import { setupTokenFor } from "./setupToken.js";
import { trackWrite } from "./writeTracker.js";

export type ApiRequestOptions = RequestInit & {
  /** How long one attempt may last; at most five minutes. */
  requestTimeoutMs?: number;
};

/** The selected accounting book has locked itself, as it does after a while. */
export const bookLockedEvent = "kelo:book-locked";

const defaultTimeoutMs = 60_000;
const longestTimeoutMs = 300_000;
const repeatLimit = 2;
const repeatPauseMs = 800;

/** These are no part of a book: naming one would cut them to a single company, or have them refused. */
const pathsWithoutBook = [
  "/accounting-books",
  "/auth",
  "/setup",
  "/healthz",
  "/platform-admin",
  "/treasury",
  "/entities",
  "/intercompany",
  "/reports/consolidated",
];

/** Gives the answer whatever its status. Fails only when no answer came. */
export async function apiFetch(path: string, options: ApiRequestOptions = {}): Promise<Response> {
  const finishWrite = changesData(options.method) ? trackWrite(path) : null;
  try {
    const first = await sendApiRequest(path, options);
    const answer = await retryWithExportStepUp(path, options, first, sendApiRequest);
    await noticeSessionRefusal(path, answer);
    finishWrite?.(answer.ok);
    return answer;
  } catch (error) {
    finishWrite?.(false);
    throw error;
  }
}

/** The parsed body of a good answer, null when it is empty. A refusal is thrown with the sentence to show. */
export async function apiJson<Body = unknown>(path: string, options: ApiRequestOptions = {}): Promise<Body> {
  const answer = await apiFetch(path, options);
  const text = await answer.text();
  const parsed = text ? parseJson(text) : null;
  // The caller names the body that the route is documented to answer.
  if (answer.ok) return parsed as Body;
  const record = isRecord(parsed) ? parsed : {};
  throw new ApiError(errorMessageOf(answer.status, text), {
    status: answer.status,
    code: typeof record.code === "string" ? record.code : null,
    details: record.details ?? record,
  });
}

export function getJson<Body>(path: string, options?: ApiRequestOptions): Promise<Body> {
  return apiJson<Body>(path, options);
}

/** Sends a body as JSON. `idempotencyKey` comes from `keepSubmissionAttempt` wherever money is saved. */
export function sendJson<Body = unknown>(
  method: "POST" | "PUT" | "PATCH" | "DELETE",
  path: string,
  body?: unknown,
  { idempotencyKey, ...options }: ApiRequestOptions & { idempotencyKey?: string } = {},
): Promise<Body> {
  const headers = new Headers(options.headers);
  if (body !== undefined) headers.set("Content-Type", "application/json");
  if (idempotencyKey) headers.set("Idempotency-Key", idempotencyKey);
  return apiJson<Body>(path, { ...options, method, headers, body: body === undefined ? null : JSON.stringify(body) });
}

/** The transport under `apiFetch`: headers, time-out, and repeats of what may safely be repeated. */
export async function sendApiRequest(path: string, options: ApiRequestOptions = {}): Promise<Response> {
  const { requestTimeoutMs, ...request } = options;
  const address = path.startsWith("http") ? path : apiUrl(path);
  const init: RequestInit = { credentials: "same-origin", ...request, headers: buildHeaders(path, address, request) };
  if (isDeviceLocked(path)) return lockRefusal();

  const bridge = window.desktop?.isDesktop ? window.desktop.apiFetch : undefined;
  const send = () =>
    withTimeout(requestTimeoutMs, init.signal, (signal) =>
      bridge ? sendOverBridge(bridge, path, init) : fetch(address, { ...init, signal }),
    );
  const mayRepeat = !changesData(options.method);
  for (let attempt = 0; ; attempt += 1) {
    const isLast = !mayRepeat || attempt >= repeatLimit;
    try {
      const answer = await send();
      noteServerReachable(![502, 504].includes(answer.status));
      if (isLast || ![502, 504].includes(answer.status)) return answer;
    } catch (error) {
      const failure = toApiUnreachableError(error, address);
      if (failure instanceof ApiError && failure.code === "API_UNREACHABLE") noteServerReachable(false);
      // Only what never reached the server is tried again; a slow answer would be just as slow.
      if (isLast || !(failure instanceof ApiError) || failure.code !== "API_UNREACHABLE") throw failure;
    }
    await new Promise((resolve) => setTimeout(resolve, repeatPauseMs));
  }
}

export function apiUrl(path: string): string {
  return resolveApiBaseUrl() + path;
}

/** Where the API answers; empty for the address that the page itself came from. */
export function resolveApiBaseUrl(): string {
  if (window.keloDesktopShell?.isDesktopShell) return "";
  try {
    const address = window.desktop?.getApiBaseUrl?.();
    if (address) return address;
  } catch {
    // The desktop process did not answer: its API listens on the usual port.
  }
  const isServedPage = window.location.protocol.startsWith("http");
  return isServedPage && clientPlatform() !== "desktop" ? "" : "http://127.0.0.1:5001";
}

function buildHeaders(path: string, address: string, request: RequestInit): Headers {
  const headers = new Headers(request.headers);
  const platform = clientPlatform();
  headers.set("X-Kelo-Client-Platform", platform);
  // The server writes e-mails in the language that the person reads on screen, not in the browser's.
  headers.set("Accept-Language", currentUiLanguage());
  if (platform === "desktop") headers.set("X-Kelo-Client-Version", clientVersion);
  if (!isOwnAddress(address)) return headers;
  const setupToken = setupTokenFor(path);
  if (setupToken) headers.set("X-Kelo-Setup-Token", setupToken);
  const token = sessionToken();
  if (token) headers.set("Authorization", `Bearer ${token}`);
  else if (platform !== "desktop" && changesData(request.method)) headers.set("X-Kelo-CSRF", "1");
  const bookId = pathsWithoutBook.some((prefix) => isPathUnder(path, prefix)) ? null : selectedBookId();
  if (bookId !== null) headers.set("X-Accounting-Book-Id", String(bookId));
  return headers;
}

/** Another host must get neither the session nor the book. */
function isOwnAddress(address: string): boolean {
  const origin = new URL(address, window.location.href).origin;
  return origin === window.location.origin || origin === new URL(apiUrl("/"), window.location.href).origin;
}

async function withTimeout(
  wanted: number | undefined,
  callerSignal: AbortSignal | null | undefined,
  send: (signal: AbortSignal) => Promise<Response>,
): Promise<Response> {
  const isUsable = typeof wanted === "number" && Number.isFinite(wanted) && wanted > 0;
  const timeout = AbortSignal.timeout(isUsable ? Math.min(wanted, longestTimeoutMs) : defaultTimeoutMs);
  const signal = callerSignal ? AbortSignal.any([callerSignal, timeout]) : timeout;
  // The bridge knows no signal, so the wait itself ends with it.
  const ended = new Promise<never>((_, reject) => {
    if (signal.aborted) reject(signal.reason);
    signal.addEventListener("abort", () => reject(signal.reason), { once: true });
  });
  try {
    return await Promise.race([send(signal), ended]);
  } catch (error) {
    if (!timeout.aborted || callerSignal?.aborted) throw error;
    throw new ApiError(translate("The server did not answer in time. Check the list before you try again."), {
      status: 0,
      code: "API_TIMEOUT",
    });
  }
}

async function sendOverBridge(bridge: NonNullable<DesktopBridge["apiFetch"]>, path: string, init: RequestInit) {
  const headers = [...new Headers(init.headers)];
  const body = typeof init.body === "string" ? { body: init.body } : {};
  const answer = await bridge(path, { method: init.method ?? "GET", headers, ...body });
  // An answer such as 204 may have no body at all, not even an empty one.
  const hasNoBody = [101, 204, 205, 304].includes(answer.status);
  return new Response(hasNoBody ? null : (answer.bodyText ?? ""), {
    status: answer.status,
    statusText: answer.statusText ?? "",
    headers: answer.headers ?? [],
  });
}

/** Some refusals concern the session itself, wherever they come up: it has ended, is locked, or needs a new password. */
async function noticeSessionRefusal(path: string, answer: Response): Promise<void> {
  if (!path.startsWith("/") || path.startsWith("//") || ![401, 403, 423].includes(answer.status)) return;
  const body = parseJson(await answer.clone().text());
  if (!isRecord(body)) return;
  if (answer.status === 423 && body.code === "APP_SESSION_LOCKED") markSessionLocked();
  if (answer.status === 423 && body.code === "BOOK_LOCKED") window.dispatchEvent(new CustomEvent(bookLockedEvent));
  if (
    answer.status === 401 &&
    ["AUTH_REQUIRED", "AUTH_INVALID_SESSION", "SESSION_IP_CHANGED"].includes(`${body.code}`)
  ) {
    markSessionEnded();
  }
  const profile = readStoredProfile();
  if (answer.status === 403 && body.code === "PASSWORD_CHANGE_REQUIRED" && profile && !profile.passwordChangeRequired) {
    updateStoredUser({
      passwordChangeRequired: true,
      passwordChangeReason: typeof body.passwordChangeReason === "string" ? body.passwordChangeReason : null,
      passwordPolicy: body.passwordPolicy,
      passwordExpiresAt: typeof body.passwordExpiresAt === "string" ? body.passwordExpiresAt : null,
    });
  }
}
