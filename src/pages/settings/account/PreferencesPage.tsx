// How lists, times and messages behave for the signed-in person, wherever they sign in. Each choice holds at once.
import { isRecord } from "../../../../lib/isRecord.js";
import { type FormField, FormFields } from "../../../design-system/FormFields.js";
import { textToTranslate, useTranslate } from "../../../i18n/useTranslate.js";
import { queuePreferenceChanges } from "../../../lib/preferenceSync.js";
import { useCurrentUser } from "../../../lib/session.js";
import { playToneBeep } from "../../../lib/toneBeep.js";
import { SettingsPage, SettingsSection } from "../SettingsPage.js";

/**
 * UTC is put first and filtered from the rest, because some engines list it themselves and it
 * would then appear twice.
 */
const zones = ["UTC", ...Intl.supportedValuesOf("timeZone").filter((zone) => zone !== "UTC")];
/**
 * The keys must match those in defaults and in the stored preferences, since values are looked up
 * and sent by them. The labels are only marked for translation, as no hook can run outside a
 * component.
 */
const fields: readonly FormField[] = [
  {
    key: "timezone",
    label: textToTranslate("Personal timezone"),
    description: textToTranslate("Times are shown in it. The days of the books follow the company."),
    type: "select",
    // What the server begins with stands for no choice.
    options: zones.map((zone) => ({
      value: zone,
      label: zone === "UTC" ? textToTranslate("As on this device") : zone,
    })),
  },
  {
    key: "pageSize",
    label: textToTranslate("Default page size"),
    description: textToTranslate("Rows shown in paginated lists."),
    type: "select",
    options: [10, 25, 50, 100, 200].map((size) => ({ value: size, label: String(size) })),
  },
  {
    key: "audioNotifications",
    label: textToTranslate("Audio feedback"),
    description: textToTranslate("Play a short sound for successful or failed application actions."),
    type: "boolean",
  },
];

/**
 * Used for each key that the person has not stored yet.
 */
const defaults = { timezone: "UTC", pageSize: 25, audioNotifications: false };

/**
 * Draws the stored preferences over the defaults and queues a change as soon as it is made, so
 * there is no save button. With only a page size of 50 stored, the form shows UTC, 50 and no
 * sound; if what is stored is not a record, the defaults stand alone.
 */
export function PreferencesPage() {
  const translate = useTranslate();
  const stored = useCurrentUser()?.preferences?.erp;
  // Queues just the changed key under erp, for example a page size of 100, and not the whole set.
  // Switching the sound on also plays it once as a sample; switching it off stays silent.
  const change = (key: string, value: unknown) => {
    queuePreferenceChanges({ erp: { [key]: value } });
    if (key === "audioNotifications" && value === true) playToneBeep("success", { force: true });
  };
  return (
    <SettingsPage>
      <SettingsSection anchor="erp" title={translate("Lists and feedback")}>
        <FormFields fields={fields} values={{ ...defaults, ...(isRecord(stored) ? stored : {}) }} onChange={change} />
      </SettingsSection>
    </SettingsPage>
  );
}
