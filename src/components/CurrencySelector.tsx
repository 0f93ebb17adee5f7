// The currency of a document. With amounts in it, the change is asked for, since figures are never converted.
import { useState } from "react";
import { Button } from "../design-system/Button.js";
import { SearchableSelect, type SearchableSelectProps } from "../design-system/SearchableSelect.js";
import { useTranslate } from "../i18n/useTranslate.js";

/**
 * `hasAmounts` is taken out so that it does not reach the select. `onChange` must stay behind the
 * spread props there, or the caller's own would replace `choose` and no question would be asked.
 */
export function CurrencySelector({ hasAmounts = false, ...props }: SearchableSelectProps & { hasAmounts?: boolean }) {
  const translate = useTranslate();
  // The code waiting for an answer, or null when nothing is asked. Until it is confirmed
  // `props.value` is unchanged, so the select is still given the old currency.
  const [held, setHeld] = useState<string | null>(null);
  // Option values and the current one are compared as text, so a number and its digits count as
  // the same. A missing value becomes "".
  const current = String(props.value ?? "");
  const labelOf = (code: string) => props.options.find(({ value }) => String(value) === code)?.label ?? code;
  const choose = (code: string) => {
    // Picking the currency already in place raises no question and tells the caller nothing.
    if (code === current) return;
    if (hasAmounts) setHeld(code);
    else props.onChange(code);
  };
  return (
    <div>
      <SearchableSelect {...props} onChange={choose} />
      {held !== null && (
        <div role="alert" className="mt-2 text-label">
          <p className="text-warning">
            {translate(
              "Change {from} to {to}? Entered numbers will stay unchanged. Review all rates, discounts and payments before posting.",
              { from: labelOf(current), to: labelOf(held) },
            )}
          </p>
          <div className="mt-2 flex gap-2">
            <Button size="small" onClick={() => setHeld(null)}>
              {translate("Keep currency")}
            </Button>
            <Button
              size="small"
              onClick={() => {
                props.onChange(held);
                setHeld(null);
              }}
            >
              {translate("Change currency")}
            </Button>
          </div>
        </div>
      )}
    </div>
  );
}
