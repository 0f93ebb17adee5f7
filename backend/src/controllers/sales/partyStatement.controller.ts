// The accounts of customers and vendors over HTTP: one statement, or the balances of all.
import { getPartyBalances, getPartyStatement } from "../../services/sales/partyStatement.service.js";
import type { PartyType } from "../../services/sales/statementRows.js";
import { answer, idParam, queryText } from "../_http.js";

/**
 * The party type is fixed when the handler is built, so customers and vendors share this code, and
 * it also enters the failure text.
 */
export const balances = (partyType: PartyType) =>
  answer(`Load ${partyType} balances failed`, (request) =>
    getPartyBalances(partyType, { displayCurrencyCode: queryText(request, "displayCurrencyCode") }),
  );

/**
 * The currency and both dates go on just as the query gives them; nothing is checked or filled in
 * here.
 */
export const statement = (partyType: PartyType) =>
  answer(`Load ${partyType} statement failed`, (request) =>
    getPartyStatement(partyType, idParam(request), {
      displayCurrencyCode: queryText(request, "displayCurrencyCode"),
      fromDate: queryText(request, "fromDate"),
      toDate: queryText(request, "toDate"),
    }),
  );
