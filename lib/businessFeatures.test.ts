// What each kind of business is offered, and registries that must not get past the door.
import { expect, test } from "vitest";
import source from "../src/lib/businessCapabilities.json" with { type: "json" };
import {
  availableFeaturesFor,
  BASE_FEATURES,
  businessTypeConfig,
  capabilitiesFor,
  capabilityStatus,
  featureMatrix,
  featuresFor,
  normalizeType,
  TYPE_FEATURES,
} from "./businessFeatures.js";
import { validateRegistry } from "./businessRegistry.js";

/**
 * The first two tests ask the registry that the program itself uses; the last lays one changed
 * section over it and expects `validateRegistry` to refuse the result with a given message. This
 * list is also the start of what a service business gets, because inherited capabilities come
 * first. Its order matters, as `toEqual` compares arrays position by position.
 */
const general = [
  ...["gl", "ar", "ap", "banking", "reports", "inventory"],
  ...["purchasing", "tax", "payroll", "fixedAssets", "budgets", "approvals", "projects"],
];

test("a type adds to what it inherits, and what is built for it alone stays its own", () => {
  expect(featuresFor("general")).toEqual(general);
  expect(featuresFor("service")).toEqual([
    ...general,
    ...["serviceCatalog", "serviceOrders", "timesheets", "contracts", "recurringBilling"],
  ]);
  expect(capabilityStatus("service", "serviceOrders")).toBe("partial");
  // The answer is not null, so a law firm does have the capability, but the state reached for a
  // service business does not carry over to it.
  expect(capabilityStatus("law_firm", "serviceOrders")).toBe("planned");
  expect(capabilityStatus("cafe", "pos")).toBe("planned");
  expect(capabilityStatus("general", "patients")).toBeNull();
  // `pos` is missing here although a cafe has it: this table leaves out whatever comes from the
  // core bundle or from an inherited type.
  expect(TYPE_FEATURES.cafe).toEqual(["loyalty"]);
  expect(capabilitiesFor("university").find(({ key }) => key === "students")).toMatchObject({
    label: "Student records",
    implementation: "partial",
  });
  // No type may have an available capability outside the core bundle, and all of the core must be
  // available. The second argument names the type that fails.
  for (const type of Object.keys(featureMatrix())) expect(availableFeaturesFor(type), type).toEqual(BASE_FEATURES);
});

// In " Parts - Shop " the outer blanks go and the run " - " becomes a single underscore.
// "constructor" is a row because a plain lookup would find it on every object, though no such type
// is listed.
test.each([
  ["Solar Company", "solar_company", "solar_company"],
  [" Parts - Shop ", "parts_shop", "parts_shop"],
  ["xyz", "xyz", "general"],
  ["constructor", "constructor", "general"],
  [null, "", "general"],
])("the type %j is read as %j and answered as %j", (given, normalized, known) => {
  expect(normalizeType(given)).toBe(normalized);
  expect(businessTypeConfig(given).id).toBe(known);
});

const type = { label: "A type", catalogStatus: "draft", configurationVersion: 1 };
const built = { label: "General ledger", implementation: "available" };

// The spread is shallow, so a change replaces a whole section: `{ bundles: {} }` leaves no core.
// Several rows break more than one rule, and the order of the checks decides the message: `gl, gl,
// toString` is refused for its duplicate before the unknown key is looked for.
test.each<[change: object, refusal: string]>([
  [{ schemaVersion: "1" }, "Invalid business capability registry schema"],
  [{ bundles: {} }, "Business capability registry requires general and core"],
  [{ capabilities: { gl: built } }, "Capability gl must cite implementation evidence"],
  [{ capabilities: { gl: { ...built, evidence: [" "] } } }, "Capability gl has invalid evidence paths"],
  [{ bundles: { core: ["gl", "gl", "toString"] } }, "Bundle core contains duplicates"],
  [{ bundles: { core: ["toString"] } }, "Bundle core references unknown capability toString"],
  [{ types: { general: { ...type, inherits: null } } }, "Business type general inherits unknown type null"],
  [
    { types: { general: type, a: { ...type, inherits: "b" }, b: { ...type, inherits: "a" } } },
    "Business type inheritance cycle at a",
  ],
  [
    { types: { general: { ...type, implementationOverrides: { patients: { implementation: "planned" } } } } },
    "Business type general overrides unconfigured capability patients",
  ],
])("a registry with %j is refused: %s", (change, refusal) =>
  expect(() => validateRegistry({ ...source, ...change })).toThrow(refusal),
);
