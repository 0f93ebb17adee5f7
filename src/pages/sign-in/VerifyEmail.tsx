// Confirms an e-mail address with the link that was sent to it.
import { useEffect, useState } from "react";
import { Link } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { buttonClasses } from "../../design-system/Button.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { sendJson } from "../../lib/apiRequest.js";
import { updateStoredUser, useIsSignedIn } from "../../lib/session.js";
import { useLinkToken } from "./linkToken.js";

/** The token works once, and React starts a page twice while developing. */
const requests = new Map<string, Promise<unknown>>();

/**
 * Shows one of three states, moved by a single request per token. The effect joins a request that
 * is already in the map or starts one, and either way attaches its own handlers to the outcome.
 */
export function VerifyEmail() {
  const translate = useTranslate();
  const token = useLinkToken();
  const isSignedIn = useIsSignedIn();
  // Without a token there is nothing to send, so the page starts out refused and the effect
  // returns early.
  const [state, setState] = useState<"checking" | "confirmed" | "refused">(token ? "checking" : "refused");
  useEffect(() => {
    if (!token) return;
    let isShown = true;
    const request = requests.get(token) ?? sendJson("POST", "/auth/email/verify", { token });
    // The promise stays in the map after it settles, so a later mount with the same token gets the
    // same outcome without sending it again.
    requests.set(token, request);
    request.then(
      () => {
        // Runs even after the page was left, because the stored user must change whatever is on
        // screen.
        updateStoredUser({ emailVerificationRequired: false });
        if (isShown) setState("confirmed");
      },
      () => isShown && setState("refused"),
    );
    return () => {
      // Mutes only this run's handlers; when React starts the effect twice, the second run sets
      // the state.
      isShown = false;
    };
  }, [token]);

  const texts = {
    checking: [translate("Confirming your address"), translate("This takes a moment.")],
    confirmed: [translate("Your address is confirmed"), translate("Messages about your account go there from now on.")],
    refused: [
      translate("This link no longer works"),
      translate("It was used already or has expired. Sign in to have a new one sent."),
    ],
  };
  const [title = "", introduction] = texts[state];
  return (
    <AuthWorkspaceFrame title={title} introduction={introduction}>
      {state !== "checking" && (
        <Link to={isSignedIn ? "/" : "/login"} className={buttonClasses({ variant: "primary", size: "comfortable" })}>
          {isSignedIn ? translate("Open the workspace") : translate("Sign in")}
        </Link>
      )}
    </AuthWorkspaceFrame>
  );
}
