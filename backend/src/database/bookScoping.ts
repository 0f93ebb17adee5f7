// Confines every query to the selected book, so that no service can reach another company's records by a wrong id.
import { isPlainRecord } from "../../../lib/isRecord.js";
import { bookRequestContext } from "../bookRequestContext.js";
import type { DataModel } from "./dataModel.js";
import { mapRows, type QueryArguments, withCondition } from "./queryArguments.js";

/** Details without a company of their own belong to the book of the record that they are part of: any one of these. */
const bookOwnedRelations: Readonly<Record<string, readonly string[]>> = {
  PeriodBookLock: ["period"],
  JournalLine: ["entry"],
  VendorBankAccount: ["vendor"],
  PaymentRunLine: ["paymentRun"],
  InventoryTxnLine: ["inventoryTxn"],
  TaxRate: ["taxCode"],
  ARInvoiceLine: ["invoice"],
  ExpenseReportLine: ["expenseReport"],
  APBillLine: ["bill"],
  PaymentAllocation: ["arReceipt", "apPayment", "arInvoice", "apBill"],
  BankDepositLine: ["bankDeposit"],
  CashCountLine: ["cashCount"],
  DepreciationEntry: ["asset"],
  LeasePayment: ["lease"],
  LeaseScheduleRow: ["lease"],
  BudgetLine: ["budget"],
  ZakatPayment: ["assessment"],
  ServiceOrderLine: ["serviceOrder"],
  SalesReturnLine: ["returnDocument"],
  PurchaseReturnLine: ["returnDocument"],
  VendorPurchaseOrderLine: ["purchaseOrder"],
  ProcurementRfqLine: ["rfq"],
  SupplierQuotationLine: ["quotation"],
};

const bookReadOperations = new Set([
  ...["findUnique", "findUniqueOrThrow", "findFirst", "findFirstOrThrow", "findMany", "count", "aggregate", "groupBy"],
  ...["update", "updateMany", "delete", "deleteMany"],
]);

export function bookScopedModels(dataModel: DataModel): string[] {
  return [...dataModel.keys()].filter((model) => isBookScoped(dataModel, model)).sort();
}

export function scopeBookQuery(dataModel: DataModel, model: string, operation: string, args: QueryArguments) {
  const scope = bookRequestContext.current();
  const ownerRelations = Object.hasOwn(bookOwnedRelations, model) ? bookOwnedRelations[model] : undefined;
  const scoped = isBookScoped(dataModel, model);
  if (!scope || (!scoped && !ownerRelations)) return args;

  const { legalEntityId } = scope;
  const owner = ownerRelations
    ? { OR: ownerRelations.map((relation) => ({ [relation]: { legalEntityId } })) }
    : { legalEntityId };
  const confined = () => withCondition(args, owner);
  const completed = (rows: unknown) =>
    scoped ? mapRows(rows, (row) => ownedRow(dataModel, model, row, legalEntityId)) : rows;

  if (operation === "create" || operation === "createMany") return { ...args, data: completed(args.data) };
  if (operation === "upsert") {
    refuseMove(args.update, legalEntityId);
    return { ...confined(), create: completed(args.create) };
  }
  if (!bookReadOperations.has(operation)) {
    throw new Error(`Book scoping has no safe handler for ${model}.${operation}`);
  }
  if (operation === "update" || operation === "updateMany") refuseMove(args.data, legalEntityId);
  return confined();
}

/** Books themselves are found across a company's entities; whatever else names its company is confined to it. */
function isBookScoped(dataModel: DataModel, model: string): boolean {
  return model !== "AccountingBook" && dataModel.get(model)?.columns.has("legalEntityId") === true;
}

function ownedRow(dataModel: DataModel, model: string, row: Record<string, unknown>, legalEntityId: number) {
  const given = isPlainRecord(row.legalEntity) ? connectedId(row.legalEntity) : (row.legalEntityId ?? legalEntityId);
  if (Number(given) !== legalEntityId) throw new Error("Record belongs to a different accounting book");
  if (row.legalEntity) return row;
  // Prisma takes a row by its columns or by the relations that they hold, never by both.
  const ownRelations = dataModel.get(model)?.ownRelations;
  if (!Object.keys(row).some((name) => ownRelations?.has(name))) return { ...row, legalEntityId };
  const { legalEntityId: _column, ...others } = row;
  return { ...others, legalEntity: { connect: { id: legalEntityId } } };
}

function refuseMove(data: unknown, legalEntityId: number) {
  if (!isPlainRecord(data)) return;
  const column = isPlainRecord(data.legalEntityId) ? data.legalEntityId.set : data.legalEntityId;
  const targets = [column, isPlainRecord(data.legalEntity) ? connectedId(data.legalEntity) : undefined];
  if (targets.some((target) => target !== undefined && Number(target) !== legalEntityId)) {
    throw new Error("Cannot move a record between accounting books");
  }
}

/** Any other way to give a record its company leads to another one. */
function connectedId(relation: Record<string, unknown>): unknown {
  return isPlainRecord(relation.connect) && Object.keys(relation).length === 1 ? relation.connect.id : Number.NaN;
}
