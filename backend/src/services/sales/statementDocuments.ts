// The documents that make up the accounts of customers and vendors: of one of them, or of all at once.
import { Prisma } from "../../../../generated/prisma/client.js";
import { getActiveClient } from "../../database.js";
import { type Partner, parseOffsetParty, parseTransferSource } from "./documentNotes.js";
import type { PartyType } from "./statementRows.js";

/** Dates and amounts of many documents come as text: making objects of them would take longer than all the rest. */
type Moment = Date | string;
type Amount = Prisma.Decimal | string;

type Document = {
  id: number;
  customerId: number | null;
  vendorId: number | null;
  notes: string | null;
  currencyCode: string | null;
};
type Claim = Document & { issueDate: Moment; dueDate: Moment | null; status: string; totalAmount: Amount };
type Money = Document & {
  employeeId: number | null;
  direction: string;
  amount: Amount;
  method: string;
  reference: string | null;
  bankAccountName: string | null;
};
type Returned = Pick<Document, "id" | "currencyCode"> & {
  returnNo: string;
  returnDate: Moment;
  reason: string;
  status: string;
  postedAt: Moment | null;
  voidedAt: Moment | null;
  totalAmount: Amount;
};

export type InvoiceDocument = Claim & { invoiceNumber: string };
export type BillDocument = Claim & { billNumber: string; cashPaidAtBill: Amount };
export type ReceiptDocument = Money & { receiptNumber: string; receiptDate: Moment };
export type PaymentDocument = Money & { paymentNumber: string; paymentDate: Moment };
export type SalesReturnDocument = Returned & { invoiceId: number };
export type PurchaseReturnDocument = Returned & { billId: number };
/** With what is known of the receipt; some old allocations have none. */
export type InvoiceAllocation = {
  id: number;
  amount: Amount;
  arInvoiceId: number;
  arReceiptId: number | null;
  receiptDate: Moment | null;
  notes: string | null;
};
export type BillAllocation = {
  id: number;
  amount: Amount;
  apBillId: number;
  apPaymentId: number | null;
  paymentDate: Moment | null;
  notes: string | null;
};

export type PartyDocumentSet = {
  arInvoices: InvoiceDocument[];
  arReceipts: ReceiptDocument[];
  apBills: BillDocument[];
  apPayments: PaymentDocument[];
  /** Payments to somebody else, for which the party had handed over the money. */
  transferSourcePayments: PaymentDocument[];
  /** Receipts from somebody else, whose money was passed on to the party. */
  offsetReceipts: ReceiptDocument[];
  arAllocations: InvoiceAllocation[];
  apAllocations: BillAllocation[];
  salesReturns: SalesReturnDocument[];
  purchaseReturns: PurchaseReturnDocument[];
};

type Owner = { partyType: PartyType; partyId?: number; legalEntityId: number };

const claim = { asStored: "id customerId vendorId notes status", asText: "issueDate dueDate totalAmount" };
const money = { asStored: "id customerId vendorId employeeId direction method reference notes", asText: "amount" };
const returned = { asStored: "id returnNo reason status", asText: "returnDate postedAt voidedAt totalAmount" };
const columns = {
  invoice: { asStored: `${claim.asStored} invoiceNumber`, asText: claim.asText },
  bill: { asStored: `${claim.asStored} billNumber`, asText: `${claim.asText} cashPaidAtBill` },
  receipt: { asStored: `${money.asStored} receiptNumber`, asText: `${money.asText} receiptDate` },
  payment: { asStored: `${money.asStored} paymentNumber`, asText: `${money.asText} paymentDate` },
  salesReturn: { asStored: `${returned.asStored} invoiceId`, asText: returned.asText },
  purchaseReturn: { asStored: `${returned.asStored} billId`, asText: returned.asText },
};

/**
 * Without a party, those of every party of the type, in the same number of queries. A single party's documents come with all of
 * their fields, for readers who show them.
 */
