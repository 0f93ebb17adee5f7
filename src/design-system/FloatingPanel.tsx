// The surface of everything that opens beside a control: lists, menus, calendars. It closes on a press elsewhere.
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { classNames } from "./classNames.js";
import { placeFloatingOverlay, unzoomFloatingStyle } from "./floatingOverlay.js";
import { usePresence } from "./motion/usePresence.js";

/** The control it belongs to, or a place on the screen for a context menu. */
export type FloatingAnchor = RefObject<HTMLElement | null> | { x: number; y: number };

export type FloatingPanelProps = {
  open: boolean;
  onClose: () => void;
  anchor: FloatingAnchor;
  align?: "start" | "end";
  preferredSide?: "top" | "bottom";
  matchAnchorWidth?: boolean;
  maxHeight?: number;
  className?: string;
  role?: string;
  id?: string;
  label?: string;
  /** The panel's own element, to move the focus into it. */
  panelRef?: RefObject<HTMLDivElement | null>;
  onKeyDown?: (event: KeyboardEvent<HTMLDivElement>) => void;
  children: ReactNode;
};

export function FloatingPanel(props: FloatingPanelProps) {
  const { present, value, state } = usePresence(props.open, props, { token: "popoverExit" });
  return present ? <Panel {...value} open={props.open} state={state} /> : null;
}

function Panel({
  open,
  onClose,
  anchor,
  state,
  panelRef,
  ...props
}: FloatingPanelProps & { state: "open" | "closed" }) {
  const ownRef = useRef<HTMLDivElement>(null);
  const panel = panelRef ?? ownRef;
  const style = usePlacement(panel, { open, anchor, ...props });
  useCloseOnPressElsewhere(panel, anchor, open, onClose);

  // Inside a window it must belong to that window, since everything outside of it is out of reach.
  const anchorElement = "current" in anchor ? anchor.current : document.activeElement;
  const host = anchorElement?.closest("dialog") ?? document.body;
  return createPortal(
    // biome-ignore lint/a11y: the role comes from the list, menu or dialog that it holds
    <div
      ref={panel}
      id={props.id}
      role={props.role ?? "dialog"}
      aria-label={props.label}
      onKeyDown={(event) => {
        props.onKeyDown?.(event);
        if (event.key !== "Escape" || event.defaultPrevented) return;
        event.preventDefault();
        event.stopPropagation();
        onClose();
      }}
      data-floating-panel=""
      data-state={state}
      data-ui-overlay-reserved={state === "open" ? "true" : undefined}
      inert={state === "closed"}
      style={style}
      className={classNames(
        "fixed z-60 flex flex-col overflow-hidden rounded-float bg-raised text-body text-ink shadow-float outline-none",
        "animate-menu-in data-[state=closed]:animate-menu-out",
        props.className,
      )}
    >
      {props.children}
    </div>,
    host,
  );
}

type PlacementOptions = Pick<
  FloatingPanelProps,
  "open" | "anchor" | "align" | "preferredSide" | "matchAnchorWidth" | "maxHeight"
>;

/** Not hidden in any other way, so that what is in it can take the focus at once. */
const unplaced: CSSProperties = { left: 0, top: 0, opacity: 0 };

/** Keeps the panel beside its anchor while either of them moves or grows. */
function usePlacement(panel: RefObject<HTMLDivElement | null>, options: PlacementOptions): CSSProperties {
  const { open, anchor, align = "start", preferredSide, matchAnchorWidth = false, maxHeight = 360 } = options;
  const [style, setStyle] = useState<CSSProperties>(unplaced);
  const anchorRef = "current" in anchor ? anchor : null;
  const [x, y] = "current" in anchor ? [0, 0] : [anchor.x, anchor.y];

  useLayoutEffect(() => {
    if (!open) return;
    const place = () => {
      const element = panel.current;
      const box = anchorRef ? anchorRef.current?.getBoundingClientRect() : new DOMRect(x, y, 0, 0);
      if (!element || !box) return;
      const gap = anchorRef ? 4 : 0;
      const isRightToLeft = getComputedStyle(element).direction === "rtl";
      const { width, height } = element.getBoundingClientRect();
      const { innerWidth, innerHeight } = window;
      const placement = placeFloatingOverlay({
        anchor: box,
        overlay: { width, height },
        viewport: { left: 0, top: 0, width: innerWidth, height: innerHeight },
        preferredSide,
        align: (align === "end") === isRightToLeft ? "start" : "end",
        matchAnchorWidth,
        gap,
      });
      const next = unzoomFloatingStyle({
        left: placement.left,
        // Hung from the edge that faces the anchor, so that it grows away from it.
        ...(placement.side === "top" ? { bottom: innerHeight - box.top + gap } : { top: box.bottom + gap }),
        maxHeight: Math.min(placement.height, maxHeight),
        maxWidth: placement.maxWidth,
        ...(matchAnchorWidth ? { minWidth: box.width } : {}),
        transformOrigin: placement.side === "top" ? "bottom" : "top",
      });
      setStyle((previous) => (JSON.stringify(previous) === JSON.stringify(next) ? previous : next));
    };
    place();
    const sizes = new ResizeObserver(place);
    for (const element of [panel.current, anchorRef?.current]) if (element) sizes.observe(element);
    window.addEventListener("resize", place);
    document.addEventListener("scroll", place, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      window.removeEventListener("resize", place);
      document.removeEventListener("scroll", place, { capture: true });
    };
  }, [open, anchorRef, x, y, align, preferredSide, matchAnchorWidth, maxHeight, panel]);
  return style;
}

function useCloseOnPressElsewhere(
  panel: RefObject<HTMLDivElement | null>,
  anchor: FloatingAnchor,
  open: boolean,
  onClose: () => void,
): void {
  const close = useRef(onClose);
  close.current = onClose;
  const anchorRef = useRef(anchor);
  anchorRef.current = anchor;
  useEffect(() => {
    if (!open) return;
    const press = ({ target }: PointerEvent) => {
      if (!(target instanceof Element)) return;
      const control = "current" in anchorRef.current ? anchorRef.current.current : null;
      const own = panel.current;
      // A list that this panel has opened comes after it in the document, and belongs to it.
      const other = target.closest("[data-floating-panel]");
      const isLater = own && other && own.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING;
      if (!own?.contains(target) && !control?.contains(target) && !isLater) close.current();
    };
    document.addEventListener("pointerdown", press, true);
    return () => document.removeEventListener("pointerdown", press, true);
  }, [open, panel]);
}
