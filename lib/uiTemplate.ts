// The company's appearance document. Client and server share it, since a value that only one of them knows is lost.
import { isRecord, recordOf } from "./isRecord.js";

/**
 * Stamped on each document that normalizeUiTemplateJson builds. The number in a stored document is
 * not read: older shapes are recognised by the keys they hold.
 */
export const UI_TEMPLATE_VERSION = 8;
/**
 * Order matters: oneOf takes the first entry as the default, so an unknown language becomes "en".
 */
export const APP_LANGUAGES = ["en", "es", "fa-AF", "ps-AF", "ru", "zh-CN", "ar", "hi"] as const;
export const PALETTE_IDS = ["porcelain-graphite"] as const;

type Choice<Value extends string> = { kind: "choice"; values: readonly Value[]; fallback: Value };
/** `unless` false: everything but false counts as on. `only` true: nothing but true does. */
type Flag = { kind: "unless" | "only"; fallback: boolean };
type Duration = { kind: "duration"; fallback: number };
/**
 * `kind` is what readValue and mergeGroup branch on. A new kind needs a branch in both, and one in
 * Values, where whatever is neither choice nor duration becomes a boolean.
 */
type Rule = Choice<string> | Flag | Duration;
type Rules = Record<string, Rule>;
type Values<Group extends Rules> = {
  [Key in keyof Group]: Group[Key] extends Choice<infer Value> ? Value : Group[Key] extends Duration ? number : boolean;
};

/** The first value is the default unless another is named. */
function oneOf<const Value extends string>(values: readonly Value[], fallback = values[0] as NoInfer<Value>) {
  // `as const` keeps `kind` a literal type, which Values needs to tell the rules apart. NoInfer on
  // the parameter makes a misspelt fallback a compile error instead of one more allowed value.
  return { kind: "choice", values, fallback } as const satisfies Choice<Value>;
}
/**
 * The fallback counts only when the key is absent. With unlessFalse(false), a document without the
 * key reads as off, while a stored null or 0 reads as on.
 */
const unlessFalse = (fallback: boolean) => ({ kind: "unless", fallback }) as const;
const onlyTrue = (fallback: boolean) => ({ kind: "only", fallback }) as const;
const duration = (fallback: number) => ({ kind: "duration", fallback }) as const;

/**
 * One entry here gives a setting its type, its default, its reading and its merging, since all
 * four are derived from this table. Putting another value first in a list changes the default
 * wherever no second argument names one.
 */
const topRules = {
  language: oneOf(APP_LANGUAGES),
  navMode: oneOf(["sidebar", "topbar", "dock"]),
  dropdownTriggerMode: oneOf(["both", "hover", "tap"]),
  density: oneOf(["compact", "comfortable", "ultra"]),
  showDesktopMenuBar: unlessFalse(false),
  appHeaderMode: oneOf(["compact", "full"]),
  contentWidth: oneOf(["default", "wide", "full"]),
  textScale: oneOf(["sm", "md", "lg"], "md"),
  mainCardStyle: oneOf(["elevated", "flat", "none"], "flat"),
  contrastMode: oneOf(["normal", "high"]),
  reducedMotion: onlyTrue(false),
  controlShape: oneOf(["rounded", "pill", "square"]),
  cardHoverStyle: oneOf(["none", "lift", "glow", "border"], "border"),
  inventoryCostMethod: oneOf(["average", "latest"]),
  sidebarPosition: oneOf(["left", "right", "top", "bottom"]),
  wallpaperFit: oneOf(["cover", "fill", "fit", "center", "tile"]),
};

/**
 * The merge walks these groups by itself, but normalizeUiTemplateJson names each one. A new group
 * therefore has to be added there too, and the type Groups makes the compiler ask for it.
 */
