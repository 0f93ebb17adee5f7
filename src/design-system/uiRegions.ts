// Which part of the screen belongs to what: the frame and the windows mark their regions, floating things keep to them.

export type Bounds = { left: number; top: number; right: number; bottom: number; width: number; height: number };
/**
 * An element with its place as it was when measured. Nothing here updates an entry later; a fresh
 * place comes from a fresh reading.
 */
export type RegionEntry = Bounds & { element: Element };
/**
 * One reading of the whole screen, with all lengths already divided by `zoom`. An element with
 * several marks stands in several lists, and `modalBounds` may hold a drawer.
 */
export type RegionGeometry = {
  zoom: number;
  viewportBounds: { offsetLeft: number; offsetTop: number; width: number; height: number };
  workspaceBounds: RegionEntry | null;
  sidebarBounds: RegionEntry | null;
  topbarBounds: RegionEntry | null;
  modalBounds: RegionEntry | null;
  activeWindowBounds: RegionEntry | null;
  assistantSafeZones: RegionEntry[];
  reservedOverlayZones: RegionEntry[];
  solidBounds: RegionEntry[];
  entries: RegionEntry[];
};

/**
 * The reader and the observer share this selector, so what is measured and what is watched stay
 * the same set. The overlay and solid marks count only with the value "true", while for the others
 * the attribute's presence is enough.
 */
const marks =
  "[data-ui-region], [data-ui-safe-zone], [data-ui-overlay-reserved='true'], [data-assistant-help], [data-ui-solid='true']";
const watchedAttributes = [
  "style",
  "open",
  "hidden",
  "inert",
  "aria-hidden",
  "data-ui-region",
  "data-ui-safe-zone",
  "data-ui-overlay-reserved",
];

/** The interface scale. Places measured on screen are divided by it before they become styles. */
export function getDocumentZoom(): number {
  if (typeof document === "undefined") return 1;
  // The parsed value is NaN where the browser gives no number for zoom. A factor of 1 then keeps
  // the divisions below harmless.
  const zoom = Number.parseFloat(getComputedStyle(document.documentElement).zoom);
  return Number.isFinite(zoom) && zoom > 0 ? zoom : 1;
}

export function readUiRegionGeometry(root: ParentNode = document): RegionGeometry {
  const zoom = getDocumentZoom();
  const viewport = window.visualViewport;
  // Screen pixels become style pixels here: at a zoom of 1.25, a left edge measured at 250 is
  // stored as 200.
  const entries = [...root.querySelectorAll(marks)].flatMap((element) => {
    const { left, top, right, bottom, width, height } = element.getBoundingClientRect();
    // An element that is not displayed measures 0 by 0. Leaving it out makes a closed window read
    // as null and not as a box in the corner.
    if (width === 0 || height === 0 || element.closest("[hidden]")) return [];
    const scaled = { left: left / zoom, top: top / zoom, right: right / zoom, bottom: bottom / zoom };
    return [{ element, ...scaled, width: width / zoom, height: height / zoom }];
  });
  // The last one opened lies on top.
  const region = (name: string) =>
    entries.findLast(({ element }) => element.getAttribute("data-ui-region") === name) ?? null;
  // A drawer counts only when no modal is open, even if it comes later in the document. Below, the
  // same result stands in when no active window is marked.
  const modalBounds = region("modal") ?? region("drawer");
  return {
    zoom,
    viewportBounds: {
      offsetLeft: (viewport?.offsetLeft ?? 0) / zoom,
      offsetTop: (viewport?.offsetTop ?? 0) / zoom,
      width: (viewport?.width ?? window.innerWidth) / zoom,
      height: (viewport?.height ?? window.innerHeight) / zoom,
    },
    workspaceBounds: region("workspace"),
    sidebarBounds: region("sidebar"),
    topbarBounds: region("topbar"),
    modalBounds,
    activeWindowBounds: region("active-window") ?? modalBounds,
    assistantSafeZones: entries.filter(({ element }) => element.hasAttribute("data-ui-safe-zone")),
    reservedOverlayZones: entries.filter(
      ({ element }) =>
        element.getAttribute("data-ui-overlay-reserved") === "true" || element.hasAttribute("data-assistant-help"),
    ),
    solidBounds: entries.filter(({ element }) => element.getAttribute("data-ui-solid") === "true"),
    entries,
  };
}

