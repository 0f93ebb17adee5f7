// One company's books change one after another: whoever posts, issues numbers, closes or changes the calendar locks its row first.
import type { AnyClient } from "../../database.js";

/**
 * Waits for its turn, and holds it until the transaction ends. Take it before the transaction reads anything: a later read would
 * still show what was there before the wait. Answers the company's organisation, or null where there is no such company.
 */
export async function lockCompany(transaction: AnyClient, legalEntityId: number): Promise<number | null> {
  const [company] = await transaction.$queryRaw<{ organizationId: number }[]>`
    SELECT organizationId FROM LegalEntity WHERE id = ${legalEntityId} FOR UPDATE`;
  return company?.organizationId ?? null;
}
