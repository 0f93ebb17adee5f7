// A whole list page with ten thousand invoices: the measure for every register.
import { useState } from "react";
import { Money } from "../../components/Money.js";
import { Button } from "../../design-system/Button.js";
import { DataTable } from "../../design-system/DataTable.js";
import { AddIcon, CopyIcon, EditIcon, VoidIcon } from "../../design-system/icons.js";
import { PageHeader } from "../../design-system/PageHeader.js";
import { PageShell } from "../../design-system/PageShell.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { showToast } from "../../lib/toasts.js";
import { type SampleInvoice, sampleInvoices } from "./sampleInvoices.js";

/**
 * The open count in the header and the Open filter both test stillOwed > 0, so they agree only
 * while the two tests stay alike. Overdue and Paid go by status.kind instead. The money beside the
 * count is a fixed figure and is not summed from the rows.
 */
export function ListSpecimenPage() {
  const translate = useTranslate();
  // Passing a function makes React build the ten thousand rows when the page mounts and keep the
  // same array afterwards. Calling sampleInvoices directly would build them again on each render,
  // only to throw them away. No setter is taken, so the rows do not change while the page is open.
  const [invoices] = useState(() => sampleInvoices(10_000));
  // Works in two steps: say(message) only prepares a handler, and calling that handler shows the
  // toast. A button therefore takes say(number) as its onClick, while onOpen, which has to act at
  // once, needs the second pair of brackets. void drops the result of showToast, so the handler
  // returns nothing.
  const say = (message: string) => () => void showToast({ title: translate("Nothing was changed"), message });
  return (
    <PageShell>
      <PageHeader
        eyebrow={translate("Component gallery")}
        title={translate("Sales invoices")}
        subtitle={translate("What customers were billed, and what they still owe.")}
        metadata={
          <>
            <span>
              {translate("{count} open", { count: invoices.filter(({ stillOwed }) => stillOwed > 0).length })}
            </span>
            <Money value={3918240.5} currency="AFN" showCode />
          </>
        }
        actions={[{ label: translate("New invoice"), icon: AddIcon, onClick: say(translate("New invoice")) }]}
      />
      <DataTable<SampleInvoice>
        tableId="gallery-invoices"
        rows={invoices}
        searchPlaceholder={translate("Search number, customer, reference")}
        defaultSort={{ key: "date", dir: "desc" }}
        quickFilters={[
          { key: "open", label: translate("Open"), matches: ({ stillOwed }) => stillOwed > 0, counted: true },
          { key: "late", label: translate("Overdue"), matches: ({ status }) => status.kind === "late", counted: true },
          { key: "paid", label: translate("Paid"), matches: ({ status }) => status.kind === "paid" },
        ]}
        isVoided={({ status }) => status.kind === "voided"}
        onOpen={({ number }) => say(number)()}
        rowActions={({ number }) => [
          { label: translate("Edit"), icon: EditIcon, shortcut: "F2", onClick: say(number) },
          { label: translate("Copy to new"), icon: CopyIcon, onClick: say(number) },
          { label: translate("Void"), icon: VoidIcon, tone: "danger", onClick: say(number) },
        ]}
        selectionActions={(rows, clear) => (
          <Button
            onClick={() => {
              // All selected numbers go into one message, parted by commas, so two rows give one
              // toast and not two. The closing brackets run the handler; without them nothing
              // would be shown.
              say(rows.map(({ number }) => number).join(", "))();
              // Comes last, once the message has been built from the selected rows.
              clear();
            }}
          >
            {translate("Record receipt")}
          </Button>
        )}
        columns={[
          { key: "number", header: translate("Number"), emphasis: "strong" },
          { key: "date", header: translate("Date"), type: "date" },
          { key: "customer", header: translate("Customer"), mobileRole: "primary" },
          { key: "reference", header: translate("Reference"), emphasis: "quiet" },
          { key: "due", header: translate("Due"), type: "date" },
          { key: "status", header: translate("Status"), type: "status" },
          { key: "total", header: translate("Total"), type: "money", total: true },
          {
            key: "stillOwed",
            header: translate("Still owed"),
            type: "money",
            total: true,
            blankZero: true,
            emphasis: "strong",
          },
        ]}
      />
    </PageShell>
  );
}
