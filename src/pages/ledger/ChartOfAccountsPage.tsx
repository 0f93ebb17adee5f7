// The chart of accounts: what the company keeps its books in. Each account opens its ledger.
import { useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { DataTable } from "../../design-system/DataTable.js";
import { AddIcon, EditIcon, LedgerIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useOpenedWindow } from "../../design-system/useOpenedWindow.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useLayoutMode } from "../../lib/layoutMode.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { useNewRecordRequest } from "../../lib/useNewRecordRequest.js";
import { AccountLedgerPage } from "./AccountLedgerPage.js";
import { type AccountForm, AccountWindow, accountForm, blankAccount } from "./AccountWindow.js";
import { accountPath, accountTypes, useAccountBalances, useChartOfAccounts } from "./accounts.js";
import { saveAccountEdits } from "./saveAccountEdits.js";

/**
 * The address decides what stands here, so an account's ledger can be linked to and reached with
 * the browser's back button.
 */
export function ChartOfAccountsPage() {
  const { search } = useLocation();
  // Number turns a missing parameter into 0 and a word into NaN. Neither is greater than 0, so
  // both lead to the list, while accountId=12 opens account 12.
  const accountId = Number(new URLSearchParams(search).get("accountId"));
  // The key makes React build a new page when the account changes, so nothing typed or chosen in
  // one ledger carries over into the next.
  return accountId > 0 ? <AccountLedgerPage key={accountId} id={accountId} /> : <AccountList />;
}

function AccountList() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const request = useNewRecordRequest();
  // The one test behind all changes here: the button for a new account, the Edit action, writing
  // in the cells, and the window opened by a request.
  const mayChange = userHasPrivilege(useCurrentUser(), "settings.manage");
  const { data: accounts, error, refetch } = useChartOfAccounts();
  // Balances come apart from the accounts and are joined to them by id when the rows are built. An
  // account without one in the map still has its row, with the balance undefined.
  const balances = useAccountBalances();
  // When the page was reached with a request for a new record, the window starts with a blank
  // account, but only for a user who may change accounts; null leaves it closed. The key of the
  // opened content is also the React key of the window, so content under another key gets a form
  // of its own.
  const { opened, open, close } = useOpenedWindow<AccountForm>(() =>
    request.isAsked && mayChange ? blankAccount() : null,
  );
  /** Marked in the list, so that the eye finds it. */
  const [lastSavedId, setLastSavedId] = useState<number | null>(null);
  // On a phone the two lines of a record say more than cells to write in.
  const isNarrow = useLayoutMode() === "compact";
  // False becomes undefined here, so the columns are given either true or nothing. On a phone the
  // cells are not for writing, but the Edit action of a row depends on the privilege alone and
  // still opens the window.
  const editable = (mayChange && !isNarrow) || undefined;
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("General ledger")}
        title={translate("Chart of accounts")}
        actions={[mayChange && { label: translate("New account"), icon: AddIcon, onClick: () => open(blankAccount()) }]}
      />
      <DataTable
        tableId="chart-of-accounts"
        rows={accounts?.map((account) => ({ ...account, balance: balances.get(account.id) }))}
        error={error}
        onRetry={refetch}
        searchPlaceholder={translate("Search code or name")}
        quickFilters={[
          { key: "active", label: translate("In use"), matches: ({ isActive }) => isActive },
          { key: "retired", label: translate("Retired"), matches: ({ isActive }) => !isActive, counted: true },
        ]}
        defaultSort={{ key: "code", dir: "asc" }}
        onOpen={({ id }) => navigate(accountPath(id))}
        rowActions={(account) => [
          { label: translate("Open ledger"), icon: LedgerIcon, to: accountPath(account.id) },
          ...(mayChange
            ? [{ label: translate("Edit"), icon: EditIcon, onClick: () => open(accountForm(account)) }]
            : []),
        ]}
        rowClassName={({ id }) => (id === lastSavedId ? "bg-accent-soft!" : undefined)}
        onSaveEdits={mayChange ? (edits) => saveAccountEdits(accounts ?? [], edits) : undefined}
        columns={[
          { key: "code", header: translate("Code"), editable, emphasis: "strong", mobileRole: "secondary" },
          { key: "name", header: translate("Name"), editable, mobileRole: "primary" },
          {
            key: "type",
            header: translate("Type"),
            editable,
            editType: "select",
            groupable: true,
            editOptions: Object.entries(accountTypes).map(([value, text]) => ({ value, label: translate(text) })),
          },
          { key: "isPosting", header: translate("Takes postings"), type: "boolean", editable, editType: "toggle" },
          { key: "isActive", header: translate("In use"), type: "boolean", editable, editType: "toggle" },
          { key: "balance", header: translate("Balance"), type: "money" },
        ]}
      />
      {opened && (
        <AccountWindow
          key={opened.key}
          start={opened.content}
          accounts={accounts ?? []}
          onSaved={({ id }) => setLastSavedId(id)}
          onClose={() => {
            // Both steps belong together: the first takes the window away, the second ends the
            // request that may have opened it. They also run when the window was opened from the
            // button or from a row.
            close();
            request.finish();
          }}
        />
      )}
    </PageShell>
  );
}
