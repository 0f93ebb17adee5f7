// Sensitive actions that two people must agree on.
import * as approvals from "../../controllers/controls/approval.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * One constant for the whole table, so listing, asking and approving are open to the same people.
 * Changing it moves all three together.
 */
const privilege = "settings.manage";

export const approvalRoutes = routeTable([
  { method: "get", path: "/controls/approvals", privilege, handler: approvals.listApprovals },
  { method: "post", path: "/controls/approvals", privilege, handler: approvals.createApproval },
  { method: "post", path: "/controls/approvals/:id/approve", privilege, handler: approvals.approveApproval },
]);