const groupRules = {
  tableDisplay: {
    tableStyle: oneOf(["rorovi", "modern", "minimal"], "modern"),
    listViewMode: oneOf(["table", "stack", "compact"]),
    rowNumbers: unlessFalse(true),
  },
  formDisplay: {
    formDensity: oneOf(["compact", "comfortable"]),
    modalLayout: oneOf(["standard", "full", "split"]),
    footerStyle: oneOf(["sticky", "inline"]),
    validationStyle: oneOf(["gentle", "strong"]),
  },
  effects: {
    shadowDepth: oneOf(["soft", "balanced", "crisp"]),
    motionStyle: oneOf(["subtle", "balanced", "expressive", "spring", "custom"]),
    easing: oneOf(["standard", "smooth", "snappy", "spring"]),
    hoverMs: duration(120),
    panelMs: duration(180),
    modalMs: duration(180),
    pressFeedback: unlessFalse(true),
    iconMotion: unlessFalse(true),
    modalMotion: unlessFalse(true),
    listMotion: onlyTrue(false),
    ambientMotion: unlessFalse(false),
    numberMotion: unlessFalse(false),
    skeletonMotion: unlessFalse(true),
    pageTransitionStyle: oneOf(["fade", "slide", "scale", "none"], "slide"),
    skeletonStyle: oneOf(["shimmer", "pulse", "wave"], "pulse"),
    celebrationEffects: onlyTrue(false),
  },
  uiEnhancements: {
    quickActionBar: onlyTrue(false),
    draftAutosaveBadge: onlyTrue(false),
    stickyTableHeaderFooter: onlyTrue(false),
    commandPalette: onlyTrue(true),
    keyboardHints: onlyTrue(false),
    emptyStateCtas: onlyTrue(false),
    statusChips: onlyTrue(false),
    recentItemsRail: onlyTrue(false),
    microFeedback: onlyTrue(false),
    splitViewDocuments: onlyTrue(false),
    unsavedChangesGuard: onlyTrue(false),
    pageTransitions: unlessFalse(true),
    tabFocusTrap: unlessFalse(true),
  },
  gestures: {
    backForward: unlessFalse(true),
    switchTabs: unlessFalse(true),
    commandPalette: unlessFalse(true),
    pinchZoom: unlessFalse(true),
  },
};

const visualRules = {
  canvasTexture: oneOf(["clean", "dots", "grid", "paper"]),
  surfaceTone: oneOf(["neutral", "tinted", "contrast"]),
  borderStrength: oneOf(["subtle", "standard", "strong"], "standard"),
  panelSpacing: oneOf(["compact", "balanced", "spacious"], "balanced"),
  controlDepth: oneOf(["flat", "soft", "raised"], "soft"),
  badgeStyle: oneOf(["soft", "solid", "outline"]),
  navigationDensity: oneOf(["compact", "balanced", "spacious"], "balanced"),
  navigationIconSize: oneOf(["small", "medium", "large"], "medium"),
  navigationIndicator: oneOf(["pill", "rail", "glow"]),
  topbarStyle: oneOf(["theme", "solid", "glass"]),
  tabStyle: oneOf(["underline", "pill", "boxed"]),
  headingWeight: oneOf(["medium", "semibold", "bold"], "semibold"),
  headingTracking: oneOf(["tight", "normal", "wide"]),
  bodyWeight: oneOf(["regular", "medium"]),
  dashboardSpacing: oneOf(["compact", "balanced", "spacious"], "balanced"),
  dashboardSurface: oneOf(["theme", "flat", "glass"]),
  dashboardHeader: oneOf(["clean", "divider", "accent"]),
  kpiScale: oneOf(["compact", "standard", "large"], "standard"),
  chartContrast: oneOf(["soft", "balanced", "high"], "balanced"),
  tableDensity: oneOf(["compact", "standard", "spacious"]),
  tableStripes: onlyTrue(false),
  tableGrid: oneOf(["none", "horizontal", "both"], "horizontal"),
  tableHover: oneOf(["none", "subtle", "accent"], "subtle"),
  tableHeaderCase: oneOf(["normal", "uppercase"]),
  fieldStyle: oneOf(["outline", "filled", "underline"]),
  focusStyle: oneOf(["ring", "border", "glow"]),
};

