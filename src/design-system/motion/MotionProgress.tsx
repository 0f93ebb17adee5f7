// A thin bar that fills as something gets done.
import { classNames } from "../classNames.js";

type MotionProgressProps = {
  /** From 0 to 100. */
  percent?: number;
  complete?: boolean;
  label?: string;
  className?: string;
};

export function MotionProgress({ percent = 0, complete = false, label, className }: MotionProgressProps) {
  // A complete bar is full whatever percent says. Otherwise the share is clamped, so 130 fills to
  // 100 and -5 to 0. The width keeps fractions while aria-valuenow is rounded: 33.4 is announced
  // as 33.
  const share = complete ? 100 : Math.min(100, Math.max(0, percent));
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(share)}
      className={classNames("h-0.75 overflow-hidden bg-press", className)}
    >
      <div className="h-full bg-accent transition-[width] duration-panel ease-in" style={{ width: `${share}%` }} />
    </div>
  );
}
