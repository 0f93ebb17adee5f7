// The pages of the general ledger.
import { AccountsIcon, BalanceIcon, DateIcon, JournalIcon, RecurringIcon } from "../../design-system/icons.js";
import { textToTranslate } from "../../i18n/useTranslate.js";
import type { WorkspaceRoute } from "../workspaceRoutes.js";

/**
 * Lists the ledger's pages as data: path, privilege, label and place in the navigation. Each page
 * is a function that imports its module only when called and picks the named component out of it,
 * so this list can be loaded without the pages themselves. The privilege for a page stands apart
 * from the createPrivilege for adding something to it.
 */
export const routes: WorkspaceRoute[] = [
  {
    path: "/gl/journals",
    // journalPath in journals.ts writes this same path with a journalId behind it, so the two must
    // change together.
    page: async () => (await import("./JournalEntriesPage.js")).JournalEntriesPage,
    privilege: "reports.view",
    label: textToTranslate("Journal entries"),
    navigation: {
      area: "ledger",
      icon: JournalIcon,
      createLabel: textToTranslate("New journal entry"),
      createPrivilege: "gl.manage",
    },
  },
  {
    path: "/gl/accounts",
    // Reading the accounts takes reports.view, but adding one takes settings.manage, not the
    // gl.manage that journal entries ask for.
    page: async () => (await import("./ChartOfAccountsPage.js")).ChartOfAccountsPage,
    privilege: "reports.view",
    label: textToTranslate("Chart of accounts"),
    navigation: {
      area: "ledger",
      icon: AccountsIcon,
      createLabel: textToTranslate("New account"),
      createPrivilege: "settings.manage",
    },
  },
  {
    path: "/gl/recurring",
    page: async () => (await import("./RecurringJournalsPage.js")).RecurringJournalsPage,
    privilege: "reports.view",
    label: textToTranslate("Recurring journals"),
    navigation: {
      area: "ledger",
      icon: RecurringIcon,
      createLabel: textToTranslate("New recurring journal"),
      createPrivilege: "gl.manage",
    },
  },
  {
    path: "/gl/reports",
    // Nothing is created on this page, so its navigation has neither createLabel nor
    // createPrivilege.
    page: async () => (await import("./LedgerReportsPage.js")).LedgerReportsPage,
    privilege: "reports.view",
    label: textToTranslate("Trial balance"),
    navigation: { area: "ledger", icon: BalanceIcon },
  },
  {
    path: "/settings/company/fiscal-calendar",
    // The path lies under settings, yet the navigation puts the page in the ledger area; the
    // settings block describes it under the company category as well. Here settings.manage is
    // needed for the page itself.
    page: async () => (await import("./FiscalCalendarPage.js")).FiscalCalendarPage,
    privilege: "settings.manage",
    label: textToTranslate("Fiscal calendar"),
    navigation: { area: "ledger", icon: DateIcon },
    settings: {
      category: "company",
      icon: DateIcon,
      description: textToTranslate("When the company's years begin, and the years that its books have."),
      scope: "company",
    },
  },
];
