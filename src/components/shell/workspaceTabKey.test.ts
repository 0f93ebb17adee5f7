// Two open invoices must not share a tab, and a filter must not open another.
import { expect, test } from "vitest";
import { canonicalWorkspaceTabKey } from "./workspaceTabKey.js";

// Checks canonicalWorkspaceTabKey against a table of addresses and the keys they must give. Each
// address is split into path and query first, since the function takes them apart. The rows cover
// dropped filters, renamed parameters and folded pages: "/gl/accounts?focus=12" turns focus into
// accountId, while a partnerId without its partnerKind is dropped.
test.each([
  ["/ar/invoices?status=open&page=2", "/ar/invoices"],
  ["/ar/invoices/?invoiceId=7&status=open", "/ar/invoices?invoiceId=7"],
  ["/gl/accounts?focus=12", "/gl/accounts?accountId=12"],
  ["/gl/journals?journalId=", "/gl/journals"],
  ["/ap/expenses?source=petty&paymentId=3", "/ap/expenses?expenseId=3&source=petty"],
  // Every older page of contacts leads to the one that took their place.
  ["/crm/contacts", "/contacts"],
  ["/ar/customers", "/contacts"],
  ["/contact-center", "/contacts"],
  ["/ar/customers/12/report", "/contacts"],
  ["/ar/customers?new=1&view=customers", "/contacts?accountRole=customers&new=1&view=accounts"],
  ["/contacts?partnerId=4", "/contacts"],
  ["/settings/company/currencies", "/settings"],
  ["/settings/company/books/3/opening", "/settings/company/books/3/opening"],
  ["/contacts?partnerKind=vendor&partnerId=4", "/contacts?partnerId=4&partnerKind=vendor"],
  ["/workflows?targetId=9&actionKey=invoice.void", "/workflows?actionKey=invoice.void&targetId=9"],
  ["/customers/commercial-operations?deliveryId=5", "/customers/commercial-operations?recordId=5&tab=deliveries"],
  ["/vendors/commercial-returns?returnId=5", "/vendors/commercial-returns?recordId=5&tab=purchaseReturns"],
])("%s belongs to the tab %s", (address, key) => {
  // URL needs a base to parse a bare path; the host never reaches the key.
  const { pathname, search } = new URL(address, "http://client.invalid");
  // Whole strings are compared, so the sorted order of the parameters counts as well.
  expect(canonicalWorkspaceTabKey(pathname, search)).toBe(key);
});
