// The trial balance and the locks of the months, for the book that reports are drawn from.
import { useLocation, useNavigate } from "react-router";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Segments } from "../../design-system/Choices.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { BookProvider, useBookSelection } from "../../lib/reportBook.js";
import { PeriodLocks } from "./PeriodLocks.js";
import { TrialBalance } from "./TrialBalance.js";

type ReportTab = "trial" | "periods";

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
  const tab: ReportTab = new URLSearchParams(search).get("tab") === "periods" ? "periods" : "trial";
  const { books, selectedBook, selectBook, hasMultipleBooks } = useBookSelection();
  const tabs = (
    <>
      <Segments<ReportTab>
        legend={translate("Report")}
        value={tab}
        onChange={(wanted) => navigate({ search: wanted === "trial" ? "" : `tab=${wanted}` })}
        options={[
          { value: "trial", label: translate("Trial balance") },
          { value: "periods", label: translate("Period locks") },
        ]}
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
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("General ledger")}
        title={tab === "trial" ? translate("Trial balance") : translate("Period locks")}
      />
      {tab === "trial" ? <TrialBalance tabs={tabs} /> : <PeriodLocks tabs={tabs} />}
    </PageShell>
  );
}
