// What every account comes to. Debits and credits stand under each other, and must be equal.
import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
import { useNavigate } from "react-router";
import { Money } from "../../components/Money.js";
import { type Period, PeriodSelector, periodText, yearFromNow } from "../../components/PeriodSelector.js";
import { DataTable } from "../../design-system/DataTable.js";
import { ModalNote } from "../../design-system/ModalParts.js";
import { PageToolbar } from "../../design-system/PageToolbar.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { downloadFile } from "../../lib/downloadFile.js";
import { localDate } from "../../lib/localDate.js";
import { useBookSelection, withBookParam } from "../../lib/reportBook.js";
import { type AccountType, accountPath, accountTypes } from "./accounts.js";
import { type TrialBalanceRow, trialBalanceCsv, trialBalanceFileName } from "./trialBalanceCsv.js";

/**
 * Shows the debit, credit and balance of each account for a period, and leads from a row to its
 * account. The period is the user's choice or, before that, the current fiscal year up to today;
 * together with the selected book it decides what is requested. The same period also names the
 * printout and the exported file, so an export has to wait until the rows on show belong to it.
 * Lines that the server skipped for want of an exchange rate are announced above the table.
 */
type TrialBalanceAnswer = {
  rowsInDefault: (TrialBalanceRow & { accountId: number; type: AccountType })[];
  totalsInDefault: { currencyCode: string; skippedLineCount: number };
};
type FiscalYear = { name: string; startDate: string; endDate: string };

export function TrialBalance({ tabs }: { tabs: ReactNode }) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const { bookParam } = useBookSelection();
  const fiscalYears = useFiscalYears();
  // Null means that nothing has been chosen, which lets the default below still move when the
  // fiscal years arrive.
  const [chosen, setPeriod] = useState<Period | null>(null);
  // Until another period is chosen: the company's present year so far, whenever it began.
  const present = fiscalYears.find(({ from, to }) => from <= localDate() && localDate() <= to);
  // For a fiscal year from 2024-07-01 to 2025-06-30 and today 2024-11-15, this gives 2024-07-01 to
  // 2024-11-15. If no fiscal year holds today, or none has loaded, the start comes from
  // yearFromNow.
  const period = chosen ?? { from: present?.from ?? yearFromNow(0).from, to: localDate() };
  const query = new URLSearchParams({ toDate: period.to, basis: "accrual" });
  // An empty start is left out of the request rather than sent as an empty date.
  if (period.from) query.set("fromDate", period.from);
  // Everything that shapes the answer is part of the key, so each period and book has its own
  // cache entry.
  const { data, error, refetch, isPlaceholderData } = useQuery({
    queryKey: ["trial-balance", query.toString(), bookParam],
    queryFn: () => getJson<TrialBalanceAnswer>(withBookParam(`/gl/trial-balance?${query}`, bookParam)),
    // Keeps the former rows on show while another period or book loads, so the table does not
    // empty in between. `isPlaceholderData` tells when that is so.
    placeholderData: (previous) => previous,
  });
  const currency = data?.totalsInDefault.currencyCode;
  const skipped = data?.totalsInDefault.skippedLineCount ?? 0;
  const exportCsv = () => {
    // While placeholder rows are on show, the file would carry the new period in its name and the
    // old figures inside, so nothing is exported then, nor after an error.
    if (!data || error || isPlaceholderData) return;
    const text = trialBalanceCsv(data.rowsInDefault, currency ?? "", translate("Accrual basis"));
    downloadFile(trialBalanceFileName(period), text, "text/csv;charset=utf-8;");
  };
  // Shared by debit and credit so that the two columns cannot drift apart; `as const` keeps
  // "money" a literal type instead of any string.
  const side = { type: "money", rule: true, total: true, blankZero: true, mobileEssential: true, priority: 1 } as const;
  return (
    <>
      <PageToolbar trailing={<PeriodSelector value={period} onChange={setPeriod} named={fiscalYears} />}>
        {tabs}
      </PageToolbar>
      {skipped > 0 && (
        <ModalNote tone="warning" className="px-5 pb-2">
          {translate("{count} lines have no exchange rate and are left out of the totals.", { count: skipped })}
        </ModalNote>
      )}
      <DataTable
        tableId="trial-balance"
        rows={data?.rowsInDefault}
        error={error}
        onRetry={refetch}
        rowKey={({ accountId }) => accountId}
        emptyTitle={translate("Nothing posted in this period")}
        emptyDescription={translate("Drafts count only once they are posted.")}
        searchPlaceholder={false}
        showColumnVisibility={false}
        showExport
        printTitle={`${translate("Trial balance")}, ${periodText(period)}`}
        exportFilename={trialBalanceFileName(period).replace(".csv", "")}
        onExportCsv={exportCsv}
        defaultSort={{ key: "code", dir: "asc" }}
        onOpen={({ accountId }) => navigate(accountPath(accountId))}
        columns={[
          { key: "code", header: translate("Code"), emphasis: "strong", mobileRole: "secondary" },
          { key: "name", header: translate("Account"), mobileRole: "primary" },
          {
            key: "type",
            header: translate("Type"),
            emphasis: "quiet",
            render: ({ type }) => translate(accountTypes[type]),
          },
          { key: "debit", header: translate("Debit"), ...side },
          { key: "credit", header: translate("Credit"), ...side },
          {
            key: "balance",
            header: translate("Balance"),
            type: "money",
            rule: true,
            priority: 0,
            emphasis: "strong",
            // A credit balance is as good as a debit one, so nothing is red here.
            render: ({ balance }) => <Money value={balance} colorNegative={false} />,
          },
        ]}
      />
    </>
  );
}

/**
 * Gives the years in the shape of a period with a label, which serves both the selector and the
 * search for the present year. Until the answer comes, or if it fails, the list is empty.
 */
function useFiscalYears(): (Period & { label: string })[] {
  const { data = [] } = useQuery({
    queryKey: ["fiscal-years"],
    queryFn: () => getJson<FiscalYear[]>("/gl/fiscal-years"),
  });
  // Cut to the day, so "2024-07-01T00:00:00Z" becomes "2024-07-01". The comparison with today is
  // one of text, and a time at the end would make the last day of a year sort wrongly.
  return data.map(({ name, startDate, endDate }) => ({
    label: name,
    from: startDate.slice(0, 10),
    to: endDate.slice(0, 10),
  }));
}
