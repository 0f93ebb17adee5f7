// What people can do with their own sessions: leave, stay, and put an end to those on other devices.
import type { Request } from "express";
import { unauthorized } from "../../errors.js";
import { getEvents } from "../../services/frame/audit.service.js";
import { rotateSession } from "../../services/identity/authSession.service.js";
import { getSettings } from "../../services/identity/organizationSettings.service.js";
import {
  clearSessionCookies,
  establishSession,
  usesBrowserCookieTransport,
} from "../../services/identity/sessionCookie.service.js";
import {
  clearSessionTrustForUser,
  listActiveSessionsForUser,
  markCurrentSessionTrustedForUser,
  revokeOtherSessionsForUser,
  revokeSessionByIdForUser,
  revokeSessionToken,
} from "../../services/identity/sessionList.service.js";
import { answer } from "../_http.js";
import { recordSecurityEvent } from "../audited.js";
import { requireStepUp } from "./stepUp.js";

/**
 * Answers a signed-in person's requests about their own account and sessions. Each handler is
 * wrapped in `answer`; it either returns the body of a success or writes the response itself, as
 * refusals and the empty 204 do. The work goes to the session services, with the person taken from
 * the request and not from its body. Ending other sessions and changing device trust must first
 * pass `requireStepUp`; when that gives false the answer is already sent, so the handler just
 * returns. Audit events follow the service call, so a change that failed leaves no entry of
 * success.
 */
const daySeconds = 24 * 60 * 60;

export const getMe = answer("Load account failed", (request) => request.authUser);

/** Everybody sees their own alone, whatever else they may see. */
export const getMySignInHistory = answer("Load sign-in history failed", async (request) => ({
  events: await getEvents({ area: "security", actorId: request.authUserId, limit: 50 }),
}));

export const logout = answer(
  "Logout failed",
  async (request, response) => {
    // A missing token stays undefined and one of blanks trims to an empty string, so both end in
    // the 400 below before cookies or the audit trail are touched.
    const token = request.authToken?.trim();
    if (!token) return response.status(400).json({ error: "No active session token" });
    // First, so that the browser forgets the session even when the server cannot end it.
    if (request.authTransport === "cookie" || usesBrowserCookieTransport(request)) {
      clearSessionCookies(request, response);
    }
    await revokeSessionToken(token);
    // Recorded after the awaited revocation: if that throws, the trail tells of no sign-out that
    // did not happen.
    recordSecurityEvent(request, "logout", { userId: request.authUserId });
    response.status(204).end();
  },
  { defaultStatus: 400 },
);

export const refreshSession = answer(
  "Session refresh failed",
  async (request, response) => {
    const token = request.authToken?.trim();
    if (!token) return response.status(400).json({ error: "No active session token" });
    const from = { ipAddress: request.ip, userAgent: request.get("user-agent") };
    const successor = await rotateSession(token, undefined, from);
    // Without a successor the code falls through to the 401 below, where no new session is set up.
    if (successor) {
      const { token: next, expiresAt } = successor;
      return establishSession(request, response, { token: next, expiresAt });
    }
    // Only a cookie that carried the failed token is cleared. When `rotateSession` throws, this
    // line is not reached and the browser keeps its cookies.
    if (request.authTransport === "cookie") clearSessionCookies(request, response);
    const message = "Session could not be refreshed.";
    response.status(401).json({ error: "Unauthorized", message, code: "AUTH_INVALID_SESSION" });
  },
  { defaultStatus: 400 },
);

export const getMySessions = answer("Load active sessions failed", async (request) => {
  const { sessionLifetimeHours, trustedDevicePolicy } = await getSettings();
  const currentSessionId = request.authSession?.sessionId;
  // The policy counts the lifetime in hours and the client gets seconds: 12 hours become 43200.
  return {
    sessionTtlSeconds: sessionLifetimeHours * 60 * 60,
    trustedDevicePolicy,
    sessions: await listActiveSessionsForUser(userIdOf(request), { currentSessionId, trustedDevicePolicy }),
  };
});

export const logoutOtherSessions = answer("Sign out other sessions failed", async (request, response) => {
  if (!(await requireStepUp(request, response, "logoutOtherSessions"))) return;
  // The current session's id goes along as the one to spare. The result serves both the audit
  // entry and the answer, so the two agree.
  const revokedSessions = await revokeOtherSessionsForUser(userIdOf(request), request.authSession?.sessionId);
  recordSecurityEvent(request, "logoutOtherSessions", { revokedSessions });
  return { revokedSessions };
});

export const revokeMySession = answer(
  "Revoke session failed",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "revokeSession"))) return;
    const { id } = request.params;
    const current = { currentSessionId: request.authSession?.sessionId };
    // The service tells by `reason` why it ended nothing. No reason means the session was revoked,
    // and only then is the event written.
    const { reason } = await revokeSessionByIdForUser(userIdOf(request), id, current);
    if (reason === "current_session") {
      return response.status(400).json({ error: "Use normal sign out for the current session." });
    }
    // Every reason but the current session gives this same 404, so the client cannot tell one from
    // another.
    if (reason) return response.status(404).json({ error: "Session not found." });
    recordSecurityEvent(request, "revokeSession", { sessionId: Number(id) });
    response.status(204).end();
  },
  { defaultStatus: 400 },
);

export const trustCurrentSession = answer(
  "Trust this device failed",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "trustDevice"))) return;
    // Read only after the proof has passed, and anew for each request: once the policy is switched
    // off, even a right password gets the 403.
    const { enabled, lifetimeDays } = (await getSettings()).trustedDevicePolicy;
    if (!enabled) {
      const message = "Trusted devices are disabled by organization policy.";
      return response.status(403).json({ error: "Forbidden", code: "DEVICE_TRUST_DISABLED", message });
    }
    // Days become milliseconds: 30 days are 30 × 86400 × 1000 = 2592000000, added to the present
    // moment.
    const end = new Date(Date.now() + lifetimeDays * daySeconds * 1000);
    const result = await markCurrentSessionTrustedForUser(userIdOf(request), request.authSession?.sessionId, end);
    // The session may have ended since the request was let in. Then nothing was trusted, and the
    // 409 comes before the event is recorded.
    if (!result.trusted) {
      const message = "The current session is no longer active.";
      return response.status(409).json({ error: "Conflict", code: "SESSION_NOT_ACTIVE", message });
    }
    const { trustedAt, trustExpiresAt } = result;
    recordSecurityEvent(request, "deviceTrusted", { trustExpiresAt });
    return { ok: true, trustedAt, trustExpiresAt };
  },
  { defaultStatus: 400 },
);

export const clearSessionTrust = answer(
  "Remove device trust failed",
  async (request, response) => {
    if (!(await requireStepUp(request, response, "removeDeviceTrust"))) return;
    const { id } = request.params;
    if (!(await clearSessionTrustForUser(userIdOf(request), id))) {
      return response.status(404).json({ error: "Not Found", message: "Active session not found." });
    }
    // The id comes from the path as text, and the trail gets it as a number: "17" is filed as 17.
    recordSecurityEvent(request, "deviceTrustRemoved", { sessionId: Number(id) });
    return { ok: true };
  },
  { defaultStatus: 400 },
);

/** The door lets nobody here without one. */
export function userIdOf({ authUserId }: Request): number {
  // Zero is refused like a missing id, so the services that filter by user get a real number.
  if (!authUserId) throw unauthorized("Authenticated user is required.");
  return authUserId;
}
