// One search for everything, under the two addresses by which clients know it.
import { unifiedSearch } from "../../controllers/settings/search.controller.js";
import { routeTable } from "../routeTable.js";

const anyPrivilege = [
  ...["dashboard.view", "reports.view", "customers.manage", "vendors.manage", "products.manage"],
  ...["ar.invoices.manage", "ar.receipts.manage", "ap.bills.manage", "ap.payments.manage"],
  ...["crm.read", "contacts.register", "workplace.read", "workplace.manage", "tasks.manage"],
];

export const searchRoutes = routeTable([
  { method: "get", path: "/desktop/search", anyPrivilege, handler: unifiedSearch },
  { method: "get", path: "/search", anyPrivilege, handler: unifiedSearch },
]);
