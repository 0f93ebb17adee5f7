// What the first page of the program shows of a company, over HTTP.
import { getDashboardCurrencyRates } from "../../services/ledger/currencyMonitor.service.js";
import { answer } from "../_http.js";

export const currencyRates = answer("Currency monitor unavailable", (_request, response) => {
  response.setHeader("Cache-Control", "private, no-store");
  return getDashboardCurrencyRates();
});
