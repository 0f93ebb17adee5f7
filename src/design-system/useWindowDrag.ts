// Lets a window be moved by its head, to look at what lies under it.
import { type PointerEvent as ReactPointerEvent, type RefObject, useRef } from "react";
import { getDocumentZoom, workspaceViewportBounds } from "./uiRegions.js";

const controls = "button, a, input, select, textarea, [role='button']";

/** The handler for the head. The window stays inside the page area, and goes back to its place when it closes. */
export function useWindowDrag(panel: RefObject<HTMLElement | null>, enabled: boolean) {
  const offset = useRef({ x: 0, y: 0 });
  return {
    reset() {
      offset.current = { x: 0, y: 0 };
      if (panel.current) panel.current.style.translate = "";
    },
    onPointerDown(event: ReactPointerEvent<HTMLElement>) {
      const element = panel.current;
      const isOnControl = event.target instanceof Element && event.target.closest(controls);
      if (!enabled || !element || event.button !== 0 || !event.isPrimary || isOnControl) return;
      event.preventDefault();
      const handle = event.currentTarget;
      const zoom = getDocumentZoom();
      const start = { ...offset.current };
      const rect = element.getBoundingClientRect();
      const area = workspaceViewportBounds();
      const { clientX, clientY, pointerId } = event;
      const between = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));
      const end = new AbortController();
      const listen = { signal: end.signal };

      const move = (next: PointerEvent) => {
        if (next.pointerId !== pointerId) return;
        // A window larger than the area may still be pushed aside, but its head stays in reach.
        const x = between(next.clientX - clientX, area.left - rect.left, Math.max(0, area.right - rect.right));
        const y = between(next.clientY - clientY, area.top - rect.top, Math.max(0, area.bottom - rect.bottom));
        offset.current = { x: start.x + x / zoom, y: start.y + y / zoom };
        element.style.translate = `${offset.current.x}px ${offset.current.y}px`;
      };
      const stop = () => end.abort();
      handle.setPointerCapture?.(pointerId);
      handle.addEventListener("pointermove", move, listen);
      handle.addEventListener("pointerup", stop, listen);
      handle.addEventListener("pointercancel", stop, listen);
      window.addEventListener("blur", stop, listen);
    },
  };
}
