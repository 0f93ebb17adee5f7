// The administration console: what can be asked there, and who may ask it.
import * as recycleBin from "../../controllers/backup/recycleBin.controller.js";
import { checkSegregationOfDuties } from "../../controllers/controls/segregationOfDuties.controller.js";
import * as audit from "../../controllers/frame/audit.controller.js";
import * as gdpr from "../../controllers/frame/gdpr.controller.js";
import * as systemHealth from "../../controllers/frame/systemHealth.controller.js";
import * as chartFile from "../../controllers/ledger/chartFile.controller.js";
import { getChangelog } from "../../controllers/platform/changelog.controller.js";
import * as maintenance from "../../controllers/settings/maintenance.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * Gives each console request a path, a privilege and a handler; routeTable then puts the privilege
 * check before the handler. Reading the audit trail, anchoring it, and looking at errors, system
 * health or the recycle bin take audit.read, while restoring or purging something from the bin
 * takes system.configure. So do personal data, the chart of accounts and the demo data. The two
 * cleaning jobs have maintenance.run to themselves, and the check of duties goes with
 * users.manage. The changelog names no privilege, which leaves it open to every signed-in user.
 * Paths are written with their /admin, because the router is mounted at "/".
 */
export const adminRoutes = routeTable([
  { method: "get", path: "/admin/audit-events", privilege: "audit.read", handler: audit.getAuditEvents },
  { method: "get", path: "/admin/audit-export", privilege: "audit.read", handler: audit.exportAuditCsv },
  { method: "post", path: "/admin/audit-anchor", privilege: "audit.read", handler: audit.anchorAudit },
  { method: "get", path: "/admin/error-log", privilege: "audit.read", handler: systemHealth.getErrorLog },
  { method: "get", path: "/admin/system-health", privilege: "audit.read", handler: systemHealth.getSystemHealth },
  { method: "get", path: "/admin/changelog", handler: getChangelog },
  { method: "get", path: "/admin/gdpr/export", privilege: "system.configure", handler: gdpr.exportPerson },
  { method: "post", path: "/admin/gdpr/erase", privilege: "system.configure", handler: gdpr.erasePerson },
  {
    method: "get",
    path: "/admin/export/chart-of-accounts",
    privilege: "system.configure",
    handler: chartFile.exportChart,
  },
  {
    method: "post",
    path: "/admin/import/chart-of-accounts",
    privilege: "system.configure",
    handler: chartFile.importChart,
  },
  { method: "get", path: "/admin/demo-status", privilege: "system.configure", handler: maintenance.getDemoStatus },
  { method: "post", path: "/admin/seed-demo", privilege: "system.configure", handler: maintenance.seedDemoData },
  {
    method: "post",
    path: "/admin/cleanup-junk-files",
    privilege: "maintenance.run",
    handler: maintenance.cleanupJunkFiles,
  },
  {
    method: "post",
    path: "/admin/resync-partner-names",
    privilege: "maintenance.run",
    handler: maintenance.resyncPartnerNames,
  },
  { method: "get", path: "/admin/recycle-bin", privilege: "audit.read", handler: recycleBin.list },
  {
    method: "post",
    path: "/admin/recycle-bin/:id/restore",
    privilege: "system.configure",
    handler: recycleBin.restore,
  },
  { method: "post", path: "/admin/recycle-bin/:id/purge", privilege: "system.configure", handler: recycleBin.purge },
  { method: "post", path: "/admin/sod-check", privilege: "users.manage", handler: checkSegregationOfDuties },
]);
