// The start of a window's foot: what saving will do, or why it did not work. A mistake gets the focus at its own field.
import { type ReactNode, useEffect, useRef } from "react";
import { runScrollMethod } from "../../lib/runScrollMethod.js";
import { FormError } from "../Field.js";

const mistakes = '[aria-invalid="true"], [data-invalid]';

export function ActionNote({ error, children }: { error?: ReactNode; children?: ReactNode }) {
  const alert = useRef<HTMLDivElement>(null);
  const hasError = Boolean(error);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new error is to be read
  useEffect(() => {
    if (!hasError) return;
    const frame = requestAnimationFrame(() => {
      const mistake = alert.current?.closest("dialog")?.querySelector<HTMLElement>(mistakes);
      // Who was writing goes on from there: the reason is read out in any case.
      const isWriting = document.activeElement?.matches("input, textarea, select");
      if (mistake) mistake.focus();
      else if (!isWriting) alert.current?.focus({ preventScroll: true });
      if (alert.current) runScrollMethod(alert.current, "scrollIntoView", { block: "nearest" });
    });
    return () => cancelAnimationFrame(frame);
  }, [error, hasError]);
  return (
    <div
      ref={alert}
      tabIndex={-1}
      className="me-auto min-w-0 flex-1 basis-60 text-ink-2 max-narrow:basis-full outline-none"
    >
      {hasError ? <FormError message={error} /> : children}
    </div>
  );
}
