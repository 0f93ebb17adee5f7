// Locks the workspace on request, and by itself once nobody has touched it for a while.
import { useEffect, useSyncExternalStore } from "react";
import { useNavigate } from "react-router";
import { translate } from "../../i18n/useTranslate.js";
import { isWorkspaceLocked, lockWorkspaceSession } from "../../lib/appLock/appLock.js";
import { isAppLockActive, readAppLockConfig, subscribeAppLockChanges } from "../../lib/appLock/appLockConfig.js";
import { signOut } from "../../lib/signOut.js";

/**
 * Reports whether the workspace is locked and runs the timer that locks it when it is left idle.
 * Both hooks follow the app lock through subscribeAppLockChanges, so locking or changing the idle
 * time elsewhere reaches them without props. Each of the listed events starts the wait again from
 * zero.
 */
const activity = ["pointerdown", "mousemove", "keydown", "scroll", "touchstart"] as const;

export function useIsWorkspaceLocked(): boolean {
  return useSyncExternalStore(subscribeAppLockChanges, isWorkspaceLocked);
}

export function useIdleLock(): void {
  const navigate = useNavigate();
  // Becomes false as soon as the workspace is locked, which removes the timer and its listeners
  // until it is unlocked.
  const isCounting = useSyncExternalStore(subscribeAppLockChanges, () => isAppLockActive() && !isWorkspaceLocked());
  const idleMinutes = useSyncExternalStore(subscribeAppLockChanges, () => readAppLockConfig().idleMinutes);
  useEffect(() => {
    if (!isCounting) return;
    let timer: ReturnType<typeof setTimeout>;
    const lock = () =>
      lockWorkspaceSession().catch(() =>
        // Nobody may find the books open because a lock failed.
        signOut({
          navigate,
          successMessage: translate("The idle lock could not be confirmed, so this device was signed out."),
        }),
      );
    const restart = () => {
      clearTimeout(timer);
      // Minutes to milliseconds: 5 gives 300,000.
      timer = setTimeout(lock, idleMinutes * 60_000);
    };
    restart();
    // Scroll events of inner elements do not bubble; capturing at the window catches them, along
    // with events whose handlers stop them further down.
    for (const name of activity) window.addEventListener(name, restart, { capture: true, passive: true });
    return () => {
      clearTimeout(timer);
      for (const name of activity) window.removeEventListener(name, restart, { capture: true });
    };
  }, [isCounting, idleMinutes, navigate]);
}
