// What invoices, bills and the money settled with them say for themselves, each in its own currency.
import { Prisma } from "../../../../generated/prisma/client.js";
import { decimalOf } from "../../../../lib/decimalArithmetic.js";
import { toMoneyNumber } from "../../../../lib/money.js";
import type { AnyClient } from "../../database.js";
import { isVoidSql } from "../sales/documentNotes.js";

/** The customers' or the vendors' side, by the names of its tables and columns. */
const sides = {
  ar: {
    documents: "ARInvoice",
    settlements: "ARReceipt",
    settledOn: "receiptDate",
    document: "arInvoiceId",
    settlement: "arReceiptId",
    party: "customerId",
  },
  ap: {
    documents: "APBill",
    settlements: "APPayment",
    settledOn: "paymentDate",
    document: "apBillId",
    settlement: "apPaymentId",
    party: "vendorId",
  },
} as const;

/**
 * The upper bound is exclusive, so anything dated exactly at it stays out. The base code should
 * come trimmed and in capitals, because it stands beside normalized codes in the same grouping.
 */
type Scope = { legalEntityId: number; baseCode: string; before: Date };
/**
 * Counts and sums come back from a raw query in whatever type the driver gives them, so they stay
 * unknown until Number or decimalOf has read them.
 */
type Row<Field extends string> = { currencyCode: string } & Record<Field, unknown>;

/**
 * Three grouped queries give one row per currency, and nothing is converted between currencies. A
 * side without documents or settlements gives empty lists.
 */
export async function summarizeDocuments(client: AnyClient, side: keyof typeof sides, scope: Scope) {
  const { legalEntityId, baseCode, before } = scope;
  const names = sides[side];
  // Raw fragments enter the SQL text unescaped, so only names from the constant table above may go
  // through them. Values such as the company and the cut-off are bound as parameters.
  const [documents, settlements] = [Prisma.raw(names.documents), Prisma.raw(names.settlements)];
  const [document, settlement] = [Prisma.raw(names.document), Prisma.raw(names.settlement)];
  // A document without a currency counts in the base currency, and " afn" falls into the same
  // group as "AFN".
  const codeOf = (alias: string) => Prisma.sql`COALESCE(UPPER(TRIM(${Prisma.raw(alias)}.code)), ${baseCode})`;
  // The condition names the alias "settlement", so a query that uses it must join its receipts or
  // payments under that name.
  const isLive = Prisma.sql`NOT ${isVoidSql(Prisma.raw("settlement.notes"))}`;
  const settled = Prisma.sql`settlement.legalEntityId = ${legalEntityId} AND settlement.${Prisma.raw(names.settledOn)} < ${before}
    AND settlement.${Prisma.raw(names.party)} IS NOT NULL AND ${isLive}`;

  // Allocations are summed in a subquery per document. Joined directly, an invoice of 100 with two
  // allocations would count twice and add 200. The inner COALESCE gives 0 for a currency in which
  // nothing is allocated, where the sum would otherwise be NULL.
  const documentRows = await client.$queryRaw<Row<"documentCount" | "originalAmount" | "allocatedAmount">[]>`
    SELECT ${codeOf("currency")} AS currencyCode, COUNT(*) AS documentCount, SUM(document.totalAmount) AS originalAmount,
      SUM(COALESCE((
        SELECT SUM(allocation.amount) FROM PaymentAllocation AS allocation
          JOIN ${settlements} AS settlement ON settlement.id = allocation.${settlement}
        WHERE allocation.${document} = document.id AND allocation.reversedAt IS NULL AND ${isLive}
      ), 0)) AS allocatedAmount
    FROM ${documents} AS document LEFT JOIN Currency AS currency ON currency.id = document.currencyId
    WHERE document.legalEntityId = ${legalEntityId} AND document.issueDate < ${before} AND document.status <> 'voided'
    GROUP BY 1 ORDER BY 1`;
  // Whatever is not marked inbound, a missing direction included, goes to the outbound column.
  // Both columns add the stored amounts without turning a sign.
  const settlementRows = await client.$queryRaw<Row<"settlementCount" | "inboundAmount" | "outboundAmount">[]>`
    SELECT ${codeOf("currency")} AS currencyCode, COUNT(*) AS settlementCount,
      SUM(IF(settlement.direction = 'inbound', settlement.amount, 0)) AS inboundAmount,
      SUM(IF(settlement.direction = 'inbound', 0, settlement.amount)) AS outboundAmount
    FROM ${settlements} AS settlement LEFT JOIN Currency AS currency ON currency.id = settlement.currencyId
    WHERE ${settled} GROUP BY 1 ORDER BY 1`;
  // Grouped by the currency of the document and not of the payment: a USD receipt that settles an
  // AFN invoice appears under AFN here, and under USD among the settlements.
  const allocationRows = await client.$queryRaw<Row<"amount">[]>`
    SELECT ${codeOf("currency")} AS currencyCode, SUM(allocation.amount) AS amount
    FROM ${settlements} AS settlement JOIN PaymentAllocation AS allocation ON allocation.${settlement} = settlement.id
      JOIN ${documents} AS document ON document.id = allocation.${document}
      LEFT JOIN Currency AS currency ON currency.id = document.currencyId
    WHERE ${settled} AND allocation.reversedAt IS NULL GROUP BY 1 ORDER BY 1`;

  return {
    documents: documentRows.map(({ currencyCode, documentCount, ...row }) => {
      // The open amount is taken from the decimals before they become numbers, since plain numbers
      // would make 0.3 - 0.1 into 0.19999999999999998.
      const [original, allocated] = [decimalOf(row.originalAmount), decimalOf(row.allocatedAmount)];
      return {
        currencyCode,
        documentCount: Number(documentCount),
        originalAmount: toMoneyNumber(original),
        allocatedAmount: toMoneyNumber(allocated),
        openAmount: toMoneyNumber(original.minus(allocated)),
      };
    }),
    settlements: settlementRows.map(({ currencyCode, settlementCount, inboundAmount, outboundAmount }) => ({
      currencyCode,
      settlementCount: Number(settlementCount),
      inboundAmount: toMoneyNumber(decimalOf(inboundAmount)),
      outboundAmount: toMoneyNumber(decimalOf(outboundAmount)),
    })),
    allocationDocumentCurrencies: allocationRows.map(({ currencyCode, amount }) => ({
      currencyCode,
      amount: toMoneyNumber(decimalOf(amount)),
    })),
  };
}
