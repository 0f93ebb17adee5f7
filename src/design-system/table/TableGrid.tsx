// The table itself, where there is room for columns.
import { type MouseEvent, type ReactNode, type RefObject, useRef } from "react";
import { useFrameShortcuts } from "../../components/shell/useFrameShortcuts.js";
import { LedgerTotal } from "../LedgerTotal.js";
import type { MenuItem } from "../ShellDropdownMenu.js";
import { useStableFunctions } from "../useStableFunctions.js";
import { ExpandedRowPanel } from "./ExpandedRowPanel.js";
import { GroupRow } from "./GroupRow.js";
import { TableBody } from "./TableBody.js";
import { TableFoot } from "./TableFoot.js";
import { TableHead } from "./TableHead.js";
import { TableRow } from "./TableRow.js";
import { LoadingRows, MessageRow } from "./TableStateRows.js";
import type { DataTableProps } from "./tableProps.js";
import { sortAfterClick } from "./tableRows.js";
import { columnTotals } from "./tableTotals.js";
import { useColumnResize } from "./useColumnResize.js";
import type { useDataTable } from "./useDataTable.js";
import type { TableEdits } from "./useTableEdits.js";
import { useTableKeyboard } from "./useTableKeyboard.js";
import type { useTableSelection } from "./useTableSelection.js";

/**
 * What the grid and the records on a phone have in common. Both draw from the same table state,
 * selection and edits, so a selection or an unsaved change does not depend on which of the two is
 * shown.
 */
export type TableContentProps<Row> = {
  given: DataTableProps<Row>;
  table: ReturnType<typeof useDataTable<Row>>;
  selection: ReturnType<typeof useTableSelection>;
  edits: TableEdits;
  /** The row with its unsaved changes. */
  currentRow: (row: Row) => Row;
  /**
   * When there are any, the foot adds up these rows instead of using the table's totals. The box
   * in the head is worked out separately, from the shown rows only.
   */
  selectedRows: readonly Row[];
  scroller: RefObject<HTMLElement | null>;
  isLoading: boolean;
  /** At the start of the foot. */
  note: ReactNode;
  /** In place of rows. */
  children: ReactNode;
};

/**
 * Only the grid opens a menu at a point; the records list the same row actions as buttons in their
 * sheet.
 */
type TableGridProps<Row> = TableContentProps<Row> & {
  openMenu: (menu: { items: readonly MenuItem[]; at: { x: number; y: number } }) => void;
};

/**
 * Places inside a row that answer a click themselves. A click in one of them must not select,
 * activate or open the row as well.
 */
const ownControls = "input, [data-row-menu], [data-expander], a, button, select, textarea, label";

