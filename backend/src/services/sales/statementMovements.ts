// Turns documents into the movements of an account: a debit where the party owes the company more, a credit where the company
// owes the party more, whichever kind of document it is.
import { isInvoiceTimeReceipt } from "./allocationSafety.js";
import {
  hasVoidMarker,
  immediateBillReference,
  invoiceTimeReference,
  isImmediateBillPayment,
  parseRoroviMetaNotes,
  writtenNotes,
} from "./documentNotes.js";
import type {
  BillDocument,
  InvoiceDocument,
  PartyDocumentSet,
  PaymentDocument,
  PurchaseReturnDocument,
  ReceiptDocument,
  SalesReturnDocument,
} from "./statementDocuments.js";
import { amountOf, type DayOf, normalizeCode, type PartyStatementMovement, type PartyType } from "./statementRows.js";
import {
  type Directories,
  moneyDescription,
  offsetDescription,
  partnerNameResolver,
  transferDescription,
} from "./statementTexts.js";

type Movement = PartyStatementMovement;
type Built = { movements: Movement[]; voidedCount: number };

type Context = {
  partyType: PartyType;
  partnerName: (key: string) => string;
  codeOf: (document: { currencyCode: string | null }) => string;
  dayOf: DayOf;
};

/** Sorted by day. What is void gives no movement and is counted. */
export function buildMovements(account: {
  partyType: PartyType;
  documents: PartyDocumentSet;
  dayOf: DayOf;
  /** The currency of documents that name none. */
  fallbackCurrencyCode?: string;
  /** Without them, partners go by their numbers. */
  directories?: Directories;
}): Built {
  const { partyType, documents, dayOf, fallbackCurrencyCode } = account;
  const context: Context = {
    partyType,
    partnerName: partnerNameResolver(account.directories),
    codeOf: ({ currencyCode }) => normalizeCode(currencyCode, fallbackCurrencyCode),
    dayOf,
  };
  const invoices = documents.arInvoices.filter(({ status }) => status !== "voided");
  const bills = documents.apBills.filter(({ status }) => status !== "voided");
  const receipts = documents.arReceipts.filter(isLive);
  const payments = documents.apPayments.filter(isLive);
  const transfers = documents.transferSourcePayments.filter(isLive);
  const offsets = documents.offsetReceipts.filter(isLive);
  const invoicesByNumber = new Map(invoices.map((invoice) => [invoice.invoiceNumber, invoice]));
  const billsByNumber = new Map(bills.map((bill) => [bill.billNumber, bill]));

  const movements = [
    ...bills.flatMap((bill) => billMovements(bill, context)),
    ...invoices.map((invoice) => invoiceMovement(invoice, context)),
    ...documents.salesReturns.flatMap((returned) => returnMovements("sales", returned, context)),
    ...documents.purchaseReturns.flatMap((returned) => returnMovements("purchase", returned, context)),
    ...receipts.map((receipt) => receiptMovement(receipt, context, invoicesByNumber)),
    ...payments.flatMap((payment) => paymentMovements(payment, context, billsByNumber)),
    ...transfers.map((payment) => transferSourceMovement(payment, context)),
    ...offsets.map((receipt) => offsetMovement(receipt, context)),
  ];
  const { arInvoices, arReceipts, apPayments, transferSourcePayments, offsetReceipts } = documents;
  const loaded = countOf([arInvoices, arReceipts, apPayments, transferSourcePayments, offsetReceipts]);
  return {
    movements: movements.sort((a, b) => compareText(a.date, b.date) || compareText(a.rowKey, b.rowKey)),
    voidedCount: loaded - countOf([invoices, receipts, payments, transfers, offsets]),
  };
}

/** The order of the fields is that of the answer. */
const blank: Movement = {
  rowKey: "",
  kind: "arInvoice",
  docType: "invoice",
  typeLabel: "",
  sourceType: null,
  sourceId: null,
  date: "",
  dueDate: null,
  reference: "",
  description: "",
  status: "posted",
  currencyCode: "",
  debit: 0,
  credit: 0,
  method: null,
  bankAccountName: null,
  direction: null,
};

