// E-mail and password, a passkey, or the company's own sign-in.
import { useRef, useState } from "react";
import { Link } from "react-router";
import { Button, buttonClasses } from "../../design-system/Button.js";
import { Checkbox } from "../../design-system/Choices.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { CompanyIcon, PasskeyIcon } from "../../design-system/icons.js";
import { PasswordInput } from "../../design-system/PasswordInput.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { apiUrl } from "../../lib/apiRequest.js";
import { isDesktopRuntime } from "../../lib/desktopBridge.js";
import { startNativeGoogleAuth } from "../../lib/nativeGoogleAuth.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { formatCountdown, type useAttemptPause } from "./auth-onboarding.js";
import { postAuth } from "./authRequest.js";
import { keepReturnPath, readRememberedEmail, type SecondFactorQuestion, type SignedInAnswer } from "./signIn.js";

/**
 * `label` is shown on the button as the server sent it, untranslated. Without `startPath` the
 * button does nothing when pressed.
 */
export type SignInOption = { provider: string; label: string; startPath?: string };

type SignInFormProps = {
  /** The company's own sign-in, when the server offers one. */
  option: SignInOption | null;
  /**
   * Used only for the company's sign-in, which leaves the page; for the other ways the caller
   * already knows where to go.
   */
  returnPath: string;
  /** Why the person is back here, from the company's own sign-in. */
  notice: string;
  pause: ReturnType<typeof useAttemptPause>;
  onAnswer: (answer: SignedInAnswer & SecondFactorQuestion, email: string, remember: boolean) => Promise<void>;
};

/**
 * Offers three ways to sign in, each with its own submission, all ending in `onAnswer`. The caller
 * decides there whether a second factor is due. Because the submissions are separate, only the
 * button that was pressed shows itself as busy, while `start` keeps them from overlapping.
 */
