// How the signed-in person is shown to others.
import { useTranslate } from "../../../i18n/useTranslate.js";
import { SettingsFields, SettingsPage, SettingsSection } from "../SettingsPage.js";
import { useSettingsForm } from "../useSettingsForm.js";
import { person } from "./person.js";

/**
 * Binds the personal details to a form and draws their fields. As the one form object goes to both
 * the page and the fields, they share its values and state.
 */
export function ProfilePage() {
  const translate = useTranslate();
  const form = useSettingsForm(person);
  return (
    <SettingsPage forms={[form]}>
      <SettingsSection
        title={translate("Your details")}
        description={translate("Colleagues see them beside what you enter.")}
      >
        <SettingsFields form={form} fields={person.fields} />
      </SettingsSection>
    </SettingsPage>
  );
}
