// The frame of every page of the workspace: how it is laid out, and the records with a details panel beside them.
import { type ComponentPropsWithRef, type ReactNode, useMemo, useRef, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { BottomSheet } from "./BottomSheet.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { type PageHead, PageLayoutContext, PagePartsContext, type PageVariant } from "./pageLayout.js";
import { useResponsiveLayout } from "./useResponsiveLayout.js";

type PageShellProps = ComponentPropsWithRef<"div"> & {
  variant?: PageVariant;
  /** The element to draw. */
  as?: "div" | "main" | "section";
  /**
   * Wins over `ariaLabel`, which is left out when both are given.
   */
  labelledBy?: string;
  ariaLabel?: string;
};

/**
 * Besides drawing the frame it is the meeting point of its parts: the header fills in the head and
 * the place for tools, and whatever stands below can read them or report that it is empty. The
 * state lives here because those parts are not each other's parents.
 */
export function PageShell({
  variant = "list",
  as: Element = "div",
  labelledBy,
  ariaLabel,
  className,
  children,
  ...rest
}: PageShellProps) {
  // State and not a ref: the header passes the setter as the ref of its empty slot, so the arrival
  // of the element causes a render and readers can then draw into it.
  const [toolsSlot, setToolsSlot] = useState<HTMLElement | null>(null);
  const [head, setHead] = useState<PageHead | null>(null);
  const [isEmpty, setIsEmpty] = useState(false);
  // The setters never change and need no place in the dependencies. Without the memo every render
  // of the shell would make a new object and with it render every reader of the context.
  const parts = useMemo(
    () => ({ toolsSlot, setToolsSlot, head, setHead, isEmpty, setIsEmpty }),
    [toolsSlot, head, isEmpty],
  );
  // A list takes exactly the height it is given and clips what is beyond, so scrolling is left to
  // its contents. The other variants grow with what they hold.
  const fillsHeight = variant === "list";
  return (
    <PageLayoutContext value={variant}>
      <PagePartsContext value={parts}>
        <Element
          {...rest}
          data-page-layout={variant}
          data-ui-app-stage="true"
          aria-labelledby={labelledBy}
          aria-label={labelledBy ? undefined : ariaLabel}
          className={classNames(
            "ui-page-shell flex min-w-0 flex-col bg-page text-ink",
            fillsHeight ? "app-viewport-layout h-full min-h-0 overflow-hidden" : "min-h-full",
            className,
          )}
        >
          {children}
        </Element>
      </PagePartsContext>
    </PageLayoutContext>
  );
}

type TablePaneProps = {
  children: ReactNode;
  /** About the chosen record: beside the table, and in a sheet where room is short. */
  inspector?: ReactNode;
  inspectorLabel?: string;
  className?: string;
};

/**
 * The inspector is drawn in one of two places, never in both. Crossing between wide and narrower
 * modes therefore mounts it anew, and what it keeps in its own state is lost; anything that must
 * survive belongs to the owner.
 */
export function TablePane({ children, inspector, inspectorLabel, className }: TablePaneProps) {
  const translate = useTranslate();
  const pane = useRef<HTMLDivElement>(null);
  // Any mode other than "wide" stacks the pane and moves the inspector behind a button.
  const { mode } = useResponsiveLayout(pane);
  const [isOpen, setIsOpen] = useState(false);
  const label = inspectorLabel ?? translate("Record details");
  return (
    <div
      ref={pane}
      data-page-region="primary-data"
      data-layout-mode={mode}
      className={classNames("flex min-h-0 min-w-0 flex-1", mode !== "wide" && "flex-col", className)}
    >
      <div className="flex min-h-0 min-w-0 flex-1 flex-col">{children}</div>
      {inspector && mode === "wide" && (
        <aside aria-label={label} className="w-80 shrink-0 overflow-y-auto border-s border-line-2 p-5">
          {inspector}
        </aside>
      )}
      {inspector && mode !== "wide" && (
        <div className="border-t border-line-2 px-5 py-2">
          <Button aria-haspopup="dialog" onClick={() => setIsOpen(true)}>
            {label}
          </Button>
          <BottomSheet open={isOpen} title={label} onClose={() => setIsOpen(false)}>
            {inspector}
          </BottomSheet>
        </div>
      )}
    </div>
  );
}
