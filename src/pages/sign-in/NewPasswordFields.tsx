// A new password, told as it is typed whether it is strong enough.
import { useState } from "react";
import { Field } from "../../design-system/Field.js";
import { CheckIcon } from "../../design-system/icons.js";
import { PasswordInput } from "../../design-system/PasswordInput.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { meetsPasswordRule, passwordRuleOf } from "./signupValidation.js";

type NewPasswordFieldsProps = {
  label?: string;
  password: string;
  onPassword: (password: string) => void;
  /** Typed a second time where a slip would lock the person out. */
  confirmation?: string;
  /**
   * Its presence decides whether the second field is shown at all; `OwnerStep` leaves it out and
   * asks once.
   */
  onConfirmation?: (confirmation: string) => void;
  policy?: unknown;
};

/** A new password that is typed twice: what the fields need, and the check before it is sent. */
export function useNewPassword({ policy, mismatch }: { policy?: unknown; mismatch?: string } = {}) {
  const translate = useTranslate();
  const [password, setPassword] = useState("");
  const [confirmation, setConfirmation] = useState("");
  // Meant to be called inside a submission: it throws a sentence for the person, or returns the
  // password to send. Strength is tested before equality, so a weak password that is also mistyped
  // is reported as weak.
  const check = () => {
    if (!meetsPasswordRule(password, passwordRuleOf(policy))) throw new Error(translate("Choose a stronger password."));
    if (password !== confirmation) throw new Error(mismatch ?? translate("Password confirmation does not match."));
    return password;
  };
  // `fields` is spread straight into `NewPasswordFields`, so the hint there and `check` here work
  // from the same policy and the same text.
  return {
    fields: { password, onPassword: setPassword, confirmation, onConfirmation: setConfirmation, policy },
    /** The password, or a refusal in words. */
    check,
  };
}

/**
 * Keeps no state of its own; both values live with the caller. While the second field is being
 * typed, a correct beginning is not an error: with the password "Abc123", "Abc" shows nothing and
 * "Abd" shows the mismatch. "Abc" is still refused on sending, since `check` wants both to be
 * equal.
 */
export function NewPasswordFields({
  label,
  password,
  onPassword,
  confirmation = "",
  onConfirmation,
  policy,
}: NewPasswordFieldsProps) {
  const translate = useTranslate();
  const rule = passwordRuleOf(policy);
  // Worked out anew on every render, so the hint turns from the rule into "Strong enough" with the
  // keystroke that fulfils it.
  const isStrong = meetsPasswordRule(password, rule);
  // `as const` keeps the values as literal types, so that they fit props that accept only certain
  // words, such as `density`.
  const common = { autoComplete: "new-password", required: true, density: "comfortable" } as const;
  return (
    <>
      <Field
        label={label ?? translate("New password")}
        hint={
          isStrong ? (
            <span className="flex items-center gap-1 text-positive">
              <CheckIcon />
              {translate("Strong enough")}
            </span>
          ) : (
            translate("At least {length} characters, {classes} of these kinds: a, A, 1, #", {
              length: rule.minLength,
              classes: rule.requiredCharacterClasses,
            })
          )
        }
      >
        <PasswordInput {...common} value={password} onChange={(event) => onPassword(event.target.value)} />
      </Field>
      {onConfirmation && (
        <Field
          label={translate("The same password again")}
          error={
            confirmation && !password.startsWith(confirmation) && translate("Password confirmation does not match.")
          }
        >
          <PasswordInput {...common} value={confirmation} onChange={(event) => onConfirmation(event.target.value)} />
        </Field>
      )}
    </>
  );
}
