// The head of a table: sorts by a click, chooses all rows, and lets the edges of columns be dragged.
import type { KeyboardEvent, MouseEvent } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Checkbox } from "../Choices.js";
import { classNames } from "../classNames.js";
import { SortDownIcon, SortUpIcon } from "../icons.js";
import { isRightAligned, sortFieldOf } from "./tableColumn.js";
import { headHeight, type TableLayout } from "./tableLayout.js";
import type { SortCriterion } from "./tableRows.js";
import type { ColumnResize } from "./useColumnResize.js";

type TableHeadProps<Row> = {
  layout: TableLayout<Row>;
  /**
   * More than one criterion may be active; each column looks up its own to show the direction.
   */
  sort: readonly SortCriterion[];
  /** "some" while not all of the shown rows are chosen. */
  selection: "none" | "some" | "all";
  onToggleAll: () => void;
  /**
   * isAdded is true when Shift was held during the click. The grid passes it to sortAfterClick,
   * which works out the new criteria.
   */
  onSort: (key: string, isAdded: boolean) => void;
  /**
   * With null, no edge can be dragged and the handles are not drawn.
   */
  resize: ColumnResize | null;
};

export function TableHead<Row>({ layout, sort, selection, onToggleAll, onSort, resize }: TableHeadProps<Row>) {
  const translate = useTranslate();
  // The first column that can be sorted holds the head's place in the Tab order; the other sort
  // buttons have tabindex -1 and are reached by arrow. If no column sorts, this is -1 and matches
  // none.
  const sortable = layout.columns.findIndex((column) => sortFieldOf(column) !== null);
  return (
    <thead>
      <tr aria-rowindex={1} onKeyDown={moveInHead} className="bg-well text-label font-medium text-ink-2">
        <th scope="col" className={headClasses} style={{ height: headHeight }}>
          {layout.hasSelection ? (
            <span className="inline-flex align-middle">
              <Checkbox
                aria-label={translate("Select all rows")}
                checked={selection === "all"}
                indeterminate={selection === "some"}
                onChange={onToggleAll}
                data-workspace-dirty-ignore="true"
              />
            </span>
          ) : (
            <span className="sr-only">{translate("Row number")}</span>
          )}
        </th>
        {layout.columns.map((column, index) => {
          // Null means the column cannot be sorted, so its title is plain text instead of a
          // button.
          const field = sortFieldOf(column);
          const title = column.header ?? column.key;
          // A criterion may carry the sort field or the column's own key. Both are accepted, so a
          // column that sorts by another field still shows its arrow.
          const criterion = sort.find(({ key }) => key === field || key === column.key);
          // Falls back to the upward icon without a criterion, but the icon is drawn only when
          // there is one.
          const SortIcon = criterion?.dir === "desc" ? SortDownIcon : SortUpIcon;
          return (
            <th
              key={column.key}
              scope="col"
              data-column={column.key}
              aria-colindex={index + 2}
              aria-sort={criterion && (criterion.dir === "desc" ? "descending" : "ascending")}
              style={column.pinStyle}
              className={classNames(headClasses, "px-2.5 text-start", column.cellClass, column.pinStyle && "z-3")}
            >
              {field === null ? (
                <span className={classNames("block truncate", isRightAligned(column) && "money")}>{title}</span>
              ) : (
                <button
                  type="button"
                  data-sort-button=""
                  tabIndex={index === sortable ? 0 : -1}
                  onClick={(event: MouseEvent) => onSort(field, event.shiftKey)}
                  className={classNames(
                    "flex h-full w-full items-center gap-1 rounded-badge font-medium hover:text-ink focus-visible:-outline-offset-2",
                    isRightAligned(column) && "flex-row-reverse",
                    isRightAligned(column) && "[direction:ltr]",
                    criterion && "font-semibold text-ink",
                  )}
                >
                  <span className="truncate">{title}</span>
                  {criterion && <SortIcon className="size-3.5" />}
                </button>
              )}
              {resize && (
                <span
                  data-resize={column.key}
                  onPointerDown={(event) => resize.start(event, column)}
                  className="absolute inset-y-0 end-0 z-1 w-2 cursor-col-resize touch-none hover:bg-line-2"
                />
              )}
            </th>
          );
        })}
        {layout.hasMenu ? (
          <th scope="col" className={headClasses}>
            <span className="sr-only">{translate("Actions")}</span>
          </th>
        ) : (
          <td className={headClasses} />
        )}
      </tr>
    </thead>
  );
}

/**
 * Declared below the component that uses it, which works because it is read only when the head is
 * rendered, after the module has run. A pinned column adds z-3 to pass over the other head cells,
 * which are at z-2.
 */
const headClasses = "sticky top-0 z-2 border-b border-line-2 bg-well p-0 font-medium";

/** The head is one stop for the Tab key; arrows lead from column to column, and down into the rows. */
function moveInHead(event: KeyboardEvent<HTMLTableRowElement>): void {
  // In document order, which is the order of the columns. Columns that cannot be sorted have no
  // button, so the arrows skip them.
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>("[data-sort-button]")];
  const current = buttons.findIndex((button) => button.matches(":focus"));
  // The focus is on something else in the head, such as the box for all rows; its keys keep their
  // usual meaning.
  if (current < 0) return;
  // From right to left the next column lies on the left, so there ArrowLeft gives +1 and
  // ArrowRight gives -1.
  const onward = document.documentElement.dir === "rtl" ? -1 : 1;
  const step = event.key === "ArrowRight" ? onward : event.key === "ArrowLeft" ? -onward : 0;
  // The row that is the grid's tab stop, so going down returns to the line last focused. There is
  // none while no row is drawn with that tabindex.
  const firstRow = event.currentTarget.closest("table")?.querySelector<HTMLElement>("tbody tr[tabindex='0']");
  // A step past either end finds no button: from the first of three, index -1 is undefined and the
  // focus stays.
  const target = event.key === "ArrowDown" ? firstRow : step !== 0 ? buttons[current + step] : null;
  // Without a target the event is left alone, so Enter and Space still press the button and Tab
  // still leaves the head.
  if (!target) return;
  event.preventDefault();
  target.focus();
}
