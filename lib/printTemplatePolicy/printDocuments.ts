// Everything that the program prints: the kinds of documents and reports, their usual paper, and the values they can show.

export type PaperSize = "A4" | "A5" | "Letter";
export type Orientation = "portrait" | "landscape";
export type Paper = { size: PaperSize; orientation: Orientation };
export type PrintDescriptor = {
  label: string;
  /**
   * Letter is left out because no kind of document has it as its usual paper, though a layout may
   * still ask for it and paperDimensions can measure it.
   */
  paper: "A4" | "A5";
  orientation: Orientation;
  /** Whom the document is for; "party" where it may be anyone. */
  party: "customer" | "vendor" | "party";
};
/**
 * The id is both the name written in a placeholder and the path that readPrintField follows, so
 * "totals.paid" is read from the "paid" of the context's "totals".
 */
export type PrintField = { id: string; label: string };

/**
 * The base of the other two makers: each spreads this result and overrides a single property. A
 * change of default here therefore reaches letters and vouchers too, except where they override
 * it.
 */
const report = (label: string, party: PrintDescriptor["party"] = "party"): PrintDescriptor => ({
  label,
  paper: "A4",
  orientation: "landscape",
  party,
});
const letter = (label: string, party: PrintDescriptor["party"]): PrintDescriptor => ({
  ...report(label, party),
  orientation: "portrait",
});
/**
 * Only the paper changes, so a voucher stays landscape: A5 on its side, 210 mm wide and 148 mm
 * high.
 */
const voucher = (label: string, party: PrintDescriptor["party"]): PrintDescriptor => ({
  ...report(label, party),
  paper: "A5",
});
/**
 * Serves as the catalogue's tableReport and as the pattern for every "table_…" key, so both kinds
 * of list print alike.
 */
const listReport = report("List report");

/**
 * The keys are the document types used everywhere else. A new key is known to getPrintDescriptor
 * at once, and the tests then expect createClarityCanvas to bring a printable layout for it.
 */
export const PRINT_DOCUMENTS: Readonly<Record<string, Readonly<PrintDescriptor>>> = Object.freeze({
  invoice: letter("Sales invoice", "customer"),
  bill: letter("Purchase bill", "vendor"),
  payment: voucher("Payment voucher", "vendor"),
  receipt: voucher("Receipt voucher", "customer"),
  expense: voucher("Expense voucher", "party"),
  voucher: voucher("Transaction voucher", "party"),
  remittance: letter("Remittance advice", "vendor"),
  customerStatement: report("Customer statement", "customer"),
  vendorStatement: report("Vendor statement", "vendor"),
  customerReport: report("Customer detail report", "customer"),
  vendorReport: report("Vendor detail report", "vendor"),
  operationalReport: report("Operational report"),
  productReport: report("Product report"),
  inventoryReport: report("Inventory valuation"),
  priceList: letter("Inventory price list", "party"),
  invoiceRegister: report("Invoice register"),
  billRegister: report("Bill register"),
  paymentRegister: report("Payment register"),
  receiptRegister: report("Receipt register"),
  expenseRegister: report("Expense register"),
  inventoryTransactions: report("Inventory transactions"),
  tradingPartners: report("Trading partner register"),
  safeReport: report("Safe report"),
  chartOfAccounts: report("Chart of accounts"),
  journalRegister: report("Journal register"),
  depreciation: report("Depreciation report"),
  taxCodes: report("Tax code register"),
  contactRegister: report("Contact register"),
  marketingActivity: report("Marketing activity"),
  tableReport: listReport,
});

/** Documents about money between two parties: they must always show with whom, when and in which currency. */
export const TRANSACTION_TYPES: readonly string[] = Object.freeze([
  ...["invoice", "bill", "payment", "receipt", "expense", "voucher", "remittance"],
]);

/**
 * The 29 fields open to every known document type. A field missing here, and not among the party's
 * own, resolves to an empty text even if the context holds a value for it.
 */
const commonFields: readonly PrintField[] = Object.entries({
  "company.name": "Company name",
  "company.address": "Company address",
  "company.phone": "Company phone",
  "company.email": "Company email",
  "company.taxId": "Company tax ID",
  "document.title": "Document title",
  "document.number": "Document number",
  "document.date": "Document date",
  "document.dueDate": "Due date",
  "document.status": "Record status",
  "document.currency": "Currency",
  "document.reference": "Reference",
  "document.source": "Source account",
  "document.method": "Payment method",
  "party.name": "Counterparty name",
  "party.address": "Counterparty address",
  "party.phone": "Counterparty phone",
  "party.email": "Counterparty email",
  "report.period": "Report period",
  "report.filters": "Report filters",
  "meta.page": "Page number",
  "meta.pages": "Page count",
  "totals.subtotal": "Subtotal",
  "totals.discount": "Discount",
  "totals.total": "Total",
  "totals.paid": "Paid amount",
  "totals.balance": "Balance",
  "totals.applied": "Applied amount",
  "totals.unapplied": "Unapplied amount",
}).map(([id, label]) => ({ id, label }));

/**
 * The short side comes first in each pair; paperDimensions relies on that order to turn the sheet.
 */
const portraitMillimetres = { A4: [210, 297], A5: [148, 210], Letter: [215.9, 279.4] } as const;

/** Lists outside the catalogue have keys of their own, such as "table_open_invoices_0a1b2c3d". */
export function getPrintDescriptor(documentType: unknown): PrintDescriptor | null {
  if (typeof documentType !== "string") return null;
  // Asking for own keys only keeps a type such as "constructor" from finding what each object
  // inherits.
  if (Object.hasOwn(PRINT_DOCUMENTS, documentType)) return PRINT_DOCUMENTS[documentType] ?? null;
  // Between "table_" and the last underscore stand 1 to 48 small letters, digits or underscores,
  // then exactly eight hex digits. The copy gives each caller an object apart from the shared
  // listReport.
  return /^table_[a-z0-9_]{1,48}_[0-9a-f]{8}$/.test(documentType) ? { ...listReport } : null;
}

export function getPrintFields(documentType: unknown): PrintField[] {
  const descriptor = getPrintDescriptor(documentType);
  if (!descriptor) return [];
  const { party } = descriptor;
  // A fresh array, so that a caller who sorts or extends it leaves commonFields as it was.
  if (party === "party") return [...commonFields];
  const title = party === "customer" ? "Customer" : "Vendor";
  const partyFields = ["name", "address", "phone", "email"].map((word) => ({
    id: `${party}.${word}`,
    label: `${title} ${word}`,
  }));
  // For an invoice these are 29 + 4 = 33 fields, ending with "customer.email"; the general
  // "party.…" fields remain available beside them.
  return [...commonFields, ...partyFields];
}

/** In millimetres, as the sheet is turned. What names no known paper is upright A4. */
export function paperDimensions(paper?: { size?: unknown; orientation?: unknown } | null) {
  const size = paper?.size === "A5" || paper?.size === "Letter" ? paper.size : "A4";
  const [shortSide, longSide] = portraitMillimetres[size];
  // Only the exact word "landscape" turns the sheet: Letter becomes 279.4 wide and 215.9 high.
  return paper?.orientation === "landscape"
    ? { width: longSide, height: shortSide }
    : { width: shortSide, height: longSide };
}
