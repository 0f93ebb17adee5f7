// Finds out who asks, before any route sees the request, and holds back whoever has something to settle first.
import type { RequestHandler, Response } from "express";
import { unauthorized } from "../errors.js";
import { maskSensitiveFields } from "../services/frame/sensitiveFields.service.js";
import { assertIpAllowed } from "../services/identity/approvedNetworks.js";
import { verifyActiveSessionToken } from "../services/identity/authSession.service.js";
import { verifyToken } from "../services/identity/authToken.service.js";
import { getSettings } from "../services/identity/organizationSettings.service.js";
import { listCredentialsForUser } from "../services/identity/passkeyAssertion.service.js";
import { getAuthPasswordRequirements } from "../services/identity/passwordRules.js";
import { presentedToken } from "../services/identity/presentedToken.js";
import { getUserPrivilegesById } from "../services/identity/requestIdentity.service.js";
import { clearSessionCookies, passesSameOriginCsrf } from "../services/identity/sessionCookie.service.js";
import { revokeSessionToken } from "../services/identity/sessionList.service.js";
import {
  isEmailVerificationAllowedRoute,
  isLockedSessionAllowedRoute,
  isMfaEnrollmentAllowedRoute,
  isPasswordRecoveryAllowedRoute,
} from "./openRoutes.js";
import { type AuthRefusal, sendAuthError } from "./privileges.middleware.js";
import { isPublicRoute } from "./publicRoutes.js";

/**
 * Takes a request through Express handlers that either pass it on or answer with a refusal.
 * requireAuthUnlessPublic checks token and session and leaves what it found on the request;
 * hydrateAuthUser has to run after it, as it builds authUser from those fields, and the gates for
 * email and second factor read authUser in turn. The later handlers let a request without these
 * fields through, so they do not demand a sign-in by themselves.
 */
const invalidSession: AuthRefusal = {
  code: "AUTH_INVALID_SESSION",
  message: "Your session is invalid or has expired. Please sign in again.",
};
const networkChanged: AuthRefusal = {
  code: "SESSION_IP_CHANGED",
  message: "Your network location changed, so we need you to sign in again for security.",
};

/**
 * The checks that need only the request come first; the session and the identity are looked up
 * once the token has proved genuine.
 */
export const requireAuthUnlessPublic: RequestHandler = async (request, response, next) => {
  if (isPublicRoute(request)) return next();
  const { token, transport } = presentedToken(request);
  // Null is answered as a missing sign-in. An empty token gets past this and is refused below as a
  // bad session.
  if (token === null) {
    const message = "Sign in is required to access this resource.";
    return sendAuthError(request, response, 401, { code: "AUTH_REQUIRED", message });
  }
  const refuse = (refusal: AuthRefusal) => {
    // Comes before the answer is sent, because headers cannot be changed afterwards. Without it
    // the browser would go on presenting the same dead cookie.
    if (transport === "cookie") clearSessionCookies(request, response);
    sendAuthError(request, response, 401, refusal);
  };
  if (!token) return refuse(invalidSession);
  // A browser adds cookies by itself, even to requests started by another site's page, which it
  // does not do with a bearer token. This refusal leaves the cookies alone, so a foreign page
  // cannot sign the person out.
  if (transport === "cookie" && !passesSameOriginCsrf(request)) {
    const message = "This request could not be verified as coming from this workspace.";
    return sendAuthError(request, response, 403, { code: "CSRF_CHECK_FAILED", message });
  }
  const userId = verifyToken(token);
  if (!userId) return refuse(invalidSession);
  // Asked for together: the token is genuine, and every request waits for both answers.
  const [session, identity] = await Promise.all([
    verifyActiveSessionToken(token, undefined, { currentIp: request.ip }),
    getUserPrivilegesById(userId),
  ]);
  if (!session) return refuse(invalidSession);
  // The lookup can also give an object that marks a rejection; it is truthy, so it has to be
  // caught before the fields below are read as a session.
  if ("rejected" in session) return refuse(networkChanged);

  request.authUserId = session.userId;
  // May be missing although the session is live; hydrateAuthUser deals with that.
  request.authIdentity = identity;
  request.authSession = session;
  request.authToken = token;
  request.authTransport = transport;
  // Answers 423 and keeps the cookies, because the session is still good and only waits to be
  // unlocked.
  if (session.appLockedAt && !isLockedSessionAllowedRoute(request)) {
    response.status(423).json({
      error: "Locked",
      message: "This workspace session is locked. Unlock it before accessing financial data.",
      requestId: request.requestId,
      code: "APP_SESSION_LOCKED",
    });
    return;
  }
  next();
};