/** Tells of every change that may have moved a region, at most once for each picture on screen. */
export function observeUiRegions(
  callback: (geometry: RegionGeometry) => void,
  root: Document | Element = document,
  { ignore }: { ignore?: (element: Element) => boolean } = {},
): () => void {
  // Observing an element a second time would make the observer report it again. That report
  // schedules a frame, which runs `watchNew` once more, so without this set the frames would never
  // come to rest.
  const watched = new Set<Element>();
  // Ignored elements set off no callback, but they still appear in the geometry, because the
  // reader knows nothing of `ignore`.
  const isIgnored = (node: Node) => node instanceof Element && (ignore?.(node) ?? false);
  let frame = 0;
  // A newly observed element that has a size is reported without having changed, so the first
  // callback comes by itself a frame after the start.
  const sizes = new ResizeObserver(schedule);
  const watchNew = () => {
    for (const element of root.querySelectorAll(marks)) {
      if (watched.has(element) || isIgnored(element)) continue;
      watched.add(element);
      sizes.observe(element);
    }
  };
  function schedule() {
    // Zero means that no frame is waiting. Further changes before the next frame join the one
    // already asked for.
    if (frame) return;
    frame = requestAnimationFrame(() => {
      // Cleared before the callback runs, so that a change made by the callback can ask for
      // another frame.
      frame = 0;
      watchNew();
      callback(readUiRegionGeometry(root));
    });
  }
  const changes = new MutationObserver((records) => {
    // Nodes added or removed anywhere may push a region aside, so they count. A changed attribute
    // counts only on a marked element, which keeps ordinary style changes from causing
    // measurements.
    const counts = ({ type, target }: MutationRecord) =>
      !isIgnored(target) && (type === "childList" || (target instanceof Element && target.matches(marks)));
    if (records.some(counts)) schedule();
  });
  const watchedRoot = root instanceof Document ? root.body : root;
  changes.observe(watchedRoot, { subtree: true, childList: true, attributeFilter: watchedAttributes });
  window.addEventListener("resize", schedule);
  // Scroll events of inner elements do not bubble. Listening in the capture phase hears them all
  // the same, and the removal below must pass the same `true`.
  document.addEventListener("scroll", schedule, true);
  window.visualViewport?.addEventListener("resize", schedule);
  window.visualViewport?.addEventListener("scroll", schedule);
  watchNew();
  return () => {
    // Drops a frame still waiting, so the callback does not run after the stop. With 0 this does
    // nothing.
    cancelAnimationFrame(frame);
    sizes.disconnect();
    changes.disconnect();
    window.removeEventListener("resize", schedule);
    document.removeEventListener("scroll", schedule, true);
    window.visualViewport?.removeEventListener("resize", schedule);
    window.visualViewport?.removeEventListener("scroll", schedule);
  };
}

/** The visible part of the page area, in screen pixels. */
export function workspaceViewportBounds(): Bounds {
  const workspace = document.querySelector('[data-ui-region="workspace"]');
  // Falls back to the whole viewport when there is no workspace, or when it has no size or lies
  // out of sight.
  return intersect(workspace?.getBoundingClientRect(), viewportRect()) ?? viewportRect();
}

/** The visible part of the window or page area that holds the element, in screen pixels. */
export function regionViewportBounds(element: Element | null): Bounds {
  // `closest` takes the nearest enclosing region, whatever the order of these names.
  const selector = ["modal", "active-window", "drawer"].map((name) => `[data-ui-region="${name}"]`).join(", ");
  const region = element?.closest(selector);
  const inRegion = region && intersect(region.getBoundingClientRect(), viewportRect());
  if (inRegion) return inRegion;
  return element?.closest('[data-ui-region="workspace"]') ? workspaceViewportBounds() : viewportRect();
}

/**
 * Not divided by the zoom, unlike `viewportBounds` above, because it is compared with raw element
 * rectangles.
 */
function viewportRect(): Bounds {
  const view = window.visualViewport;
  const { offsetLeft = 0, offsetTop = 0 } = view ?? {};
  return bounds(offsetLeft, offsetTop, view?.width ?? window.innerWidth, view?.height ?? window.innerHeight);
}

/**
 * Gives null when the two merely touch. A box from 100 to 500 in a view from 0 to 400 leaves left
 * 100 and width 300.
 */
function intersect(a: DOMRect | undefined, b: Bounds): Bounds | null {
  if (!a || a.width === 0 || a.height === 0) return null;
  const left = Math.max(a.left, b.left);
  const top = Math.max(a.top, b.top);
  const width = Math.min(a.right, b.right) - left;
  const height = Math.min(a.bottom, b.bottom) - top;
  return width > 0 && height > 0 ? bounds(left, top, width, height) : null;
}

function bounds(left: number, top: number, width: number, height: number): Bounds {
  return { left, top, width, height, right: left + width, bottom: top + height };
}
