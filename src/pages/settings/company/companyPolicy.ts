// The policies that a company sets for itself, section by section. A page names those of a section that it shows.
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import type { SettingsSource } from "../useSettingsForm.js";

/**
 * An answer carries the company's id beside the section, and the values sit one level down.
 * valuesOf brings both to one level.
 */
type PolicyAnswer = { legalEntityId: number; section: { values: Record<string, unknown> } };
type PolicyValues = Record<string, unknown> & { legalEntityId: number };

/**
 * This runs while the module loads and may stand above companyPolicy only because function
 * declarations are hoisted; a const arrow function there would throw here.
 */
export const regionalPolicy = companyPolicy("regional", [
  {
    key: "timezone",
    label: textToTranslate("Company timezone"),
    description: textToTranslate("Used for posting cutoffs, scheduled jobs, and company reports."),
    type: "timezone",
    required: true,
  },
]);

export function companyPolicy(section: string, fields: readonly FormField[]): SettingsSource<PolicyValues> {
  const path = `/settings/company-policies/${section}`;
  // The id is spread in last, so a stored value of the same name can't displace it. save needs it
  // back from the form.
  const valuesOf = ({ legalEntityId, section: { values } }: PolicyAnswer) => ({ ...values, legalEntityId });
  return {
    name: `policy-${section}`,
    fields,
    savedText: textToTranslate("Changes saved to this company and recorded in the audit trail."),
    load: async () => valuesOf(await getJson<PolicyAnswer>(path)),
    // Only the changed fields travel in `values`; the company comes from what was loaded.
    save: async (values, { legalEntityId }) =>
      valuesOf(await sendJson<PolicyAnswer>("PATCH", path, { legalEntityId, values })),
  };
}
