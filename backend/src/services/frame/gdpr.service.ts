// What the books know of one customer or supplier: all of it in one file for them, or their name and numbers taken out.
import { toMoneyNumber } from "../../../../lib/money.js";
import { database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { getDefaultLegalEntityId } from "./setup.service.js";

/**
 * Without a `legalEntityId` both functions below fall back to the default company.
 */
export type PersonInBooks = { legalEntityId?: number; customerId?: number; vendorId?: number };

const redacted = "Redacted";

/**
 * The columns that invoices and bills have in common; each query adds its own document number.
 */
const documentFields = { id: true, issueDate: true, totalAmount: true, status: true } as const;

/**
 * Either id may be left out, and its part then comes back as null with an empty list of documents.
 * An id that is given must exist, or the whole export fails.
 */
export async function exportPersonalData({ customerId, vendorId, ...given }: PersonInBooks) {
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  const { customer: customers, vendor: vendors, aRInvoice, aPBill } = database;
  // The company is part of the search, so an id that belongs to another company counts as not
  // found.
  const customer = customerId ? await customers.findFirst({ where: { id: customerId, legalEntityId } }) : null;
  if (customerId && !customer) throw notFound("Customer not found");
  const vendor = vendorId ? await vendors.findFirst({ where: { id: vendorId, legalEntityId } }) : null;
  if (vendorId && !vendor) throw notFound("Vendor not found");

  const invoices = customer
    ? await aRInvoice.findMany({
        where: { customerId: customer.id, legalEntityId },
        select: { ...documentFields, invoiceNumber: true },
      })
    : [];
  const bills = vendor
    ? await aPBill.findMany({
        where: { vendorId: vendor.id, legalEntityId },
        select: { ...documentFields, billNumber: true },
      })
    : [];
  return {
    exportedAt: new Date().toISOString(),
    legalEntityId,
    customer,
    vendor,
    invoices: invoices.map((invoice) => ({ ...invoice, totalAmount: toMoneyNumber(invoice.totalAmount) })),
    bills: bills.map((bill) => ({ ...bill, totalAmount: toMoneyNumber(bill.totalAmount) })),
  };
}

/** The record itself stays, with everything that its documents and balances need. Nothing else is written back. */
export async function erasePersonalData({
  customerId,
  vendorId,
  confirmation,
  ...given
}: PersonInBooks & { confirmation: unknown }) {
  // If both ids are given, the customer is erased and the vendor is left alone.
  const kind = customerId ? "customer" : "vendor";
  const id = customerId ?? vendorId;
  if (!id) throw badRequest("Provide a customerId or vendorId to erase");
  // Customer 12 needs "ERASE CUSTOMER 12". Spaces around it are forgiven, different capitals are
  // not. This is checked before the database is asked, so the refusal says nothing about whether
  // the record exists.
  const phrase = `ERASE ${kind.toUpperCase()} ${id}`;
  if (typeof confirmation !== "string" || confirmation.trim() !== phrase) {
    throw badRequest(`Type "${phrase}" to confirm irreversible erasure`, {
      code: "GDPR_ERASURE_CONFIRMATION_REQUIRED",
    });
  }
  const legalEntityId = given.legalEntityId ?? (await getDefaultLegalEntityId());
  await (kind === "customer" ? eraseCustomer(id, legalEntityId) : eraseVendor(id, legalEntityId));
  return { ok: true, kind, id, legalEntityId, confirmed: true };
}

/**
 * Columns cleared for customers and vendors alike, so a name added here must exist in both tables.
 */
const commonFields = { email: null, whatsapp: null, address: null, taxId: null, notes: null };

async function eraseCustomer(id: number, legalEntityId: number) {
  await database.$transaction(async (transaction) => {
    // Read first for two reasons: it proves that the customer belongs to this company, since the
    // update below goes by id alone, and it shows whether there is a company name to replace. An
    // empty one stays as it is instead of becoming "Redacted".
    const customer = await transaction.customer.findFirst({
      where: { id, legalEntityId },
      select: { companyName: true },
    });
    if (!customer) throw notFound("Customer not found");
    await transaction.customer.update({
      where: { id },
      data: {
        ...{ ...commonFields, name: redacted, fatherName: null, nationalId: null },
        ...(customer.companyName ? { companyName: redacted } : {}),
        ...{ phone1: null, phone2: null, phone3: null, phone4: null },
        ...{ city: null, province: null, country: null, postalCode: null },
      },
    });
  });
}

async function eraseVendor(id: number, legalEntityId: number) {
  // No earlier value matters here, so one statement both checks the company and writes.
  // `updateMany` does not throw when nothing matches, which is why the count is looked at
  // afterwards.
  const { count } = await database.vendor.updateMany({
    where: { id, legalEntityId },
    data: { ...commonFields, name: redacted, phone: null },
  });
  if (count === 0) throw notFound("Vendor not found");
}