export type VisualPreferences = Values<typeof visualRules>;
type Groups = { [Name in keyof typeof groupRules]: Values<(typeof groupRules)[Name]> };

export type UiTemplate = Values<typeof topRules> &
  Groups & {
    version: number;
    uiStyle: "precision";
    theme: { paletteId: (typeof PALETTE_IDS)[number]; mode: "light" | "dark" };
    borderRadius: number;
    fontFamily: string;
    headingFontFamily: string;
    visualPreferences: VisualPreferences;
    wallpaper: string;
    wallpaperDim: number;
    wallpaperCustomUrl?: string;
    _motionIntensity: "calm" | "standard" | "expressive";
    _glassReach: "solid" | "chrome" | "full";
    /** Keys that begin with an underscore belong to the client; the server carries them unread. */
    [extension: `_${string}`]: unknown;
  };

/**
 * These two stand apart from topRules because their keys begin with an underscore. extensionsOf
 * copies such keys unread, so they have to be checked separately, after that copy.
 */
const motionIntensity = oneOf(["calm", "standard", "expressive"]);
const glassReach = oneOf(["solid", "chrome", "full"]);

/**
 * Has to stay below the rule tables: the function is hoisted, but the constants it reads are not.
 * The argument must be a record, because for anything else the function clones this very constant,
 * which has no value yet. `_uiZoom` comes through as an extension, so it is part of this default
 * but is not added to a stored record that lacks it.
 */
export const DEFAULT_UI_TEMPLATE: UiTemplate = normalizeUiTemplateJson({ _uiZoom: 100 });
export const DEFAULT_VISUAL_PREFERENCES: VisualPreferences = DEFAULT_UI_TEMPLATE.visualPreferences;

/** A whole document from whatever is stored: missing and unknown values take their defaults. */
export function normalizeUiTemplateJson(stored: unknown): UiTemplate {
  // A clone, so that a caller who changes the result does not change the shared default.
  if (!isRecord(stored)) return structuredClone(DEFAULT_UI_TEMPLATE);
  const theme = recordOf(stored.theme);
  // Spread after the older switch below, so a value in here wins. An older false with no
  // `backForward` here gives false; with `backForward: true` here it gives true.
  const gestures = recordOf(stored.gestures);
  // Earlier versions kept this one switch among the enhancements.
  const olderBackForward = recordOf(stored.uiEnhancements).navigationGestures;
  // Choices are compared exactly, so " ru " would fall back to "en" if it were not trimmed first.
  const language = typeof stored.language === "string" ? stored.language.trim() : stored.language;
  // Only keys named here or in the rules survive, besides those with an underscore. The order at
  // the end matters: `_motionIntensity` and `_glassReach` follow the extensions, so that their
  // checked values replace the raw ones just copied.
  return {
    version: UI_TEMPLATE_VERSION,
    uiStyle: "precision",
    ...readGroup(topRules, { ...stored, language }),
    theme: { paletteId: normalizePaletteId(theme.paletteId), mode: theme.mode === "dark" ? "dark" : "light" },
    borderRadius: wholeNumber(stored.borderRadius, 32, 8),
    fontFamily: textOr(stored.fontFamily, "inter"),
    headingFontFamily: textOr(stored.headingFontFamily, "inter"),
    tableDisplay: readGroup(groupRules.tableDisplay, recordOf(stored.tableDisplay)),
    formDisplay: readGroup(groupRules.formDisplay, recordOf(stored.formDisplay)),
    effects: readGroup(groupRules.effects, recordOf(stored.effects)),
    uiEnhancements: readGroup(groupRules.uiEnhancements, recordOf(stored.uiEnhancements)),
    gestures: readGroup(groupRules.gestures, {
      ...(olderBackForward === undefined ? {} : { backForward: olderBackForward }),
      ...gestures,
    }),
    visualPreferences: normalizeVisualPreferences(stored.visualPreferences),
    wallpaper: textOr(stored.wallpaper, "auto"),
    wallpaperDim: wholeNumber(stored.wallpaperDim, 70, 0),
    ...(typeof stored.wallpaperCustomUrl === "string" ? { wallpaperCustomUrl: stored.wallpaperCustomUrl } : {}),
    ...extensionsOf(stored),
    _motionIntensity: readValue(motionIntensity, stored, "_motionIntensity"),
    _glassReach: readGlassReach(stored),
  };
}

