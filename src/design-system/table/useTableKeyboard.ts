// Moves through a table by its keys: from row to row, and once inside a row from cell to cell.
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import { readField, type TableColumn } from "./tableColumn.js";
import type { TableItem } from "./tableRows.js";

/**
 * `item` counts through the whole list of lines, headings of groups and unfolded details included;
 * `column` counts the columns from 0. With null as column the line itself has the focus.
 */
export type TableFocus = { item: number; column: number | null };

export type KeyboardActions<Row> = {
  open: (row: Row) => void;
  openMenu: (item: number, at: { x: number; y: number }) => void;
  toggle: (row: Row) => void;
  /** Chooses both rows, and those between the one chosen last and the second. */
  extend: (from: Row, to: Row) => void;
  selectAll: () => void;
  /** Whether there was anything to clear. */
  clearSelection: () => boolean;
  toggleGroup: (label: string, isOpen: boolean) => void;
  setValue: (row: Row, column: TableColumn<Row>, value: unknown) => void;
  /** Tab on the last cell; a page may add a line there. */
  endOfGrid?: () => void;
};

type KeyboardOptions<Row> = {
  table: RefObject<HTMLTableElement | null>;
  items: readonly TableItem<Row>[];
  columns: readonly TableColumn<Row>[];
  hasSelection: boolean;
  /** Brings a line into view that may not be drawn yet. */
  scrollTo: (item: number) => void;
  /** The row with its unsaved changes. */
  currentRow: (row: Row) => Row;
  actions: KeyboardActions<Row>;
};

