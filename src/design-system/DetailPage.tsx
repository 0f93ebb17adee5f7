// One record over the whole width, in place of the list it was opened from.
import { type ReactNode, useEffect, useId, useRef } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { runScrollMethod } from "../lib/runScrollMethod.js";
import { Button } from "./Button.js";
import { BackIcon } from "./icons.js";
import { PageHeader } from "./PageHeader.js";
import { PageShell } from "./PageShell.js";

/**
 * Shows a record as a section of its own while open, and renders nothing otherwise. The outer
 * component only decides whether the inner one is mounted, so each opening starts afresh and runs
 * the effect that moves focus and scroll. Closing is left to the parent, which is told through the
 * back button.
 */
type DetailPageProps = {
  open?: boolean;
  title: string;
  subtitle?: string;
  onClose: () => void;
  backLabel?: string;
  children: ReactNode;
};

export function DetailPage({ open = true, ...props }: DetailPageProps) {
  return open ? <OpenDetailPage {...props} /> : null;
}

function OpenDetailPage({ title, subtitle, onClose, backLabel, children }: Omit<DetailPageProps, "open">) {
  const translate = useTranslate();
  const titleId = useId();
  const section = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The focus alone must not scroll, since the next line brings the start of the section into
    // view. With no dependencies, a changed title does not pull the focus back.
    section.current?.focus({ preventScroll: true });
    if (section.current) runScrollMethod(section.current, "scrollIntoView", { block: "start" });
  }, []);
  return (
    <PageShell
      ref={section}
      as="section"
      variant="report"
      tabIndex={-1}
      labelledBy={titleId}
      data-detail-page=""
      className="outline-none"
    >
      <div className="px-5 pt-3">
        <Button onClick={onClose}>
          <BackIcon className="turns" />
          {backLabel ?? translate("Back")}
        </Button>
      </div>
      <PageHeader id={titleId} title={title} subtitle={subtitle} />
      {children}
    </PageShell>
  );
}
