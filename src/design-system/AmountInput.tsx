// An amount of money or a quantity: grouped while it rests, plain while it is typed, at the right edge in every language.
import { useLayoutEffect, useRef, useState } from "react";
import { currentUiLocale } from "../i18n/uiLanguage.js";
import { currencyDecimals, decimalSeparator, formatMoney } from "../lib/moneyFormat.js";
import { readTypedAmount } from "../lib/typedAmount.js";
import { classNames } from "./classNames.js";
import type { FieldControlProps } from "./fieldContext.js";
import { Input, type InputProps } from "./Input.js";

type AmountInputProps = FieldControlProps &
  Pick<InputProps, "disabled" | "readOnly" | "density" | "placeholder" | "autoFocus" | "onKeyDown" | "ref"> & {
    /** Decimal text such as "1250.5", so that no digit is lost on the way; the empty text for none. */
    value: string | number | null | undefined;
    onChange: (amount: string) => void;
    /** Shown before the digits, and decides their decimals. */
    currency?: string | null;
    decimals?: number;
    className?: string;
    inputClassName?: string;
  };

export function AmountInput({
  value,
  onChange,
  currency,
  decimals = currencyDecimals(currency),
  className,
  inputClassName,
  ...control
}: AmountInputProps) {
  const frame = useRef<HTMLSpanElement>(null);
  const [typed, setTyped] = useState<string | null>(null);
  const isTyping = typed !== null;
  // Only now does the field hold the plain digits, and what is typed next is to replace them.
  useLayoutEffect(() => {
    if (isTyping) frame.current?.querySelector("input")?.select();
  }, [isTyping]);
  const amount = value === null || value === undefined ? "" : String(value);
  const resting = amount === "" ? "" : formatMoney(amount, { decimals, placeholder: amount });
  return (
    <span ref={frame} dir="ltr" className={classNames("relative flex min-w-0", className)}>
      {currency && (
        <span className="pointer-events-none absolute start-2 top-1/2 -translate-y-1/2 text-code text-ink-3">
          {currency}
        </span>
      )}
      <Input
        {...control}
        inputMode="decimal"
        autoComplete="off"
        value={typed ?? resting}
        onFocus={() => setTyped(amount.replace(".", decimalSeparator(currentUiLocale())))}
        onChange={(event) => {
          setTyped(event.target.value);
          onChange(readTypedAmount(event.target.value));
        }}
        onBlur={() => setTyped(null)}
        className={classNames("text-right tabular-nums", currency && "ps-11", inputClassName)}
      />
    </span>
  );
}
