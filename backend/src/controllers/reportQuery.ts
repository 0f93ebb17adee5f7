// What the query of a report says: its days, the currency to show, and the segment it is about.
import { badRequest } from "../errors.js";
import { accountingDateKey, isDateKey } from "../services/ledger/accountingDate.service.js";
import type { ReportDimension } from "../services/ledger/journalCurrency.service.js";

type Query = Record<string, unknown>;

export function reportRangeAndCurrency(query: Query) {
  const fromDate = dateOf(query, "fromDate");
  const toDate = dateOf(query, "toDate");
  if (fromDate && toDate && fromDate > toDate) throw badRequest("fromDate must be on or before toDate");
  const { displayCurrencyId } = query;
  if (displayCurrencyId === undefined) return { fromDate, toDate };
  const isId = typeof displayCurrencyId === "string" && /^[1-9]\d*$/.test(displayCurrencyId);
  if (!isId || !Number.isSafeInteger(Number(displayCurrencyId))) {
    throw badRequest("displayCurrencyId must be a positive integer");
  }
  return { fromDate, toDate, displayCurrencyId: Number(displayCurrencyId) };
}

export function dimensionFromQuery({ dimensionType, dimensionId }: Query): ReportDimension | null {
  return dimensionType && dimensionId ? { type: dimensionType, id: dimensionId } : null;
}

/** A day alone: a time would be cut at a midnight that the person did not mean. */
function dateOf(query: Query, name: string): string | undefined {
  const value = query[name];
  if (value === undefined || value === "") return undefined;
  const refused = () => badRequest(`${name} must be a valid YYYY-MM-DD accounting date`);
  if (!isDateKey(value) || value !== value.trim()) throw refused();
  return accountingDateKey(value, "UTC", name);
}
