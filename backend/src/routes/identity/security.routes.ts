// Signing in, sessions, the first owner, each person's own account, and the people of the organisation.
import * as appLock from "../../controllers/identity/appLock.controller.js";
import * as emailRecovery from "../../controllers/identity/emailRecovery.controller.js";
import { authorizeSensitiveExport } from "../../controllers/identity/export.controller.js";
import * as mfa from "../../controllers/identity/mfa.controller.js";
import * as ownerSetup from "../../controllers/identity/ownerSetup.controller.js";
import * as password from "../../controllers/identity/password.controller.js";
import * as preferences from "../../controllers/identity/preferences.controller.js";
import { patchMyProfile } from "../../controllers/identity/profile.controller.js";
import * as securityPolicy from "../../controllers/identity/securityPolicy.controller.js";
import * as session from "../../controllers/identity/session.controller.js";
import * as signIn from "../../controllers/identity/signIn.controller.js";
import * as users from "../../controllers/identity/users.controller.js";
import * as webauthn from "../../controllers/identity/webauthn.controller.js";
import { requireOwnerSetup } from "../../security/setupAccess.js";
import { routeTable } from "../routeTable.js";
import { appLockUnlockRateLimiter, ownerSetupLimit, publicRecoveryRateLimiter } from "./limits.js";

/**
 * Common part of the routes that are used without a session to recover access. They share one
 * limiter, so 20 password resets and 10 address verifications within its window use up the 30
 * calls of a workspace and address together. `as const` keeps the method as the literal `post`; as
 * a plain string it would no longer fit a route's type after spreading.
 */
const recovery = { method: "post", before: [publicRecoveryRateLimiter] } as const;

/**
 * An entry with a `privilege` is for administrators; one without it leaves it to the handler to
 * find out whose session, password or token the request brings. That is why a link to reset
 * somebody's MFA is created under `users.manage`, but used at `/auth/mfa/admin-reset` without any
 * privilege: its holder can't sign in yet. In `before` the order counts: the limiter of the owner
 * setup stands ahead of the access check, so refused attempts are counted as well. Two paths lead
 * to the same password reset and must stay alike.
 */
