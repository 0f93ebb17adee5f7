// The kind of business that a company is, and what is asked of that kind alone: a hospital's beds, a school's capacity.
import { BUSINESS_TYPE_REGISTRY } from "../../../../lib/businessFeatures.js";
import { recordOf } from "../../../../lib/isRecord.js";

export type BusinessConfig = Record<string, string | number | null>;
type Fields = Readonly<Record<string, "text" | "number">>;

const school: Fields = {
  institutionCode: "text",
  primaryCampus: "text",
  facultyCount: "number",
  studentCapacity: "number",
};

/** Types that are not named here are asked nothing. */
export const BUSINESS_CONFIG_FIELDS: Readonly<Record<string, Fields>> = {
  hospital: { licenseNumber: "text", emergencyContactPhone: "text", bedCapacity: "number", wardCount: "number" },
  clinic: { licenseNumber: "text", specialtyFocus: "text", consultationHours: "text", doctorCount: "number" },
  university: school,
  school,
  supermarket: { storeCode: "text", barcodePrefix: "text", aisleCount: "number", registerCount: "number" },
  solar_company: {
    licenseNumber: "text",
    serviceArea: "text",
    installationTeamCount: "number",
    projectLeadTimeDays: "number",
  },
  parts_shop: { shopCode: "text", supportedBrands: "text", warehouseZoneCount: "number", warrantyPolicy: "text" },
  bank: { branchCode: "text", swiftCode: "text", complianceOfficer: "text", vaultCount: "number" },
};

export function normalizeBusinessType(value: unknown): string {
  const type = String(value ?? "")
    .trim()
    .toLowerCase();
  return Object.hasOwn(BUSINESS_TYPE_REGISTRY, type) ? type : "general";
}

/** Exactly the fields of the type, each with a usable value or null. */
export function normalizeBusinessConfig(businessType: unknown, given: unknown): BusinessConfig {
  const fields = BUSINESS_CONFIG_FIELDS[normalizeBusinessType(businessType)] ?? {};
  const values = recordOf(given);
  return Object.fromEntries(
    Object.entries(fields).map(([key, kind]) => [
      key,
      kind === "text" ? lineOrNull(values[key]) : countOrNull(values[key]),
    ]),
  );
}

function lineOrNull(value: unknown): string | null {
  return typeof value === "string" || typeof value === "number" ? String(value).trim() || null : null;
}

function countOrNull(value: unknown): number | null {
  const isNumeric = typeof value === "number" || (typeof value === "string" && /^\s*[\d.]+\s*$/.test(value));
  const number = isNumeric ? Number(value) : Number.NaN;
  return Number.isFinite(number) && number >= 0 ? number : null;
}
