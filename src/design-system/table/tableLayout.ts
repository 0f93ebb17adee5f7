// What all rows of a table share: the columns as they are shown, where the money rule runs, and how high a row is.
import type { CSSProperties } from "react";
import { classNames } from "../classNames.js";
import type { ColumnWidths, TableDensity } from "./adaptiveTable.js";
import { isRightAligned, type TableColumn } from "./tableColumn.js";

export type ShownColumn<Row> = TableColumn<Row> & {
  /** Of each cell, head and total of the column. */
  cellClass: string;
  pinStyle: CSSProperties | undefined;
};

export type TableLayout<Row> = {
  columns: readonly ShownColumn<Row>[];
  rowHeight: number;
  /** Of the column with numbers and boxes; without either it is only the inset of the sheet. */
  leadWidth: number;
  hasSelection: boolean;
  hasNumbers: boolean;
  hasMenu: boolean;
  /** After the last column: the menu's button, or what is missing to the inset of the page. */
  endWidth: number;
  hasDetails: boolean;
  isEditable: boolean;
};

export const headHeight = 30;
export const menuWidth = 40;
export const endInset = 10;

const rowHeights: Record<TableDensity, number> = { ultra: 26, compact: 30, standard: 34, spacious: 40 };

/** Fingers need more room than a pointer. */
export function rowHeightOf(density: TableDensity): number {
  return Math.max(rowHeights[density], matchMedia("(pointer: coarse)").matches ? 40 : 0);
}

export function showColumns<Row>(
  columns: readonly TableColumn<Row>[],
  widths: ColumnWidths,
  pinned: Record<string, "left" | "right">,
): ShownColumn<Row>[] {
  const ordered = [
    ...columns.filter(({ key }) => pinned[key] === "left"),
    ...columns.filter(({ key }) => !pinned[key]),
    ...columns.filter(({ key }) => pinned[key] === "right"),
  ];
  const moneyFrom = firstOfMoney(ordered);
  return ordered.map((column, index) => ({
    ...column,
    pinStyle: pinStyleOf(ordered, index, widths, pinned),
    cellClass: classNames(
      isRightAligned(column) && "money",
      column.type === "date" && "tabular-nums",
      (column.rule ?? index === moneyFrom) && "border-s border-s-line-2",
      pinned[column.key] && "sticky z-1 bg-inherit",
      pinned[column.key] === "left" && pinned[ordered[index + 1]?.key ?? ""] !== "left" && "border-e border-e-line-2",
      pinned[column.key] === "right" && pinned[ordered[index - 1]?.key ?? ""] !== "right" && "border-s border-s-line-2",
    ),
  }));
}

/** The rule parts words from money: it stands before the amounts with which the table ends. */
function firstOfMoney<Row>(columns: readonly TableColumn<Row>[]): number {
  const lastWord = columns.findLastIndex(({ type }) => type !== "money");
  return lastWord === columns.length - 1 ? -1 : lastWord + 1;
}

/** Pinned columns stand one beside the other at their edge while the rest moves beneath them. */
function pinStyleOf<Row>(
  columns: readonly TableColumn<Row>[],
  index: number,
  widths: ColumnWidths,
  pinned: Record<string, "left" | "right">,
): CSSProperties | undefined {
  const side = pinned[columns[index]?.key ?? ""];
  if (!side) return undefined;
  const before = side === "left" ? columns.slice(0, index) : columns.slice(index + 1);
  const offset = before.filter(({ key }) => pinned[key] === side).reduce((sum, { key }) => sum + (widths[key] ?? 0), 0);
  return side === "left" ? { insetInlineStart: offset } : { insetInlineEnd: offset };
}
