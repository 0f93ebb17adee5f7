// Finds the place for something that floats beside its anchor: a menu, a list, a tip.
import { getDocumentZoom } from "./uiRegions.js";

type Side = "top" | "bottom";
type Box = { left: number; top: number; width: number; height: number };
type Obstacle = { left: number; top: number; right: number; bottom: number };

export type OverlayRequest = {
  /** All places are in screen pixels, as `getBoundingClientRect` gives them. */
  anchor: Box;
  /** The size that the overlay would like to have. */
  overlay: { width: number; height: number };
  /** What it must stay inside. */
  viewport: Box;
  preferredSide?: Side;
  allowedSides?: readonly Side[];
  align?: "start" | "end" | "center";
  gap?: number;
  padding?: number;
  matchAnchorWidth?: boolean;
  obstacles?: readonly Obstacle[];
};

export type OverlayPlacement = Box & { maxWidth: number; side: Side; transformOrigin: string };

/** `align` names the physical edges: in a right-to-left page, ask for "end" to hang from the right. */
export function placeFloatingOverlay({
  anchor,
  overlay,
  viewport,
  preferredSide = "bottom",
  allowedSides = ["bottom", "top"],
  align = "start",
  gap = 4,
  padding = 8,
  matchAnchorWidth = false,
  obstacles = [],
}: OverlayRequest): OverlayPlacement {
  const area = {
    left: viewport.left + padding,
    top: viewport.top + padding,
    right: viewport.left + viewport.width - padding,
    bottom: viewport.top + viewport.height - padding,
  };
  const maxWidth = Math.max(0, area.right - area.left);
  const width = Math.min(maxWidth, Math.max(overlay.width, matchAnchorWidth ? anchor.width : 0));
  const anchorBottom = anchor.top + anchor.height;
  const room: Record<Side, number> = {
    bottom: Math.max(0, area.bottom - anchorBottom - gap),
    top: Math.max(0, anchor.top - gap - area.top),
  };
  const offsets = { start: 0, center: (anchor.width - width) / 2, end: anchor.width - width };
  const left = clamp(anchor.left + offsets[align], area.left, area.right - width);

  const candidates = allowedSides.map((side) => {
    const height = Math.min(overlay.height, room[side]);
    const top = side === "bottom" ? anchorBottom + gap : anchor.top - gap - height;
    const covered = obstacles.filter(
      (obstacle) =>
        obstacle.left < left + width && obstacle.right > left && obstacle.top < top + height && obstacle.bottom > top,
    ).length;
    return { side, top, height, covered, fits: height >= overlay.height };
  });
  // A side where it fits and covers nothing; else the preferred one, if it has most of the room anyway.
  const rank = (candidate: (typeof candidates)[number]) =>
    (candidate.fits ? 4 : 0) - candidate.covered * 2 + (candidate.side === preferredSide ? 1 : 0);
  const best = candidates.reduce((a, b) => {
    if (rank(a) !== rank(b)) return rank(a) > rank(b) ? a : b;
    return a.height >= b.height ? a : b;
  });
  const roomiest = candidates.reduce((a, b) => (a.height >= b.height ? a : b));
  const chosen = best.fits ? best : roomiest;

  const originX = clamp(anchor.left + anchor.width / 2 - left, 0, width);
  return {
    left,
    top: chosen.top,
    width,
    height: room[chosen.side],
    maxWidth,
    side: chosen.side,
    transformOrigin: `${originX}px ${chosen.side === "bottom" ? "0px" : "100%"}`,
  };
}

type FloatingStyle = Partial<
  Record<
    | "left"
    | "right"
    | "top"
    | "bottom"
    | "width"
    | "height"
    | "minWidth"
    | "maxWidth"
    | "maxHeight"
    | "transformOrigin",
    number | string
  >
>;

/** Turns places measured on screen into styles inside the zoomed document. */
export function unzoomFloatingStyle<Style extends FloatingStyle | null | undefined>(style: Style): Style {
  const zoom = getDocumentZoom();
  if (!style || typeof style !== "object" || zoom === 1) return style;
  const result = { ...style };
  for (const key of [
    "left",
    "right",
    "top",
    "bottom",
    "width",
    "height",
    "minWidth",
    "maxWidth",
    "maxHeight",
  ] as const) {
    const value = result[key];
    if (typeof value === "number" && Number.isFinite(value)) result[key] = value / zoom;
  }
  if (typeof result.transformOrigin === "string") {
    result.transformOrigin = result.transformOrigin.replace(
      /(-?[\d.]+)px/g,
      (_, length: string) => `${Number(length) / zoom}px`,
    );
  }
  return result;
}

function clamp(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(value, most));
}
