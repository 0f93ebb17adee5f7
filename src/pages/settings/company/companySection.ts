// Some fields of the company's profile as one settings page edits them.
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import type { SettingsSource } from "../useSettingsForm.js";

/**
 * The caller picks the fields, but load fetches the whole profile whatever they are. The type
 * parameter isn't checked against the answer.
 */
export function companySection<Profile extends object>(
  name: string,
  fields: readonly FormField[] = [],
): SettingsSource<Profile & { id: number }> {
  return {
    name,
    fields,
    savedText: textToTranslate("Changes saved."),
    load: () => getJson("/settings/company"),
    // Only changed fields are sent, with the id of the loaded profile to say which company they
    // belong to.
    save: (changes, { id }) => sendJson("PUT", "/settings/company", { legalEntityId: id, ...changes }),
  };
}
