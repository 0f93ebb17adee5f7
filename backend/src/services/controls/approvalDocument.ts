// A document as its approvers see it. The approval holds for exactly this content: its fingerprint changes with every amount,
// line, date or note, but not with the document's own status.
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { sumExact } from "../../../../lib/money.js";
import { likeText } from "../../database/likeText.js";
import type { AnyClient } from "../../database.js";
import { notFound } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { positive } from "../contacts/crmCore.service.js";
import { requisitionTotal } from "../purchasing/requisitionTotal.js";
import { ACTIONS, type ActionKey, type DocumentKind } from "./workflowActions.js";

type Row = Record<string, unknown>;
type Company = { baseCurrencyId: number | null; defaultSalesCurrencyId: number | null };

export type ApprovalFigures = {
  /**
   * Null where the document names no currency and has no fallback, or where a journal has several.
   */
  approvalCurrencyId: number | null;
  /** Null where a document has amounts in several currencies: they are never added together. */
  approvalAmount: number | null;
  /**
   * Keyed by currency id, with 0 for journal lines whose currency is unknown.
   */
  amountsByCurrency: Record<string, number>;
};

export type ApprovalDocument = ApprovalFigures & {
  id: number;
  label: string;
  /**
   * From the header and the lines together, each department once.
   */
  departmentIds: number[];
  discountAmount: number;
  /**
   * The exact content that the fingerprint is computed from, figures included.
   */
  snapshot: Row;
  fingerprint: string;
};

/** Reads documents of a kind, whichever model holds them. */
type DocumentReader = {
  findFirst: (query: object) => Promise<Row | null>;
  findMany: (query: object) => Promise<Row[]>;
};

/**
 * For each kind, the client property that reads it, the column that serves as its label and search
 * field, and the relations that the figures, lines or makers are taken from. A relation left out
 * here would silently be missing from the fingerprint.
 */
const models: Record<DocumentKind, { model: string; label: string; include?: object }> = {
  estimate: { model: "salesEstimate", label: "estimateNo", include: { lines: true } },
  salesOrder: { model: "salesOrderDoc", label: "orderNo", include: { lines: true } },
  purchaseRequisition: { model: "purchaseRequisition", label: "title" },
  purchaseOrder: { model: "vendorPurchaseOrder", label: "poNo", include: { lines: true } },
  itemReceipt: { model: "vendorItemReceipt", label: "receiptNo", include: { lines: true } },
  supplierQuotation: {
    model: "supplierQuotation",
    label: "quoteNo",
    include: { lines: true, rfq: { select: { requestedByUserId: true } } },
  },
  expenseReport: { model: "expenseReport", label: "title", include: { lines: true } },
  paymentRun: {
    model: "paymentRun",
    label: "title",
    include: { lines: true, bankAccount: { select: { currencyId: true } } },
  },
  journal: { model: "journalEntry", label: "entryNumber", include: { lines: true } },
};

/**
 * One list for all kinds: pick drops the names that a kind does not have. Adding or removing a
 * name changes the fingerprint of documents that carry that field. The status is left out on
 * purpose of the rule above: moving through the workflow must not change the content.
 */
const headerFields = `customerId vendorId employeeId currencyId amount totalAmount estimatedTotal discountAmount
  discountPercent departmentId bookId bankAccountId title estimateNo orderNo poNo receiptNo quoteNo entryNumber validUntil
  expectedDate shipDate postingDate receivedDate paymentDate description notes reference paymentRail sourceEstimateId
  sourceRequisitionId purchaseOrderId rfqId`.split(/\s+/);
/**
 * The line's id is not among these, so it affects the fingerprint only through the order of lines
 * that share a position.
 */
