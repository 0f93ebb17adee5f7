// Every setting there is, in one list: pages, navigation and search of the settings read it.
import { appearanceSettings } from "./appearanceSettings.js";
import { personalSettings } from "./personalSettings.js";
import { normalizeSettingsEntry, type SettingsEntry } from "./settingsEntry.js";

export const settingsRegistry: readonly SettingsEntry[] = Object.freeze(
  [...appearanceSettings, ...personalSettings].map(normalizeSettingsEntry),
);

export const settingById: ReadonlyMap<string, SettingsEntry> = new Map(
  settingsRegistry.map((entry) => [entry.id, entry]),
);
