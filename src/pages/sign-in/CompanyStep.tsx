// The company in the first set-up: its name first, and what can wait folded away.
import type { Dispatch, SetStateAction } from "react";
import { businessTypes } from "../../components/company/businessTypes.js";
import { companyAddress, companyContact, companyRegistration } from "../../components/company/companyDetails.js";
import { FiscalYearFields, type FiscalYearForm } from "../../components/company/FiscalYearFields.js";
import { type Numbering, NumberingFields } from "../../components/company/NumberingFields.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Field } from "../../design-system/Field.js";
import { FormFields } from "../../design-system/FormFields.js";
import { Input } from "../../design-system/Input.js";
import { MoreDetails } from "../../design-system/MoreDetails.js";
import { useTranslate } from "../../i18n/useTranslate.js";

/**
 * A flat record whose property names double as field names: the inputs report a name and a value,
 * and the setter below writes that property. Renaming a property therefore means renaming the
 * field that writes it.
 */
export type SetupForm = FiscalYearForm & {
  name: string;
  tradeName: string;
  businessType: string;
  taxId: string;
  registrationNumber: string;
  address: string;
  city: string;
  province: string;
  country: string;
  phone: string;
  companyEmail: string;
  /**
   * Null means that no numbering has been entered or loaded. FirstRunSetup then leaves it out of
   * what it sends.
   */
  numbering: Numbering | null;
};

/** All of it prints on documents, and none of it is needed to begin. */
const details = [...companyRegistration, ...companyContact, ...companyAddress];

/**
 * The name has to start empty, because FirstRunSetup fills in the company's stored values only
 * while no name has been typed.
 */
export const startingForm: SetupForm = {
  name: "",
  tradeName: "",
  businessType: "general",
  taxId: "",
  registrationNumber: "",
  address: "",
  city: "",
  province: "",
  country: "Afghanistan",
  phone: "",
  companyEmail: "",
  useCustomFiscalYear: true,
  fiscalYearStartMonth: 3,
  fiscalYearStartDay: 21,
  numbering: null,
};

/**
 * The setter accepts an updater function as well as a value, and both writers in CompanyStep rely
 * on that.
 */
type CompanyStepProps = { form: SetupForm; onForm: Dispatch<SetStateAction<SetupForm>> };

/**
 * Keeps no state of its own. The values live in the parent, so they survive when this step is left
 * and opened again.
 */
export function CompanyStep({ form, onForm }: CompanyStepProps) {
  const translate = useTranslate();
  // Works from the latest form rather than the one of this render, so two changes in quick
  // succession do not undo each other. The value is unknown to the compiler, so a wrong type for a
  // field is not caught here.
  const set = (name: string, value: unknown) => onForm((typed) => ({ ...typed, [name]: value }));
  // A numbering change is merged at three levels: the form, the sequence and its part. Spreading
  // null or undefined adds nothing, so the first change works on an empty start: setting part p of
  // sequence k to 5 while numbering is null gives { k: { p: 5 } }. Later changes keep the other
  // parts and sequences.
  return (
    <div className="flex flex-col gap-5">
      <div className="grid grid-cols-2 gap-3 max-narrow:grid-cols-1">
        <Field label={translate("Company name")} required className="col-span-full">
          <Input
            autoFocus
            required
            autoComplete="organization"
            value={form.name}
            onChange={(event) => set("name", event.target.value)}
          />
        </Field>
        <Field label={translate("Business type")}>
          <ChoiceSelect
            value={form.businessType}
            options={businessTypes.map(({ value, label }) => ({ value, label: translate(label) }))}
            onChange={(value) => set("businessType", value)}
          />
        </Field>
        <Field label={translate("Country")}>
          <Input
            autoComplete="country-name"
            value={form.country}
            onChange={(event) => set("country", event.target.value)}
          />
        </Field>
      </div>
      <FiscalYearFields form={form} onField={set} />
      <MoreDetails label={translate("Address and registration")}>
        <FormFields fields={details} values={form} onChange={set} />
      </MoreDetails>
      <MoreDetails label={translate("Document numbering")}>
        <p className="mb-2 text-label text-ink-3">
          {translate(
            "Prefixes and starting numbers for the sequences this company will use. Leave the defaults if you are unsure — every sequence can be changed later in Settings.",
          )}
        </p>
        <NumberingFields
          form={form}
          onNumbering={(key, part, value) =>
            onForm((typed) => ({
              ...typed,
              numbering: { ...typed.numbering, [key]: { ...typed.numbering?.[key], [part]: value } },
            }))
          }
        />
      </MoreDetails>
    </div>
  );
}
