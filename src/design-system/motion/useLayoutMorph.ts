// Lets an element glide from where it was to where it is after a change, instead of jumping there.
import { type RefObject, useLayoutEffect, useRef } from "react";
import { getDocumentZoom } from "../uiRegions.js";
import { motionDuration, motionEasing, useMotionPolicy } from "./motionPolicy.js";

type Place = { left: number; top: number; width: number; height: number };
/**
 * Both ends of the glide are kept with the animation, since placeNow needs them to work out where
 * the element is part of the way through.
 */
type Running = { animation: Animation; from: Place; to: Place };

/** Attach the reference to the element that moves or changes its size whenever `key` does. */
export function useLayoutMorph<Target extends HTMLElement>(
  key: unknown,
  { duration, easing = motionEasing.standard }: { duration?: number; easing?: string } = {},
): RefObject<Target | null> {
  const target = useRef<Target>(null);
  const place = useRef<Place | null>(null);
  const running = useRef<Running | null>(null);
  const isStill = useMotionPolicy("spatial");
  const layoutMs = motionDuration("layout");
  // A given duration can shorten the glide but not lengthen it: with a layout time of 220, 500
  // becomes 220, 100 stays, and -10 becomes 0, which the effect treats as no movement. Undefined
  // or NaN falls back to the layout time.
  const lengthMs = Number.isFinite(duration) ? Math.min(layoutMs, Math.max(0, duration ?? 0)) : layoutMs;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key is what says that the layout changed
  useLayoutEffect(() => {
    const element = target.current;
    if (!element) return;
    // A morph under way goes on from the place on screen.
    if (running.current) place.current = placeNow(running.current);
    // The old animation must be cancelled before placeOf measures, because getBoundingClientRect
    // includes a running transform and would give the place on screen instead of the final one.
    running.current?.animation.cancel();
    running.current = null;
    const from = place.current;
    const to = placeOf(element);
    // The new place is stored before the early returns below, so the first render and renders
    // without motion still leave a starting point for the next change.
    place.current = to;
    if (!from || isStill || lengthMs === 0) return;
    const transform = transformBetween(from, to);
    if (!transform) return;
    const options = { duration: lengthMs, easing };
    const frames = [
      { transform, transformOrigin: "top left" },
      { transform: "none", transformOrigin: "top left" },
    ];
    running.current = { animation: element.animate(frames, options), from, to };
  }, [key, lengthMs, easing, isStill]);
  return target;
}

/** Moves the elements marked `data-flip-id` from their captured places to the new ones after the next layout change. */
export function useLayoutAnimation(
  container: RefObject<HTMLElement | null>,
  _mode: "arrange" | "review",
  { enabled }: { enabled: boolean },
): () => void {
  const isStill = useMotionPolicy("spatial");
  // Places by flip id, filled by the returned function and emptied by the effect. An empty map
  // means that no move is pending.
  const captured = useRef(new Map<string, Place>());
  const marked = () => [...(container.current?.querySelectorAll<HTMLElement>("[data-flip-id]") ?? [])];
  // Without a dependency list this runs after every render of the caller, and it stops at once
  // unless places were captured. An element that was not there at the capture has no earlier place
  // and simply appears.
  useLayoutEffect(() => {
    if (captured.current.size === 0) return;
    for (const element of marked()) {
      const from = captured.current.get(element.dataset.flipId ?? "");
      // Scaling is turned off here, so an element that also changed its size slides to its new
      // place without its content being stretched.
      const transform = from && transformBetween(from, placeOf(element), false);
      if (!transform) continue;
      element.animate([{ transform }, { transform: "none" }], {
        duration: motionDuration("layout"),
        easing: motionEasing.layout,
      });
    }
    // Clearing makes one capture good for one move. Otherwise the next unrelated render would play
    // it again from outdated places.
    captured.current.clear();
  });
  // Call this before the state change that rearranges the elements, while the DOM still shows the
  // old order.
  return () => {
    if (!enabled || isStill) return;
    captured.current = new Map(marked().map((element) => [element.dataset.flipId ?? "", placeOf(element)]));
  };
}

function placeOf(element: HTMLElement): Place {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { left, top, width, height };
}

function placeNow({ animation, from, to }: Running): Place {
  // The progress already includes the easing, so a straight mix of both places matches the screen.
  // It is null once the animation no longer applies, and then 1 stands for having arrived.
  const done = animation.effect?.getComputedTiming().progress ?? 1;
  const rest = 1 - Math.min(1, Math.max(0, done));
  const between = (a: number, b: number) => b + (a - b) * rest;
  return {
    left: between(from.left, to.left),
    top: between(from.top, to.top),
    width: between(from.width, to.width),
    height: between(from.height, to.height),
  };
}

/**
 * Gives the transform that makes an element at `to` look as if it were still at `from`, or null
 * when nothing differs. From left 100, width 200 to left 300, width 100 at zoom 1 gives
 * translate(-200px, 0px) scale(2, 1), which holds only with the origin at the top left. Distances
 * are divided by the zoom, ratios need no correction, and a side of zero length keeps the scale 1
 * to avoid dividing by zero.
 */
function transformBetween(from: Place, to: Place, scales = true): string | null {
  const zoom = getDocumentZoom();
  const x = (from.left - to.left) / zoom;
  const y = (from.top - to.top) / zoom;
  const scaleX = scales && to.width > 0 ? from.width / to.width : 1;
  const scaleY = scales && to.height > 0 ? from.height / to.height : 1;
  if (x === 0 && y === 0 && scaleX === 1 && scaleY === 1) return null;
  return `translate(${x}px, ${y}px) scale(${scaleX}, ${scaleY})`;
}
