// What customers still owe, what is still owed to vendors, and since when: one row for each open document.
import { groupBy } from "../../../../lib/groupBy.js";
import type { AgingBucket, BucketTotals, OpenItem } from "../../kelo/aging-settlement.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { getPartyBalances, type PartyBalanceRow, type PartyBalances } from "../sales/partyStatement.service.js";
import { addToMap, type CurrencyMap, round2 } from "../sales/statementRows.js";
import { companyAccountingDateKey } from "./accountingDate.service.js";

/**
 * Translates the bucket names of the settlement code into those of the report. The check against
 * the record makes a new bucket fail to compile until it has a name here.
 */
const bucketKeys = {
  current: "current",
  days1To30: "d1_30",
  days31To60: "d31_60",
  days61To90: "d61_90",
  days90Plus: "d90_plus",
} as const satisfies Record<AgingBucket, string>;

type BucketKey = (typeof bucketKeys)[AgingBucket];

export type AgingRow = {
  id: number | null;
  partyId: number;
  partyName: string;
  documentNumber: string | null;
  /**
   * The date of the document itself where it has no due date.
   */
  dueDate: string | null;
  amount: number;
  /**
   * May differ by cents from the document's own conversion, because the rows are made to add up to
   * their bucket.
   */
  openBalance: number;
  bucket: BucketKey;
  /** Of the amounts. */
  currencyCode: string;
  /** Of the document. */
  sourceCurrencyCode: string;
};

export type AgingSide = {
  total: number;
  buckets: Record<BucketKey, number>;
  rows: AgingRow[];
  /** What is open in currencies without a rate, and so stands in none of the figures above. */
  unconvertedNative: { currencyCode: string; amount: number }[];
};

export type AgingReport = Awaited<ReturnType<typeof getAging>>;

/** In the currency that the company sells in. */
export async function getAging(options: { legalEntityId?: number | null; asOfDate?: unknown } = {}) {
  const legalEntityId = options.legalEntityId ?? (await getDefaultLegalEntityId());
  // Settled once, before both sides are read: with no date given, two separate readings of the
  // clock around midnight could give customers and vendors different days.
  const asOfDate = await companyAccountingDateKey({ legalEntityId, value: options.asOfDate, label: "asOfDate" });
  const [customers, vendors] = await Promise.all([
    getPartyBalances("customer", { legalEntityId, asOfDate }),
    getPartyBalances("vendor", { legalEntityId, asOfDate }),
  ]);
  // The date, zone and currency are taken from the customers for both sides, which holds because
  // both were asked for the same company and day.
  return {
    asOfDate: customers.asOfDate,
    rangeEndExclusive: customers.rangeEndExclusive,
    timezone: customers.timezone,
    currencyCode: customers.displayCurrencyCode,
    unconvertedCurrencies: [...new Set([...customers.unconvertedCurrencies, ...vendors.unconvertedCurrencies])],
    ar: summarize(customers, "receivable"),
    ap: summarize(vendors, "payable"),
  };
}

function summarize(balances: PartyBalances, side: OpenItem["side"]): AgingSide {
  const isReceivable = side === "receivable";
  const agingOf = (party: PartyBalanceRow): BucketTotals => (isReceivable ? party.aging : party.payableAging);
  // Added up over the parties first and rounded once at the end.
  const bucketTotal = (bucket: AgingBucket) =>
    round2(balances.rows.reduce((total, party) => total + agingOf(party)[bucket], 0));
  const buckets = {
    current: bucketTotal("current"),
    d1_30: bucketTotal("days1To30"),
    d31_60: bucketTotal("days31To60"),
    d61_90: bucketTotal("days61To90"),
    d90_plus: bucketTotal("days90Plus"),
  };
  // A party can have open items on both sides, so its items are filtered by side; those with
  // nothing left in the display currency get no row.
  const rows = balances.rows.flatMap((party) =>
    party.openItems
      .filter((item) => item.side === side && item.remainingInDisplay > 0)
      .map((item) => ({
        id: item.sourceId,
        partyId: party.id,
        partyName: party.displayName,
        documentNumber: item.reference,
        dueDate: item.dueDate || item.date,
        amount: item.amountInDisplay,
        openBalance: item.remainingInDisplay,
        bucket: bucketKeys[item.bucket],
        currencyCode: balances.displayCurrencyCode,
        sourceCurrencyCode: item.currencyCode,
      })),
  );

  const unconverted: CurrencyMap = {};
  for (const party of balances.rows) {
    const open = isReceivable ? party.openReceivableByCurrency : party.openPayableByCurrency;
    for (const [code, amount] of Object.entries(open)) {
      // Amounts in the other currencies are already in the buckets and would be counted twice.
      if (balances.unconvertedCurrencies.includes(code)) addToMap(unconverted, code, amount);
    }
  }
  return {
    total: round2(Object.values(buckets).reduce((total, amount) => total + amount, 0)),
    buckets,
    rows: addingUpTo(buckets, rows),
    unconvertedNative: Object.entries(unconverted).map(([currencyCode, amount]) => ({ currencyCode, amount })),
  };
}

/** Rows are converted one by one and buckets as a whole, so cents can be missing: the largest row of the bucket takes them. */
function addingUpTo(buckets: AgingSide["buckets"], rows: AgingRow[]): AgingRow[] {
  const cents = (amount: number) => Math.round(amount * 100);
  const corrected = new Map<AgingRow, number>();
  for (const [bucket, inBucket] of groupBy(rows, (row) => row.bucket)) {
    // Counted in whole cents, and negative when the rows come to more than the bucket. With a
    // bucket of 10.01 and two rows of 5.00, it is 1001 - 1000 = 1.
    const missing = cents(buckets[bucket]) - inBucket.reduce((total, row) => total + cents(row.openBalance), 0);
    // Every group has at least one row, so no starting value is needed. Among equal rows the first
    // is kept.
    const largest = inBucket.reduce((most, row) => (row.openBalance > most.openBalance ? row : most));
    corrected.set(largest, round2(largest.openBalance + missing / 100));
  }
  // The corrections are found by the row object itself, so the rows must be the same objects that
  // were grouped. Copies are returned and the given rows stay as they were.
  return rows.map((row) => ({ ...row, openBalance: corrected.get(row) ?? row.openBalance }));
}
