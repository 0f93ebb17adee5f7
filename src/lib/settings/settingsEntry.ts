// One thing that can be opened or changed in the settings: where it lives, who may see it, and what finds it.

export type SettingPlatform =
  "web" | "desktop" | "android" | "desktop-windows" | "desktop-macos" | "android-phone" | "android-tablet";
/**
 * A condition on the current value of another setting; when it fails, `behavior` says whether this
 * entry is greyed out or disappears.
 */
export type SettingDependency = {
  /** The id of the other setting. */
  setting: string;
  behavior: "disable" | "hide";
  operator: "equals" | "notEquals";
  value: unknown;
};
export type SettingValidation = {
  type: "none" | "boolean" | "number" | "text" | "select" | "email" | "url" | "time" | "timezone";
  allowedValues?: readonly unknown[];
  min?: number;
  max?: number;
  maxLength?: number;
  required?: boolean;
};
export type SettingPersistence = {
  method: "server" | "device" | "user-preference" | "none";
  strategy: "immediate" | "explicit";
  scope: string;
  endpoint: string | null;
  resetEndpoint: string | null;
  sensitive: boolean;
};

export type SettingsEntry = Readonly<{
  id: string;
  kind: "destination" | "section" | "setting";
  category: string;
  label: string;
  description: string;
  route?: string;
  parentRoute?: string;
  section?: string;
  icon?: string;
  valuePath?: string;
  defaultValue: unknown;
  currentValue: unknown;
  /**
   * "unresolved" tells a value nobody has supplied apart from one that is really null, since
   * `currentValue` is null in both cases.
   */
  valueState: "resolved" | "unresolved";
  platforms: readonly SettingPlatform[];
  requiredCapabilities: readonly string[];
  aliases: readonly string[];
  /**
   * Both lists must be satisfied: every key of `all` and at least one of `any`. An empty list asks
   * for nothing.
   */
  permissionRequirements: { all: readonly string[]; any: readonly string[] };
  requiredRoles: readonly string[];
  roleMode: "any" | "all";
  requiredModules: readonly string[];
  moduleMode: "any" | "all";
  featureDependencies: readonly string[];
  dependencies: readonly SettingDependency[];
  validation: SettingValidation;
  persistence: SettingPersistence["method"];
  persistenceConfig: SettingPersistence;
  restartRequired: boolean;
  searchKeywords: readonly string[];
  scope?: "company" | "personal" | "device";
}>;

/**
 * The form in which settings are written down: only id and label are required, and normalising
 * fills in the rest.
 */
export type SettingsDefinition = Pick<SettingsEntry, "id" | "label"> &
  Partial<Omit<SettingsEntry, "permissionRequirements" | "persistenceConfig" | "dependencies" | "valueState">> & {
    /** Keys that must all be held, or a choice of which one is enough. */
    permissions?: readonly string[] | { all?: readonly string[]; any?: readonly string[] };
    persistenceConfig?: Partial<SettingPersistence>;
    dependencies?: readonly (Partial<SettingDependency> & { setting: string })[];
    feature?: string;
  };

const everyPlatform: readonly SettingPlatform[] = ["web", "desktop", "android"];

/** The whole entry from its short definition; nobody can change it afterwards. */
export function normalizeSettingsEntry(definition: SettingsDefinition): SettingsEntry {
  const { permissions, feature, ...given } = definition;
  // A plain list of permissions means that all of them are needed. A choice has to be written as
  // an object with `any`.
  const requirements = Array.isArray(permissions) ? { all: permissions } : (permissions ?? {});
  const { all = [], any = [] } = requirements as { all?: readonly string[]; any?: readonly string[] };
  // The method stands in two places of the entry, so it is settled once here and written to both.
  // The detailed configuration wins over the short `persistence` field.
  const method = given.persistenceConfig?.method ?? given.persistence ?? "none";
  const category = given.category ?? "uncategorized";
  const description = given.description ?? "";
  // Label, description and category are searchable too, without being repeated as keywords. Empty
  // words are dropped here and duplicates by the set below.
  const words = [given.label, description, category, ...(given.searchKeywords ?? [])].map(String).filter(Boolean);
  // The given fields come first so that the defaults after them can replace missing or undefined
  // ones. In the persistence part the order is reversed: given values override the defaults,
  // except `method` and `sensitive`, which are set last. A dependency that names only its setting
  // becomes "disable unless that setting equals true".
  return deepFreeze({
    ...given,
    kind: given.kind ?? "destination",
    category,
    description,
    defaultValue: given.defaultValue ?? null,
    currentValue: given.currentValue ?? null,
    valueState: given.currentValue === undefined ? "unresolved" : "resolved",
    platforms: given.platforms ?? everyPlatform,
    requiredCapabilities: given.requiredCapabilities ?? [],
    aliases: given.aliases ?? [],
    permissionRequirements: { all, any },
    requiredRoles: given.requiredRoles ?? [],
    roleMode: given.roleMode === "all" ? "all" : "any",
    requiredModules: given.requiredModules ?? [],
    moduleMode: given.moduleMode === "any" ? "any" : "all",
    featureDependencies: given.featureDependencies ?? (feature ? [feature] : []),
    dependencies: (given.dependencies ?? []).map((dependency) => ({
      behavior: "disable" as const,
      operator: "equals" as const,
      value: true,
      ...dependency,
    })),
    validation: given.validation ?? { type: "none" },
    persistence: method,
    persistenceConfig: {
      strategy: "explicit",
      scope: given.scope ?? "device",
      endpoint: null,
      resetEndpoint: null,
      ...given.persistenceConfig,
      method,
      sensitive: given.persistenceConfig?.sensitive === true,
    },
    restartRequired: given.restartRequired === true,
    searchKeywords: [...new Set(words)],
  });
}

/**
 * Freezes the parts before the whole and works on the objects themselves, not on copies. Lists and
 * validation objects that a definition shares with other code are frozen along with the entry, and
 * a definition that contains itself would recurse without end.
 */
function deepFreeze<Value extends object>(value: Value): Value {
  for (const part of Object.values(value)) if (typeof part === "object" && part !== null) deepFreeze(part);
  return Object.freeze(value);
}
