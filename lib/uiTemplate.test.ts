// The appearance document survives whatever was stored or sent.
import { expect, test } from "vitest";
import { DEFAULT_UI_TEMPLATE, mergeUiTemplatePayload, normalizeUiTemplateJson, type UiTemplate } from "./uiTemplate.js";

// Each row reads one field after normalizing. A number beyond its range is brought to the limit,
// 40 to 32, but the text "12" counts as no number and gives the default 8. Null gives each switch
// its own default: true for the menu bar, false for the command palette. An unknown palette is
// replaced without losing the mode beside it.
test.each<[stored: unknown, field: (template: UiTemplate) => unknown, value: unknown]>([
  [null, (template) => template, DEFAULT_UI_TEMPLATE],
  [{}, (template) => "_uiZoom" in template, false],
  [{ language: " ru " }, (template) => template.language, "ru"],
  [{ language: "FA-AF" }, (template) => template.language, "en"],
  [{ borderRadius: 40 }, (template) => template.borderRadius, 32],
  [{ borderRadius: "12" }, (template) => template.borderRadius, 8],
  [{ showDesktopMenuBar: null }, (template) => template.showDesktopMenuBar, true],
  [{ uiEnhancements: { commandPalette: null } }, (template) => template.uiEnhancements.commandPalette, false],
  [{ uiEnhancements: { navigationGestures: false } }, (template) => template.gestures.backForward, false],
  [
    { theme: { paletteId: "midnight", mode: "dark" } },
    (template) => template.theme,
    { paletteId: "porcelain-graphite", mode: "dark" },
  ],
])("%j is read soundly", (stored, field, value) => expect(field(normalizeUiTemplateJson(stored))).toEqual(value));

// A patch that is no object, or a density that is not known, leaves the stored value standing.
// Numbers are limited as above, 900 to 600, while null is a real value for _boldText and replaces
// the stored true.
test.each<[patch: unknown, field: (template: UiTemplate) => unknown, value: unknown]>([
  ["dark", (template) => template.textScale, "lg"],
  [{ density: "spacious" }, (template) => template.density, "ultra"],
  [
    { effects: { hoverMs: 900, panelMs: "fast" } },
    (template) => [template.effects.hoverMs, template.effects.panelMs],
    [600, 180],
  ],
  [{ showDesktopMenuBar: "" }, (template) => template.showDesktopMenuBar, false],
  [{ _boldText: null }, (template) => template._boldText, null],
  [
    { visualPreferences: { tableStripes: 1, tableGrid: "both" } },
    (template) => [template.visualPreferences.tableStripes, template.visualPreferences.tableGrid],
    [true, "both"],
  ],
])("%j changes what it may", (patch, field, value) => {
  // Stored values that differ from a patch show whether it was ignored or applied.
  const stored = { textScale: "lg", density: "ultra", _boldText: true, visualPreferences: { tableStripes: true } };
  expect(field(mergeUiTemplatePayload(stored, patch))).toEqual(value);
});
