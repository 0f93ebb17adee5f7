// The code from the person's authenticator app, after the password was right.
import { useState } from "react";
import { Button } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { formatCountdown, type useAttemptPause } from "./auth-onboarding.js";
import { postAuth } from "./authRequest.js";
import type { SignedInAnswer } from "./signIn.js";

type SecondFactorFormProps = {
  /** None when the server keeps the question in a cookie, as after the company's own sign-in. */
  challengeToken?: string;
  /**
   * Belongs to `Login`, which gives the same one to `SignInForm`.
   */
  pause: ReturnType<typeof useAttemptPause>;
  onSignedIn: (answer: SignedInAnswer) => Promise<void>;
  onBack: () => void;
};

export function SecondFactorForm({ challengeToken, pause, onSignedIn, onBack }: SecondFactorFormProps) {
  const translate = useTranslate();
  // Kept as text, because a recovery code is accepted too and a leading zero must not be lost:
  // "012345" is not 12345.
  const [code, setCode] = useState("");
  const { busy, problem, submit } = useSubmission(async () => {
    // This refusal and the one for an empty code stand outside the `try`. Neither has reached the
    // server, so neither is passed to `noteFailure` as a failed attempt.
    if (pause.secondsLeft > 0) {
      const countdown = formatCountdown(pause.secondsLeft);
      throw new Error(translate("Too many verification attempts. Try again in {countdown}.", { countdown }));
    }
    if (!code.trim()) throw new Error(translate("Enter your verification code."));
    try {
      // Without a token the property is left out altogether, and the server has to know the
      // question from its cookie.
      const body = challengeToken ? { challengeToken, code: code.trim() } : { code: code.trim() };
      // `onSignedIn` is awaited inside the `try` as well, so a failure while finishing the sign-in
      // is noted and shown just like a wrong code.
      await onSignedIn(await postAuth("/auth/login/verify-mfa", body, translate("Verification failed.")));
    } catch (failure) {
      // Sees the failure first, so that it can start a pause. The error is then thrown on, or the
      // form would show nothing.
      pause.noteFailure(failure);
      throw failure;
    }
  });
  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <Field label={translate("Verification code")} hint={translate("A recovery code works as well.")}>
        <Input
          autoComplete="one-time-code"
          autoCapitalize="none"
          spellCheck={false}
          dir="ltr"
          autoFocus
          density="comfortable"
          className="tabular-nums"
          value={code}
          onChange={(event) => setCode(event.target.value)}
        />
      </Field>
      <FormError message={problem} />
      <div className="mt-1 flex flex-col gap-2.5">
        <Button type="submit" variant="primary" size="comfortable" busy={busy}>
          {translate("Verify")}
        </Button>
        <Button size="comfortable" onClick={onBack}>
          {translate("Back to sign in")}
        </Button>
      </div>
    </form>
  );
}
