// Documents with lines, as they are written all day: a sales invoice and a journal entry.
import { useState } from "react";
import { Money } from "../../components/Money.js";
import { AmountInput } from "../../design-system/AmountInput.js";
import { Button } from "../../design-system/Button.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Segments } from "../../design-system/Choices.js";
import { DateInput } from "../../design-system/DateInput.js";
import { Field } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { SearchableSelect } from "../../design-system/SearchableSelect.js";
import { TransactionLayout } from "../../design-system/TransactionLayout.js";
import { type LineColumn, TransactionLineTable } from "../../design-system/TransactionLineTable.js";
import { JournalTotals, TransactionTotals } from "../../design-system/TransactionTotals.js";
import { DocumentMenu, TransactionWindow } from "../../design-system/TransactionWindow.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { validateJournalLines } from "../../lib/journalLines.js";
import { showToast } from "../../lib/toasts.js";
import { SpecimenGroup } from "./Specimen.js";
import { sampleAccounts, sampleCustomers, sampleProducts } from "./sampleLists.js";

/**
 * Opens one of two sample documents, an invoice or a journal entry, each in a window with its own
 * state. Both windows stay mounted and are shown through open, so lines changed in one are still
 * there when it is opened again. Each keeps its lines as text, hands them to TransactionLineTable
 * for editing, and derives or checks its figures from them. Neither sends anything: the invoice
 * waits and shows a toast, and the journal entry closes once its lines pass the check.
 */
export function DocumentSpecimens() {
  const translate = useTranslate();
  // One value for both windows, so opening one can never leave the other open, and null means that
  // both are closed.
  const [opened, setOpened] = useState<"invoice" | "journal" | null>(null);
  const close = () => setOpened(null);
  return (
    <SpecimenGroup title={translate("Documents")}>
      <Button onClick={() => setOpened("invoice")}>{translate("Open an invoice")}</Button>
      <Button onClick={() => setOpened("journal")}>{translate("Open a journal entry")}</Button>
      <InvoiceWindow open={opened === "invoice"} onClose={close} />
      <JournalWindow open={opened === "journal"} onClose={close} />
    </SpecimenGroup>
  );
}

type WindowProps = { open: boolean; onClose: () => void };
/**
 * Quantity and rate are text because they hold what the inputs contain, which may be empty or half
 * typed. They become numbers only where a sum needs them.
 */
type InvoiceLine = { productId: string; quantity: string; rate: string; tax: string };

/**
 * A function, so each added line is an object of its own. The quantity starts at 1, so choosing an
 * item is enough to give the line an amount.
 */
const blankInvoiceLine = (): InvoiceLine => ({ productId: "", quantity: "1", rate: "", tax: "BRT 4%" });
/**
 * An empty text counts as 0, and text that is no number gives NaN, which the last part turns into
 * 0. One unfinished line therefore cannot spoil the subtotal. "24" times "6850" gives 164400.
 */
const amountOf = ({ quantity, rate }: InvoiceLine) => Number(quantity) * Number(rate) || 0;

/**
 * Every figure below the lines is worked out again on each render from lines, discount, paid and
 * payment, so there is no stored total to keep in step. Choosing another product also writes its
 * price into the rate, or empties the rate when the product has none; any other edit changes just
 * its own field. The note under the window adds up the quantities: 24, 2 and 4 make 30.
 */
