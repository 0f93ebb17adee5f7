// How the company numbers its documents.
import { type Numbering, NumberingFields, numberedDocuments } from "../../../components/company/NumberingFields.js";
import { translate, useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { SettingsPage } from "../SettingsPage.js";
import { type SettingsSource, useSettingsForm } from "../useSettingsForm.js";
import { companySection } from "./companySection.js";

/**
 * Edits the number sequences of the company's documents, held as one record with an entry per
 * kind. A change to one part of an entry is merged into that record, so the other parts and kinds
 * keep their values. Saving compares the record with the saved state and passes on only the
 * entries that differ.
 */
type NumberedCompany = { id: number; numbering: Numbering };

const company = companySection<NumberedCompany>("numbering");
/**
 * Takes everything from the company section except saving, which it wraps.
 */
const numbering: SettingsSource<NumberedCompany> = {
  ...company,
  // Entries are compared as JSON text and sent whole: with a new prefix for one kind, that kind
  // goes out with all its parts and the rest stay out.
  save: async ({ numbering: changed = {} }, saved) => {
    // The others may have moved on meanwhile, with each document that was posted.
    const entries = Object.entries(changed).filter(
      ([key, entry]) => JSON.stringify(entry) !== JSON.stringify(saved.numbering[key]),
    );
    try {
      // The await matters: without it a refused request would slip past the catch and keep the
      // server's wording.
      return await company.save({ numbering: Object.fromEntries(entries) }, saved);
    } catch (failure) {
      // The server says "journalEntry" where people say "Journal entries".
      const named = Object.entries(numberedDocuments).reduce(
        (sentence, [key, label]) => sentence.replace(key, translate(label)),
        messageOf(failure),
      );
      throw new Error(named);
    }
  },
};

export function NumberingPage() {
  const translate = useTranslate();
  const form = useSettingsForm(numbering);
  // Empty until the values are loaded, so the fields can be drawn at once.
  const entries = form.values?.numbering ?? {};
  return (
    <SettingsPage forms={[form]}>
      <p className="mb-3 max-w-160 text-ink-2">
        {translate("Each kind of document has its own sequence. A number that was used is never given again.")}
      </p>
      <div className="max-w-160">
        <NumberingFields
          form={{ numbering: entries }}
          onNumbering={(key, part, value) =>
            form.setValue("numbering", { ...entries, [key]: { ...entries[key], [part]: value } })
          }
        />
      </div>
    </SettingsPage>
  );
}
