// Takes a table out of the program, as a file for spreadsheets.
import { useRef, useState } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { buildCsvText } from "../../lib/csvFile.js";
import { downloadFile } from "../../lib/downloadFile.js";
import { showToast } from "../../lib/toasts.js";
import { formatQuantity, type TableColumn } from "./tableColumn.js";
import { exportTableXlsx } from "./tableExport.js";

type TableOutputOptions<Row> = {
  /** The columns as they are shown. */
  columns: readonly TableColumn<Row>[];
  /** All rows that pass search and filters, over all pages. */
  rows: readonly Row[];
  loadAllRows?: () => Promise<readonly Row[]>;
  currentRow: (row: Row) => Row;
  fileName: string;
};

export function useTableOutput<Row>({ columns, rows, loadAllRows, currentRow, fileName }: TableOutputOptions<Row>) {
  const translate = useTranslate();
  const [exporting, setExporting] = useState<"csv" | "xlsx" | null>(null);
  const isRunning = useRef(false);

  const exportAs = async (kind: "csv" | "xlsx") => {
    if (isRunning.current) return;
    isRunning.current = true;
    setExporting(kind);
    const isExcel = kind === "xlsx";
    try {
      const exported = loadAllRows ? await loadAllRows() : rows;
      if (isExcel) await exportTableXlsx(`${fileName}.xlsx`, columns, exported, currentRow);
      else downloadFile(`${fileName}.csv`, buildCsvText(columns, exported, currentRow), "text/csv;charset=utf-8;");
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
      isRunning.current = false;
      setExporting(null);
    }
  };
  return { exporting, exportAs };
}

export type TableOutput = Pick<ReturnType<typeof useTableOutput>, "exporting" | "exportAs">;
