// Folds away what is seldom needed, and opens by itself when something inside is wrong.
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { classNames } from "./classNames.js";
import { ForwardIcon } from "./icons.js";

/**
 * Wraps content in a details element whose open state is held in React. The person's clicks come
 * back through `onToggle`, and a watcher on the content sets the same state when a field is marked
 * invalid. The content stays rendered while folded, so its fields keep their values and can still
 * be watched.
 */
type MoreDetailsProps = { label?: string; defaultOpen?: boolean; className?: string; children: ReactNode };

export function MoreDetails({ label, defaultOpen = false, className, children }: MoreDetailsProps) {
  const translate = useTranslate();
  const content = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(defaultOpen);
  useEffect(() => {
    const element = content.current;
    if (!element) return;
    // Only opens, never folds: content stays open after the mistake has been put right.
    const openIfWrong = () => {
      if (element.querySelector('[aria-invalid="true"], [data-invalid="true"]')) setIsOpen(true);
    };
    // The observer reports later changes only, so marks present from the start need this call.
    openIfWrong();
    const changes = new MutationObserver(openIfWrong);
    const attributeFilter = ["aria-invalid", "data-invalid"];
    // Giving an `attributeFilter` turns on the watching of attributes, and `childList` catches
    // fields that are added already invalid.
    changes.observe(element, { subtree: true, childList: true, attributeFilter });
    return () => changes.disconnect();
  }, []);
  return (
    <details open={isOpen} onToggle={(event) => setIsOpen(event.currentTarget.open)} className={className}>
      <summary className="inline-flex list-none items-center gap-1 rounded-control font-medium text-ink-2 hover:text-ink">
        <span className={classNames("turns inline-flex", isOpen && "rotate-90")}>
          <ForwardIcon />
        </span>
        {label ?? translate("More details")}
      </summary>
      <div ref={content} className="pt-3">
        {children}
      </div>
    </details>
  );
}
