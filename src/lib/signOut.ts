// Ends the session: first on the server, then on this device, also when the server cannot be reached.
import { translate } from "../i18n/useTranslate.js";
import { messageOf, readApiErrorMessage } from "./apiErrors.js";
import { apiFetch } from "./apiRequest.js";
import { clearLocalSession } from "./session.js";
import { showToast } from "./toasts.js";

/**
 * Signs the person out in a fixed order: revoke on the server, clear this device, go to the login
 * page, then say how it went. The first two steps catch their own failures and return them as
 * text, with null meaning success. So a failed server call never keeps the local session alive,
 * and the outcome reports both sides separately.
 */
type SignOutOptions = {
  navigate?: (to: string, options: { replace: boolean }) => unknown;
  clearDeviceLock?: () => unknown;
  successMessage?: string;
};
export type SignOutOutcome = { remoteRevoked: boolean; remoteError: string | null; localError: string | null };

export async function signOut(options: SignOutOptions = {}): Promise<SignOutOutcome> {
  // The session must still be there when the server is asked to end it.
  const remoteError = await revokeOnServer();
  const localError = await clearThisDevice(options.clearDeviceLock);
  const outcome = { remoteRevoked: remoteError === null, remoteError, localError };
  options.navigate?.("/login", { replace: true });
  announce(outcome, options.successMessage ?? translate("You can sign in again anytime."));
  return outcome;
}

async function revokeOnServer(): Promise<string | null> {
  try {
    const answer = await apiFetch("/auth/logout", { method: "POST" });
    // The `await` matters here: without it, a failure while reading the error message would escape
    // the catch below and stop the sign-out before the device is cleared.
    return answer.ok ? null : await readApiErrorMessage(answer, translate("The server did not revoke this session."));
  } catch (error) {
    return messageOf(error, translate("The server could not be reached."));
  }
}

async function clearThisDevice(clearDeviceLock: SignOutOptions["clearDeviceLock"]): Promise<string | null> {
  let problem: string | null = null;
  // The try stands inside the loop so that a failing device lock doesn't prevent the session from
  // being cleared. A missing `clearDeviceLock` is simply skipped.
  for (const clear of [clearDeviceLock, clearLocalSession]) {
    try {
      await clear?.();
    } catch (error) {
      problem = messageOf(error, translate("Android secure session storage could not be cleared."));
    }
  }
  return problem;
}

function announce({ remoteRevoked, remoteError, localError }: SignOutOutcome, successMessage: string): void {
  // Plain success needs both sides. Anything less gives a warning that stays until it is closed,
  // because it tells the person what to do next.
  if (remoteRevoked && localError === null) {
    showToast({ title: translate("Signed out"), message: successMessage, tone: "success" });
    return;
  }
  const advice = localError
    ? translate(
        "The page session was cleared, but Android secure storage could not confirm credential removal. Reconnect and sign out again before handing this device to someone else.",
      )
    : translate(
        "Local credentials were removed, but the server could not confirm session revocation. From another signed-in device, open Settings → Account → Active sessions and revoke this device.",
      );
  showToast({
    title: remoteRevoked ? translate("Signed out with cleanup warning") : translate("Signed out on this device only"),
    message: [advice, remoteError && `(${remoteError})`, localError && `(${localError})`].filter(Boolean).join(" "),
    tone: "warning",
    sticky: true,
  });
}
