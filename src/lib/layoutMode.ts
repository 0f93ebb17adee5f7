// Marks on the document how much room there is: fields and windows behave differently on a phone.
import { useSyncExternalStore } from "react";

export type LayoutMode = "compact" | "medium" | "wide";

export function layoutModeFor(width: number): LayoutMode {
  if (width < 700) return "compact";
  return width < 1000 ? "medium" : "wide";
}

/** Keeps `data-layout-mode` and `data-virtual-keyboard` on the document element. */
export function trackLayoutMode(): void {
  const root = document.documentElement;
  const mark = () => {
    root.dataset.layoutMode = layoutModeFor(window.innerWidth);
    // A keyboard on the screen takes far more of the height than a bar of the browser does.
    const covered = window.innerHeight - (window.visualViewport?.height ?? window.innerHeight);
    root.dataset.virtualKeyboard = covered > 150 ? "open" : "closed";
  };
  window.addEventListener("resize", mark);
  window.visualViewport?.addEventListener("resize", mark);
  mark();
}

export function isNarrowLayout(): boolean {
  return document.documentElement.dataset.layoutMode !== "wide";
}

/** The room of the whole window, followed as it changes. */
export function useLayoutMode(): LayoutMode {
  return useSyncExternalStore(
    (listener) => {
      window.addEventListener("resize", listener);
      return () => window.removeEventListener("resize", listener);
    },
    () => layoutModeFor(window.innerWidth),
  );
}
