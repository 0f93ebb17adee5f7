// Draws the lines of a table that can be seen, and room for the others: ten thousand rows cost no more than forty.
import { defaultRangeExtractor, useVirtualizer, type Virtualizer } from "@tanstack/react-virtual";
import { Fragment, type ReactNode, type RefObject, useCallback, useImperativeHandle } from "react";
import { headHeight } from "./tableLayout.js";

type TableBodyProps = {
  scroller: RefObject<HTMLElement | null>;
  /**
   * Filled by TableBody while it is mounted, so a caller must expect null when the table shows a
   * message or is loading.
   */
  scrollTo: RefObject<((item: number) => void) | null>;
  count: number;
  rowHeight: number;
  columnCount: number;
  /** Lines whose height follows from what they hold. */
  isMeasured: (item: number) => boolean;
  keyOf: (item: number) => string;
  /** Stays drawn wherever the table is scrolled to, since it may hold the focus. */
  focusedItem: number;
  /**
   * Draws one line by its index. The second argument is the measuring function for lines of free
   * height and undefined for the rest, which keep the estimated rowHeight.
   */
  children: (item: number, measure: ((element: Element | null) => void) | undefined) => ReactNode;
  footHeight: number;
};

export function TableBody(props: TableBodyProps) {
  const { scroller, scrollTo, count, rowHeight, columnCount, isMeasured, keyOf, focusedItem, children } = props;
  const rangeExtractor = useCallback(
    (range: Parameters<typeof defaultRangeExtractor>[0]) => {
      const shown = defaultRangeExtractor(range);
      if (focusedItem >= range.count || shown.includes(focusedItem)) return shown;
      return [...shown, focusedItem].sort((a, b) => a - b);
    },
    [focusedItem],
  );
  const virtualizer: Virtualizer<HTMLElement, Element> = useVirtualizer({
    count,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    getItemKey: keyOf,
    rangeExtractor,
    overscan: 12,
    scrollMargin: headHeight,
    scrollPaddingStart: headHeight,
    scrollPaddingEnd: props.footHeight,
  });
  useImperativeHandle(scrollTo, () => (item: number) => virtualizer.scrollToIndex(item), [virtualizer]);
  const lines = virtualizer.getVirtualItems();
  // The total size leaves the scroll margin out, so the head is added back to compare it with the
  // end of the last line.
  const end = virtualizer.getTotalSize() + headHeight;
  return (
    <>
      {lines.map(({ index, key, start }, place) => (
        <Fragment key={key}>
          <Room height={start - (lines[place - 1]?.end ?? headHeight)} columnCount={columnCount} />
          {children(index, isMeasured(index) ? virtualizer.measureElement : undefined)}
        </Fragment>
      ))}
      <Room height={end - (lines.at(-1)?.end ?? end)} columnCount={columnCount} />
    </>
  );
}

/**
 * Adjoining lines have a gap of 0 and get no filler row between them.
 */
function Room({ height, columnCount }: { height: number; columnCount: number }) {
  if (height < 1) return null;
  return (
    <tr inert>
      <td colSpan={columnCount} className="p-0" style={{ height }} />
    </tr>
  );
}