function InvoiceWindow({ open, onClose }: WindowProps) {
  const translate = useTranslate();
  const [lines, setLines] = useState<InvoiceLine[]>([
    { productId: "1", quantity: "24", rate: "6850", tax: "BRT 4%" },
    { productId: "2", quantity: "2", rate: "42500", tax: "BRT 4%" },
    { productId: "3", quantity: "4", rate: "78200", tax: "BRT 4%" },
  ]);
  const [customer, setCustomer] = useState("1");
  // Both dates sit in one object, so each input must spread the old value, or the other date would
  // be lost.
  const [dates, setDates] = useState({ issued: "2026-12-26", due: "2027-01-25" });
  const [discount, setDiscount] = useState("5200");
  // Kept when payment moves to "nothing" or "full", so going back to "part" shows the same amount
  // again.
  const [paid, setPaid] = useState("250000");
  const [payment, setPayment] = useState("part");
  // The sample lines give 164400 + 85000 + 312800 = 562200.
  const subtotal = lines.reduce((sum, line) => sum + amountOf(line), 0);
  // The discount comes off before tax. Multiplying by 4 gives the tax in hundredths, which are
  // rounded to whole ones before the division: (562200 - 5200) * 4 = 2228000, so the tax is 22280.
  const tax = Math.round((subtotal - Number(discount)) * 4) / 100;
  // 562200 - 5200 + 22280 = 579280.
  const total = subtotal - Number(discount) + tax;
  // "full" follows the total when lines change, while "part" stays at what was typed. With 250000
  // paid, 329280 remains; in full, 0 remains.
  const paidNow = payment === "part" ? Number(paid) : payment === "full" ? total : 0;
  // Each key names a field of the line, since changeLine writes the value back under it. The
  // exception is "amount", which no line holds: it is a result and is drawn by its render
  // function.
  const columns: LineColumn<InvoiceLine>[] = [
    {
      key: "productId",
      label: translate("Item"),
      type: "select",
      options: sampleProducts,
      placeholder: translate("Add item"),
    },
    { key: "quantity", label: translate("Quantity"), type: "quantity", width: 110 },
    { key: "rate", label: translate("Rate"), type: "amount", width: 120 },
    { key: "tax", label: translate("Tax"), width: 100, isDetail: true },
    {
      key: "amount",
      label: translate("Amount"),
      type: "result",
      render: (line) => <Money value={amountOf(line)} blankZero className="font-medium" />,
    },
  ];
  return (
    <TransactionWindow
      open={open}
      onClose={onClose}
      dirty
      title={translate("New sales invoice")}
      context="INV-2632"
      titleActions={<DocumentMenu onPreview={() => {}} onPrint={() => {}} onSavePdf={() => {}} />}
      note={translate("Takes {count} items from the main warehouse when saved", {
        count: lines.reduce((sum, { quantity }) => sum + (Number(quantity) || 0), 0),
      })}
      submitLabel={translate("Save invoice")}
      otherActions={<Button>{translate("Save and print")}</Button>}
      onSubmit={async () => {
        // A pause in place of a request, so the window has a promise to wait for before the toast
        // appears and it closes.
        await new Promise((resolve) => setTimeout(resolve, 600));
        showToast({ title: translate("Nothing was changed"), tone: "info" });
        onClose();
      }}
    >
      <TransactionLayout
        party={
          <Field label={translate("Customer")} hint={translate("Owes {amount}", { amount: "528,700.00" })}>
            <SearchableSelect density="compact" value={customer} onChange={setCustomer} options={sampleCustomers} />
          </Field>
        }
        dates={
          <>
            <Field label={translate("Invoice date")}>
              <DateInput density="compact" value={dates.issued} onChange={(issued) => setDates({ ...dates, issued })} />
            </Field>
            <Field label={translate("Due date")}>
              <DateInput density="compact" value={dates.due} onChange={(due) => setDates({ ...dates, due })} />
            </Field>
          </>
        }
        reference={
          <Field label={translate("Reference")}>
            <Input density="compact" defaultValue="WD-211" />
          </Field>
        }
        items={
          <TransactionLineTable
            columns={columns}
            lines={lines}
            onChange={setLines}
            makeLine={blankInvoiceLine}
            changeLine={(line, key, value) =>
              key === "productId"
                ? {
                    ...line,
                    productId: value,
                    rate: String(sampleProducts.find((one) => one.value === value)?.price ?? ""),
                  }
                : { ...line, [key]: value }
            }
          />
        }
        payment={
          <>
            <div>
              <p className="mb-1 text-label text-ink-2">{translate("Paid now")}</p>
              <Segments
                framed
                legend={translate("Paid now")}
                value={payment}
                onChange={setPayment}
                options={[
                  { value: "nothing", label: translate("Nothing") },
                  { value: "part", label: translate("Part") },
                  { value: "full", label: translate("In full") },
                ]}
              />
            </div>
            {payment === "part" && (
              <div className="flex gap-2">
                <div className="w-30">
                  <ChoiceSelect
                    aria-label={translate("Paid by")}
                    value="cash"
                    onChange={() => {}}
                    options={[{ value: "cash", label: translate("Cash") }]}
                  />
                </div>
                <AmountInput
                  aria-label={translate("Amount")}
                  density="compact"
                  currency="AFN"
                  value={paid}
                  onChange={setPaid}
                  className="w-42"
                />
              </div>
            )}
          </>
        }
        notes={
          <Field label={translate("Notes")} className="max-w-105">
            <Input density="compact" />
          </Field>
        }
        totals={
          <TransactionTotals
            currency="AFN"
            rows={[
              { label: translate("Subtotal"), value: subtotal },
              {
                label: translate("Discount"),
                value: (
                  <AmountInput
                    aria-label={translate("Discount")}
                    density="compact"
                    value={discount}
                    onChange={setDiscount}
                    className="-me-2 w-28"
                    inputClassName="h-6.5"
                  />
                ),
              },
              { label: "BRT 4%", value: tax },
              { label: translate("Total"), value: total, kind: "total" },
              { label: translate("Paid now"), value: paidNow, kind: "paid" },
              { label: translate("Remaining"), value: total - paidNow, kind: "remaining" },
            ]}
          />
        }
      />
    </TransactionWindow>
  );
}

