// Who the first owner is.
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { setupOwnerEmail } from "../../lib/setupToken.js";
import { NewPasswordFields } from "./NewPasswordFields.js";
import type { NewOwner } from "./registerOwner.js";

/**
 * Holds nothing itself: each keystroke hands a whole new owner to the parent, copied from the
 * current one with a single property replaced. The parent has to pass that object back, or the
 * fields do not change.
 */
export function OwnerStep({ owner, onOwner }: { owner: NewOwner; onOwner: (owner: NewOwner) => void }) {
  const translate = useTranslate();
  // An address given at setup can be read but not edited, and Tab skips it. The field still shows
  // `owner.email`, so the parent has to have put the address there.
  const isGiven = setupOwnerEmail() !== "";
  return (
    <div className="flex max-w-90 flex-col gap-4">
      <Field label={translate("Your name")} required>
        <Input
          autoFocus
          required
          autoComplete="name"
          density="comfortable"
          value={owner.name}
          onChange={(event) => onOwner({ ...owner, name: event.target.value })}
        />
      </Field>
      <Field
        label={translate("Email")}
        hint={isGiven && translate("Set when the program was started. You sign in with it.")}
      >
        <Input
          type="email"
          autoComplete="username"
          density="comfortable"
          readOnly={isGiven}
          tabIndex={isGiven ? -1 : undefined}
          value={owner.email}
          onChange={(event) => onOwner({ ...owner, email: event.target.value })}
        />
      </Field>
      <NewPasswordFields
        label={translate("Password")}
        password={owner.password}
        onPassword={(password) => onOwner({ ...owner, password })}
      />
    </div>
  );
}
