// The actions that a company can make dependent on approval, and what a person needs to take part.
import { badRequest } from "../../errors.js";

export type DocumentKind =
  | "estimate"
  | "salesOrder"
  | "purchaseRequisition"
  | "purchaseOrder"
  | "itemReceipt"
  | "supplierQuotation"
  | "expenseReport"
  | "paymentRun"
  | "journal";

export type WorkflowAction = {
  label: string;
  /**
   * Several actions can share one kind: approving and receiving a purchase order are separate
   * actions on the same document.
   */
  targetType: DocumentKind;
  /** Who manages such documents: any of these is enough. */
  domain: readonly string[];
  /** The page of the document; its id follows. */
  href: string;
};

/**
 * These paths end in "=", so that the id can be appended as it is.
 */
const quotations = "/customers/estimates?estimateId=";
const salesOrders = "/customers/sales-orders?salesOrderId=";
const purchaseOrders = "/vendors/purchase-orders?purchaseOrderId=";

/** In the order in which people choose from them. */
export const ACTIONS = {
  "estimate.approve": action("Approve quotation", "estimate", ["customers.manage"], quotations),
  "salesOrder.approve": action("Approve sales order", "salesOrder", ["ar.invoices.manage"], salesOrders),
  "salesOrder.invoice": action("Invoice sales order", "salesOrder", ["ar.invoices.manage"], salesOrders),
  "purchaseRequisition.approve": action(
    "Approve purchase requisition",
    "purchaseRequisition",
    ["ap.bills.manage"],
    "/vendors/purchase-requisitions?purchaseRequisitionId=",
  ),
  "purchaseOrder.approve": action("Approve purchase order", "purchaseOrder", ["ap.bills.manage"], purchaseOrders),
  "purchaseOrder.receive": action("Receive purchase order", "purchaseOrder", ["ap.bills.manage"], purchaseOrders),
  "itemReceipt.bill": action(
    "Post receipt and bill",
    "itemReceipt",
    ["ap.bills.manage"],
    "/vendors/item-receipts?itemReceiptId=",
  ),
  "procurement.quotation.award": action(
    "Award supplier quotation",
    "supplierQuotation",
    ["procurement.manage", "ap.bills.manage"],
    "/vendors/procurement?quotationId=",
  ),
  "expenseReport.approve": action(
    "Approve and accrue expense report",
    "expenseReport",
    ["ap.bills.manage"],
    "/ap/expense-reports?reportId=",
  ),
  "paymentRun.approve": action("Approve payment run", "paymentRun", ["ap.payments.manage"], "/ap/payment-runs?runId="),
  "journal.post": action("Post manual journal", "journal", ["gl.manage"], "/gl/journals?journalId="),
} satisfies Record<string, WorkflowAction>;

/**
 * Derived from the object, whose literal keys `satisfies` preserves. A new entry in ACTIONS
 * thereby extends this type, the list below and the check in requireAction.
 */
export type ActionKey = keyof typeof ACTIONS;
/**
 * The filter drops nothing; it turns the plain strings of Object.keys into ActionKey for the type
 * checker.
 */
export const actionKeys = Object.keys(ACTIONS).filter(isActionKey);

/** Discounts are given on what the company sells. */
export const actionsWithDiscount: readonly ActionKey[] = [
  "estimate.approve",
  "salesOrder.approve",
  "salesOrder.invoice",
];

type Privileges = readonly string[];

/**
 * Turns input of unknown type into a key that can index ACTIONS; anything else is answered as a
 * bad request.
 */
export function requireAction(key: unknown): ActionKey {
  if (typeof key !== "string" || !isActionKey(key)) throw badRequest("Unsupported approval action");
  return key;
}

/**
 * Looks at the general right alone. settings.manage satisfies this check and mayDecide, but
 * isInDomain is a separate question.
 */
export function mayConfigure(privileges: Privileges): boolean {
  return holdsAny(privileges, ["workflow.configure", "settings.manage"]);
}

export function mayDecide(privileges: Privileges): boolean {
  return holdsAny(privileges, ["workflow.approve", "settings.manage"]);
}

/** Approving a document takes the right to manage it, too. */
export function isInDomain(privileges: Privileges, key: ActionKey): boolean {
  // One of the listed rights is enough: awarding a supplier quotation accepts procurement.manage
  // or ap.bills.manage.
  return holdsAny(privileges, ACTIONS[key].domain);
}

/**
 * Compares the strings exactly, including case. An empty list on either side gives false.
 */
function holdsAny(privileges: Privileges, wanted: readonly string[]): boolean {
  return wanted.some((privilege) => privileges.includes(privilege));
}

function isActionKey(key: string): key is ActionKey {
  // Looks at own keys alone, so an inherited name such as "toString" is not taken for an action.
  return Object.hasOwn(ACTIONS, key);
}

/**
 * Has to stay a function declaration: ACTIONS calls it further up while the module loads, and a
 * const would not be initialised by then.
 */
function action(label: string, targetType: DocumentKind, domain: readonly string[], href: string): WorkflowAction {
  return { label, targetType, domain, href };
}
