// People who ask for contacts in a test's company, and contacts recorded the way that older versions did.
import type { Customer, Prisma, Vendor } from "../../../generated/prisma/client.js";
import { database } from "../database.js";
import { type CrmContext, context } from "../services/contacts/crmCore.service.js";
import type { TestCompany } from "./company.js";

export const managers = ["customers.manage", "vendors.manage", "settings.manage"];

/** The company's own person, unless another is named. */
export function askerIn(
  company: TestCompany,
  privileges: readonly string[] = managers,
  actorUserId = company.actorUserId,
): Promise<CrmContext> {
  // Built by the service's own function, so a test that passes fewer privileges meets the same
  // checks as a real request.
  return context({ actorUserId, privileges });
}

/**
 * The random address lets a test add several colleagues under the same name. They share the
 * company's organization, and only the id is returned.
 */
export async function newColleague({ organizationId }: TestCompany, name = "Colleague"): Promise<number> {
  const email = `${crypto.randomUUID()}@colleagues.example`;
  return (await database.user.create({ data: { organizationId, name, email } })).id;
}

/**
 * Writes the row directly, past the contact services, so a test can store values as it likes. The
 * given values are spread last and replace the empty company name and the USD default.
 */
export function newCustomer(
  { legalEntityId, currencyIds }: TestCompany,
  values: Partial<Prisma.CustomerUncheckedCreateInput> & { name: string },
): Promise<Customer> {
  return database.customer.create({
    data: { legalEntityId, companyName: "", defaultCurrencyId: currencyIds.USD, ...values },
  });
}

/**
 * Also written directly, but with no default currency: what the test leaves out is left to the
 * database.
 */
export function newVendor(
  { legalEntityId }: TestCompany,
  values: Partial<Prisma.VendorUncheckedCreateInput> & { name: string },
): Promise<Vendor> {
  return database.vendor.create({ data: { legalEntityId, ...values } });
}
