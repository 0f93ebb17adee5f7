// Which e-mails a customer has agreed to get, and where.
import { type AnyClient, database } from "../../database.js";
import type { Eligibility } from "./emailPreference.service.js";

const consentOfCategory = {
  invoice: "invoiceEnabled",
  payment: "paymentEnabled",
  statement: "statementEnabled",
  reminder: "reminderEnabled",
  balance: "balanceEnabled",
} as const;

export type FinancialCategory = keyof typeof consentOfCategory;

export function isFinancialCategory(category: string): category is FinancialCategory {
  return Object.hasOwn(consentOfCategory, category);
}

/** Consent holds for the one address that the customer confirmed, and for each kind of e-mail by itself. */
export async function canSendCustomer(
  given: { legalEntityId: number; customerId: number; recipient: string; category: FinancialCategory },
  client: AnyClient = database,
): Promise<Eligibility> {
  const { legalEntityId, customerId, recipient, category } = given;
  const preference = await client.customerEmailPreference.findFirst({ where: { customerId, legalEntityId } });
  const refused = (reason: string) => ({ allowed: false as const, reason });
  if (!preference) return refused("no_preference");
  if (preference.email !== recipient.trim().toLowerCase()) return refused("recipient_mismatch");
  if (!preference.confirmedAt) return refused("email_unconfirmed");
  if (preference.unsubscribedAt) return refused("unsubscribed");
  return preference[consentOfCategory[category]] ? { allowed: true } : refused("preference_disabled");
}
