// Opens the first set-up to the one person it is for: a visitor while there is no owner, afterwards only those who manage.
import { type ReactNode, useEffect, useState } from "react";
import { Navigate, useLocation } from "react-router";
import { useTranslate } from "../../i18n/useTranslate.js";
import { apiFetch } from "../../lib/apiRequest.js";
import { safeReturnPath } from "../../lib/linkAddress.js";
import { isSignedIn, useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { StatusPage } from "../status/StatusPage.js";

/**
 * Begins as checking and moves once to one of the other three, when the status request ends.
 */
type SetupState = "checking" | "unavailable" | "needsOwner" | "hasOwner";

/** `children` learns whether the owner is still to be registered. */
export function SetupAccessGuard({ children }: { children: (needsOwner: boolean) => ReactNode }) {
  const translate = useTranslate();
  const state = useSetupState();
  const user = useCurrentUser();
  const { pathname, search, hash } = useLocation();
  if (state === "checking") return <StatusPage title={translate("Checking setup access")} busy />;
  if (state === "unavailable") {
    return (
      <StatusPage title={translate("Setup status is unavailable")} role="alert">
        {translate("Reconnect the local service and try again. Setup remains locked until its state can be verified.")}
      </StatusPage>
    );
  }
  // Comes before the checks on the user, because while there is no owner a visitor has no account
  // to sign in with.
  if (state === "needsOwner") return children(true);
  // Keeps query and fragment too, so that the person returns to the same place after signing in.
  const here = safeReturnPath(pathname + search + hash);
  // From here on an owner exists. The order is sign-in or a due password change, then the e-mail,
  // then the privilege, so each person meets the first step still open to them.
  if (!isSignedIn() || user?.passwordChangeRequired) {
    // The encoding keeps a ? or & of the return path inside next instead of splitting the login
    // address.
    return <Navigate to={`/login?next=${encodeURIComponent(here)}`} replace />;
  }
  if (user?.emailVerificationRequired) {
    return <Navigate to={`/verify-email/pending?next=${encodeURIComponent(here)}`} replace />;
  }
  // Either of the two privileges is enough.
  if (userHasPrivilege(user, "settings.manage") || userHasPrivilege(user, "system.configure")) {
    return children(false);
  }
  return (
    <StatusPage title={translate("An owner must finish setup")} role="alert">
      {translate(
        "Your account is signed in, but it cannot configure this workspace. Ask an owner or system administrator to complete first-run setup.",
      )}
    </StatusPage>
  );
}

/** Anything but a clear answer keeps the set-up closed. */
function useSetupState(): SetupState {
  const [state, setState] = useState<SetupState>("checking");
  useEffect(() => {
    // Turns false on unmount, so that an answer arriving late changes no state.
    let isShown = true;
    const read = async (): Promise<SetupState> => {
      const answer = await apiFetch("/setup/status");
      if (!answer.ok) return "unavailable";
      const status: { needsOwner?: boolean } = await answer.json();
      // Only a literal true opens the set-up to visitors. A missing field counts as hasOwner,
      // which asks for a sign-in.
      return status.needsOwner === true ? "needsOwner" : "hasOwner";
    };
    // The second handler catches a failed request as well as a body that is not JSON; both become
    // unavailable.
    read().then(
      (next) => isShown && setState(next),
      () => isShown && setState("unavailable"),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return state;
}
