// The one way to scroll something into view: softly where movement is welcome, and stopped by the person's own hand.
import { isMotionReduced, subscribeMotionPolicy } from "../design-system/motion/motionPolicy.js";

type ScrollMethod = "scrollIntoView" | "scrollTo" | "scrollBy" | "scroll";
/**
 * A smooth scroll under way, with the elements it may move. `chain` serves both to find scrolls
 * that collide and to know what to hold still on stopping.
 */
type Running = { chain: Element[]; stop: () => void };

const stoppingKeys = ["ArrowUp", "ArrowDown", "PageUp", "PageDown", "Home", "End", " ", "Tab"];
const running = new Set<Running>();

/** Gives a function that stops the scroll where it stands, when there is one to stop. */
export function runScrollMethod(
  target: Element | Window | null | undefined,
  method: ScrollMethod,
  options: ScrollIntoViewOptions & ScrollToOptions = {},
): (() => void) | undefined {
  if (!target || typeof Reflect.get(target, method) !== "function") return undefined;
  const chain = scrollerChain(target, method);
  // Two scrolls collide when their chains share an element, as two `scrollIntoView` calls in one
  // document do through its root. The loop runs over a copy because `stop` removes its entry from
  // the set.
  for (const other of [...running]) if (other.chain.some((element) => chain.includes(element))) other.stop();

  const isStill = isMotionReduced("spatial") || document.hidden;
  const call = () => {
    const argument = { ...options, ...(isStill ? { behavior: "instant" } : {}) };
    Reflect.apply(Reflect.get(target, method), target, [argument]);
  };
  // Only a smooth scroll that may really move is followed further. In a hidden page or with
  // reduced motion, "smooth" has been replaced by "instant" and there is nothing to stop.
  if (isStill || options.behavior !== "smooth") {
    call();
    return undefined;
  }

  const end = new AbortController();
  const entry: Running = {
    chain,
    stop: () => {
      finish();
      // Scrolling to the present position replaces the movement still under way, so the element
      // stays where it is.
      for (const element of chain) element.scrollTo({ left: element.scrollLeft, top: element.scrollTop });
    },
  };
  // Several events can lead here. A second call changes nothing, as the timer, the set entry and
  // the signal are already dealt with.
  function finish() {
    clearTimeout(timer);
    running.delete(entry);
    end.abort();
  }
  // A target already in place causes no "scrollend", so the timer ends the watch after 1.5
  // seconds. It calls `finish` and not `stop`, so a longer scroll runs on unhindered.
  const timer = setTimeout(finish, 1500);
  running.add(entry);
  // "scrollend" does not bubble from an element, so the document hears it only in the capture
  // phase. The shared signal removes all these listeners in one step.
  const listen = { capture: true, passive: true, signal: end.signal };
  document.addEventListener("scrollend", finish, listen);
  for (const event of ["wheel", "touchstart", "pointerdown"]) document.addEventListener(event, entry.stop, listen);
  document.addEventListener("keydown", (event) => stoppingKeys.includes(event.key) && entry.stop(), listen);
  document.addEventListener("visibilitychange", () => document.hidden && entry.stop(), listen);
  const stopPolicy = subscribeMotionPolicy(() => isMotionReduced("spatial") && entry.stop());
  end.signal.addEventListener("abort", stopPolicy);
  try {
    // Called after the listeners are in place; if it throws, `finish` takes them away before the
    // error goes on.
    call();
  } catch (error) {
    finish();
    throw error;
  }
  return entry.stop;
}

/**
 * `scrollIntoView` can move every scrolling ancestor, so all of them belong to the chain, while
 * the other methods move only the target. A window stands for the document's scrolling element, or
 * for an empty chain when there is none.
 */
function scrollerChain(target: Element | Window, method: ScrollMethod): Element[] {
  if (!(target instanceof Element)) return document.scrollingElement ? [document.scrollingElement] : [];
  const chain: Element[] = [target];
  if (method !== "scrollIntoView") return chain;
  for (let parent = target.parentElement; parent; parent = parent.parentElement) chain.push(parent);
  return chain;
}
