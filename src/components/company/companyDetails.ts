// Who a company is, where it is and how to reach it: asked for at the start, and kept up in its profile.
import type { FormField } from "../../design-system/FormFields.js";
import { textToTranslate } from "../../i18n/useTranslate.js";

const line = { maxLength: 191 };

export const companyRegistration: readonly FormField[] = [
  { key: "tradeName", label: textToTranslate("Trading name"), ...line },
  { key: "taxId", label: textToTranslate("Tax number"), ...line },
  { key: "registrationNumber", label: textToTranslate("Registration number"), ...line },
];

export const companyContact: readonly FormField[] = [
  { key: "phone", label: textToTranslate("Phone"), type: "tel", autoComplete: "tel", ...line },
  { key: "companyEmail", label: textToTranslate("Company e-mail"), type: "email", maxLength: 320 },
];

export const companyAddress: readonly FormField[] = [
  { key: "address", label: textToTranslate("Address"), autoComplete: "street-address", maxLength: 1000 },
  { key: "city", label: textToTranslate("City"), autoComplete: "address-level2", ...line },
  { key: "province", label: textToTranslate("Province"), autoComplete: "address-level1", ...line },
];
