// Locks the workspace when its user steps away, and opens it again, without ending the session.
import { translate } from "../../i18n/useTranslate.js";
import { readApiErrorMessage } from "../apiErrors.js";
import { apiFetch } from "../apiRequest.js";
import { readStored, writeStored } from "../browserStorage.js";
import { clientPlatform } from "../desktopBridge.js";
import { isSignedIn, readStoredProfile } from "../session.js";
import {
  announceAppLockChange,
  isAppLockActive,
  markSessionUnlocked,
  noRetries,
  readAppLockConfig,
  writeAppLockConfig,
} from "./appLockConfig.js";
import { unlockedFlagKey } from "./appLockGate.js";
import { unlockWithServerPin } from "./serverPin.js";

type UnlockOptions = {
  pin?: string;
  /** The device has just confirmed the person by fingerprint or face. */
  trustedBiometric?: boolean;
  /** Right after signing in: that was proof enough. */
  newSession?: boolean;
};

/** True when the session is open now. A refusal of the server is thrown with its sentence. */
export async function unlockAppSession({ pin, trustedBiometric, newSession }: UnlockOptions = {}): Promise<boolean> {
  const platform = clientPlatform();
  const isProven = newSession || (trustedBiometric && platform !== "web");
  if (platform === "desktop") {
    if (isDesktopLocked()) {
      const answer = pin ? await window.desktop?.unlockAppSessionWithPin?.(pin) : null;
      if (!answer?.ok) return false;
    } else if (!pin && !isProven && isAppLockActive()) return false;
  } else {
    if (pin) {
      await unlockWithServerPin(pin);
      return true;
    }
    if (!isSignedIn() || (!isProven && isAppLockActive())) return false;
    if (newSession) adoptServerPin();
  }
  markSessionUnlocked();
  return true;
}

/** Fails when nobody confirmed the lock: then only signing out protects the books. */
export async function lockWorkspaceSession(): Promise<true> {
  if (clientPlatform() === "desktop") lockDesktop();
  else if (clientPlatform() === "web") {
    const answer = await apiFetch("/auth/app-lock/lock", { method: "POST", requestTimeoutMs: 5000 });
    if (!answer.ok && answer.status !== 423) {
      throw new Error(await readApiErrorMessage(answer, translate("The server did not confirm the workspace lock.")));
    }
  }
  writeStored(unlockedFlagKey, null, "session");
  try {
    window.desktop?.notifyAssistantLocked?.();
  } catch {
    // The conversation is reset with the next start at the latest.
  }
  announceAppLockChange();
  return true;
}

/** Whether the lock holds at this moment in this tab. */
export function isWorkspaceLocked(): boolean {
  return isAppLockActive() && readStored(unlockedFlagKey, "session") !== "1";
}

function lockDesktop(): void {
  const lock = window.desktop?.lockAppSession;
  if (!lock) {
    throw new Error(translate("The desktop security boundary is unavailable. Sign out to protect this session."));
  }
  let isConfirmed = false;
  try {
    isConfirmed = lock() === true;
  } catch {
    // No answer is no confirmation.
  }
  if (!isConfirmed) {
    throw new Error(
      translate("The desktop security boundary did not confirm the lock. Sign out to protect this session."),
    );
  }
}

function isDesktopLocked(): boolean {
  try {
    return window.desktop?.isAppSessionLocked?.() ?? true;
  } catch {
    return true;
  }
}

/** After a new sign-in, the account's own PIN takes the place of an older lock of the whole device. */
function adoptServerPin(): void {
  const config = readAppLockConfig();
  if (!config.legacyRequiresReauthentication) return;
  const hasPin = readStoredProfile()?.appLockPinConfigured === true;
  const adopted = { enabled: hasPin, serverPinConfigured: hasPin, legacyRequiresReauthentication: false };
  writeAppLockConfig({ ...config, ...adopted, retry: noRetries });
}
