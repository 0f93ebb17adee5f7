// Sets the PIN that opens the workspace again after it was locked.
import { type FormEvent, useId, useState } from "react";
import { Button } from "../../design-system/Button.js";
import { promptCredentials } from "../../design-system/dialogs.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { Modal } from "../../design-system/Modal.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { configureAppLockPin } from "../../lib/appLock/appLockPin.js";
import { updateStoredUser } from "../../lib/session.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { pinLength } from "./LockScreen.js";

/**
 * Takes a new PIN twice in a modal, asks for the current password and then stores the PIN. The
 * order matters: both entries are checked first, so the password is requested only for two equal
 * PINs of full length, and onSet is called only after the PIN has been configured. Closing the
 * modal and locking the workspace are left to the parent, although the default button text
 * mentions the lock.
 */
type PinSetupProps = { open: boolean; submitLabel?: string; onClose: () => void; onSet: () => void };

export function PinSetup({ open, submitLabel, onClose, onSet }: PinSetupProps) {
  const translate = useTranslate();
  // The submit button sits in the modal's footer, outside the form, and is tied to it by this id.
  const formId = useId();
  const [pin, setPin] = useState("");
  const [again, setAgain] = useState("");
  const { busy, problem, submit } = useSubmission(async () => {
    if (pin.length !== pinLength) throw new Error(translate("The PIN has {count} digits.", { count: pinLength }));
    if (pin !== again) throw new Error(translate("The two PINs are not the same."));
    const credentials = await promptCredentials({
      title: translate("Confirm that it is you"),
      label: translate("Current password"),
      required: true,
    });
    // Giving up the password prompt is no error: the modal stays as it was, with both entries
    // still filled in.
    if (!credentials) return;
    // If this rejects, the lines below are skipped, so the stored user is not marked as having a
    // PIN and the entries remain for another try.
    await configureAppLockPin(pin, credentials);
    updateStoredUser({ appLockPinConfigured: true });
    // The state lives as long as the component is mounted, even while open is false, so without
    // this the PIN would be back in the boxes at the next opening.
    setPin("");
    setAgain("");
    onSet();
  });
  // Applied to both boxes, so they are compared in the same form: "12a4" becomes "124", and digits
  // past the sixth are cut.
  const digits = (value: string) => value.replace(/\D/g, "").slice(0, pinLength);
  const input = { type: "password", inputMode: "numeric", autoComplete: "off" } as const;
  return (
    <Modal
      open={open}
      size="sm"
      title={translate("Choose a PIN")}
      description={translate("It opens the workspace after you have locked it, or left it alone for a while.")}
      confirmOnClose={false}
      maximizable={false}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{translate("Cancel")}</Button>
          <Button type="submit" form={formId} variant="primary" data-modal-submit="true" busy={busy}>
            {submitLabel ?? translate("Set PIN and lock")}
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={(event: FormEvent) => submit(event)} className="grid grid-cols-2 gap-3">
        <Field label={translate("PIN")}>
          <Input {...input} value={pin} onChange={(event) => setPin(digits(event.target.value))} />
        </Field>
        <Field label={translate("PIN again")}>
          <Input {...input} value={again} onChange={(event) => setAgain(digits(event.target.value))} />
        </Field>
        <FormError message={problem} className="col-span-full" />
      </form>
    </Modal>
  );
}