export function TableGrid<Row>(props: TableGridProps<Row>) {
  const { given, table, selection, edits, currentRow, selectedRows, scroller, openMenu } = props;
  const { items, layout, keyOf, shown, state, baseCurrencyCode } = table;
  const element = useRef<HTMLTableElement>(null);
  // TableBody puts its scroll function here when it mounts. While the rows are loading or a
  // message stands in their place, there is none.
  const scrollTo = useRef<(item: number) => void>(null);
  const resize = useColumnResize(table.onResize, table.onResized);
  // Worked out at each call from the rows as they are now shown. Their order decides which rows
  // lie between the two ends of a range.
  const shownKeys = () => shown.map(keyOf);

  // The caller gets the row with its unsaved changes and the place of the element on screen, so
  // that something can be anchored to it.
  const activate = (row: Row, from: Element) => given.onActivate?.(currentRow(row), from.getBoundingClientRect());
  // The first way that applies wins: onOpen, then activation if an element is given, then folding
  // the details in or out. The mouse handlers pass no element, because a click has already
  // activated the row where onActivate exists. So in a table with neither handler, a click toggles
  // the details.
  const open = (row: Row, from?: Element) => {
    if (given.onOpen) given.onOpen(row);
    else if (from) activate(row, from);
    else if (given.renderDetails) table.toggleDetails(keyOf(row));
  };
  // Tells whether a menu was opened. Groups, detail lines and rows without actions give false,
  // which lets onRowMenu leave the browser's own menu alone.
  const openRowMenu = (item: number, at: { x: number; y: number }) => {
    const line = items[item];
    const actions = line?.kind === "row" ? given.rowActions?.(currentRow(line.row)) : undefined;
    if (line?.kind !== "row" || !actions?.length) return false;
    // Only lines near the visible part are in the document, so the row may not be found. Then it
    // is not activated, but the menu still opens at the given point.
    const row = element.current?.querySelector(`[data-item="${item}"]`);
    if (row) activate(line.row, row);
    openMenu({ items: actions, at });
    return true;
  };

  // Some of the actions below read keyboard itself. That works because they run on later key
  // presses, when the constant has been assigned; none of them may be called while the hook is
  // still running.
  const keyboard = useTableKeyboard({
    table: element,
    items,
    columns: layout.columns,
    hasSelection: layout.hasSelection,
    // Reads the ref at the time of the call, since TableBody fills it only after this render.
    scrollTo: (item) => scrollTo.current?.(item),
    currentRow,
    actions: {
      open: (row) => open(row, element.current?.querySelector(`[data-item="${keyboard.focus?.item}"]`) ?? undefined),
      openMenu: openRowMenu,
      toggle: (row) => selection.toggle(keyOf(row)),
      // Starts the range at the row being left unless that row is selected already; then the
      // existing anchor stays. Going from row 3 to 4 with nothing selected anchors at 3 and
      // extends to 4. The anchor must be set before extending.
      extend: (from, to) => {
        if (!selection.selected.has(keyOf(from))) selection.setAnchor(keyOf(from));
        selection.extendTo(keyOf(to), shownKeys());
      },
      clearSelection: () => {
        if (selection.selected.size > 0) selection.clear();
        return selection.selected.size > 0;
      },
      selectAll: () => selection.selectAll(shownKeys()),
      toggleGroup: table.toggleGroup,
      // Stored under the row key and the column key, the same pending changes that commitEdit
      // writes to and the foot counts.
      setValue: (row, column, value) => edits.set(keyOf(row), column.key, value),
      endOfGrid: given.onEndOfGrid,
    },
  });

  // The list is what its page is for: the arrow leads into it from wherever else the focus is.
  const enterKeys: Record<string, () => unknown> =
    table.isListPage && items.length > 0 ? { ArrowDown: () => keyboard.go(keyboard.focus?.item ?? 0, null) } : {};
  // Hooks must run in every render, so an empty map is passed when the arrow should do nothing:
  // outside a list page or with no lines.
  useFrameShortcuts(enterKeys);

  // One set of handlers serves all rows. They take a line index or a row key as argument and look
  // up the line when called, so no row needs functions of its own.
  const functions = useStableFunctions({
    onRowClick(item: number, event: MouseEvent<HTMLElement>) {
      const line = items[item];
      if (line?.kind !== "row" || !(event.target instanceof Element)) return;
      const control = event.target.closest(ownControls);
      // closest also climbs past the row, so a match counts only if it lies inside. A label around
      // the whole table would otherwise swallow every click.
      if (control && event.currentTarget.contains(control)) return;
      const key = keyOf(line.row);
      // If extendTo reports no range, the click goes on as a plain one and sets the anchor.
      if (layout.hasSelection && event.shiftKey && selection.extendTo(key, shownKeys())) return;
      // Set before the exits below, so that a later click with Shift can start from this row even
      // if this click opens nothing.
      selection.setAnchor(key);
      const cell = event.target.closest("[data-cell]");
      // Marking text with the pointer is no wish to leave the table.
      const isMarking = window.getSelection()?.type === "Range";
      // In an editable table a click in a cell only places the anchor here; editing or opening
      // waits for the double click.
      if (layout.isEditable && cell) return;
      // Activation happens even while text is marked, as it does not go through open; opening is
      // held back in that case.
      if (given.onActivate) activate(line.row, event.currentTarget);
      else if (!isMarking) open(currentRow(line.row));
    },
    onRowDoubleClick(item: number, event: MouseEvent<HTMLElement>) {
      const line = items[item];
      if (line?.kind !== "row" || !(event.target instanceof Element)) return;
      // The part after the first colon is the column's place, so a value ending in ":2" gives
      // column 2. Outside a cell the result is NaN, no column is found, and the click counts for
      // the row.
      const place = Number(event.target.closest<HTMLElement>("[data-cell]")?.dataset.cell?.split(":")[1]);
      const column = layout.columns[place];
      if (column?.editable) keyboard.edit(line.row, column);
      else if (given.onActivate || layout.isEditable) open(currentRow(line.row));
    },
    onRowMenu(item: number, event: MouseEvent<HTMLElement>) {
      const { left, bottom } = event.currentTarget.getBoundingClientRect();
      // An event from the keyboard carries no pointer position, so the menu hangs from the lower
      // left corner of the element. The click count alone would not do, since a context menu event
      // from the mouse has 0 there as well.
      const at = event.detail === 0 && !event.clientX ? { x: left, y: bottom } : { x: event.clientX, y: event.clientY };
      // The browser's menu is suppressed only if ours has opened. The event stops here in both
      // cases, so no handler further up takes it for a click on the row.
      if (openRowMenu(item, at)) event.preventDefault();
      event.stopPropagation();
    },
    onKeyDown: keyboard.onKeyDown,
    onFocus: keyboard.onFocus,
    toggleSelected: selection.toggle,
    toggleDetails: table.toggleDetails,
    commitEdit(rowKey: string, columnKey: string, value: unknown, key?: React.KeyboardEvent) {
      const row = shown.find((other) => keyOf(other) === rowKey);
      const column = layout.columns.find((other) => other.key === columnKey);
      // Compares with the row as edited so far, not as loaded. editValueKey names the field to
      // read when the column's key is not the one that holds the edited value.
      const before = row && Reflect.get(Object(currentRow(row)), column?.editValueKey ?? columnKey);
      // Compared as text, with null and undefined as empty. Leaving an empty cell empty or turning
      // 5 into "5" stores nothing, while putting 6 in place of 5 does.
      if (String(before ?? "") !== String(value ?? "")) edits.set(rowKey, columnKey, value);
      // Called whether or not the value changed, so the editor closes either way.
      keyboard.endEdit(key);
    },
    cancelEdit: keyboard.cancelEdit,
  });

  // The lead column and the end column frame the data columns: six of them make a span of 8.
  const columnCount = layout.columns.length + 2;
  const chosen = shown.filter((row) => selection.selected.has(keyOf(row))).length;
  // With a selection the foot shows its sums alone. Without one, the entries of totalsRow are
  // spread last and replace the computed total of the same column.
  const totals = () => {
    const hasChosen = selectedRows.length > 0;
    const sums = hasChosen
      ? columnTotals(layout.columns, selectedRows, baseCurrencyCode, given.isVoided)
      : table.totals;
    const summed = Object.entries(sums).map(([key, total]) => [key, <LedgerTotal key={key} totals={total} />]);
    return { ...Object.fromEntries(summed), ...(hasChosen ? {} : given.totalsRow) };
  };
  const tabStop = Math.min(keyboard.focus?.item ?? 0, items.length - 1);
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles know it
    <table
      ref={element}
      role={layout.hasDetails || items[0]?.kind === "group" ? "treegrid" : "grid"}
      aria-rowcount={items.length + 1}
      aria-colcount={columnCount}
      aria-multiselectable={layout.hasSelection || undefined}
      aria-busy={props.isLoading || undefined}
      className="h-full w-full table-fixed border-separate border-spacing-0 text-start"
      style={{
        minWidth: layout.leadWidth + layout.columns.reduce((sum, { key }) => sum + (table.widths[key] ?? 0), 0),
      }}
    >
      <colgroup>
        <col style={{ width: layout.leadWidth }} />
        {layout.columns.map(({ key }) => (
          <col key={key} style={{ width: table.widths[key] }} />
        ))}
        <col style={{ width: layout.endWidth }} />
      </colgroup>
      <TableHead
        layout={layout}
        sort={state.sort}
        selection={chosen === 0 ? "none" : chosen === shown.length ? "all" : "some"}
        onToggleAll={() => selection.toggleAll(shownKeys())}
        onSort={(key, isAdded) => state.setSort(sortAfterClick(state.sort, key, isAdded))}
        resize={given.resizableColumns === false ? null : resize}
      />
      <tbody>
        {props.isLoading && <LoadingRows layout={layout} />}
        {!props.isLoading && props.children && (
          <MessageRow colSpan={columnCount} start={layout.leadWidth}>
            {props.children}
          </MessageRow>
        )}
        {!props.isLoading && !props.children && (
          <TableBody
            scroller={scroller}
            scrollTo={scrollTo}
            count={items.length}
            rowHeight={layout.rowHeight}
            columnCount={columnCount}
            focusedItem={tabStop}
            footHeight={46}
            isMeasured={(item) => items[item]?.kind !== "row"}
            keyOf={(item) => lineKey(item)}
          >
            {drawLine}
          </TableBody>
        )}
        <RestOfSheet layout={layout} />
      </tbody>
      {props.note && (
        <TableFoot layout={layout} totals={totals()}>
          {props.note}
        </TableFoot>
      )}
    </table>
  );

  // The kind is part of the key because a row and its details share the same row key: "row:7" and
  // "details:7" must stay apart. Groups have no row, so their label has to be unique among the
  // groups.
  function lineKey(item: number): string {
    const line = items[item];
    if (line?.kind === "group") return `group:${line.label}`;
    return line ? `${line.kind}:${keyOf(line.row)}` : String(item);
  }

  // Group and detail lines pass the measuring function on as their ref. Rows do not get one, so
  // they must keep to layout.rowHeight, or the lines below would be placed wrongly.
  function drawLine(item: number, measure: ((row: Element | null) => void) | undefined): ReactNode {
    const line = items[item];
    if (!line) return null;
    if (line.kind === "details") {
      return (
        <ExpandedRowPanel item={item} colSpan={columnCount} ref={measure}>
          {given.renderDetails?.(line.row)}
        </ExpandedRowPanel>
      );
    }
    // The spread hands over the label, the rows and whether the group is open; the props after it
    // would win over fields of the same name.
    if (line.kind === "group") {
      return (
        <GroupRow
          {...line}
          ref={measure}
          item={item}
          layout={layout}
          baseCurrency={baseCurrencyCode}
          isVoided={given.isVoided}
          isTabStop={item === tabStop}
          onToggle={() => table.toggleGroup(line.label, !line.isOpen)}
          onFocus={() => keyboard.onFocus(item, null)}
          onKeyDown={(event) => keyboard.onKeyDown(item, null, event)}
        />
      );
    }
    const key = keyOf(line.row);
    // Only the focused row learns the column and the text being edited. The others get null, so
    // moving the focus within one row leaves their props for it unchanged.
    const isFocused = keyboard.focus?.item === item;
    return (
      <TableRow
        row={line.row}
        rowKey={key}
        item={item}
        number={table.firstNumber + line.position}
        layout={layout}
        edits={edits.pending[key]}
        isSelected={selection.selected.has(key)}
        isTabStop={item === tabStop}
        isExpanded={table.expanded.has(key)}
        isVoided={given.isVoided?.(line.row) ?? false}
        focusedColumn={isFocused ? (keyboard.focus?.column ?? null) : null}
        editText={isFocused ? keyboard.editText : null}
        isCurrent={given.isCurrent?.(line.row) ?? false}
        className={given.rowClassName?.(line.row)}
        functions={functions}
      />
    );
  }
}

/** The sheet goes on below the last row, and the money rule with it. */
function RestOfSheet<Row>({ layout }: { layout: TableContentProps<Row>["table"]["layout"] }) {
  // Its cells match the columns of the grid one by one, which lets the vertical rule of a money
  // column run on. Being inert, the row takes no focus.
  return (
    <tr inert>
      <td className="p-0" />
      {layout.columns.map(({ key, cellClass }) => (
        <td key={key} className={cellClass.includes("border-s") ? "border-s border-s-line-2 p-0" : "p-0"} />
      ))}
      <td className="p-0" />
    </tr>
  );
}
