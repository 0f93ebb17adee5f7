// A table on paper: the company at the start, its name and day at the end, and the same lines and totals as on the page.
import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { openPrintHost, printElement, printHostOptions } from "../../components/print/canvasPrintHost.js";
import { buildDocumentPrintOptions } from "../../components/print/documentPrintOptions.js";
import { buildPrintDocument, type PrintDocument } from "../../components/print/printDocument.js";
import { preflightPrintCanvas } from "../../components/print/printPreflight.js";
import { type PrintResult, runPrintAction } from "../../components/print/printResult.js";
import { renderPrintCanvas } from "../../components/print/renderPrintCanvas.js";
import { currentUiLanguage } from "../../i18n/uiLanguage.js";
import { translate } from "../../i18n/useTranslate.js";
import { formatDay } from "../../lib/dateTimeFormat.js";
import { localDate } from "../../lib/localDate.js";
import { formatMoney } from "../../lib/moneyFormat.js";
import { type Letterhead, readPrintLayouts } from "../../lib/printLayouts.js";
import { measureColumnWidths } from "./adaptiveTable.js";
import { cellText, isRightAligned, type TableColumn } from "./tableColumn.js";
import type { CurrencyTotal } from "./tableTotals.js";

/**
 * What `printTable` needs to draw the sheet; the caller hands over rows and totals ready, and
 * nothing here filters, sorts or adds up.
 */
export type PrintedTable<Row> = {
  title: string;
  tableId?: string;
  columns: readonly TableColumn<Row>[];
  rows: readonly Row[];
  /**
   * By column key, one entry for each currency. On the plain sheet an object without keys leaves
   * the total line out, and a column without an entry gets an empty cell in it.
   */
  totals: Record<string, readonly CurrencyTotal[]>;
  fileName: string;
};

/**
 * Draws the table into a host element of its own, prints that element and takes it away again. The
 * layouts are read before the host is opened, so a failure there leaves no host behind.
 */
export async function printTable<Row>(table: PrintedTable<Row>): Promise<PrintResult> {
  const { title, fileName, columns } = table;
  const documentType = tablePrintType(table.tableId);
  const { getLayout, company } = await readPrintLayouts();
  const element = document.createElement("div");
  element.className = "data-table-print-host";
  const layout = getLayout(documentType);
  const close = openPrintHost(element);
  // A designed layout wins over the plain sheet. Both branches give back what removes the drawing,
  // and `close` is handed it at the end.
  const removeDrawing = layout
    ? renderPrintCanvas(element, layout, tablePrintDocument(table, documentType, company))
    : drawInto(element, <TableSheet {...table} company={company} />);
  const result = await runPrintAction(
    async () => {
      // Must pass before the print starts: when this rejects, `printElement` is not reached.
      await preflightPrintCanvas(element);
      // Wide tables lie on their side.
      const usual = { landscape: columns.length > 5, title, filenameBase: fileName };
      // Five columns are still upright by default, six are not. The host's options are spread
      // last, so they win over document options of the same name.
      return printElement({ ...buildDocumentPrintOptions("report", usual), ...printHostOptions(element) });
    },
    {
      title: translate("Table print failed"),
      fallbackMessage: translate(
        "The printable table could not be opened. Check the printer or destination and try again.",
      ),
    },
  );
  // Only after the print action has settled, since the drawing has to stay in the host while it is
  // being printed.
  close(removeDrawing);
  return result;
}

/** For a layout that somebody designed. */
function tablePrintDocument<Row>(table: PrintedTable<Row>, type: string, company: Letterhead): PrintDocument {
  const { title, columns, rows, totals } = table;
  // Measured from the same rows that are printed; a column's own `width` goes before the measured
  // one.
  const widths = measureColumnWidths(columns, rows);
  // Cells go in as finished text from `cellText`, in the order of the columns. Totals become a
  // flat list in that order too, one line for each currency: a column with EUR and USD gives two
  // lines under the same label.
  return buildPrintDocument({
    type,
    company,
    language: currentUiLanguage(),
    document: { title, number: title, date: formatDay(localDate(), { year: "always" }), status: translate("Report") },
    sections: [
      {
        columns: columns.map((column) => ({
          label: column.header ?? column.key,
          align: isRightAligned(column) ? "end" : "start",
          width: column.width ?? widths[column.key],
        })),
        rows: rows.map((row) => ({ values: columns.map((column) => cellText(column, row)) })),
      },
    ],
    totals: columns.flatMap((column) =>
      (totals[column.key] ?? []).map(({ currency, amount }) => ({
        label: column.header,
        value: formatMoney(amount, { currency, showCode: true }),
        strong: true,
      })),
    ),
  });
}

