// When the company's years begin, and the years that its books have already.
import { useQuery } from "@tanstack/react-query";
import { FiscalYearFields, type FiscalYearForm } from "../../components/company/FiscalYearFields.js";
import { DataTable } from "../../design-system/DataTable.js";
import { FormError } from "../../design-system/Field.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { SkeletonRows } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { useCompanySettingsSection } from "../../lib/useCompanySettingsSection.js";

type FiscalYear = {
  name: string;
  startDate: string;
  endDate: string;
  isClosed: boolean;
  periods: readonly { isLocked: boolean }[];
};

const fields = ["useCustomFiscalYear", "fiscalYearStartMonth", "fiscalYearStartDay"] as const;

export function FiscalCalendarPage() {
  const translate = useTranslate();
  const section = useCompanySettingsSection<FiscalYearForm>(fields);
  const years = useQuery({ queryKey: ["fiscal-years"], queryFn: () => getJson<FiscalYear[]>("/gl/fiscal-years") });
  return (
    <PageShell variant="report">
      <PageHeader
        eyebrow={translate("General ledger")}
        title={translate("Fiscal calendar")}
        actions={[
          { label: translate("Save changes"), disabled: !section.dirty || section.saving, onClick: section.save },
        ]}
      />
      <div className="max-w-170 px-5 py-4">
        {section.draft ? (
          <FiscalYearFields form={section.draft} onField={section.setField} disabled={section.saving} />
        ) : (
          !section.error && <SkeletonRows rows={3} />
        )}
        <FormError message={section.error} className="mt-3" />
        {section.message && (
          <p role="status" className="mt-3 text-ink-2">
            {section.message}
          </p>
        )}
      </div>
      <h2 className="px-5 pt-2 pb-1.5 font-semibold">{translate("Fiscal years")}</h2>
      <DataTable<FiscalYear>
        tableId="fiscal-years"
        rows={years.data}
        error={years.error}
        onRetry={years.refetch}
        rowKey={({ name }) => name}
        rowNumbers={false}
        emptyLabel={translate("The first year is made with the first posting in it.")}
        columns={[
          { key: "name", header: translate("Year"), emphasis: "strong", mobileRole: "primary" },
          { key: "startDate", header: translate("From"), render: ({ startDate }) => dayOf(startDate) },
          { key: "endDate", header: translate("To"), render: ({ endDate }) => dayOf(endDate) },
          {
            key: "periods",
            header: translate("Locked months"),
            sortKey: false,
            render: ({ periods }) => `${periods.filter(({ isLocked }) => isLocked).length} / ${periods.length}`,
          },
          {
            key: "isClosed",
            header: translate("Status"),
            render: ({ isClosed }) => (isClosed ? translate("Closed") : translate("Open")),
          },
        ]}
      />
    </PageShell>
  );
}

function dayOf(instant: string | null): string {
  return instant?.slice(0, 10) || "—";
}
