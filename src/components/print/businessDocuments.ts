// Invoices, bills, vouchers and account statements in the form that is printed.
import type { DocumentLanguagePack } from "../../i18n/documentLanguage.js";
import { textsToTranslate } from "../../i18n/useTranslate.js";
import type { documentFormatter } from "../../lib/documentFormatter.js";
import {
  buildPrintDocument,
  firstText,
  joinPartyLines,
  type PrintDocument,
  type PrintDocumentInput,
  textOf,
} from "./printDocument.js";

/** English, as keys of the document's own language. */
const words = textsToTranslate({
  salesInvoice: "Sales Invoice",
  draft: "Draft",
  dueDate: "Due date",
  voucher: "Transaction Voucher",
  account: "Account",
  method: "Method",
  reference: "Reference",
  currency: "Currency",
  posted: "Posted",
  detail: "Detail",
  value: "Value",
  transactionAmount: "Transaction amount",
  appliedAmount: "Applied amount",
  unappliedAmount: "Unapplied amount",
  statement: "Account Statement",
  report: "Report",
  notes: "Notes / purpose",
});

type Format = ReturnType<typeof documentFormatter>;
/** The words of the document's language, with its amounts and days. */
export type PrintPack = DocumentLanguagePack & Format;

export type InvoicePrintModel = {
  /** "BILL" for what suppliers send; anything else is our own invoice. */
  documentReferencePrefix?: string;
  /**
   * An English key that is translated when printed; when empty, "Sales Invoice" takes its place.
   */
  documentTitle?: string;
  /**
   * Without a number "DRAFT" is printed, whatever isDraft says.
   */
  invoiceNumber?: string | null;
  issueDate?: unknown;
  dueDate?: unknown;
  /**
   * Takes precedence over statusLabel.
   */
  isDraft?: boolean;
  statusLabel?: string | null;
  currencyCode: string;
  company?: PrintDocumentInput["company"];
  companyLogoUrl?: string | null;
  billTo?: PrintDocumentInput["party"];
  lines: readonly {
    id?: unknown;
    description?: string | null;
    quantity?: unknown;
    unitPrice?: unknown;
    lineTotal?: unknown;
  }[];
  notes?: string | null;
  /**
   * Unless this is set, neither breakdown below reaches the notes, even when filled.
   */
  showPaymentDetails?: boolean;
  /**
   * Each amount is formatted in the currency beside it, while those of methodBreakdown use the
   * invoice's own.
   */
  paymentBreakdown?: readonly (readonly [currency: string, amount: unknown])[];
  methodBreakdown?: readonly (readonly [method: string, amount: unknown])[];
};
/**
 * The caller works these out. They are formatted and printed as given; nothing here adds up the
 * lines or checks them against the total.
 */
export type InvoiceFigures = Record<"subtotal" | "discount" | "total" | "paidTotal" | "remaining", unknown> & {
  paymentReference?: string;
  dueLabel?: string;
  footerNote?: string;
};

