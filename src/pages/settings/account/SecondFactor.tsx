// Switches the authenticator app on and off, and gives out the codes for when the phone is lost.
import { useState } from "react";
import { Button } from "../../../design-system/Button.js";
import { Field } from "../../../design-system/Field.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { Input } from "../../../design-system/Input.js";
import { StatusBadge } from "../../../design-system/StatusBadge.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { sendJson } from "../../../lib/apiRequest.js";
import { updateStoredUser, useCurrentUser } from "../../../lib/session.js";
import { showToast } from "../../../lib/toasts.js";
import { CurrentPasswordField } from "../../sign-in/CurrentPasswordField.js";
import { SettingsRow } from "../SettingsRow.js";
import { withEnrollmentStepUp } from "../stepUp.js";
import { type MfaEnrollment, MfaSetupWindow } from "./MfaSetupWindow.js";
import { RecoveryCodesWindow } from "./RecoveryCodes.js";

/**
 * Shows whether the second factor is on and opens the window for each step: set-up when off, new
 * codes or turning off when on. The windows do not change its state directly; they update the
 * stored user, and the flag read from it switches the row.
 */
export function SecondFactor() {
  const translate = useTranslate();
  // Compared with true, so that a missing user or a missing flag counts as off.
  const isOn = useCurrentUser()?.mfaEnabled === true;
  // Kept only while the set-up window is open. Closing it sets null, so the next set-up has to
  // fetch a fresh secret and proof.
  const [enrollment, setEnrollment] = useState<MfaEnrollment | null>(null);
  // One state for both questions, so the two windows cannot be open together.
  const [asked, setAsked] = useState<"disable" | "renew" | null>(null);
  // Held here and not in RenewWindow, because the codes have to outlive that window: it closes,
  // and the codes are then shown in a window of their own.
  const [codes, setCodes] = useState<readonly string[] | null>(null);
  const start = async () => {
    try {
      // If the step-up gives null, the state stays null and no window opens.
      setEnrollment(await withEnrollmentStepUp<MfaEnrollment>("/auth/mfa/enroll"));
    } catch (failure) {
      // Starts from a button and not from a form, so the failure has to be shown here.
      showToast({ message: messageOf(failure), tone: "error" });
    }
  };
  return (
    <ul>
      <SettingsRow
        title={
          <>
            {translate("Authenticator app")}
            <StatusBadge tone={isOn ? "success" : "neutral"}>{isOn ? translate("On") : translate("Off")}</StatusBadge>
          </>
        }
        actions={
          isOn ? (
            <>
              <Button onClick={() => setAsked("renew")}>{translate("New recovery codes")}</Button>
              <Button variant="danger" onClick={() => setAsked("disable")}>
                {translate("Turn off")}
              </Button>
            </>
          ) : (
            <Button onClick={start}>{translate("Set up")}</Button>
          )
        }
      >
        {isOn
          ? translate("Its code is asked for at sign-in.")
          : translate("Whoever learns your password can sign in with it alone.")}
      </SettingsRow>
      {enrollment && <MfaSetupWindow enrollment={enrollment} onClose={() => setEnrollment(null)} />}
      {asked === "disable" && <DisableWindow onClose={() => setAsked(null)} />}
      {asked === "renew" && <RenewWindow onCodes={setCodes} onClose={() => setAsked(null)} />}
      {codes && <RecoveryCodesWindow codes={codes} onClose={() => setCodes(null)} />}
    </ul>
  );
}

/**
 * Turning off needs both the current password and a code. The code is sent as typed, without the
 * digit filter of the set-up, because the field takes recovery codes too.
 */
function DisableWindow({ onClose }: { onClose: () => void }) {
  const translate = useTranslate();
  const [currentPassword, setCurrentPassword] = useState("");
  const [code, setCode] = useState("");
  const disable = async () => {
    await sendJson("POST", "/auth/mfa/disable", { currentPassword, code });
    // Only after the server has agreed; a rejected request throws before this line, and the row
    // stays on.
    updateStoredUser({ mfaEnabled: false });
  };
  return (
    <FormWindow
      danger
      title={translate("Turn off the second factor")}
      submitLabel={translate("Turn off")}
      onSubmit={disable}
      onClose={onClose}
    >
      <CurrentPasswordField value={currentPassword} onChange={setCurrentPassword} />
      <Field label={translate("Code from the app, or a recovery code")}>
        <Input
          required
          autoComplete="one-time-code"
          dir="ltr"
          value={code}
          onChange={(event) => setCode(event.target.value)}
        />
      </Field>
    </FormWindow>
  );
}

/**
 * Trades the current password for a new set of codes and passes them up through onCodes, since
 * this window is gone by the time they are read.
 */
function RenewWindow({ onCodes, onClose }: { onCodes: (codes: readonly string[]) => void; onClose: () => void }) {
  const translate = useTranslate();
  const [currentPassword, setCurrentPassword] = useState("");
  const renew = async () => {
    const path = "/auth/mfa/recovery-codes/regenerate";
    // The field is optional in the type, so an answer without it gives an empty list rather than
    // undefined.
    const { recoveryCodes = [] } = await sendJson<{ recoveryCodes?: string[] }>("POST", path, { currentPassword });
    onCodes(recoveryCodes);
  };
  return (
    <FormWindow
      title={translate("New recovery codes")}
      description={translate("The codes you have now stop working.")}
      submitLabel={translate("Get new codes")}
      onSubmit={renew}
      onClose={onClose}
    >
      <CurrentPasswordField value={currentPassword} onChange={setCurrentPassword} />
    </FormWindow>
  );
}
