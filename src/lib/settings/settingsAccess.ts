// Whether a setting exists for this device and this person, and if not, why.
import type { SettingDependency, SettingPlatform, SettingsEntry } from "./settingsEntry.js";
import { settingById } from "./settingsRegistry.js";

/**
 * Decides whether an entry is shown and whether it can be used, from what the caller knows about
 * device and person. The context is optional in every field: a missing platform counts as web, and
 * missing privileges, roles, modules or features count as none held. Platform names are widened
 * into a set first, and that set also answers for capabilities when the context doesn't. Every
 * requirement is checked even after one has failed, so the reasons list is complete.
 */
export type SettingsContext = {
  platform?: string;
  operatingSystem?: string;
  deviceClass?: string;
  capabilities?: readonly string[];
  hasCapability?: (capability: string) => boolean;
  privileges?: readonly string[];
  roles?: readonly string[];
  modules?: readonly string[];
  features?: readonly string[];
  /** The value that another setting has at the moment. */
  valueOf?: (settingId: string) => unknown;
};
export type SettingAccess = Readonly<{
  visible: boolean;
  /**
   * Never true for an entry that isn't visible.
   */
  enabled: boolean;
  reasons: readonly string[];
  missingCapabilities: readonly string[];
}>;

/** With which platforms each capability comes, where the context does not say so itself. */
const capabilityPlatforms: Record<string, readonly SettingPlatform[]> = {
  native: ["desktop", "android"],
  desktopShell: ["desktop"],
  localDatabase: ["desktop"],
  secureStorage: ["desktop"],
  touchOrTrackpad: ["android", "desktop", "web"],
  keyboard: ["desktop", "web"],
  notifications: ["desktop", "android", "web"],
  audio: ["desktop", "android", "web"],
};

/**
 * Holds both the broad and the fine name, so an entry for either one matches. Platform "desktop"
 * with system "win32" gives "desktop" and "desktop-windows"; "android-phone" given directly also
 * brings "android".
 */
export function platformSetOf({ platform, operatingSystem, deviceClass }: SettingsContext): Set<string> {
  const name = (platform ?? "web").toLowerCase();
  const system = operatingSystem?.toLowerCase() ?? "";
  const platforms = new Set([name]);
  if (name === "desktop" && ["win32", "win", "windows"].includes(system)) platforms.add("desktop-windows");
  if (name === "desktop" && ["darwin", "mac", "macos"].includes(system)) platforms.add("desktop-macos");
  if (name === "android" && ["tablet", "phone"].includes(deviceClass ?? "")) platforms.add(`android-${deviceClass}`);
  // The finer names bring their platform with them.
  const [family = name] = name.split("-");
  return platforms.add(family);
}

export function hasSettingsCapability(capability: string, context: SettingsContext): boolean {
  // The first source that exists decides alone. An empty `capabilities` list thus means that there
  // are none, and the table by platform isn't asked.
  if (context.hasCapability) return context.hasCapability(capability) === true;
  if (context.capabilities) return context.capabilities.includes(capability);
  const platforms = platformSetOf(context);
  return capabilityPlatforms[capability]?.some((platform) => platforms.has(platform)) ?? false;
}

export function evaluateSettingAccess(entryOrId: SettingsEntry | string, context: SettingsContext): SettingAccess {
  const entry = typeof entryOrId === "string" ? settingById.get(entryOrId) : entryOrId;
  if (!entry) return { visible: false, enabled: false, reasons: ["unknown-setting"], missingCapabilities: [] };
  const platforms = platformSetOf(context);
  const missingCapabilities = entry.requiredCapabilities.filter((name) => !hasSettingsCapability(name, context));
  const { all, any } = entry.permissionRequirements;
  const unmet = entry.dependencies.filter((dependency) => !isMet(dependency, context));
  // An unmet dependency disables the entry unless it asks for hiding, which is handled among the
  // reasons below.
  const isDisabled = unmet.some(({ behavior }) => behavior !== "hide");

  // Each line yields either its reason or false, and the filter at the end drops the false ones.
  // What remains hides the entry.
  const hidden = [
    !entry.platforms.some((platform) => platforms.has(platform)) && "unsupported-platform",
    missingCapabilities.length > 0 && "missing-capability",
    !(holds(all, context.privileges, "all") && holds(any, context.privileges, "any")) && "missing-permission",
    !holds(entry.requiredRoles, context.roles, entry.roleMode) && "missing-role",
    !holds(entry.requiredModules, context.modules, entry.moduleMode) && "missing-module",
    !holds(entry.featureDependencies, context.features, "all") && "missing-feature",
    unmet.some(({ behavior }) => behavior === "hide") && "hidden-dependency",
  ].filter((reason) => reason !== false);
  const visible = hidden.length === 0;
  // "disabled-dependency" is added after visibility is settled, so it can stand in the reasons of
  // an entry that is still visible.
  const reasons = Object.freeze(isDisabled ? [...hidden, "disabled-dependency"] : hidden);
  return { visible, enabled: visible && !isDisabled, reasons, missingCapabilities };
}

/** Nothing required is always held. */
function holds(required: readonly string[], held: readonly string[] = [], mode: "all" | "any"): boolean {
  if (required.length === 0) return true;
  return mode === "all" ? required.every((key) => held.includes(key)) : required.some((key) => held.includes(key));
}

function isMet({ setting, operator, value }: SettingDependency, context: SettingsContext): boolean {
  // Compared strictly and without conversion. When the context can't look up values, the other
  // setting reads as undefined: a dependency that waits for true is then unmet, and one with
  // "notEquals" true is met.
  const isEqual = context.valueOf?.(setting) === value;
  return operator === "notEquals" ? !isEqual : isEqual;
}
