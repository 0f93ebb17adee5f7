// Puts the appearance that company and person chose on the document, where the style sheets read it.
import type { UiTemplate, VisualPreferences } from "../../../lib/uiTemplate.js";
import { normalizeVisualPreferences } from "../../../lib/uiTemplate.js";
import { applyMotionWishes } from "../../design-system/motion/motionPolicy.js";
import { applyTheme, resolveThemeMode } from "./theme.js";

/**
 * Turns a template into attributes and style properties on the root element. The template last
 * applied is remembered, because light or dark can change later without a new one: the system's
 * setting and a timer then work out the mode again from it. Visual preferences are first
 * normalised and then translated through this table, whose type demands an attribute name for each
 * preference.
 */
const attributeNames: Record<keyof VisualPreferences, string> = {
  canvasTexture: "data-ui-canvas-texture",
  surfaceTone: "data-ui-surface-tone",
  borderStrength: "data-ui-border-strength",
  panelSpacing: "data-ui-panel-spacing",
  controlDepth: "data-ui-control-depth",
  badgeStyle: "data-ui-badge-style",
  navigationDensity: "data-ui-nav-density",
  navigationIconSize: "data-ui-nav-icon-size",
  navigationIndicator: "data-ui-nav-indicator",
  topbarStyle: "data-ui-topbar-style",
  tabStyle: "data-ui-tab-style",
  headingWeight: "data-ui-heading-weight",
  headingTracking: "data-ui-heading-tracking",
  bodyWeight: "data-ui-body-weight",
  dashboardSpacing: "data-ui-dashboard-spacing",
  dashboardSurface: "data-ui-dashboard-surface",
  dashboardHeader: "data-ui-dashboard-header",
  kpiScale: "data-ui-kpi-scale",
  chartContrast: "data-ui-chart-contrast",
  tableDensity: "data-ui-table-density",
  tableStripes: "data-ui-table-stripes",
  tableGrid: "data-ui-table-grid",
  tableHover: "data-ui-table-hover",
  tableHeaderCase: "data-ui-table-header-case",
  fieldStyle: "data-ui-field-style",
  focusStyle: "data-ui-focus-style",
};
/**
 * Factors, not sizes: a text of 13px would come to 12px with sm and 14px with lg.
 */
const textScales: Record<UiTemplate["textScale"], string> = { sm: "calc(12 / 13)", md: "1", lg: "calc(14 / 13)" };

/**
 * Null until the first call of applyAppearance, which also serves as the sign that the listener
 * and the timer have not been started.
 */
let shown: UiTemplate | null = null;

export function applyAppearance(template: UiTemplate): void {
  const root = document.documentElement;
  // Has to come before the assignment below, or shown would never be null here and nothing would
  // follow the system or the clock. Later calls skip it, so there is only one listener and one
  // timer.
  if (!shown) followSystemAndClock();
  shown = template;
  // Reads shown, so the new template must be in place by now.
  applyMode();
  applyMotionWishes(template);
  root.style.setProperty("--text-scale", textScales[template.textScale]);
  const zoom = String(interfaceZoom(template) / 100);
  // Set twice: as the zoom itself, and as a property that style sheets can calculate with. 110
  // percent becomes "1.1".
  root.style.zoom = zoom;
  root.style.setProperty("--interface-zoom", zoom);
  root.style.setProperty("--radius", `${template.borderRadius}px`);
  root.dataset.contrast = template.contrastMode;
  root.dataset.uiDensity = template.density;
  // Only a literal true sets the attribute; null, as left by a reset, removes it.
  root.toggleAttribute("data-large-targets", template._largeTargets === true);
  root.toggleAttribute("data-underline-links", template._underlineLinks === true);
  root.toggleAttribute("data-always-focus-rings", template._alwaysFocusRings === true);
  for (const [name, value] of Object.entries(visualPreferenceAttributes(template.visualPreferences))) {
    root.setAttribute(name, value);
  }
}

export const zoomSteps = { smallest: 80, largest: 110, step: 5 };

/** In percent of the normal size. */
export function interfaceZoom({ _uiZoom }: UiTemplate): number {
  // Missing, unreadable and 0 all mean 100. Other values are held within the steps: 70 gives 80
  // and 130 gives 110.
  const zoom = Number(_uiZoom) || 100;
  return Math.min(zoomSteps.largest, Math.max(zoomSteps.smallest, zoom));
}

/** Evening falls, or the system changes its mode, while the workspace is open. */
function followSystemAndClock(): void {
  matchMedia("(prefers-color-scheme: dark)").addEventListener("change", applyMode);
  // Nothing signals that a scheduled hour has come, so the mode is worked out again each minute.
  setInterval(applyMode, 60_000);
}

function applyMode(): void {
  if (!shown) return;
  const mode = resolveThemeMode(shown);
  if (document.documentElement.dataset.theme !== mode) applyTheme(shown.theme.paletteId, mode);
}

export function visualPreferenceAttributes(preferences: unknown): Record<string, string> {
  // Attributes hold text, so true and false are written as "on" and "off"; other values go through
  // unchanged.
  const values = Object.entries(normalizeVisualPreferences(preferences)).map(([field, value]) => [
    attributeNames[field as keyof VisualPreferences],
    typeof value === "boolean" ? (value ? "on" : "off") : value,
  ]);
  return Object.fromEntries(values);
}
