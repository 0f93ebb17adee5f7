// What can be asked about customers. "/customers/balances" stands before the paths that begin with a customer's number.
import { balances, statement } from "../../controllers/sales/partyStatement.controller.js";
import { routeTable } from "../routeTable.js";

const privilege = "customers.manage";

export const customerRoutes = routeTable([
  { method: "get", path: "/customers/balances", privilege, handler: balances("customer") },
  { method: "get", path: "/customers/:id/statement", privilege, handler: statement("customer") },
]);
