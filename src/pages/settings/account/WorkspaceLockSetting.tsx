// The PIN that opens the workspace again, and after how long without a touch it closes by itself.
import { useState, useSyncExternalStore } from "react";
import { PinSetup } from "../../../components/lock/PinSetup.js";
import { Button } from "../../../design-system/Button.js";
import { ChoiceSelect } from "../../../design-system/ChoiceSelect.js";
import { StatusBadge } from "../../../design-system/StatusBadge.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import {
  isAppLockActive,
  readAppLockConfig,
  subscribeAppLockChanges,
  writeAppLockConfig,
} from "../../../lib/appLock/appLockConfig.js";
import { SettingsRow } from "../SettingsRow.js";

/**
 * In minutes. A stored value outside this list is added to the choices further down.
 */
const offeredMinutes = [2, 5, 10, 15, 30, 60];

/**
 * Shows whether the lock is on, opens the window for the PIN and, while the lock is on, offers the
 * idle time. Both values are read from the lock configuration through its subscription, so a
 * change made elsewhere in the app shows here too.
 */
export function WorkspaceLockSetting() {
  const translate = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  const isOn = useSyncExternalStore(subscribeAppLockChanges, isAppLockActive);
  // Picks out the number instead of returning the whole configuration: React compares snapshots by
  // identity, and an object built anew on each read would make it render without end.
  const idleMinutes = useSyncExternalStore(subscribeAppLockChanges, () => readAppLockConfig().idleMinutes);
  // Adds the stored time so that the select can always show it. With 20 stored, the choices are 2,
  // 5, 10, 15, 20, 30 and 60; with 15, the set drops the double. The comparison function is needed
  // because the default sort goes by text and would put 10 before 2.
  const choices = [...new Set([...offeredMinutes, idleMinutes])].sort((first, second) => first - second);
  // Choosing a time reads the configuration afresh and copies it, so only idleMinutes changes and
  // the other fields are written back as they are. Setting a PIN merely closes the window here;
  // the badge follows through the subscription.
  return (
    <ul>
      <SettingsRow
        title={
          <>
            {translate("PIN")}
            <StatusBadge tone={isOn ? "success" : "neutral"}>{isOn ? translate("On") : translate("Off")}</StatusBadge>
          </>
        }
        actions={
          <Button onClick={() => setIsOpen(true)}>{isOn ? translate("Change PIN") : translate("Set PIN")}</Button>
        }
      >
        {translate("Six digits. Ask for the lock at the top of the window.")}
      </SettingsRow>
      {isOn && (
        <SettingsRow
          title={translate("Lock by itself")}
          actions={
            <ChoiceSelect
              aria-label={translate("Lock by itself")}
              className="w-40"
              value={idleMinutes}
              options={choices.map((count) => ({ value: count, label: translate("After {count} minutes", { count }) }))}
              onChange={(minutes) => writeAppLockConfig({ ...readAppLockConfig(), idleMinutes: minutes })}
            />
          }
        >
          {translate("When nobody has touched the workspace on this device.")}
        </SettingsRow>
      )}
      <PinSetup
        open={isOpen}
        submitLabel={translate("Set PIN")}
        onClose={() => setIsOpen(false)}
        onSet={() => setIsOpen(false)}
      />
    </ul>
  );
}
