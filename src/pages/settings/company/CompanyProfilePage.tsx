// Who the company is, as it stands on its documents.
import { companyContact } from "../../../components/company/companyDetails.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { SettingsFields, SettingsPage, SettingsSection } from "../SettingsPage.js";
import { useSettingsForm } from "../useSettingsForm.js";
import { businessDetails } from "./businessDetails.js";
import { regionalPolicy } from "./companyPolicy.js";
import { businessTypeField, companyIdentity, companyLogo, companyPlace, companyProfile } from "./companyProfile.js";
import { workspaceBrand } from "./workspaceBrand.js";

/**
 * Puts three separately loaded forms on one page: the company's profile, its regional policy and
 * the look of the workspace. The page frame receives all three together, while each section draws
 * its fields from just one of them.
 */
export function CompanyProfilePage() {
  const translate = useTranslate();
  // Three sections share this form, so a business type chosen in one is at once in the values the
  // others see. That choice also picks the extra fields from businessDetails: "bank" adds the
  // branch code and its companions. Until the values are loaded, or for a type without an entry,
  // the type field stands alone.
  const company = useSettingsForm(companyProfile);
  // Its own source, so the time zone is loaded and saved apart from the profile.
  const regional = useSettingsForm(regionalPolicy);
  const brand = useSettingsForm(workspaceBrand);
  return (
    <SettingsPage forms={[company, regional, brand]}>
      <SettingsSection title={translate("Identity")} description={translate("As it is registered.")}>
        <SettingsFields form={company} fields={[...companyIdentity, ...companyLogo]} />
      </SettingsSection>
      <SettingsSection title={translate("Kind of business")}>
        <SettingsFields
          form={company}
          fields={[businessTypeField, ...(businessDetails[company.values?.businessType ?? ""] ?? [])]}
        />
      </SettingsSection>
      <SettingsSection title={translate("Address and contact")}>
        <SettingsFields form={company} fields={[...companyPlace, ...companyContact]} />
      </SettingsSection>
      <SettingsSection title={translate("Time zone")} description={translate("Decides when the company's day ends.")}>
        <SettingsFields form={regional} fields={regionalPolicy.fields} />
      </SettingsSection>
      <SettingsSection
        anchor="design"
        title={translate("In the program")}
        description={translate("The same for everyone in the company.")}
      >
        <SettingsFields form={brand} fields={workspaceBrand.fields} />
      </SettingsSection>
    </SettingsPage>
  );
}
