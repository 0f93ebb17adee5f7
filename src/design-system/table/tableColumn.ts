// A column of a table, and what can be known of it from little: its side, its role on a phone, and how it is sorted.
import { isValidElement, type ReactNode } from "react";
import { readWorkspaceTemplate } from "../../lib/appearance/workspaceTemplate.js";
import { formatDateTime, formatDay } from "../../lib/dateTimeFormat.js";
import { formatMoney, readAmount } from "../../lib/moneyFormat.js";
import { readDocumentStatus, statusText } from "../Status.js";

export type ColumnRole = "primary" | "status" | "amount" | "secondary" | "action";
export type CellValue = string | number | boolean | null;

export type TableColumn<Row> = {
  /** The row's field that is shown, and the name under which widths, sorting and edits are kept. */
  key: string;
  header?: string;
  /** "money" and "number" stand at the right edge, "date" takes a day, "datetime" a moment, "status" a `DocumentStatus`. */
  type?: "text" | "money" | "number" | "date" | "datetime" | "boolean" | "status";
  /** How a cell is shown; without it the field's value is, in the manner of its type. */
  render?: (row: Row) => ReactNode;
  align?: "right";
  numeric?: boolean;
  /** Fixed, in pixels; the column is then not measured. */
  width?: number;
  minWidth?: number;
  /** The share of spare room; false for none. */
  flex?: false | number;
  /** The field to sort by, when it is another; false when sorting by it means nothing. */
  sortKey?: string | false;
  /** Lower stays longer where room is short. */
  priority?: number;
  mobileRole?: ColumnRole;
  /** Keeps a third amount on a phone. */
  mobileEssential?: boolean;
  /** Strong for what names the record, quiet for what is seldom read. */
  emphasis?: "strong" | "quiet";

  /** The currency of the row's amount; its `currencyCode` when not given. */
  currency?: (row: Row) => string | null | undefined;
  /** Leaves the cell of a zero empty: for what is still open. */
  blankZero?: boolean;
  /** Adds the column up in the foot, each currency by itself. */
  total?: boolean;
  /** A line before this column alone, as before both debit and credit. */
  rule?: boolean;

  groupable?: boolean;
  editable?: boolean;
  editType?: "toggle" | "select" | "number" | "text";
  editOptions?: readonly { value: string | number; label: string }[];
  /** The field that an edit starts from, when the shown one is a name. */
  editValueKey?: string;
};

export function readField(row: unknown, key: string): unknown {
  return typeof row === "object" && row !== null ? Reflect.get(row, key) : undefined;
}

export function isRightAligned<Row>({ align, numeric, type }: TableColumn<Row>): boolean {
  return align === "right" || numeric === true || type === "money" || type === "number";
}

export function currencyOf<Row>(column: TableColumn<Row>, row: Row): string | undefined {
  const code = column.currency ? column.currency(row) : readField(row, "currencyCode");
  return typeof code === "string" && code ? code.toUpperCase() : undefined;
}

export function sortFieldOf<Row>({ sortKey, key }: TableColumn<Row>): string | null {
  return sortKey === false ? null : (sortKey ?? key);
}

/** What stands on a phone's first line, and what at its end. */
export function roleOf<Row>(column: TableColumn<Row>): ColumnRole {
  if (column.mobileRole) return column.mobileRole;
  if (column.type === "money") return "amount";
  if (column.type === "status") return "status";
  return /^status$|status$/i.test(column.key) ? "status" : "secondary";
}

/** The text of a cell, to measure, to search, to print and to copy. */
export function cellText<Row>(column: TableColumn<Row>, row: Row): string {
  if (column.render) {
    const text = textOfNode(column.render(row));
    if (text) return text;
  }
  return valueText(column, row);
}

export function valueText<Row>(column: TableColumn<Row>, row: Row): string {
  const value = readField(row, column.key);
  if (value === null || value === undefined || value === "") return "";
  const option = column.editOptions?.find((known) => known.value === value);
  if (option) return option.label;
  if (column.type === "money") {
    const currency = currencyOf(column, row);
    // As on the page, the company's own currency goes without saying.
    const showCode = currency !== undefined && currency !== readWorkspaceTemplate().baseCurrencyCode;
    return formatMoney(value, { currency, showCode, blankZero: column.blankZero });
  }
  if (column.type === "date") return formatDay(String(value));
  if (column.type === "datetime") return formatDateTime(value);
  const status = column.type === "status" ? readDocumentStatus(value) : null;
  if (status) return statusText(status);
  if (column.type === "number") return formatQuantity(value);
  return typeof value === "object" ? "" : String(value);
}

/** A count or a quantity, with as many decimals as it has. */
export function formatQuantity(value: unknown): string {
  const amount = readAmount(value);
  if (amount === null) return String(value);
  const decimals = Math.min(6, /\.(\d+)$/.exec(String(amount))?.[1]?.length ?? 0);
  return formatMoney(amount, { decimals });
}

/** What a person would read there, as far as it can be told without drawing it. */
function textOfNode(node: ReactNode): string {
  if (typeof node === "string" || typeof node === "number") return String(node);
  if (Array.isArray(node)) return node.map(textOfNode).filter(Boolean).join(" ");
  if (!isValidElement<{ children?: ReactNode; label?: ReactNode }>(node)) return "";
  return textOfNode(node.props.children) || textOfNode(node.props.label);
}
