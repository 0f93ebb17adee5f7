// Who decides how the screen looks, and when it turns dark.
import { afterEach, expect, test, vi } from "vitest";
import { DEFAULT_UI_TEMPLATE } from "../../../lib/uiTemplate.js";
import { buildSectionResetPatch, findLockedSection } from "./appearanceSections.js";
import { mergePersonalOverrides, reconcileOverrides, sanitizePersonalOverride } from "./personalOverride.js";
import { resolveThemeMode } from "./theme.js";

// Checks three sets of rules: the hours at which a scheduled screen turns dark, what a person may
// override, and how a section is reset or found to be locked. The first test fakes the clock, so
// the real one is put back after each test.
afterEach(() => vi.useRealTimers());

// The start is included and the end is not: 19:00 is dark, 07:00 light. The usual hours run across
// midnight, while 08:00 to 17:00 stay within one day.
test.each([
  ["18:59", {}, "light"],
  ["19:00", {}, "dark"],
  ["06:59", {}, "dark"],
  ["07:00", {}, "light"],
  ["12:00", { _darkStart: "08:00", _darkEnd: "17:00" }, "dark"],
  ["17:00", { _darkStart: "08:00", _darkEnd: "17:00" }, "light"],
])("at %s with %j the screen is %s", (time, hours, mode) => {
  // The text has no time zone and is read as local time, so the rows hold wherever the test runs.
  vi.useFakeTimers({ now: new Date(`2026-12-26T${time}:00`) });
  expect(resolveThemeMode({ _colorScheme: "schedule", ...hours })).toBe(mode);
});

test("a person changes what is theirs, and nothing that belongs to the company", () => {
  expect(sanitizePersonalOverride({ borderRadius: 0, _brandAppName: "Mine" })).toBeNull();
  // tableGrid is dropped because only tableDensity is personal in that group. hoverMs is not a
  // known effect, which leaves effects empty, so the whole group disappears.
  const patch = { visualPreferences: { tableDensity: "ultra", tableGrid: "both" }, effects: { hoverMs: 0 } };
  expect(sanitizePersonalOverride(patch)).toEqual({ visualPreferences: { tableDensity: "ultra" } });
  const both = mergePersonalOverrides(
    { formDisplay: { formDensity: "compact" } },
    { formDisplay: { modalLayout: "full" } },
  );
  expect(both).toEqual({ formDisplay: { formDensity: "compact", modalLayout: "full" } });
  // The company has decided the layout anew; the density stays the person's.
  expect(reconcileOverrides(both, { formDisplay: { modalLayout: "split" } })).toEqual({
    formDisplay: { formDensity: "compact" },
  });
});

test("a section is locked and reset as a whole", () => {
  // "data" is tried first and also has fields in uiEnhancements, but commandPalette is not among
  // them.
  expect(findLockedSection({ uiEnhancements: { commandPalette: false } }, ["data", "effects"])).toBe("effects");
  const current = { ...DEFAULT_UI_TEMPLATE, reducedMotion: true, _largeTargets: true };
  const patch = buildSectionResetPatch("accessibility", current);
  expect(patch).toMatchObject({ reducedMotion: false, contrastMode: "normal", _largeTargets: null });
  // Only tabFocusTrap is reset here; the rest is copied from current, which already held the
  // defaults.
  expect(patch?.uiEnhancements).toEqual(DEFAULT_UI_TEMPLATE.uiEnhancements);
});
