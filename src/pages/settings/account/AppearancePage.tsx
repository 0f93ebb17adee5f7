// How the workspace looks and speaks for the person at this device. Each choice shows at once.
import { useDialogs } from "../../../design-system/dialogs.js";
import { FormError } from "../../../design-system/Field.js";
import { type FormField, FormFields } from "../../../design-system/FormFields.js";
import { languageNames } from "../../../i18n/languages.js";
import { loadTranslations } from "../../../i18n/translate.js";
import { textToTranslate, useTranslate } from "../../../i18n/useTranslate.js";
import { buildSectionResetPatch } from "../../../lib/appearance/appearanceSections.js";
import { interfaceZoom, zoomSteps } from "../../../lib/appearance/applyAppearance.js";
import type { TemplatePatch } from "../../../lib/appearance/personalOverride.js";
import { saveWorkspaceTemplate, useWorkspaceTemplate } from "../../../lib/appearance/workspaceTemplate.js";
import { useCurrentUser, userHasPrivilege } from "../../../lib/session.js";
import { showToast } from "../../../lib/toasts.js";
import { SettingsPage, SettingsSection } from "../SettingsPage.js";

/**
 * Lets a person set the look and language of the workspace, with each choice saved at once instead
 * of through a save bar. The tables of fields describe the form, AppearancePage turns the stored
 * template into the values of those fields, and patchOf turns a choice back into template fields.
 * These two directions must stay in step. The same patches serve a personal change and the sharing
 * with everyone. Zoom levels include both ends, hence the + 1: a range from 80 to 120 in steps of
 * 10 would give 40 / 10 + 1 = 5.
 */
const zoomLevels = Array.from(
  { length: (zoomSteps.largest - zoomSteps.smallest) / zoomSteps.step + 1 },
  (_, step) => zoomSteps.smallest + step * zoomSteps.step,
);
/**
 * Full hours from "00:00" to "23:00". The padding matters because the defaults, such as "07:00",
 * have to equal one of these values to show as selected.
 */
const hours = Array.from({ length: 24 }, (_, hour) => `${String(hour).padStart(2, "0")}:00`);
const hourOptions = hours.map((hour) => ({ value: hour, label: hour }));
/**
 * Kept apart from the sections because these two fields appear only while the scheme follows the
 * time of day.
 */
const evening: readonly FormField[] = [
  { key: "_darkStart", label: textToTranslate("Dark from"), type: "select", options: hourOptions },
  { key: "_darkEnd", label: textToTranslate("Light from"), type: "select", options: hourOptions },
];

/** Their anchors are those to which the search of the settings leads. */
const sections: readonly { anchor: string; title: string; fields: readonly FormField[] }[] = [
  {
    anchor: "appearance",
    title: textToTranslate("Colours and language"),
    fields: [
      {
        key: "scheme",
        label: textToTranslate("Light or dark"),
        type: "select",
        options: [
          { value: "light", label: textToTranslate("Light") },
          { value: "dark", label: textToTranslate("Dark") },
          { value: "system", label: textToTranslate("As on this device") },
          { value: "schedule", label: textToTranslate("By the time of day") },
        ],
      },
      { key: "language", label: textToTranslate("Language"), type: "select", options: languageNames },
    ],
  },
  {
    anchor: "design",
    title: textToTranslate("Size"),
    fields: [
      {
        key: "textScale",
        label: textToTranslate("Text size"),
        type: "select",
        options: [
          { value: "sm", label: textToTranslate("Small") },
          { value: "md", label: textToTranslate("Medium") },
          { value: "lg", label: textToTranslate("Large") },
        ],
      },
      {
        key: "_uiZoom",
        label: textToTranslate("Interface zoom"),
        type: "select",
        options: zoomLevels.map((zoom) => ({ value: zoom, label: `${zoom}%` })),
      },
    ],
  },
  {
    anchor: "data",
    title: textToTranslate("Lists"),
    fields: [
      {
        key: "tableDensity",
        label: textToTranslate("Row height"),
        description: textToTranslate("How many records fit on the screen."),
        type: "select",
        options: [
          { value: "ultra", label: textToTranslate("Smallest") },
          { value: "compact", label: textToTranslate("Small") },
          { value: "standard", label: textToTranslate("Medium") },
          { value: "spacious", label: textToTranslate("Large") },
        ],
      },
    ],
  },
  {
    anchor: "accessibility",
    title: textToTranslate("Easier to see and use"),
    fields: [
      {
        key: "contrast",
        label: textToTranslate("High contrast"),
        description: textToTranslate("Stronger lines and darker secondary text."),
        type: "boolean",
      },
      {
        key: "reducedMotion",
        label: textToTranslate("Less movement"),
        description: textToTranslate("Nothing slides or fades."),
        type: "boolean",
      },
      {
        key: "_largeTargets",
        label: textToTranslate("Larger buttons"),
        description: textToTranslate("Easier to hit with a finger or an unsteady hand."),
        type: "boolean",
      },
      {
        key: "_underlineLinks",
        label: textToTranslate("Underline links"),
        description: textToTranslate("Links can be told from text without colour."),
        type: "boolean",
      },
    ],
  },
];