function invoiceMovement(invoice: InvoiceDocument, { codeOf, dayOf }: Context): Movement {
  return {
    ...blank,
    rowKey: `ar-invoice-${invoice.id}`,
    typeLabel: "Invoice",
    sourceType: "arInvoice",
    sourceId: invoice.id,
    date: dayOf(invoice.issueDate),
    dueDate: dayOf(invoice.dueDate) || null,
    reference: invoice.invoiceNumber || `INV-${invoice.id}`,
    description: invoice.notes ?? "",
    status: invoice.status || "sent",
    currencyCode: codeOf(invoice),
    debit: amountOf(invoice.totalAmount),
  };
}

/** Cash that was paid with the bill is a movement of its own; the payment recorded for it must not count again. */
function billMovements(bill: BillDocument, { codeOf, dayOf }: Context): Movement[] {
  const common = {
    ...blank,
    sourceType: "apBill",
    sourceId: bill.id,
    date: dayOf(bill.issueDate),
    reference: bill.billNumber || `BILL-${bill.id}`,
    currencyCode: codeOf(bill),
  } as const;
  const billed: Movement = {
    ...common,
    rowKey: `ap-bill-${bill.id}`,
    kind: "apBill",
    docType: "bill",
    typeLabel: "Bill",
    dueDate: dayOf(bill.dueDate) || null,
    description: writtenNotes(bill.notes),
    status: bill.status || "received",
    credit: amountOf(bill.totalAmount),
  };
  const cash = amountOf(bill.cashPaidAtBill);
  if (cash <= 0) return [billed];
  const paid: Movement = {
    ...common,
    rowKey: `ap-bill-cash-${bill.id}`,
    kind: "apPayment",
    docType: "payment",
    typeLabel: "Paid with bill",
    description: "Paid at bill",
    debit: cash,
    method: "cash",
    direction: "outbound",
    atBillSettlement: true,
  };
  return [billed, paid];
}

/** A return that was taken back later leaves both movements, each on its own day. */
function returnMovements(
  side: "sales" | "purchase",
  returned: SalesReturnDocument | PurchaseReturnDocument,
  { codeOf, dayOf }: Context,
): Movement[] {
  if (!returned.postedAt) return [];
  const isSale = side === "sales";
  const kind = isSale ? "salesReturn" : "purchaseReturn";
  const typeLabel = isSale ? "Sales credit" : "Supplier credit";
  const total = amountOf(returned.totalAmount);
  const credit: Movement = {
    ...blank,
    rowKey: `${side}-return-${returned.id}`,
    kind,
    docType: "credit",
    typeLabel,
    sourceType: kind,
    sourceId: returned.id,
    date: dayOf(returned.returnDate),
    reference: returned.returnNo,
    description: returned.reason ?? "",
    status: returned.status,
    currencyCode: codeOf(returned),
    [isSale ? "credit" : "debit"]: total,
  };
  if (returned.status !== "voided" || !returned.voidedAt) return [credit];
  const reversal: Movement = {
    ...credit,
    rowKey: `${credit.rowKey}-reversal`,
    docType: "reversal",
    typeLabel: `${typeLabel} reversal`,
    date: dayOf(returned.voidedAt),
    debit: credit.credit,
    credit: credit.debit,
  };
  return [credit, reversal];
}

function receiptMovement(
  receipt: ReceiptDocument,
  context: Context,
  invoicesByNumber: ReadonlyMap<string, InvoiceDocument>,
): Movement {
  const isRefund = receipt.direction.toLowerCase() === "outbound";
  const amount = amountOf(receipt.amount);
  const movement: Movement = {
    ...receiptFields(receipt, context),
    rowKey: `ar-receipt-${receipt.id}`,
    docType: isRefund ? "refund" : "receipt",
    typeLabel: isRefund ? (context.partyType === "customer" ? "Refund" : "Payout") : "Receipt",
    description: moneyDescription(receipt, context.partnerName),
    direction: isRefund ? "outbound" : "inbound",
    [isRefund ? "debit" : "credit"]: amount,
  };
  if (!isInvoiceTimeReceipt(receipt.notes)) return movement;
  const invoice = invoicesByNumber.get(invoiceTimeReference(receipt.notes));
  return {
    ...movement,
    typeLabel: "Received with invoice",
    sourceType: invoice ? "arInvoice" : null,
    sourceId: invoice?.id ?? null,
    description: `Received with invoice ${invoice?.invoiceNumber ?? "(source invoice unavailable)"}`,
  };
}

