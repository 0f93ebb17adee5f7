// What customers still owe and what is owed to vendors, document by document, under how long each is past due.
import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
import { Segments } from "../../design-system/Choices.js";
import { DataTable } from "../../design-system/DataTable.js";
import { DateInput } from "../../design-system/DateInput.js";
import { ModalNote } from "../../design-system/ModalParts.js";
import { PageToolbar } from "../../design-system/PageToolbar.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { localDate } from "../../lib/localDate.js";
import { formatMoney } from "../../lib/moneyFormat.js";

/**
 * One name serves three ends: it is the key of the text in buckets below, the key of the column
 * made from that text, and the value the server gives a document in its bucket field. All three
 * must agree. A document under a name that has no entry in buckets would show its amount in the
 * Open column alone.
 */
type Bucket = keyof typeof buckets;
type Side = "ar" | "ap";
type OpenDocument = {
  id: number;
  partyName: string;
  documentNumber: string;
  dueDate: string;
  openBalance: number;
  bucket: Bucket;
  currencyCode: string;
};
type SideOfAging = { rows: OpenDocument[]; unconvertedNative: { currencyCode: string; amount: number }[] };

/**
 * The order of the entries is the order of the columns from left to right, because the columns are
 * made with Object.entries. The words go through translate only when the columns are built, since
 * the hook for it can run only inside a component.
 */
const buckets = textsToTranslate({
  current: "Not yet due",
  d1_30: "1–30 days past due",
  d31_60: "31–60 days",
  d61_90: "61–90 days",
  d90_plus: "90+ days",
});

export function AgingReport({ tabs }: { tabs: ReactNode }) {
  const translate = useTranslate();
  const [side, setSide] = useState<Side>("ar");
  // The function itself is handed over, not its result, so React calls it once, on the first
  // render, to start with today.
  const [asOf, setAsOf] = useState(localDate);
  const { data, error, refetch } = useQuery({
    queryKey: ["aging", asOf],
    queryFn: () => getJson<Record<Side, SideOfAging>>(`/gl/aging?asOfDate=${asOf}`),
    // While another day loads, the rows of the day before stay in the table, so it does not empty
    // in between.
    placeholderData: (previous) => previous,
  });
  const isReceivable = side === "ar";
  // Amounts in different currencies cannot be added up, so each is written out with its own code.
  // Until the first answer comes the list is empty and the warning stays away.
  const leftOut = (data?.[side].unconvertedNative ?? []).map(({ currencyCode, amount }) =>
    formatMoney(amount, { currency: currencyCode, showCode: true }),
  );
  // Each row gets its open balance a second time under the name of its bucket: 250 open in d31_60
  // becomes d31_60: 250 beside openBalance: 250, which fills one bucket cell and leaves the others
  // without a value. When the date field is cleared, today takes its place, so the request does
  // not go out with an empty day.
  return (
    <>
      <PageToolbar>{tabs}</PageToolbar>
      {leftOut.length > 0 && (
        <ModalNote tone="warning" className="px-5 pb-2">
          {translate("Without an exchange rate, and so not counted: {amounts}", { amounts: leftOut.join(", ") })}
        </ModalNote>
      )}
      <DataTable
        tableId={`aging-${side}`}
        rows={data?.[side].rows.map((row) => ({ ...row, [row.bucket]: row.openBalance }))}
        error={error}
        onRetry={refetch}
        filters={
          <Segments<Side>
            legend={translate("Side")}
            value={side}
            onChange={setSide}
            options={[
              { value: "ar", label: translate("Receivables") },
              { value: "ap", label: translate("Payables") },
            ]}
          />
        }
        toolbarEnd={
          <DateInput
            aria-label={translate("As of")}
            density="compact"
            className="w-36"
            value={asOf}
            onChange={(day) => setAsOf(day || localDate())}
          />
        }
        emptyTitle={isReceivable ? translate("No customer owes anything") : translate("No vendor is owed anything")}
        emptyDescription={translate("Open documents stand here until they are settled.")}
        showColumnVisibility={false}
        exportFilename={`aging-${side}-${asOf}`}
        columns={[
          {
            key: "partyName",
            header: isReceivable ? translate("Customer") : translate("Vendor"),
            emphasis: "strong",
            mobileRole: "primary",
          },
          { key: "documentNumber", header: translate("Document"), priority: 2 },
          { key: "dueDate", header: translate("Due"), type: "date", priority: 3 },
          // A phone shows the one amount of each document below; here the months stand beside each other.
          ...Object.entries(buckets).map(([key, header]) => ({
            ...({ key, header: translate(header), type: "money", total: true, blankZero: true } as const),
            ...({ mobileRole: "action", priority: 1, sortKey: false } as const),
          })),
          {
            key: "openBalance",
            header: translate("Open"),
            type: "money",
            rule: true,
            total: true,
            emphasis: "strong",
            priority: 4,
          },
        ]}
      />
    </>
  );
}
