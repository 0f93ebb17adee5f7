// How a page stands in the settings: each lists itself with its route, and so appears in navigation, overview and search.
import type { FormField } from "../../design-system/FormFields.js";
import type { Icon } from "../../design-system/icons.js";
import { textsToTranslate, textToTranslate } from "../../i18n/useTranslate.js";

export type SettingsPlace = {
  category: SettingsCategoryId;
  icon: Icon;
  /** What can be done there, in a sentence. */
  description: string;
  /** Whom a change concerns. */
  scope: SettingsScope;
  /** A heading on the category's page, where that has many. */
  group?: string;
  /** What the page holds, for the search: parts and fields, with what leads to them after "#". */
  contents?: readonly SettingsContent[];
};

export type SettingsContent = { label: string; anchor: string; keywords?: readonly string[] };

/** The fields of a form as the search finds them. */
export function contentsOf({ name, fields }: { name: string; fields: readonly FormField[] }): SettingsContent[] {
  return fields.map(({ key, label }) => ({ label, anchor: `${name}-${key}` }));
}

export type SettingsScope = "personal" | "company" | "organization" | "device";

export const settingsScopes: Readonly<Record<SettingsScope, string>> = textsToTranslate({
  personal: "Personal",
  company: "Company",
  organization: "Organization",
  device: "This device",
});

export const settingsCategories = {
  account: { path: "/settings/my-account", title: textToTranslate("My account") },
  company: { path: "/settings/company", title: textToTranslate("Company & accounting") },
  administration: { path: "/settings/administration", title: textToTranslate("Security & administration") },
} as const;

export type SettingsCategoryId = keyof typeof settingsCategories;
