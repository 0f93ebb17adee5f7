// Unlocks the session with the PIN that the server holds.
import { translate } from "../../i18n/useTranslate.js";
import { AuthError, parseAuthResponse } from "../apiErrors.js";
import { apiFetch } from "../apiRequest.js";
import { isSignedIn } from "../session.js";
import { markSessionUnlocked, noRetries, readAppLockConfig, writeAppLockConfig } from "./appLockConfig.js";

/** Fails with the server's sentence when the PIN is wrong or has to wait. */
export async function unlockWithServerPin(pin: string): Promise<void> {
  if (!isSignedIn()) throw new Error(translate("Sign in before unlocking this workspace."));
  const answer = await apiFetch("/auth/app-lock/unlock", {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ pin }),
  });
  // A refusal has to leave this block as an exception, because everything after it takes the PIN
  // as accepted.
  try {
    await parseAuthResponse(answer, translate("The server could not unlock this workspace."));
  } catch (error) {
    if (error instanceof AuthError && error.status === 429) {
      const now = Date.now();
      // Without a waiting time from the server, 900,000 ms are assumed, a quarter of an hour. The
      // end is stored as a moment, so blockedForMs can still work out the rest after a reload.
      const blockedUntil = new Date(now + (error.retryAfterMs ?? 900_000)).toISOString();
      const retry = { failedAttempts: 0, blockedUntil, lastFailedAt: new Date(now).toISOString() };
      writeAppLockConfig({ ...readAppLockConfig(), retry });
    }
    throw error;
  }
  const unlocked = {
    enabled: true,
    serverPinConfigured: true,
    legacyRequiresReauthentication: false,
    retry: noRetries,
  };
  // Only these four fields change; idle time, biometrics and any local hash stay as they were
  // read.
  writeAppLockConfig({ ...readAppLockConfig(), ...unlocked });
  // Comes last, after the server's consent and the saved record, because isDeviceLocked lets
  // requests through as soon as this flag is set.
  markSessionUnlocked();
}
