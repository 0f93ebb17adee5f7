// A fact about a whole record or period, for heads and cards. Rows of a table use `Status` instead.
import type { ReactNode } from "react";
import { classNames } from "./classNames.js";

export type BadgeTone = "neutral" | "pending" | "info" | "success" | "warning" | "error" | "voided";

const tones: Record<BadgeTone, string> = {
  neutral: "bg-press text-ink-2",
  voided: "bg-press text-ink-2",
  pending: "bg-warning-soft text-warning",
  info: "bg-accent-soft text-accent-text",
  success: "bg-positive-soft text-positive",
  warning: "bg-warning-soft text-warning",
  error: "bg-negative-soft text-negative",
};

export function StatusBadge({ tone = "neutral", children }: { tone?: BadgeTone; children: ReactNode }) {
  return (
    <span
      className={classNames(
        "inline-flex h-5 items-center rounded-badge px-1.5 text-label font-medium whitespace-nowrap",
        tones[tone],
      )}
    >
      {children}
    </span>
  );
}