const lineFields =
  `position productId warehouseId description quantity unitPrice unitCost estUnitCost taxCodeId taxAmount
  lineSubtotal lineTotal amount currencyId fxRate accountId debit credit memo customerId vendorId departmentId projectId
  locationId billId apBillId expenseDate lineDate category unitAmount mileageDistance mileageRatePerUnit merchantName
  categoryId receiptUrl`.split(/\s+/);

/**
 * Reads the document within its company, reduces it to the listed fields, adds the figures and
 * hashes the result. A document of another company is reported as not found, like one that does
 * not exist.
 */
export async function loadApprovalDocument(
  client: AnyClient,
  given: { actionKey: ActionKey; legalEntityId: number; targetId: unknown },
): Promise<ApprovalDocument> {
  const { legalEntityId } = given;
  const id = positive(given.targetId);
  const { targetType } = ACTIONS[given.actionKey];
  const { label, include } = models[targetType];
  const row = await readerOf(client, targetType).findFirst({
    where: { id, legalEntityId },
    ...(include && { include }),
  });
  // Compared with false itself, because a model without this field gives undefined and must pass.
  if (!row || row.isActive === false) throw notFound("Approval document not found");
  const company = await client.legalEntity.findUniqueOrThrow({
    where: { id: legalEntityId },
    select: { baseCurrencyId: true, defaultSalesCurrencyId: true },
  });

  // Must come before the content is picked and the figures are made, as both read estimatedTotal
  // from the row.
  if (targetType === "purchaseRequisition") row.estimatedTotal = requisitionTotal(row.lines);
  const lines = sortedLines(row.lines);
  const content = portable({ ...pick(row, headerFields), lines: lines.map(lineContent), makerUserIds: makersOf(row) });
  const figures = figuresOf(targetType, row, lines, company);
  // A report without a currency of its own gets the company's, so the snapshot shows the currency
  // that the amount is meant in.
  if (targetType === "expenseReport") content.currencyId = figures.approvalCurrencyId;
  const snapshot = { ...content, ...figures };
  return {
    ...figures,
    id,
    label: String(row[label] || `${targetType} ${id}`).slice(0, 191),
    departmentIds: [
      ...new Set([row, ...lines].flatMap(({ departmentId }) => (departmentId ? [Number(departmentId)] : []))),
    ],
    discountAmount: Number(row.discountAmount ?? 0),
    snapshot,
    fingerprint: sha256Hex(stableStringify(snapshot)),
  };
}

/** The newest documents for which an approval could be asked. */
export async function listApprovalDocuments(
  client: AnyClient,
  given: { actionKey: ActionKey; legalEntityId: number; search: string | null },
) {
  const { targetType } = ACTIONS[given.actionKey];
  const { label } = models[targetType];
  // A null or empty search spreads to nothing and so adds no condition.
  const rows = await readerOf(client, targetType).findMany({
    where: {
      legalEntityId: given.legalEntityId,
      ...(given.search && { [label]: { contains: likeText(given.search) } }),
    },
    select: { id: true, [label]: true, status: true },
    orderBy: { id: "desc" },
    take: 100,
  });
  return rows.map((row) => ({ id: row.id, label: row[label], status: row.status }));
}

/**
 * The model is looked up by its name as plain text, so the compiler does not check it: a misspelt
 * one would fail only when the reader is used.
 */
function readerOf(client: AnyClient, targetType: DocumentKind): DocumentReader {
  return Reflect.get(client, models[targetType].model);
}

/**
 * Journals are added up from their lines. Other kinds take the first of the three header amounts
 * that is not null, so an amount of 0 stands and does not fall through to totalAmount. Without a
 * currency the amount is still given, but amountsByCurrency stays empty.
 */
function figuresOf(targetType: DocumentKind, row: Row, lines: Row[], company: Company): ApprovalFigures {
  if (targetType === "journal") return journalFigures(lines, company.baseCurrencyId);
  const approvalCurrencyId = currencyOf(targetType, row, company);
  const approvalAmount = Number(row.amount ?? row.totalAmount ?? row.estimatedTotal ?? 0);
  const amountsByCurrency = approvalCurrencyId === null ? {} : { [approvalCurrencyId]: approvalAmount };
  return { approvalCurrencyId, approvalAmount, amountsByCurrency };
}

