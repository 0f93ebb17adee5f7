// The form of the capability registry, and the checks that it passes before anybody asks it. They hold for every edition.
import { isRecord, recordOf } from "./isRecord.js";

/** Available: a general workflow that works. Partial: one that is incomplete. Planned: none yet. */
export type Implementation = "available" | "partial" | "planned";
/** The evidence names the modules that do the work. */
export type ImplementationState = { implementation: Implementation; evidence?: readonly string[] };
/**
 * The state here is the default. An override of a type replaces the state and the evidence
 * together, while the label stays.
 */
export type Capability = ImplementationState & { label: string };

export type BusinessType = {
  label: string;
  /** The client offers the capabilities of active types alone. */
  catalogStatus: "active" | "draft";
  /**
   * A whole number from 1 upwards.
   */
  configurationVersion: number;
  /**
   * The id of another listed type, whose capabilities come before this type's own. A type without
   * a parent leaves it out, since null is refused as an unknown type.
   */
  inherits?: string;
  bundles?: readonly string[];
  capabilities?: readonly string[];
  /** For this type alone: whoever inherits from it does not get them. */
  implementationOverrides?: Readonly<Record<string, ImplementationState>>;
};

export type BusinessRegistry = {
  schemaVersion: 1;
  registryVersion: string;
  capabilities: Readonly<Record<string, Capability>>;
  bundles: Readonly<Record<string, readonly string[]>>;
  types: Readonly<Record<string, BusinessType>>;
};

/**
 * The sections while they are being checked: known to be records, with entries that may still hold
 * anything.
 */
type Sections = Record<"capabilities" | "bundles" | "types", Record<string, unknown>>;

/** Throws with the first thing that is wrong. */
export function validateRegistry(document: unknown): asserts document is BusinessRegistry {
  const { schemaVersion, registryVersion, capabilities, bundles, types } = recordOf(document);
  if (schemaVersion !== 1 || !registryVersion || !isRecord(capabilities) || !isRecord(bundles) || !isRecord(types)) {
    throw new Error("Invalid business capability registry schema");
  }
  // Types that are not listed are answered as `general`. Without that entry `knownType` would call
  // itself without end.
  if (!Object.hasOwn(types, "general") || !Object.hasOwn(bundles, "core")) {
    throw new Error("Business capability registry requires general and core");
  }
  for (const [key, capability] of Object.entries(capabilities)) {
    if (!isText(recordOf(capability).label)) throw new Error(`Capability ${key} requires a label`);
    checkImplementation(`Capability ${key}`, capability);
  }
  for (const [name, bundle] of Object.entries(bundles)) checkKeys(`Bundle ${name}`, bundle, capabilities);
  for (const [type, entry] of Object.entries(types)) checkType(type, entry, { capabilities, bundles, types });
  // The order of these passes matters. By now each `inherits` names a listed type, so the walk
  // finds every parent; and loops must be refused before `configuredKeys`, whose recursion would
  // never end on one.
  for (const type of Object.keys(types)) refuseCycle(type, types);
  for (const [type, entry] of Object.entries(types)) {
    // Inherited capabilities count too, so a type may override what it has from its parent. A
    // capability that is registered but not configured for the type is stray.
    const configured = configuredKeys(type, { capabilities, bundles, types });
    const stray = Object.keys(recordOf(recordOf(entry).implementationOverrides)).find((key) => !configured.has(key));
    if (stray !== undefined) throw new Error(`Business type ${type} overrides unconfigured capability ${stray}`);
  }
}

/**
 * Checks one type against the sections that it refers to, stopping at the first fault. Whether an
 * overridden capability belongs to the type is left to `validateRegistry`, because that needs the
 * whole chain of parents to be checked first.
 */
