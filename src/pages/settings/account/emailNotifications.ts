// Which e-mails a person wants besides those that concern the safety of the account.
import type { FormField } from "../../../design-system/FormFields.js";
import { textToTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import type { SettingsSource } from "../useSettingsForm.js";

/**
 * Describes the form for the optional e-mails as a set of on/off choices. Loading fetches the
 * saved choices from one address, and saving sends the changed ones back to the same address,
 * where both answers have the same shape: a boolean by key. The page that shows the form needs
 * nothing but the exported source.
 */
type EmailChoices = Record<string, boolean>;

/**
 * Each key here is also the name under which the choice is loaded and saved, so renaming one cuts
 * the switch off from its stored value. The labels can change freely.
 */
const fields: readonly FormField[] = [
  {
    key: "accountActivity",
    label: textToTranslate("Account activity"),
    description: textToTranslate("Noncritical activity and account changes."),
    type: "boolean",
  },
  {
    key: "invoiceNotifications",
    label: textToTranslate("Invoice notifications"),
    description: textToTranslate("Invoice issue, due, and payment activity."),
    type: "boolean",
  },
  {
    key: "paymentNotifications",
    label: textToTranslate("Payment notifications"),
    description: textToTranslate("Payments and receipts relevant to your account."),
    type: "boolean",
  },
  {
    key: "financialSummaries",
    label: textToTranslate("Financial summaries"),
    description: textToTranslate("Authorized balance summaries and statements."),
    type: "boolean",
  },
  {
    key: "productUpdates",
    label: textToTranslate("Product updates"),
    description: textToTranslate("Official releases and improvements to Kelo Rorovi."),
    type: "boolean",
  },
  {
    key: "businessAnnouncements",
    label: textToTranslate("Business announcements"),
    description: textToTranslate("Optional Kelo Rorovi news and notices."),
    type: "boolean",
  },
];

const path = "/settings/me/email-notifications";

export const emailNotifications: SettingsSource<EmailChoices> = {
  name: "notices",
  fields,
  savedText: textToTranslate("Changes saved."),
  load: () => getJson<EmailChoices>(path),
  // PATCH carries just the changes it is handed, and the answer is read as choices again, like the
  // one from loading.
  save: (changes) => sendJson<EmailChoices>("PATCH", path, changes),
};
