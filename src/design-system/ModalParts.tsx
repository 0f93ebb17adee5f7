// What a window's body is divided into: parts under a hairline and a heading, single figures, and notes.
import type { ReactNode } from "react";
import { classNames } from "./classNames.js";
import { ErrorIcon, type Icon, InfoIcon, SuccessIcon, WarningIcon } from "./icons.js";

/**
 * Gives the content of a window a common look, with stateless pieces that can be used separately
 * and in any order.
 */
type ModalSectionProps = {
  title?: ReactNode;
  description?: ReactNode;
  /** At the end of the heading's line. */
  meta?: ReactNode;
  className?: string;
  children: ReactNode;
};

/**
 * The hairline and the space above it depend on `not-first`, so the section that opens its parent
 * has neither. Sections must be siblings for this: one wrapped alone in another element counts as
 * first and loses its line.
 */
export function ModalSection({ title, description, meta, className, children }: ModalSectionProps) {
  return (
    <section className={classNames("border-line-2 not-first:mt-4 not-first:border-t not-first:pt-4", className)}>
      {(title || meta) && (
        <div className="mb-2 flex items-baseline justify-between gap-3">
          <h3 className="font-semibold">{title}</h3>
          {meta}
        </div>
      )}
      {description && <p className="-mt-1 mb-3 max-w-160 text-ink-2">{description}</p>}
      {children}
    </section>
  );
}

type ModalStatProps = { label: ReactNode; value: ReactNode; hint?: ReactNode; className?: string };

/**
 * `tabular-nums` gives all digits one width, so figures stacked in several of these line up.
 */
export function ModalStat({ label, value, hint, className }: ModalStatProps) {
  return (
    <div className={classNames("min-w-30", className)}>
      <p className="text-label text-ink-3">{label}</p>
      <p className="text-heading tabular-nums">{value}</p>
      {hint && <p className="text-label text-ink-3">{hint}</p>}
    </div>
  );
}

export type NoteTone = "default" | "info" | "success" | "warning" | "danger";

/**
 * The `Record` type makes the compiler demand an entry for each tone. "default" and "info" share
 * an icon and differ only in colour, which goes on the icon and not on the text.
 */
const notes: Record<NoteTone, [Icon, string]> = {
  default: [InfoIcon, "text-ink-3"],
  info: [InfoIcon, "text-accent-text"],
  success: [SuccessIcon, "text-positive"],
  warning: [WarningIcon, "text-warning"],
  danger: [ErrorIcon, "text-negative"],
};

/** A sentence that must not be missed, without a box round it. */
export function ModalNote({
  tone = "default",
  children,
  className,
}: {
  tone?: NoteTone;
  children: ReactNode;
  className?: string;
}) {
  // The capital letter is needed: JSX takes a lower-case name for an HTML element.
  const [NoteIcon, color] = notes[tone];
  return (
    <p className={classNames("flex items-start gap-2", className)}>
      <NoteIcon className={classNames("mt-0.5", color)} />
      <span className="max-w-160">{children}</span>
    </p>
  );
}
