// Whether the company of the selected book is ready for postings.
import { setupAccounts } from "../../controllers/frame/setup.controller.js";
import { routeTable } from "../routeTable.js";

export const setupRoutes = routeTable([
  { method: "get", path: "/setup-accounts", privilege: "settings.manage", handler: setupAccounts },
]);