export async function loadPartyDocuments({ partyType, partyId, legalEntityId }: Owner): Promise<PartyDocumentSet> {
  const client = getActiveClient();
  const select = (alias: keyof typeof columns) => Prisma.raw(partyId ? `${alias}.*` : leanColumns(alias));
  const owned = (alias: string) => {
    const party = Prisma.raw(`${alias}.${partyKey(partyType)}`);
    const isParty = partyId ? Prisma.sql`${party} = ${partyId}` : Prisma.sql`${party} IS NOT NULL`;
    return Prisma.sql`${Prisma.raw(alias)}.legalEntityId = ${legalEntityId} AND ${isParty}`;
  };
  const bankAndCurrency = (alias: string) =>
    Prisma.raw(`
    LEFT JOIN Currency AS currency ON currency.id = ${alias}.currencyId
    LEFT JOIN BankAccount AS bank ON bank.id = ${alias}.bankAccountId`);
  const receipts = Prisma.sql`
    SELECT ${select("receipt")}, currency.code AS currencyCode, bank.name AS bankAccountName
    FROM ARReceipt AS receipt ${bankAndCurrency("receipt")}`;
  const payments = Prisma.sql`
    SELECT ${select("payment")}, currency.code AS currencyCode, bank.name AS bankAccountName
    FROM APPayment AS payment ${bankAndCurrency("payment")}`;
  /** The notes name the party. The database finds "customer:11" for "customer:1" too: what they say is read afterwards. */
  const names = (alias: string, key: string) => Prisma.sql`
    ${Prisma.raw(alias)}.legalEntityId = ${legalEntityId}
    AND ${Prisma.raw(alias)}.notes LIKE ${`%${key}:${partyType}:${partyId ?? ""}%`}`;
  const isParty = (partner: Partner | null) =>
    partner?.kind === partyType && (partyId ? partner.id === partyId : partner.id > 0);

  const [arInvoices, arReceipts, apBills, apPayments, transfers, offsets] = await Promise.all([
    client.$queryRaw<InvoiceDocument[]>`
      SELECT ${select("invoice")}, currency.code AS currencyCode
      FROM ARInvoice AS invoice LEFT JOIN Currency AS currency ON currency.id = invoice.currencyId
      WHERE ${owned("invoice")} ORDER BY invoice.issueDate, invoice.id`,
    client.$queryRaw<ReceiptDocument[]>`${receipts} WHERE ${owned("receipt")} ORDER BY receipt.receiptDate, receipt.id`,
    client.$queryRaw<BillDocument[]>`
      SELECT ${select("bill")}, currency.code AS currencyCode
      FROM APBill AS bill LEFT JOIN Currency AS currency ON currency.id = bill.currencyId
      WHERE ${owned("bill")} AND bill.status <> 'voided' ORDER BY bill.issueDate, bill.id`,
    client.$queryRaw<PaymentDocument[]>`${payments} WHERE ${owned("payment")} ORDER BY payment.paymentDate, payment.id`,
    client.$queryRaw<PaymentDocument[]>`
      ${payments} WHERE ${names("payment", "transferFromKey")} ORDER BY payment.paymentDate, payment.id`,
    client.$queryRaw<ReceiptDocument[]>`
      ${receipts} WHERE ${names("receipt", "offsetPartyKey")} ORDER BY receipt.receiptDate, receipt.id`,
  ]);
  const [arAllocations, apAllocations, salesReturns, purchaseReturns] = await Promise.all([
    client.$queryRaw<InvoiceAllocation[]>`
      SELECT allocation.id, CAST(allocation.amount AS CHAR) AS amount, allocation.arInvoiceId, allocation.arReceiptId,
        CAST(receipt.receiptDate AS CHAR) AS receiptDate, receipt.notes
      FROM ARInvoice AS invoice JOIN PaymentAllocation AS allocation ON allocation.arInvoiceId = invoice.id
        LEFT JOIN ARReceipt AS receipt ON receipt.id = allocation.arReceiptId
      WHERE ${owned("invoice")} AND allocation.reversedAt IS NULL ORDER BY allocation.id`,
    client.$queryRaw<BillAllocation[]>`
      SELECT allocation.id, CAST(allocation.amount AS CHAR) AS amount, allocation.apBillId, allocation.apPaymentId,
        CAST(payment.paymentDate AS CHAR) AS paymentDate, payment.notes
      FROM APBill AS bill JOIN PaymentAllocation AS allocation ON allocation.apBillId = bill.id
        LEFT JOIN APPayment AS payment ON payment.id = allocation.apPaymentId
      WHERE ${owned("bill")} AND bill.status <> 'voided' AND allocation.reversedAt IS NULL ORDER BY allocation.id`,
    client.$queryRaw<SalesReturnDocument[]>`
      SELECT ${select("salesReturn")}, currency.code AS currencyCode
      FROM ARInvoice AS invoice JOIN SalesReturn AS salesReturn ON salesReturn.invoiceId = invoice.id
        LEFT JOIN Currency AS currency ON currency.id = salesReturn.currencyId
      WHERE ${owned("invoice")} AND salesReturn.status IN ('posted', 'voided') ORDER BY salesReturn.id`,
    client.$queryRaw<PurchaseReturnDocument[]>`
      SELECT ${select("purchaseReturn")}, currency.code AS currencyCode
      FROM APBill AS bill JOIN PurchaseReturn AS purchaseReturn ON purchaseReturn.billId = bill.id
        LEFT JOIN Currency AS currency ON currency.id = purchaseReturn.currencyId
      WHERE ${owned("bill")} AND bill.status <> 'voided' AND purchaseReturn.status IN ('posted', 'voided')
      ORDER BY purchaseReturn.id`,
  ]);
  return {
    ...{ arInvoices, arReceipts, apBills, apPayments, arAllocations, apAllocations, salesReturns, purchaseReturns },
    transferSourcePayments: transfers.filter(({ notes }) => isParty(parseTransferSource(notes))),
    offsetReceipts: offsets.filter(({ notes }) => isParty(parseOffsetParty(notes))),
  };
}

