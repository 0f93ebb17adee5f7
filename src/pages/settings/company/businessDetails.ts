// What only some kinds of business have to say of themselves: a hospital its beds, a bank its branch.
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";

/**
 * Lists the extra questions for each business type as ready-made form fields. Two small builders
 * make them, one for short texts and one for whole amounts of things, and the table puts them
 * together by type. The company profile page looks up the chosen type and adds its fields after
 * the type field. A type without an entry adds none, so a new type works before it has any
 * questions.
 */
const text = (key: string, label: string): FormField => ({ key, label, maxLength: 191 });
/**
 * For things that are counted: a number field that starts at 0, with no upper limit.
 */
const count = (key: string, label: string): FormField => ({ key, label, type: "number", min: 0 });

/**
 * One field shared by hospital, clinic and solar company. The key is the same in all three, so
 * they read and write the same value, and a change here reaches all of them.
 */
const license = text("licenseNumber", textToTranslate("Licence number"));
/**
 * Used for both the university and the school entry. To ask only one of them something more, give
 * it a list of its own, since an addition here shows up in both.
 */
const school = [
  text("institutionCode", textToTranslate("Institution code")),
  text("primaryCampus", textToTranslate("Main campus")),
  count("facultyCount", textToTranslate("Teaching staff")),
  count("studentCapacity", textToTranslate("Places for students")),
];

/** By business type; the others are asked nothing. */
export const businessDetails: Readonly<Record<string, readonly FormField[]>> = {
  hospital: [
    license,
    text("emergencyContactPhone", textToTranslate("Emergency phone")),
    count("bedCapacity", textToTranslate("Beds")),
    count("wardCount", textToTranslate("Wards")),
  ],
  clinic: [
    license,
    text("specialtyFocus", textToTranslate("Specialty")),
    text("consultationHours", textToTranslate("Consultation hours")),
    count("doctorCount", textToTranslate("Doctors")),
  ],
  university: school,
  school,
  supermarket: [
    text("storeCode", textToTranslate("Store code")),
    text("barcodePrefix", textToTranslate("Barcode prefix")),
    count("aisleCount", textToTranslate("Aisles")),
    count("registerCount", textToTranslate("Tills")),
  ],
  solar_company: [
    license,
    text("serviceArea", textToTranslate("Service area")),
    count("installationTeamCount", textToTranslate("Installation teams")),
    count("projectLeadTimeDays", textToTranslate("Days from order to installation")),
  ],
  parts_shop: [
    text("shopCode", textToTranslate("Shop code")),
    text("supportedBrands", textToTranslate("Brands in stock")),
    count("warehouseZoneCount", textToTranslate("Warehouse zones")),
    text("warrantyPolicy", textToTranslate("Warranty")),
  ],
  bank: [
    text("branchCode", textToTranslate("Branch code")),
    text("swiftCode", textToTranslate("SWIFT code")),
    text("complianceOfficer", textToTranslate("Compliance officer")),
    count("vaultCount", textToTranslate("Vaults")),
  ],
};
