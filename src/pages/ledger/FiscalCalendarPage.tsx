// When the company's years begin, and the years that its books have already.
import { useQuery } from "@tanstack/react-query";
import { FiscalYearFields, type FiscalYearForm } from "../../components/company/FiscalYearFields.js";
import { DataTable } from "../../design-system/DataTable.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { formatDay } from "../../lib/dateTimeFormat.js";
import { companySection } from "../settings/company/companySection.js";
import { SettingsPage } from "../settings/SettingsPage.js";
import { useSettingsForm } from "../settings/useSettingsForm.js";

type FiscalYear = {
  name: string;
  startDate: string;
  endDate: string;
  isClosed: boolean;
  /**
   * From the periods of a year only the locks are read, to count them for the table.
   */
  periods: readonly { isLocked: boolean }[];
};

/**
 * Made once outside the component, so every render hands the same object to the settings form.
 */
const calendar = companySection<FiscalYearForm>("fiscal-calendar");

/**
 * Two parts that load on their own: the form with the start of the year, and a table of years that
 * is only read. The fields wait for the form's values, while an error of the years goes to the
 * table, which can ask for them again without touching the form.
 */
export function FiscalCalendarPage() {
  const translate = useTranslate();
  const form = useSettingsForm(calendar);
  const years = useQuery({ queryKey: ["fiscal-years"], queryFn: () => getJson<FiscalYear[]>("/gl/fiscal-years") });
  return (
    <SettingsPage forms={[form]}>
      <div className="mb-5 max-w-170">
        {form.values && <FiscalYearFields form={form.values} onField={form.setValue} disabled={form.saving} />}
      </div>
      <h2 className="mb-1.5 font-semibold">{translate("Fiscal years")}</h2>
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
            // Twelve periods with three of them locked read "3 / 12"; a year without periods reads
            // "0 / 0". The text is put together here, and the column is given no key to sort by.
            render: ({ periods }) => `${periods.filter(({ isLocked }) => isLocked).length} / ${periods.length}`,
          },
          {
            key: "isClosed",
            header: translate("Status"),
            render: ({ isClosed }) => (isClosed ? translate("Closed") : translate("Open")),
          },
        ]}
      />
    </SettingsPage>
  );
}

/**
 * Takes null as well, and puts a dash wherever the formatted day comes back empty, so the cell is
 * not left blank. The year is always written, since these days lie in different years.
 */
function dayOf(instant: string | null): string {
  return formatDay(instant, { year: "always" }) || "—";
}
