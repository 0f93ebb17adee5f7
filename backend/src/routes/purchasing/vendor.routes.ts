// What can be asked about vendors.
import { balances, statement } from "../../controllers/sales/partyStatement.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * Both routes only read, behind one privilege. Their handlers come from the controller that
 * customers use too, told apart by the word "vendor".
 */
const privilege = "vendors.manage";

export const vendorRoutes = routeTable([
  { method: "get", path: "/vendors/balances", privilege, handler: balances("vendor") },
  { method: "get", path: "/vendors/:id/statement", privilege, handler: statement("vendor") },
]);
