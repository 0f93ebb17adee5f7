// What stands where the records would be: none yet, not reachable, or still on their way.
import { type ReactNode, useEffect, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { ApiError, messageOf } from "../lib/apiErrors.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { RefreshIcon } from "./icons.js";

type EmptyStateProps = {
  title?: string;
  /** One sentence: what belongs here, or what to do. */
  description?: ReactNode;
  /** One button, the next step. */
  action?: ReactNode;
  className?: string;
};

export function EmptyState({ title, description, action, className }: EmptyStateProps) {
  const translate = useTranslate();
  return (
    <div className={classNames("px-2.5 py-3", className)}>
      <p className="font-semibold">{title ?? translate("Nothing here yet")}</p>
      {description && <p className="max-w-120 text-ink-2">{description}</p>}
      {action && <div className="mt-2 flex gap-2">{action}</div>}
    </div>
  );
}

type FailedStateProps = { title?: string; error: unknown; onRetry?: () => unknown; className?: string };

/** What went wrong, and the way to try again; what is refused stays refused, so there it only says so. */
export function FailedState({ title, error, onRetry, className }: FailedStateProps) {
  const translate = useTranslate();
  const isRefused = error instanceof ApiError && error.status === 403;
  return (
    <div role="alert">
      <EmptyState
        title={isRefused ? translate("You may not see this") : (title ?? translate("Could not load this"))}
        description={messageOf(error)}
        className={className}
        action={
          onRetry &&
          !isRefused && (
            <Button icon={RefreshIcon} onClick={onRetry}>
              {translate("Try again")}
            </Button>
          )
        }
      />
    </div>
  );
}

/** A grey bar in the place of a text. It shows only after a moment, since most answers are quicker. */
export function Skeleton({ width = "70%", className }: { width?: string | number; className?: string }) {
  return <span className={classNames("block h-2 animate-pulse rounded-badge bg-press", className)} style={{ width }} />;
}

/** Bars for a whole block: the lines of a text, or the rows of a list. */
export function SkeletonRows({ rows = 5, className }: { rows?: number; className?: string }) {
  const translate = useTranslate();
  const isLate = useIsLate();
  const widths = ["74%", "52%", "64%", "58%", "68%"];
  return (
    <div role="status" aria-label={translate("Loading")} className={className}>
      {isLate &&
        Array.from({ length: rows }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the bars are alike and never change places
          <div key={index} className="flex h-7.5 items-center border-b border-line px-2.5">
            <Skeleton width={widths[index % widths.length]} />
          </div>
        ))}
    </div>
  );
}

/** True once the wait is long enough to be noticed. */
export function useIsLate(delayMs = 200): boolean {
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLate(true), delayMs);
    return () => clearTimeout(timer);
  }, [delayMs]);
  return isLate;
}
