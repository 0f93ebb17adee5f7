// Which charges of a customer or vendor are still open, and for how long: what was not tied to a charge settles the oldest.
import { invoice } from "./money-policy.js";
import { list } from "./runtime/list.js";

export type AgingMetadata = {
  kind: string;
  sourceType: string | null;
  sourceId: number | null;
  reference: string | null;
  typeLabel: string;
  date: string | null;
  dueDate?: string | null;
};

/** One movement of the account. */
export type AgingRow = {
  rowKey: string;
  currencyCode: string;
  /** By how much the party owes us more. */
  debit: number;
  /** By how much we owe the party more. */
  credit: number;
  /** Days since it fell due; negative before. */
  days: number;
  metadata: AgingMetadata;
};

/** What is tied to each charge already, by the charge's row key: on the debit side what the party owes us. */
export type Allocations = { debit: Record<string, number>; credit: Record<string, number> };
export type AllocationEvent = { side: "debit" | "credit"; key: string; amount: number; replace: boolean };

export type AgingBucket = "current" | "days1To30" | "days31To60" | "days61To90" | "days90Plus";
export type BucketTotals = Record<AgingBucket | "total", number>;

export type OpenItem = Omit<AgingMetadata, "dueDate"> & {
  rowKey: string;
  dueDate: string | null;
  currencyCode: string;
  amount: number;
  settled: number;
  remaining: number;
  side: "receivable" | "payable";
  daysOverdue: number;
  bucket: AgingBucket;
};

export type SideResult = {
  aging: Record<string, BucketTotals>;
  openItems: OpenItem[];
  unappliedByCurrency: Record<string, number>;
};

export type CurrencyAging = { side: "receivable" | "payable" | "settled" } & BucketTotals & {
    receivable: BucketTotals;
    payable: BucketTotals;
  };

export type Settlement = {
  byCurrency: Record<string, CurrencyAging>;
  receivable: SideResult;
  payable: SideResult;
  openItems: OpenItem[];
};

type Charge = Omit<OpenItem, "side" | "daysOverdue" | "bucket"> & { days: number };
/** One side of one currency: its charges, and the money that no allocation ties to any of them. */
type Pool = { charges: Charge[]; settlement: number };
type Pools = { debit: Pool; credit: Pool };

/** Amounts are whole cents, so this tells a cent from nothing. */
const lessThanCent = 0.005;

export function settle(rows: readonly AgingRow[], allocations: Allocations): Settlement {
  const currencies = new Map<string, Pools>();
  for (const row of rows) {
    const pools = currencies.get(row.currencyCode) ?? { debit: emptyPool(), credit: emptyPool() };
    currencies.set(row.currencyCode, pools);
    addMovement(pools.debit, row, row.debit, row.credit, allocations.debit);
    addMovement(pools.credit, row, row.credit, row.debit, allocations.credit);
  }

  const receivable = finishSide(currencies, "debit", "receivable");
  const payable = finishSide(currencies, "credit", "payable");
  const byCurrency = [...currencies.keys()].map((code) => [
    code,
    currencyAging(receivable.aging[code] ?? emptyTotals(), payable.aging[code] ?? emptyTotals()),
  ]);
  return {
    byCurrency: Object.fromEntries(byCurrency),
    receivable,
    payable,
    openItems: list.sortBy([...receivable.openItems, ...payable.openItems], dateOf),
  };
}

/** A replacing event sets what is tied to its charge; any other adds to it. */
export function allocationIndex(events: readonly AllocationEvent[]): Allocations {
  const sides = { debit: new Map<string, number>(), credit: new Map<string, number>() };
  for (const { side, key, amount, replace } of events) {
    if (!Object.hasOwn(sides, side)) throw new Error("Invalid allocation side");
    sides[side].set(key, replace ? amount : round2((sides[side].get(key) ?? 0) + amount));
  }
  return { debit: Object.fromEntries(sides.debit), credit: Object.fromEntries(sides.credit) };
}

export function ageBucket(days: number): AgingBucket {
  if (days > 90) return "days90Plus";
  if (days > 60) return "days61To90";
  if (days > 30) return "days31To60";
  return days > 0 ? "days1To30" : "current";
}

function addMovement(
  pool: Pool,
  row: AgingRow,
  charged: number,
  settling: number,
  allocated: Record<string, number>,
): void {
  if (charged > 0) {
    const { kind, sourceType, sourceId, reference, typeLabel, date, dueDate } = row.metadata;
    const tied = Object.hasOwn(allocated, row.rowKey) ? round2(allocated[row.rowKey]) : 0;
    const settled = Math.min(tied, charged);
    pool.charges.push({
      rowKey: row.rowKey,
      kind,
      sourceType,
      sourceId,
      reference,
      typeLabel,
      date,
      dueDate: dueDate || date,
      currencyCode: row.currencyCode,
      amount: round2(charged),
      settled,
      remaining: round2(charged - settled),
      days: row.days,
    });
    // The settling movement comes with its full amount: what is tied to a charge must not settle another.
    pool.settlement = round2(pool.settlement - settled);
  }
  if (settling > 0) pool.settlement = round2(pool.settlement + settling);
}

function finishSide(currencies: Map<string, Pools>, pool: keyof Pools, side: OpenItem["side"]): SideResult {
  const aging: [string, BucketTotals][] = [];
  const unapplied: [string, number][] = [];
  const openItems: OpenItem[] = [];
  for (const [code, pools] of currencies) {
    const charges = list.sortBy(pools[pool].charges, dateOf);
    const leftOver = settleOldestFirst(charges, pools[pool].settlement);
    if (leftOver > lessThanCent) unapplied.push([code, round2(leftOver)]);

    const totals = emptyTotals();
    for (const { days, ...charge } of charges) {
      if (charge.remaining <= lessThanCent) continue;
      const bucket = ageBucket(days);
      totals[bucket] = round2(totals[bucket] + charge.remaining);
      totals.total = round2(totals.total + charge.remaining);
      openItems.push({ ...charge, side, daysOverdue: Math.max(0, days), bucket });
    }
    aging.push([code, totals]);
  }
  return {
    aging: Object.fromEntries(aging),
    openItems: list.sortBy(openItems, dateOf),
    unappliedByCurrency: Object.fromEntries(unapplied),
  };
}

function settleOldestFirst(charges: readonly Charge[], settlement: number): number {
  let left = settlement;
  for (const charge of charges) {
    if (left <= lessThanCent) break;
    const applied = Math.min(charge.remaining, left);
    if (applied <= 0) continue;
    charge.remaining = round2(charge.remaining - applied);
    charge.settled = round2(charge.settled + applied);
    left = round2(left - applied);
  }
  return left;
}

function currencyAging(receivable: BucketTotals, payable: BucketTotals): CurrencyAging {
  const side =
    receivable.total > lessThanCent ? "receivable" : payable.total > lessThanCent ? "payable" : ("settled" as const);
  return { side, ...(side === "payable" ? payable : receivable), receivable, payable };
}

const emptyPool = (): Pool => ({ charges: [], settlement: 0 });

const emptyTotals = (): BucketTotals => ({
  current: 0,
  days1To30: 0,
  days31To60: 0,
  days61To90: 0,
  days90Plus: 0,
  total: 0,
});

const dateOf = ({ date }: { date: string | null }): string => date ?? "";

const round2 = (value: number | undefined): number => invoice(value || 0);
