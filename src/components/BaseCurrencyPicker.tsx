// The currency in which a company keeps its books. It is fixed with the first posting.
import { useState } from "react";
import { WORLD_CURRENCIES, worldCurrencyByCode } from "../../lib/worldCurrencies.js";
import { Button } from "../design-system/Button.js";
import { Input } from "../design-system/Input.js";
import { SearchableSelect } from "../design-system/SearchableSelect.js";
import { currentUiLanguage, currentUiLocale, useUiLanguage } from "../i18n/uiLanguage.js";
import { useTranslate } from "../i18n/useTranslate.js";

/**
 * `transactionCount` only fills the sentence shown when `editable` is false. It locks nothing
 * itself, so the caller must pass both in agreement.
 */
type BaseCurrencyPickerProps = {
  value: string | null | undefined;
  editable: boolean;
  transactionCount?: number;
  onSelect: (code: string) => void;
  busy?: boolean;
  /** The page around it has a heading of its own. */
  withoutHeading?: boolean;
};

/**
 * Two ways lead to `onSelect`: the list and the typed code. Both turn away a currency with more
 * than two decimal places, and neither keeps the choice here: the picker shows whatever `value`
 * the caller passes next.
 */
export function BaseCurrencyPicker({
  value,
  editable,
  transactionCount = 0,
  onSelect,
  busy = false,
  withoutHeading = false,
}: BaseCurrencyPickerProps) {
  const translate = useTranslate();
  // The result is dropped on purpose. `currencyLabel` below reads the language through plain
  // functions, so this hook is the component's own tie to the language of the screen.
  useUiLanguage();
  // A code the table does not know leaves this empty. The select then has no chosen option, and
  // the placeholder shows the raw code instead, as "ABCD…".
  const current = worldCurrencyByCode(value);
  // While a choice is being saved the list is disabled and the field for a typed code is gone, so
  // no second choice can be made from here.
  const canChange = editable && !busy;
  const usable = WORLD_CURRENCIES.filter((currency) => !isTooPrecise(currency.code)).map((currency) => ({
    value: currency.code,
    label: currencyLabel(currency.code),
  }));
  // A company may already keep its books in a currency that the filter above removes. It is put
  // back at the head of the list, marked as existing, or the select would have no option for its
  // own value. Choosing it does nothing, since `onChange` tests the precision again.
  const existing = current &&
    isTooPrecise(current.code) && {
      value: current.code,
      label: translate("{currency} (existing; new postings unavailable)", { currency: currencyLabel(current.code) }),
    };
  return (
    <section>
      {!withoutHeading && <h3 className="font-semibold">{translate("Base (functional) currency")}</h3>}
      <p className="text-label text-ink-3">
        {translate(
          "Use a currency with 0–2 decimal places. Higher precision currencies are unavailable for new postings.",
        )}
      </p>
      <SearchableSelect
        aria-label={translate("Base currency")}
        className="mt-2 max-w-80"
        value={current?.code ?? ""}
        required
        options={existing ? [existing, ...usable] : usable}
        placeholder={value ? `${value}…` : translate("Base currency…")}
        disabled={!canChange}
        onChange={(code) => code && !isTooPrecise(code) && onSelect(code)}
      />
      {canChange && <CustomCode onSelect={onSelect} />}
      {busy && <p className="mt-1 text-label text-ink-3">{translate("Saving…")}</p>}
      <p className="mt-2 max-w-120 text-label text-ink-3">
        {editable
          ? translate(
              "Every report and balance is kept in this currency. It can only be changed until the first transaction is posted.",
            )
          : translate(
              "Locked — {count} transactions posted. The functional currency can only change before the first transaction.",
              { count: transactionCount },
            )}
      </p>
    </section>
  );
}

/** "AFN — Afghan Afghani", in the language of the screen, and the bare code of a currency that is not known. */
export function currencyLabel(code: string): string {
  const name = worldCurrencyByCode(code)?.name;
  // Leaving here also keeps odd codes from `Intl.DisplayNames`, whose `of` throws a RangeError for
  // a currency code that is not three letters long. The field for typed codes lets through up to
  // eight.
  if (!name) return code;
  // Browsers know the names of currencies in every language.
  const translated = new Intl.DisplayNames([currentUiLocale()], { type: "currency" }).of(code);
  // English takes the name from the table, other languages the browser's.
  return `${code} — ${currentUiLanguage() === "en" ? name : translated}`;
}

/**
 * What is typed is cleaned at each change: capitals first, then everything but A to Z is dropped,
 * then it is cut to eight letters. So "xo-f1" becomes "XOF". The capitals must come first, or
 * small letters would be dropped too.
 */
function CustomCode({ onSelect }: { onSelect: (code: string) => void }) {
  const translate = useTranslate();
  // Null means that only the link is shown; an empty string means that the field is open with
  // nothing typed yet. The two must stay apart.
  const [code, setCode] = useState<string | null>(null);
  if (code === null) {
    return (
      <button type="button" className="mt-1 text-label text-accent-text hover:underline" onClick={() => setCode("")}>
        {translate("Use another code…")}
      </button>
    );
  }
  return (
    <div className="mt-2 flex flex-wrap items-center gap-2">
      <Input
        className="w-30"
        placeholder={translate("e.g. XOF")}
        aria-label={translate("Custom currency code")}
        value={code}
        onChange={(event) =>
          setCode(
            event.target.value
              .toUpperCase()
              .replace(/[^A-Z]/g, "")
              .slice(0, 8),
          )
        }
      />
      <Button disabled={code.length < 3 || isTooPrecise(code)} onClick={() => onSelect(code)}>
        {translate("Use this code")}
      </Button>
      {isTooPrecise(code) && (
        <p role="alert" className="w-full text-label text-negative">
          {translate("This currency requires more than two decimal places and cannot be selected for new postings.")}
        </p>
      )}
    </div>
  );
}

/**
 * A code missing from the table counts as having no decimal places and so passes. That is what
 * lets a typed code outside the list be chosen. Two places pass, three do not.
 */
function isTooPrecise(code: string): boolean {
  return (worldCurrencyByCode(code)?.precision ?? 0) > 2;
}
