// Shows one view at a time and lets the next slide in from the side it lies on, as the pages of a book.
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { isMotionReduced, type MotionFeature, motionDuration, motionEasing } from "./motionPolicy.js";

type MotionStageProps = {
  viewKey: string;
  /** The views in their order, to know which side the next one comes from. */
  order?: readonly string[];
  feature?: MotionFeature;
  className?: string;
  children: ReactNode;
};

export function MotionStage({ viewKey, order = [], feature = "spatial", className, children }: MotionStageProps) {
  const stage = useRef<HTMLDivElement>(null);
  const previousKey = useRef(viewKey);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the view moves it
  useLayoutEffect(() => {
    const element = stage.current;
    const [from, to] = [order.indexOf(previousKey.current), order.indexOf(viewKey)];
    const hasChanged = previousKey.current !== viewKey;
    previousKey.current = viewKey;
    if (!element || !hasChanged || isMotionReduced(feature)) return;
    const direction = from < 0 || to < 0 ? 0 : Math.sign(to - from);
    const side = getComputedStyle(element).direction === "rtl" ? -direction : direction;
    element.animate(
      [
        { opacity: 0, transform: `translateX(${side * 8}px)` },
        { opacity: 1, transform: "none" },
      ],
      {
        duration: motionDuration("base"),
        easing: motionEasing.enter,
      },
    );
  }, [viewKey]);
  return (
    <div ref={stage} key={viewKey} className={className}>
      {children}
    </div>
  );
}
