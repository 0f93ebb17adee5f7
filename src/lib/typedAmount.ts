// Reads the amounts that people type, with the points, commas and digits of any language.
import { currentUiLocale } from "../i18n/uiLanguage.js";
import { latinDigits } from "./foldSearchText.js";
import { decimalSeparator } from "./moneyFormat.js";

/** "1,250.50", "1 250,50" and "۱۲۵۰" as decimal text. What is no number stays as typed, for the form to refuse. */
export function readTypedAmount(typed: string): string {
  const latin = latinDigits(typed.normalize("NFKC"));
  const separator = decimalSeparator(currentUiLocale());
  const plain = latin.replace(/[\s'’٬]/g, "").replace("٫", separator);
  const grouping = separator === "," ? "." : ",";
  // A single point or comma with other than three digits after it can only mean decimals.
  const isForeignPoint =
    !plain.includes(separator) && new RegExp(`^-?\\d*\\${grouping}(\\d{1,2}|\\d{4,})$`).test(plain);
  return isForeignPoint ? plain.replace(grouping, ".") : plain.replaceAll(grouping, "").replace(separator, ".");
}
