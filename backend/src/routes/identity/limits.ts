// How often the routes may be called that strangers can reach, or behind which a short code can be guessed.
import type { Request } from "express";
import { createRateLimiter } from "../../middleware/rateLimit.middleware.js";

const minuteMs = 60_000;

export const ownerSetupLimit = createRateLimiter({ windowMs: 15 * minuteMs, max: 5, code: "OWNER_SETUP_RATE_LIMITED" });

/** One count for all of them: whoever tries links tries them everywhere. */
export const publicRecoveryRateLimiter = createRateLimiter({
  windowMs: 15 * minuteMs,
  max: 30,
  key: (request) => `${workspaceOf(request)}:${request.ip ?? "unknown"}`,
  code: "RECOVERY_RATE_LIMITED",
  message: "Too many recovery attempts. Try again later.",
});

export const appLockUnlockRateLimiter = createRateLimiter({
  windowMs: 15 * minuteMs,
  max: Number(process.env.KELO_APP_LOCK_UNLOCK_MAX) || 10,
  key: (request) => `${workspaceOf(request)}:${request.authUserId ?? "unknown"}:${request.ip ?? "unknown"}`,
  code: "APP_LOCK_RATE_LIMITED",
  message: "Too many workspace unlock attempts. Try again later.",
});

function workspaceOf({ tenant }: Request): string {
  return tenant?.slug ?? "local";
}
