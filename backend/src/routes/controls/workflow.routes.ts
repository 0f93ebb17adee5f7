// Approvals: who configures them, asks for them and gives them. Which documents and steps a person reaches, the services decide.
import * as workflow from "../../controllers/controls/workflow.controller.js";
import { requireAnyPrivilege } from "../../middleware/privileges.middleware.js";
import { type Route, routeTable } from "../routeTable.js";

/**
 * Holding any one of these is enough to reach the workflow routes. The list is wide because people
 * who handle invoices, payments or purchases also meet approvals in their work.
 */
const anyPrivilege = [
  ...["workflow.read", "workflow.request", "workflow.approve", "workflow.configure", "settings.manage"],
  ...["customers.manage", "ar.invoices.manage", "ap.bills.manage", "ap.payments.manage", "procurement.manage"],
  "gl.manage",
];
/**
 * A second, narrower check for single routes, on top of the wide one. Somebody with only
 * `gl.manage` can list policies but is stopped here when creating or changing one.
 */
const configuring = [requireAnyPrivilege(["workflow.configure", "settings.manage"])];
const deciding = [requireAnyPrivilege(["workflow.approve", "settings.manage"])];

/**
 * The type leaves out `anyPrivilege`, so an entry can't state its own: the common list is spread
 * over each route at the end and would replace it anyway. Narrower demands go into `before`.
 */
const routes: Omit<Route, "anyPrivilege">[] = [
  { method: "get", path: "/catalogs", handler: workflow.catalogs },
  { method: "get", path: "/targets", handler: workflow.targets },
  { method: "get", path: "/policies", handler: workflow.listPolicies },
  { method: "post", path: "/policies", before: configuring, handler: workflow.createPolicy },
  { method: "patch", path: "/policies/:id", before: configuring, handler: workflow.changePolicy },
  { method: "get", path: "/requests", handler: workflow.listRequests },
  { method: "post", path: "/requests", handler: workflow.requestApproval },
  { method: "get", path: "/requests/:id", handler: workflow.requestDetail },
  { method: "post", path: "/requests/:id/decide", before: deciding, handler: workflow.decide },
];

export const workflowRoutes = routeTable(routes.map((route) => ({ ...route, anyPrivilege })));
