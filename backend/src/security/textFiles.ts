// Text files that open as text: no hidden characters, no markup a browser would run, no formula a spreadsheet would.

const mostCells = 1_000_000;
const activeMarkup = /<\s*(!doctype\s+html|html|script|svg|iframe|object|embed)(?!\w)/i;
/** A plain amount may begin with a sign. */
const signedNumber = /^[+-]((\d{1,3}(,\d{3})+|\d+)(\.\d+)?|\.\d+)(e[+-]?\d+)?%?$/i;

/** The text of strict UTF-8 without control characters, else null. */
export function readableText(bytes: Buffer): string | null {
  try {
    const text = new TextDecoder("utf-8", { fatal: true }).decode(bytes);
    return /[^\P{Cc}\t\n\r]/u.test(text) ? null : text;
  } catch {
    return null;
  }
}

export function isPlainText(bytes: Buffer): boolean {
  const text = readableText(bytes);
  return text !== null && !activeMarkup.test(text);
}

export function isSafeCsvFile(bytes: Buffer): boolean {
  const text = readableText(bytes);
  return text !== null && isSafeCsv(text);
}

export function isSafeCsv(text: string): boolean {
  let position = 0;
  for (let cells = 1; cells <= mostCells; cells += 1) {
    const cell = text[position] === '"' ? readQuotedCell(text, position) : readPlainCell(text, position);
    if (!cell || csvCellHasFormula(cell.value)) return false;
    if (cell.end === text.length) return true;
    position = cell.end + (text.startsWith("\r\n", cell.end) ? 2 : 1);
  }
  return false;
}

/** Also behind blanks and invisible characters, and in the full-width signs of East Asian keyboards. */
export function csvCellHasFormula(cell: string): boolean {
  const visible = cell.normalize("NFKC").replace(/^[\s\p{Cf}]+/u, "");
  return /^[=@]/.test(visible) || (/^[+-]/.test(visible) && !signedNumber.test(visible));
}

type Cell = { value: string; end: number };

function readPlainCell(text: string, start: number): Cell | null {
  const separator = /[",\r\n]/g;
  separator.lastIndex = start;
  const end = separator.exec(text)?.index ?? text.length;
  // Programs disagree on a quote in the middle, so what one shows as text another may run.
  return text[end] === '"' ? null : { value: text.slice(start, end), end };
}

function readQuotedCell(text: string, start: number): Cell | null {
  let quote = text.indexOf('"', start + 1);
  while (quote !== -1 && text[quote + 1] === '"') quote = text.indexOf('"', quote + 2);
  const end = quote + 1;
  if (quote === -1 || (end < text.length && !/[,\r\n]/.test(text.charAt(end)))) return null;
  return { value: text.slice(start + 1, quote).replaceAll('""', '"'), end };
}
