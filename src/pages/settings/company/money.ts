// The currencies of the company and their rates, as the server last told us.
import { useQuery } from "@tanstack/react-query";
import { getJson } from "../../../lib/apiRequest.js";
import type { CurrencyRecord } from "../../../lib/currencyCatalog.js";

export type Currency = CurrencyRecord & { precision: number };
export type MoneySettings = {
  baseCurrency: Currency;
  defaultSalesCurrencyId: number | null;
  baseCurrencyEditable: boolean;
  roroviTransactionCount: number;
  currencies: Currency[];
};
/** One unit of the quoted currency is worth `rate` units of the base currency. */
export type ExchangeRate = {
  id: number;
  rateDate: string;
  rate: string | number;
  source: string | null;
  baseCurrency: Currency;
  quoteCurrency: Currency;
};

export function useMoneySettings() {
  return useQuery({ queryKey: ["money-settings"], queryFn: () => getJson<MoneySettings>("/settings/money") });
}

export function useExchangeRates() {
  return useQuery({
    queryKey: ["exchange-rates"],
    queryFn: () => getJson<ExchangeRate[]>("/settings/exchange-rates?limit=200"),
  });
}
