// The e-mail addresses of the signed-in person. A new one counts once the link sent to it was opened.
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { Button } from "../../../design-system/Button.js";
import { Field } from "../../../design-system/Field.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { Input } from "../../../design-system/Input.js";
import { FailedState, SkeletonRows } from "../../../design-system/StateMessage.js";
import { StatusBadge } from "../../../design-system/StatusBadge.js";
import { textToTranslate, useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import { showToast } from "../../../lib/toasts.js";
import { SettingsPage } from "../SettingsPage.js";
import { SettingsRow } from "../SettingsRow.js";
import { takeProvenStep, verifyIdentity } from "../stepUp.js";

/**
 * Drives the page: one row is drawn per entry, in this order. The const assertion keeps each kind
 * as a literal, and Kind and the keys of EmailStatus are derived from those literals; without it
 * they would widen to plain strings.
 */
const kinds = [
  {
    kind: "primary",
    label: textToTranslate("Primary email"),
    detail: textToTranslate("Used for sign-in and account messages."),
  },
  {
    kind: "recovery",
    label: textToTranslate("Recovery email"),
    detail: textToTranslate("An additional verified address for password recovery."),
  },
  {
    kind: "notification",
    label: textToTranslate("Notification email"),
    detail: textToTranslate("Where optional account notifications may be delivered."),
  },
] as const;

type Kind = (typeof kinds)[number]["kind"];
type Address = { email: string; verified: boolean };
/**
 * The template key turns the kind "recovery" into the field recoveryEmail, so a kind added above
 * also needs such a field in the answer of the server. Null means that no address is set. A
 * pending change stands apart from the address it is to replace, so one kind can have both.
 */
type EmailStatus = Record<`${Kind}Email`, Address | null> & {
  pendingEmailChanges: { kind: Kind; email: string }[];
};

/**
 * Loads the state of all addresses with one query and draws a row per kind from it. Resending,
 * removing and changing each go to the server; removing and changing then refetch, since the rows
 * show what the server reports and nothing is edited locally. The kind held in changing decides
 * whether the change window is open, and for which row.
 */
export function EmailAddressesPage() {
  const translate = useTranslate();
  const [changing, setChanging] = useState<Kind | null>(null);
  const { data, error, refetch } = useQuery({
    queryKey: ["my-email-addresses"],
    queryFn: () => getJson<EmailStatus>("/auth/email/status"),
  });
  // Reports both outcomes as a toast, because it runs straight from a button and no form is there
  // to show an error. It does not refetch, as the rows are left as they were.
  const resend = async (kind: Kind) => {
    try {
      await sendJson("POST", "/auth/email/resend-verification", { kind });
      showToast({
        title: translate("Verification sent"),
        message: translate("Open the link in the message to finish."),
        tone: "success",
      });
    } catch (failure) {
      showToast({ message: messageOf(failure), tone: "error" });
    }
  };
  const remove = async (kind: Kind) => {
    // The proof of identity comes first: takeProvenStep hands the credentials to the callback,
    // which sends them together with the kind. The kind is spread in last, so nothing in the
    // credentials can replace it.
    const isRemoved = await takeProvenStep(
      { title: translate("Remove this address"), variant: "danger" },
      (credentials) => sendJson("POST", "/auth/email/remove", { ...credentials, kind }),
    );
    // Without a completed removal the list has not changed, so the refetch is left out.
    if (isRemoved) await refetch();
  };
  // A failed query takes over the page only while there is no data; if a later refetch fails, the
  // rows already loaded stay. Neither error nor data means the first load is still running, which
  // shows the skeleton.
  return (
    <SettingsPage>
      {error && !data ? (
        <FailedState error={error} onRetry={refetch} className="px-0 pt-0" />
      ) : data ? (
        <ul className="max-w-180">
          {kinds.map(({ kind, label, detail }) => {
            // The literal type of kind makes this lookup checked: "primary" reads primaryEmail.
            const address = data[`${kind}Email`];
            // Undefined when no change is waiting for this kind. A waiting change offers the
            // resend button even if the current address is verified; so does an address whose
            // verified is exactly false. A missing address gives undefined there, not false, and
            // so no button. The primary address gets no button for removal.
            const pending = data.pendingEmailChanges.find((change) => change.kind === kind);
            return (
              <SettingsRow
                key={kind}
                title={
                  <>
                    {translate(label)}
                    <AddressBadge address={address} />
                  </>
                }
                actions={
                  <>
                    {(pending || address?.verified === false) && (
                      <Button onClick={() => resend(kind)}>{translate("Resend verification")}</Button>
                    )}
                    <Button onClick={() => setChanging(kind)}>
                      {address ? translate("Change email") : translate("Add email")}
                    </Button>
                    {address && kind !== "primary" && (
                      <Button variant="danger" onClick={() => remove(kind)}>
                        {translate("Remove")}
                      </Button>
                    )}
                  </>
                }
              >
                <p className="text-body text-ink">
                  <bdi dir={address ? "ltr" : undefined}>{address?.email ?? translate("No address added")}</bdi>
                </p>
                {pending
                  ? translate(
                      "Verification pending for {email}. The current address stays active until that address is verified.",
                      { email: pending.email },
                    )
                  : translate(detail)}
              </SettingsRow>
            );
          })}
        </ul>
      ) : (
        <SkeletonRows rows={3} />
      )}
      {changing && <ChangeWindow kind={changing} onChanged={refetch} onClose={() => setChanging(null)} />}
    </SettingsPage>
  );
}

/**
 * Judges only the address in force: null gives "Not configured", otherwise the verified flag
 * decides. A pending change does not alter the badge.
 */
function AddressBadge({ address }: { address: Address | null }) {
  const translate = useTranslate();
  if (!address) return <StatusBadge>{translate("Not configured")}</StatusBadge>;
  return address.verified ? (
    <StatusBadge tone="success">{translate("Verified")}</StatusBadge>
  ) : (
    <StatusBadge tone="warning">{translate("Unverified")}</StatusBadge>
  );
}

/**
 * The result of onChanged is left open as unknown, so that refetch can be passed in directly
 * although its promise carries a value nobody here needs.
 */
type ChangeWindowProps = { kind: Kind; onChanged: () => unknown; onClose: () => void };

/**
 * Asks for the new address of one kind. It is mounted only while open, so the field starts empty
 * each time, and closing after a submit is left to FormWindow.
 */
function ChangeWindow({ kind, onChanged, onClose }: ChangeWindowProps) {
  const translate = useTranslate();
  const [email, setEmail] = useState("");
  const change = async () => {
    const credentials = await verifyIdentity({ title: translate("Confirm that it is you") });
    // Unlike a removal, a change that is called off at the identity check throws, so the submit
    // counts as failed instead of ending as if the link had been sent.
    if (!credentials) {
      throw new Error(translate("Enter your current password or use a passkey to confirm this change."));
    }
    await sendJson("POST", "/auth/email/change", { ...credentials, kind, email: email.trim() });
    // Waited for, so that the submit ends only after the list has been asked for again and can
    // show the pending change.
    await onChanged();
  };
  return (
    <FormWindow
      title={translate("New e-mail address")}
      description={translate("We send a link there. The address counts once you have opened it.")}
      submitLabel={translate("Send link")}
      onSubmit={change}
      onClose={onClose}
    >
      <Field label={translate("Email")}>
        <Input
          type="email"
          required
          maxLength={254}
          autoComplete="email"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
      </Field>
    </FormWindow>
  );
}