export function invoicePrintDocument(
  invoice: InvoicePrintModel,
  pack: PrintPack,
  figures: InvoiceFigures,
): PrintDocument {
  const { t, label } = pack;
  // Uses the invoice's currency unless another is passed, as the payments by currency do.
  const money = (value: unknown, currency = invoice.currencyCode) => pack.money(value, currency);
  const paidIn = invoice.showPaymentDetails ? (invoice.paymentBreakdown ?? []) : [];
  const paidBy = invoice.showPaymentDetails ? (invoice.methodBreakdown ?? []) : [];
  // Entries may be empty, null or undefined; they are filtered out before joining, so a missing
  // note leaves no blank line.
  const notes = [
    invoice.notes,
    figures.dueLabel && `${label(words.dueDate)}: ${figures.dueLabel}`,
    joinPartyLines(invoice.billTo?.lines, "; "),
    figures.footerNote,
    ...paidIn.map(([currency, amount]) => `${t.paid} (${currency}): ${money(amount, currency)}`),
    ...paidBy.map(([method, amount]) => `${label(method)}: ${money(amount)}`),
  ];
  // The invoice's own logo goes before the one in its company. Lines are numbered from 1 in the
  // first column, but a line without an id is identified by its index from 0. The column widths
  // add up to 100, so each can be read as a percentage.
  return buildPrintDocument({
    type: invoice.documentReferencePrefix === "BILL" ? "bill" : "invoice",
    language: pack.language,
    company: { ...invoice.company, logoUrl: invoice.companyLogoUrl || invoice.company?.logoUrl },
    party: invoice.billTo,
    document: {
      title: label(invoice.documentTitle || words.salesInvoice),
      number: invoice.invoiceNumber || "DRAFT",
      date: pack.date(invoice.issueDate),
      dueDate: pack.date(invoice.dueDate),
      status: invoice.isDraft ? label(words.draft) : label(invoice.statusLabel ?? ""),
      currency: invoice.currencyCode,
      reference: figures.paymentReference,
    },
    sections: [
      {
        id: "invoice-lines",
        columns: [
          { label: "#", width: 5 },
          { label: t.productOrService, width: 43 },
          { label: t.qty, width: 8, align: "end" },
          { label: t.unitPrice, width: 20, align: "end" },
          { label: t.amount, width: 24, align: "end" },
        ],
        rows: invoice.lines.map((line, index) => ({
          id: `line-${line.id ?? index}`,
          values: [index + 1, line.description, line.quantity ?? 0, money(line.unitPrice), money(line.lineTotal)],
        })),
      },
    ],
    totals: [
      { key: "subtotal", label: t.subtotal, value: money(figures.subtotal) },
      { key: "discount", label: t.discount, value: money(figures.discount) },
      { key: "total", label: t.total, value: money(figures.total), strong: true },
      { key: "paid", label: t.paid, value: money(figures.paidTotal) },
      { key: "balance", label: t.balanceDue, value: money(figures.remaining), strong: true },
    ],
    notes: notes.filter(Boolean).join("\n"),
  });
}

/**
 * Amounts and dates are expected as finished text: unlike the invoice, a voucher is passed on
 * without money or date formatting.
 */
export type VoucherPrintModel = Partial<
  Record<
    | "title"
    | "number"
    | "date"
    | "status"
    | "statusLabel"
    | "currency"
    | "reference"
    | "source"
    | "sourceLabel"
    | "method"
    | "amount"
    | "party"
    | "brandName"
    | "logoUrl"
    | "notes",
    string | null
  >
> & { details?: readonly { label: string; value: unknown }[] };

export function voucherPrintDocument(voucher: VoucherPrintModel, documentType: string, pack: PrintPack): PrintDocument {
  const { label } = pack;
  // The method is put into readable words first, and those words are the key to translate:
  // "bank_transfer" is looked up as "Bank transfer".
  const method = label(paymentMethodLabel(voucher.method));
  // Labels stay in English here, because totalOf searches by them; they are translated when the
  // rows are built. Details without a label or with a blank value are dropped, so an absent
  // reference leaves no empty row.
  const details = [
    { label: voucher.sourceLabel || words.account, value: voucher.source },
    { label: words.method, value: method },
    { label: words.reference, value: voucher.reference },
    { label: words.currency, value: voucher.currency },
    ...(voucher.details ?? []),
  ].filter((detail) => detail.label && textOf(detail.value) !== "");
  // Lifts a detail into the totals by its English label, while its row stays in the table. It
  // returns a list of at most one, the first match, so spreading it adds nothing when the voucher
  // has no such detail.
  const totalOf = (key: string, name: string) =>
    details
      .filter((detail) => detail.label === name)
      .slice(0, 1)
      .map(({ value }) => ({ key, label: label(name), value }));
  return buildPrintDocument({
    type: documentType,
    language: pack.language,
    company: { name: voucher.brandName, logoUrl: voucher.logoUrl },
    party: { name: voucher.party },
    document: {
      title: label(voucher.title || words.voucher),
      number: firstText(voucher.number, voucher.reference, "DRAFT"),
      date: voucher.date,
      status: label(firstText(voucher.statusLabel, voucher.status, words.posted)),
      currency: voucher.currency,
      reference: voucher.reference,
      source: voucher.source,
      method,
    },
    sections: [
      {
        id: "transaction-details",
        columns: [
          { label: label(words.detail), width: 33 },
          { label: label(words.value), width: 67 },
        ],
        rows: details.map((detail, index) => ({ id: `detail-${index}`, values: [label(detail.label), detail.value] })),
      },
    ],
    totals: [
      { key: "total", label: label(words.transactionAmount), value: voucher.amount, strong: true },
      ...totalOf("applied", words.appliedAmount),
      ...totalOf("unapplied", words.unappliedAmount),
    ],
    notes: voucher.notes ?? "",
  });
}

