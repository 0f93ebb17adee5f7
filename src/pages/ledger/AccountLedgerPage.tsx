// The ledger of one account: each posted line, the balance after it, and the document behind it.
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { Link, useNavigate } from "react-router";
import { AccountRoroviNotice, type RoroviCompleteness } from "../../components/AccountRoroviNotice.js";
import { FxAmount } from "../../components/FxAmount.js";
import { Money } from "../../components/Money.js";
import { type Period, PeriodSelector } from "../../components/PeriodSelector.js";
import { useWorkspaceTabLabel } from "../../components/shell/useWorkspaceTabs.js";
import { DataTable } from "../../design-system/DataTable.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { localDate } from "../../lib/localDate.js";
import { type AccountType, accountTypes } from "./accounts.js";
import { documentSource } from "./documentSource.js";
import { journalPath } from "./journals.js";

/**
 * Fetches the lines of one account for a chosen period and shows them in a table with the balance
 * after each. The period and the account id make up both the request and the key under which its
 * answer is kept, so changing either asks the server again. Heading, tab label and export name
 * come from the same answer and do without it until it arrives. Rows open their journal, and a row
 * may also link to the document it came from.
 */
type LedgerRow = {
  lineId: number;
  journalId: number;
  entryNumber: string;
  postingDate: string;
  description: string | null;
  memo: string | null;
  referenceType: string | null;
  referenceId: string | null;
  debit: number;
  credit: number;
  currencyCode: string;
  fxRate: number | null;
  baseDebit: number | null;
  baseCredit: number | null;
  /**
   * Comes with the row from the server; nothing on this page adds it up.
   */
  runningBalance: number | null;
};
type AccountLedger = RoroviCompleteness & {
  account: { id: number; code: string; name: string; type: AccountType };
  /**
   * The currency of the closing balance. It is also handed to each amount along with the row's
   * base figure.
   */
  baseCode: string;
  /**
   * Null leaves the figure out of the heading. A balance of 0 is still shown, because the test
   * there is for null and not for falsehood.
   */
  closingBalance: number | null;
  rows: LedgerRow[];
};

/** The most lines that the server gives at once. */
const mostLines = 5000;

export function AccountLedgerPage({ id }: { id: number }) {
  const translate = useTranslate();
  const navigate = useNavigate();
  // An empty `from` means no first day: everything up to today. In that case the last column is
  // headed as a balance.
  const [period, setPeriod] = useState<Period>({ from: "", to: localDate() });
  const query = new URLSearchParams({ toDate: period.to, limit: String(mostLines) });
  // Left out of the request when empty, instead of being sent as an empty date.
  if (period.from) query.set("fromDate", period.from);
  // `ledger` is undefined until the first answer. After that the previous answer stays in place
  // while another period loads, so the table does not fall empty at each change.
  const {
    data: ledger,
    error,
    refetch,
  } = useQuery({
    queryKey: ["account-ledger", id, query.toString()],
    // The query string stands in the key above as well. If something were added to the request but
    // not to the key, answers to different questions would be taken for the same one.
    queryFn: () => getJson<AccountLedger>(`/gl/accounts/${id}/rorovi?${query}`),
    placeholderData: (previous) => previous,
  });
  // Code and name together, or undefined while nothing has arrived; the title then falls back to a
  // general one.
  const name = ledger && `${ledger.account.code} ${ledger.account.name}`;
  useWorkspaceTabLabel(name);
  // Builds the debit and the credit column from one pattern, so that they cannot drift apart. The
  // key chooses the row's amount and also the base amount that belongs to it.
  const side = (key: "debit" | "credit", header: string) =>
    ({
      key,
      header,
      type: "money",
      rule: true,
      blankZero: true,
      total: true,
      priority: 1,
      mobileEssential: true,
      // A line with debit 250 and credit 0 draws 250 with its `baseDebit` in the debit column. In
      // the credit column the comparison gives false, which React draws as nothing.
      render: (row: LedgerRow) =>
        row[key] > 0 && (
          <FxAmount
            amount={row[key]}
            currencyCode={row.currencyCode}
            rate={row.fxRate}
            baseAmount={key === "debit" ? row.baseDebit : row.baseCredit}
            baseCode={ledger?.baseCode}
          />
        ),
    }) as const;
  // The notice about completeness waits for an explicit false, so it does not flash up while the
  // ledger is still loading.
  return (
    <PageShell>
      <PageHeader
        eyebrow={<Link to="/gl/accounts">{translate("Chart of accounts")}</Link>}
        title={name ?? translate("Account ledger")}
        metadata={
          ledger && (
            <>
              <span>{translate(accountTypes[ledger.account.type])}</span>
              {ledger.closingBalance !== null && (
                <Money value={ledger.closingBalance} currency={ledger.baseCode} showCode />
              )}
            </>
          )
        }
      />
      {ledger?.complete === false && (
        <div className="border-b border-line px-5 py-2">
          <AccountRoroviNotice rorovi={ledger} />
        </div>
      )}
      <DataTable<LedgerRow>
        tableId="account-ledger"
        rows={ledger?.rows}
        error={error}
        onRetry={refetch}
        rowKey={({ lineId }) => lineId}
        emptyTitle={translate("Nothing posted in this period")}
        emptyDescription={translate("Posted journals to this account appear here, each with the balance after it.")}
        exportFilename={name}
        searchPlaceholder={translate("Search number, description, memo")}
        toolbarEnd={<PeriodSelector value={period} onChange={setPeriod} />}
        onOpen={({ journalId }) => navigate(journalPath(journalId))}
        columns={[
          { key: "postingDate", header: translate("Date"), type: "date", priority: 3 },
          { key: "entryNumber", header: translate("Entry"), emphasis: "strong", mobileRole: "secondary" },
          { key: "description", header: translate("Description"), mobileRole: "primary" },
          { key: "memo", header: translate("Memo"), emphasis: "quiet", priority: 5 },
          {
            key: "source",
            header: translate("Source"),
            priority: 4,
            sortKey: false,
            render: (row) => {
              // Three outcomes: a link when the source has a path, its bare label when it has
              // none, and an empty cell when the row has no source.
              const source = documentSource(row);
              return source?.path ? <Link to={source.path}>{source.label}</Link> : (source?.label ?? "");
            },
          },
          side("debit", translate("Debit")),
          side("credit", translate("Credit")),
          {
            key: "runningBalance",
            // From a given day on, the sum begins at nothing: it is what the period changed.
            header: period.from ? translate("Change in period") : translate("Balance"),
            type: "money",
            rule: true,
            priority: 0,
            sortKey: false,
            emphasis: "strong",
            currency: () => undefined,
          },
        ]}
      />
    </PageShell>
  );
}