/**
 * Passes no forms to SettingsPage, so there is no draft and nothing to discard: a change goes
 * straight to saveWorkspaceTemplate.
 */
export function AppearancePage() {
  const translate = useTranslate();
  const { confirm } = useDialogs();
  const { template, error } = useWorkspaceTemplate();
  // Decides only whether the action for everyone is offered. Personal choices need no privilege
  // here.
  const mayDecideForAll = userHasPrivilege(useCurrentUser(), "settings.manage");
  const { _colorScheme: scheme } = template;
  // The spread supplies fields whose key is also the template's own, such as textScale. The others
  // are worked out after it and must stay after it, so that they win over a template field of the
  // same name. The scheme is "system" or "schedule" when the template says so, and otherwise the
  // mode of the theme: "manual" with mode "dark" shows as "dark".
  const values = {
    ...template,
    scheme: scheme === "system" || scheme === "schedule" ? scheme : template.theme.mode,
    _darkStart: template._darkStart ?? "19:00",
    _darkEnd: template._darkEnd ?? "07:00",
    _uiZoom: interfaceZoom(template),
    tableDensity: template.density === "ultra" ? "ultra" : template.visualPreferences.tableDensity,
    contrast: template.contrastMode === "high",
  };
  // Receives the key of a field, not of the template, and leaves it to patchOf to translate.
  const change = async (key: string, value: unknown) => {
    // Awaited before the save, so the texts are loaded by the time the workspace switches
    // language. If loading fails with an error, the language is not saved.
    if (key === "language") await loadTranslations(String(value), "workspace");
    await saveWorkspaceTemplate(patchOf(key, value), true);
  };
  // Joins the reset patches of all sections into one save. The anchors double as the names by
  // which buildSectionResetPatch knows the sections, so renaming one affects this as well as the
  // links.
  const reset = async () => {
    const isConfirmed = await confirm({
      title: translate("Restore the usual appearance?"),
      description: translate("The language stays as it is."),
      confirmLabel: translate("Restore"),
    });
    if (!isConfirmed) return;
    // The language is taken out of the joined patch, as the question promises. The rest is what
    // gets saved.
    const { language: _, ...patch } = Object.assign(
      {},
      ...sections.map(({ anchor }) => buildSectionResetPatch(anchor, template)),
    );
    await saveWorkspaceTemplate(patch, true);
  };
  // Saves what the page shows now as the starting point for the company, after a confirmation.
  const shareWithAll = async () => {
    const isConfirmed = await confirm({
      title: translate("Begin with this appearance in the whole company?"),
      description: translate("Colleagues see it, language included, until they choose for themselves."),
      confirmLabel: translate("Use for everyone"),
    });
    if (!isConfirmed) return;
    // The evening hours are included even when the scheme is not "schedule" and their fields are
    // hidden. Where none were chosen, "19:00" and "07:00" from the values above are written.
    const chosen = sections.flatMap(({ fields }) => fields).concat(evening);
    // Goes through patchOf like a single change does, so shared and personal settings have the
    // same form. No two of these fields write the same top-level key, so the shallow merge below
    // loses nothing. A new field that shares such a key, like theme, would overwrite the earlier
    // one.
    const patches = chosen.map(({ key }) => patchOf(key, values[key as keyof typeof values]));
    // The second argument is false here and true for the person's own changes. The toast appears
    // only when the save reports success.
    if (await saveWorkspaceTemplate(Object.assign({}, ...patches), false)) {
      showToast({ title: translate("Saved for the whole company"), tone: "success" });
    }
  };
  return (
    <SettingsPage
      actions={[
        { label: translate("Restore defaults"), variant: "outline", onClick: reset },
        { label: translate("Use for everyone"), variant: "outline", hidden: !mayDecideForAll, onClick: shareWithAll },
      ]}
    >
      {error && <FormError message={error} />}
      {sections.map(({ anchor, title, fields }) => (
        <SettingsSection key={anchor} anchor={anchor} title={translate(title)}>
          <FormFields
            fields={anchor === "appearance" && scheme === "schedule" ? [...fields, ...evening] : fields}
            values={values}
            onChange={change}
          />
        </SettingsSection>
      ))}
    </SettingsPage>
  );
}

/** The fields of the appearance that a choice on this page stands for. */
function patchOf(key: string, value: unknown): TemplatePatch {
  // One choice covers two template fields. "dark" gives the scheme "manual" with the theme mode
  // "dark", while "system" sets the scheme alone and names no mode.
  if (key === "scheme") {
    return value === "light" || value === "dark"
      ? { _colorScheme: "manual", theme: { mode: value } }
      : { _colorScheme: value };
  }
  // The smallest height has a density of its own, and the other three share "compact" and differ
  // in visualPreferences. "spacious" gives density "compact" with tableDensity "spacious", which
  // the page reads back as "spacious" because the density is not "ultra".
  if (key === "tableDensity") {
    return { density: value === "ultra" ? "ultra" : "compact", visualPreferences: { tableDensity: value } };
  }
  // The switch for contrast is stored as a word, true as "high" and false as "normal". Any other
  // key is a template field already and passes unchanged.
  return key === "contrast" ? { contrastMode: value ? "high" : "normal" } : { [key]: value };
}
