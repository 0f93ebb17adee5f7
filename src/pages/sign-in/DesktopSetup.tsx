// Connects the desktop application to a MySQL server when it has no database yet, or lost it.
import { type ReactNode, useState } from "react";
import { useNavigate } from "react-router";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { Button } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { MoreDetails } from "../../design-system/MoreDetails.js";
import { PasswordInput } from "../../design-system/PasswordInput.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { suggestDatabasePassword } from "./databasePassword.js";
import { meetsPasswordRule } from "./signupValidation.js";

/**
 * The error text in DesktopSetup repeats both numbers, so a change here needs the same change
 * there.
 */
const passwordRule = { minLength: 16, requiredCharacterClasses: 3 };

export function DesktopSetup() {
  const translate = useTranslate();
  const navigate = useNavigate();
  // In a plain browser there is no window.desktop, so all three names are undefined. The presence
  // of configure then serves as the test for the desktop application.
  const { configureFirstRunDatabase: configure, restartBackend, platform } = window.desktop ?? {};
  // The initial form is given as a function so that a password is suggested once, on mounting, and
  // not again on each render. Ports are kept as strings because that is what the inputs hold.
  const [form, setForm] = useState(() => ({
    host: "127.0.0.1",
    // The application brings a server of its own, except on macOS.
    port: platform === "darwin" ? "3306" : "33107",
    rootUser: "root",
    rootPassword: "",
    databaseName: "accounting_db",
    appUser: "accounting_app",
    appPassword: suggestDatabasePassword(),
    backendPort: "5001",
  }));
  const { busy, problem, submit } = useSubmission(async () => {
    const port = Number(form.port);
    const backendPort = Number(form.backendPort);
    // An empty field becomes 0 and "abc" becomes NaN. Neither is greater than 0, so both are
    // refused; a test for <= 0 would let NaN pass.
    if (!(port > 0) || !(backendPort > 0)) throw new Error(translate("A port is a number, such as 3306."));
    // The password can be edited by hand, so it is tested on submission even though it began as a
    // suggestion.
    if (!meetsPasswordRule(form.appPassword, passwordRule)) {
      throw new Error(
        translate("The program's password needs at least 16 characters of three kinds: small, capital, digit, sign."),
      );
    }
    // The numeric ports come after the spread and so replace the strings of the same name.
    const answer = await configure?.({ ...form, port, backendPort });
    // No answer at all counts as a failure too. The message shown is the first non-empty one of
    // message, error and the general text.
    if (!answer?.ok)
      throw new Error(answer?.message || answer?.error || translate("The database could not be set up."));
    // Runs only after the database was accepted, and is awaited so that the next page does not
    // open before the restart call has settled.
    await restartBackend?.();
    // Replaces the history entry, so going back does not return to this form.
    navigate("/setup/first-run", { replace: true });
  });
  // Stands below the hooks, which React needs to be called in the same order on each render.
  if (!configure) {
    return (
      <AuthWorkspaceFrame
        title={translate("Only in the desktop application")}
        introduction={translate("It sets up its own database. Here the server has one already.")}
      />
    );
  }
  // Called as a plain function, not used as a component. As a component defined inside
  // DesktopSetup it would be a new type on each render, and the input would be remounted and lose
  // focus at every keystroke. The name is limited to keys of the form, so a misspelt one does not
  // compile.
  const field = (name: keyof typeof form, label: string, control: "text" | "password" = "text", hint?: ReactNode) => {
    const Control = control === "password" ? PasswordInput : Input;
    return (
      <Field label={label} hint={hint}>
        <Control
          required={name !== "rootPassword"}
          autoComplete="off"
          dir="ltr"
          value={form[name]}
          onChange={(event) => setForm({ ...form, [name]: event.target.value })}
        />
      </Field>
    );
  };
  // Only the server's own details are in plain view; the names, password and port for the program
  // have starting values and sit in the folded part.
  return (
    <AuthWorkspaceFrame
      wide
      title={translate("Set up the database")}
      introduction={translate("The books are kept on a MySQL server. Its administrator's account is used once, now.")}
    >
      <form onSubmit={submit} className="flex flex-col gap-5">
        <div className="grid grid-cols-2 gap-3 max-narrow:grid-cols-1">
          {field("host", translate("MySQL server"))}
          {field("port", translate("MySQL port"))}
          {field("rootUser", translate("Administrator"))}
          {field("rootPassword", translate("Administrator's password"), "password")}
        </div>
        <MoreDetails label={translate("What the program will use")}>
          <div className="grid grid-cols-2 gap-3 max-narrow:grid-cols-1">
            {field("databaseName", translate("Database"))}
            {field("appUser", translate("Its account"))}
            {field("appPassword", translate("Password of that account"), "password")}
            {field("backendPort", translate("Port of the program"))}
          </div>
          <Button className="mt-3" onClick={() => setForm({ ...form, appPassword: suggestDatabasePassword() })}>
            {translate("Suggest another password")}
          </Button>
        </MoreDetails>
        <FormError message={problem} />
        <Button type="submit" variant="primary" size="comfortable" busy={busy} className="self-start">
          {translate("Set up the database")}
        </Button>
      </form>
    </AuthWorkspaceFrame>
  );
}