export const hydrateAuthUser: RequestHandler = async (request, response, next) => {
  const { authUserId, authToken, authIdentity: identity } = request;
  if (!authUserId) return next();
  const settings = await getSettings();
  // A live session whose user can no longer be found is ended here, so that its token does not
  // come this far again.
  if (!identity) {
    // A failed revocation is swallowed so that the caller still gets the refusal below and not a
    // database error.
    await revokeSessionToken(authToken ?? "").catch(() => false);
    if (request.authTransport === "cookie") clearSessionCookies(request, response);
    throw unauthorized("Authenticated session no longer maps to an active user.", { code: "AUTH_INVALID_SESSION" });
  }
  const passwordRequirements = getAuthPasswordRequirements(identity, settings);
  request.authUser = { ...identity, ...passwordRequirements };
  // Signing out is exempt, so that a person on a network that is not approved can still end the
  // session.
  if (!(request.method === "POST" && request.path === "/auth/logout")) assertIpAllowed(request.ip, settings);
  // Has to happen before the request moves on, since it replaces the json method that later
  // handlers answer with.
  if (settings.maskSensitiveFields) maskAnswers(response, identity.privileges);

  // Stands before the email gate: a person with both duties is told about the password first. On a
  // route open for password recovery the email gate below still applies.
  if (passwordRequirements.passwordChangeRequired && !isPasswordRecoveryAllowedRoute(request)) {
    const message = "Change your password before opening this workspace.";
    return sendAuthError(request, response, 403, {
      code: "PASSWORD_CHANGE_REQUIRED",
      message,
      ...passwordRequirements,
    });
  }
  // Hands over next as well, so this call decides whether the request goes on.
  requireEmailVerificationIfRequired(request, response, next);
};

export const requireEmailVerificationIfRequired: RequestHandler = (request, response, next) => {
  const user = request.authUser;
  if (!user?.emailVerificationRequired || isEmailVerificationAllowedRoute(request)) return next();
  sendAuthError(request, response, 403, {
    code: "EMAIL_VERIFICATION_REQUIRED",
    message: "Verify your primary email address before opening this workspace.",
    ...(user.email ? { email: user.email } : {}),
  });
};

export const requireMfaEnrollmentIfPolicyRequires: RequestHandler = async (request, response, next) => {
  const user = request.authUser;
  // Whoever has an address to prove is held back already, and must get there first.
  if (!user || user.emailVerificationRequired || isMfaEnrollmentAllowedRoute(request)) return next();
  const { requireMfa } = await getSettings();
  // Ordered so that credentials are looked up only when the policy asks for a second factor and
  // the user has no app set up.
  if (!requireMfa || user.mfaEnabled || (await listCredentialsForUser(user.id)).length > 0) return next();
  const message = "This organization requires multi-factor authentication or a passkey. Set one up to continue.";
  sendAuthError(request, response, 403, { code: "MFA_ENROLLMENT_REQUIRED", message });
};

/** Also covers what the idempotency step gives back, which it stores unmasked. */
function maskAnswers(response: Response, privileges: readonly string[]): void {
  // Keeps the json method as it was, bound to its response; calling response.json from the
  // replacement would make it call itself without end.
  const sendJson = response.json.bind(response);
  response.json = (body: unknown) => sendJson(maskSensitiveFields(body, privileges));
}
