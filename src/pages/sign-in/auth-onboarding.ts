// How long to wait after too many attempts, counted down on the page.
import { useEffect, useState } from "react";
import { AuthError } from "../../lib/apiErrors.js";

/** 59s, 1m 00s, 15m 05s. */
export function formatCountdown(seconds: unknown): string {
  const total = Math.max(0, Number(seconds) || 0);
  const minutes = Math.floor(total / 60);
  const rest = total % 60;
  return minutes === 0 ? `${rest}s` : `${minutes}m ${String(rest).padStart(2, "0")}s`;
}

/** While `secondsLeft` is above 0 the server would only refuse, and count the attempt. */
export function useAttemptPause() {
  const [pausedUntil, setPausedUntil] = useState(0);
  const [secondsLeft, setSecondsLeft] = useState(0);
  useEffect(() => {
    const count = () => setSecondsLeft(Math.max(0, Math.ceil((pausedUntil - Date.now()) / 1000)));
    count();
    if (pausedUntil <= Date.now()) return;
    const timer = setInterval(count, 1000);
    return () => clearInterval(timer);
  }, [pausedUntil]);

  /** Starts the pause when the failure asks for one. */
  const noteFailure = (failure: unknown) => {
    if (failure instanceof AuthError && failure.status === 429 && failure.retryAfterMs) {
      setPausedUntil(Date.now() + failure.retryAfterMs);
    }
  };
  return { secondsLeft, noteFailure };
}
