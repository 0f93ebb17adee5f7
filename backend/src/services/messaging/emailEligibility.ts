// Whether somebody may get an e-mail: asked when it is queued, and again when it leaves.
import { type AnyClient, database } from "../../database.js";
import { canSendCustomer, isFinancialCategory } from "./customerEmailPreference.service.js";
import { canSendUser, type Eligibility } from "./emailPreference.service.js";
import { templateKeyOf } from "./emailTemplate.service.js";

export type RecipientRef = { type: "user" | "customer"; id: number };
export type Addressing = {
  organizationId: number;
  legalEntityId: number | null;
  /** Normalised. */
  recipient: string;
  recipientRef: RecipientRef;
  category: string;
  template: string;
};

/**
 * The category decides who may be addressed: money matters and consent go to customers of a legal
 * entity, the rest to users. The wrong kind of recipient is refused before the database is asked.
 */
export async function checkRecipientEligibility(
  addressing: Addressing,
  client: AnyClient = database,
): Promise<Eligibility> {
  const { organizationId, legalEntityId, recipient, recipientRef, category, template } = addressing;
  const { type, id } = recipientRef;
  if (isFinancialCategory(category) || category === "consent") {
    if (!legalEntityId || type !== "customer") return refused("customer_required");
    if (category !== "consent") return canSendCustomer({ legalEntityId, customerId: id, recipient, category }, client);
    // The consent letter cannot depend on a consent already given. It needs only a preference row
    // with this very address, so a customer whose address there has changed since queueing is
    // refused.
    const where = { customerId: id, legalEntityId, email: recipient };
    const isAsked = (await client.customerEmailPreference.count({ where })) > 0;
    return isAsked ? { allowed: true } : refused("customer_email_mismatch");
  }
  if (type !== "user") return refused("user_required");
  // These prove an address, so they must reach one that is not proven yet.
  if (category === "identity" || templateKeyOf(template) === "verifyEmail") {
    // The address is deliberately not compared here, but the user must be active and belong to
    // this organization.
    const isActive = (await client.user.count({ where: { id, organizationId, isActive: true } })) > 0;
    return isActive ? { allowed: true } : refused("user_not_found");
  }
  return canSendUser({ organizationId, userId: id, recipient, category }, client);
}

function refused(reason: string): Eligibility {
  return { allowed: false, reason };
}
