// How much room an element has for itself. Beside a sidebar or in a window that is less than the screen's.
import { type RefObject, useLayoutEffect, useState } from "react";
import { type LayoutMode, layoutModeFor } from "../lib/layoutMode.js";

export type ResponsiveLayout = { mode: LayoutMode; compact: boolean; medium: boolean; width: number };

export function useResponsiveLayout(element: RefObject<HTMLElement | null>): ResponsiveLayout {
  const [width, setWidth] = useState(() => window.innerWidth);
  useLayoutEffect(() => {
    const target = element.current;
    if (!target) return;
    const measure = () => setWidth(target.clientWidth);
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(target);
    return () => sizes.disconnect();
  }, [element]);
  const mode = layoutModeFor(width);
  return { mode, compact: mode === "compact", medium: mode === "medium", width };
}
