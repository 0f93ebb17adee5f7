// Where the company's own sign-in sends the browser back to.
import { useEffect, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { FormError } from "../../design-system/Field.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { getJson } from "../../lib/apiRequest.js";
import { useAttemptPause } from "./auth-onboarding.js";
import { BackToSignIn } from "./ForgotPassword.js";
import { SecondFactorForm } from "./SecondFactorForm.js";
import { finishSignIn, type SignedInAnswer, takeReturnPath } from "./signIn.js";

/**
 * Completes a sign-in when the browser comes back from the company's own sign-in page. Either the
 * person still owes a code, and the form's answer goes to `finish`, or the effect asks the server
 * who is signed in and passes that answer to the same place. This variable outlives the component,
 * so a second mount shares the return path and the request of the first.
 */
let arrival: { returnPath: string; user?: Promise<SignedInAnswer> } | null = null;

export function SsoCallback() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const pause = useAttemptPause();
  const asksForCode = query.get("mfa") === "1";
  const [problem, setProblem] = useState("");
  const finish = async (answer: SignedInAnswer) => {
    // The path is taken before the arrival is cleared; clearing it lets a later sign-in in the
    // same page load read its own saved path.
    const { returnPath } = arrivalOnce();
    arrival = null;
    await finishSignIn(answer, { returnPath, navigate });
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: a person arrives once
  useEffect(() => {
    const here = arrivalOnce();
    // The arrival is recorded even when a code is asked for, so the path is ready for `finish`. A
    // request already present means an earlier run will do the finishing.
    if (asksForCode || here.user) return;
    here.user = getJson<SignedInAnswer>("/auth/me");
    // The catch covers both the request and the steps of `finish`.
    here.user.then(finish).catch((failure) => setProblem(messageOf(failure)));
  }, []);

  if (asksForCode) {
    return (
      <AuthWorkspaceFrame
        title={translate("Enter your code")}
        introduction={translate("Your authenticator app shows it.")}
      >
        <SecondFactorForm pause={pause} onSignedIn={finish} onBack={() => navigate("/login", { replace: true })} />
      </AuthWorkspaceFrame>
    );
  }
  return (
    <AuthWorkspaceFrame title={problem ? translate("You are not signed in") : translate("Signing you in")}>
      {problem && (
        <div className="flex flex-col gap-4">
          <FormError message={problem} />
          <BackToSignIn />
        </div>
      )}
    </AuthWorkspaceFrame>
  );
}

/** The saved page is read once, however often React starts this one while developing. */
function arrivalOnce() {
  arrival ??= { returnPath: takeReturnPath() };
  return arrival;
}
