// What can be asked of the general ledger. The first path that fits wins, so those with a fixed word stand before ":id".
import * as gl from "../../controllers/ledger/gl.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * The right for looking at the books: reports, periods, accounts, the register and the list of
 * recurring journals.
 */
const read = "reports.view";
/**
 * The right for whatever writes journals, whether by hand, by reversal or from a recurring one.
 * The list of pending reversals also asks for it, although it only reads.
 */
const manage = "gl.manage";
/**
 * The right for changing the frame in which others post: the chart of accounts and the locks on
 * periods. Holding "gl.manage" is therefore not enough to reopen a locked month.
 */
const configure = "settings.manage";

/**
 * Only the posting of a journal is marked idempotent, so a repeated request to another path is
 * handled as a new one. "/gl/recurring/run-due" cannot be mistaken for an id, because the paths
 * with ":id" there use other methods. A new route with a bare ":id" under "/gl/journals" and the
 * method get would have to stand below "pending-reversals".
 */
export const glRoutes = routeTable([
  { method: "get", path: "/gl/trial-balance", privilege: read, handler: gl.trialBalance },

  { method: "get", path: "/gl/periods", privilege: read, handler: gl.listPeriods },
  { method: "get", path: "/gl/fiscal-years", privilege: read, handler: gl.listFiscalYears },
  { method: "put", path: "/gl/periods/:periodName/lock", privilege: configure, handler: gl.updatePeriodLock },
  { method: "get", path: "/gl/periods/:periodName/book-locks", privilege: read, handler: gl.listPeriodBookLocks },

  { method: "get", path: "/gl/chart-of-accounts", privilege: read, handler: gl.chartOfAccounts },
  { method: "post", path: "/gl/chart-of-accounts", privilege: configure, handler: gl.createAccount },
  { method: "put", path: "/gl/chart-of-accounts/:id", privilege: configure, handler: gl.updateAccount },
  { method: "get", path: "/gl/accounts", privilege: read, handler: gl.postingAccounts },
  { method: "get", path: "/gl/accounts/:id/rorovi", privilege: read, handler: gl.accountRorovi },

  { method: "get", path: "/gl/journals", privilege: read, handler: gl.listJournals },
  // Sent again after a lost answer, this must not post a second journal.
  { method: "post", path: "/gl/journals", privilege: manage, idempotent: true, handler: gl.writeJournal },
  { method: "put", path: "/gl/journals/:id/post", privilege: manage, handler: gl.postDraft },
  { method: "get", path: "/gl/journals/pending-reversals", privilege: manage, handler: gl.pendingReversals },
  { method: "post", path: "/gl/journals/trigger-auto-reversals", privilege: manage, handler: gl.runReversals },

  { method: "get", path: "/gl/aging", privilege: read, handler: gl.aging },
  { method: "get", path: "/gl/finance-kpis", privilege: read, handler: gl.financeKpis },
  { method: "get", path: "/gl/subledger-reconciliation", privilege: read, handler: gl.subledgerReconciliation },
  { method: "get", path: "/gl/suspense-balances", privilege: read, handler: gl.suspenseBalances },

  { method: "get", path: "/gl/recurring", privilege: read, handler: gl.listRecurring },
  { method: "post", path: "/gl/recurring", privilege: manage, handler: gl.createRecurring },
  { method: "put", path: "/gl/recurring/:id/status", privilege: manage, handler: gl.setRecurringStatus },
  { method: "delete", path: "/gl/recurring/:id", privilege: manage, handler: gl.deleteRecurring },
  { method: "post", path: "/gl/recurring/run-due", privilege: manage, handler: gl.runRecurring },
]);
