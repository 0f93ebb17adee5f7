// Reads a report as it stands on the page into the form that is printed: its tables, its marked totals, and the words around them.
import { localDate } from "../../lib/localDate.js";
import { buildPrintDocument, type PrintDocument, type PrintDocumentInput } from "./printDocument.js";

/**
 * Turns a report that stands in the DOM into the input of buildPrintDocument, reading the page as
 * it is at the moment of the call. Number, date, status and the like come from the region's data
 * attributes, and an empty attribute counts as a missing one. readTable makes a section of a table
 * that has rows, and textsAround gathers the words outside the tables as notes. If no table yields
 * a section, the whole text becomes a single cell under "Details".
 */
type ReportOptions = {
  type: string;
  company?: PrintDocumentInput["company"];
  language?: string;
  title?: string;
  party?: PrintDocumentInput["party"];
};

/**
 * Text inside a match is left out of the notes. Tables are listed because readTable has already
 * taken their contents.
 */
const notOnPaper = 'table, style, script, button, select, textarea, [data-print-hide], [class~="print:hidden"]';

export function reportPrintDocument(
  region: HTMLElement,
  { type, company, language, title = "Report", party }: ReportOptions,
): PrintDocument {
  // A party name found here replaces only the name of the given party; its other fields are kept.
  const { printParty, printNumber, printDate, printStatus, printCurrency, printReference } = region.dataset;
  // An empty table gives no section but still uses up its index, so the ids may run
  // report-table-0, report-table-2.
  const sections = [...region.querySelectorAll("table")].flatMap(readTable);
  // biome-ignore lint/performance/useDomNodeTextContent: what is hidden on the page does not belong on paper either
  const wholeText = region.innerText || region.textContent || "";
  return buildPrintDocument({
    type,
    company,
    language,
    party: printParty ? { ...party, name: printParty } : party,
    document: {
      title,
      number: printNumber || title,
      date: printDate || localDate(),
      status: printStatus || "Report",
      currency: printCurrency,
      reference: printReference,
    },
    sections:
      sections.length > 0
        ? sections
        : [{ id: "report-text", columns: [{ label: "Details" }], rows: [{ id: "report-text", values: [wholeText] }] }],
    totals: [...region.querySelectorAll<HTMLElement>("[data-print-total]")].map((total) => ({
      key: total.dataset.printTotal,
      label: total.dataset.printLabel || "Total",
      value: total.textContent?.trim(),
      strong: true,
    })),
    notes: textsAround(region).join("\n"),
  });
}

/**
 * Returns a list of one section or none, so that flatMap can drop a table without rows.
 */
function readTable(table: HTMLTableElement, place: number): NonNullable<PrintDocumentInput["sections"]>[number][] {
  const heads = [...(table.tHead?.rows ?? [])].map(cellTexts);
  // Foot rows come after the rows of all bodies, wherever the foot stands in the markup.
  const bodyRows = [...table.tBodies, ...(table.tFoot ? [table.tFoot] : [])].flatMap((part) => [...part.rows]);
  const rows = bodyRows
    .map((row, index) => ({ id: `report-${place}-${index}`, values: cellTexts(row) }))
    .filter(({ values }) => values.length > 0);
  if (rows.length === 0) return [];
  // The widest row decides, headings included, so a row longer than the headings loses no cell.
  // Rows is not empty here, which keeps the maximum finite.
  const columnCount = Math.max(...heads.map((cells) => cells.length), ...rows.map(({ values }) => values.length));
  const labelOf = (column: number) => {
    // Stacked headings are joined and repeats dropped: "Amount" across two columns above "Debit"
    // and "Credit" gives "Amount / Debit" and "Credit".
    const names = [...new Set(heads.map((cells) => cells[column]).filter(Boolean))];
    return names.join(" / ") || (columnCount === 1 ? "Details" : `Column ${column + 1}`);
  };
  return [
    {
      id: `report-table-${place}`,
      title: table.closest("section")?.querySelector("h2, h3")?.textContent?.trim(),
      columns: Array.from({ length: columnCount }, (_, column) => ({ label: labelOf(column) })),
      rows,
    },
  ];
}

/** A cell across several columns leaves the others empty. */
function cellTexts(row: HTMLTableRowElement): string[] {
  // With a colSpan of 3 this is the text and two empty strings, so later cells keep their column
  // number.
  return [...row.cells].flatMap((cell) => [
    cell.textContent?.trim() ?? "",
    ...Array.from({ length: cell.colSpan - 1 }, () => ""),
  ]);
}

function textsAround(region: HTMLElement): string[] {
  const texts = document.createTreeWalker(region, NodeFilter.SHOW_TEXT);
  const found: string[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim();
    // closest also climbs beyond the region, so a match counts only if the region contains it. A
    // table or hidden element around the whole report therefore does not empty the notes.
    const hidden = texts.currentNode.parentElement?.closest(notOnPaper);
    if (text && !(hidden && region.contains(hidden))) found.push(text);
  }
  return found;
}
