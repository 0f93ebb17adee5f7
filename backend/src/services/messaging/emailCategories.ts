// The kinds of e-mail that we send: what each may say, and whether a company may send it from its own mailbox.
import { type TemplateKey, templateKeyOf } from "./emailTemplate.service.js";

export type EmailCategory = keyof typeof CATEGORY_TEMPLATES;

type Category = { templates: readonly TemplateKey[]; fromCompany: boolean };

/** The templates stand here by name, so that no caller can pass its own words off as a letter about an account. */
export const CATEGORY_TEMPLATES = {
  invoice: { templates: ["invoice"], fromCompany: true },
  payment: { templates: ["receipt"], fromCompany: true },
  statement: { templates: ["customerStatement"], fromCompany: true },
  reminder: { templates: ["paymentReminder"], fromCompany: true },
  balance: { templates: ["balanceSummary"], fromCompany: true },
  product: { templates: ["productUpdate"], fromCompany: false },
  business: { templates: ["maintenanceNotice"], fromCompany: false },
  consent: { templates: ["customerEmailConfirmation"], fromCompany: false },
  identity: { templates: ["companyIdentityConfirmation"], fromCompany: false },
  test: { templates: ["testEmail"], fromCompany: true },
  security: {
    templates: ["verifyEmail", "passwordReset", "passwordChanged", "securityAlert", "newDeviceLogin", "welcome"],
    fromCompany: false,
  },
} as const satisfies Record<string, Category>;

/** Null when the category does not exist or does not say this. */
export function categoryOf(category: string, template: string): Category | null {
  const found: Category | null = isEmailCategory(category) ? CATEGORY_TEMPLATES[category] : null;
  const key = templateKeyOf(template);
  return found && key && found.templates.includes(key) ? found : null;
}

function isEmailCategory(category: string): category is EmailCategory {
  return Object.hasOwn(CATEGORY_TEMPLATES, category);
}
