// Whom a document is with, as people read it. An invoice can go to a customer, to a supplier who also buys, or to nobody known; a
// bill can come from a customer too. Whoever asks for one of them alone shows a blank for the others.

type NamedParty = { id?: number; name?: string | null };
type NamedCustomer = NamedParty & { companyName?: string | null };

export type DisplayParty = { kind: "walkIn" | "vendor" | "customer" | "none"; id: number | null; name: string };

type PartyDocument = {
  vendorId?: number | null;
  vendor?: NamedParty | null;
  customerId?: number | null;
  customer?: NamedCustomer | null;
};

const nobody = "—";

/** The partner's name as it was when the invoice was written serves where the record itself was not loaded. */
export function resolveInvoiceParty(
  invoice: PartyDocument & { walkInName?: string | null; partnerName?: string | null },
): DisplayParty {
  const walkIn = invoice.walkInName?.trim();
  if (walkIn) return { kind: "walkIn", id: null, name: walkIn };
  return partyOf(invoice, invoice.partnerName?.trim() ?? "");
}

export function resolveBillParty(bill: PartyDocument): DisplayParty {
  return partyOf(bill, "");
}

export function customerDisplayName(customer: NamedCustomer | null | undefined): string {
  return (customer?.companyName || customer?.name || "").trim();
}

export function vendorDisplayName(vendor: NamedParty | null | undefined): string {
  return (vendor?.name ?? "").trim();
}

function partyOf({ vendorId, vendor, customerId, customer }: PartyDocument, writtenName: string): DisplayParty {
  if (vendorId || vendor) {
    const id = vendorId ?? vendor?.id ?? null;
    return { kind: "vendor", id, name: vendorDisplayName(vendor) || writtenName || (id ? `Vendor #${id}` : nobody) };
  }
  if (customerId || customer) {
    const id = customerId ?? customer?.id ?? null;
    return {
      kind: "customer",
      id,
      name: customerDisplayName(customer) || writtenName || (id ? `Customer #${id}` : nobody),
    };
  }
  return { kind: "none", id: null, name: writtenName || nobody };
}
