// Who an account belongs to, as it stands at the head of a statement and in lists of balances.
import type { Currency, Customer, Vendor } from "../../../../generated/prisma/client.js";
import type { PartyType } from "./statementRows.js";

export type CustomerRecord = Customer & { defaultCurrency: Currency | null };
export type PartyRecord = CustomerRecord | Vendor;

export type PartyIdentity = {
  id: number;
  type: PartyType;
  code: string;
  name: string;
  displayName: string;
  subtitle: string;
  companyName: string;
  /** A customer's national id in clear: for those alone who may see that. */
  taxId: string;
  phone: string;
  email: string;
  address: string;
  location: string;
  creditLimit: number | null;
  accountCurrencyCode: string;
  isActive: boolean;
  notes: string;
};

export function partyIdentity(partyType: PartyType, party: PartyRecord): PartyIdentity {
  const { id, code, name, email, address, isActive, notes } = party;
  const own = "companyName" in party ? customerFields(party) : vendorFields(party);
  return {
    ...{ id, type: partyType, code: code ?? "", name },
    displayName: own.companyName || name || `${partyType === "customer" ? "Customer" : "Vendor"} #${id}`,
    subtitle: own.subtitle,
    companyName: own.companyName,
    taxId: own.taxId,
    phone: own.phone,
    email: email ?? "",
    address: address ?? "",
    location: own.location,
    creditLimit: own.creditLimit,
    accountCurrencyCode: own.accountCurrencyCode,
    isActive,
    notes: notes ?? "",
  };
}

function customerFields(customer: CustomerRecord) {
  const { companyName, name, nationalId, phone1, phone2, city, province, country, creditLimit } = customer;
  return {
    companyName,
    subtitle: companyName ? name : "",
    taxId: nationalId ?? "",
    phone: phone1 || phone2 || "",
    location: [city, province, country].filter(Boolean).join(", "),
    creditLimit: creditLimit === null ? null : Number(creditLimit),
    accountCurrencyCode: customer.defaultCurrency?.code.toUpperCase() ?? "",
  };
}

function vendorFields({ taxId, phone, address }: Vendor) {
  return {
    companyName: "",
    subtitle: taxId ? `Tax ID: ${taxId}` : "",
    taxId: taxId ?? "",
    phone: phone ?? "",
    location: address ?? "",
    creditLimit: null,
    accountCurrencyCode: "",
  };
}