export function useTableKeyboard<Row>(options: KeyboardOptions<Row>) {
  const { table, items, columns, hasSelection, scrollTo, currentRow, actions } = options;
  const [focus, setFocus] = useState<TableFocus | null>(null);
  const [editText, setEditText] = useState<string | null>(null);
  // Raised by `go` and lowered by the effect below, so the browser's focus moves only after a
  // `go`. A focus that arrives through `onFocus` is recorded but not moved again.
  const isMoving = useRef(false);

  const go = (item: number, column: number | null) => {
    const next = { item: clamp(item, items.length), column: column === null ? null : clamp(column, columns.length) };
    isMoving.current = true;
    setEditText(null);
    // A new object even for the same place, so the effect runs again. That is how a cell gets the
    // focus back when its editor closes.
    setFocus(next);
    scrollTo(next.item);
  };
  useEffect(() => {
    if (!isMoving.current || !focus) return;
    isMoving.current = false;
    const { item, column } = focus;
    const name = column === null ? `[data-item="${item}"]` : `[data-cell="${item}:${column}"]`;
    table.current?.querySelector<HTMLElement>(name)?.focus({ preventScroll: true });
  }, [focus, table]);

  // Starts from the row with its unsaved changes. A toggle has no editor and is flipped at once;
  // otherwise the editor opens with `typed`, which replaces the old value, or with that value as
  // text.
  const edit = (row: Row, column: TableColumn<Row>, typed?: string) => {
    const value = readField(currentRow(row), column.editValueKey ?? column.key);
    if (column.editType === "toggle") actions.setValue(row, column, !value);
    else setEditText(typed ?? String(value ?? ""));
  };

  const menuPlace = (element: Element, isCell: boolean) => {
    const { left, top, bottom, width, height } = element.getBoundingClientRect();
    if (isCell) return { x: left + 16, y: bottom };
    return { x: left + Math.min(width - 16, 80), y: top + Math.min(height - 8, 24) };
  };

  /** The place that a key leads to, or null when it does not move. */
  const target = (event: KeyboardEvent, item: number, column: number | null): TableFocus | "out" | null => {
    // In a right-to-left page the columns run the other way, so ArrowLeft gives +1 and leads to
    // the higher column.
    const onward = document.documentElement.dir === "rtl" ? -1 : 1;
    const isFar = event.ctrlKey || event.metaKey;
    const last = { item: items.length - 1, column: columns.length - 1 };
    const sideways = event.key === "ArrowRight" ? onward : event.key === "ArrowLeft" ? -onward : 0;
    if (event.key === "ArrowDown") return { item: item + 1, column };
    if (event.key === "ArrowUp") return { item: item - 1, column };
    if (event.key === "PageDown") return { item: item + 10, column };
    if (event.key === "PageUp") return { item: item - 10, column };
    if (column === null) {
      if (sideways > 0) return { item, column: 0 };
      if (event.key === "Home") return { item: 0, column };
      return event.key === "End" ? { item: last.item, column } : null;
    }
    if (sideways !== 0) return { item, column: column + sideways };
    if (event.key === "Home") return { item: isFar ? 0 : item, column: 0 };
    if (event.key === "End") return { item: isFar ? last.item : item, column: last.column };
    if (event.key !== "Tab") return null;
    // Counts the cells line by line. With 4 columns, Tab on item 2, column 3 gives 2 * 4 + 3 + 1 =
    // 12, which is item 3, column 0; Shift+Tab on the very first cell gives -1, so "out".
    const place = item * columns.length + column + (event.shiftKey ? -1 : 1);
    if (place < 0 || place >= items.length * columns.length) return "out";
    return { item: Math.floor(place / columns.length), column: place % columns.length };
  };

  const onKeyDown = (item: number, columnIndex: number | null, event: KeyboardEvent<HTMLElement>) => {
    const line = items[item];
    // An Enter that belongs to a text still being composed must not act on the table, nor a key
    // that an earlier handler has dealt with already.
    if (!line || event.defaultPrevented || event.nativeEvent.isComposing) return;
    const row = line.kind === "row" ? line.row : null;
    const column = columnIndex === null ? undefined : columns[columnIndex];
    const isCommand = event.ctrlKey || event.metaKey;
    const { key } = event;
    if (line.kind === "group" && ["Enter", " ", "ArrowLeft", "ArrowRight"].includes(key)) {
      // True for the key that points onward: ArrowRight from left to right, and ArrowLeft from
      // right to left, where both sides are false.
      const isOpening = (key === "ArrowRight") === (document.documentElement.dir !== "rtl");
      actions.toggleGroup(line.label, key.startsWith("Arrow") ? isOpening : !line.isOpen);
    } else if (isCommand && key.toLowerCase() === "a" && hasSelection) actions.selectAll();
    else if ((key === "ContextMenu" || (key === "F10" && event.shiftKey)) && row) {
      actions.openMenu(item, menuPlace(event.currentTarget, columnIndex !== null));
    } else if (key === "Enter" && !isCommand && row) {
      if (column?.editable) edit(row, column);
      else actions.open(currentRow(row));
    } else if (key === "F2" && row && column?.editable) edit(row, column);
    else if (key === " " && row) {
      if (hasSelection) actions.toggle(row);
      else actions.open(currentRow(row));
    } else if (key === "Escape") {
      // Each Escape steps out by one: from the cell to its line, then out of the selection, and
      // with nothing to clear the line loses the focus.
      if (columnIndex !== null) go(item, null);
      else if (!actions.clearSelection()) event.currentTarget.blur();
    } else if (row && column?.editable && column.editType !== "select" && isLetter(event)) edit(row, column, key);
    else {
      // Returning below without `preventDefault` leaves the key to the browser, so Tab can lead
      // out of the table and keys unknown here keep their effect.
      const next = target(event, item, columnIndex);
      if (next === "out" && !event.shiftKey && actions.endOfGrid) actions.endOfGrid();
      else if (next === null || next === "out") return;
      else {
        const reached = items[passOver(items, item, next)];
        const isExtending = event.shiftKey && columnIndex === null && hasSelection;
        if (isExtending && row && reached?.kind === "row") actions.extend(row, reached.row);
        go(passOver(items, item, next), next.column);
      }
    }
    event.preventDefault();
    event.stopPropagation();
  };

  return {
    focus,
    editText,
    onKeyDown,
    go,
    edit,
    onFocus: (item: number, column: number | null) => {
      // Keeps the old object for the same place, so the focus event that `go` itself sets off
      // causes no further render.
      if (focus?.item !== item || focus.column !== column) setFocus({ item, column });
    },
    /** Closes the editor, and goes on from its cell: to the next with Tab, or stays. */
    endEdit: (key?: KeyboardEvent) => {
      if (!focus) return;
      // Keys other than Tab keep the place, and `go` closes the editor and focuses the cell.
      // Without a key only the text is dropped, and the focus is left where it is now.
      const next = key?.key === "Tab" ? target(key, focus.item, focus.column) : focus;
      if (next === "out" || next === null) go(focus.item, focus.column);
      else if (key) go(next.item, next.column);
      else setEditText(null);
    },
    cancelEdit: () => focus && go(focus.item, focus.column),
  };
}

/** Headings of groups have no cells, and what is unfolded under a row is no line of its own. */
function passOver<Row>(items: readonly TableItem<Row>[], from: number, { item, column }: TableFocus): number {
  // Goes on in the direction of the move: ArrowDown from row 3 onto details at 4 reaches 5. Past
  // either end no line is found, and the start is kept.
  const step = item < from ? -1 : 1;
  let next = clamp(item, items.length);
  while (items[next]?.kind === "details" || (column !== null && items[next]?.kind === "group")) next += step;
  return items[next] ? next : from;
}

function isLetter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return key.length === 1 && key !== " " && !ctrlKey && !metaKey && !altKey;
}

/**
 * An empty list gives 0, not -1, so a caller still has to check that there is a line at the
 * result.
 */
function clamp(index: number, count: number): number {
  return Math.max(0, Math.min(count - 1, index));
}
