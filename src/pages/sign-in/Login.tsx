// The door to the workspace: sign in, prove it a second time where the account asks for it, replace an expired password.
import { lazy, Suspense, useEffect, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { booksPlace } from "../../components/auth/booksPlace.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { readStoredProfile, useCurrentUser, useIsSignedIn } from "../../lib/session.js";
import { restoreSession } from "../../lib/sessionRestore.js";
import { useAttemptPause } from "./auth-onboarding.js";
import { SignInForm, type SignInOption } from "./SignInForm.js";
import {
  finishSignIn,
  readReturnPath,
  rememberEmail,
  type SecondFactorQuestion,
  type SignedInAnswer,
} from "./signIn.js";

// Few sign-ins need these, and every one waits for what is loaded before it.
const PasswordChangeForm = lazy(async () => ({
  default: (await import("./PasswordChangeForm.js")).PasswordChangeForm,
}));
/**
 * `lazy` expects a module with a default export, while this form is exported by name, so the
 * import is wrapped into that shape.
 */
const SecondFactorForm = lazy(async () => ({ default: (await import("./SecondFactorForm.js")).SecondFactorForm }));

/**
 * Shows one of three panes, tested in this order: the forced password change, the second-factor
 * question, the plain sign-in form. Each frame has its own `key`, so React builds a new one when
 * the pane changes and does not carry the state of the old one over.
 */
export function Login() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const returnPath = readReturnPath(query.get("next"));
  // Held here and handed to both forms, so a wait earned in one of them still counts after the
  // other has taken its place.
  const pause = useAttemptPause();
  const option = useSignInOption(returnPath);
  const isSignedIn = useIsSignedIn();
  const mustChangePassword = useCurrentUser()?.passwordChangeRequired && isSignedIn;
  // Null while no code is being asked for. It carries the address and the "remember" choice along,
  // because the sign-in form that held them is gone while the code is typed.
  const [question, setQuestion] = useState<{ challengeToken: string; email: string; remember: boolean } | null>(null);

  // The address is remembered only after `finishSignIn` has succeeded; if that rejects, the
  // question stays open as well. The server's address wins over the typed one, which may be empty
  // after a passkey sign-in. Without the tick, null is passed in place of an address.
  const finish = async (answer: SignedInAnswer, email: string, remember: boolean) => {
    await finishSignIn(answer, { returnPath, navigate });
    rememberEmail(remember ? answer.email || email : null);
    setQuestion(null);
  };
  const take = async (answer: SignedInAnswer & SecondFactorQuestion, email: string, remember: boolean) => {
    const { mfaRequired, challengeToken } = answer;
    if (mfaRequired && challengeToken) setQuestion({ challengeToken, email, remember });
    else await finish(answer, email, remember);
  };

  // Comes before the question, so a required change is shown even while `question` is still set.
  // This form calls `finishSignIn` directly and not `finish`, which leaves the remembered address
  // as it was.
  if (mustChangePassword) {
    return (
      <AuthWorkspaceFrame
        key="change"
        title={translate("Choose a new password")}
        introduction={translate("Your old one has expired or was set by somebody else.")}
      >
        <Suspense>
          <PasswordChangeForm onChanged={(answer) => finishSignIn(answer, { returnPath, navigate })} />
        </Suspense>
      </AuthWorkspaceFrame>
    );
  }
  if (question) {
    return (
      <AuthWorkspaceFrame
        key="code"
        title={translate("Enter your code")}
        introduction={translate("Your authenticator app shows it.")}
      >
        <Suspense>
          <SecondFactorForm
            challengeToken={question.challengeToken}
            pause={pause}
            onSignedIn={(answer) => finish(answer, question.email, question.remember)}
            onBack={() => setQuestion(null)}
          />
        </Suspense>
      </AuthWorkspaceFrame>
    );
  }
  // The reason comes out of the address bar, so its length is bounded: a text of 500 characters is
  // shown as its first 200. Without the parameter this is undefined and the notice stays empty.
  const refusal = query.get("ssoError")?.slice(0, 200);
  return (
    <AuthWorkspaceFrame
      key="sign-in"
      title={translate("Sign in")}
      introduction={
        query.has("welcome")
          ? translate("Your workspace is ready. Sign in with the account you have just created.")
          : booksPlace()
      }
    >
      <SignInForm
        option={option}
        returnPath={returnPath}
        notice={refusal ? translate("The company account did not sign you in: {reason}", { reason: refusal }) : ""}
        pause={pause}
        onAnswer={take}
      />
    </AuthWorkspaceFrame>
  );
}

/** Asks what else the server offers, and sends on whoever is signed in already. */
function useSignInOption(returnPath: string): SignInOption | null {
  const navigate = useNavigate();
  const [option, setOption] = useState<SignInOption | null>(null);
  useEffect(() => {
    // Turned off by the cleanup, so an answer that arrives after leaving the page neither sets
    // state nor navigates.
    let isShown = true;
    const prepare = async () => {
      // A failed status request counts as "nothing offered": the company button is missing, but
      // e-mail and password still work.
      const status = await getJson<{ auth?: { sso?: SignInOption | null } }>("/setup/status").catch(() => null);
      if (isShown) setOption(status?.auth?.sso ?? null);
      // Awaited only after the option is set, so the company button does not wait for the session.
      const isSignedIn = await restoreSession();
      // Somebody who must change the password is not sent on, because this page is where the
      // change is made. `replace` keeps the sign-in page out of the history, so Back does not lead
      // here again.
      if (isShown && isSignedIn && !readStoredProfile()?.passwordChangeRequired)
        navigate(returnPath, { replace: true });
    };
    void prepare();
    return () => {
      isShown = false;
    };
  }, [navigate, returnPath]);
  return option;
}
