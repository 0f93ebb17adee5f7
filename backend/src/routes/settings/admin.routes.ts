// The administration console: what can be asked there, and who may ask it.
import * as systemHealth from "../../controllers/frame/systemHealth.controller.js";
import { routeTable } from "../routeTable.js";

export const adminRoutes = routeTable([
  { method: "get", path: "/admin/error-log", privilege: "audit.read", handler: systemHealth.getErrorLog },
  { method: "get", path: "/admin/system-health", privilege: "audit.read", handler: systemHealth.getSystemHealth },
]);
