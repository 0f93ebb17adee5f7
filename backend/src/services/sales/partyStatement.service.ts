// What customers and vendors owe the company, and what it owes them. Every such figure of the program is read here, so that a
// list, a statement and the aging report never disagree.
import { setImmediate as nextTurn } from "node:timers/promises";
import { database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";
import { recordIdOrNull } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { companyAccountingDateRange } from "../ledger/accountingDate.service.js";
import {
  agingToDisplay,
  buildRateTable,
  convertMap,
  type DisplayCurrencies,
  type Factors,
  factorOf,
  loadCurrencyContext,
} from "./statementCurrencies.js";
import { emptyDocumentSet, groupDocumentsByParty, loadPartyDocuments } from "./statementDocuments.js";
import { buildMovements } from "./statementMovements.js";
import { type PartyRecord, partyIdentity } from "./statementParty.js";
import { balanceState, companyDays, type DayOf, type PartyType, round2 } from "./statementRows.js";
import { openByCurrency, settleAccount } from "./statementSettlement.js";
import { loadDirectories } from "./statementTexts.js";
import { rollUp, totalsOf } from "./statementTotals.js";

/**
 * Without a legal entity, or with null, the default one is used. Naming a display currency also
 * makes a missing rate an error.
 */
type Options = { legalEntityId?: number | null; displayCurrencyCode?: unknown };
type Period = { fromDate?: unknown; toDate?: unknown };

/**
 * Taken from what the functions return, so a field added or removed there changes these types with
 * it.
 */
export type PartyStatement = Awaited<ReturnType<typeof getPartyStatement>>;
export type PartyBalances = Awaited<ReturnType<typeof getPartyBalances>>;
export type PartyBalanceRow = PartyBalances["rows"][number];

export const PARTY_TYPES: readonly PartyType[] = ["customer", "vendor"];

/** One account over a period: what was carried in, its rows, its totals, and what is open at the end. */
export async function getPartyStatement(
  type: unknown,
  id: unknown,
  options: Options & Period & { includeDocuments?: boolean } = {},
) {
  const partyType = assertPartyType(type);
  const partyId = recordIdOrNull(id);
  if (!partyId) throw badRequest(`Invalid ${partyType} id`);
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  // The company is part of the query, so the id of a party in another company finds nothing and
  // ends in the same 404 as an unknown one.
  const [record] = await readParties(partyType, { id: partyId, legalEntityId });
  if (!record) throw notFound(partyType === "customer" ? "Customer not found" : "Vendor not found");
  // Has to come before the date range, which needs the policy settings read here.
  const currencies = await loadCurrencyContext(legalEntityId, options);
  const { fromDate, toDate } = options;
  const range = await companyAccountingDateRange({
    ...{ legalEntityId, fromDate, toDate },
    policySettings: currencies.policySettings,
  });

  // Neither read needs the other, so they run together. The rates are those of the last day of the
  // period, and they convert the opening balance as well as the rows.
  const [documents, { factors, missing }] = await Promise.all([
    loadPartyDocuments({ partyType, partyId, legalEntityId }),
    buildRateTable(currencies, range.toDateKey),
  ]);
  const { timezone, fromDateKey, toDateKey } = range;
  const dayOf = companyDays(timezone);
  // Movements are built from the whole history and not just from the period, because rollUp needs
  // the earlier ones for the opening balance.
  const { movements, voidedCount } = buildMovements({
    ...{ partyType, documents, dayOf },
    fallbackCurrencyCode: currencies.display.code,
    directories: await loadDirectories(documents),
  });
  const { openingByCurrency, openingInDisplay, rows, totals } = rollUp({
    ...{ movements, factors },
    fromDate: fromDateKey,
    toDate: toDateKey,
  });
  // Settling also starts from the whole history: an invoice from before the period can still be
  // open at its end.
  const settlement = settleAccount(movements, documents, { asOf: toDateKey, dayOf });
  // Figures by currency are complete, while those in the display currency count an amount without
  // a rate as zero; unconvertedCurrencies names the currencies concerned. An open start gives an
  // empty fromDate, and documents is absent unless asked for.
  return {
    partyType,
    party: partyIdentity(partyType, record),
    record,
    availableCurrencies: currencies.all,
    displayCurrencyCode: currencies.display.code,
    entityDefaultCurrencyCode: currencies.standard.code,
    unconvertedCurrencies: missing,
    period: { fromDate: fromDateKey ?? "", toDate: toDateKey },
    timezone,
    rangeEndExclusive: range.endExclusive,
    opening: { byCurrency: openingByCurrency, inDisplay: openingInDisplay },
    rows,
    totals,
    balanceState: balanceState(totals.netInDisplay),
    aging: {
      asOf: toDateKey,
      byCurrency: settlement.byCurrency,
      receivableInDisplay: agingToDisplay(settlement.byCurrency, factors, "receivable"),
      payableInDisplay: agingToDisplay(settlement.byCurrency, factors, "payable"),
    },
    openReceivableByCurrency: openByCurrency(settlement.byCurrency, "receivable"),
    openPayableByCurrency: openByCurrency(settlement.byCurrency, "payable"),
    openItems: settlement.openItems,
    unappliedCreditByCurrency: settlement.receivable.unappliedByCurrency,
    counts: {
      movements: movements.length,
      rows: rows.length,
      openItems: settlement.openItems.length,
      voidedExcluded: voidedCount,
    },
    lastActivity: movements.at(-1)?.date ?? "",
    ...(options.includeDocuments && { documents }),
  };
}

/** Every account of one kind as of a day, in as many queries as for one. */
export async function getPartyBalances(type: unknown, options: Options & { asOfDate?: unknown } = {}) {
  const partyType = assertPartyType(type);
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  const currencies = await loadCurrencyContext(legalEntityId, options);
  // No start is given, since a balance counts from the first document on.
  const range = await companyAccountingDateRange({
    ...{ legalEntityId, toDate: options.asOfDate },
    policySettings: currencies.policySettings,
  });
  // Leaving out the party id makes loadPartyDocuments read the documents of all parties at once,
  // which are dealt out to their owners below.
  const [{ factors, missing }, documents, records] = await Promise.all([
    buildRateTable(currencies, range.toDateKey),
    loadPartyDocuments({ partyType, legalEntityId }),
    readParties(partyType, { legalEntityId }),
  ]);
  // A party without documents has no entry in this map; balanceRow then falls back to an empty
  // set, so the party still gets a row.
  const documentsOf = groupDocumentsByParty({ partyType, documents });
  const { timezone, toDateKey: asOf } = range;
  const dayOf = companyDays(timezone);
  const rows = [];
  // The pause comes at index 0, 50, 100 and so on, so a list of 120 accounts gives way three
  // times.
  for (const [index, record] of records.entries()) {
    // A company with many accounts keeps the server at it for seconds: others get their answers in between.
    if (index % 50 === 0) await nextTurn();
    const given = { partyType, currencies, factors, asOf, dayOf };
    rows.push(balanceRow(record, documentsOf.get(record.id), given));
  }
  return {
    partyType,
    asOfDate: range.endInclusive,
    timezone,
    rangeEndExclusive: range.endExclusive,
    displayCurrencyCode: currencies.display.code,
    availableCurrencies: currencies.all,
    unconvertedCurrencies: missing,
    rows,
  };
}

/**
 * What all rows of one list have in common, read once before the loop. Rows are comparable because
 * they share the day and the rates.
 */
type Balances = {
  partyType: PartyType;
  currencies: DisplayCurrencies;
  factors: Factors;
  /** The company's day. */
  asOf: string;
  dayOf: DayOf;
};

/**
 * Works without any query, from documents already loaded, so a long list costs computing time but
 * no further reads.
 */
function balanceRow(
  record: PartyRecord,
  documents = emptyDocumentSet(),
  { partyType, currencies, factors, asOf, dayOf }: Balances,
) {
  // No directories are passed, unlike in the statement, because a row gives out no texts of single
  // movements.
  const built = buildMovements({ partyType, documents, dayOf, fallbackCurrencyCode: currencies.display.code });
  // Days are compared as text, which is right for keys written year first: "2026-05-01" comes
  // after "2026-04-30" and is left out. Totals, document count and last activity all rest on this
  // filtered list.
  const movements = built.movements.filter(({ date }) => date <= asOf);
  const totals = totalsOf(movements, factors);
  // The documents are still unfiltered at this point, so the day has to be handed on with them.
  const { byCurrency, openItems, receivable } = settleAccount(movements, documents, { asOf, dayOf });
  const openReceivableByCurrency = openByCurrency(byCurrency, "receivable");
  const openPayableByCurrency = openByCurrency(byCurrency, "payable");
  // The net figures come from the movements, the aging and open figures from what settling left
  // over. Both start from the same filtered movements.
  return {
    ...partyIdentity(partyType, record),
    record,
    displayCurrencyCode: currencies.display.code,
    theyOweUsByCurrency: totals.theyOweUsByCurrency,
    weOweThemByCurrency: totals.weOweThemByCurrency,
    netByCurrency: totals.netByCurrency,
    debitByCurrency: totals.debitByCurrency,
    creditByCurrency: totals.creditByCurrency,
    theyOweUsInDisplay: totals.theyOweUsInDisplay,
    weOweThemInDisplay: totals.weOweThemInDisplay,
    netInDisplay: totals.netInDisplay,
    balanceState: balanceState(totals.netInDisplay),
    aging: agingToDisplay(byCurrency, factors, "receivable"),
    payableAging: agingToDisplay(byCurrency, factors, "payable"),
    openReceivableByCurrency,
    openPayableByCurrency,
    openReceivableTotal: convertMap(openReceivableByCurrency, factors),
    openPayableTotal: convertMap(openPayableByCurrency, factors),
    openInvoiceCount: openItems.filter(({ side, kind }) => side === "receivable" && kind === "arInvoice").length,
    openBillCount: openItems.filter(({ side, kind }) => side === "payable" && kind === "apBill").length,
    openItemCount: openItems.length,
    openItems: openItems.flatMap((item) => {
      // A factor of 0 means there is no rate: the item is dropped, since showing it as worth 0
      // would mislead. It remains in openItemCount and in the open amounts by currency.
      const factor = factorOf(factors, item.currencyCode);
      if (factor === 0) return [];
      // An item of 5000 afghanis at a factor of 0.014 shows as 70 dollars. Rounding is done per
      // item, so the items can add up to a few cents more or less than openReceivableTotal, which
      // is rounded once.
      const inDisplay = (amount: number) => round2(amount * factor);
      return [{ ...item, amountInDisplay: inDisplay(item.amount), remainingInDisplay: inDisplay(item.remaining) }];
    }),
    oldestOpenDate: openItems[0]?.date ?? "",
    unappliedCreditByCurrency: receivable.unappliedByCurrency,
    documentCount: movements.length,
    lastActivity: movements.at(-1)?.date ?? "",
  };
}

/**
 * Serves the single account and the list alike: with an id the result has one record or none,
 * without it every party of the company.
 */
function readParties(partyType: PartyType, where: { id?: number; legalEntityId: number }): Promise<PartyRecord[]> {
  // The id decides between equal names, so their order stays the same from one call to the next.
  // Without "as const" the directions would widen to string, which the query types do not accept;
  // the spreads below make the mutable copies they ask for.
  const orderBy = [{ name: "asc" }, { id: "asc" }] as const;
  return partyType === "customer"
    ? database.customer.findMany({ where, orderBy: [...orderBy], include: { defaultCurrency: true } })
    : database.vendor.findMany({ where, orderBy: [...orderBy] });
}

/**
 * Takes " Customer " as "customer" and returns the entry of the list, not the text that came in.
 * Null turns into the text "null", matches nothing and is refused.
 */
function assertPartyType(value: unknown): PartyType {
  const partyType = PARTY_TYPES.find((type) => type === String(value).trim().toLowerCase());
  if (!partyType) throw badRequest("partyType must be either customer or vendor");
  return partyType;
}
