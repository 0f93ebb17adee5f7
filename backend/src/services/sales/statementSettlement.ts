// Which charges of an account are still open, on both sides, and for how long. Money that is tied to a charge settles that one;
// all other money settles the oldest.
import { dayMilliseconds } from "../../../../lib/durations.js";
import {
  type AgingRow,
  type AllocationEvent,
  type Allocations,
  allocationIndex,
  type CurrencyAging,
  type Settlement,
  settle,
} from "../../kelo/aging-settlement.js";
import { hasVoidMarker, isImmediateBillPayment } from "./documentNotes.js";
import type { PartyDocumentSet, PurchaseReturnDocument, SalesReturnDocument } from "./statementDocuments.js";
import { addToMap, amountOf, type CurrencyMap, type DayOf, type PartyStatementMovement } from "./statementRows.js";

type Movement = PartyStatementMovement;
/** The company's day up to which documents count. */
type Cutoff = { asOf: string; dayOf: DayOf };
type Tied = Pick<PartyDocumentSet, "arAllocations" | "apAllocations" | "salesReturns" | "purchaseReturns">;

/** Both sides of the account as of a day: later documents neither owe nor settle anything yet. */
export function settleAccount(movements: readonly Movement[], documents: PartyDocumentSet, cutoff: Cutoff): Settlement {
  const counted = inDocumentCurrencies(
    movements.filter(({ date }) => date <= cutoff.asOf),
    documents,
  );
  const allocations = buildAllocationIndex({ ...documents, bills: documents.apBills, ...cutoff });
  return settle(prepareAgingRows(counted, cutoff.asOf), allocations);
}

/** How much of each charge is settled by what names it: receipts, payments, cash paid with a bill, and returns. */
export function buildAllocationIndex(given: Tied & Cutoff & { bills: PartyDocumentSet["apBills"] }): Allocations {
  const { asOf, dayOf, bills } = given;
  const isLater = (date: Parameters<DayOf>[0]) => dayOf(date) > asOf;
  const cashAtBill = new Map(bills.map(({ id, cashPaidAtBill }) => [id, amountOf(cashPaidAtBill)]));
  const events: AllocationEvent[] = [];
  const tie = (side: AllocationEvent["side"], key: string, amount: unknown, replace = false) =>
    events.push({ side, key, amount: amountOf(amount), replace });

  for (const { arInvoiceId, amount, notes, receiptDate } of given.arAllocations) {
    if (!hasVoidMarker(notes) && !isLater(receiptDate)) tie("debit", `ar-invoice-${arInvoiceId}`, amount);
  }
  for (const { apBillId, amount, notes, paymentDate } of given.apAllocations) {
    const isCountedWithBill = isImmediateBillPayment(notes) && (cashAtBill.get(apBillId) ?? 0) > 0;
    if (hasVoidMarker(notes) || isLater(paymentDate) || isCountedWithBill) continue;
    tie("credit", `ap-bill-${apBillId}`, amount);
  }
  for (const [billId, cash] of cashAtBill) {
    if (cash <= 0) continue;
    tie("credit", `ap-bill-${billId}`, cash);
    tie("debit", `ap-bill-cash-${billId}`, cash, true);
  }
  const tieReturn = (
    returned: SalesReturnDocument | PurchaseReturnDocument,
    { key, document, side }: { key: string; document: string; side: AllocationEvent["side"] },
  ) => {
    const { status, postedAt, returnDate, voidedAt, totalAmount } = returned;
    if (!postedAt || isLater(returnDate)) return;
    if (status !== "voided" || !voidedAt || isLater(voidedAt)) return tie(side, document, totalAmount);
    // Taken back by then, the return and its reversal settle each other and nothing else.
    tie(side, `${key}-reversal`, totalAmount, true);
    tie(side === "debit" ? "credit" : "debit", key, totalAmount, true);
  };
  for (const returned of given.salesReturns) {
    const document = `ar-invoice-${returned.invoiceId}`;
    tieReturn(returned, { key: `sales-return-${returned.id}`, document, side: "debit" });
  }
  for (const returned of given.purchaseReturns) {
    const document = `ap-bill-${returned.billId}`;
    tieReturn(returned, { key: `purchase-return-${returned.id}`, document, side: "credit" });
  }
  return allocationIndex(events);
}

export function prepareAgingRows(movements: readonly Movement[], asOf: string): AgingRow[] {
  return movements.map((movement) => {
    const { rowKey, currencyCode, debit, credit, dueDate, date } = movement;
    const days = Math.floor((Date.parse(asOf) - Date.parse(dueDate || date || asOf)) / dayMilliseconds);
    return { rowKey, currencyCode, debit, credit, days, metadata: movement };
  });
}

/** What is open on one side, by currency, where anything is. */
export function openByCurrency(
  byCurrency: Readonly<Record<string, CurrencyAging>>,
  side: "receivable" | "payable",
): CurrencyMap {
  return Object.fromEntries(
    Object.entries(byCurrency).flatMap(([code, aging]) => (aging[side].total > 0 ? [[code, aging[side].total]] : [])),
  );
}

/**
 * Money in another currency than the document that it settled counts in that document's currency, by what it settled there. Left
 * in its own, it would settle the party's next document in that currency as well.
 */
function inDocumentCurrencies(movements: readonly Movement[], documents: PartyDocumentSet): readonly Movement[] {
  if (new Set(movements.map(({ currencyCode }) => currencyCode)).size < 2) return movements;
  const codes = new Map(movements.map(({ rowKey, currencyCode }) => [rowKey, currencyCode]));
  const settled = new Map<string, CurrencyMap>();
  const note = (money: string, document: string, amount: unknown) => {
    const code = codes.get(document);
    if (!code || !codes.has(money) || codes.get(money) === code) return;
    const amounts = settled.get(money) ?? {};
    settled.set(money, amounts);
    addToMap(amounts, code, amountOf(amount));
  };
  for (const { arReceiptId, arInvoiceId, amount } of documents.arAllocations) {
    note(`ar-receipt-${arReceiptId}`, `ar-invoice-${arInvoiceId}`, amount);
  }
  for (const { apPaymentId, apBillId, amount } of documents.apAllocations) {
    note(`ap-payment-${apPaymentId}`, `ap-bill-${apBillId}`, amount);
  }
  return movements.flatMap((movement) => {
    const amounts = settled.get(movement.rowKey);
    if (!amounts) return [movement];
    return Object.entries(amounts).map(([currencyCode, amount]) => {
      const isDebit = movement.debit > 0;
      return { ...movement, currencyCode, debit: isDebit ? amount : 0, credit: isDebit ? 0 : amount };
    });
  });
}
