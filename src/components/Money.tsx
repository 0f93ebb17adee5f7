// An amount of money: at the right edge, left to right in every language, its decimals stepping back.
import { classNames } from "../design-system/classNames.js";
import { useUiLanguage } from "../i18n/uiLanguage.js";
import { useWorkspaceTemplate } from "../lib/appearance/workspaceTemplate.js";
import {
  decimalSeparator,
  formatMoney,
  isNegativeMoney,
  type MoneyFormatOptions,
  readAmount,
} from "../lib/moneyFormat.js";

export type MoneyProps = Omit<MoneyFormatOptions, "placeholder"> & {
  value: unknown;
  /** The code stands before the digits unless it is the company's own currency; totals always show it. */
  showCode?: boolean;
  colorNegative?: boolean;
  colorPositive?: boolean;
  className?: string;
};

export function Money({
  value,
  currency,
  showCode,
  colorNegative = true,
  colorPositive = false,
  className,
  ...format
}: MoneyProps) {
  const { locale } = useUiLanguage();
  const { baseCurrencyCode } = useWorkspaceTemplate();
  const text = formatMoney(value, { ...format, currency });
  const isNegative = isNegativeMoney(value);
  const isPositive = (readAmount(value) ?? 0) > 0;
  const tone = isNegative && colorNegative ? "text-negative" : isPositive && colorPositive ? "text-positive" : "";
  const hasCode = currency && text && (showCode ?? currency.toUpperCase() !== baseCurrencyCode);
  const [whole, decimals] = splitDecimals(text, locale);
  return (
    <span
      dir="ltr"
      data-negative={isNegative || undefined}
      data-i18n-skip=""
      className={classNames("inline-block whitespace-nowrap tabular-nums", tone, className)}
    >
      {hasCode && <span className="me-1.5 text-code font-normal text-ink-3">{currency.toUpperCase()} </span>}
      {whole}
      {decimals && <span className={tone ? undefined : "text-ink-3"}>{decimals}</span>}
    </span>
  );
}

/** "1,250" and ".00", or the whole text when there are no decimals or it is in parentheses. */
function splitDecimals(text: string, locale: string): [string, string] {
  const at = text.lastIndexOf(decimalSeparator(locale));
  return at < 0 || text.endsWith(")") ? [text, ""] : [text.slice(0, at), text.slice(at)];
}
