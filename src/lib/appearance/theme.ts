// Porcelain or graphite: which mode the screen is in, and the short change from one to the other.
import { isRecord } from "../../../lib/isRecord.js";
import { normalizePaletteId, type UiTemplate } from "../../../lib/uiTemplate.js";
import { isMotionReduced, motionDuration } from "../../design-system/motion/motionPolicy.js";
import { accountScopedStorageKey } from "../accountStorage.js";
import { parseJson, readStored, writeStored } from "../browserStorage.js";

export type ThemeMode = "light" | "dark";
export type Theme = UiTemplate["theme"];

const currentKey = "accounting.theme.v4";
const earlierKeys = ["accounting.theme.v3", "accounting.theme.v2"];
let transitionTimer: ReturnType<typeof setTimeout> | undefined;

/** The theme to start with, before the company's appearance is known. */
export function readStoredTheme(): Theme {
  for (const key of [currentKey, ...earlierKeys]) {
    for (const scoped of [accountScopedStorageKey(key, { allowAnonymous: true }), key]) {
      const stored = parseJson(readStored(scoped));
      if (isRecord(stored)) return themeOf(stored.mode);
    }
  }
  // The oldest form was a plain name.
  return themeOf(/^"?(dark-mode|midnight-indigo)"?$/.test(readStored("accounting.theme.v1") ?? "") ? "dark" : "light");
}

/** Puts the mode on the document and keeps it for the next start. */
export function applyTheme(_paletteId: string, wantedMode: unknown = "light"): Theme {
  const theme = themeOf(wantedMode);
  if (typeof document === "undefined") return theme;
  const root = document.documentElement;
  const hadTheme = root.dataset.theme !== undefined;
  if (hadTheme && root.dataset.theme !== theme.mode && !isMotionReduced("theme")) {
    clearTimeout(transitionTimer);
    root.dataset.themeTransition = "active";
    // Read once, so that the browser knows the old colours before they change.
    void getComputedStyle(root).color;
    transitionTimer = setTimeout(() => delete root.dataset.themeTransition, motionDuration("theme"));
  }
  root.dataset.theme = theme.mode;
  root.dataset.keloTheme = theme.mode === "dark" ? "graphite-dark" : "porcelain-light";
  root.dataset.palette = theme.paletteId;
  root.style.colorScheme = theme.mode;
  themeColorMeta().content = getComputedStyle(root).getPropertyValue("--color-frame").trim();
  const text = JSON.stringify(theme);
  writeStored(accountScopedStorageKey(currentKey, { allowAnonymous: true }), text);
  writeStored(currentKey, text);
  return theme;
}

/** Light or dark at this moment: the company's choice, the system's, or the time of day. */
export function resolveThemeMode(template: Partial<UiTemplate>): ThemeMode {
  const chosen = template.theme?.mode === "dark" ? "dark" : "light";
  if (template._colorScheme === "system") {
    if (typeof matchMedia !== "function") return chosen;
    return matchMedia("(prefers-color-scheme: dark)").matches ? "dark" : "light";
  }
  if (template._colorScheme !== "schedule") return chosen;
  const start = minutesOf(template._darkStart) ?? 19 * 60;
  const end = minutesOf(template._darkEnd) ?? 7 * 60;
  const now = new Date().getHours() * 60 + new Date().getMinutes();
  const isDark = start <= end ? now >= start && now < end : now >= start || now < end;
  return isDark ? "dark" : "light";
}

function themeOf(mode: unknown): Theme {
  return { paletteId: normalizePaletteId(null), mode: mode === "dark" ? "dark" : "light" };
}

function minutesOf(time: unknown): number | null {
  const [, hours, minutes] = /^([01]?\d|2[0-3]):([0-5]\d)$/.exec(String(time)) ?? [];
  return hours === undefined ? null : Number(hours) * 60 + Number(minutes);
}

function themeColorMeta(): HTMLMetaElement {
  const existing = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (existing) return existing;
  const meta = document.createElement("meta");
  meta.name = "theme-color";
  document.head.append(meta);
  return meta;
}
