// Sets a new password with the link that was sent by e-mail or given by an administrator.
import { useNavigate } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { Button } from "../../design-system/Button.js";
import { FormError } from "../../design-system/Field.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { sendJson } from "../../lib/apiRequest.js";
import { showToast } from "../../lib/toasts.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { BackToSignIn } from "./ForgotPassword.js";
import { useLinkToken } from "./linkToken.js";
import { NewPasswordFields, useNewPassword } from "./NewPasswordFields.js";
import { rememberEmail } from "./signIn.js";

export function ResetPassword() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const token = useLinkToken();
  // Called without a policy, unlike in `PasswordChangeForm`: nobody is signed in here whose policy
  // could be read. The hint and the check both use what `passwordRuleOf` makes of undefined.
  const newPassword = useNewPassword();
  const { busy, problem, submit } = useSubmission(async () => {
    // `check()` throws before the request, so a refused password does not send the token.
    const body = { token, password: newPassword.check() };
    const { email } = await sendJson<{ email?: string }>("POST", "/auth/password/reset", body);
    // `SignInForm` starts with the remembered address, so the person finds it filled in with the
    // cursor in the password field. If the answer has no address, the one remembered before is
    // kept.
    if (email) rememberEmail(email);
    showToast({
      title: translate("Password changed"),
      message: translate("Sign in with the new one."),
      tone: "success",
    });
    // Replaces the history entry, so Back does not return to a form whose link has just been used.
    navigate("/login", { replace: true });
  });
  // Stands below the hooks, which have to run on every render. Without a token there is nothing to
  // send, so no form is offered, only the way back.
  if (!token) {
    return (
      <AuthWorkspaceFrame
        title={translate("This link is not complete")}
        introduction={translate("Open it again from the e-mail, or ask for a new one.")}
      >
        <div className="flex flex-col">
          <BackToSignIn />
        </div>
      </AuthWorkspaceFrame>
    );
  }
  return (
    <AuthWorkspaceFrame
      title={translate("Choose a new password")}
      introduction={translate("Every device that is signed in will be signed out.")}
    >
      <form onSubmit={submit} className="flex flex-col gap-4">
        <NewPasswordFields {...newPassword.fields} />
        <FormError message={problem} />
        <div className="mt-1 flex flex-col gap-2.5">
          <Button type="submit" variant="primary" size="comfortable" busy={busy}>
            {translate("Change password")}
          </Button>
          <BackToSignIn />
        </div>
      </form>
    </AuthWorkspaceFrame>
  );
}
