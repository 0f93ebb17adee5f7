// What a kind of document asks of a print, and how the person wants documents to be written.
import { isRecord } from "../../../lib/isRecord.js";
import { isDocumentLanguageChoice } from "../../i18n/documentLanguage.js";
import { readPersonal, writePersonal } from "../../lib/accountStorage.js";
import type { PrintOptions } from "../../lib/desktopBridge.js";
import { readStoredProfile } from "../../lib/session.js";

const languageKey = "kelo.documentLanguage";

/** `title` names the document in the dialog that saves it, `filenameBase` the file. */
export function buildDocumentPrintOptions(
  documentKind: NonNullable<PrintOptions["documentKind"]>,
  { title, ...options }: PrintOptions & { title: string },
): PrintOptions {
  return { documentKind, documentTitle: title, ...options };
}

export type DocumentPrintPreferences = {
  /** "auto" follows the screen. */
  documentLanguage: string;
  showLogo: boolean;
  logoUrl: string;
};

export function readDocumentPrintPreferences(): DocumentPrintPreferences {
  const stored = readStoredProfile()?.preferences?.printLayout;
  const { showLogo, logoUrl } = isRecord(stored) ? stored : {};
  return {
    documentLanguage: readPersonal(languageKey) ?? "auto",
    showLogo: showLogo !== false,
    logoUrl: typeof logoUrl === "string" ? logoUrl : "",
  };
}

/** What is no language of documents changes nothing. */
export function keepDocumentLanguage(language: string): void {
  if (isDocumentLanguageChoice(language)) writePersonal(languageKey, language);
}
