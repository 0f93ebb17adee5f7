// The start of a window's foot: what saving will do, or why it did not work.
import { type ReactNode, useEffect, useRef } from "react";
import { runScrollMethod } from "../../lib/runScrollMethod.js";
import { FormError } from "../Field.js";

export function ActionNote({ error, children }: { error?: ReactNode; children?: ReactNode }) {
  const alert = useRef<HTMLDivElement>(null);
  const hasError = Boolean(error);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new error is to be read
  useEffect(() => {
    if (!hasError) return;
    const frame = requestAnimationFrame(() => {
      alert.current?.focus({ preventScroll: true });
      if (alert.current) runScrollMethod(alert.current, "scrollIntoView", { block: "nearest" });
    });
    return () => cancelAnimationFrame(frame);
  }, [error, hasError]);
  return (
    <div ref={alert} tabIndex={-1} className="me-auto min-w-0 flex-1 basis-60 text-ink-2 outline-none">
      {hasError ? <FormError message={error} /> : children}
    </div>
  );
}
