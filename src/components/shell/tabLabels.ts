// What a tab is called before its page has said more: "Invoice #12", or the name of the page.
import { matchPath } from "react-router";
import { textToTranslate, translate } from "../../i18n/useTranslate.js";
import { workspaceRoutes } from "../../pages/workspaceRoutes.js";
import type { WorkspaceTab } from "./tabs.js";

/**
 * These pages can show either kind of partner, so the parameters decide between customer and
 * supplier, not the path.
 */
const contacts = ["/contacts", "/ar/customers", "/ar/contacts", "/ap/vendors"];

/** Pages, the parameter that names a record there, and what the record is called. The first that applies counts. */
const records: readonly [paths: readonly string[], parameters: readonly string[], text: string, partner?: string][] = [
  [["/ar/invoices"], ["invoiceId"], textToTranslate("Invoice #{id}")],
  [["/ap/bills"], ["billId"], textToTranslate("Bill #{id}")],
  [["/ar/receipts"], ["receiptId"], textToTranslate("Receipt #{id}")],
  [["/ap/payments"], ["paymentId"], textToTranslate("Payment #{id}")],
  [["/ap/expenses"], ["expenseId", "paymentId", "id"], textToTranslate("Expense #{id}")],
  [["/gl/accounts"], ["accountId"], textToTranslate("Account #{id}")],
  [["/gl/journals"], ["journalId"], textToTranslate("Journal #{id}")],
  [["/inventory"], ["productId"], textToTranslate("Product #{id}")],
  [["/settings/backup"], ["bookId"], textToTranslate("Book backup #{id}")],
  [contacts, ["customerId"], textToTranslate("Customer #{id}"), "customer"],
  [contacts, ["vendorId"], textToTranslate("Supplier #{id}"), "vendor"],
  [["/contacts"], ["partyId"], textToTranslate("Contact #{id}")],
];

/**
 * Each pattern must call its parameter id, since routeTabLabel reads that name alone. A pattern
 * has to fit the whole path: "/ar/customers/4/report" becomes "Customer report #4", while
 * "/ar/customers/4" does not match it.
 */
const paths: readonly [pattern: string, text: string][] = [
  ["/product/:id", textToTranslate("Product #{id}")],
  ["/ar/customers/:id/report", textToTranslate("Customer report #{id}")],
  ["/ap/vendors/:id/report", textToTranslate("Supplier report #{id}")],
  ["/inventory/warehouses/:id", textToTranslate("Warehouse #{id}")],
  ["/settings/books/:id/opening", textToTranslate("Opening balances #{id}")],
  ["/settings/company/books/:id/opening", textToTranslate("Opening balances #{id}")],
];

/**
 * Goes from the most specific name to the least: the label the tab already has, a record's number,
 * the text for a new record, the name of the page, and at last the bare path. A record's number
 * therefore wins even where the address also says new=1.
 */
export function tabLabelOf({ label, location: { pathname, search } }: WorkspaceTab): string {
  if (label) return label;
  const derived = recordTabLabel(search, pathname) ?? routeTabLabel(pathname);
  if (derived) return derived;
  // The first matching route counts, so the order of workspaceRoutes matters where two patterns
  // fit one path.
  const route = workspaceRoutes.find(({ path }) => matchPath(path, pathname));
  const createLabel = new URLSearchParams(search).get("new") === "1" && route?.navigation?.createLabel;
  if (createLabel) return translate(createLabel);
  return route ? translate(route.label) : pathname;
}

/**
 * Unlike the patterns of routeTabLabel, the path must equal a listed page exactly.
 * "/ap/expenses?paymentId=7" has no expenseId, so the second parameter gives "Expense #7".
 */
export function recordTabLabel(search: string, pathname: string): string | null {
  const query = new URLSearchParams(search);
  for (const [pages, parameters, text, partner] of records) {
    if (!pages.includes(pathname)) continue;
    // A partnerId counts only in the row of its own kind. For
    // "/contacts?partnerKind=vendor&partnerId=8" the customer row finds nothing and the supplier
    // row gives "Supplier #8".
    const partnerId = partner && query.get("partnerKind") === partner ? query.get("partnerId") : null;
    // Parameters are tried in their listed order, and one that is present but empty is passed over
    // like a missing one. The partner's number is the last resort.
    const id = parameters.map((name) => query.get(name)).find(Boolean) ?? partnerId;
    // Without a number the search goes on, because a later row may name the same page; "/contacts"
    // stands in three of them.
    if (id) return translate(text, { id });
  }
  return null;
}

export function routeTabLabel(pathname: string): string | null {
  for (const [pattern, text] of paths) {
    const id = matchPath(pattern, pathname)?.params.id;
    if (id) return translate(text, { id });
  }
  return null;
}
