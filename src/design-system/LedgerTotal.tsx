// A final total, underlined twice as in a ledger. Each currency has a line of its own.
import { Money } from "../components/Money.js";
import { classNames } from "./classNames.js";

type LedgerTotalProps = { totals: readonly { currency: string; amount: number }[]; className?: string };

export function LedgerTotal({ totals, className }: LedgerTotalProps) {
  return (
    <span className={classNames("inline-flex flex-col items-end gap-1", className)}>
      {totals.map(({ currency, amount }) => (
        <span key={currency} className="border-b-4 border-double border-ink leading-4.5">
          <Money value={amount} currency={currency} showCode className="font-semibold" />
        </span>
      ))}
    </span>
  );
}
