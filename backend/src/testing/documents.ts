// Invoices, bills and the money for them, written with the journals that they leave, without asking any service.
import { database } from "../database.js";
import type { TestCompany } from "./company.js";
import { writeJournal } from "./journals.js";

/**
 * Only customerId decides the control account. A party without one counts as a vendor, even if
 * vendorId is missing too.
 */
type Party = { customerId?: number; vendorId?: number };

/**
 * The amount is in the document's own currency and reaches the journal unconverted, with the rate
 * beside it.
 */
type Written = Party & {
  amount: number;
  /** "YYYY-MM-DD", or a moment of that day. */
  day: string;
  currencyId?: number;
  /** What one unit of the currency is worth in base currency. */
  fxRate?: number;
  /**
   * For a receipt or a payment, "[VOID]" anywhere in here also writes the reversing journal.
   */
  notes?: string;
};

type Money = Written & {
  /** What it settles: the document's id, and how much of it. */
  settles?: readonly [id: number, amount: number][];
};

/** Taken together with an invoice: how much, in which currency, and what that is worth in the invoice's. */
type Tender = { amount: number; worth: number; currencyId?: number; fxRate?: number };

/** Money stays with the control account of whom it came from or went to; documents have one for each kind. */
const controlOf = ({ customerId }: Party): string => (customerId ? "1100" : "2000");

