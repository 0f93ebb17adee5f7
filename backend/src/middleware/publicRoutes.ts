// The requests that nobody needs to sign in for: the ways to sign in, and what proves itself by a key or a link of its own.
import type { Request } from "express";
import { equalInConstantTime } from "../security/digest.js";

const publicRoutes = new Set([
  "GET /",
  "GET /status",
  "POST /auth/login",
  "POST /auth/signup",
  "POST /auth/login/verify-mfa",
  "POST /auth/webauthn/login/options",
  "POST /auth/webauthn/login/verify",
  "POST /auth/activate",
  "POST /auth/reset-password",
  "POST /auth/password/forgot",
  "POST /auth/password/reset",
  "POST /auth/email/verify",
  "POST /email/customer-consent/confirm",
  "POST /email/customer-consent/unsubscribe",
  "POST /email/company-identity/confirm",
  "GET /email/company-oauth/google/callback",
  "GET /email/company-oauth/microsoft/callback",
  "GET /contact-center/google/callback",
  "POST /email/webhooks/postmark",
  "POST /auth/mfa/admin-reset",
  "GET /auth/sso/start",
  "GET /auth/sso/callback",
  "GET /auth/sso/native/browser",
  "POST /auth/sso/native/start",
  "POST /auth/sso/native/confirm",
  "POST /auth/sso/native/finish",
  "GET /auth/saml/start",
  "POST /auth/saml/callback",
  "POST /setup/register-owner",
  "GET /setup/status",
]);

/** Also notes on the request whether the desktop program sent it: some of its steps ask that later. */
export function isPublicRoute(request: Request): boolean {
  request.desktopSetupTokenValidated = hasValidDesktopSetupToken(request);
  const { method, path } = request;
  if (method === "OPTIONS" || publicRoutes.has(`${method} ${path}`)) return true;
  if (path === "/api/v1" || path.startsWith("/api/v1/") || path.startsWith("/scim/v2/")) return true;
  return request.desktopSetupTokenValidated && method === "POST" && path === "/desktop/setup/configure-db";
}

/** The desktop program draws the token anew at each launch and gives it to nobody but this process. */
export function hasValidDesktopSetupToken(request: Request): boolean {
  const expected = process.env.KELO_DESKTOP_SETUP_TOKEN?.trim();
  const given = request.get("x-kelo-setup-token")?.trim();
  return Boolean(expected && given) && equalInConstantTime(String(given), String(expected));
}
