// Takes a table out of the program: as a file for spreadsheets, or on paper.
import { useRef, useState } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { readWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { buildCsvText } from "../../lib/csvFile.js";
import { downloadFile } from "../../lib/downloadFile.js";
import { showToast } from "../../lib/toasts.js";
import { exportedTable } from "./exportedTable.js";
import { formatQuantity, type TableColumn } from "./tableColumn.js";
import { exportTableXlsx } from "./tableExport.js";
import type { CurrencyTotal } from "./tableTotals.js";

type TableOutputOptions<Row> = {
  /** The columns as they are shown. */
  columns: readonly TableColumn<Row>[];
  /** All rows that pass search and filters, over all pages. */
  rows: readonly Row[];
  /**
   * When given, what it loads takes the place of `rows`, in the export as in print.
   */
  loadAllRows?: () => Promise<readonly Row[]>;
  currentRow: (row: Row) => Row;
  fileName: string;
  title: string;
  tableId?: string;
  /**
   * Used by `print` alone; an export is given no totals.
   */
  totals: Record<string, readonly CurrencyTotal[]>;
  /** Prints in the page's own way. */
  onPrint?: () => unknown;
};

export function useTableOutput<Row>(options: TableOutputOptions<Row>) {
  const { columns, rows, loadAllRows, currentRow, fileName, title, tableId, totals, onPrint } = options;
  const translate = useTranslate();
  const [exporting, setExporting] = useState<"csv" | "xlsx" | null>(null);
  // A ref changes at once, so a second click before the next render is stopped too; `exporting`
  // changes only with that render and is there for the page to show.
  const isRunning = useRef(false);

  const exportAs = async (kind: "csv" | "xlsx") => {
    if (isRunning.current) return;
    isRunning.current = true;
    setExporting(kind);
    const isExcel = kind === "xlsx";
    try {
      // Loading stands inside the `try`, so a list that fails to load ends in the same notice as a
      // file that fails. `currentRow` puts unsaved changes into the file.
      const exported = (loadAllRows ? await loadAllRows() : rows).map(currentRow);
      const table = exportedTable(columns, exported, readWorkspaceTemplate().baseCurrencyCode);
      if (isExcel) await exportTableXlsx(`${fileName}.xlsx`, table);
      else downloadFile(`${fileName}.csv`, buildCsvText(table.columns, table.rows), "text/csv;charset=utf-8;");
      // The count is taken from the rows exported, so with `loadAllRows` it may differ from the
      // number in `rows`.
      showToast({
        title: isExcel ? translate("Excel export ready") : translate("CSV export ready"),
        message: translate("{count} rows exported using the current columns and filters.", {
          count: formatQuantity(exported.length),
        }),
        tone: "success",
      });
    } catch (error) {
      const fallback = isExcel
        ? translate("The Excel file could not be created.")
        : translate("The CSV file could not be created.");
      showToast({ title: translate("Export failed"), message: messageOf(error, fallback), tone: "error" });
    } finally {
      // Runs after a failure as well; a flag left standing would block each later export.
      isRunning.current = false;
      setExporting(null);
    }
  };

  const print = async () => {
    const fallback = onPrint
      ? translate("The report could not be prepared.")
      : translate("The report could not be loaded.");
    try {
      // The `await` matters: with a bare `return` a rejected promise would leave the function past
      // this `catch`, and no notice would appear.
      if (onPrint) return await onPrint();
      const printed = (loadAllRows ? await loadAllRows() : rows).map(currentRow);
      // Most people never print a list, so what draws it is loaded with the first.
      const { printTable } = await import("./printTable.js");
      await printTable({ title, tableId, columns, rows: printed, totals, fileName });
    } catch (error) {
      showToast({ title: translate("Print failed"), message: messageOf(error, fallback), tone: "error" });
    }
  };
  return { exporting, exportAs, print };
}

/**
 * Follows the hook's own result, so a change in what it returns reaches those who use this type.
 */
export type TableOutput = Pick<ReturnType<typeof useTableOutput>, "exporting" | "exportAs" | "print">;
