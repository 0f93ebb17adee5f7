// What each person sets for themselves: everyday preferences, and the desktop window on this device.
import { textToTranslate } from "../../i18n/useTranslate.js";
import type { SettingsDefinition, SettingValidation } from "./settingsEntry.js";

/**
 * Builds the definitions of what one person sets for themselves from a table of dotted keys. The
 * first part of a key decides nearly everything: "appearance" means the desktop window, stored on
 * this device and offered on the desktop only, while any other prefix means a preference stored on
 * the server for the user. Label, description, default and validation pass through unchanged, and
 * the registry normalises the result.
 */
type PersonalSetting = {
  /**
   * Renaming a key also changes the setting's id, route, value path and search words, so values
   * saved under the old path would no longer be found by the new one.
   */
  key: string;
  label: string;
  description: string;
  defaultValue: unknown;
  validation: SettingValidation;
  /**
   * Without one, the setting asks nothing special of the device.
   */
  capability?: string;
};

/**
 * One object shared by all yes-or-no rows; normalising freezes it, so it can't be adapted for a
 * single row.
 */
const flag: SettingValidation = { type: "boolean" };
const choice = (...allowedValues: string[]): SettingValidation => ({ type: "select", allowedValues });

const settings: readonly PersonalSetting[] = [
  {
    key: "erp.timezone",
    label: textToTranslate("Personal timezone"),
    description: textToTranslate("Timezone used for your personal display of dates and times."),
    defaultValue: "UTC",
    validation: { type: "timezone" },
  },
  {
    key: "erp.pageSize",
    label: textToTranslate("Default page size"),
    description: textToTranslate("Rows shown in paginated lists."),
    defaultValue: 25,
    validation: { type: "number", min: 5, max: 200 },
  },
  {
    key: "erp.audioNotifications",
    label: textToTranslate("Audio feedback"),
    description: textToTranslate("Play a short sound for successful or failed application actions."),
    defaultValue: false,
    validation: flag,
    capability: "audio",
  },
  {
    key: "appearance.titlebarStyle",
    label: textToTranslate("Title-bar style"),
    description: textToTranslate("Native desktop title-bar presentation."),
    defaultValue: "custom",
    validation: choice("custom", "macos", "linux", "windows", "compact", "glass", "enterprise"),
    capability: "desktopShell",
  },
  {
    key: "appearance.windowMode",
    label: textToTranslate("Window mode"),
    description: textToTranslate("Default native desktop window mode."),
    defaultValue: "windowed",
    validation: choice("windowed", "maximized", "fullscreen"),
    capability: "desktopShell",
  },
  {
    key: "appearance.titlebarDensity",
    label: textToTranslate("Title-bar density"),
    description: textToTranslate("Height and spacing of the desktop title bar."),
    defaultValue: "comfortable",
    validation: choice("comfortable", "compact"),
    capability: "desktopShell",
  },
  {
    key: "appearance.showWindowStatus",
    label: textToTranslate("Window status"),
    description: textToTranslate("Show runtime and connection status in the title bar."),
    defaultValue: true,
    validation: flag,
    capability: "desktopShell",
  },
  {
    key: "appearance.reducedMotion",
    label: textToTranslate("Desktop reduced motion"),
    description: textToTranslate("Reduce window and title-bar animation."),
    defaultValue: false,
    validation: flag,
    capability: "desktopShell",
  },
  {
    key: "appearance.lowPowerMode",
    label: textToTranslate("Low-power mode"),
    description: textToTranslate("Reduce background visual work on this desktop."),
    defaultValue: false,
    validation: flag,
    capability: "desktopShell",
  },
];

/**
 * `key` and `capability` are taken out here so that the spread below doesn't carry them into the
 * definition, which has no such fields.
 */
export const personalSettings: readonly SettingsDefinition[] = settings.map(({ key, capability, ...setting }) => {
  // "appearance.windowMode" splits into the section "appearance" and the rest "windowMode", which
  // gives "device.desktopAppearance.windowMode" as value path. "erp.pageSize" keeps its whole key
  // instead and gives "preferences.erp.pageSize".
  const [section = "", ...rest] = key.split(".");
  // A new row whose key starts with "appearance." is therefore kept on the device and never sent
  // to the preferences endpoint.
  const isOfDevice = section === "appearance";
  const page = isOfDevice ? "/settings/my-account/desktop" : "/settings/my-account/preferences";
  return {
    ...setting,
    id: `user.${key}`,
    kind: "setting",
    category: "personal",
    section,
    route: `${page}#${section}`,
    parentRoute: page,
    valuePath: isOfDevice ? `device.desktopAppearance.${rest.join(".")}` : `preferences.${key}`,
    requiredCapabilities: capability ? [capability] : [],
    ...(isOfDevice ? { platforms: ["desktop"] } : {}),
    persistenceConfig: isOfDevice
      ? { method: "device", strategy: "immediate", scope: "account-device" }
      : { method: "user-preference", strategy: "immediate", scope: "user", endpoint: "/settings/me/preferences" },
    scope: isOfDevice ? "device" : "personal",
    searchKeywords: key.split("."),
  };
});
