// While this device's workspace lock holds, no request about the books leaves it.
import { accountScopedStorageKey } from "../accountStorage.js";
import { readStored, readStoredRecord } from "../browserStorage.js";
import { isPhoneApplication } from "../desktopBridge.js";
import { isPathUnder } from "../pathPrefix.js";

export const appLockKey = "kelo.appLock.v1";
export const unlockedFlagKey = "kelo.appLock.sessionUnlocked";

const pathsOfLockedSession = [
  "/auth/app-lock/lock",
  "/auth/app-lock/unlock",
  "/auth/app-lock/configure",
  "/auth/app-lock/status",
  "/auth/logout",
  "/setup/status",
  "/healthz",
];

export function isDeviceLocked(path: string): boolean {
  if (pathsOfLockedSession.some((allowed) => isPathUnder(path, allowed))) return false;
  if (readStored(unlockedFlagKey, "session") === "1") return false;
  // On the phone no server or desktop process keeps the lock, so its own record decides.
  const keys = isPhoneApplication() ? [appLockKey, accountScopedStorageKey(appLockKey)] : [appLockKey];
  return keys.some((key) => {
    const config = readStoredRecord(key);
    return config?.enabled === true && Boolean(config.hash) && Boolean(config.salt);
  });
}

/** The same refusal that the server and the desktop give, so that callers treat all three alike. */
export function lockRefusal(): Response {
  const body = {
    error: "Locked",
    message: "This workspace session is locked. Unlock it before accessing financial data.",
    code: "APP_SESSION_LOCKED",
  };
  return new Response(JSON.stringify(body), {
    status: 423,
    statusText: "Locked",
    headers: { "Content-Type": "application/json" },
  });
}