/** Splits what was read for all parties. What hangs on an invoice or a bill goes with it. */
export function groupDocumentsByParty({
  partyType,
  documents,
}: {
  partyType: PartyType;
  documents: PartyDocumentSet;
}): Map<number, PartyDocumentSet> {
  const key = partyKey(partyType);
  const parties = new Map<number, PartyDocumentSet>();
  const invoiceParties = new Map(documents.arInvoices.map((invoice) => [invoice.id, invoice[key]]));
  const billParties = new Map(documents.apBills.map((bill) => [bill.id, bill[key]]));
  const deal = <List extends keyof PartyDocumentSet>(
    list: List,
    partyOf: (document: PartyDocumentSet[List][number]) => number | null | undefined,
  ) => {
    for (const document of documents[list]) {
      const partyId = partyOf(document);
      if (!partyId) continue;
      const own = parties.get(partyId) ?? emptyDocumentSet();
      parties.set(partyId, own);
      (own[list] as (typeof document)[]).push(document);
    }
  };
  deal("arInvoices", (invoice) => invoice[key]);
  deal("arReceipts", (receipt) => receipt[key]);
  deal("apBills", (bill) => bill[key]);
  deal("apPayments", (payment) => payment[key]);
  deal("transferSourcePayments", ({ notes }) => parseTransferSource(notes)?.id);
  deal("offsetReceipts", ({ notes }) => parseOffsetParty(notes)?.id);
  deal("arAllocations", ({ arInvoiceId }) => invoiceParties.get(arInvoiceId));
  deal("apAllocations", ({ apBillId }) => billParties.get(apBillId));
  deal("salesReturns", ({ invoiceId }) => invoiceParties.get(invoiceId));
  deal("purchaseReturns", ({ billId }) => billParties.get(billId));
  return parties;
}

export function emptyDocumentSet(): PartyDocumentSet {
  return {
    ...{ arInvoices: [], arReceipts: [], apBills: [], apPayments: [], transferSourcePayments: [], offsetReceipts: [] },
    ...{ arAllocations: [], apAllocations: [], salesReturns: [], purchaseReturns: [] },
  };
}

const partyKey = (partyType: PartyType) => (partyType === "customer" ? "customerId" : "vendorId");

function leanColumns(alias: keyof typeof columns): string {
  const { asStored, asText } = columns[alias];
  return [
    ...asStored.split(" ").map((name) => `${alias}.${name}`),
    ...asText.split(" ").map((name) => `CAST(${alias}.${name} AS CHAR) AS ${name}`),
  ].join(", ");
}