export function SignInForm({ option, returnPath, notice, pause, onAnswer }: SignInFormProps) {
  const translate = useTranslate();
  // The function itself is passed, so React reads the remembered address once, on the first
  // render. The starting focus follows from it: on the password when an address is known,
  // otherwise on the address.
  const [email, setEmail] = useState(readRememberedEmail);
  const [password, setPassword] = useState("");
  const [remember, setRemember] = useState(true);
  // Set only while a native Google sign-in is under way. It then swaps the company button for a
  // Cancel button, which aborts through this controller.
  const [google, setGoogle] = useState<AbortController | null>(null);
  const passwordInput = useRef<HTMLInputElement>(null);
  // Trimmed in one place, so the requests, the remembered address and the link to the
  // forgotten-password page all use the same text.
  const address = email.trim();

  // The common path of password and passkey. `ask` is a function and not a promise, so that no
  // request goes out while a pause is running.
  const attempt = async (ask: () => Promise<SignedInAnswer & SecondFactorQuestion>) => {
    if (pause.secondsLeft > 0) {
      const countdown = formatCountdown(pause.secondsLeft);
      throw new Error(translate("Too many sign-in attempts. Try again in {countdown}.", { countdown }));
    }
    try {
      // The address and the tick are those of the moment of sending; typing while the request runs
      // does not change what is remembered.
      await onAnswer(await ask(), address, remember);
    } catch (failure) {
      pause.noteFailure(failure);
      // The next attempt replaces the wrong password, and is not added to it.
      passwordInput.current?.select();
      throw failure;
    }
  };
  const byPassword = useSubmission(() =>
    attempt(() => postAuth("/auth/login", { email: address, password }, translate("Login failed."))),
  );
  // `ignoreDismissal` stands outside `attempt`, so it sees the failure after `attempt` has noted
  // it and thrown it on. Whatever it does not throw again leaves no message in the form.
  const byPasskey = useSubmission(() => attempt(() => signInWithPasskey(address)).catch(ignoreDismissal));
  const byCompany = useSubmission(async () => {
    if (!option?.startPath) return;
    // Only Google inside the desktop program goes on below. Google in a browser, or another
    // provider on the desktop, takes the redirect.
    if (option.provider !== "google" || !isDesktopRuntime()) {
      // Has to happen before the redirect: leaving the page discards everything held in memory,
      // the return path included.
      keepReturnPath(returnPath);
      window.location.assign(apiUrl(option.startPath));
      return;
    }
    // A new controller for each try, since one that was aborted stays aborted and would cancel the
    // next sign-in at once.
    const controller = new AbortController();
    setGoogle(controller);
    try {
      await onAnswer(await startNativeGoogleAuth({ signal: controller.signal }), address, remember);
    } catch (failure) {
      pause.noteFailure(failure);
      // The signal is asked instead of the error, so a cancelled sign-in gets its own words
      // whatever kind of error the abort led to.
      if (controller.signal.aborted) throw new Error(translate("Google sign-in cancelled."));
      throw new Error(messageOf(failure, translate("Google sign-in failed.")));
    } finally {
      // Runs after success, failure and cancelling alike, and brings the company button back in
      // place of Cancel.
      setGoogle(null);
    }
  });
  const isBusy = byPassword.busy || byPasskey.busy || byCompany.busy;
  // `start` clears all three before a new try, so no older failure hides a newer one. The notice
  // comes last and is visible only while none of them has a message.
  const problem = byPassword.problem || byPasskey.problem || byCompany.problem || notice;
  /** Only one of the three at a time, and only the latest one's failure. */
  const start = (way: typeof byPassword) => (event?: { preventDefault: () => void }) => {
    // Comes before the busy test on purpose: pressing Enter during a running request would
    // otherwise let the browser submit the form itself and reload the page.
    event?.preventDefault();
    if (isBusy) return;
    // Includes the way about to start, so its old message is gone while the new try runs.
    for (const other of [byPassword, byPasskey, byCompany]) other.setProblem("");
    return way.submit();
  };

  return (
    <form onSubmit={start(byPassword)} className="flex flex-col gap-4">
      <Field label={translate("Email")}>
        <Input
          type="email"
          name="email"
          autoComplete="username webauthn"
          autoCapitalize="none"
          spellCheck={false}
          maxLength={254}
          required
          autoFocus={!email}
          density="comfortable"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
      </Field>
      <Field
        label={translate("Password")}
        aside={
          <Link to="/forgot-password" state={{ email: address }} className="text-accent-text hover:underline">
            {translate("Forgot password?")}
          </Link>
        }
      >
        <PasswordInput
          ref={passwordInput}
          name="password"
          autoComplete="current-password"
          required
          autoFocus={email !== ""}
          density="comfortable"
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
      </Field>
      <Checkbox
        label={translate("Remember my email")}
        checked={remember}
        onChange={(event) => setRemember(event.target.checked)}
      />
      <FormError message={problem} />
      <div className="mt-1 flex flex-col gap-2.5">
        <Button type="submit" variant="primary" size="comfortable" busy={byPassword.busy}>
          {translate("Sign in")}
        </Button>
        <div className="flex gap-2 *:flex-1">
          <Button size="comfortable" icon={PasskeyIcon} busy={byPasskey.busy} onClick={start(byPasskey)}>
            {translate("Passkey")}
          </Button>
          {option && !google && (
            <Button size="comfortable" icon={CompanyIcon} busy={byCompany.busy} onClick={start(byCompany)}>
              {option.label}
            </Button>
          )}
          {google && (
            <button type="button" className={buttonClasses({ size: "comfortable" })} onClick={() => google.abort()}>
              {translate("Cancel")}
            </button>
          )}
        </div>
      </div>
    </form>
  );
}

/**
 * Takes two requests with the browser's question between them: the server issues the options, the
 * person's device signs them, and the server verifies the response. With no address typed an empty
 * object is sent, so the request names no account.
 */
async function signInWithPasskey(email: string): Promise<SignedInAnswer> {
  // Takes the type of the options from the library's own function. A type import vanishes when
  // compiled, so it does not load the package.
  type Ceremony = Parameters<typeof import("@simplewebauthn/browser")["startAuthentication"]>[0]["optionsJSON"];
  const { options } = await postAuth<{ options: Ceremony }>("/auth/webauthn/login/options", email ? { email } : {});
  // Loaded only here, so people who sign in with a password never download it.
  const { startAuthentication } = await import("@simplewebauthn/browser");
  // Opens the browser's passkey question and rejects if the person closes it; that rejection is
  // what `ignoreDismissal` looks for.
  const response = await startAuthentication({ optionsJSON: options });
  return postAuth<SignedInAnswer>("/auth/webauthn/login/verify", { response });
}

/** Closing the browser's question is an answer, not a failure. */
function ignoreDismissal(failure: unknown): void {
  // Browsers report a closed question under this name, and one that ran out of time as well. Both
  // end quietly; any other failure, such as a refusal by the server, is thrown on and shown.
  if (!(failure instanceof Error && failure.name === "NotAllowedError")) throw failure;
}