function paymentMovements(
  payment: PaymentDocument,
  context: Context,
  billsByNumber: ReadonlyMap<string, BillDocument>,
): Movement[] {
  const isReceipt = payment.direction.toLowerCase() === "inbound";
  const isExpense = parseRoroviMetaNotes(payment.notes).paymentType === "expense";
  const label = isReceipt ? "Receipt" : context.partyType === "customer" ? "Payout" : "Payment";
  const movement: Movement = {
    ...paymentFields(payment, context),
    rowKey: `ap-payment-${payment.id}`,
    docType: isReceipt ? "receipt" : "payment",
    typeLabel: isExpense ? "Expense payment" : label,
    sourceType: isExpense ? "apExpense" : "apPayment",
    description: moneyDescription(payment, context.partnerName),
    direction: isReceipt ? "inbound" : "outbound",
    [isReceipt ? "credit" : "debit"]: amountOf(payment.amount),
  };
  if (!isImmediateBillPayment(payment.notes)) return [movement];
  const bill = billsByNumber.get(immediateBillReference(payment.notes));
  if (bill && amountOf(bill.cashPaidAtBill) > 0) return [];
  // Older bills do not say what was paid with them, so the payment has to.
  return [
    {
      ...movement,
      typeLabel: "Paid with bill",
      sourceType: bill ? "apBill" : null,
      sourceId: bill?.id ?? null,
      description: `Paid with bill ${bill ? bill.billNumber || bill.id : "(source bill unavailable)"}`,
      atBillSettlement: true,
    },
  ];
}

/** Who hands over money for the company to another partner is owed it. */
function transferSourceMovement(payment: PaymentDocument, context: Context): Movement {
  return {
    ...paymentFields(payment, context),
    rowKey: `p2p-source-${payment.id}`,
    docType: "transfer",
    typeLabel: "Transfer out",
    description: transferDescription(payment, context.partnerName),
    credit: amountOf(payment.amount),
    direction: "outbound",
  };
}

/** Who is handed the money that another partner paid the company owes it, as the control accounts say too. */
function offsetMovement(receipt: ReceiptDocument, context: Context): Movement {
  return {
    ...receiptFields(receipt, context),
    rowKey: `offset-receipt-${receipt.id}`,
    docType: "transfer",
    typeLabel: "Transfer in",
    description: offsetDescription(receipt, context.partnerName),
    debit: amountOf(receipt.amount),
    direction: "inbound",
  };
}

function receiptFields(receipt: ReceiptDocument, { codeOf, dayOf }: Context): Movement {
  return {
    ...blank,
    kind: "arReceipt",
    sourceType: "arReceipt",
    sourceId: receipt.id,
    date: dayOf(receipt.receiptDate),
    reference: receipt.receiptNumber || `RCPT-${receipt.id}`,
    currencyCode: codeOf(receipt),
    method: receipt.method || null,
    bankAccountName: receipt.bankAccountName,
  };
}

function paymentFields(payment: PaymentDocument, { codeOf, dayOf }: Context): Movement {
  return {
    ...blank,
    kind: "apPayment",
    sourceType: "apPayment",
    sourceId: payment.id,
    date: dayOf(payment.paymentDate),
    reference: payment.paymentNumber || `PAY-${payment.id}`,
    currencyCode: codeOf(payment),
    method: payment.method || null,
    bankAccountName: payment.bankAccountName,
  };
}

const isLive = ({ notes }: { notes: string | null }): boolean => !hasVoidMarker(notes);
const countOf = (lists: readonly (readonly unknown[])[]): number =>
  lists.reduce((count, { length }) => count + length, 0);
const compareText = (a: string, b: string): number => (a < b ? -1 : Number(a > b));
