// Text on its way into a spreadsheet, which would run some of it as a formula.

/** Numbers keep their sign; whatever else begins like a formula, also behind invisible characters, gets an apostrophe. */
export function spreadsheetText(value: unknown): string {
  if (value === null || value === undefined) return "";
  const text = String(value);
  if (typeof value === "number") return text;
  const isFormula = /^[\s\p{Cf}\p{Cc}]*[=+\-@\uFF1D\uFF0B\uFF0D\uFF20]/u.test(text) || /^\p{Cc}/u.test(text);
  return isFormula ? `'${text}` : text;
}

/** A cell of CSV, in quotes only where it needs them. */
export function quoteCell(value: unknown): string {
  const text = spreadsheetText(value);
  return /[",\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
