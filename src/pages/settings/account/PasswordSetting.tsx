// Changes the password of the signed-in person, which signs out all their other devices.
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { Button } from "../../../design-system/Button.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import { formatDateTime } from "../../../lib/dateTimeFormat.js";
import { useCurrentUser } from "../../../lib/session.js";
import { showToast } from "../../../lib/toasts.js";
import { CurrentPasswordField } from "../../sign-in/CurrentPasswordField.js";
import { NewPasswordFields, useNewPassword } from "../../sign-in/NewPasswordFields.js";
import { SettingsRow } from "../SettingsRow.js";

/**
 * Shows when the password was last changed and opens the window for changing it. The date comes
 * from its own query, which the window has repeated after a change.
 */
export function PasswordSetting() {
  const translate = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  // The error is not read: the date is an extra, and without it the row and its button still work.
  // A null date likewise leaves the text out.
  const { data, refetch } = useQuery({
    queryKey: ["signed-in-person"],
    queryFn: () => getJson<{ passwordChangedAt: string | null }>("/auth/me"),
  });
  return (
    <ul>
      <SettingsRow
        title={translate("Your password")}
        actions={<Button onClick={() => setIsOpen(true)}>{translate("Change password")}</Button>}
      >
        {data?.passwordChangedAt && translate("Changed on {date}", { date: formatDateTime(data.passwordChangedAt) })}
      </SettingsRow>
      {isOpen && <PasswordWindow onClose={() => setIsOpen(false)} onChanged={refetch} />}
    </ul>
  );
}

/**
 * Collects the current password and the new one and sends both in one request. The state lives in
 * this component, which is mounted only while open, so closing the window drops what was typed.
 */
function PasswordWindow({ onClose, onChanged }: { onClose: () => void; onChanged: () => unknown }) {
  const translate = useTranslate();
  const user = useCurrentUser();
  const [currentPassword, setCurrentPassword] = useState("");
  // The policy is undefined while there is no current user. The hook keeps the new password and
  // its fields; this window only spreads them into the form and asks for the checked value.
  const newPassword = useNewPassword({
    policy: user?.passwordPolicy,
    mismatch: translate("The new passwords do not match."),
  });
  const change = async () => {
    // The call to check is evaluated while the body is built, so if it throws, nothing is sent and
    // the toast below is not reached.
    await sendJson("POST", "/auth/change-password", { currentPassword, newPassword: newPassword.check() });
    showToast({
      title: translate("Password updated"),
      message: translate("Other active sessions were signed out."),
      tone: "success",
    });
    // Not waited for, as the password is already changed and the window need not stay for the new
    // date.
    onChanged();
  };
  return (
    <FormWindow
      title={translate("Change password")}
      submitLabel={translate("Change password")}
      onSubmit={change}
      onClose={onClose}
    >
      <CurrentPasswordField density="comfortable" value={currentPassword} onChange={setCurrentPassword} />
      <NewPasswordFields {...newPassword.fields} />
    </FormWindow>
  );
}