/**
 * Debit and credit are separate texts, and the samples fill one and leave the other empty, so the
 * side of an entry is told by its field and not by a sign.
 */
type JournalLine = { accountId: string; memo: string; debit: string; credit: string };

const blankJournalLine = (): JournalLine => ({ accountId: "", memo: "", debit: "", credit: "" });

/**
 * Works like the invoice window, but its lines are checked before it closes. The table gets no
 * changeLine here, because no field of a journal line fills in another.
 */
function JournalWindow({ open, onClose }: WindowProps) {
  const translate = useTranslate();
  const [day, setDay] = useState("2026-12-26");
  const [error, setError] = useState("");
  // The debits come to 431250 and the credits to 224860, which leaves a difference of 206390 when
  // the window opens.
  const [lines, setLines] = useState<JournalLine[]>([
    { accountId: "6110", memo: "14 staff, December", debit: "412500", credit: "" },
    { accountId: "6130", memo: "Warehouse team", debit: "18750", credit: "" },
    { accountId: "2310", memo: "Due 10 January", debit: "", credit: "24860" },
    { accountId: "1010", memo: "Paid in cash, signed list", debit: "", credit: "200000" },
  ]);
  // Uses the lines of the current render, so it judges what is on screen. Only ok decides whether
  // the window closes.
  const save = () => {
    const { ok, errors } = validateJournalLines({ lines });
    // Runs on success too: an empty list joins to an empty text, which clears the message of an
    // earlier try. Several errors become one line with spaces between them.
    setError(errors.join(" "));
    if (ok) onClose();
  };
  return (
    <TransactionWindow
      open={open}
      onClose={onClose}
      dirty
      title={translate("New journal entry")}
      context="1405-0917"
      note={translate("Saved as a draft. Posting is a separate step.")}
      error={error}
      submitLabel={translate("Save draft")}
      onSubmit={save}
    >
      <TransactionLayout
        dates={
          <Field label={translate("Posting date")}>
            <DateInput density="compact" value={day} onChange={setDay} />
          </Field>
        }
        details={
          <Field label={translate("Description")} className="col-span-2 max-narrow:col-span-1">
            <Input density="compact" defaultValue="Salaries for December" />
          </Field>
        }
        items={
          <TransactionLineTable
            columns={[
              {
                key: "accountId",
                label: translate("Account"),
                type: "select",
                options: sampleAccounts,
                placeholder: translate("Add account"),
              },
              { key: "memo", label: translate("Memo") },
              { key: "debit", label: translate("Debit"), type: "amount", rule: true },
              { key: "credit", label: translate("Credit"), type: "amount", rule: true },
            ]}
            lines={lines}
            onChange={setLines}
            makeLine={blankJournalLine}
          />
        }
        totals={<JournalTotals lines={lines} />}
      />
    </TransactionWindow>
  );
}