/**
 * A payment run is in the currency of its bank account. Only an expense report falls back to the
 * company's, the sales currency before the base currency; other kinds give null.
 */
function currencyOf(targetType: DocumentKind, row: Row, company: Company): number | null {
  const own = targetType === "paymentRun" && isRecord(row.bankAccount) ? row.bankAccount.currencyId : row.currencyId;
  const companys = company.defaultSalesCurrencyId ?? company.baseCurrencyId;
  return idOrNull(own) ?? (targetType === "expenseReport" ? companys : null);
}

/**
 * Adds debits per currency; counting the credits too would double a balanced journal. With base
 * currency 1, debits of 100 in currency 1 and 50 without a currency give { 1: 150 } and an amount
 * of 150. Another 30 in currency 2 gives { 1: 150, 2: 30 }, and both single figures become null.
 */
function journalFigures(lines: Row[], baseCurrencyId: number | null): ApprovalFigures {
  const debits = new Map<number, unknown[]>();
  // A line with only a credit still enters its currency here, so it too can make the journal one
  // of several currencies.
  for (const { currencyId, debit } of lines) {
    const currency = idOrNull(currencyId) ?? baseCurrencyId ?? 0;
    const amounts = debits.get(currency) ?? [];
    amounts.push(debit);
    debits.set(currency, amounts);
  }
  const totals = [...debits].map(([currency, amounts]) => [currency, sumExact(amounts)] as const);
  // A journal without lines has no total either, and also ends with null figures.
  const [only] = totals.length === 1 ? totals : [];
  return {
    approvalCurrencyId: only?.[0] ?? null,
    approvalAmount: only?.[1] ?? null,
    amountsByCurrency: Object.fromEntries(totals),
  };
}

/** Lines may share a position: without a second key, the fingerprint would depend on the order that the database chose. */
function sortedLines(lines: unknown): Row[] {
  const numberOf = (value: unknown) => Number(value ?? 0);
  // The filter makes a new array, so sorting leaves the row's own lines in their order. Anything
  // but an array counts as no lines.
  return (Array.isArray(lines) ? lines.filter(isRecord) : []).sort(
    (a, b) => numberOf(a.position) - numberOf(b.position) || numberOf(a.id) - numberOf(b.id),
  );
}

/**
 * The receipt enters as a checksum: exchanging the file changes the fingerprint without the
 * snapshot having to carry its content.
 */
function lineContent(line: Row): Row {
  const receipt = line.receiptContentBase64;
  return {
    ...pick(line, lineFields),
    ...(typeof receipt === "string" && receipt ? { receiptChecksum: sha256Hex(receipt) } : {}),
  };
}

/** Whoever made the document, or asked for what it buys, cannot approve it. */
function makersOf(row: Row): unknown[] {
  const asker = isRecord(row.rfq) ? row.rfq.requestedByUserId : null;
  // Empty ids are dropped, but one person may appear twice, for instance as creator and as
  // requester.
  return [row.createdByUserId, row.requestedByUserId, row.createdById, asker].filter(Boolean);
}

/**
 * Null is kept and only undefined dropped, so a field that was cleared still shows in the
 * snapshot.
 */
function pick(row: Row, fields: readonly string[]): Row {
  return Object.fromEntries(fields.filter((name) => row[name] !== undefined).map((name) => [name, row[name]]));
}

/** Amounts and dates as texts, the same each time the document is read. */
function portable(content: Row): Row {
  // Dates and Decimals turn into text through their own toJSON, while plain numbers stay numbers.
  return JSON.parse(JSON.stringify(content));
}

function idOrNull(value: unknown): number | null {
  return typeof value === "number" ? value : null;
}
