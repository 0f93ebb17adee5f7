// What a document comes to, in the column of its amounts: the total underlined twice, then what is paid and what is left.
import type { ReactNode } from "react";
import { DoubleRule } from "../components/BalanceIndicator.js";
import { Money } from "../components/Money.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { type DraftLine, journalBalance } from "../lib/journalBalance.js";
import { readAmount } from "../lib/moneyFormat.js";
import { classNames } from "./classNames.js";
import { LedgerTotal } from "./LedgerTotal.js";
import { amountWidth, removeWidth } from "./transaction/lineColumn.js";

export type TotalRow = {
  label: ReactNode;
  /** An amount, or a field for one. */
  value: number | string | null | undefined | Exclude<ReactNode, string | number>;
  kind?: "amount" | "discount" | "total" | "paid" | "remaining";
};

type TransactionTotalsProps = {
  currency: string;
  rows: readonly TotalRow[];
  /** The company's own currency, when the document is in another. */
  baseCurrency?: string;
  /** Nothing yet while the rate is only known on posting. */
  baseTotal?: number | null;
};

export function TransactionTotals({ currency, rows, baseCurrency, baseTotal }: TransactionTotalsProps) {
  const translate = useTranslate();
  const isForeign = baseCurrency !== undefined && baseCurrency !== currency;
  return (
    <dl aria-label={translate("Transaction totals")} className="grid content-end" style={totalColumns(1)}>
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a document's totals keep their places
        <TotalLine key={index} {...row} currency={currency} />
      ))}
      {isForeign && (
        <div className="contents text-ink-3">
          <dt className={labelClasses}>{translate("Base currency · {code}", { code: baseCurrency })}</dt>
          <dd className={placeClasses}>
            <AtRight>
              {baseTotal === null || baseTotal === undefined ? (
                <span className="text-label">{translate("Calculated on posting")}</span>
              ) : (
                <Money value={baseTotal} currency={baseCurrency} showCode />
              )}
            </AtRight>
          </dd>
        </div>
      )}
    </dl>
  );
}

const labelClasses = "flex min-h-8 items-center justify-end px-2.5 text-end";
/** The column of amounts, and the place of the button that removes a line. */
const placeClasses = "border-s border-line-2 ps-2.5 pe-13.5 max-narrow:pe-5";

/** Money stands at the right edge also where a line reads from right to left. */
function AtRight({ children }: { children: ReactNode }) {
  return <span className="money flex h-full min-h-8 items-center justify-end [direction:ltr]">{children}</span>;
}

function TotalLine({ label, value, kind = "amount", currency }: TotalRow & { currency: string }) {
  const isAmount = typeof value !== "object" || value === null;
  const isOpen = isAmount && (readAmount(value) ?? 0) > 0.01;
  const isTotal = kind === "total";
  const tone = isOpen && kind === "paid" ? "text-positive" : isOpen && kind === "remaining" ? "text-negative" : "";
  return (
    <div className="contents" data-kind={kind}>
      <dt
        className={classNames(
          labelClasses,
          isTotal ? "text-heading" : kind === "remaining" && isOpen ? "font-semibold" : "text-ink-2",
        )}
      >
        {label}
      </dt>
      <dd className={classNames(placeClasses, tone, isTotal && "h-10.5 bg-well text-heading")}>
        <AtRight>
          {isTotal && isAmount ? (
            <LedgerTotal totals={[{ currency, amount: readAmount(value) ?? 0 }]} />
          ) : isAmount ? (
            <Money
              value={value}
              currency={currency}
              showCode={false}
              colorPositive={kind === "paid"}
              className={classNames(tone && "[&_span]:text-current", kind === "remaining" && isOpen && "font-semibold")}
            />
          ) : (
            value
          )}
        </AtRight>
      </dd>
    </div>
  );
}

/** The two totals of an entry, each under its column, and what is left until they are equal. */
export function JournalTotals({ lines, currency }: { lines: readonly DraftLine[]; currency?: string }) {
  const translate = useTranslate();
  const { debit, credit, difference, isBalanced, hasAmounts } = journalBalance(lines);
  const larger = Math.max(debit, credit);
  const left = <Money value={Math.abs(difference)} currency={currency} className="font-semibold" />;
  const sides = [
    { name: translate("Debit"), total: debit, left: difference < 0 && left, classes: "border-s border-line-2 px-2.5" },
    { name: translate("Credit"), total: credit, left: difference > 0 && left, classes: placeClasses },
  ];
  return (
    <div role="status" data-ruled="" className="grid max-narrow:grid-cols-[1fr_auto_auto]!" style={totalColumns(2)}>
      <span className="px-2.5 pt-2.5 text-end text-ink-2">{translate("Totals")}</span>
      {sides.map(({ name, total, classes }) => (
        <span key={name} className={classNames("money pt-2.5", classes)}>
          <span className="sr-only">{name}</span>
          <Money value={total} currency={currency} className="font-semibold" />
          <DoubleRule percent={larger > 0 ? (total / larger) * 100 : 0} />
        </span>
      ))}
      <span className={classNames(labelClasses, isBalanced ? "text-ink-3" : "font-semibold")}>
        {!isBalanced && (difference > 0 ? translate("Left to credit") : translate("Left to debit"))}
        {isBalanced && hasAmounts && translate("Balanced")}
      </span>
      {sides.map(({ name, left: amount, classes }) => (
        <span key={name} className={classes}>
          <AtRight>{amount}</AtRight>
        </span>
      ))}
    </div>
  );
}

/** The same places as the amounts of the lines above, with the button that removes a line. */
function totalColumns(amounts: 1 | 2) {
  const last = `${amountWidth + removeWidth}px`;
  return { gridTemplateColumns: amounts === 1 ? `auto ${last}` : `auto ${amountWidth}px ${last}` };
}
