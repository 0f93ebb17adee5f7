// One record in a table. It is drawn again only when something of its own changes.
import { type KeyboardEvent, type MouseEvent, memo, type ReactNode } from "react";
import { Money } from "../../components/Money.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Checkbox } from "../Choices.js";
import { classNames } from "../classNames.js";
import { CheckIcon, ForwardIcon, MoreIcon } from "../icons.js";
import { readDocumentStatus, Status } from "../Status.js";
import { CellEditor } from "./CellEditor.js";
import { currencyOf, readField, type TableColumn, valueText } from "./tableColumn.js";
import type { TableLayout } from "./tableLayout.js";

/**
 * Draws one record as a table row: a leading cell for number and checkbox, one cell for each
 * column of the layout, and a closing cell for the row menu. The row keeps no state of its own;
 * selection, focus, edits and expansion come in as props, and whatever the user does goes out
 * through the shared functions, named by place or by row key. Edited values are laid over the
 * record before drawing, so the cells show them at once. The focused cell swaps its content for an
 * editor while there is an edit text. Cell content picks one manner of showing a value, from the
 * column's own drawing down to plain text.
 */
export type RowFunctions = {
  /**
   * The expander and the menu button do not stop their clicks, so this runs after their own
   * handler too. The event's target tells them apart, by `data-expander` and `data-row-menu`.
   */
  onRowClick: (item: number, event: MouseEvent<HTMLElement>) => void;
  onRowDoubleClick: (item: number, event: MouseEvent<HTMLElement>) => void;
  /**
   * Comes from a right click anywhere in the row and from a plain click on the menu button, so the
   * event may be of either kind.
   */
  onRowMenu: (item: number, event: MouseEvent<HTMLElement>) => void;
  /**
   * A null column means the row itself has the focus. Keys pressed in something inside, such as
   * the checkbox or the editor, are not passed on, because the event's target must be the very
   * element that listens.
   */
  onKeyDown: (item: number, column: number | null, event: KeyboardEvent<HTMLElement>) => void;
  onFocus: (item: number, column: number | null) => void;
  toggleSelected: (rowKey: string) => void;
  toggleDetails: (rowKey: string) => void;
  /**
   * `next` is the key press the editor hands over with the value, if there was one.
   */
  commitEdit: (rowKey: string, columnKey: string, value: unknown, next?: KeyboardEvent) => void;
  cancelEdit: () => void;
};

export type TableRowProps<Row> = {
  row: Row;
  /**
   * Names the record in selection, details and edits, while `item` serves for focus, clicks and
   * keys.
   */
  rowKey: string;
  /** The place among the lines of the table, groups counted. */
  item: number;
  /** The number that is shown. */
  number: number;
  /**
   * Shared by the rows. `memo` compares props by identity, so a new layout object draws every row
   * again, even if its contents are equal.
   */
  layout: TableLayout<Row>;
  /**
   * New values by column key, or undefined if nothing was edited. A key that is present marks its
   * cell as edited, even if its value is undefined.
   */
  edits: Record<string, unknown> | undefined;
  isSelected: boolean;
  /**
   * Lets the Tab key reach the row, but only while `focusedColumn` is null; otherwise the focused
   * cell takes the tab stop.
   */
  isTabStop: boolean;
  isExpanded: boolean;
  isVoided: boolean;
  isCurrent: boolean;
  /**
   * Counted from zero among the layout's columns, without the leading cell; null when no cell of
   * this row has the focus.
   */
  focusedColumn: number | null;
  /** The text the editor of the focused cell begins with; null while the cell only shows. */
  editText: string | null;
  className?: string;
  /**
   * Must keep its identity between draws of the table, or `memo` spares nothing.
   */
  functions: RowFunctions;
};

// The cast keeps the row's type, which `memo` forgets.
export const TableRow = memo(TableRowView) as typeof TableRowView;

/**
 * Places count from zero here but ARIA counts from one, and the first row and column numbers are
 * left free. So item 0 gets `aria-rowindex` 2 and column 0 gets `aria-colindex` 2, while
 * `data-cell` keeps the plain "0:0".
 */