/**
 * "money" and "date" choose both the formatting and the width of a column; other types print the
 * value as readCell returns it.
 */
export type StatementColumn = { key: string; label: string; type?: string; align?: string };
export type StatementPrintModel = {
  documentType?: string;
  documentTitle?: string;
  defaultCurrencyCode?: string;
  generatedAt?: unknown;
  /**
   * The day in asOf is used only when to is missing.
   */
  period?: { from?: unknown; to?: unknown; asOf?: unknown };
  company?: PrintDocumentInput["company"];
  party?: PrintDocumentInput["party"] & { subtitle?: string };
  subtitle?: string;
  footerNote?: string;
  columns: readonly StatementColumn[];
  /**
   * A row's currencyCode overrides the statement's for the money cells in that row.
   */
  rows: readonly { id?: unknown; currencyCode?: string }[];
  totals?: readonly { label: string; value: unknown; money?: boolean; currencyCode?: string; strong?: boolean }[];
};
/**
 * Rows are opaque to this code beyond id and currency, so the caller supplies the way to find a
 * column's value. It receives label in order to translate words inside cells.
 */
type ReadCell = (
  column: StatementColumn,
  row: StatementPrintModel["rows"][number],
  label: (text: string) => string,
) => unknown;

export function statementPrintDocument(
  statement: StatementPrintModel,
  { label, language }: DocumentLanguagePack,
  format: Format,
  readCell: ReadCell,
): PrintDocument {
  const currency = statement.defaultCurrencyCode || "USD";
  const { from, to, asOf } = statement.period ?? {};
  // Missing days are dropped before joining: from and to give "from - to", while asOf alone gives
  // that single day without a dash.
  const period = [from, to || asOf]
    .filter(Boolean)
    .map((day) => format.date(day))
    .join(" - ");
  // Shares, not percentages; other types get 25. A text, a date and a money column make 25 + 15 +
  // 18 = 58, and PrintSectionTable gives the first 25/58, about 43% of the width.
  const weights: Record<string, number> = { money: 18, date: 15 };
  const cell = (column: StatementColumn, row: StatementPrintModel["rows"][number]) => {
    const value = readCell(column, row, label);
    // A blank cell stays blank and does not pass through format.money, so a row without a debit,
    // say, shows nothing in that column.
    if (column.type === "money") return textOf(value) === "" ? "" : format.money(value, row.currencyCode || currency);
    return column.type === "date" && value ? format.date(value) : value;
  };
  // The date falls back to the present moment when generatedAt is missing. Totals are formatted as
  // money only when flagged, each in its own currency if it has one, so a count can stand among
  // them as a plain value.
  return buildPrintDocument({
    type: statement.documentType || "customerStatement",
    language,
    company: statement.company,
    party: statement.party,
    period,
    document: {
      title: label(statement.documentTitle || words.statement),
      number: statement.documentTitle || "Statement",
      date: format.date(statement.generatedAt || new Date()),
      status: label(words.report),
      currency,
      reference: period,
    },
    sections: [
      {
        id: "rorovi",
        columns: statement.columns.map((column) => ({
          label: label(column.label),
          align: column.align,
          width: weights[column.type ?? ""] ?? 25,
        })),
        rows: statement.rows.map((row, index) => ({
          id: `rorovi-${row.id ?? index}`,
          values: statement.columns.map((column) => cell(column, row)),
        })),
      },
    ],
    totals: (statement.totals ?? []).map((total) => ({
      label: label(total.label),
      value: total.money ? format.money(total.value, total.currencyCode || currency) : total.value,
      strong: total.strong,
    })),
    notes: [
      statement.footerNote,
      period,
      statement.subtitle,
      statement.party?.subtitle,
      joinPartyLines(statement.party?.lines, "; "),
    ]
      .filter(Boolean)
      .join("\n"),
  });
}

/** "bank_transfer" as people write it; nothing for no method. */
function paymentMethodLabel(method: string | null | undefined): string {
  // This local words hides the module's table of the same name within the function.
  const words = (method ?? "").replaceAll("_", " ").trim();
  // On an empty string charAt(0) and slice(1) both give "", so a null method needs no case of its
  // own.
  return words.charAt(0).toUpperCase() + words.slice(1);
}
