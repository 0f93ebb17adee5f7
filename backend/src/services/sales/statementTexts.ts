// The words of an account statement that say what money was for, and who had a part in it.
import { getActiveClient } from "../../database.js";
import {
  type Partner,
  type PartnerKind,
  parseRoroviMetaNotes,
  parseTransferSource,
  writtenNotes,
} from "./documentNotes.js";
import type { PartyDocumentSet, PaymentDocument, ReceiptDocument } from "./statementDocuments.js";

export type Directories = {
  customers: readonly { id: number; name: string; companyName: string }[];
  vendors: readonly { id: number; name: string }[];
  employees: readonly { id: number; displayName: string }[];
};

type PartnerName = (key: string) => string;
type Money = ReceiptDocument | PaymentDocument;

const paymentTypes = new Map([
  ["cashier", "Cashier payment"],
  ["expense", "Expense payment"],
  ["advance", "Advance payment"],
  ["refund", "Refund payment"],
  ["payroll", "Payroll payment"],
  ["persontoperson", "Person-to-person transfer"],
  ["tax", "Tax payment"],
  ["other", "Other payment"],
]);

export function paymentTypeLabel(paymentType: string, partnerRole: string): string {
  const label = paymentTypes.get(paymentType);
  if (label) return label;
  if (partnerRole === "cashier") return "Cashier supplier payment";
  return paymentType === "supplierpayment" ? "Supplier payment" : "";
}

/** The names of those who handed money on: whoever else the company knows stands in no statement but their own. */
export async function loadDirectories(documents: PartyDocumentSet): Promise<Directories> {
  const partners = [
    ...documents.apPayments.map(({ notes }) => parseTransferSource(notes)),
    ...documents.transferSourcePayments.map(partnerOf),
    ...documents.offsetReceipts.map(partnerOf),
  ];
  const client = getActiveClient();
  const named = (kind: PartnerKind) => ({
    id: { in: [...new Set(partners.flatMap((partner) => (partner?.kind === kind ? [partner.id] : [])))] },
  });
  const [customers, vendors, employees] = await Promise.all([
    client.customer.findMany({ where: named("customer"), select: { id: true, name: true, companyName: true } }),
    client.vendor.findMany({ where: named("vendor"), select: { id: true, name: true } }),
    client.employee.findMany({ where: named("employee"), select: { id: true, displayName: true } }),
  ]);
  return { customers, vendors, employees };
}

/** Gives the name behind a key such as "customer:12"; empty where there is no such kind of partner. */
export function partnerNameResolver({ customers, vendors, employees }: Partial<Directories> = {}): PartnerName {
  const names = new Map<string, string>([
    ...(customers ?? []).map(({ id, companyName, name }) => [`customer:${id}`, companyName || name] as const),
    ...(vendors ?? []).map(({ id, name }) => [`vendor:${id}`, name] as const),
    ...(employees ?? []).map(({ id, displayName }) => [`employee:${id}`, displayName] as const),
  ]);
  const kinds = new Map([
    ["customer", "Customer"],
    ["vendor", "Vendor"],
    ["employee", "Employee"],
  ]);
  return (key) => {
    const [kind = "", id] = key.split(":");
    const word = kinds.get(kind);
    return word && Number(id) ? names.get(key) || `${word} #${id}` : "";
  };
}

export function moneyDescription({ notes, reference }: Money, partnerName: PartnerName): string {
  const { paymentType, partnerRole } = parseRoroviMetaNotes(notes);
  const written = writtenNotes(notes);
  if (paymentType !== "persontoperson") {
    return written || paymentTypeLabel(paymentType, partnerRole) || reference || "";
  }
  const source = partnerName(keyOf(parseTransferSource(notes)));
  return withNotes(source ? `Transfer from ${source}` : "Person-to-person transfer", written);
}

/** In the account of whoever handed the money over. */
export function transferDescription(payment: PaymentDocument, partnerName: PartnerName): string {
  const target = partnerName(keyOf(partnerOf(payment)));
  return withNotes(
    target ? `Transfer to ${target}` : "Person-to-person transfer (source)",
    writtenNotes(payment.notes),
  );
}

/** In the account of whoever the money was passed on to. The rest of the notes speaks of the other account. */
export function offsetDescription(receipt: ReceiptDocument, partnerName: PartnerName): string {
  return `Transfer from ${partnerName(keyOf(partnerOf(receipt)))}`;
}

function partnerOf({ vendorId, customerId, employeeId }: Money): Partner | null {
  if (vendorId) return { kind: "vendor", id: vendorId };
  if (customerId) return { kind: "customer", id: customerId };
  return employeeId ? { kind: "employee", id: employeeId } : null;
}

const keyOf = (partner: Partner | null): string => (partner ? `${partner.kind}:${partner.id}` : "");
const withNotes = (text: string, notes: string): string => (notes ? `${text} · ${notes}` : text);
