// A line at the top while the desktop's own server starts, or when it could not.
import { Button } from "../../design-system/Button.js";
import { classNames } from "../../design-system/classNames.js";

/**
 * Draws one status line from its properties alone and keeps no state. The tone picks the
 * background, "info" when none is given, and the message shows only if it has text.
 */
type DesktopStartupStatusProps = {
  title: string;
  message?: string;
  tone?: "info" | "error" | "success";
  /**
   * The button needs this and onAction together; either one alone draws none.
   */
  actionLabel?: string;
  onAction?: () => unknown;
};

/**
 * A tone added to the properties needs its background here too.
 */
const tones = { info: "bg-accent-soft", error: "bg-negative-soft", success: "bg-positive-soft" };

export function DesktopStartupStatus({
  title,
  message,
  tone = "info",
  actionLabel,
  onAction,
}: DesktopStartupStatusProps) {
  return (
    <div
      role="status"
      aria-live="polite"
      className={classNames(
        "flex min-h-10 items-center gap-3 border-b border-line-2 px-5 py-1.5 text-ink",
        tones[tone],
      )}
    >
      <strong className="font-semibold">{title}</strong>
      {message && <span className="text-ink-2">{message}</span>}
      {actionLabel && onAction && (
        <Button size="small" className="ms-auto" onClick={onAction}>
          {actionLabel}
        </Button>
      )}
    </div>
  );
}
