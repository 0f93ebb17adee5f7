// What a person can still do while something holds the session back. Each of the gates has a list of its own: what frees
// from one of them may be just what another must prevent.
import type { Request } from "express";

type RouteTest = (request: Request) => boolean;

/** The screen is locked: only its code, or leaving, helps. */
export const isLockedSessionAllowedRoute = routes([
  "POST /auth/app-lock/unlock",
  "GET /auth/app-lock/status",
  "POST /auth/logout",
]);

/** A new password is due. */
export const isPasswordRecoveryAllowedRoute = routes(
  [
    "GET /auth/me",
    "GET /auth/sessions",
    "GET /auth/app-lock/status",
    "GET /auth/email/status",
    "POST /auth/change-password",
    "POST /auth/logout",
    "POST /auth/logout-other-sessions",
    "POST /auth/app-lock/lock",
    "POST /auth/app-lock/unlock",
    "POST /auth/email/resend-verification",
    "POST /auth/email/verify",
  ],
  /^DELETE \/auth\/sessions\/\d+$/,
);

/** The address of a new company's owner is not proven yet. */
export const isEmailVerificationAllowedRoute = routes(
  [
    "GET /auth/me",
    "GET /auth/sessions",
    "GET /auth/app-lock/status",
    "GET /auth/email/status",
    "GET /auth/sign-in-history",
    "POST /auth/change-password",
    "POST /auth/logout",
    "POST /auth/logout-other-sessions",
    "POST /auth/refresh",
    "POST /auth/app-lock/configure",
    "POST /auth/app-lock/lock",
    "POST /auth/app-lock/unlock",
    "POST /auth/email/resend-verification",
    "POST /auth/email/verify",
    "POST /auth/reset-password",
    "POST /auth/password/forgot",
    "POST /auth/password/reset",
  ],
  /^DELETE \/auth\/sessions\/[1-9]\d*$/,
);

/**
 * The organisation asks for a second factor that the person has yet to set up. The policy itself stays in reach, so that
 * an administrator who asked too early can take it back.
 */
export const isMfaEnrollmentAllowedRoute = routes(
  [
    "GET /auth/me",
    "GET /auth/sessions",
    "GET /auth/app-lock/status",
    "POST /auth/change-password",
    "POST /auth/logout",
    "POST /auth/logout-other-sessions",
    "POST /auth/app-lock/configure",
    "POST /auth/app-lock/lock",
    "POST /auth/app-lock/unlock",
    "POST /auth/mfa/enroll",
    "POST /auth/mfa/verify-enroll",
    "POST /auth/webauthn/register/options",
    "POST /auth/webauthn/register/verify",
  ],
  /^DELETE \/auth\/sessions\/\d+$/,
  /^OPTIONS /,
  /^[A-Z]+ \/(auth\/sign-in-history|settings\/security-policy|settings\/me\/preferences)$/,
  /^[A-Z]+ \/auth\/webauthn\/credentials(\/.*)?$/,
);

function routes(exact: readonly string[], ...patterns: readonly RegExp[]): RouteTest {
  const known = new Set(exact);
  return ({ method = "GET", path }) => {
    const route = `${method.toUpperCase()} ${path}`;
    return known.has(route) || patterns.some((pattern) => pattern.test(route));
  };
}
