// What the program can do for each kind of business, and how far that is built. It grants no rights. Client and server share it.
import source from "../src/lib/businessCapabilities.json" with { type: "json" };
import {
  type BusinessRegistry,
  type BusinessType,
  type Capability,
  type Implementation,
  validateRegistry,
} from "./businessRegistry.js";

const registry = loadRegistry(source);

export const REGISTRY_VERSION = registry.registryVersion;
export const CAPABILITY_REGISTRY = registry.capabilities;
export const CAPABILITY_BUNDLES = registry.bundles;
export const BUSINESS_TYPE_REGISTRY = registry.types;
/** What every business gets. */
export const BASE_FEATURES = registry.bundles.core ?? [];
/** What each type adds by itself, leaving out what it inherits. */
export const TYPE_FEATURES: Readonly<Record<string, readonly string[]>> = freezeDeeply(
  Object.fromEntries(
    Object.entries(registry.types).map(([id, type]) => [
      id,
      ownFeatures(type).filter((key) => !BASE_FEATURES.includes(key)),
    ]),
  ),
);

export type CapabilityRecord = { key: string; label: string; implementation: Implementation; evidence: string[] };

/** "Parts - Shop" is how a person writes "parts_shop". */
export function normalizeType(value: unknown): string {
  return String(value ?? "")
    .trim()
    .toLowerCase()
    .replace(/[\s-]+/g, "_");
}

/** Every capability that the type is meant to have, built or not; those of the type that it inherits from come first. */
export function featuresFor(businessType: unknown): string[] {
  const { inherits, ...type } = knownType(businessType).type;
  return [...new Set([...(inherits ? featuresFor(inherits) : []), ...ownFeatures(type)])];
}

export function isFeatureEnabled(businessType: unknown, capability: unknown): boolean {
  return featuresFor(businessType).includes(String(capability));
}

export function featureMatrix(): Record<string, string[]> {
  return Object.fromEntries(Object.keys(registry.types).map((id) => [id, featuresFor(id)]));
}

/** How far the capability is built for this type; null when the type does not have it. */
export function capabilityStatus(businessType: unknown, capability: unknown): Implementation | null {
  return capabilitiesFor(businessType).find(({ key }) => key === String(capability))?.implementation ?? null;
}

export function availableFeaturesFor(businessType: unknown): string[] {
  return capabilitiesFor(businessType).flatMap(({ key, implementation }) =>
    implementation === "available" ? key : [],
  );
}

export function isFeatureAvailable(businessType: unknown, capability: unknown): boolean {
  return capabilityStatus(businessType, capability) === "available";
}

export function capabilitiesFor(businessType: unknown): CapabilityRecord[] {
  const overrides = knownType(businessType).type.implementationOverrides ?? {};
  return featuresFor(businessType).flatMap((key) => {
    const capability: Capability | undefined = registry.capabilities[key];
    if (!capability) return [];
    const { implementation, evidence = [] } = Object.hasOwn(overrides, key)
      ? (overrides[key] ?? capability)
      : capability;
    return [{ key, label: capability.label, implementation, evidence: [...evidence] }];
  });
}

export function businessTypeConfig(businessType: unknown) {
  const { id, type } = knownType(businessType);
  return {
    id,
    label: type.label,
    catalogStatus: type.catalogStatus,
    configurationVersion: type.configurationVersion,
    inherits: type.inherits ?? null,
    registryVersion: registry.registryVersion,
    capabilities: capabilitiesFor(id),
  };
}

/** A type that is not listed gets what a general business gets. */
function knownType(businessType: unknown): { id: string; type: BusinessType } {
  const id = normalizeType(businessType);
  const type = Object.hasOwn(registry.types, id) ? registry.types[id] : undefined;
  return type ? { id, type } : knownType("general");
}

function ownFeatures({ bundles = [], capabilities = [] }: Pick<BusinessType, "bundles" | "capabilities">): string[] {
  return [...new Set([...bundles.flatMap((name) => registry.bundles[name] ?? []), ...capabilities])];
}

function loadRegistry(document: unknown): BusinessRegistry {
  validateRegistry(document);
  return freezeDeeply(document);
}

function freezeDeeply<Value extends object>(value: Value): Value {
  for (const part of Object.values(value)) if (typeof part === "object" && part !== null) freezeDeeply(part);
  return Object.freeze(value);
}
