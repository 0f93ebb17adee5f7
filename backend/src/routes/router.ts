// Every route of the API, in the order in which they are tried.
//
// Each domain adds its routers here, one line below the comment that names their paths:
//   at("/", import("./assets/fixedAsset.routes.js")),
// A router mounted at "/" answers only the paths of its comment. The order is fixed: some paths begin alike.
import { Router } from "express";

const routers: readonly Mounted[] = [
  // /api/v1: other programs
  // /admin/connected-websites
  // /scim/v2
  // /ai
  // /ai-agent
  // /ai-bookkeeper
  // /products
  // /customers
  at("/", import("./sales/customer.routes.js")),
  // /contacts
  at("/", import("./contacts/contactDirectory.routes.js")),
  // /contact-center, /admin/marketing-activity
  at("/", import("./contacts/marketingContacts.routes.js")),
  // /sales
  // /service-orders
  // /payments
  // /vendors, /ap-bills, /ap-payments, /ar-receipts, /bank-accounts, /expenses, /petty-cash-expenses, /trading-partners,
  // /inventory/…, /reports/safe-…, /reports/daily-pnl, /reports/close-status, /reports/operational-data,
  // /sales-workflow, /purchases-workflow, /payroll-workflow
  at("/", import("./purchasing/vendor.routes.js")),
  // /banking
  // /departments, /workspace-list, /reports/hub-metrics
  // /university
  // /supermarket
  // /parts-shop
  // /auth, /setup, /settings, /tax/codes, /admin/security-dashboard
  at("/", import("./identity/security.routes.js")),
  at("/", import("./ledger/moneySettings.routes.js")),
  at("/", import("./settings/company.routes.js")),
  // /auth/identity
  // /email, /admin/email, /settings/company-email, /settings/me/email-notifications
  at("/", import("./messaging/email.routes.js")),
  // /gl, /reports, /sales/invoices/:id/ubl, /assets/:id/depreciation-schedule
  at("/", import("./ledger/gl.routes.js")),
  at("/", import("./ledger/fxRevaluation.routes.js")),
  // /books, /accounting-books
  at("/", import("./books/book.routes.js")),
  // /gl/budgets
  // /gl/spending-plans
  // /zakat
  // /gl/projects
  // /assets
  // /leases
  // /allocations
  // /compliance/control-cycles, /compliance/control-results
  // /compliance/anomaly-policy, /compliance/transaction-exceptions
  at("/", import("./controls/anomalyDetection.routes.js")),
  // /compliance/pbc-requests, /compliance/audit-export
  at("/", import("./controls/auditorWorkspace.routes.js")),
  // /compliance/xbrl
  // /expense-reports
  // /payment-runs
  // /vendors/:vendorId/bank-accounts
  // /banking/feed-connections
  // /cash-counts
  // /sales/recurring-invoices
  // /collections
  // /crm: leads and opportunities
  // /crm: the rest
  // /business-flow
  // /purchase-requisitions
  // /procurement
  // /intelligence
  // /notifications
  at("/notifications", import("./messaging/notification.routes.js")),
  // /warehouse-workspace
  // /workplace
  // /workflows
  at("/workflows", import("./controls/workflow.routes.js")),
  // /commercial
  // /sales/deliveries, /sales/price-lists, /sales/targets, /sales/commission-rules, /sales/commissions, /sales/returns,
  // /purchase/returns, /purchase/item-receipts
  // /bank/reconcile
  // /controls/approvals
  at("/", import("./controls/approval.routes.js")),
  // /admin
  at("/", import("./settings/admin.routes.js")),
  // /setup-accounts
  at("/", import("./frame/setup.routes.js")),
  // /desktop/setup, /desktop/search, /search
  at("/", import("./settings/search.routes.js")),
  // /dashboard
  at("/", import("./reporting/dashboard.routes.js")),
  // /android/widgets
  // /annotations
  at("/", import("./ledger/annotations.routes.js")),
  // /inventory/valuation, /inventory/valuation-report, /inventory/products/:productId/costing-method
  // /entities, /intercompany/transactions, /reports/consolidated
  // /treasury
  // /tax/jurisdictions, /tax/nexus, /tax/filing
  // /ar/invoices/:id/e-invoice
];

export const router = Router({ caseSensitive: true });
for (const { path, routes } of routers) {
  for (const found of Object.values(await routes)) router.use(path, found);
}

type Mounted = { path: string; routes: Promise<Record<string, Router>> };

function at(path: string, routes: Promise<Record<string, Router>>): Mounted {
  return { path, routes };
}
