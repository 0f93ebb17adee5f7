// Who a company is, where it is and how to reach it: asked for at the start, and kept up in its profile.
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { useTranslate } from "../../i18n/useTranslate.js";

export type CompanyForm = {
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
};

type CompanyFieldsProps<Form extends CompanyForm> = {
  form: Form;
  onField: (name: keyof CompanyForm, value: string) => void;
};

/** Identity beyond the name, address and contact: all of it prints on documents, and none of it is needed to begin. */
export function ContactFields<Form extends CompanyForm>({ form, onField }: CompanyFieldsProps<Form>) {
  const translate = useTranslate();
  const input = (name: keyof CompanyForm, type = "text", autoComplete = "off") => (
    <Input
      type={type}
      autoComplete={autoComplete}
      value={form[name]}
      onChange={(event) => onField(name, event.target.value)}
    />
  );
  return (
    <div className="grid grid-cols-2 gap-3 max-narrow:grid-cols-1">
      <Field label={translate("Trading name")}>{input("tradeName")}</Field>
      <Field label={translate("Tax number")}>{input("taxId")}</Field>
      <Field label={translate("Registration number")}>{input("registrationNumber")}</Field>
      <Field label={translate("Phone")}>{input("phone", "tel", "tel")}</Field>
      <Field label={translate("Company e-mail")}>{input("companyEmail", "email")}</Field>
      <Field label={translate("Address")}>{input("address", "text", "street-address")}</Field>
      <Field label={translate("City")}>{input("city", "text", "address-level2")}</Field>
      <Field label={translate("Province")}>{input("province", "text", "address-level1")}</Field>
    </div>
  );
}
