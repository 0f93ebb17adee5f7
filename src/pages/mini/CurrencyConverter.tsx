// What an amount is worth in another currency, by the company's own latest rates.
import { useState } from "react";
import { Money } from "../../components/Money.js";
import { AmountInput } from "../../design-system/AmountInput.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Field } from "../../design-system/Field.js";
import { FailedState, SkeletonRows } from "../../design-system/StateMessage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { type ExchangeRate, useExchangeRates, useMoneySettings } from "../settings/company/money.js";
import { convertCurrency, type RateTable } from "./convertCurrency.js";

/**
 * Converts the typed amount at each render from the currencies in the settings and the rates the
 * company has. Settings and rates are loaded separately, and the form appears only when both are
 * there; an error in either shows the failure instead. latestRates boils the list down to one rate
 * for each pair, and convertCurrency finds a way through them. A null result is shown as a
 * sentence, not as an amount.
 */
export function CurrencyConverter() {
  const translate = useTranslate();
  const settings = useMoneySettings();
  const rates = useExchangeRates();
  const [amount, setAmount] = useState("100");
  // Holds only what the user picked. A side not yet picked follows the defaults below, which can't
  // be known before the settings are loaded.
  const [chosen, setChosen] = useState<{ from?: string; to?: string }>({});
  const error = settings.error ?? rates.error;
  // Retrying fetches both again, whichever of them failed.
  if (error) return <FailedState error={error} onRetry={() => Promise.all([settings.refetch(), rates.refetch()])} />;
  if (!settings.data || !rates.data) return <SkeletonRows rows={4} />;

  const { currencies, baseCurrency } = settings.data;
  // Must come before from, whose default is the first currency that differs from this one. With
  // AFN as base and USD beside it, the form opens with USD to AFN. If there is just one currency,
  // both sides are the same and the amount comes out unchanged.
  const to = chosen.to ?? baseCurrency.code;
  const from = chosen.from ?? currencies.find(({ code }) => code !== to)?.code ?? to;
  // An emptied field counts as 0, so it shows zero where a rate exists; null comes only from a
  // missing rate.
  const converted = convertCurrency(Number(amount), from, to, latestRates(rates.data), currencies);
  const options = currencies.map(({ code }) => ({ value: code, label: code }));
  return (
    <div className="flex flex-col gap-4 p-4">
      <Field label={translate("Amount")}>
        <AmountInput autoFocus value={amount} onChange={setAmount} currency={from} />
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label={translate("From")}>
          <ChoiceSelect value={from} options={options} onChange={(code) => setChosen({ ...chosen, from: code })} />
        </Field>
        <Field label={translate("To")}>
          <ChoiceSelect value={to} options={options} onChange={(code) => setChosen({ ...chosen, to: code })} />
        </Field>
      </div>
      <output className="border-t border-line-2 pt-4 text-end">
        {converted === null ? (
          <span className="text-ink-2">{translate("There is no rate between these two yet.")}</span>
        ) : (
          <Money value={converted} currency={to} showCode className="text-figure font-semibold" />
        )}
      </output>
    </div>
  );
}

function latestRates(rates: readonly ExchangeRate[]): RateTable {
  // Sorted into a new array, so the loaded list keeps its order. Dates are compared as text.
  const oldestFirst = rates.toSorted((first, second) => first.rateDate.localeCompare(second.rateDate));
  // A later entry with the same key replaces the earlier one, which is why the oldest come first:
  // USD->AFN at 68 and then at 70 leaves 70. The key runs from quote to base currency, as
  // RateTable expects.
  return Object.fromEntries(
    oldestFirst.map(({ quoteCurrency, baseCurrency, rate }) => [
      `${quoteCurrency.code}->${baseCurrency.code}`,
      Number(rate),
    ]),
  );
}
