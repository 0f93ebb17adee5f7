// What an outside auditor works with, and who may hand it out.
import { exportJournalPopulation } from "../../controllers/frame/auditExport.controller.js";
import { routeTable } from "../routeTable.js";

export const auditorWorkspaceRoutes = routeTable([
  {
    method: "get",
    path: "/compliance/audit-export/journal-population",
    anyPrivilege: ["audit.read", "pbc.manage", "pbc.respond"],
    handler: exportJournalPopulation,
  },
]);
