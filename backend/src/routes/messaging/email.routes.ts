// What can be asked about e-mail. The provider proves itself in its own way, so its route asks for no sign-in.
import type { Request } from "express";
import { hourMilliseconds } from "../../../../lib/durations.js";
import * as email from "../../controllers/messaging/email.controller.js";
import { createRateLimiter } from "../../middleware/rateLimit.middleware.js";
import { routeTable } from "../routeTable.js";

/**
 * Serves a person's own e-mail preferences, an administrator's test message and announcement, and
 * the feedback that the provider posts. Each call of limit builds a limiter that lets five
 * requests through per hour and key, and refuses with the code it was given.
 */
const limit = (code: string) =>
  createRateLimiter({
    windowMs: hourMilliseconds,
    max: 5,
    key: ({ tenant, authUserId, ip }: Request) => `${tenant?.slug ?? "local"}:${authUserId}:${ip}`,
    code,
  });

/**
 * The limiters stand in before, which runs after the privilege gate, so a request refused for want
 * of system.configure uses up none of the five.
 */
export const emailRoutes = routeTable([
  { method: "get", path: "/settings/me/email-notifications", handler: email.getMyPreferences },
  { method: "patch", path: "/settings/me/email-notifications", handler: email.patchMyPreferences },
  {
    method: "post",
    path: "/admin/email/test",
    privilege: "system.configure",
    before: [limit("EMAIL_TEST_RATE_LIMITED")],
    handler: email.sendPlatformTest,
  },
  {
    method: "post",
    path: "/admin/email/announcement",
    privilege: "system.configure",
    before: [limit("EMAIL_BROADCAST_RATE_LIMITED")],
    handler: email.sendAnnouncement,
  },
  { method: "post", path: "/email/webhooks/postmark", handler: email.receivePostmarkFeedback },
]);
