// What the program shows of the company to everyone who works in it.
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";
import {
  loadWorkspaceTemplate,
  readWorkspaceTemplate,
  saveWorkspaceTemplate,
} from "../../../lib/appearance/workspaceTemplate.js";
import type { SettingsSource } from "../useSettingsForm.js";

/**
 * These keys do three jobs: they name the form's fields, pick the values out of the template in
 * brandOf, and are the names under which changes are saved.
 */
const fields: readonly FormField[] = [
  {
    key: "_brandAppName",
    label: textToTranslate("Name of the program"),
    description: textToTranslate("In the browser's tabs and the window's title."),
    placeholder: "Kelo Rorovi",
    maxLength: 60,
  },
  {
    key: "borderRadius",
    label: textToTranslate("Corners"),
    description: textToTranslate("How round buttons, fields and windows are."),
    type: "select",
    options: [
      { value: 0, label: textToTranslate("Square") },
      { value: 4, label: textToTranslate("Slightly round") },
      { value: 8, label: textToTranslate("Round") },
      { value: 12, label: textToTranslate("Very round") },
    ],
  },
  {
    key: "_brandLogo",
    label: textToTranslate("Mark"),
    description: textToTranslate("It stands beside the company's name at the top."),
    type: "picture",
    // Everyone's browser loads it with each start.
    picture: { side: 64, characters: 20_000, square: true },
  },
];

type Brand = Record<string, unknown>;

/**
 * Cuts the template down to the keys of the form. `??` and not `||` matters for borderRadius: 0,
 * the square corners, has to stay 0, while a missing value becomes an empty string.
 */
const brandOf = (template: Brand): Brand => Object.fromEntries(fields.map(({ key }) => [key, template[key] ?? ""]));

export const workspaceBrand: SettingsSource<Brand> = {
  name: "brand",
  fields,
  savedText: textToTranslate("Changes saved."),
  load: async () => {
    // The template is read from shared state on the next line, so the loading has to be finished
    // first.
    await loadWorkspaceTemplate();
    return brandOf(readWorkspaceTemplate().template);
  },
  save: async (changes) => {
    const template = await saveWorkspaceTemplate(changes, false);
    // A failed save shows itself as an empty answer, with its reason in the shared state. Throwing
    // passes that text on to the settings form, which then keeps the draft and shows the problem.
    if (!template) throw new Error(readWorkspaceTemplate().error);
    return brandOf(template);
  },
};