/** The stored document with the client's changes. A value that is not allowed leaves the current one. */
export function mergeUiTemplatePayload(stored: unknown, patch: unknown): UiTemplate {
  // Normalized first, so that every change below falls on a whole document. This also settles
  // `_glassReach` while the stored `uiStyle` can still be seen; the result always says
  // "precision".
  const current = normalizeUiTemplateJson(stored);
  if (!isRecord(patch)) return current;
  // Later spreads win. Extensions of the patch replace the current ones key by key, and those it
  // doesn't mention stay.
  const merged: Record<string, unknown> = {
    ...current,
    ...mergeGroup(topRules, current, patch),
    ...extensionsOf(patch),
    visualPreferences: mergeVisualPreferences(current.visualPreferences, patch.visualPreferences),
  };
  // Runs after mergeGroup and replaces its result. " ru " is accepted here, though the exact
  // comparison there refuses it, and an unknown string such as "de" gives "en" instead of the
  // current language.
  if (typeof patch.language === "string") merged.language = normalizeAppLanguage(patch.language);
  const theme = recordOf(patch.theme);
  // Only the mode can be changed by a patch; a `paletteId` in it is not looked at.
  merged.theme = { ...current.theme, ...(isOneOf(["light", "dark"], theme.mode) ? { mode: theme.mode } : {}) };
  // Merged one by one, so that a patch of { effects: { hoverMs: 200 } } changes that duration and
  // keeps the other effects. Spreading the patch's group over the document would reset them to
  // their defaults.
  for (const [name, rules] of Object.entries(groupRules)) {
    merged[name] = mergeGroup(rules, recordOf(current[name as keyof Groups]), recordOf(patch[name]));
  }
  // Strings are copied as they are, the empty one included. `wallpaperFit` has a rule as well, so
  // an unknown string ends as "cover" in the last step.
  for (const key of ["fontFamily", "headingFontFamily", "wallpaper", "wallpaperFit"]) {
    if (typeof patch[key] === "string") merged[key] = patch[key];
  }
  // Presence counts here, not type. A `wallpaperCustomUrl` of null thus removes the address,
  // because normalizing keeps that key only for a string. A `borderRadius` of 40 becomes 32, and
  // one that is no number becomes 8.
  for (const key of ["borderRadius", "wallpaperDim", "wallpaperCustomUrl"]) {
    if (key in patch) merged[key] = patch[key];
  }
  // Several values above were copied unchecked; this second pass brings them into range or back to
  // their defaults.
  return normalizeUiTemplateJson(merged);
}

export function normalizeVisualPreferences(stored: unknown): VisualPreferences {
  return readGroup(visualRules, recordOf(stored));
}

export function mergeVisualPreferences(stored: unknown, patch: unknown): VisualPreferences {
  const current = normalizeVisualPreferences(stored);
  const changes = recordOf(patch);
  // Stricter than mergeGroup, which would turn the text "false" into true: only a real boolean
  // changes the stripes.
  const tableStripes = typeof changes.tableStripes === "boolean" ? changes.tableStripes : current.tableStripes;
  return { ...mergeGroup(visualRules, current, changes), tableStripes };
}

export function normalizeAppLanguage(value: unknown): UiTemplate["language"] {
  // readValue looks a value up by its key, hence the small record. undefined becomes the text
  // "undefined", which is no language, and so gives "en".
  return readValue(topRules.language, { language: String(value).trim() }, "language");
}

