// The passkeys of the signed-in person.
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { Button } from "../../../design-system/Button.js";
import { confirm } from "../../../design-system/dialogs.js";
import { Field } from "../../../design-system/Field.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { Input } from "../../../design-system/Input.js";
import { AddIcon } from "../../../design-system/icons.js";
import { FailedState } from "../../../design-system/StateMessage.js";
import { translate, useTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import { formatDateTime } from "../../../lib/dateTimeFormat.js";
import { SettingsRow } from "../SettingsRow.js";
import { takeProvenStep, withEnrollmentStepUp } from "../stepUp.js";

/**
 * The label may be null or blank, in which case the list falls back to a general name. A null
 * lastUsedAt means not used yet, and the row then shows when the passkey was added.
 */
type Passkey = { id: number; label: string | null; createdAt: string; lastUsedAt: string | null };

/**
 * Lists the passkeys with a button to remove each, and opens a window to add one. Adding and
 * removing both end in a refetch, but only when they report true, so a step that was called off
 * leaves the list alone.
 */
export function PasskeyList() {
  const translate = useTranslate();
  const [isAdding, setIsAdding] = useState(false);
  const { data, error, refetch } = useQuery({
    queryKey: ["passkeys"],
    queryFn: () => getJson<{ credentials: Passkey[] }>("/auth/webauthn/credentials"),
  });
  // Empty while loading as well as when there are none, so the button for adding is there from the
  // start.
  const passkeys = data?.credentials ?? [];
  // Has to stay below the hooks, because React needs the same hooks to run on each render. Data
  // from an earlier load is preferred to the error.
  if (error && !data) return <FailedState error={error} onRetry={refetch} className="px-0 pt-0" />;
  // The check for PublicKeyCredential uses typeof since naming a missing global directly would
  // throw. Browsers offer it only in a secure context, which is why the message speaks of the
  // address.
  return (
    <>
      <ul>
        {passkeys.map((passkey) => (
          <SettingsRow
            key={passkey.id}
            title={passkey.label?.trim() || translate("Passkey")}
            actions={
              <Button
                variant="danger"
                onClick={async () => {
                  // The number of passkeys goes along so that the question can warn before the
                  // last one is removed.
                  if (await removePasskey(passkey, passkeys.length)) await refetch();
                }}
              >
                {translate("Remove passkey")}
              </Button>
            }
          >
            {passkey.lastUsedAt
              ? translate("Last used {time}", { time: formatDateTime(passkey.lastUsedAt) })
              : translate("Added {time}, not used yet", { time: formatDateTime(passkey.createdAt) })}
          </SettingsRow>
        ))}
      </ul>
      {typeof PublicKeyCredential === "undefined" ? (
        <p className="text-ink-3">{translate("This browser cannot make passkeys at this address.")}</p>
      ) : (
        <Button icon={AddIcon} onClick={() => setIsAdding(true)}>
          {translate("Add passkey")}
        </Button>
      )}
      {isAdding && <NewPasskeyWindow onAdded={refetch} onClose={() => setIsAdding(false)} />}
    </>
  );
}

function NewPasskeyWindow({ onAdded, onClose }: { onAdded: () => unknown; onClose: () => void }) {
  const translate = useTranslate();
  const [label, setLabel] = useState("");
  const add = async () => {
    // A name of spaces only is trimmed to nothing and becomes "Passkey", so a label is always
    // sent. When registering is called off, the list is not fetched again.
    if (await registerPasskey(label.trim() || "Passkey")) await onAdded();
  };
  return (
    <FormWindow
      title={translate("Add passkey")}
      description={translate("Your browser then asks you to confirm on this device, or with your phone.")}
      submitLabel={translate("Continue")}
      onSubmit={add}
      onClose={onClose}
    >
      <Field label={translate("Name")} hint={translate("To tell it from others, such as “Work laptop”.")}>
        <Input maxLength={120} value={label} onChange={(event) => setLabel(event.target.value)} />
      </Field>
    </FormWindow>
  );
}

/** False when the person called it off. */
async function registerPasskey(label: string): Promise<boolean> {
  const { startRegistration } = await import("@simplewebauthn/browser");
  // Taken from the parameter of startRegistration, so that the options stay in step with the
  // library without a type import of their own.
  type Ceremony = Parameters<typeof startRegistration>[0]["optionsJSON"];
  type Start = { options: Ceremony; enrollmentProof: string };
  // The options come from the server after the step-up, along with a proof that must accompany the
  // finished registration. No start means that the person stopped there, and no browser prompt
  // follows.
  const start = await withEnrollmentStepUp<Start>("/auth/webauthn/register/options");
  if (!start) return false;
  try {
    // Here the browser asks for the finger, face, PIN or phone. Its response is then sent with the
    // proof from the same start, and only an accepted one counts as added.
    const response = await startRegistration({ optionsJSON: start.options });
    const { enrollmentProof } = start;
    await sendJson("POST", "/auth/webauthn/register/verify", { response, enrollmentProof, label });
    return true;
  } catch (failure) {
    // Browsers throw this name when the prompt is dismissed, and also when it times out, so
    // neither is shown as an error. Other failures go on to the form.
    if (failure instanceof Error && failure.name === "NotAllowedError") return false;
    throw failure;
  }
}

/**
 * Asks twice on purpose: first whether the person is sure, then for proof of identity. It is no
 * component and cannot call a hook, hence the imported translate function instead of useTranslate.
 */
async function removePasskey({ id, label }: Passkey, count: number): Promise<boolean> {
  const name = label?.trim() ? `“${label.trim()}”` : translate("this passkey");
  // With a count of 1 the text warns of being locked out; from 2 on it only says that the passkey
  // cannot be restored.
  const isSure = await confirm({
    title: translate("Remove {passkey}?", { passkey: name }),
    description:
      count <= 1
        ? translate(
            "{passkey} is your last passkey. Removing it leaves no passkey to sign in with, and you could be locked out until another sign-in method is set up. This cannot be undone.",
            { passkey: name },
          )
        : translate(
            "{passkey} will be removed and cannot be restored. You can add it again later, but you will have to re-register the device.",
            { passkey: name },
          ),
    confirmLabel: translate("Remove passkey"),
    variant: "danger",
  });
  if (!isSure) return false;
  // Only the id names the passkey to the server; the credentials travel as the body. The result
  // tells the list whether to refetch.
  return takeProvenStep({ title: translate("Remove passkey"), variant: "danger" }, (credentials) =>
    sendJson("DELETE", `/auth/webauthn/credentials/${id}`, credentials),
  );
}
