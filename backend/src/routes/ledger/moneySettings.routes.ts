// The settings of money: currencies, exchange rates, and the accounts behind automatic postings.
import * as glDefaults from "../../controllers/ledger/glDefaults.controller.js";
import * as money from "../../controllers/ledger/money.controller.js";
import { routeTable } from "../routeTable.js";

/**
 * The right for seeing currencies and rates, which people need for reports without being allowed
 * to change them.
 */
const read = "reports.view";
/**
 * The right for every change here, and also for reading the accounts of automatic postings.
 */
const manage = "settings.manage";

/**
 * Reading "/settings/gl-defaults" asks for the same right as changing it, unlike the other get
 * routes in this table. No route is marked idempotent. For a manual rate a repeat does no harm,
 * because the same pair and day lead to the same row again.
 */
export const moneySettingsRoutes = routeTable([
  { method: "get", path: "/settings/money", privilege: read, handler: money.money },
  { method: "put", path: "/settings/money/default-sales", privilege: manage, handler: money.defaultSalesCurrency },
  { method: "put", path: "/settings/base-currency", privilege: manage, handler: money.baseCurrency },
  { method: "get", path: "/settings/currencies", privilege: read, handler: money.currencies },
  { method: "post", path: "/settings/currencies", privilege: manage, handler: money.addCurrency },
  { method: "put", path: "/settings/currencies/:id", privilege: manage, handler: money.changeCurrency },
  { method: "delete", path: "/settings/currencies/:id", privilege: manage, handler: money.removeCurrency },
  { method: "get", path: "/settings/exchange-rates", privilege: read, handler: money.exchangeRates },
  { method: "post", path: "/settings/exchange-rates", privilege: manage, handler: money.saveExchangeRate },
  { method: "post", path: "/settings/exchange-rates/fetch-live", privilege: manage, handler: money.fetchExchangeRates },
  { method: "get", path: "/settings/gl-defaults", privilege: manage, handler: glDefaults.getGlDefaults },
  { method: "put", path: "/settings/gl-defaults", privilege: manage, handler: glDefaults.updateGlDefaults },
]);
