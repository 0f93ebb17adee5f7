// The sections of the appearance settings: which fields each holds, to reset or to lock it as a whole.
import { isRecord } from "../../../lib/isRecord.js";
import { DEFAULT_UI_TEMPLATE, type UiTemplate } from "../../../lib/uiTemplate.js";

/**
 * Maps each section of the settings to the template fields it holds, and answers two questions
 * from that one table: what change resets a section, and which locked section a change would
 * touch. Fields lie either at the top of the template or inside a nested group, and several
 * sections can share a group, so both answers go field by field there. Section ids are looked up
 * in one place, which also accepts an alias.
 */
type NestedGroup = "uiEnhancements" | "formDisplay" | "effects" | "visualPreferences";
type Section = { id: string; keys: readonly string[]; nested?: Partial<Record<NestedGroup, readonly string[]>> };

/**
 * A field listed here is both reset and locked with its section; one left out escapes both.
 * uiEnhancements is split among effects, data and accessibility, each naming its own fields.
 */
export const APPEARANCE_SECTIONS: readonly Section[] = [
  { id: "appearance", keys: ["theme", "_colorScheme", "_darkStart", "_darkEnd", "language"] },
  { id: "colors", keys: ["_colorBlindSafe", "_flipAmountColors"] },
  { id: "branding", keys: ["_brandLogo", "_brandLogoUrl", "_brandAppName", "_brandTagline"] },
  {
    id: "layout",
    keys: [
      "sidebarPosition",
      "navMode",
      "_sidebarWidth",
      "_startCollapsed",
      "contentWidth",
      "mainCardStyle",
      "showDesktopMenuBar",
      "appHeaderMode",
    ],
    nested: { formDisplay: ["modalLayout"] },
  },
  { id: "design", keys: ["textScale", "_boldText", "_uiZoom"] },
  {
    id: "effects",
    keys: ["gestures"],
    nested: {
      effects: ["pageTransitionStyle"],
      uiEnhancements: ["commandPalette", "quickActionBar", "keyboardHints", "recentItemsRail", "pageTransitions"],
    },
  },
  {
    id: "data",
    keys: ["density", "tableDisplay"],
    nested: {
      uiEnhancements: ["stickyTableHeaderFooter"],
      formDisplay: ["formDensity", "footerStyle", "validationStyle"],
      visualPreferences: ["tableDensity"],
    },
  },
  {
    id: "accessibility",
    keys: [
      "reducedMotion",
      "contrastMode",
      "_alwaysFocusRings",
      "_largeTargets",
      "_underlineLinks",
      "_lineSpacing",
      "_letterSpacing",
      "_cursorSize",
      "_skipLink",
      "_reduceTransparency",
    ],
    nested: { uiEnhancements: ["tabFocusTrap"] },
  },
];

/** The change that returns a section to its defaults; the rest of a nested group stays as it is. */
export function buildSectionResetPatch(sectionId: string, current: UiTemplate): Record<string, unknown> | null {
  const section = sectionOf(sectionId);
  if (!section) return null;
  const defaults: Record<string, unknown> = DEFAULT_UI_TEMPLATE;
  const patch: Record<string, unknown> = {};
  // A field without a default becomes null rather than being left out, so the patch still names
  // it: resetting accessibility gives _largeTargets: null.
  for (const key of section.keys) patch[key] = defaults[key] ?? null;
  for (const [group, keys] of Object.entries(section.nested ?? {})) {
    const defaultGroup = DEFAULT_UI_TEMPLATE[group as NestedGroup] as Record<string, unknown>;
    // Starts from a copy of the present group, so the fields of other sections survive and current
    // itself is not changed.
    const reset: Record<string, unknown> = { ...current[group as NestedGroup] };
    for (const key of keys) {
      if (key in defaultGroup) reset[key] = defaultGroup[key];
      else delete reset[key];
    }
    patch[group] = reset;
  }
  return patch;
}

/** The first locked section that a change touches. */
export function findLockedSection(patch: unknown, lockedSections: readonly string[]): string | null {
  if (!isRecord(patch)) return null;
  // The presence of a field counts, not its value: even a change to the value already set touches
  // the section.
  const touches = ({ keys, nested = {} }: Section) =>
    keys.some((key) => key in patch) ||
    Object.entries(nested).some(([group, fields]) => {
      const changed = patch[group];
      return isRecord(changed) && fields.some((field) => field in changed);
    });
  // The order of lockedSections decides when several match. Unknown ids are skipped, and the
  // section's own id is returned, so a lock on "themes" is reported as "appearance".
  for (const id of lockedSections) {
    const section = sectionOf(id);
    if (section && touches(section)) return section.id;
  }
  return null;
}

function sectionOf(id: string): Section | undefined {
  const wanted = id === "themes" ? "appearance" : id;
  return APPEARANCE_SECTIONS.find((section) => section.id === wanted);
}
