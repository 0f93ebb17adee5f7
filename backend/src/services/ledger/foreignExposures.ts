// Open invoices and bills in foreign currencies, with what one unit of each currency was worth then and is worth now.
import { Prisma } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { IMMEDIATE_BILL_PAYMENT_PREFIX, isVoidSql } from "../sales/documentNotes.js";

export type Exposure = {
  kind: "ar" | "ap";
  id: number;
  number: string;
  currency: string;
  openBalance: Prisma.Decimal;
  /** The company's saved rate of the issue day, whatever rate the document was posted at. */
  bookedRate: Prisma.Decimal | null;
  currentRate: Prisma.Decimal | null;
};

export type RevaluedCompany = { legalEntityId: number; organizationId: number; baseCurrencyId: number };

/** Receivables first, each kind in the order of its documents. */
export async function listForeignExposures(company: RevaluedCompany, asOf: Date): Promise<Exposure[]> {
  const [invoices, bills] = await Promise.all([readInvoices(company, asOf), readBills(company, asOf)]);
  return [...invoices.map(exposureOf("ar")), ...bills.map(exposureOf("ap"))];
}

type ExposureRow = Omit<Exposure, "kind">;

function exposureOf(kind: Exposure["kind"]) {
  return (row: ExposureRow): Exposure => ({ ...row, kind });
}

function readInvoices(company: RevaluedCompany, asOf: Date): Promise<ExposureRow[]> {
  const paid = Prisma.sql`
    SELECT SUM(allocation.amount) FROM PaymentAllocation AS allocation
    JOIN ARReceipt AS receipt ON receipt.id = allocation.arReceiptId
    WHERE allocation.arInvoiceId = document.id AND allocation.reversedAt IS NULL
      AND NOT ${isVoidSql(Prisma.raw("receipt.notes"))}`;
  return database.$queryRaw<ExposureRow[]>`
    SELECT * FROM (
      SELECT document.id, document.invoiceNumber AS number, currency.code AS currency,
        document.totalAmount - COALESCE((${paid}), 0) AS openBalance,
        ${rateOn(company, Prisma.raw("document.issueDate"))} AS bookedRate, ${rateOn(company, Prisma.sql`${asOf}`)} AS currentRate
      FROM ARInvoice AS document JOIN Currency AS currency ON currency.id = document.currencyId
      WHERE document.legalEntityId = ${company.legalEntityId} AND document.status IN ('sent', 'partiallyPaid')
        AND document.customerId IS NOT NULL
        AND document.currencyId <> ${company.baseCurrencyId} AND document.issueDate <= ${asOf}
    ) AS open WHERE openBalance > 0 ORDER BY id`;
}

function readBills(company: RevaluedCompany, asOf: Date): Promise<ExposureRow[]> {
  // Cash paid with the bill stands on the bill itself; the payment made of it must not count a second time.
  const paid = Prisma.sql`
    SELECT SUM(allocation.amount) FROM PaymentAllocation AS allocation
    JOIN APPayment AS payment ON payment.id = allocation.apPaymentId
    WHERE allocation.apBillId = document.id AND allocation.reversedAt IS NULL
      AND NOT ${isVoidSql(Prisma.raw("payment.notes"))}
      AND COALESCE(payment.notes, '') NOT LIKE ${`${IMMEDIATE_BILL_PAYMENT_PREFIX}%`}`;
  return database.$queryRaw<ExposureRow[]>`
    SELECT * FROM (
      SELECT document.id, document.billNumber AS number, currency.code AS currency,
        document.totalAmount - COALESCE(document.cashPaidAtBill, 0) - COALESCE((${paid}), 0) AS openBalance,
        ${rateOn(company, Prisma.raw("document.issueDate"))} AS bookedRate, ${rateOn(company, Prisma.sql`${asOf}`)} AS currentRate
      FROM APBill AS document JOIN Currency AS currency ON currency.id = document.currencyId
      WHERE document.legalEntityId = ${company.legalEntityId} AND document.status IN ('received', 'partiallyPaid')
        AND document.vendorId IS NOT NULL
        AND document.currencyId <> ${company.baseCurrencyId} AND document.issueDate <= ${asOf}
    ) AS open WHERE openBalance > 0 ORDER BY id`;
}

/** The newest rate on or before a day: one look into the index of the pair for each document. */
function rateOn({ organizationId, baseCurrencyId }: RevaluedCompany, day: Prisma.Sql): Prisma.Sql {
  return Prisma.sql`(
    SELECT rate FROM ExchangeRate
    WHERE organizationId = ${organizationId} AND baseCurrencyId = ${baseCurrencyId}
      AND quoteCurrencyId = document.currencyId AND rateDate <= ${day}
    ORDER BY rateDate DESC, id DESC LIMIT 1)`;
}
