// What is unfolded below a row, over the whole width of the table.
import type { ReactNode, Ref } from "react";
import { PageLayoutContext, PagePartsContext } from "../pageLayout.js";

type ExpandedRowPanelProps = {
  item: number;
  colSpan: number;
  ref?: Ref<HTMLTableRowElement>;
  children: ReactNode;
};

export function ExpandedRowPanel({ item, colSpan, ref, children }: ExpandedRowPanelProps) {
  return (
    <tr ref={ref} data-index={item} aria-rowindex={item + 2}>
      <td colSpan={colSpan} className="border-b border-line p-0">
        <div className="ms-12.5 animate-fade-in border-s-2 border-line-2">
          {/* A table in here is no list page of its own. */}
          <PageLayoutContext value={null}>
            <PagePartsContext value={null}>{children}</PagePartsContext>
          </PageLayoutContext>
        </div>
      </td>
    </tr>
  );
}
