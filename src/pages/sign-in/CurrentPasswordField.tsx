// Asks for the password that the signed-in person has now.
import type { ComponentProps } from "react";
import { Field } from "../../design-system/Field.js";
import { PasswordInput } from "../../design-system/PasswordInput.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useCurrentUser } from "../../lib/session.js";

/**
 * Only these two settings of the input can be passed through, so callers cannot alter its
 * autoComplete or required.
 */
type CurrentPasswordFieldProps = Pick<ComponentProps<typeof PasswordInput>, "autoFocus" | "density"> & {
  value: string;
  /**
   * Receives the text itself, not the event.
   */
  onChange: (password: string) => void;
};

/**
 * The passed settings are spread first and the fixed ones follow, so the fixed ones win.
 */
export function CurrentPasswordField({ value, onChange, ...input }: CurrentPasswordFieldProps) {
  const translate = useTranslate();
  // May be absent; the hidden field then holds an empty string, which keeps it a controlled input.
  const user = useCurrentUser();
  return (
    <>
      {/* Tells the browser's password store whose password it is. */}
      <input type="hidden" name="email" autoComplete="username" value={user?.email ?? ""} readOnly />
      <Field label={translate("Current password")}>
        <PasswordInput
          {...input}
          autoComplete="current-password"
          required
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
      </Field>
    </>
  );
}
