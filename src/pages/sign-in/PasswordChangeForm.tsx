// Before the workspace opens: a password that expired, or that somebody else has set, is replaced.
import { useState } from "react";
import { useNavigate } from "react-router";
import { Button } from "../../design-system/Button.js";
import { FormError } from "../../design-system/Field.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { useCurrentUser } from "../../lib/session.js";
import { signOut } from "../../lib/signOut.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { postAuth } from "./authRequest.js";
import { CurrentPasswordField } from "./CurrentPasswordField.js";
import { NewPasswordFields, useNewPassword } from "./NewPasswordFields.js";
import type { SignedInAnswer } from "./signIn.js";

/**
 * Asks for the current password and a new one typed twice. Signing out is the other way off this
 * pane.
 */
export function PasswordChangeForm({ onChanged }: { onChanged: (answer: SignedInAnswer) => Promise<void> }) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const user = useCurrentUser();
  const [currentPassword, setCurrentPassword] = useState("");
  // The account's own policy feeds both the hint under the field and the check on sending. Without
  // a user it is undefined, and `passwordRuleOf` has to settle the rule.
  const newPassword = useNewPassword({ policy: user?.passwordPolicy });
  const { busy, problem, submit } = useSubmission(async () => {
    // `check()` runs while the body is being built, so a weak or mismatched password throws before
    // anything is sent.
    await postAuth("/auth/change-password", { currentPassword, newPassword: newPassword.check() });
    // The account is read again only once the change has been accepted, so `onChanged` receives it
    // as it stands afterwards. Reading it earlier could still report the change as required, and
    // `Login` would keep showing this form.
    await onChanged(await getJson("/auth/me"));
  });
  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <CurrentPasswordField autoFocus density="comfortable" value={currentPassword} onChange={setCurrentPassword} />
      <NewPasswordFields {...newPassword.fields} />
      <FormError message={problem} />
      <div className="mt-1 flex flex-col gap-2.5">
        <Button type="submit" variant="primary" size="comfortable" busy={busy}>
          {translate("Change password")}
        </Button>
        <Button size="comfortable" onClick={() => signOut({ navigate })}>
          {translate("Sign out")}
        </Button>
      </div>
    </form>
  );
}
