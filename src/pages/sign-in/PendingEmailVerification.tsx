// The workspace of a new company opens once its owner's e-mail address is confirmed.
import { useEffect, useState } from "react";
import { Navigate, useNavigate, useSearchParams } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { Button } from "../../design-system/Button.js";
import { FormError } from "../../design-system/Field.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../lib/apiRequest.js";
import { type SignedInPayload, storeSignedInUser, useCurrentUser, useIsSignedIn } from "../../lib/session.js";
import { signOut } from "../../lib/signOut.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { readReturnPath } from "./signIn.js";

export function PendingEmailVerification() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const user = useCurrentUser();
  const isSignedIn = useIsSignedIn();
  // Never set back, so the confirmation stays visible when the link is requested again.
  const [isSent, setIsSent] = useState(false);
  const { busy, problem, submit } = useSubmission(async () => {
    await sendJson("POST", "/auth/email/resend-verification", { kind: "primary" });
    setIsSent(true);
  });
  // Only an explicit true makes the page wait; a missing user or a missing flag counts as not
  // waiting.
  const isWaiting = isSignedIn && user?.emailVerificationRequired === true;
  // Has to stand above the redirects, because React needs the same hooks in the same order on
  // every render. Given false, it starts nothing.
  useVerificationNotice(isWaiting);

  // Has to come before the next test: `isWaiting` is also false for somebody signed out, who would
  // then be sent to the return path instead of the sign-in page.
  if (!isSignedIn) return <Navigate to="/login" replace />;
  // This is how the page goes on by itself: once the confirmed user is stored, `isWaiting` turns
  // false and the redirect is rendered.
  if (!isWaiting) return <Navigate to={readReturnPath(query.get("next"))} replace />;
  return (
    <AuthWorkspaceFrame
      title={translate("Confirm your e-mail address")}
      introduction={translate("We have sent a link to {email}. Open it, and this page goes on by itself.", {
        email: user.email ?? "",
      })}
    >
      <div className="flex flex-col gap-2.5">
        <FormError message={problem} />
        {isSent && (
          <p role="status" className="text-positive">
            {translate("The link is on its way again.")}
          </p>
        )}
        <Button variant="primary" size="comfortable" busy={busy} onClick={() => submit()}>
          {translate("Send the link again")}
        </Button>
        <Button size="comfortable" onClick={() => signOut({ navigate })}>
          {translate("Sign out")}
        </Button>
      </div>
    </AuthWorkspaceFrame>
  );
}

/** The link is often opened on another device, so the server is asked now and then, and when the person comes back. */
function useVerificationNotice(isWaiting: boolean): void {
  useEffect(() => {
    if (!isWaiting) return;
    const check = async () => {
      // A failed request becomes null and is ignored; the next tick or the next focus asks again.
      const user = await getJson<SignedInPayload>("/auth/me").catch(() => null);
      if (user && !user.emailVerificationRequired) await storeSignedInUser(user);
    };
    // Every 10,000 milliseconds, so six times a minute. The focus listener answers sooner for
    // somebody returning from their mail.
    const timer = setInterval(check, 10_000);
    window.addEventListener("focus", check);
    // Runs on leaving the page and also when `isWaiting` turns false, so the asking stops once the
    // address is confirmed. The listener can be removed only because it is the same `check`
    // function that was added.
    return () => {
      clearInterval(timer);
      window.removeEventListener("focus", check);
    };
  }, [isWaiting]);
}
