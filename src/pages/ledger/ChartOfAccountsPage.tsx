// The chart of accounts: what the company keeps its books in. Each account opens its ledger.
import { useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { DataTable } from "../../design-system/DataTable.js";
import { AddIcon, EditIcon, LedgerIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { AccountLedgerPage } from "./AccountLedgerPage.js";
import { type AccountForm, AccountWindow, accountForm, blankAccount } from "./AccountWindow.js";
import { type Account, accountPath, accountTypes, useChartOfAccounts } from "./accounts.js";
import { saveAccountEdits } from "./saveAccountEdits.js";

export function ChartOfAccountsPage() {
  const { search } = useLocation();
  const accountId = Number(new URLSearchParams(search).get("accountId"));
  return accountId > 0 ? <AccountLedgerPage key={accountId} id={accountId} /> : <AccountList />;
}

function AccountList() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const { search } = useLocation();
  const mayChange = userHasPrivilege(useCurrentUser(), "settings.manage");
  const { data: accounts, error, refetch } = useChartOfAccounts();
  const [opened, setOpened] = useState<AccountForm | null>(() =>
    new URLSearchParams(search).get("new") === "1" && mayChange ? blankAccount() : null,
  );
  /** Marked in the list, so that the eye finds it. */
  const [lastSavedId, setLastSavedId] = useState<number | null>(null);
  const editable = mayChange || undefined;
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("General ledger")}
        title={translate("Chart of accounts")}
        actions={[
          mayChange && { label: translate("New account"), icon: AddIcon, onClick: () => setOpened(blankAccount()) },
        ]}
      />
      <DataTable<Account>
        tableId="chart-of-accounts"
        rows={accounts}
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
            ? [{ label: translate("Edit"), icon: EditIcon, onClick: () => setOpened(accountForm(account)) }]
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
        ]}
      />
      {opened && (
        <AccountWindow
          start={opened}
          accounts={accounts ?? []}
          onSaved={({ id }) => setLastSavedId(id)}
          onClose={() => setOpened(null)}
        />
      )}
    </PageShell>
  );
}
