// The two totals of an entry. The double rule under each is as long as its share: both full means balanced.
import { useTranslate } from "../i18n/useTranslate.js";
import { type DraftLine, journalBalance } from "../lib/journalBalance.js";
import { Money } from "./Money.js";

export function BalanceIndicator({ lines, currency }: { lines: readonly DraftLine[]; currency?: string }) {
  const translate = useTranslate();
  const { debit, credit, difference, isBalanced, hasAmounts } = journalBalance(lines);
  const larger = Math.max(debit, credit);
  const left = Math.abs(difference);
  return (
    <div role="status" className="flex flex-col items-end">
      <div className="flex">
        <SideTotal label={translate("Debit")} total={debit} larger={larger} currency={currency} />
        <SideTotal label={translate("Credit")} total={credit} larger={larger} currency={currency} />
      </div>
      <p className="mt-1.5 h-5 px-2.5 font-semibold">
        {!isBalanced && (
          <>
            <span className="me-3">{difference > 0 ? translate("Left to credit") : translate("Left to debit")}</span>
            <Money value={left} currency={currency} />
          </>
        )}
        {isBalanced && hasAmounts && <span className="font-normal text-ink-3">{translate("Balanced")}</span>}
      </p>
    </div>
  );
}

type SideTotalProps = { label: string; total: number; larger: number; currency?: string };

/** One side's total, with as much of the double rule as it has of the larger one. */
function SideTotal({ label, total, larger, currency }: SideTotalProps) {
  const share = larger > 0 ? (total / larger) * 100 : 0;
  return (
    <div className="money min-w-36 border-s border-line-2 px-2.5">
      <span className="sr-only">{label}</span>
      <Money value={total} currency={currency} className="font-semibold" />
      <DoubleRule percent={share} />
    </div>
  );
}

/** The line under a final total, as in a ledger. */
export function DoubleRule({ percent = 100 }: { percent?: number }) {
  return (
    <div className="relative mt-0.5 h-1 border-y border-line-2" aria-hidden="true">
      <div
        className="absolute -inset-y-px right-0 border-y border-ink transition-[width] duration-panel ease-in"
        style={{ width: `${percent}%` }}
      />
    </div>
  );
}
