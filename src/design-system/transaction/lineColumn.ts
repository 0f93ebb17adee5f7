// A column of the lines of a document: what is entered there, and how it rests once it is.
import type { ReactNode } from "react";
import type { SelectOption } from "../selectOptions.js";

export type LineColumn<Line> = {
  /** The field of the line that it holds; any name for a "result". */
  key: string;
  label: string;
  /**
   * "select" finds one of many by a few letters, "choice" offers a few, "amount" and "quantity" are numbers. A "result" is
   * the amount that follows from the others, and only shown.
   */
  type?: "text" | "select" | "choice" | "amount" | "quantity" | "date" | "result";
  options?: readonly SelectOption[];
  /** For lists that the server searches. */
  onSearchChange?: (typed: string) => void;
  currency?: string | null;
  /** In pixels. Without one it takes its share of the room. */
  width?: number;
  /** What stands in the empty line at the end, "Add account". */
  placeholder?: string;
  /** How the value rests; without it, as it was typed or chosen. */
  render?: (line: Line) => ReactNode;
  /** One sentence when something is wrong with it. */
  errorOf?: (line: Line) => string | null | undefined;
  /** A line before this column alone, as before both debit and credit. */
  rule?: boolean;
  /** Where room is short it goes under the line, with a button to open it. */
  isDetail?: boolean;
};

export function isNumberColumn<Line>({ type }: Pick<LineColumn<Line>, "type">): boolean {
  return type === "amount" || type === "quantity" || type === "result";
}

/** Before the amount with which a line ends, unless the columns say so themselves. */
export function hasRule<Line>(columns: readonly LineColumn<Line>[], index: number): boolean {
  const { rule, type } = columns[index] ?? {};
  return rule ?? (index === columns.length - 1 && (type === "amount" || type === "result"));
}

/** Amounts and the room for the button that removes a line. Totals below stand in the same places. */
export const amountWidth = 160;
export const removeWidth = 44;
