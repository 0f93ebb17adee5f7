// What other currencies were worth, day by day: entered by hand, or fetched from the public service.
import { useState } from "react";
import { Button } from "../../../design-system/Button.js";
import { DataTable } from "../../../design-system/DataTable.js";
import { type FormField, FormFields } from "../../../design-system/FormFields.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { AddIcon, DownloadIcon } from "../../../design-system/icons.js";
import { useUiLanguage } from "../../../i18n/uiLanguage.js";
import { textToTranslate, useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { sendJson } from "../../../lib/apiRequest.js";
import { localDate } from "../../../lib/localDate.js";
import { formatLocaleNumber } from "../../../lib/moneyFormat.js";
import { showToast } from "../../../lib/toasts.js";
import { type ExchangeRate, type MoneySettings, useExchangeRates } from "./money.js";

/**
 * Shows the exchange rates and offers a manager two ways to add to them. One asks the server to
 * fetch the rates for a day and tells in a toast how many were updated and which currencies were
 * skipped. The other opens a window and posts a single rate by hand. Neither way touches the rows
 * directly: the table shows what the exchange rate hook delivers.
 */
type LiveAnswer = { baseCurrency: string; updatedCount: number; skipped: { code: string; reason: string }[] };

export function ExchangeRateList({ settings, canManage }: { settings: MoneySettings; canManage: boolean }) {
  const translate = useTranslate();
  const { data, error, refetch } = useExchangeRates();
  const { locale } = useUiLanguage();
  const [isOpen, setIsOpen] = useState(false);
  // The base currency is in this list too, so one entry means there is nothing to convert. That
  // decides the text of the empty table and whether the buttons appear.
  const hasOthers = settings.currencies.length > 1;
  // Handles its own failures, because it hangs directly on a button with no window to show them.
  const fetchLive = async () => {
    try {
      // The day comes from the same function that fills in the date in the window, so both ways
      // begin with the same day.
      const body = { rateDate: localDate() };
      const answer = await sendJson<LiveAnswer>("POST", "/settings/exchange-rates/fetch-live", body);
      // Two skipped currencies read like "AAA (reason); BBB (reason)". With none the text is
      // empty, which drops the message and turns the toast from a warning into a success.
      const skipped = answer.skipped.map(({ code, reason }) => `${code} (${translate(reason)})`).join("; ");
      showToast({
        title: translate("{count} rates updated", { count: answer.updatedCount }),
        message: skipped ? translate("Skipped: {currencies}.", { currencies: skipped }) : undefined,
        tone: skipped ? "warning" : "success",
      });
    } catch (failure) {
      showToast({ message: messageOf(failure), tone: "error" });
    }
  };
  return (
    <>
      <DataTable<ExchangeRate>
        tableId="exchange-rates"
        printTitle={translate("Exchange rates")}
        rows={data}
        error={error}
        onRetry={refetch}
        rowNumbers={false}
        searchPlaceholder={false}
        pageSize={10}
        emptyLabel={
          hasOthers
            ? translate("No rates yet. Documents in other currencies need one.")
            : translate("Rates are needed once there is a second currency.")
        }
        columns={[
          { key: "rateDate", header: translate("Date"), type: "date" },
          {
            key: "quoteCurrency",
            header: translate("Currency"),
            emphasis: "strong",
            mobileRole: "primary",
            render: ({ quoteCurrency }) => quoteCurrency.code,
          },
          {
            key: "rate",
            header: translate("One unit in {code}", { code: settings.baseCurrency.code }),
            align: "right",
            mobileRole: "amount",
            // Up to 12 decimals, because one unit of a weak currency can be worth very little:
            // 0.000039 would shrink to 0 under a short limit.
            render: ({ rate }) => formatLocaleNumber(Number(rate), locale, { maximumFractionDigits: 12 }),
          },
          { key: "source", header: translate("Source"), emphasis: "quiet" },
        ]}
      />
      {canManage && hasOthers && (
        <div className="mt-3 flex flex-wrap gap-2">
          <Button icon={AddIcon} onClick={() => setIsOpen(true)}>
            {translate("Add rate")}
          </Button>
          <Button icon={DownloadIcon} onClick={fetchLive}>
            {translate("Get today's rates")}
          </Button>
        </div>
      )}
      {isOpen && <RateWindow settings={settings} onClose={() => setIsOpen(false)} />}
    </>
  );
}

/**
 * Enters one rate by hand. It is mounted anew at each opening, so the date and the empty rate are
 * set afresh.
 */
function RateWindow({ settings, onClose }: { settings: MoneySettings; onClose: () => void }) {
  const translate = useTranslate();
  const { baseCurrency, currencies } = settings;
  // The base currency is left out, since its worth in itself is fixed at one.
  const others = currencies.filter(({ id }) => id !== baseCurrency.id);
  // The first other currency is chosen in advance. Its id is held as text to match the option
  // values, and becomes a number again on saving.
  const [form, setForm] = useState({ quoteCurrencyId: String(others[0]?.id ?? ""), rateDate: localDate(), rate: "" });
  // Built on each render, as the choices and the label of the rate depend on the company's
  // currencies.
  const fields: readonly FormField[] = [
    {
      key: "quoteCurrencyId",
      label: textToTranslate("Currency"),
      type: "select",
      options: others.map(({ id, code }) => ({ value: String(id), label: code })),
    },
    { key: "rateDate", label: textToTranslate("Date"), type: "date" },
    {
      key: "rate",
      label: translate("One unit in {code}", { code: baseCurrency.code }),
      type: "number",
      min: 0,
      required: true,
    },
  ];
  // The rate says how much of the base currency one unit of the quoted one is worth: with USD as
  // base and EUR quoted, 1.1 means 1 EUR = 1.10 USD. Swapping the two ids would turn its meaning
  // round. The promise is returned so that the window can wait for it and learn of a failure.
  const save = () =>
    sendJson("POST", "/settings/exchange-rates", {
      baseCurrencyId: baseCurrency.id,
      quoteCurrencyId: Number(form.quoteCurrencyId),
      rateDate: form.rateDate,
      rate: Number(form.rate),
      source: "manual",
    });
  return (
    <FormWindow title={translate("Add rate")} submitLabel={translate("Save rate")} onSubmit={save} onClose={onClose}>
      <FormFields fields={fields} values={form} onChange={(key, value) => setForm({ ...form, [key]: value })} />
    </FormWindow>
  );
}
