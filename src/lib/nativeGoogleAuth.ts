// Google sign-in of the desktop application: it happens in the system's browser, and the client waits for its end.
import { translate } from "../i18n/useTranslate.js";
import { parseAuthResponse } from "./apiErrors.js";
import { apiFetch, resolveApiBaseUrl } from "./apiRequest.js";

/**
 * All fields are optional because the answer is used as it came, and `startNativeGoogleAuth`
 * checks each one before relying on it. The address goes to the browser, while `flowId` and
 * `pollSecret` go back to the server with each poll.
 */
type HandOff = { authorizationUrl?: string; flowId?: string; pollSecret?: string };
type HandOffOptions = { purpose?: "signin" | "link"; credentials?: object; signal?: AbortSignal };

const pollPauseMs = 3000;
const longestWaitMs = 600_000;

/** The signed-in payload, the question for a second factor, or for "link" the linked connection. */
export async function startNativeGoogleAuth<Result = Record<string, unknown>>({
  purpose = "signin",
  credentials = {},
  signal,
}: HandOffOptions = {}): Promise<Result> {
  // Looked up before the first request, so no sign-in is started on the server that this window
  // could not open.
  const open = window.keloNativeAuthBrowser?.open;
  if (!open) {
    throw new Error(
      translate("This app version cannot open secure Google authorization. Update Kelo Rorovi and try again."),
    );
  }
  const handOff = await post<HandOff>(
    purpose === "link" ? "/auth/google/link/start" : "/auth/sso/native/start",
    purpose === "link" ? { ...credentials, native: true } : {},
    translate("Could not start Google authorization."),
    signal,
  );
  const { authorizationUrl = "", flowId, pollSecret } = handOff;
  if (!isAuthorizationAddress(authorizationUrl)) {
    throw new Error(translate("The Google browser authorization address was invalid."));
  }
  if (!flowId || !pollSecret) throw new Error(translate("Google authorization could not be started."));
  await open(authorizationUrl);

  // The clock starts once `open` has resolved. With a pause of 3,000 ms before each poll, 600,000
  // ms allow about 200 polls, fewer when answers are slow. The deadline is tested before the
  // pause, so the last poll may go out slightly after it.
  const deadline = Date.now() + longestWaitMs;
  while (Date.now() < deadline) {
    await pause(signal);
    const result = await post<Result & { status?: string }>(
      "/auth/sso/native/finish",
      { flowId, pollSecret },
      translate("Could not finish Google authorization."),
      signal,
    );
    // Whatever is not "pending" ends the wait, an answer without a status included, so the caller
    // has to tell a finished sign-in from a question for a second factor.
    if (result.status !== "pending") return result;
  }
  throw new Error(translate("Google authorization timed out. Start again from Kelo Rorovi."));
}

/** Only our own hand-over page may be opened, with nothing beside its one-use ticket. */
function isAuthorizationAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const url = new URL(address);
  const parameters = [...url.searchParams.keys()];
  // The keys are counted with repeats: `?ticket=a&ticket=b` gives two and is refused, although
  // `get` would show only the first. "#" is sought in the raw text because a bare "#" at the end
  // leaves `url.hash` empty.
  return (
    url.origin === new URL(resolveApiBaseUrl() || window.location.origin).origin &&
    !url.username &&
    !url.password &&
    url.pathname === "/auth/sso/native/browser" &&
    parameters.length === 1 &&
    /^[\w-]{43}$/.test(url.searchParams.get("ticket") ?? "") &&
    !address.includes("#")
  );
}

async function post<Data>(path: string, body: object, fallback: string, signal: AbortSignal | undefined) {
  const headers = { "Content-Type": "application/json" };
  const answer = await apiFetch(path, { method: "POST", headers, body: JSON.stringify(body), signal: signal ?? null });
  return (await parseAuthResponse<Data>(answer, fallback)).data;
}

function pause(signal: AbortSignal | undefined): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(new DOMException(translate("Authorization cancelled"), "AbortError"));
    // A signal that is already aborted fires no further event, so without this test the wait would
    // run its full time.
    if (signal?.aborted) return stop();
    const timer = setTimeout(resolve, pollPauseMs);
    // An abort during the wait rejects at once, and the error leaves the polling loop through
    // `await pause(signal)`.
    signal?.addEventListener("abort", () => {
      clearTimeout(timer);
      stop();
    });
  });
}
