// The currencies of a company, its base and default sales currency, and its exchange rates, over HTTP.
import { recordOf } from "../../../../lib/isRecord.js";
import {
  createCurrency,
  deleteCurrency,
  listCurrencies,
  updateCurrency,
} from "../../services/ledger/currency.service.js";
import { listExchangeRates, upsertExchangeRate } from "../../services/ledger/exchangeRate.service.js";
import { syncExchangeRatesFromWeb } from "../../services/ledger/liveExchangeRates.service.js";
import {
  getMoneySettings,
  setBaseCurrency,
  setDefaultSalesCurrency,
} from "../../services/ledger/moneySettings.service.js";
import { answer } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Manages currencies, the base and default sales currency, and exchange rates. The three reads
 * call their services directly. Each change runs inside audited under the area named here, and
 * most of them add a describe function that picks the ids and codes worth keeping in the trail.
 */
const area = "currency";

export const money = answer("Load money settings failed", () => getMoneySettings());
export const currencies = answer("List currencies failed", () => listCurrencies());
export const exchangeRates = answer("List exchange rates failed", (request) =>
  listExchangeRates({ limit: request.query.limit }),
);

export const defaultSalesCurrency = answer("Set default sales currency failed", (request) => {
  const { currencyId } = recordOf(request.body);
  return audited(
    request,
    {
      area,
      action: "setDefaultSalesCurrency",
      // The trail prefers the id that was actually saved, then the one asked for, then null when
      // neither is present.
      describe: (settings) => ({
        details: settings && { currencyId: settings.defaultSalesCurrencyId ?? currencyId ?? null },
      }),
    },
    () => setDefaultSalesCurrency({ currencyId }),
  );
});

export const baseCurrency = answer("Set base currency failed", (request) => {
  const given = recordOf(request.body).code;
  // The upper-case form is for the trail alone, and the service receives the value as it was
  // given. So "eur" is recorded as "EUR", and an empty or missing code as null.
  const code = given ? String(given).toUpperCase() : null;
  return audited(
    request,
    {
      area,
      action: "setBaseCurrency",
      // The requested code is recorded with or without a result, while the id of the base currency
      // is added only when settings came back.
      describe: (settings) => ({
        details: { code, ...(settings ? { baseCurrencyId: settings.baseCurrency?.id ?? null } : {}) },
      }),
    },
    () => setBaseCurrency({ code: given }),
  );
});

export const addCurrency = answer("Create currency failed", (request) =>
  audited(
    request,
    { area, action: "createCurrency", describe: (added) => ({ details: added && { id: added.id, code: added.code } }) },
    () => createCurrency(recordOf(request.body)),
  ),
);

export const changeCurrency = answer("Update currency failed", (request) => {
  const { id } = request.params;
  return audited(request, { area, action: "updateCurrency", describe: () => ({ details: { id } }) }, () =>
    updateCurrency(id, recordOf(request.body)),
  );
});

export const removeCurrency = answer("Delete currency failed", (request) => {
  const { id } = request.params;
  return audited(
    request,
    {
      area,
      action: "deleteCurrency",
      // The code comes from the removed currency that the service returns. Without a result, only
      // the id from the route can be recorded.
      describe: (removed) => ({ details: removed ? { id: removed.id, code: removed.code } : { id } }),
    },
    () => deleteCurrency(id),
  );
});

export const saveExchangeRate = answer("Save exchange rate failed", (request) => {
  const input = recordOf(request.body);
  // Describes the pair by the ids as they were sent: 1 and 2 give "1->2", and a missing quote
  // currency gives "1->". It is used only in the trail.
  const pair = `${input.baseCurrencyId ?? ""}->${input.quoteCurrencyId ?? ""}`;
  return audited(
    request,
    { area, action: "upsertExchangeRate", describe: (saved) => ({ details: saved && { id: saved.id, pair } }) },
    () => upsertExchangeRate(input),
  );
});

/**
 * Only rateDate is taken from the body, and other fields are ignored.
 */
export const fetchExchangeRates = answer("Sync exchange rates failed", (request) =>
  audited(request, { area, action: "syncExchangeRatesFromWeb" }, () =>
    syncExchangeRatesFromWeb({ rateDate: recordOf(request.body).rateDate }),
  ),
);
