// The heading of a group of rows: what they share, how many they are, and what they come to.
import type { KeyboardEvent, Ref } from "react";
import { Money } from "../../components/Money.js";
import { classNames } from "../classNames.js";
import { ForwardIcon } from "../icons.js";
import { formatQuantity } from "./tableColumn.js";
import type { TableLayout } from "./tableLayout.js";
import { totalOf } from "./tableTotals.js";

type GroupRowProps<Row> = {
  /**
   * Index of this line in the list of drawn and undrawn lines, counted from 0. The first line gets
   * aria-rowindex 2, because that count starts at 1 and the head row takes the first number.
   */
  item: number;
  label: string;
  rows: readonly Row[];
  isOpen: boolean;
  /**
   * True for one line of the grid at a time. The head looks for the row with tabindex 0 when the
   * down arrow leaves it, so this also decides where that arrow lands.
   */
  isTabStop: boolean;
  layout: TableLayout<Row>;
  baseCurrency: string;
  isVoided?: (row: Row) => boolean;
  onToggle: () => void;
  onFocus: () => void;
  onKeyDown: (event: KeyboardEvent<HTMLElement>) => void;
  /**
   * Receives the measuring function of the virtualizer, which reads data-index from the element to
   * know which line it has measured.
   */
  ref?: Ref<HTMLTableRowElement>;
};

export function GroupRow<Row>(props: GroupRowProps<Row>) {
  const { item, label, rows, isOpen, layout, baseCurrency, isVoided } = props;
  const { columns, rowHeight } = layout;
  // The label cell covers the lead column and the columns before the first one with a total. With
  // five columns and the first total at index 3, it spans 4 and two cells follow. Without any
  // total, findIndex gives -1, the label spans all columns and the slice is empty. A group with
  // several currencies stacks one amount under the other, so its height can exceed rowHeight.
  const found = columns.findIndex(({ total }) => total);
  const firstTotal = found < 0 ? columns.length : found;
  return (
    <tr
      ref={props.ref}
      data-index={item}
      data-item={item}
      aria-rowindex={item + 2}
      aria-expanded={isOpen}
      tabIndex={props.isTabStop ? 0 : -1}
      onClick={props.onToggle}
      onFocus={props.onFocus}
      onKeyDown={props.onKeyDown}
      className="bg-page font-semibold outline-none hover:bg-hover focus-visible:*:border-y focus-visible:*:border-y-accent-text"
    >
      <td colSpan={1 + firstTotal} className="truncate border-b border-line ps-4 pe-2.5" style={{ height: rowHeight }}>
        <span className={classNames("turns inline-flex align-text-bottom text-ink-3", isOpen && "rotate-90")}>
          <ForwardIcon />
        </span>{" "}
        {label || "—"} <span className="ms-1 font-normal text-ink-3 tabular-nums">{formatQuantity(rows.length)}</span>
      </td>
      {columns.slice(firstTotal).map((column) => (
        <td key={column.key} className={classNames("border-b border-line px-2.5 py-0", column.cellClass)}>
          {column.total &&
            totalOf(column, rows, baseCurrency, isVoided).map(({ currency, amount }) => (
              <div key={currency}>
                <Money value={amount} currency={currency} />
              </div>
            ))}
        </td>
      ))}
      <td className="border-b border-line p-0" />
    </tr>
  );
}
