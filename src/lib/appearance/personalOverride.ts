// What a person may change for themselves, on this device, about the appearance that the company chose.
import { isRecord } from "../../../lib/isRecord.js";
import { normalizePaletteId, type UiTemplate } from "../../../lib/uiTemplate.js";

export type TemplatePatch = Record<string, unknown>;

/** These belong to the company: documents, branding and how stock is valued must look the same for everyone. */
const companyManaged = new Set([
  "version",
  "uiStyle",
  "inventoryCostMethod",
  "fontFamily",
  "headingFontFamily",
  "borderRadius",
  "wallpaperCustomUrl",
]);
const personalExtensions = new Set([
  "_colorScheme",
  "_darkStart",
  "_darkEnd",
  "_colorBlindSafe",
  "_flipAmountColors",
  "_sidebarWidth",
  "_startCollapsed",
  "_boldText",
  "_uiZoom",
  "_motionIntensity",
  "_alwaysFocusRings",
  "_largeTargets",
  "_underlineLinks",
  "_lineSpacing",
  "_letterSpacing",
  "_cursorSize",
  "_skipLink",
  "_reduceTransparency",
]);
const mergedGroups = ["theme", "tableDisplay", "formDisplay", "uiEnhancements", "gestures", "visualPreferences"];
const effectFlags = [
  "pressFeedback",
  "iconMotion",
  "modalMotion",
  "listMotion",
  "ambientMotion",
  "numberMotion",
  "skeletonMotion",
  "celebrationEffects",
];
const effectChoices: Record<string, readonly unknown[]> = {
  pageTransitionStyle: ["fade", "slide", "scale", "none"],
  skeletonStyle: ["shimmer", "pulse", "wave"],
};

/** The part of a change that a person may keep for themselves; null when nothing of it is theirs. */
export function sanitizePersonalOverride(patch: unknown): TemplatePatch | null {
  if (!isRecord(patch)) return null;
  const kept: TemplatePatch = {};
  for (const [key, value] of Object.entries(patch)) {
    const isForbidden = companyManaged.has(key) || (key.startsWith("_") && !personalExtensions.has(key));
    if (isForbidden) continue;
    const allowed = allowedValue(key, value);
    if (allowed !== undefined) kept[key] = allowed;
  }
  return Object.keys(kept).length > 0 ? kept : null;
}

export function sanitizeEffects(effects: unknown): TemplatePatch {
  if (!isRecord(effects)) return {};
  const isAllowed = ([key, value]: [string, unknown]) =>
    effectFlags.includes(key) ? typeof value === "boolean" : (effectChoices[key]?.includes(value) ?? false);
  return Object.fromEntries(Object.entries(effects).filter(isAllowed));
}

/** Lays a change over earlier ones. Groups join field by field, only effects are replaced as a whole. */
export function mergePersonalOverrides(earlier: TemplatePatch | null, patch: TemplatePatch): TemplatePatch {
  const merged: TemplatePatch = { ...earlier, ...patch };
  for (const group of mergedGroups) {
    const [before, after] = [earlier?.[group], patch[group]];
    if (isRecord(before) && isRecord(after)) merged[group] = { ...before, ...after };
  }
  return merged;
}

/** What the company has just decided anew no longer needs a person's own answer to the old state. */
export function reconcileOverrides(overrides: TemplatePatch | null, companyPatch: TemplatePatch): TemplatePatch | null {
  if (!overrides) return null;
  const rest: TemplatePatch = {};
  for (const [key, value] of Object.entries(overrides)) {
    const changed = companyPatch[key];
    if (!(key in companyPatch)) rest[key] = value;
    else if (isRecord(value) && isRecord(changed)) {
      const fields = Object.entries(value).filter(([field]) => !(field in changed));
      if (fields.length > 0) rest[key] = Object.fromEntries(fields);
    }
  }
  return sanitizePersonalOverride(rest);
}

function allowedValue(key: string, value: unknown): unknown {
  if (key === "effects") {
    const effects = sanitizeEffects(value);
    return Object.keys(effects).length > 0 ? effects : undefined;
  }
  if (key === "visualPreferences") {
    const density = isRecord(value) ? value.tableDensity : undefined;
    const isKnown = ["compact", "standard", "spacious", "ultra"].includes(String(density));
    return isKnown ? { tableDensity: density } : undefined;
  }
  if (key !== "theme") return value;
  const theme: Partial<UiTemplate["theme"]> = {};
  if (!isRecord(value)) return undefined;
  if (typeof value.paletteId === "string") theme.paletteId = normalizePaletteId(value.paletteId);
  if (value.mode === "light" || value.mode === "dark") theme.mode = value.mode;
  return Object.keys(theme).length > 0 ? theme : undefined;
}
