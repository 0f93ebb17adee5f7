// A new business gets a workspace of its own on the hosted service.
import { useState } from "react";
import { isEmailAddress } from "../../../lib/emailForm.js";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { StepColumn } from "../../components/auth/StepColumn.js";
import { buttonClasses } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { Wizard } from "../../design-system/Wizard.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { formatCountdown, useAttemptPause } from "./auth-onboarding.js";
import { postAuth } from "./authRequest.js";
import { BackToSignIn } from "./ForgotPassword.js";
import { NewPasswordFields } from "./NewPasswordFields.js";
import { meetsPasswordRule } from "./signupValidation.js";

/**
 * Gathers an owner account, a company name and a password in three wizard steps, posts them as one
 * signup request, and then replaces the form with a result page. The typed values share one form
 * object, so a step's check and the final request read the same state. The wizard reports its step
 * into `current`, from which the frame takes its title, introduction and side column. The
 * workspace address in the answer is checked before the result page offers it as a link.
 */
type NewWorkspace = { workspaceUrl?: string; email?: string; emailVerificationRequired?: boolean };
type Result = { name: string; email: string; emailVerificationRequired: boolean; signInUrl: string | null };

/** Making a workspace creates a whole database. */
const longestWaitMs = 300_000;
/**
 * Also the value the form returns to after success, so its keys must stay those that the input
 * helper and the password fields write.
 */
const emptyForm = { name: "", email: "", companyName: "", password: "", confirmPassword: "" };

export function Signup() {
  const translate = useTranslate();
  const pause = useAttemptPause();
  const [form, setForm] = useState(emptyForm);
  const [current, setCurrent] = useState("account");
  const [result, setResult] = useState<Result | null>(null);
  // The trimmed copies serve the checks and the request, while the inputs keep the raw text;
  // trimming in the input itself would swallow the space typed between two words.
  const name = form.name.trim();
  const email = form.email.trim();
  const companyName = form.companyName.trim();

  // Refuses by throwing a translated sentence. The password rule, the confirmation and the running
  // pause are tested before the request, so a mistake found here costs no attempt at the server.
  const create = async () => {
    if (!meetsPasswordRule(form.password)) {
      throw new Error(
        translate("Use 12+ characters with at least three of upper, lower, number, and symbol, within 72 UTF-8 bytes."),
      );
    }
    if (form.password !== form.confirmPassword) throw new Error(translate("Password confirmation does not match."));
    if (pause.secondsLeft > 0) {
      // With 90 seconds left the message says "1m 30s".
      const countdown = formatCountdown(pause.secondsLeft);
      throw new Error(translate("Too many attempts. Try again in {countdown}.", { countdown }));
    }
    // The password goes out exactly as typed, because spaces in it count; only the other fields
    // are trimmed, and the email is put in lower case.
    const body = { companyName, name, email: email.toLowerCase(), password: form.password };
    const answer = await postAuth<NewWorkspace>("/auth/signup", body, translate("Could not create your workspace."), {
      requestTimeoutMs: longestWaitMs,
    }).catch((failure) => {
      // Starts the pause only for a 429 that names a waiting time. Throwing again skips the reset
      // below, so what the person typed survives a failed request.
      pause.noteFailure(failure);
      throw failure;
    });
    // Drops both passwords from state once the workspace exists. The constants used below belong
    // to this render and still hold the typed name and email.
    setForm(emptyForm);
    setResult({
      name: companyName,
      email: answer.email || email,
      emailVerificationRequired: answer.emailVerificationRequired === true,
      signInUrl: signInAddressOf(answer.workspaceUrl),
    });
  };

  // Stands after the hooks, which React needs to run in the same order on every render.
  if (result) return <WorkspaceCreated {...result} />;
  // Builds one controlled input and copies the rest of the form on each change. Email shares its
  // step with the name, so it alone gives up the focus.
  const input = (field: keyof typeof form, type: string, autoComplete: string) => (
    <Input
      key={field}
      type={type}
      autoComplete={autoComplete}
      autoFocus={field !== "email"}
      required
      density="comfortable"
      value={form[field]}
      onChange={(event) => setForm({ ...form, [field]: event.target.value })}
    />
  );
  // Rebuilt on every render, so each check closes over the values typed last.
  const steps = [
    {
      key: "account",
      label: translate("Your account"),
      title: translate("Create your owner account"),
      description: translate("Use the name and work email you will sign in with."),
      content: (
        <div className="flex flex-col gap-4">
          <Field label={translate("Your name")}>{input("name", "text", "name")}</Field>
          <Field label={translate("Work email")}>{input("email", "email", "email")}</Field>
        </div>
      ),
      onNext: () => {
        // Lengths are taken after trimming: " A " counts as one character and is refused.
        if (name.length >= 2 && isEmailAddress(email)) return;
        throw new Error(translate("Enter your name and a valid work email."));
      },
    },
    {
      key: "business",
      label: translate("Business"),
      title: translate("Name your business workspace"),
      description: translate(
        "Your business receives its own accounting workspace. You will configure currency, fiscal calendar, and your first book after signing in.",
      ),
      content: <Field label={translate("Company name")}>{input("companyName", "text", "organization")}</Field>,
      onNext: () => {
        if (companyName.length < 2) throw new Error(translate("Company name must contain at least two characters."));
      },
    },
    {
      key: "security",
      label: translate("Security"),
      title: translate("Protect your account"),
      description: translate("Choose a unique password for access to your company's financial records."),
      content: (
        <div className="flex flex-col gap-4">
          <NewPasswordFields
            label={translate("Password")}
            password={form.password}
            onPassword={(password) => setForm({ ...form, password })}
            confirmation={form.confirmPassword}
            onConfirmation={(confirmPassword) => setForm({ ...form, confirmPassword })}
          />
        </div>
      ),
    },
  ];
  // Matches by key, so the starting value of `current` has to be the key of the first step.
  const step = steps.find(({ key }) => key === current);
  return (
    <AuthWorkspaceFrame
      title={step?.title ?? ""}
      introduction={step?.description}
      column={<StepColumn steps={steps} current={current} />}
    >
      <Wizard
        steps={steps}
        progress="none"
        size="comfortable"
        finishLabel={translate("Create workspace")}
        onStep={setCurrent}
        onFinish={create}
      />
    </AuthWorkspaceFrame>
  );
}

