// Brings the secret into the authenticator app, and proves with a code that it has arrived.
import { useEffect, useState } from "react";
import { Field } from "../../../design-system/Field.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { Input } from "../../../design-system/Input.js";
import { ModalSection } from "../../../design-system/ModalParts.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { sendJson } from "../../../lib/apiRequest.js";
import { updateStoredUser } from "../../../lib/session.js";
import { showToast } from "../../../lib/toasts.js";
import { RecoveryCodes } from "./RecoveryCodes.js";

/**
 * The answer to the start of an enrollment, which SecondFactor fetches and passes in. The token
 * and the proof go back to the server unchanged with the code; the secret, the URI and the
 * recovery codes are only shown to the person.
 */
export type MfaEnrollment = {
  challengeToken: string;
  enrollmentProof: string;
  secret: string;
  otpauthUri: string;
  recoveryCodes: string[];
};

/**
 * Walks through scanning, keeping the recovery codes and entering a code, all in one form. The
 * second factor counts as on only after the server has accepted the code, so closing the window
 * earlier leaves the stored user untouched.
 */
export function MfaSetupWindow({ enrollment, onClose }: { enrollment: MfaEnrollment; onClose: () => void }) {
  const translate = useTranslate();
  const { challengeToken, enrollmentProof, secret, otpauthUri, recoveryCodes } = enrollment;
  // Holds digits only, six at most: the input handler drops everything else before it cuts, so a
  // pasted "123 456" becomes "123456" and loses no digit to the space.
  const [code, setCode] = useState("");
  const picture = useQrPicture(otpauthUri);
  const confirm = async () => {
    try {
      await sendJson("POST", "/auth/mfa/verify-enroll", { challengeToken, enrollmentProof, code });
      // Runs only after the request has succeeded. SecondFactor reads this flag from the current
      // user to choose between "Set up" and "Turn off".
      updateStoredUser({ mfaEnabled: true });
    } catch (failure) {
      // The proof was used up with this try, so that only a new start can succeed.
      showToast({
        title: translate("Start the set-up again"),
        message: messageOf(failure),
        tone: "error",
      });
    }
  };
  // The key is shown in groups of four for typing: "ABCDEFGHIJ" becomes "ABCD EFGH IJ". The
  // lookahead asks for one more character, so a key of exactly eight gets no space at its end.
  return (
    <FormWindow
      size="md"
      title={translate("Set up the second factor")}
      submitLabel={translate("Turn on")}
      onSubmit={confirm}
      onClose={onClose}
    >
      <div>
        <ModalSection title={translate("1. Scan this with an authenticator app")}>
          <div className="flex flex-wrap items-center gap-4">
            {/* Cameras need the dark squares on white, whatever the mode. */}
            <img
              src={picture}
              alt={translate("QR code for the authenticator app")}
              className="size-40 rounded-control"
            />
            <div className="min-w-50 flex-1">
              <p className="text-ink-2">{translate("Or type this key into the app:")}</p>
              <p dir="ltr" className="mt-1 font-medium break-all select-all">
                {secret.replace(/(.{4})(?=.)/g, "$1 ")}
              </p>
            </div>
          </div>
        </ModalSection>
        <ModalSection title={translate("2. Keep the recovery codes")}>
          <RecoveryCodes codes={recoveryCodes} />
        </ModalSection>
        <ModalSection title={translate("3. Enter the code that the app shows")}>
          <Field label={translate("Six-digit code")}>
            <Input
              required
              inputMode="numeric"
              autoComplete="one-time-code"
              className="max-w-40"
              value={code}
              onChange={(event) => setCode(event.target.value.replace(/\D/g, "").slice(0, 6))}
            />
          </Field>
        </ModalSection>
      </div>
    </FormWindow>
  );
}

/**
 * Gives undefined until the picture is drawn, and for good if drawing fails. A new text starts a
 * new drawing.
 */
function useQrPicture(text: string): string | undefined {
  const [picture, setPicture] = useState<string>();
  useEffect(() => {
    // Belongs to this run of the effect alone. The cleanup clears it, so a drawing that finishes
    // after closing or after a change of text is dropped and cannot replace a newer one.
    let isShown = true;
    const draw = async () => {
      // Loaded on demand, so the QR library is fetched only once somebody sets up the second
      // factor.
      const { toDataURL } = await import("qrcode");
      const drawn = await toDataURL(text, { margin: 2, width: 320 });
      if (isShown) setPicture(drawn);
    };
    // Without the picture, the key can still be typed.
    draw().catch(() => {});
    return () => {
      isShown = false;
    };
  }, [text]);
  return picture;
}
