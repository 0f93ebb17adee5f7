// The settings of how the workspace looks: fields of the appearance document that have an effect on screen.
import { APP_LANGUAGES, DEFAULT_UI_TEMPLATE } from "../../../lib/uiTemplate.js";
import { textToTranslate } from "../../i18n/useTranslate.js";
import type { SettingsDefinition, SettingValidation } from "./settingsEntry.js";

/**
 * Turns a short table of look-and-feel fields into full settings definitions that the registry can
 * normalise. Each row names a path inside the appearance document, and the mapping adds the id,
 * page, storage method and search words that follow from it. Scope steers the result: a company
 * row is stored on the server and opens on the company page, any other row stays with the account
 * on this device. Defaults are read from the shared template while the module loads, so the rows
 * don't repeat them.
 */
type AppearanceSetting = {
  id: string;
  /**
   * Becomes the part after "#" in the route, so it has to match an anchor on the page that the
   * scope selects.
   */
  section: string;
  label: string;
  description: string;
  /** The field of the appearance document. */
  path: string;
  /**
   * Only the type and the allowed values reach the validation; a row has no place for a minimum or
   * maximum.
   */
  type: SettingValidation["type"];
  allowedValues?: readonly unknown[];
  /**
   * Left out means "personal".
   */
  scope?: "company" | "personal";
  keywords?: readonly string[];
};

/**
 * The ids must stay unique, because the registry's map by id keeps just the last of two equal
 * ones.
 */
const settings: readonly AppearanceSetting[] = [
  {
    id: "mode",
    section: "appearance",
    label: textToTranslate("Light or dark"),
    description: textToTranslate("Porcelain by day, graphite by night."),
    path: "theme.mode",
    type: "select",
    allowedValues: ["light", "dark"],
    keywords: ["theme", "night"],
  },
  {
    id: "language",
    section: "appearance",
    label: textToTranslate("Language"),
    description: textToTranslate("The language of menus, pages and messages."),
    path: "language",
    type: "select",
    allowedValues: APP_LANGUAGES,
  },
  {
    id: "text-size",
    section: "design",
    label: textToTranslate("Text size"),
    description: textToTranslate("Makes all text a step smaller or larger."),
    path: "textScale",
    type: "select",
    allowedValues: ["sm", "md", "lg"],
    keywords: ["font", "zoom"],
  },
  {
    id: "corners",
    section: "design",
    label: textToTranslate("Corners"),
    description: textToTranslate("How round buttons, fields and windows are."),
    path: "borderRadius",
    type: "number",
    scope: "company",
  },
  {
    id: "row-height",
    section: "data",
    label: textToTranslate("Row height"),
    description: textToTranslate("How many records fit on the screen."),
    path: "visualPreferences.tableDensity",
    type: "select",
    allowedValues: ["compact", "standard", "spacious", "ultra"],
    keywords: ["density", "table"],
  },
  {
    id: "contrast",
    section: "accessibility",
    label: textToTranslate("High contrast"),
    description: textToTranslate("Stronger lines and darker secondary text."),
    path: "contrastMode",
    type: "select",
    allowedValues: ["normal", "high"],
  },
  {
    id: "stillness",
    section: "accessibility",
    label: textToTranslate("Less movement"),
    description: textToTranslate("Nothing slides or fades."),
    path: "reducedMotion",
    type: "boolean",
    keywords: ["animation", "motion"],
  },
  {
    id: "large-targets",
    section: "accessibility",
    label: textToTranslate("Larger buttons"),
    description: textToTranslate("Easier to hit with a finger or an unsteady hand."),
    path: "_largeTargets",
    type: "boolean",
  },
  {
    id: "underline-links",
    section: "accessibility",
    label: textToTranslate("Underline links"),
    description: textToTranslate("Links can be told from text without colour."),
    path: "_underlineLinks",
    type: "boolean",
  },
];

/**
 * The row with id "corners" becomes "ui.corners", with route "/settings/company/profile#design"
 * and value path "uiTemplate.borderRadius". The row "mode" has no scope, so it leads to
 * "/settings/my-account/appearance#appearance" and is kept on the device.
 */
export const appearanceSettings: readonly SettingsDefinition[] = settings.map((setting) => {
  const scope = setting.scope ?? "personal";
  const page = scope === "company" ? "/settings/company/profile" : "/settings/my-account/appearance";
  return {
    id: `ui.${setting.id}`,
    kind: "setting",
    category: "appearance",
    label: setting.label,
    description: setting.description,
    section: setting.section,
    route: `${page}#${setting.section}`,
    parentRoute: page,
    valuePath: `uiTemplate.${setting.path}`,
    defaultValue: defaultAt(setting.path),
    validation: { type: setting.type, allowedValues: setting.allowedValues },
    persistenceConfig:
      scope === "company"
        ? { method: "server", strategy: "immediate", scope: "company", endpoint: "/settings/company" }
        : { method: "device", strategy: "immediate", scope: "account-device" },
    scope,
    searchKeywords: [setting.path, ...(setting.keywords ?? [])],
  };
});

function defaultAt(path: string): unknown {
  // Walks one key at a time: "visualPreferences.tableDensity" first takes `visualPreferences` from
  // the template, then `tableDensity` from that. A step into something that isn't an object gives
  // undefined instead of throwing, and normalising later turns an undefined default into null.
  return path
    .split(".")
    .reduce<unknown>(
      (value, key) => (typeof value === "object" && value !== null ? Reflect.get(value, key) : undefined),
      DEFAULT_UI_TEMPLATE,
    );
}
