// Sends a link to set a new password. It never tells whether an address has an account.
import { useState } from "react";
import { Link, useLocation } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { Button, buttonClasses } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { apiFetch } from "../../lib/apiRequest.js";
import { useSubmission } from "../../lib/useSubmission.js";

export function ForgotPassword() {
  const translate = useTranslate();
  const location = useLocation();
  // Opened by its own address the page has no location state. `Object(null)` then gives an empty
  // object, so reading `email` yields undefined and the field starts empty instead of throwing.
  // Coming from the sign-in form, the state carries the address typed there.
  const [email, setEmail] = useState<string>(Object(location.state).email ?? "");
  const [isSent, setIsSent] = useState(false);
  // Every failure is thrown as an already translated sentence, because `problem` is shown to the
  // person as it stands in `FormError`.
  const { busy, problem, submit } = useSubmission(async () => {
    const headers = { "Content-Type": "application/json" };
    const body = JSON.stringify({ email: email.trim() });
    // This catch covers only a request that got no answer. An answer with an error status passes
    // through and is judged by the lines below.
    const answer = await apiFetch("/auth/password/forgot", { method: "POST", headers, body }).catch(() => {
      throw new Error(translate("We could not reach the service. Check your connection and try again."));
    });
    // 429 has to be tested before `ok`: it is not an ok status either, and would otherwise get the
    // general sentence.
    if (answer.status === 429) throw new Error(translate("Too many requests. Please wait before trying again."));
    if (!answer.ok) throw new Error(translate("We could not submit your request right now. Please try again later."));
    // Swaps the field for the "Try another address" button and changes the introduction. The
    // address stays in state, so going back shows it again, ready to be corrected.
    setIsSent(true);
  });
  return (
    <AuthWorkspaceFrame
      title={translate("Forgot your password?")}
      introduction={
        isSent
          ? translate("If a verified account matches this address, we will send a password reset link.")
          : translate(
              "Enter a verified email address on your account. A reset link will be sent when recovery is available.",
            )
      }
    >
      <form onSubmit={submit} className="flex flex-col gap-2.5">
        {isSent ? (
          <Button size="comfortable" onClick={() => setIsSent(false)}>
            {translate("Try another address")}
          </Button>
        ) : (
          <>
            <Field label={translate("Account email")} className="mb-2.5">
              <Input
                type="email"
                autoComplete="email"
                autoCapitalize="none"
                spellCheck={false}
                maxLength={254}
                required
                autoFocus
                density="comfortable"
                placeholder="name@company.com"
                value={email}
                onChange={(event) => setEmail(event.target.value)}
              />
            </Field>
            <FormError message={problem} />
            <Button type="submit" variant="primary" size="comfortable" busy={busy}>
              {translate("Send reset link")}
            </Button>
          </>
        )}
        <BackToSignIn />
      </form>
    </AuthWorkspaceFrame>
  );
}

/**
 * Used by the two reset pages as well. It is a link that only looks like a button, so inside a
 * form it navigates and does not submit.
 */
export function BackToSignIn() {
  const translate = useTranslate();
  return (
    <Link to="/login" className={buttonClasses({ size: "comfortable" })}>
      {translate("Back to sign in")}
    </Link>
  );
}
