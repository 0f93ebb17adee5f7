// Lays out a document as everyone knows it: who and when, the lines, and below them what it comes to.
import { type ReactNode, useRef } from "react";
import { classNames } from "./classNames.js";
import { MoreDetails } from "./MoreDetails.js";
import { useResponsiveLayout } from "./useResponsiveLayout.js";

type TransactionLayoutProps = {
  /** The customer, the supplier. */
  party?: ReactNode;
  /** Fields, each in a `Field`. They stand side by side as room allows; `className="col-span-2"` takes two places. */
  dates?: ReactNode;
  reference?: ReactNode;
  currency?: ReactNode;
  document?: ReactNode;
  details?: ReactNode;
  /** The lines, in a `TransactionLineTable`. */
  items?: ReactNode;
  adjustments?: ReactNode;
  /** A `TransactionTotals` or `JournalTotals`, under the amounts of the lines. */
  totals?: ReactNode;
  payment?: ReactNode;
  notes?: ReactNode;
  /** Folded away until it is needed, or something in it is wrong. */
  more?: ReactNode;
  className?: string;
};

export function TransactionLayout({ party, items, totals, className, ...regions }: TransactionLayoutProps) {
  const form = useRef<HTMLDivElement>(null);
  const { mode, compact } = useResponsiveLayout(form);
  const { dates, reference, currency, document, details, adjustments, payment, notes, more } = regions;
  const hasFields = Boolean(dates || reference || currency || document || details);
  const below = Boolean(adjustments || payment || notes || more);
  return (
    <div
      ref={form}
      data-responsive-form="true"
      data-layout-mode={mode}
      className={classNames("flex min-h-0 flex-1 flex-col", compact && "overflow-y-auto", className)}
    >
      {(party || hasFields) && (
        <div
          className={classNames(
            "grid shrink-0 items-start gap-x-7 gap-y-3 px-5 pt-4 pb-4.5",
            Boolean(party) && hasFields && !compact && "grid-cols-[minmax(0,3fr)_minmax(0,5fr)]",
          )}
        >
          {party && <div className="flex min-w-0 flex-col gap-3">{party}</div>}
          {hasFields && (
            <div className={classNames("grid min-w-0 gap-3", compact ? "grid-cols-2" : "grid-cols-3")}>
              {dates}
              {reference}
              {currency}
              {document}
              {details}
            </div>
          )}
        </div>
      )}
      {/* The lines scroll beneath the totals, which share their columns. */}
      <div className={classNames("flex flex-col", !compact && "min-h-0 flex-1 overflow-y-auto")}>
        <div className="flex flex-1 flex-col border-t border-line-2">{items}</div>
        <div className="sticky bottom-0 z-3 flex border-line-2 has-data-ruled:border-t shrink-0 items-stretch bg-raised max-narrow:not-has-data-ruled:static max-narrow:flex-col-reverse">
          <div className="flex min-w-0 flex-1 flex-col gap-3 px-5 pb-4">
            {below && (
              <>
                {payment}
                {adjustments}
                {notes}
                {more && <MoreDetails>{more}</MoreDetails>}
              </>
            )}
          </div>
          {totals}
        </div>
      </div>
    </div>
  );
}
