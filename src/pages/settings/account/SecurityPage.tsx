// How the signed-in person gets in: password, second factor, passkeys, and the PIN of the workspace lock.
import { useTranslate } from "../../../i18n/useTranslate.js";
import { SettingsPage, SettingsSection } from "../SettingsPage.js";
import { PasskeyList } from "./PasskeyList.js";
import { PasswordSetting } from "./PasswordSetting.js";
import { SecondFactor } from "./SecondFactor.js";
import { WorkspaceLockSetting } from "./WorkspaceLockSetting.js";

/**
 * Puts the four ways of getting in and locking up under one another, each in a section with its
 * own anchor. It holds no state and passes none on: each setting loads and changes its own data.
 * No form is given to the page frame, because each change goes through its own window or takes
 * effect directly.
 */
export function SecurityPage() {
  const translate = useTranslate();
  return (
    <SettingsPage>
      <SettingsSection anchor="password" title={translate("Password")}>
        <PasswordSetting />
      </SettingsSection>
      <SettingsSection
        anchor="second-factor"
        title={translate("Second factor")}
        description={translate("A code from your phone, asked for after the password.")}
      >
        <SecondFactor />
      </SettingsSection>
      <SettingsSection
        anchor="passkeys"
        title={translate("Passkeys")}
        description={translate("Sign in with your fingerprint, your face or the PIN of your device.")}
      >
        <PasskeyList />
      </SettingsSection>
      <SettingsSection
        anchor="lock"
        title={translate("Workspace lock")}
        description={translate("Covers your work while you are away.")}
      >
        <WorkspaceLockSetting />
      </SettingsSection>
    </SettingsPage>
  );
}