/** Every palette of earlier versions has become the one there is. */
export function normalizePaletteId(_stored: unknown): UiTemplate["theme"]["paletteId"] {
  return PALETTE_IDS[0];
}

/** Milliseconds from 0 to 600; the fallback for what is no number. */
export function clampMotion(value: unknown, fallback: number): number {
  // Number() makes 0 of a blank string and of null, which would switch the motion off. Both are
  // sorted out here and get the fallback.
  const isNumeric = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  const number = isNumeric ? Number(value) : Number.NaN;
  // "149.6" gives 150, 900 gives 600 and -5 gives 0. Infinity takes the fallback, which is itself
  // returned unclamped.
  return Number.isFinite(number) ? Math.min(600, Math.max(0, Math.round(number))) : fallback;
}

function readGroup<Group extends Rules>(rules: Group, stored: Record<string, unknown>): Values<Group> {
  // Walks the rules and not the stored keys, so keys without a rule drop out.
  const values = Object.entries(rules).map(([key, rule]) => [key, readValue(rule, stored, key)]);
  // Each key of the rules is present with a value of its own rule.
  return Object.fromEntries(values) as Values<Group>;
}

function readValue<R extends Rule>(rule: R, stored: Record<string, unknown>, key: string): R["fallback"] {
  const value = stored[key];
  if (rule.kind === "choice") return isOneOf(rule.values, value) ? value : rule.fallback;
  if (rule.kind === "duration") return clampMotion(value, rule.fallback);
  // Absent and undefined differ here: `showDesktopMenuBar` is off when absent, but on when present
  // with undefined or null.
  if (!(key in stored)) return rule.fallback;
  return rule.kind === "unless" ? value !== false : value === true;
}

function mergeGroup<Group extends Rules>(rules: Group, current: object, patch: Record<string, unknown>) {
  // A copy, so `current` stays as it was. Keys the patch lacks keep the values copied here.
  const merged: Record<string, unknown> = { ...current };
  for (const [key, rule] of Object.entries(rules)) {
    if (!(key in patch)) continue;
    const value = patch[key];
    // The current value serves as the fallback: from 120, a patch of "fast" leaves 120 and one of
    // 700 gives 600.
    if (rule.kind === "duration") merged[key] = clampMotion(value, Number(merged[key]));
    else if (rule.kind !== "choice") merged[key] = Boolean(value);
    else if (isOneOf(rule.values, value)) merged[key] = value;
  }
  // For topRules `current` is the whole document; this cuts the result down to the keys of the
  // rules.
  return readGroup(rules, merged);
}

/** Styles made of glass are gone; who had chosen one keeps the see-through surfaces. */
function readGlassReach(stored: Record<string, unknown>): UiTemplate["_glassReach"] {
  // Only a document without `_glassReach` is judged by its style, so a later choice of "solid" is
  // not overruled.
  if (!("_glassReach" in stored) && String(stored.uiStyle).trim().startsWith("glass")) return "full";
  return readValue(glassReach, { _glassReach: String(stored._glassReach).trim() }, "_glassReach");
}

function extensionsOf(source: Record<string, unknown>): Record<`_${string}`, unknown> {
  return Object.fromEntries(Object.entries(source).filter(([key]) => key.startsWith("_")));
}

function wholeNumber(value: unknown, largest: number, fallback: number): number {
  // Unlike clampMotion, this takes no numeric text: a radius of "12" gives the fallback, while
  // 12.6 gives 13.
  if (typeof value !== "number" || !Number.isFinite(value)) return fallback;
  return Math.min(largest, Math.max(0, Math.round(value)));
}

function textOr(value: unknown, fallback: string): string {
  return typeof value === "string" ? value : fallback;
}

function isOneOf<Value extends string>(values: readonly Value[], value: unknown): value is Value {
  // `includes` would accept only a Value as its argument, and here the value is still unknown.
  return values.some((allowed) => allowed === value);
}
