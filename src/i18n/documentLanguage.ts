// The words of a printed document, in the language of whoever gets it and not of who prints it.
import { formatTemplate } from "./formatTemplate.js";
import { type Language, languageOf, normalizeLanguage, SUPPORTED_LANGUAGES } from "./languages.js";
import { translateText } from "./translate.js";
import { textsToTranslate } from "./useTranslate.js";

/** What the language of a document can be set to. */
export const DOCUMENT_LANGUAGE_CHOICES = Object.freeze([
  { id: "auto", label: "Follow app language", nativeName: "" },
  ...SUPPORTED_LANGUAGES.map(({ id, label, nativeName }) => ({ id, label, nativeName })),
]);

/** Labels that stored layouts still carry from earlier versions. */
export const DOCUMENT_LABEL_ALIASES: Readonly<Record<string, string>> = {
  Supplier: "Vendor",
  "Supplier account statement": "Vendor Account Statement",
  "Customer account statement": "Customer Account Statement",
  "Supplier owes us": "Vendor owes us",
  "Supplier owes you": "Vendor owes you",
  "We owe supplier": "We owe vendor",
  "You owe supplier": "You owe vendor",
};

const documentTexts = textsToTranslate({
  companyFallback: "Company",
  draftBanner: "Draft. Not a valid document.",
  continued: "continued",
  billingDetailsOnFile: "Billing details on file",
  issued: "Issued",
  due: "Due",
  status: "Status",
  currency: "Currency",
  paymentReference: "Payment reference",
  amountDue: "Amount due",
  lineNumber: "No.",
  productOrService: "Product or service",
  qty: "Quantity",
  unitPrice: "Unit price",
  amount: "Amount",
  noLineItems: "No line items",
  paymentInformation: "Payment information",
  referenceInstruction: "Quote {label} {number} with your payment.",
  terms: "Terms: {terms}",
  termsPaidInFull: "Paid in full",
  termsPerAgreement: "As agreed",
  appliedByCurrency: "Paid, by currency",
  appliedByMethod: "Paid, by method",
  paymentRecordsOne: "{count} payment",
  paymentRecordsMany: "{count} payments",
  subtotal: "Subtotal",
  discount: "Discount",
  total: "Total",
  paid: "Paid",
  balanceDue: "Balance due",
  notes: "Notes",
  preparedBy: "Prepared by",
  authorizedBy: "Authorized by",
  generatedBy: "Issued by {company}",
  page: "Page {page} of {pages}",
});
export type DocumentTexts = Record<keyof typeof documentTexts, string>;

export type DocumentLanguagePack = Pick<Language, "dir" | "locale"> & {
  language: Language["id"];
  /** The fixed words of documents, by key. */
  t: DocumentTexts;
  /** Any other label; unchanged when there is no translation. */
  label: (text: string) => string;
  format: typeof formatTemplate;
};

/** Load the language first, with `loadTranslations(language, "workspace")`. */
export function documentLanguagePack(value: unknown): DocumentLanguagePack {
  const { id, dir, locale } = languageOf(value);
  const texts = Object.entries(documentTexts).map(([key, text]) => [key, translateText(id, text)]);
  return {
    language: id,
    dir,
    locale,
    t: Object.fromEntries(texts) as DocumentTexts,
    label: (text) => {
      const current = DOCUMENT_LABEL_ALIASES[text.trim()] ?? text;
      const translated = translateText(id, current);
      return translated === current ? text : translated;
    },
    format: formatTemplate,
  };
}

export function isDocumentLanguageChoice(value: unknown): boolean {
  return DOCUMENT_LANGUAGE_CHOICES.some(({ id }) => id === value);
}

/** The document's own language, or with "auto" that of the screen. */
export function resolveDocumentLanguage(explicit: unknown, fallback: unknown): Language["id"] {
  const isOwn = explicit !== "auto" && isDocumentLanguageChoice(explicit);
  return normalizeLanguage(isOwn ? explicit : fallback);
}