/**
 * The workspace exists in either case. A null address therefore gives an error with a way back
 * instead of a link, since the form must not be sent again for the same workspace.
 */
function WorkspaceCreated({ name, email, emailVerificationRequired, signInUrl }: Result) {
  const translate = useTranslate();
  return (
    <AuthWorkspaceFrame
      title={translate("{name} is ready", { name })}
      introduction={
        emailVerificationRequired
          ? translate("Open the link that we have sent to {email}, then sign in.", { email })
          : translate("Sign in as {email}.", { email })
      }
    >
      <div className="flex flex-col gap-4">
        {signInUrl ? (
          <a href={signInUrl} className={buttonClasses({ variant: "primary", size: "comfortable" })}>
            {translate("Sign in")}
          </a>
        ) : (
          <>
            <FormError
              message={translate(
                "Your workspace was created, but its sign-in address could not be verified. Contact support to recover this workspace.",
              )}
            />
            <BackToSignIn />
          </>
        )}
      </div>
    </AuthWorkspaceFrame>
  );
}

/** Only the plain address of a workspace is followed: anything more could lead people and their passwords elsewhere. */
function signInAddressOf(workspaceUrl: string | undefined): string | null {
  // The URL constructor throws on text it cannot parse, so that is tested first.
  if (!workspaceUrl || !URL.canParse(workspaceUrl)) return null;
  const { protocol, username, password, pathname, search, hash, origin } = new URL(workspaceUrl);
  // An address with only a host parses to the path "/" and passes, while one ending in "/shop" is
  // refused. The link is then built from the origin, which keeps a port if there is one.
  const isPlain = /^https?:$/.test(protocol) && !username && !password && pathname === "/" && !search && !hash;
  return isPlain ? `${origin}/login?welcome=1` : null;
}
