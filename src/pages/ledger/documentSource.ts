// Where an entry in the ledger comes from: the document behind it, and its page when there is one.
import { textsToTranslate, translate } from "../../i18n/useTranslate.js";
import { workspaceRoutes } from "../workspaceRoutes.js";

/**
 * Turns the reference stored on a ledger entry into a label and, where possible, a link. Type
 * arInvoice with id 42 gives "Invoice #42" and `/ar/invoices?invoiceId=42`.
 */
type Reference = { referenceType: string | null; referenceId: string | number | null };

const documents: Record<string, [page: string, parameter: string]> = {
  arInvoice: ["/ar/invoices", "invoiceId"],
  apBill: ["/ap/bills", "billId"],
  arReceipt: ["/ar/receipts", "receiptId"],
  apPayment: ["/ap/payments", "paymentId"],
};
/**
 * Types that have words here but no page above get a label without a link.
 */
const labels: Record<string, string> = textsToTranslate({
  arInvoice: "Invoice #{id}",
  apBill: "Bill #{id}",
  arReceipt: "Receipt #{id}",
  apPayment: "Payment #{id}",
  recurring: "Recurring #{id}",
  autoReversal: "Reversal of entry #{id}",
  yearEndClosing: "Year-end closing",
  openingBalance: "Opening balance",
});

/** Null for entries written by hand. */
export function documentSource({ referenceType, referenceId }: Reference): { label: string; path?: string } | null {
  // Null and empty text are tested by name, so that an id of 0 still counts as a reference.
  if (!referenceType || referenceId === null || referenceId === "") return null;
  const id = String(referenceId);
  const text = labels[referenceType];
  // An unknown type is shown as it came, for example "other #7".
  const label = text ? translate(text, { id }) : `${referenceType} #${id}`;
  const [page, parameter] = documents[referenceType] ?? [];
  // The link is given only if the workspace has a route with this path.
  const isThere = workspaceRoutes.some(({ path }) => path === page);
  return isThere ? { label, path: `${page}?${parameter}=${encodeURIComponent(id)}` } : { label };
}
