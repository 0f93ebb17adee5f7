// Drags the edge of a column. The width follows the pointer once per frame, also where the page is zoomed or mirrored.
import { type PointerEvent as ReactPointerEvent, useEffect, useRef } from "react";
import { getDocumentZoom } from "../uiRegions.js";
import type { ColumnWidths } from "./adaptiveTable.js";

export type ColumnResize = { start: (event: ReactPointerEvent, column: { key: string; minWidth?: number }) => void };

/**
 * Holds where a column sets no `minWidth` of its own.
 */
const smallestWidth = 60;

/** `onResize` gets the new width while the drag runs, and `onResized` the one that stays. */
export function useColumnResize(
  onResize: (widths: ColumnWidths) => void,
  onResized: (widths: ColumnWidths) => void,
): ColumnResize {
  // The clean-up of the running drag, or null when none runs; a second drag cannot start while it
  // is set.
  const stop = useRef<(() => void) | null>(null);
  // A table that leaves the screen in mid-drag must still give back the window listeners and the
  // body's cursor.
  useEffect(() => () => stop.current?.(), []);
  return {
    start(event, { key, minWidth = smallestWidth }) {
      const head = event.currentTarget.closest("th");
      if (event.button !== 0 || !event.isPrimary || stop.current || !head) return;
      event.preventDefault();
      event.stopPropagation();
      const zoom = getDocumentZoom();
      const direction = getComputedStyle(head).direction === "rtl" ? -1 : 1;
      const { pointerId, clientX: startX } = event;
      const startWidth = head.getBoundingClientRect().width / zoom;
      const root = head.closest<HTMLElement>("[data-table-root]");
      const { cursor, userSelect } = document.body.style;
      // Stays null only if the drag is cancelled or the window loses focus before any move; then
      // no width is reported.
      let pending: number | null = null;
      let frame = 0;
      const store = () => {
        frame = 0;
        if (pending !== null) onResize({ [key]: pending });
      };
      const move = (moved: PointerEvent) => {
        if (moved.pointerId !== pointerId) return;
        // With a start width of 120 and a zoom of 2, moving 40 pixels to the right gives 140, or
        // 100 where the page runs right to left.
        pending = Math.max(minWidth, startWidth + ((moved.clientX - startX) * direction) / zoom);
        // A waiting frame is not requested again; when it runs, it takes the newest width.
        frame ||= requestAnimationFrame(store);
      };
      const end = (ended: Event) => {
        if (ended instanceof PointerEvent && ended.pointerId !== pointerId) return;
        // The release may lie further than the last move. The frame this requests is cancelled by
        // `cleanUp` just below, so no `onResize` follows `onResized`.
        if (ended instanceof PointerEvent && ended.type === "pointerup") move(ended);
        cleanUp();
        if (pending !== null) onResized({ [key]: pending });
      };
      const cleanUp = () => {
        cancelAnimationFrame(frame);
        for (const [name, listener] of listeners) window.removeEventListener(name, listener);
        Object.assign(document.body.style, { cursor, userSelect });
        root?.removeAttribute("data-resizing");
        stop.current = null;
      };
      // They sit on the window because the pointer soon leaves the narrow edge it started from.
      const listeners = [
        ["pointermove", move],
        ["pointerup", end],
        ["pointercancel", end],
        ["blur", end],
      ] as [string, EventListener][];
      for (const [name, listener] of listeners) window.addEventListener(name, listener);
      Object.assign(document.body.style, { cursor: "col-resize", userSelect: "none" });
      root?.setAttribute("data-resizing", "true");
      stop.current = cleanUp;
    },
  };
}
