// An amount in another currency, with what it comes to in the company's own below it.
import { classNames } from "../design-system/classNames.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { fxAmountModel, fxAmountTitle } from "../lib/foreignAmount.js";
import { formatAmount } from "../lib/moneyFormat.js";
import { Money } from "./Money.js";

/**
 * Amounts and rate are `unknown` because nothing here reads them raw: they go to `fxAmountModel`
 * as they come, and only its result is drawn.
 */
type FxAmountProps = {
  amount: unknown;
  currencyCode?: string | null;
  rate?: unknown;
  baseAmount?: unknown;
  baseCode?: string;
  showCode?: boolean;
  className?: string;
};

export function FxAmount({ baseCode = "USD", showCode = true, className, ...given }: FxAmountProps) {
  const translate = useTranslate();
  // From here on use the model's fields, not the props: its `baseCode`, `rate` and `baseAmount`
  // are what the second line shows. That line needs a foreign currency and a known base amount;
  // the rate is added only if there is one.
  const model = fxAmountModel(given.amount, given.currencyCode, given.rate, baseCode, given.baseAmount);
  const { isForeign, code, rate, baseAmount } = model;
  // The text for screen readers, such as "USD 12.50". The visible line with its "≈" is hidden from
  // them, so the amount is not read twice.
  const approximate = baseAmount !== null && `${model.baseCode} ${baseAmount.toFixed(2)}`;
  return (
    <span className={classNames("inline-block text-right", className)} title={fxAmountTitle(model) || undefined}>
      <Money value={model.amount} currency={code} showCode={isForeign && showCode} />
      {isForeign && baseAmount !== null && (
        <span dir="ltr" className="block text-label text-ink-3 tabular-nums">
          <span className="sr-only">{translate("Approximately {amount}", { amount: approximate || "" })}</span>
          <span aria-hidden="true">
            ≈ {model.baseCode} {formatAmount(baseAmount)}
            {rate !== null && ` @ ${rate}`}
          </span>
        </span>
      )}
    </span>
  );
}
