// Asks the device to confirm the person, and opens the workspace when it does.
import { useState } from "react";
import { Button } from "../../design-system/Button.js";
import { FormError } from "../../design-system/Field.js";
import { Modal } from "../../design-system/Modal.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { unlockAppSession } from "../../lib/appLock/appLock.js";
import { readAppLockConfig } from "../../lib/appLock/appLockConfig.js";
import { unlockWithDeviceBiometrics } from "../../lib/appLock/deviceBiometrics.js";

type BiometricModalProps = { open: boolean; onClose: () => void; onUnlocked: () => void };

/**
 * Two ways lead out: onUnlocked after both checks have passed, onClose for the PIN button or for
 * closing the window. The modal never hides itself; the parent does that through open.
 */
export function BiometricModal({ open, onClose, onUnlocked }: BiometricModalProps) {
  const translate = useTranslate();
  const [problem, setProblem] = useState("");
  const { label } = readAppLockConfig().biometric;
  const unlock = async () => {
    // Clears the message of the last try, so that it does not stand there while the device is
    // asking again.
    setProblem("");
    try {
      // The order matters: the session is asked to unlock only after the device check has returned
      // true. A false from either one ends in the same message.
      const isOpen = (await unlockWithDeviceBiometrics()) && (await unlockAppSession({ trustedBiometric: true }));
      if (isOpen) onUnlocked();
      else setProblem(translate("The device did not confirm you. Try again or use your PIN."));
    } catch (error) {
      // A thrown error shows its own text, unlike a plain refusal by the device.
      setProblem(messageOf(error));
    }
  };
  return (
    <Modal
      open={open}
      size="sm"
      title={translate("Unlock the workspace")}
      description={translate("Confirm with {label}.", { label: translate(label) })}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{translate("Use PIN")}</Button>
          <Button variant="primary" data-modal-submit="true" onClick={unlock}>
            {translate("Unlock")}
          </Button>
        </>
      }
    >
      <FormError message={problem} />
    </Modal>
  );
}