export const securityRoutes = routeTable([
  { method: "post", path: "/auth/login", handler: signIn.login },
  { method: "post", path: "/auth/login/verify-mfa", handler: signIn.verifyMfaLogin },
  { method: "post", path: "/auth/webauthn/login/options", handler: webauthn.startLogin },
  { method: "post", path: "/auth/webauthn/login/verify", handler: webauthn.finishLogin },
  { method: "post", path: "/auth/activate", handler: password.activateAccount },

  {
    method: "post",
    path: "/setup/register-owner",
    before: [ownerSetupLimit, requireOwnerSetup],
    handler: ownerSetup.registerOwner,
  },
  { method: "get", path: "/setup/status", handler: ownerSetup.getSetupStatus },
  { method: "post", path: "/setup/complete", privilege: "settings.manage", handler: ownerSetup.completeSetup },
  { method: "post", path: "/settings/bootstrap-owner", privilege: "users.manage", handler: ownerSetup.bootstrap },

  { method: "post", path: "/auth/logout", handler: session.logout },
  { method: "post", path: "/auth/refresh", handler: session.refreshSession },
  { method: "get", path: "/auth/sessions", handler: session.getMySessions },
  { method: "get", path: "/auth/sign-in-history", handler: session.getMySignInHistory },
  { method: "post", path: "/auth/sessions/current/trust", handler: session.trustCurrentSession },
  { method: "delete", path: "/auth/sessions/:id/trust", handler: session.clearSessionTrust },
  { method: "delete", path: "/auth/sessions/:id", handler: session.revokeMySession },
  { method: "post", path: "/auth/logout-other-sessions", handler: session.logoutOtherSessions },

  { method: "get", path: "/auth/me", handler: session.getMe },
  { method: "patch", path: "/auth/me/profile", handler: patchMyProfile },
  { method: "get", path: "/settings/me/preferences", handler: preferences.getMyPreferences },
  { method: "patch", path: "/settings/me/preferences", handler: preferences.patchMyPreferences },
  { method: "post", path: "/auth/change-password", handler: password.changePassword },
  { method: "post", path: "/auth/exports/authorize", handler: authorizeSensitiveExport },

  { ...recovery, path: "/auth/reset-password", handler: emailRecovery.resetPassword },
  { ...recovery, path: "/auth/password/reset", handler: emailRecovery.resetPassword },
  { ...recovery, path: "/auth/email/verify", handler: emailRecovery.verifyEmail },
  { method: "get", path: "/auth/email/status", handler: emailRecovery.getStatus },
  { method: "post", path: "/auth/email/remove", handler: emailRecovery.removeEmail },
  { method: "post", path: "/auth/email/change", handler: emailRecovery.changeEmail },
  { method: "post", path: "/auth/email/resend-verification", handler: emailRecovery.resendVerification },
  { ...recovery, path: "/auth/password/forgot", handler: emailRecovery.forgotPassword },

  { method: "post", path: "/auth/app-lock/configure", handler: appLock.configureAppLockPin },
  { method: "post", path: "/auth/app-lock/lock", handler: appLock.lockAppSession },
  {
    method: "post",
    path: "/auth/app-lock/unlock",
    before: [appLockUnlockRateLimiter],
    handler: appLock.unlockAppSession,
  },
  { method: "get", path: "/auth/app-lock/status", handler: appLock.getAppSessionLockStatus },

  { method: "post", path: "/auth/mfa/enroll", handler: mfa.startMfaEnrollment },
  { method: "post", path: "/auth/mfa/verify-enroll", handler: mfa.verifyMfaEnrollment },
  { method: "post", path: "/auth/mfa/disable", handler: mfa.disableMfa },
  { method: "post", path: "/auth/mfa/recovery-codes/regenerate", handler: mfa.regenerateMfaRecoveryCodes },
  { method: "post", path: "/auth/mfa/admin-reset", handler: securityPolicy.consumeUserMfaResetLink },
  { method: "post", path: "/auth/webauthn/register/options", handler: webauthn.startRegistration },
  { method: "post", path: "/auth/webauthn/register/verify", handler: webauthn.finishRegistration },
  { method: "get", path: "/auth/webauthn/credentials", handler: webauthn.listCredentials },
  { method: "delete", path: "/auth/webauthn/credentials/:id", handler: webauthn.removeCredential },

  { method: "get", path: "/settings/permissions", privilege: "users.manage", handler: users.getPermissions },
  { method: "get", path: "/settings/users", privilege: "users.manage", handler: users.getUsers },
  { method: "post", path: "/settings/users", privilege: "users.manage", handler: users.createUser },
  { method: "put", path: "/settings/users/:id", privilege: "users.manage", handler: users.updateUser },
  { method: "delete", path: "/settings/users/:id", privilege: "users.manage", handler: users.deleteUser },
  {
    method: "post",
    path: "/settings/users/:id/invite-link",
    privilege: "users.manage",
    handler: users.createUserInviteLink,
  },
  {
    method: "post",
    path: "/settings/users/:id/password-reset-link",
    privilege: "users.manage",
    handler: users.createUserPasswordResetLink,
  },
  {
    method: "post",
    path: "/settings/users/:id/mfa-reset-link",
    privilege: "users.manage",
    handler: securityPolicy.createUserMfaResetLink,
  },
  {
    method: "get",
    path: "/settings/security-policy",
    privilege: "settings.manage",
    handler: securityPolicy.getSecurityPolicy,
  },
  {
    method: "patch",
    path: "/settings/security-policy",
    privilege: "settings.manage",
    handler: securityPolicy.updateSecurityPolicy,
  },
  {
    method: "get",
    path: "/admin/security-dashboard",
    privilege: "audit.read",
    handler: securityPolicy.getSecurityDashboard,
  },
]);
