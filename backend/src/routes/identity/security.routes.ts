// Signing in, sessions, the first owner, and each person's own account.
import * as ownerSetup from "../../controllers/identity/ownerSetup.controller.js";
import * as preferences from "../../controllers/identity/preferences.controller.js";
import * as session from "../../controllers/identity/session.controller.js";
import * as signIn from "../../controllers/identity/signIn.controller.js";
import { requireOwnerSetup } from "../../security/setupAccess.js";
import { routeTable } from "../routeTable.js";

export const securityRoutes = routeTable([
  { method: "post", path: "/auth/login", handler: signIn.login },
  { method: "post", path: "/auth/login/verify-mfa", handler: signIn.verifyMfaLogin },

  { method: "post", path: "/setup/register-owner", before: [requireOwnerSetup], handler: ownerSetup.registerOwner },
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
  { method: "get", path: "/settings/me/preferences", handler: preferences.getMyPreferences },
  { method: "patch", path: "/settings/me/preferences", handler: preferences.patchMyPreferences },
]);