/** In the base currency, unless they name another. */
export function documentsIn(company: Pick<TestCompany, "legalEntityId">, baseCurrencyId: number) {
  const { legalEntityId } = company;
  // One count serves all prefixes, so an invoice paid at once takes INV-1 and RCPT-2. It starts
  // again with each call of documentsIn: two calls for the same company give the same numbers.
  let lastNumber = 0;
  const number = (prefix: string) => `${prefix}-${++lastNumber}`;
  // Writes a journal of two lines with the same amount, currency and rate, so that it balances by
  // itself. Swapping the two accounts gives the reversal. The reference ties it to its document,
  // which therefore has to be created first to have an id.
  const post = (given: Written, debited: string, credited: string, referenceType: string, referenceId: number) => {
    // The rate does not follow from the currency: whoever names another currency gives its rate
    // too, or it is written as 1.
    const { amount, day, currencyId = baseCurrencyId, fxRate = 1 } = given;
    const line = { currencyId, fxRate: String(fxRate) };
    const lines = [
      { ...line, code: debited, debit: String(amount) },
      { ...line, code: credited, credit: String(amount) },
    ];
    return writeJournal(company, day, lines, { referenceType, referenceId });
  };
  // Picks what the document tables share. The rate is left out here and reaches the journal alone;
  // amount and dates are added by each caller, since their columns differ.
  const common = ({ customerId, vendorId, currencyId = baseCurrencyId, notes }: Written) => ({
    ...{ legalEntityId, customerId, vendorId, currencyId, notes },
  });
  // The reversal bears the day of the money itself and the same id, with "Reversal" after the
  // type: "arReceipt" becomes "arReceiptReversal".
  const postMoney = async (given: Money, debited: string, credited: string, type: string, id: number) => {
    await post(given, debited, credited, type, id);
    if (given.notes?.includes("[VOID]")) await post(given, credited, debited, `${type}Reversal`, id);
  };

  return {
    async invoice(given: Written & { due?: string; status?: string; received?: Tender }) {
      const { amount, day, due, status = "sent", received } = given;
      const dates = { issueDate: new Date(day), dueDate: due ? new Date(due) : null };
      const written = await database.aRInvoice.create({
        data: { ...common(given), ...dates, invoiceNumber: number("INV"), status, totalAmount: amount },
      });
      await post(given, "1100", "4000", "arInvoice", written.id);
      // Dated like the invoice itself: for 100, account 1100 is debited and credited 100 on the
      // same day, which leaves nothing.
      if (status === "voided") await post(given, "4000", "1100", "arInvoiceReversal", written.id);
      if (received) {
        // What was received is spread last, so its amount, currency and rate replace the
        // invoice's. A rate left out stays that of the invoice, so a tender in another currency
        // brings its own. With amount 7000 and worth 100, journal and receipt say 7000, while the
        // allocation settles 100 of the invoice.
        const tender = { ...given, notes: `Immediate payment at invoice (${written.invoiceNumber})`, ...received };
        // Refers to the invoice and not to the receipt, so both journals are found under the
        // invoice's id.
        await post(tender, "1000", "1100", "arInvoice", written.id);
        await database.aRReceipt.create({
          data: {
            ...{ ...common(tender), receiptNumber: number("RCPT"), receiptDate: new Date(day) },
            ...{
              amount: received.amount,
              allocations: { create: { arInvoiceId: written.id, amount: received.worth } },
            },
          },
        });
      }
      return written;
    },

    async bill(given: Written & { due?: string; cashPaidAtBill?: number }) {
      const { amount, day, due, cashPaidAtBill = 0 } = given;
      const dates = { issueDate: new Date(day), dueDate: due ? new Date(due) : null };
      const written = await database.aPBill.create({
        data: {
          ...{ ...common(given), ...dates, billNumber: number("BILL"), cashPaidAtBill },
          ...{ subtotal: amount, totalAmount: amount },
        },
      });
      await post(given, "6100", "2000", "apBill", written.id);
      // Nothing paid means neither a second journal nor a payment. Of a bill of 100 with 30 paid,
      // 2000 is credited 100 and debited 30, so 70 stays owed.
      if (cashPaidAtBill) {
        const cash = { ...given, amount: cashPaidAtBill, notes: `Immediate payment at bill (${written.billNumber})` };
        await post(cash, "2000", "1000", "apBill", written.id);
        await database.aPPayment.create({
          data: {
            ...{ ...common(cash), paymentNumber: number("PAY"), paymentDate: new Date(day), amount: cashPaidAtBill },
            ...{ method: "cash", allocations: { create: { apBillId: written.id, amount: cashPaidAtBill } } },
          },
        });
      }
      return written;
    },

    /** Into the safe, unless it was passed on to somebody else. */
    async receipt(given: Money & { passedOnTo?: Party }) {
      // Without settles the receipt has no allocations. Their sum is not compared with the amount.
      const { amount, day, settles = [], passedOnTo } = given;
      const written = await database.aRReceipt.create({
        data: {
          ...{ ...common(given), receiptNumber: number("RCPT"), receiptDate: new Date(day), amount },
          allocations: { create: settles.map(([arInvoiceId, settled]) => ({ arInvoiceId, amount: settled })) },
        },
      });
      // Money from a customer that goes straight on to a vendor debits 2000 and credits 1100, and
      // leaves 1000 untouched.
      const into = passedOnTo ? controlOf(passedOnTo) : "1000";
      await postMoney(given, into, controlOf(given), "arReceipt", written.id);
      return written;
    },

    async payment(given: Money & { from?: string }) {
      const { amount, day, settles = [], from = "1000" } = given;
      const written = await database.aPPayment.create({
        data: {
          ...{ ...common(given), paymentNumber: number("PAY"), paymentDate: new Date(day), amount, method: "cash" },
          allocations: { create: settles.map(([apBillId, settled]) => ({ apBillId, amount: settled })) },
        },
      });
      // The party's control account is debited, so money paid back to a customer goes to 1100
      // rather than 2000. The credited account is 1000 unless from names another.
      await postMoney(given, controlOf(given), from, "apPayment", written.id);
      return written;
    },

    async salesReturn(given: Written & { invoiceId: number; voidedOn?: string }) {
      // Notes and vendorId are not taken over: this document is put together without common.
      const { amount, day, invoiceId, voidedOn, customerId, currencyId = baseCurrencyId } = given;
      const written = await database.salesReturn.create({
        data: {
          ...{ legalEntityId, invoiceId, customerId, currencyId, returnNo: number("RET"), reason: "Broken" },
          ...{ subtotal: amount, taxTotal: 0, totalAmount: amount, sourceUpdatedAt: new Date(day) },
          ...{ returnDate: new Date(day), postedAt: new Date(day), status: voidedOn ? "voided" : "posted" },
          voidedAt: voidedOn ? new Date(voidedOn) : null,
        },
      });
      await post(given, "4000", "1100", "salesReturn", written.id);
      // Unlike that of an invoice, this reversal has a day of its own, so between the two days the
      // return still counts in the ledger.
      if (voidedOn) await post({ ...given, day: voidedOn }, "1100", "4000", "salesReturnReversal", written.id);
      return written;
    },
  };
}
