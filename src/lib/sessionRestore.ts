// A new tab of a signed-in browser has the session's cookie but no profile yet: it asks the server who is signed in.
import { apiFetch } from "./apiRequest.js";
import { markSessionUnlocked } from "./appLock/appLockConfig.js";
import { clientPlatform } from "./desktopBridge.js";
import { hasSignedOut, isSignedIn, type SignedInPayload, storeSignedInUser } from "./session.js";

let running: Promise<boolean> | null = null;

/** True when somebody is signed in afterwards. */
export function restoreSession(): Promise<boolean> {
  if (isSignedIn()) return Promise.resolve(true);
  if (hasSignedOut()) return Promise.resolve(false);
  running ??= readSession().finally(() => {
    running = null;
  });
  return running;
}

async function readSession(): Promise<boolean> {
  try {
    const answer = await apiFetch("/auth/me");
    if (!answer.ok) return false;
    const user: SignedInPayload = await answer.json();
    await storeSignedInUser(user);
    // In a browser the server keeps the lock, and a locked session gets no answer here.
    if (clientPlatform() === "web") markSessionUnlocked();
    return true;
  } catch {
    return false;
  }
}