function TableRowView<Row>(props: TableRowProps<Row>) {
  const translate = useTranslate();
  const { rowKey, item, number, layout, edits, isSelected, focusedColumn, functions } = props;
  // A copy, so the record itself stays as it was. Edited fields win over the given ones.
  const row = edits ? { ...props.row, ...edits } : props.row;
  return (
    <tr
      data-item={item}
      aria-rowindex={item + 2}
      aria-selected={layout.hasSelection ? isSelected : undefined}
      aria-expanded={layout.hasDetails ? props.isExpanded : undefined}
      aria-current={props.isCurrent || undefined}
      tabIndex={props.isTabStop && focusedColumn === null ? 0 : -1}
      onClick={(event) => functions.onRowClick(item, event)}
      onDoubleClick={(event) => functions.onRowDoubleClick(item, event)}
      onContextMenu={(event) => functions.onRowMenu(item, event)}
      onFocus={(event) => event.target === event.currentTarget && functions.onFocus(item, null)}
      onKeyDown={(event) => event.target === event.currentTarget && functions.onKeyDown(item, null, event)}
      className={classNames(
        "group/row outline-none",
        "focus-visible:*:border-y focus-visible:*:border-y-accent-text",
        isSelected ? "bg-accent-soft *:border-accent-line" : props.isCurrent ? "bg-press" : "bg-page hover:bg-hover",
        props.isVoided && "text-ink-3",
        props.className,
      )}
    >
      <td className="relative border-b border-line px-0 text-center" style={{ height: layout.rowHeight }}>
        {isSelected && <span className="absolute inset-y-0 start-0 w-0.5 bg-accent" />}
        {layout.hasNumbers && (
          <span
            className={classNames(
              "text-code text-ink-3 tabular-nums",
              layout.hasSelection && "group-hover/row:hidden group-focus-within/row:hidden",
              layout.hasSelection && isSelected && "hidden",
            )}
          >
            {number}
          </span>
        )}
        {layout.hasSelection && (
          <span
            className={classNames(
              "items-center justify-center align-middle",
              isSelected || !layout.hasNumbers
                ? "inline-flex"
                : "hidden group-focus-within/row:inline-flex group-hover/row:inline-flex",
            )}
          >
            <Checkbox
              tabIndex={-1}
              aria-label={translate("Select row {number}", { number })}
              checked={isSelected}
              onChange={() => functions.toggleSelected(rowKey)}
              data-workspace-dirty-ignore="true"
            />
          </span>
        )}
      </td>
      {layout.columns.map((column, index) => {
        const isFocused = focusedColumn === index;
        // Tested against null because an empty text is a valid start: the editor then opens blank.
        const isEdited = isFocused && props.editText !== null;
        return (
          <td
            key={column.key}
            aria-colindex={index + 2}
            data-cell={`${item}:${index}`}
            tabIndex={isFocused ? 0 : layout.isEditable ? -1 : undefined}
            onFocus={(event) => event.target === event.currentTarget && functions.onFocus(item, index)}
            onKeyDown={(event) => event.target === event.currentTarget && functions.onKeyDown(item, index, event)}
            style={column.pinStyle}
            className={classNames(
              "overflow-hidden border-b border-line text-ellipsis whitespace-nowrap",
              "focus:outline-2 focus:-outline-offset-2 focus:outline-accent-text",
              isEdited ? "p-0 outline-2 -outline-offset-2 outline-accent-text" : "px-2.5 py-0",
              !props.isVoided && (column.emphasis ? emphases[column.emphasis] : undefined),
              edits && column.key in edits && !isEdited && "bg-warning-soft",
              column.cellClass,
            )}
          >
            {index === 0 && layout.hasDetails && (
              <button
                type="button"
                tabIndex={-1}
                data-expander="true"
                aria-label={translate("Details of row {number}", { number })}
                aria-expanded={props.isExpanded}
                onClick={() => functions.toggleDetails(rowKey)}
                className="-ms-1.5 me-0.5 inline-flex size-5 items-center justify-center rounded-badge align-top text-ink-3 hover:text-ink"
              >
                <span className={classNames("turns inline-flex", props.isExpanded && "rotate-90")}>
                  <ForwardIcon />
                </span>
              </button>
            )}
            {isEdited ? (
              <CellEditor
                column={column}
                text={props.editText ?? ""}
                label={column.header ?? column.key}
                onCommit={(value, key) => functions.commitEdit(rowKey, column.key, value, key)}
                onCancel={functions.cancelEdit}
              />
            ) : (
              <CellContent column={column} row={row} isVoided={props.isVoided} />
            )}
          </td>
        );
      })}
      <td className="border-b border-line p-0 text-center">
        {layout.hasMenu && (
          <button
            type="button"
            tabIndex={-1}
            data-row-menu="true"
            aria-haspopup="menu"
            aria-label={translate("Actions for row {number}", { number })}
            onClick={(event) => functions.onRowMenu(item, event)}
            className="inline-flex size-6 items-center justify-center rounded-control align-middle opacity-0 hover:bg-press focus:opacity-100 group-focus-within/row:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100"
          >
            <MoreIcon />
          </button>
        )}
      </td>
    </tr>
  );
}

/**
 * Left out for voided rows, whose cells keep the muted colour of the whole row.
 */
const emphases = { strong: "font-medium", quiet: "text-ink-3" };

type CellContentProps<Row> = { column: TableColumn<Row>; row: Row; isVoided?: boolean };

/** The value in the manner of its column. */
export function CellContent<Row>({ column, row, isVoided = false }: CellContentProps<Row>) {
  const translate = useTranslate();
  // A column's own drawing goes before everything else and receives the row with its edits.
  if (column.render) return <Words>{column.render(row)}</Words>;
  const value = readField(row, column.key);
  // Compared strictly: a value of 1 does not find an option of "1" and goes on to the checks
  // below.
  const option = column.editOptions?.find((known) => known.value === value);
  if (option) return <Words>{option.label}</Words>;
  if (column.type === "money") {
    // Only a missing amount leaves the cell empty here. Zero goes on to `Money`, together with the
    // column's `blankZero`.
    if (value === null || value === undefined || value === "") return null;
    return (
      <Money
        value={value}
        currency={currencyOf(column, row)}
        blankZero={column.blankZero}
        className={isVoided ? "line-through" : undefined}
      />
    );
  }
  // A value that yields no status is not lost; it falls through to the checks below.
  const status = column.type === "status" ? readDocumentStatus(value) : null;
  if (status) return <Status status={status} />;
  if (typeof value === "boolean")
    return value ? <CheckIcon aria-label={translate("Yes")} className="inline text-ink-3" /> : null;
  return <Words>{valueText(column, row)}</Words>;
}

/** What people typed reads, and is cut, in the direction of its own script, whatever the page's. */
function Words({ children }: { children: ReactNode }) {
  // Elements and numbers pass unchanged; only text that is not empty gets the wrapper that cuts
  // it.
  if (typeof children !== "string" || children === "") return children;
  return (
    <span dir="auto" className="inline-block max-w-full truncate align-top">
      {children}
    </span>
  );
}
