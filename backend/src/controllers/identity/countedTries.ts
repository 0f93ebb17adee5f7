// Counts each try at a short code before the code is looked at: of many sent at one moment, no more are examined than of
// those sent one by one.
import type { Response } from "express";
import {
  clearLoginFailures,
  consumeThrottleAttempt,
  returnThrottleAttempt,
} from "../../services/identity/loginThrottle.service.js";
import { STEP_UP_MAX_FAILURES, sendStepUpThrottle } from "./stepUp.js";

export function countTries(response: Response) {
  const keys: string[] = [];
  let isLast = false;
  return {
    /** False when the request is answered already, because this count is used up. */
    async admit(key: string): Promise<boolean> {
      const { blocked, retryAfterMs, remaining } = await consumeThrottleAttempt("stepup", key, STEP_UP_MAX_FAILURES);
      if (blocked) sendStepUpThrottle(response, retryAfterMs);
      else keys.push(key);
      isLast ||= remaining === 0;
      return !blocked;
    },
    /** The code was right. */
    clear: () => Promise.all(keys.map((key) => clearLoginFailures("stepup", key))),
    /** It came to no answer about the code, so the try was none. */
    giveBack: () => Promise.all(keys.map((key) => returnThrottleAttempt("stepup", key, STEP_UP_MAX_FAILURES))),
    /** The code was wrong. True when that was the last try, and the request is answered with the wait that follows. */
    endWithLast(): boolean {
      if (isLast) sendStepUpThrottle(response, undefined);
      return isLast;
    },
  };
}
