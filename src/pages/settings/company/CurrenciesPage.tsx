// The money of the company: the currency of its books, those it trades in, and what they are worth.
import { useState } from "react";
import { BaseCurrencyPicker, currencyLabel } from "../../../components/BaseCurrencyPicker.js";
import { ChoiceSelect } from "../../../design-system/ChoiceSelect.js";
import { confirm } from "../../../design-system/dialogs.js";
import { Field, FormError } from "../../../design-system/Field.js";
import { FailedState, SkeletonRows } from "../../../design-system/StateMessage.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { sendJson } from "../../../lib/apiRequest.js";
import { loadWorkspaceTemplate } from "../../../lib/appearance/workspaceTemplate.js";
import { refreshCurrencyCatalog } from "../../../lib/currencyCatalog.js";
import { useCurrentUser, userHasPrivilege } from "../../../lib/session.js";
import { SettingsPage, SettingsSection } from "../SettingsPage.js";
import { CurrencyList } from "./CurrencyList.js";
import { ExchangeRateList } from "./ExchangeRateList.js";
import { type MoneySettings, useMoneySettings } from "./money.js";

/**
 * Loads the company's money settings and lays out the base currency, the default for sales, the
 * currency list and the exchange rates. Placeholder rows stand in until data or an error arrives,
 * and an error takes over the page only while there is no data to show. The base currency and the
 * sales default are saved here through one shared function, with one busy state and one error
 * message. The two lists get the same settings and the same permission, but send their own
 * requests.
 */
export function CurrenciesPage() {
  const { data, error, refetch } = useMoneySettings();
  return (
    <SettingsPage>
      {error && !data ? (
        <FailedState error={error} onRetry={refetch} className="px-0" />
      ) : data ? (
        <MoneySections settings={data} />
      ) : (
        <SkeletonRows />
      )}
    </SettingsPage>
  );
}

/**
 * Rendered only once the settings exist, so nothing in here has to deal with missing data.
 */
function MoneySections({ settings }: { settings: MoneySettings }) {
  const translate = useTranslate();
  // Without this privilege the page can still be read: the two pickers are disabled and the lists
  // leave out their buttons.
  const canManage = userHasPrivilege(useCurrentUser(), "settings.manage");
  const [isChanging, setIsChanging] = useState(false);
  const [problem, setProblem] = useState("");
  const { baseCurrency, baseCurrencyEditable, currencies, defaultSalesCurrencyId, roroviTransactionCount } = settings;

  // Both pickers save through this. It catches its own failures and shows them above the sections,
  // so callers need no try of their own. The message may also stem from the refresh after the PUT,
  // not just from the PUT itself.
  const change = async (path: string, body: object) => {
    setIsChanging(true);
    setProblem("");
    try {
      // Awaited before the refreshes, which would otherwise fetch the old codes.
      await sendJson("PUT", path, body);
      // Amounts on every page carry these codes.
      await Promise.all([refreshCurrencyCatalog(), loadWorkspaceTemplate()]);
    } catch (failure) {
      setProblem(messageOf(failure));
    } finally {
      // Runs after success and failure alike; without it a refused change would leave both pickers
      // disabled.
      setIsChanging(false);
    }
  };
  const changeBase = async (code: string) => {
    // Picking the current currency again, or picking while the base is locked, ends here without a
    // question or a request.
    if (!baseCurrencyEditable || code === baseCurrency.code) return;
    const isSure = await confirm({
      title: translate("Change functional currency to {code}?", { code }),
      description: translate(
        "This changes the ledger's functional currency. It is allowed only before any transactions or exchange rates exist.",
      ),
      confirmLabel: translate("Change functional currency"),
    });
    // Declining leaves everything as it was. The base is sent by code, while the sales default is
    // sent by id, with null for "the base currency".
    if (isSure) await change("/settings/base-currency", { code });
  };
  return (
    <>
      <FormError message={problem} className="mb-3" />
      <SettingsSection
        anchor="base"
        title={translate("Base currency")}
        description={translate("The books are kept in it.")}
      >
        <BaseCurrencyPicker
          withoutHeading
          value={baseCurrency.code}
          editable={baseCurrencyEditable && canManage}
          transactionCount={roroviTransactionCount}
          busy={isChanging}
          onSelect={changeBase}
        />
      </SettingsSection>
      <SettingsSection anchor="sales" title={translate("Sales")}>
        <Field label={translate("New sales documents begin in")} className="max-w-80">
          <ChoiceSelect
            disabled={!canManage || isChanging}
            value={defaultSalesCurrencyId}
            options={[
              { value: null, label: translate("The base currency") },
              ...currencies.map(({ id, code }) => ({ value: id, label: currencyLabel(code) })),
            ]}
            onChange={(currencyId) => change("/settings/money/default-sales", { currencyId })}
          />
        </Field>
      </SettingsSection>
      <SettingsSection
        anchor="currencies"
        title={translate("Currencies")}
        description={translate("Documents can be written in these.")}
      >
        <CurrencyList settings={settings} canManage={canManage} />
      </SettingsSection>
      <SettingsSection
        anchor="rates"
        title={translate("Exchange rates")}
        description={translate("What one unit is worth in the base currency.")}
      >
        <ExchangeRateList settings={settings} canManage={canManage} />
      </SettingsSection>
    </>
  );
}
