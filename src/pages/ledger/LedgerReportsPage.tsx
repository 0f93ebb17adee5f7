// The trial balance, what is owed and since when, and the locks of the months.
import { useLocation, useNavigate } from "react-router";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Segments } from "../../design-system/Choices.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { BookProvider, useBookSelection } from "../../lib/reportBook.js";
import { AgingReport } from "./AgingReport.js";
import { PeriodLocks } from "./PeriodLocks.js";
import { TrialBalance } from "./TrialBalance.js";

/**
 * Shows one of three ledger reports, picked by the address: the `tab` parameter names it, and
 * choosing another segment navigates instead of setting state, so reloads and the back button keep
 * the report. The switch, with a book choice when there are several books, is built once here and
 * handed to the report on show, which places it in its own layout.
 */
type ReportTab = keyof typeof reports;

const reports = textsToTranslate({
  trial: "Trial balance",
  aging: "AR / AP aging",
  periods: "Period locks",
});
const reportTabs: readonly ReportTab[] = ["trial", "aging", "periods"];

/**
 * The provider has to stand above LedgerReports, because that component reads the book selection
 * from it through a hook.
 */
export function LedgerReportsPage() {
  return (
    <BookProvider>
      <LedgerReports />
    </BookProvider>
  );
}

function LedgerReports() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const { search } = useLocation();
  const wanted = new URLSearchParams(search).get("tab");
  // An absent or unknown value falls back to the trial balance: `?tab=aging` gives aging,
  // `?tab=other` gives trial.
  const tab = reportTabs.find((known) => known === wanted) ?? "trial";
  const { books, selectedBook, selectBook, hasMultipleBooks } = useBookSelection();
  const tabs = (
    <>
      <Segments<ReportTab>
        legend={translate("Report")}
        value={tab}
        onChange={(wanted) => navigate({ search: wanted === "trial" ? "" : `tab=${wanted}` })}
        options={reportTabs.map((value) => ({ value, label: translate(reports[value]) }))}
      />
      {hasMultipleBooks && (
        <ChoiceSelect
          aria-label={translate("Book")}
          value={selectedBook?.code ?? books.find(({ isPrimary }) => isPrimary)?.code ?? ""}
          onChange={selectBook}
          options={books.map(({ code, name }) => ({ value: code, label: name || code }))}
        />
      )}
    </>
  );
  // Only the chosen report is mounted, so what a report keeps in its own state, such as a chosen
  // period, is gone after a change of tab.
  return (
    <PageShell>
      <PageHeader eyebrow={translate("General ledger")} title={translate(reports[tab])} />
      {tab === "trial" && <TrialBalance tabs={tabs} />}
      {tab === "aging" && <AgingReport tabs={tabs} />}
      {tab === "periods" && <PeriodLocks tabs={tabs} />}
    </PageShell>
  );
}
