// Decides when two addresses are the same piece of work, and so the same tab: filters do not matter, records do.
import { isPathUnder } from "../../lib/pathPrefix.js";

/** Which parameters name a record on each page. */
const recordParameters: Record<string, readonly string[]> = {
  "/ar/invoices": ["invoiceId"],
  "/ar/receipts": ["receiptId"],
  "/ap/bills": ["billId"],
  "/ap/payments": ["paymentId"],
  "/ap/expenses": ["expenseId"],
  "/gl/accounts": ["accountId"],
  "/gl/journals": ["journalId"],
  "/inventory": ["productId"],
  "/settings/backup": ["bookId"],
  "/contacts": ["customerId", "vendorId", "partyId", "partnerId", "partnerKind"],
  "/workflows": ["requestId"],
  "/tasks": ["taskId"],
  "/support": ["ticketId"],
  "/marketing/campaigns": ["campaignId"],
  "/customers/pipeline": ["leadId"],
  "/crm/opportunities": ["opportunityId"],
  "/crm/activities": ["activityId"],
};

/** Other names that links give the same record. */
const otherNames: Record<string, readonly string[]> = { expenseId: ["paymentId", "id"] };

/** Returns and deliveries share a page and are told apart by its own tabs. */
const documentPages: Record<string, { tabs: readonly string[]; returns: string }> = {
  "/customers/commercial-operations": { tabs: ["deliveries", "salesReturns"], returns: "salesReturns" },
  "/vendors/commercial-returns": { tabs: ["purchaseReturns"], returns: "purchaseReturns" },
};

export function canonicalWorkspaceTabKey(pathname = "/", search = ""): string {
  const path = pathname.replace(/(.)\/+$/, "$1") || "/";
  if (/^\/(ar\/customers|ap\/vendors)\/\d+\/report$/.test(path)) return "/contacts";
  const query = new URLSearchParams(search);
  const folded = isSettingsPage(path) ? "/settings" : foldContactPages(path, query);
  const kept = new URLSearchParams();
  const keep = (name: string, value: string | null | undefined) => value && kept.set(name, value);

  if (query.get("new") === "1") keepNewRecord(folded, query, keep);
  for (const name of recordParameters[folded] ?? []) {
    const names = [name, ...(otherNames[name] ?? []), ...(name.endsWith("Id") ? ["focus"] : [])];
    keep(name, names.map((other) => query.get(other)).find(Boolean));
  }
  if (kept.has("expenseId") && query.get("source") === "petty") keep("source", "petty");
  if (folded === "/workflows" && !kept.has("requestId") && query.get("actionKey") && query.get("targetId")) {
    keep("actionKey", query.get("actionKey"));
    keep("targetId", query.get("targetId"));
  }
  keepDocument(folded, query, keep);
  if (!kept.has("partnerId") || !kept.has("partnerKind")) {
    kept.delete("partnerId");
    kept.delete("partnerKind");
  }
  kept.sort();
  const text = kept.toString();
  return text ? `${folded}?${text}` : folded;
}

/**
 * People look through the settings in one tab, and in one frame. Opening balances and the backup of a book are work of
 * their own.
 */
export function isSettingsPage(path: string): boolean {
  return isPathUnder(path, "/settings") && !path.endsWith("/opening") && path !== "/settings/backup";
}

type Keep = (name: string, value: string | null | undefined) => unknown;

/** Customers, suppliers and other contacts have moved to one page, while old links go on working. */
function foldContactPages(path: string, query: URLSearchParams): string {
  if (path === "/ar/customers" || path === "/ap/vendors") {
    const view = query.get("view") ?? "";
    const isRole = ["all", "customers", "vendors"].includes(view);
    query.set("accountRole", isRole ? view : path === "/ap/vendors" ? "vendors" : "all");
    query.set("view", "accounts");
    return "/contacts";
  }
  if (path === "/contact-center") {
    const type = query.get("type") ?? "";
    if (query.get("contact") === "1" || query.get("new") === "1") query.set("view", "registration");
    else {
      query.delete("view");
      if (["customer", "vendor"].includes(type)) query.set("role", type);
    }
    return "/contacts";
  }
  return path === "/crm/contacts" ? "/contacts" : path;
}

function keepNewRecord(path: string, query: URLSearchParams, keep: Keep): void {
  keep("new", "1");
  if (path !== "/contacts") return;
  const view = query.get("view") ?? "";
  const accountRole = query.get("accountRole") ?? "";
  if (["accounts", "registration"].includes(view)) keep("view", view);
  if (view === "accounts" && ["customers", "vendors"].includes(accountRole)) keep("accountRole", accountRole);
}

function keepDocument(path: string, query: URLSearchParams, keep: Keep): void {
  const page = documentPages[path];
  if (!page) return;
  const tab = query.get("tab") ?? "";
  const recordId = query.get("recordId") ?? "";
  const [chosenTab, chosenId] =
    page.tabs.includes(tab) && /^\d+$/.test(recordId)
      ? [tab, recordId]
      : page.tabs.includes("deliveries") && query.get("deliveryId")
        ? ["deliveries", query.get("deliveryId")]
        : [page.returns, query.get("returnId")];
  if (!chosenId) return;
  keep("tab", chosenTab);
  keep("recordId", chosenId);
}
