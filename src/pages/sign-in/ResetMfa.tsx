// Switches the second factor off for somebody who lost it, with the link that an administrator gave them.
import { useState } from "react";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { Button } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { sendJson } from "../../lib/apiRequest.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { BackToSignIn } from "./ForgotPassword.js";
import { useLinkToken } from "./linkToken.js";

export function ResetMfa() {
  const translate = useTranslate();
  // When the link brought a token, the field for pasting one is not shown.
  const linkToken = useLinkToken();
  const [typedToken, setTypedToken] = useState("");
  // Doubles as the sign of success: null until the reset has gone through, then the text for the
  // message. From then on the button is disabled, so the same token is not sent a second time.
  const [email, setEmail] = useState<string | null>(null);
  const { busy, problem, submit } = useSubmission(async () => {
    // The token from the link wins over a typed one. Spaces around a pasted token are dropped, so
    // a field holding only spaces ends up empty and is refused on the next line, before any
    // request.
    const token = linkToken || typedToken.trim();
    if (!token) throw new Error(translate("Reset token is required."));
    const answer = await sendJson<{ email?: string | null }>("POST", "/auth/mfa/admin-reset", { token });
    // `||` also replaces null and an empty address with general words, so the success message has
    // something to name in each case.
    setEmail(answer.email || translate("this account"));
  });
  return (
    <AuthWorkspaceFrame
      title={translate("Reset your multi-factor authentication")}
      introduction={translate(
        "Use the link an administrator sent you. This disables your current authenticator/recovery codes so you can sign in with your password and set up MFA again — it also signs out any devices where you were still logged in.",
      )}
    >
      <form onSubmit={submit} className="flex flex-col gap-2.5">
        {!linkToken && (
          <Field label={translate("Reset token")} className="mb-2.5">
            <Input
              dir="ltr"
              autoComplete="off"
              spellCheck={false}
              autoFocus
              density="comfortable"
              placeholder={translate("Paste reset token")}
              value={typedToken}
              onChange={(event) => setTypedToken(event.target.value)}
            />
          </Field>
        )}
        <FormError message={problem} />
        {email !== null && (
          <p role="status" className="mb-1.5 text-positive">
            {translate("MFA has been disabled for {email}. Sign in with your password and set up MFA again.", {
              email,
            })}
          </p>
        )}
        <Button
          type="submit"
          variant="primary"
          size="comfortable"
          busy={busy}
          busyLabel={translate("Resetting...")}
          disabled={email !== null}
        >
          {translate("Reset MFA")}
        </Button>
        <BackToSignIn />
      </form>
    </AuthWorkspaceFrame>
  );
}
