// The customer and vendor accounts of a party: they show its name, numbers and address, and come into being with its role.
import type { TransactionClient } from "../../database.js";
import { forbidden, unprocessable } from "../../errors.js";
import { canCreate, type ProfileKind, where } from "./contactProfileAccess.service.js";
import type { CrmAsker } from "./crmCore.service.js";
import { currentRoles, type PartyRecord } from "./partyRecord.js";

/**
 * Carries a party's name, contact values and address into its customer and vendor accounts, and
 * opens an account where the party has the role but no account of that kind. Updates come first,
 * limited by the asker's access filter; creation follows and needs registration permission. A new
 * customer also needs a currency, taken from the legal entity. Everything runs on the caller's
 * transaction, so a refusal can come after updates have been made and must be allowed to end that
 * transaction.
 */
const registrationRefusals = {
  customer: "Customer registration permission is required",
  vendor: "Supplier registration permission is required",
} as const;

/** Writes what the party has just become into the accounts that the actor may see, and opens those that its roles lack. */
export async function mirrorIntoProfiles(
  transaction: TransactionClient,
  asker: CrmAsker,
  party: PartyRecord,
): Promise<void> {
  const { legalEntityId, actorUserId, actorName } = asker;
  // The first point of a kind wins, so the order of the list decides which of several phones an
  // account shows. With none, the null clears the account's field.
  const pointOf = (kind: string) => party.contactPoints.find((point) => point.kind === kind)?.value ?? null;
  const address = party.addresses.find(({ isPrimary }) => isPrimary) ?? party.addresses[0];
  const shared = {
    name: party.displayName,
    email: pointOf("email"),
    whatsapp: pointOf("whatsapp"),
    address: address?.line1 ?? null,
    businessType: party.industry,
    updatedByUserId: actorUserId,
    updatedByName: actorName,
  };
  const customer = {
    ...shared,
    companyName: party.legalName ?? party.displayName,
    phone1: pointOf("phone"),
    city: address?.city ?? null,
    province: address?.province ?? null,
    country: address?.country ?? null,
    postalCode: address?.postalCode ?? null,
  };
  const vendor = { ...shared, phone: pointOf("phone") };
  // Updating many covers a party with several accounts, and finding none that the asker may see is
  // no error.
  await transaction.customer.updateMany({ where: { ...where(asker, "customer"), partyId: party.id }, data: customer });
  await transaction.vendor.updateMany({ where: { ...where(asker, "vendor"), partyId: party.id }, data: vendor });

  const roles = currentRoles(party);
  const registered = { legalEntityId, partyId: party.id, createdByUserId: actorUserId, createdByName: actorName };
  // Judged by the accounts loaded with the party, not by how many rows the update touched, so an
  // account that the filter passed over does not by itself cause a second one.
  if (roles.includes("customer") && party.customerProfiles.length === 0) {
    requireRegistration(asker, "customer");
    const defaultCurrencyId = await salesCurrencyOf(transaction, legalEntityId);
    await transaction.customer.create({ data: { ...customer, ...registered, defaultCurrencyId } });
  }
  if (roles.includes("vendor") && party.vendorProfiles.length === 0) {
    requireRegistration(asker, "vendor");
    await transaction.vendor.create({ data: { ...vendor, ...registered } });
  }
}

/** What a new customer is invoiced in, unless somebody chooses otherwise. */
export async function salesCurrencyOf(transaction: TransactionClient, legalEntityId: number): Promise<number> {
  const company = await transaction.legalEntity.findUniqueOrThrow({
    where: { id: legalEntityId },
    select: { baseCurrencyId: true, defaultSalesCurrencyId: true },
  });
  // The sales currency goes before the base currency; with neither set, no customer account can be
  // opened.
  const currencyId = company.defaultSalesCurrencyId ?? company.baseCurrencyId;
  if (!currencyId) throw unprocessable("Legal entity currency setup is incomplete");
  return currencyId;
}

function requireRegistration(asker: CrmAsker, kind: ProfileKind): void {
  if (!canCreate(asker, kind)) throw forbidden(registrationRefusals[kind]);
}
