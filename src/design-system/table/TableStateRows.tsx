// Where the first record would be: bars while the rows are on their way, or why there are none and what to do.
import type { ReactNode } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { classNames } from "../classNames.js";
import { Skeleton, useIsLate } from "../StateMessage.js";
import { isRightAligned } from "./tableColumn.js";
import type { TableLayout } from "./tableLayout.js";

const barWidths = ["74%", "52%", "64%", "58%", "68%"];

export function LoadingRows<Row>({ layout, rows = 12 }: { layout: TableLayout<Row>; rows?: number }) {
  const translate = useTranslate();
  // Most answers come sooner than bars could be noticed.
  const isLate = useIsLate();
  return Array.from({ length: rows }, (_, row) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the bars are alike and never change places
    <tr key={row} aria-hidden={row > 0} aria-busy="true">
      <td className="border-b border-line p-0" style={{ height: layout.rowHeight }}>
        {row === 0 && <span className="sr-only">{translate("Loading")}</span>}
      </td>
      {layout.columns.map((column, index) => (
        <td key={column.key} className={classNames("border-b border-line px-2.5 py-0", column.cellClass)}>
          {isLate && (
            <Skeleton
              width={barWidths[(row * 2 + index) % barWidths.length]}
              className={isRightAligned(column) ? "ms-auto [[dir=rtl]_&]:ms-0 [[dir=rtl]_&]:me-auto" : undefined}
            />
          )}
        </td>
      ))}
      <td className="border-b border-line p-0" />
    </tr>
  ));
}

/** Begins where the first column does. */
export function MessageRow({ colSpan, start, children }: { colSpan: number; start: number; children: ReactNode }) {
  return (
    <tr>
      <td colSpan={colSpan} className="p-0 align-top" style={{ paddingInlineStart: start }}>
        {children}
      </td>
    </tr>
  );
}