function checkType(type: string, entry: unknown, { capabilities, bundles, types }: Sections): void {
  const subject = `Business type ${type}`;
  const { label, catalogStatus, configurationVersion, inherits, implementationOverrides, ...lists } = recordOf(entry);
  const hasStatus = catalogStatus === "active" || catalogStatus === "draft";
  // `Number.isInteger` does not convert, so the text "1" is refused like 0 or 1.5.
  if (!isText(label) || !hasStatus || !(Number.isInteger(configurationVersion) && Number(configurationVersion) >= 1)) {
    throw new Error(`${subject} has invalid metadata`);
  }
  if (inherits !== undefined && !isMember(types, inherits)) {
    throw new Error(`${subject} inherits unknown type ${inherits}`);
  }
  const ownBundles = lists.bundles ?? [];
  const ownCapabilities = lists.capabilities ?? [];
  if (!Array.isArray(ownBundles) || !Array.isArray(ownCapabilities)) {
    throw new Error(`${subject} has invalid capability lists`);
  }
  const unknownBundle = ownBundles.find((name) => !isMember(bundles, name));
  if (unknownBundle !== undefined) throw new Error(`${subject} references unknown bundle ${unknownBundle}`);
  if (new Set(ownBundles).size < ownBundles.length) throw new Error(`${subject} contains duplicate bundles`);
  checkKeys(subject, ownCapabilities, capabilities);

  if (implementationOverrides === undefined) return;
  if (!isRecord(implementationOverrides)) throw new Error(`${subject} has invalid implementation overrides`);
  for (const [key, override] of Object.entries(implementationOverrides)) {
    if (!isMember(capabilities, key)) throw new Error(`${subject} overrides unknown capability ${key}`);
    checkImplementation(`${subject} capability ${key}`, override);
  }
}

/**
 * Serves capabilities and overrides alike. Only a planned entry may go without evidence, but
 * evidence that is given must be a filled list without blank paths, even there. An available entry
 * with `[" "]` is refused for its paths, one with no evidence for citing none.
 */
function checkImplementation(subject: string, entry: unknown): void {
  const { implementation, evidence } = recordOf(entry);
  if (implementation !== "available" && implementation !== "partial" && implementation !== "planned") {
    throw new Error(`${subject} has an invalid implementation state`);
  }
  const isCited =
    Array.isArray(evidence) && evidence.length > 0 && evidence.every((path) => isText(path) && path.trim());
  if (evidence !== undefined && !isCited) throw new Error(`${subject} has invalid evidence paths`);
  if (implementation !== "planned" && !isCited) throw new Error(`${subject} must cite implementation evidence`);
}

function checkKeys(subject: string, keys: unknown, capabilities: Record<string, unknown>): void {
  if (!Array.isArray(keys)) throw new Error(`${subject} must be an array`);
  if (new Set(keys).size < keys.length) throw new Error(`${subject} contains duplicates`);
  // The index tells an unknown entry from none at all even when the entry itself is undefined,
  // which `find` could not.
  const unknown = keys.findIndex((key) => !isMember(capabilities, key));
  if (unknown >= 0) throw new Error(`${subject} references unknown capability ${keys[unknown]}`);
}

/**
 * Follows the parents upwards and remembers each type passed. With a inheriting from b and b from
 * a, the chain holds both when a comes up again, and the error names a. A type without a parent
 * ends the walk.
 */
function refuseCycle(type: string, types: Record<string, unknown>): void {
  const chain = new Set<unknown>();
  for (let current: unknown = type; typeof current === "string"; current = recordOf(types[current]).inherits) {
    if (chain.has(current)) throw new Error(`Business type inheritance cycle at ${current}`);
    chain.add(current);
  }
}

/**
 * Gathers what `featuresFor` would list, but from the raw document, as the registry is not in use
 * yet. It recurses once for each parent, so it may run only after `refuseCycle` has passed every
 * type.
 */
function configuredKeys(type: string, sections: Sections): Set<unknown> {
  const { inherits, bundles, capabilities } = recordOf(sections.types[type]);
  const inherited = typeof inherits === "string" ? configuredKeys(inherits, sections) : [];
  const bundled = listOf(bundles).flatMap((name) => listOf(sections.bundles[String(name)]));
  return new Set([...inherited, ...bundled, ...listOf(capabilities)]);
}

/**
 * A list that a type leaves out counts as empty.
 */
function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/**
 * A text of blanks alone passes, which is why evidence paths are trimmed as well.
 */
function isText(value: unknown): value is string {
  return typeof value === "string" && value !== "";
}

/** Its own members alone: every object also knows the word "constructor". */
function isMember(record: Record<string, unknown>, key: unknown): boolean {
  return typeof key === "string" && Object.hasOwn(record, key);
}
