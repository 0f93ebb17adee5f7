// CSV that a spreadsheet opens as data: text that it would run as a formula is marked as text.

/** Numbers keep their sign; whatever else begins like a formula, also behind invisible characters, gets an apostrophe. */
export function quoteCell(value: unknown): string {
  if (value === null || value === undefined) return "";
  let text = String(value);
  if (typeof value !== "number") {
    if (/^[\s\p{Cf}\p{Cc}]*[=+\-@\uFF1D\uFF0B\uFF0D\uFF20]/u.test(text)) text = `'${text}`;
    if (/^\p{Cc}/u.test(text)) text = `'${text}`;
  }
  return /[",\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
