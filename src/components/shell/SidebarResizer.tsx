// The edge of the sidebar, to be drawn wider or narrower.
import { type PointerEvent, useRef } from "react";
import { getDocumentZoom } from "../../design-system/uiRegions.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { sidebarWidths } from "./sidebarState.js";

/**
 * Turns dragging, arrow keys and a double click on the sidebar's edge into a new width, which it
 * reports through onWidth and does not keep. A drag begins on pointer down, is measured from that
 * point on each move, and ends on pointer up or cancel.
 */
export function SidebarResizer({ width, onWidth }: { width: number; onWidth: (width: number) => void }) {
  const translate = useTranslate();
  const start = useRef<{ x: number; width: number } | null>(null);
  // Rounds first, then clamps, so drags and arrow keys both give a width within the limits.
  const limit = (next: number) => Math.min(sidebarWidths.largest, Math.max(sidebarWidths.smallest, Math.round(next)));
  const directionOf = (element: Element) => (getComputedStyle(element).direction === "rtl" ? -1 : 1);
  const move = (event: PointerEvent) => {
    if (!start.current) return;
    // From a width of 240, a pointer 60 to the right at zoom 1.25 travels 48 and gives 288, if the
    // limits allow it. Right to left, the same movement narrows it to 192.
    const travel = ((event.clientX - start.current.x) / getDocumentZoom()) * directionOf(event.currentTarget);
    const next = limit(start.current.width + travel);
    if (next !== width) onWidth(next);
  };
  const end = () => {
    start.current = null;
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a line cannot be drawn
    <div
      role="separator"
      tabIndex={0}
      aria-orientation="vertical"
      aria-label={translate("Width of the navigation")}
      aria-valuenow={width}
      aria-valuemin={sidebarWidths.smallest}
      aria-valuemax={sidebarWidths.largest}
      onPointerDown={(event) => {
        if (event.button !== 0 || !event.isPrimary) return;
        // Without the capture, a fast drag would leave the thin strip and the moves would stop
        // arriving.
        event.currentTarget.setPointerCapture(event.pointerId);
        start.current = { x: event.clientX, width };
      }}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
      onDoubleClick={() => onWidth(sidebarWidths.usual)}
      onKeyDown={(event) => {
        const step = { ArrowRight: 8, ArrowLeft: -8 }[event.key];
        // Other keys have no step and keep their usual effect, Tab among them.
        if (!step) return;
        event.preventDefault();
        onWidth(limit(width + step * directionOf(event.currentTarget)));
      }}
      className="absolute inset-y-0 -end-1 z-10 w-2 cursor-col-resize touch-none select-none focus-visible:outline-offset-0"
    />
  );
}
