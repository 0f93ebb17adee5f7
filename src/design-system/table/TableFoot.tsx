// The foot of a table: which rows are shown and what they come to; with a selection, its actions and its totals.
import type { ReactNode } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { messageOf } from "../../lib/apiErrors.js";
import { Button, IconButton } from "../Button.js";
import { classNames } from "../classNames.js";
import { BackIcon, ErrorIcon, ForwardIcon } from "../icons.js";
import { formatQuantity } from "./tableColumn.js";
import type { TableLayout } from "./tableLayout.js";
import type { TableEdits } from "./useTableEdits.js";

/**
 * Pages count from 1, and total is the number of rows over all pages, not those of the current
 * one.
 */
export type TablePaging = { page: number; pageSize: number; total: number; onPage: (page: number) => void };

export type FootNoteProps = {
  paging: TablePaging;
  selectedCount: number;
  selectionActions: ReactNode;
  onClearSelection: () => void;
  /**
   * While this holds pending changes, their count and buttons displace the selection and the range
   * of rows.
   */
  edits: TableEdits;
  summaryLabel?: string;
  /** Why the rows on screen may be old. */
  staleReason?: unknown;
  onRetry?: () => unknown;
};

/** What stands at the start of the foot: unsaved changes first, then the selection, else the range of rows. */
export function FootNote({ paging, selectedCount, selectionActions, onClearSelection, edits, ...rest }: FootNoteProps) {
  const translate = useTranslate();
  // Pending changes are keyed by row, so two changed cells in the same row count as one.
  const changedRows = Object.keys(edits.pending).length;
  if (changedRows > 0) {
    return (
      <span className="flex items-center gap-2">
        {edits.error && (
          <span role="alert" className="flex items-center gap-1.5 text-negative">
            <ErrorIcon />
            {edits.error}
          </span>
        )}
        <span className="me-2 font-semibold">{translate("{count} pending changes", { count: changedRows })}</span>
        <Button variant="plain" disabled={edits.isSaving} onClick={edits.discard}>
          {translate("Discard")}
        </Button>
        <Button disabled={!edits.canSave} busy={edits.isSaving} busyLabel={translate("Saving…")} onClick={edits.save}>
          {translate("Save changes")}
        </Button>
      </span>
    );
  }
  // Reached only without pending changes. The selection itself is kept while they are shown, and
  // its actions come back once the changes are saved or discarded.
  if (selectedCount > 0) {
    return (
      <span className="flex items-center gap-1">
        <span className="me-3 font-semibold">
          {translate("{count} selected", { count: formatQuantity(selectedCount) })}
        </span>
        {selectionActions}
        <Button variant="plain" onClick={onClearSelection}>
          {translate("Clear")}
        </Button>
      </span>
    );
  }
  // Any truthy value counts as a reason, and messageOf turns it into text. The warning takes the
  // place of the range, so the page buttons are not drawn while it stands. The button to try again
  // needs onRetry.
  if (rest.staleReason) {
    return (
      <span role="alert" className="flex items-center gap-2">
        <ErrorIcon className="text-negative" />
        {translate("These rows may be out of date. {reason}", { reason: messageOf(rest.staleReason) })}
        {rest.onRetry && (
          <Button variant="plain" onClick={rest.onRetry}>
            {translate("Try again")}
          </Button>
        )}
      </span>
    );
  }
  // With nothing more urgent to say, the foot shows the range. The summary label replaces the
  // plain row count only when everything fits on one page.
  return <RowRange {...paging} summaryLabel={rest.summaryLabel} />;
}

function RowRange({ page, pageSize, total, onPage, summaryLabel }: TablePaging & { summaryLabel?: string }) {
  const translate = useTranslate();
  // An empty table still has one page. For a total of 0 the division gives 0, the maximum makes it
  // 1, and the text reads as a count of rows without page buttons.
  const pages = Math.max(1, Math.ceil(total / pageSize));
  // First row of the page, counted from 1. Page 3 with 50 rows a page and 120 in total gives 101,
  // and the upper end is the smaller of 120 and 150, so the range reads 101–120.
  const from = (page - 1) * pageSize + 1;
  return (
    <span className="flex items-center gap-2 text-ink-2 tabular-nums">
      {pages === 1
        ? (summaryLabel ?? translate("{count} rows", { count: formatQuantity(total) }))
        : translate("{from}–{to} of {total}", {
            from: formatQuantity(from),
            to: formatQuantity(Math.min(total, from + pageSize - 1)),
            total: formatQuantity(total),
          })}
      {pages > 1 && (
        <span className="flex">
          <IconButton
            icon={BackIcon}
            className="turns"
            label={translate("Previous page")}
            disabled={page <= 1}
            onClick={() => onPage(page - 1)}
          />
          <IconButton
            icon={ForwardIcon}
            className="turns"
            label={translate("Next page")}
            disabled={page >= pages}
            onClick={() => onPage(page + 1)}
          />
        </span>
      )}
    </span>
  );
}

type TableFootProps<Row> = {
  layout: TableLayout<Row>;
  /** By column; nothing for a column without a total. */
  totals: Record<string, ReactNode>;
  /**
   * The note at the start, which shares its cell with the columns that come before the first
   * total.
   */
  children: ReactNode;
};

export function TableFoot<Row>({ layout, totals, children }: TableFootProps<Row>) {
  const { columns } = layout;
  // Looks at the totals handed in and not at the column's own total setting, because the caller
  // may supply a figure for a column that has none. Only undefined counts as missing, so a null
  // entry still ends the label cell. For totals at columns 2 and 4 of six, the label spans 3 and
  // cells follow for columns 2 to 5, with column 3 empty.
  const found = columns.findIndex(({ key }) => totals[key] !== undefined);
  const firstTotal = found < 0 ? columns.length : found;
  // Each cell is sticky by itself to hold the foot at the bottom. The note inside the first cell
  // is sticky towards the start as well, so it stays in view when a wide table is scrolled
  // sideways.
  const classes = "sticky bottom-0 z-2 h-11.5 border-t border-line-2 bg-page px-2.5 py-1.5";
  return (
    <tfoot>
      <tr>
        <td colSpan={1 + firstTotal} className={classNames(classes, "ps-5 whitespace-nowrap")}>
          <span className="sticky start-5 inline-block">{children}</span>
        </td>
        {columns.slice(firstTotal).map(({ key, cellClass }) => (
          <td
            key={key}
            className={classNames(classes, "money", cellClass.includes("border-s") && "border-s border-s-line-2")}
          >
            {totals[key]}
          </td>
        ))}
        <td className={classNames(classes, "px-0")} />
      </tr>
    </tfoot>
  );
}
