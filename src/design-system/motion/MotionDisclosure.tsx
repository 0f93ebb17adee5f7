// A part of a page that folds open and shut, and exists only while it is open.
import type { ReactNode } from "react";
import { classNames } from "../classNames.js";
import { usePresence } from "./usePresence.js";

export function MotionDisclosure({
  open,
  className,
  children,
}: {
  open: boolean;
  className?: string;
  children: ReactNode;
}) {
  const { present, value, state } = usePresence(open, children, { token: "base" });
  if (!present) return null;
  return (
    <div
      data-state={state}
      inert={state === "closed"}
      className={classNames("grid animate-fold data-[state=closed]:animate-unfold", className)}
    >
      <div className="min-h-0 overflow-hidden">{value}</div>
    </div>
  );
}
