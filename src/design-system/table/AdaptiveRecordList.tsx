// The records of a table where there is no room for columns: two lines for each.
import { useVirtualizer } from "@tanstack/react-virtual";
import { type ReactNode, type RefObject, useId } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { IconButton } from "../Button.js";
import { Checkbox } from "../Choices.js";
import { classNames } from "../classNames.js";
import { MoreIcon } from "../icons.js";
import { assignRecordRoles, type RecordRoles } from "./adaptiveTable.js";
import { cellText, type TableColumn } from "./tableColumn.js";

type AdaptiveRecordListProps<Row> = {
  columns: readonly TableColumn<Row>[];
  rows: readonly Row[];
  /**
   * Must be unique and stable: it is the React key, the entry looked up in selectedSet, and the
   * title of a record when no column has the primary role.
   */
  rowKey: (row: Row) => string;
  /** What scrolls the list. */
  scroller: RefObject<HTMLElement | null>;
  renderValue: (row: Row, column: TableColumn<Row>) => ReactNode;
  /**
   * The bounds are those of the button stretched over the record, so they cover the whole record
   * and not only its text.
   */
  onActivate?: (row: Row, bounds: DOMRect) => void;
  /** Opens all that is known of the record, and what can be done with it. */
  onDetails?: (row: Row) => void;
  selectable?: boolean;
  /**
   * Holds the results of rowKey, not the rows themselves.
   */
  selectedSet: ReadonlySet<string>;
  onToggle: (row: Row) => void;
  rowClassName?: (row: Row) => string | undefined;
  /**
   * Counts the records before the first row given here. With 50, the first row is called record 51
   * in the labels, while aria-posinset still counts from 1 within this list.
   */
  rowIndexBase?: number;
};

export function AdaptiveRecordList<Row>({
  columns,
  rows,
  scroller,
  rowIndexBase = 0,
  ...props
}: AdaptiveRecordListProps<Row>) {
  const translate = useTranslate();
  // The roles depend on the columns alone, so they are worked out once for the list. Which of them
  // are filled is decided for each record.
  const roles = assignRecordRoles(columns);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller.current,
    // Only a first guess in pixels. Each rendered item passes itself to measureElement, and its
    // real height then replaces the guess.
    estimateSize: () => 59,
    overscan: 8,
  });
  // The list takes the height of all records together, though only those near the view are
  // rendered. The items are positioned absolutely and would give it no height, so without this
  // there would be nothing to scroll through.
  return (
    <ul aria-label={translate("Records")} className="relative" style={{ height: virtualizer.getTotalSize() }}>
      {virtualizer.getVirtualItems().map(({ index, start }) => {
        const row = rows[index];
        if (row === undefined) return null;
        // Since most records of a long list are not in the DOM, each item states its own position
        // and the full count to assistive technology. measureElement reads data-index to know
        // which record it measured, so the two belong together.
        return (
          <li
            key={props.rowKey(row)}
            ref={virtualizer.measureElement}
            data-index={index}
            aria-setsize={rows.length}
            aria-posinset={index + 1}
            style={{ transform: `translateY(${start}px)` }}
            className={classNames(
              "absolute inset-x-0 top-0 flex items-center gap-3 border-b border-line px-4 py-2.5",
              props.selectedSet.has(props.rowKey(row)) && "bg-accent-soft",
              props.rowClassName?.(row),
            )}
          >
            <AdaptiveRecord {...props} row={row} roles={roles} number={rowIndexBase + index + 1} />
          </li>
        );
      })}
    </ul>
  );
}

type AdaptiveRecordProps<Row> = Omit<AdaptiveRecordListProps<Row>, "columns" | "rows" | "scroller" | "rowIndexBase"> & {
  row: Row;
  roles: RecordRoles<Row>;
  number: number;
};

/**
 * The layers decide who gets a click. The text lies above the stretched button but lets the
 * pointer through to it, except on links and buttons inside. The checkbox is raised with z-1 and
 * the details button comes later in the order, so both stay reachable.
 */
function AdaptiveRecord<Row>({ row, roles, number, renderValue, ...props }: AdaptiveRecordProps<Row>) {
  const translate = useTranslate();
  const titleId = useId();
  const { primary, status, secondary } = roles;
  // Amounts without text drop out, so of a debit and a credit column usually one remains.
  // roles.amounts keeps the full number, which is how the second line knows that a lone amount
  // still needs its header.
  const amounts = roles.amounts.filter((column) => cellText(column, row) !== "");
  // The first filled amount stands beside the title. The second appears below only when there is
  // no status column, as both would use the same corner.
  const [amount, second] = amounts;
  // Empty facts are removed before the cut, so they take no place from filled ones: with a status,
  // the texts "", "A", "B", "C" show A and B. Without a status there is room for three.
  const facts = secondary.filter((column) => cellText(column, row) !== "").slice(0, status ? 2 : 3);
  return (
    <>
      {props.selectable && (
        <Checkbox
          aria-label={translate("Select record {number}", { number })}
          checked={props.selectedSet.has(props.rowKey(row))}
          onChange={() => props.onToggle(row)}
          data-workspace-dirty-ignore="true"
          className="relative z-1"
        />
      )}
      {/* The button lies over the whole record, so that links and boxes in it stay controls of their own. */}
      {props.onActivate && (
        <button
          type="button"
          aria-label={translate("Open record {number}", { number })}
          aria-describedby={titleId}
          onClick={(event) => props.onActivate?.(row, event.currentTarget.getBoundingClientRect())}
          className="absolute inset-0 focus-visible:-outline-offset-2 active:bg-press/50"
        />
      )}
      <div className="pointer-events-none relative min-w-0 flex-1 [&_a]:pointer-events-auto [&_button]:pointer-events-auto">
        <div className="flex items-baseline justify-between gap-3">
          <span id={titleId} className="truncate font-medium">
            {primary ? renderValue(row, primary) : props.rowKey(row)}
          </span>
          {amount && (
            <span className="shrink-0 font-medium">
              {amounts.length > 1 || !status ? <span className="sr-only">{amount.header} </span> : null}
              {renderValue(row, amount)}
            </span>
          )}
        </div>
        <div className="flex items-baseline justify-between gap-3 text-label text-ink-3">
          <span className="flex min-w-0 gap-2.5 truncate">
            {facts.map((column) => (
              <span key={column.key} className="truncate">
                <span className="sr-only">{column.header} </span>
                {renderValue(row, column)}
              </span>
            ))}
          </span>
          <span className="shrink-0 *:flex-row-reverse">
            {status
              ? renderValue(row, status)
              : second
                ? [second.header, " ", <span key="amount">{renderValue(row, second)}</span>]
                : // A lone amount says which of them it is: a debit or a credit.
                  roles.amounts.length > 1 && amount?.header}
          </span>
        </div>
      </div>
      {props.onDetails && (
        <IconButton
          icon={MoreIcon}
          label={translate("Details and actions for record {number}", { number })}
          aria-describedby={titleId}
          onClick={() => props.onDetails?.(row)}
          className="relative -ms-1.5 -me-2 text-ink-3"
        />
      )}
    </>
  );
}
