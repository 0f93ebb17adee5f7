// How documents are numbered: for each kind what its numbers begin with, and the next one.
import { Input } from "../../design-system/Input.js";
import { textsToTranslate, useTranslate } from "../../i18n/useTranslate.js";

/**
 * Draws one row for each entry of numberedDocuments, with a preview of the next number and inputs
 * for its two parts. Nothing is kept here: edits leave through onNumbering and return in
 * form.numbering. The keys of numberedDocuments are also the keys of that record, so renaming one
 * cuts its row off from the numbering already stored under the old name.
 */
export type Numbering = Record<string, { prefix?: string; next?: number }>;

type NumberingFieldsProps = {
  form: { numbering?: Numbering | null };
  /**
   * Reports one part at a time, so the parent has to merge it with the other part. A prefix
   * arrives as typed; next arrives as a whole number of at least 1: 12.7 becomes 12, and an empty
   * box, 0 or -4 becomes 1.
   */
  onNumbering: (key: string, part: "prefix" | "next", value: string | number) => void;
};

/** What each kind of numbered document is called. */
export const numberedDocuments = textsToTranslate({
  arInvoice: "Sales invoices",
  arReceipt: "Customer receipts",
  apBill: "Supplier bills",
  apPayment: "Supplier payments",
  journalEntry: "Journal entries",
  inventoryTxn: "Stock movements",
  bankDeposit: "Bank deposits",
  bankTransfer: "Transfers",
  safeCashExchange: "Currency exchanges",
  packageBuild: "Package builds",
  cashCount: "Cash counts",
  bankCashMovement: "Cash movements",
});

export function NumberingFields({ form, onNumbering }: NumberingFieldsProps) {
  const translate = useTranslate();
  return Object.entries(numberedDocuments).map(([key, text]) => {
    const label = translate(text);
    // A kind without stored numbering, or no numbering at all, shows an empty prefix and 1. The
    // preview sets the two parts side by side without padding: "INV-" and 12 read INV-12.
    const { prefix = "", next = 1 } = form.numbering?.[key] ?? {};
    return (
      <fieldset key={key} className="flex items-center gap-2 border-b border-line py-1">
        <legend className="sr-only">{label}</legend>
        <div className="min-w-0 flex-1">
          <p className="truncate font-medium">{label}</p>
          <p className="truncate text-label text-ink-3">
            {translate("Next document")}{" "}
            <bdi dir="ltr">
              {prefix}
              {next}
            </bdi>
          </p>
        </div>
        <Input
          aria-label={translate("{label} prefix", { label })}
          dir="ltr"
          className="max-w-24"
          value={prefix}
          onChange={(event) => onNumbering(key, "prefix", event.target.value)}
        />
        <Input
          type="number"
          min={1}
          step={1}
          aria-label={translate("{label} next number", { label })}
          className="max-w-24"
          value={next}
          onChange={(event) => onNumbering(key, "next", Math.max(1, Math.floor(Number(event.target.value) || 1)))}
        />
      </fieldset>
    );
  });
}