/** The key under which layouts for this list are kept: always the same for one table. */
function tablePrintType(tableId: string | undefined): string {
  // Tables without an id share this one key, and so one layout.
  if (!tableId) return "tableReport";
  // Mixes in each code point of the id as it was given. `Math.imul` multiplies within 32 bits and
  // `>>> 0` makes the result unsigned, so the hexadecimal text has no minus sign and at most eight
  // digits.
  let hash = 0x811c9dc5;
  for (const sign of tableId) hash = Math.imul(hash ^ (sign.codePointAt(0) ?? 0), 0x01000193) >>> 0;
  // The readable part: "Sales/Open-Items" becomes "sales_open_items". Ids that differ only in
  // case, in signs or after 48 characters come out alike here, and the hash, taken from the
  // untouched id, tells them apart.
  const name = tableId
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "_")
    .slice(0, 48);
  // Padding keeps the hash at eight digits. Any change to the name or the hash gives another key,
  // under which layouts kept so far are not found.
  return `table_${name}_${hash.toString(16).padStart(8, "0")}`;
}

/**
 * Draws React content into an element outside the page's own tree; the caller must call the
 * returned function to unmount it.
 */
function drawInto(element: HTMLElement, content: ReactNode): () => void {
  const root = createRoot(element);
  // `render` alone only schedules the work. Without `flushSync` the element could still be empty
  // when it is checked and printed.
  flushSync(() => root.render(content));
  return () => root.unmount();
}

function TableSheet<Row>({ title, columns, rows, totals, company }: PrintedTable<Row> & { company: Letterhead }) {
  // The place after the last column that is not money. Date, text, money, money gives 2, the first
  // amount. When the table ends in another type this equals the number of columns, so no column
  // matches; when all are money it is 0.
  const firstFigure = columns.findLastIndex(({ type }) => type !== "money") + 1;
  // Shared by head, body and total cells so that they line up. A column's own `rule`, even false,
  // goes before the computed place. `|| undefined` drops the attribute, as React would otherwise
  // write data-rule="false", which a selector for the bare attribute still matches.
  const place = (column: TableColumn<Row>, index: number) => ({
    "data-align": isRightAligned(column) ? "end" : "start",
    "data-rule": (column.rule ?? index === firstFigure) || undefined,
  });
  const hasTotals = Object.keys(totals).length > 0;
  return (
    <article className="print-sheet">
      <header data-print-hide="">
        <div>
          <strong>{company.name}</strong>
          <span>{company.address}</span>
        </div>
        <div>
          <strong>{title}</strong>
          <span>{formatDay(localDate(), { year: "always" })}</span>
        </div>
      </header>
      <table>
        <thead>
          <tr>
            {columns.map((column, index) => (
              <th key={column.key} {...place(column, index)}>
                {column.header ?? column.key}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, line) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: paper never changes
            <tr key={line}>
              {columns.map((column, index) => (
                <td key={column.key} {...place(column, index)}>
                  <bdi dir={isRightAligned(column) ? "ltr" : "auto"}>{cellText(column, row)}</bdi>
                </td>
              ))}
            </tr>
          ))}
          {hasTotals && (
            <tr className="print-total">
              {columns.map((column, index) => (
                <td key={column.key} {...place(column, index)}>
                  {totals[column.key]?.map(({ currency, amount }) => (
                    <bdi key={currency} dir="ltr">
                      {formatMoney(amount, { currency, showCode: true })}
                    </bdi>
                  ))}
                </td>
              ))}
            </tr>
          )}
        </tbody>
      </table>
    </article>
  );
}
