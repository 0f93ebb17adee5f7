// The company's profile: which of its fields can be changed in the settings, and how they are saved.
import { businessTypes } from "../../../components/company/businessTypes.js";
import { companyAddress, companyContact, companyRegistration } from "../../../components/company/companyDetails.js";
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";
import { setBusinessProfile } from "../../../lib/appearance/workspaceTemplate.js";
import { businessDetails } from "./businessDetails.js";
import { companySection } from "./companySection.js";

/**
 * The record as the server answers it. The form works on a flattened copy, in which the entries of
 * businessConfig also stand at the top level.
 */
export type CompanyProfile = {
  id: number;
  name: string;
  businessType: string;
  businessConfig: Record<string, string | number | null>;
  logoUrl: string | null;
};

export const companyIdentity: readonly FormField[] = [
  { key: "name", label: textToTranslate("Company name"), required: true, maxLength: 191, full: true },
  ...companyRegistration,
];

export const companyLogo: readonly FormField[] = [
  {
    key: "logoUrl",
    label: textToTranslate("Logo"),
    description: textToTranslate("It stands on printed documents."),
    type: "picture",
    // The server takes no longer text in one field.
    picture: { side: 800, characters: 190_000 },
  },
];

export const businessTypeField: FormField = {
  key: "businessType",
  label: textToTranslate("Business type"),
  description: textToTranslate("Navigation, words and registers follow it."),
  type: "select",
  options: businessTypes,
};

export const companyPlace: readonly FormField[] = [
  ...companyAddress,
  { key: "country", label: textToTranslate("Country"), autoComplete: "country-name", maxLength: 191 },
];

/**
 * Besides filling the form, this list decides in save where a change goes: a key found here is
 * sent as a field of the company, any other ends up in businessConfig. A plain field left out here
 * would be stored in the wrong place.
 */
export const companyFields = [
  ...companyIdentity,
  ...companyLogo,
  businessTypeField,
  ...companyPlace,
  ...companyContact,
];

const company = companySection<CompanyProfile>("company");

/** What is asked of one kind of business alone lies in a record of its own, and stands on the page beside the rest. */
export const companyProfile = {
  name: "company",
  fields: [...companyFields, ...Object.values(businessDetails).flat()],
  savedText: textToTranslate("Company profile saved."),
  load: async () => flatten(await company.load()),
  // Splits the changes by companyFields. With `{ name: "A", seats: 4 }` and no field called seats
  // there, name is sent as it is and seats goes inside businessConfig.
  save: async (changes: object, saved: CompanyProfile) => {
    const own = Object.entries(changes).filter(([key]) => companyFields.some((field) => field.key === key));
    const details = Object.entries(changes).filter(([key]) => !companyFields.some((field) => field.key === key));
    // businessConfig is sent whole, with the saved entries beneath the changed ones, so that a
    // single edit doesn't drop the others. Without changed details the key is left out, since
    // spreading false adds nothing.
    const answer = await company.save(
      {
        ...Object.fromEntries(own),
        ...(details.length > 0 && { businessConfig: { ...saved.businessConfig, ...Object.fromEntries(details) } }),
      },
      saved,
    );
    // Reached only when the save succeeded, as a failure throws before it. It takes the server's
    // answer and not what was typed.
    setBusinessProfile(answer.businessType, answer.businessConfig);
    return flatten(answer);
  },
};

/**
 * The entries of businessConfig come last and win over a top-level field of the same name.
 * businessConfig itself stays in the result, because the next save merges into it; null spreads to
 * nothing.
 */
function flatten(company: CompanyProfile): CompanyProfile {
  return { ...company, ...company.businessConfig };
}
