// An invited person chooses a password, and is signed in with it.
import { useState } from "react";
import { useNavigate } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { Button } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { sendJson } from "../../lib/apiRequest.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { offerTour } from "../../lib/welcomeTour.js";
import { useLinkToken } from "./linkToken.js";
import { NewPasswordFields, useNewPassword } from "./NewPasswordFields.js";
import { finishSignIn, rememberEmail, type SignedInAnswer } from "./signIn.js";

/**
 * The token from the link identifies the invitation, so the form asks for no email. Submitting
 * sends one request, and its answer is what signs the person in.
 */
export function ActivateAccount() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const token = useLinkToken();
  const [name, setName] = useState("");
  const newPassword = useNewPassword();
  // The steps run in order, and a failure in one stops those after it. If the request is refused,
  // no email is remembered and no tour is offered.
  const { busy, problem, submit } = useSubmission(async () => {
    // The password is taken from check() while the body is being built, so an error thrown there
    // keeps the request from being sent. A name of spaces is trimmed to an empty string, the same
    // as leaving the field empty.
    const body = { token, password: newPassword.check(), name: name.trim() };
    const answer = await sendJson<SignedInAnswer>("POST", "/auth/activate", body);
    // An answer without an email passes null rather than undefined.
    rememberEmail(answer.email ?? null);
    offerTour();
    // Comes last because it is handed navigate and the path to go to, after which this page has
    // nothing more to do.
    await finishSignIn(answer, { returnPath: "/", navigate });
  });
  return (
    <AuthWorkspaceFrame
      title={translate("Welcome to the books")}
      introduction={translate("Choose a password to accept the invitation.")}
    >
      <form onSubmit={submit} className="flex flex-col gap-4">
        <Field
          label={translate("Your name")}
          hint={translate("Leave it empty to keep the name you were invited with.")}
        >
          <Input
            autoFocus
            autoComplete="name"
            density="comfortable"
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        <NewPasswordFields {...newPassword.fields} />
        <FormError message={problem} />
        <Button type="submit" variant="primary" size="comfortable" busy={busy} className="mt-1">
          {translate("Open the workspace")}
        </Button>
      </form>
    </AuthWorkspaceFrame>
  );
}
