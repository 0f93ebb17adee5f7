// What is written to the signed-in person by e-mail.
import { useTranslate } from "../../../i18n/useTranslate.js";
import { SettingsFields, SettingsPage, SettingsSection } from "../SettingsPage.js";
import { useSettingsForm } from "../useSettingsForm.js";
import { emailNotifications } from "./emailNotifications.js";

/**
 * Binds the e-mail notification settings to a form and draws their fields in one section. The page
 * frame and the fields must get the same form object, since both work on the state that
 * useSettingsForm holds.
 */
export function EmailNotificationsPage() {
  const translate = useTranslate();
  const form = useSettingsForm(emailNotifications);
  return (
    <SettingsPage forms={[form]}>
      <SettingsSection
        title={translate("Write to me about")}
        description={translate("Messages about the safety of your account come in any case.")}
      >
        <SettingsFields form={form} fields={emailNotifications.fields} />
      </SettingsSection>
    </SettingsPage>
  );
}
