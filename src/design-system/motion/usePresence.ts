// Keeps what closes on the page until its exit has played, showing what it showed last.
import { useEffect, useRef, useState } from "react";
import { type DurationToken, type MotionFeature, motionDuration, useMotionPolicy } from "./motionPolicy.js";

/**
 * `present` says whether to render, and `value` what: the current one while open, the last one while closing.
 * The exit itself is a style on `data-state="closed"`.
 */
export function usePresence<Value>(
  open: boolean,
  value: Value,
  { feature = "spatial", token = "exit" }: { feature?: MotionFeature; token?: DurationToken } = {},
): { present: boolean; value: Value; state: "open" | "closed" } {
  const isStill = useMotionPolicy(feature);
  const last = useRef(value);
  const [isLeaving, setIsLeaving] = useState(false);
  const wasOpen = useRef(open);
  if (open) last.current = value;
  useEffect(() => {
    const closes = wasOpen.current && !open;
    wasOpen.current = open;
    if (open) setIsLeaving(false);
    if (!closes) return;
    setIsLeaving(true);
    const timer = setTimeout(() => setIsLeaving(false), motionDuration(token));
    return () => clearTimeout(timer);
  }, [open, token]);
  // In the very render that closes, the effect has not run yet.
  const isClosing = !open && (isLeaving || wasOpen.current) && !isStill;
  return { present: open || isClosing, value: open ? value : last.current, state: open ? "open" : "closed" };
}
