// Spreads an amount over periods: depreciation of assets, revenue earned over time, leases. What rounding leaves over goes
// into the last period, so that a schedule adds up to its total.
import { type Allocate, batchAdd, batchRound, batchSum, places, type Round, type SumExact } from "./money-policy.js";
import { datetime } from "./runtime/datetime.js";
import { decimal } from "./runtime/decimal.js";

export type DepreciationRow = {
  period: number;
  date: string | null;
  depreciation: number;
  accumulated: number;
  bookValue: number;
};
export type RecognitionRow = { periodIndex: number; date: string; amount: number };
export type LeaseRow = {
  periodIndex: number;
  openingLiability: number;
  interest: number;
  payment: number;
  principal: number;
  closingLiability: number;
  rouAmortization: number;
  rouCarrying: number;
};

export const calendarDate = (value: string): string => datetime.date(value);
export const calendarInstant = (value: string): string => datetime.instant(value);

/** So many months after the month of the start, on the same day of the month or the last there is. */
export const monthDate = (start: string, offset: number, firstDay: boolean): string =>
  monthAfter(monthParts(start), offset, firstDay);

export function straightLine(depreciable: number, life: number, round: Round): number[] {
  const perPeriod = batchRound(depreciable / life, round);
  const amounts: number[] = [];
  let remaining = depreciable;
  for (let period = 1; period <= life; period += 1) {
    const amount = period === life ? remaining : Math.min(perPeriod, remaining);
    amounts.push(amount);
    remaining = batchAdd(remaining, -amount, round);
  }
  return amounts;
}

/** Ends early when the salvage value is reached; whatever is left above it goes into the last period. */
export function decliningBalance(cost: number, salvage: number, life: number, factor: number, round: Round): number[] {
  const rate = factor / life;
  const amounts: number[] = [];
  let book = cost;
  for (let period = 1; period <= life; period += 1) {
    const aboveSalvage = batchAdd(book, -salvage, round);
    if (aboveSalvage <= 0) break;
    const byRate = batchRound(book * rate, round);
    const amount = batchAdd(book, -byRate, round) < salvage ? aboveSalvage : byRate;
    if (amount <= 0) break;
    amounts.push(amount);
    book = batchAdd(book, -amount, round);
  }
  const remaining = batchAdd(book, -salvage, round);
  const last = amounts.at(-1);
  if (remaining > 0 && last !== undefined) amounts[amounts.length - 1] = batchAdd(last, remaining, round);
  return amounts;
}

/** By units produced: each period takes the growth of the rounded total, so no cent is lost or taken twice. */
export function production(depreciable: string, units: readonly string[], totalUnits: string): string[] {
  let cumulative = "0";
  let previous = "0";
  return units.map((count) => {
    const sum = decimal.add(cumulative, count);
    cumulative = decimal.compare(sum, totalUnits) > 0 ? totalUnits : sum;
    const target = decimal.divide(decimal.multiply(depreciable, cumulative), totalUnits, places, "half-up");
    const amount = decimal.subtract(target, previous);
    previous = target;
    return amount;
  });
}

export function depreciationRows(
  cost: number,
  schedule: readonly number[],
  start: string | null | undefined,
  round: Round,
): DepreciationRow[] {
  const parts = start ? monthParts(start) : null;
  let totalCents = 0;
  return schedule.map((amount, index) => {
    totalCents += Math.round(amount * 100);
    const accumulated = totalCents / 100;
    return {
      period: index + 1,
      date: parts && monthAfter(parts, index, true),
      depreciation: batchRound(amount, round),
      accumulated: batchRound(accumulated, round),
      bookValue: batchAdd(cost, -accumulated, round),
    };
  });
}

export function monthly(
  total: number,
  periods: number,
  start: string,
  allocate: Allocate,
  round: Round,
): RecognitionRow[] {
  const slices = allocate(total, Array(periods).fill(1), places);
  if (slices.length === 0) return [];
  const parts = monthParts(start);
  return slices.map((slice, index) => ({
    periodIndex: index + 1,
    date: monthAfter(parts, index, false),
    amount: batchRound(slice, round),
  }));
}

export const allocateShares = (total: number, weights: readonly number[], allocate: Allocate): number[] =>
  allocate(total, weights, places);

export function datedShares(
  total: number,
  rows: readonly { date: string; weight: number }[],
  allocate: Allocate,
): RecognitionRow[] {
  const weights = rows.map(({ weight }) => weight);
  const amounts = allocate(total, weights, places);
  return rows.map(({ date }, index) => ({ periodIndex: index + 1, date, amount: amounts[index] ?? 0 }));
}

export const pointInTime = (total: number, date: string, round: Round): RecognitionRow[] => [
  { periodIndex: 1, date, amount: round(total, places) },
];

/** What has been earned by now and is not recognised yet. Recognised revenue is never taken back here. */
export function percentComplete(allocated: number, percent: number, recognized: number, round: Round): number {
  const target = round(allocated * Math.min(1, Math.max(0, percent)), places);
  return round(Math.max(0, target - round(recognized, places)), places);
}

/** Revenue comes first out of what was billed ahead; the rest is owed by the customer but not billed yet. */
export function funding(amount: number, billed: number, recognized: number, round: Round) {
  const earned = round(amount, places);
  const available = round(Math.max(0, billed - recognized), places);
  const fromDeferred = round(Math.min(earned, available), places);
  return { fromDeferred, fromContractAsset: round(earned - fromDeferred, places) };
}

/** A changed contract either catches up at once on the periods that are over, or spreads the change over those to come. */
export function modification(
  allocated: number,
  posted: number,
  postedPeriods: number,
  totalPeriods: number,
  method: string,
  round: Round,
) {
  if (method !== "cumulative_catchup" || !(totalPeriods > 0)) {
    return { catchUp: 0, remainingAmount: round(allocated - posted, places) };
  }
  const implied = round(allocated * Math.min(1, postedPeriods / totalPeriods), places);
  return { catchUp: round(implied - posted, places), remainingAmount: round(allocated - implied, places) };
}

/** Payments in arrears. The last interest is the balancing figure, so that the liability ends at nothing. */
export function leaseAmounts(
  payments: readonly number[],
  rate: number,
  liability: number,
  rou: number,
  finance: boolean,
  round: Round,
  sumExact: SumExact,
): LeaseRow[] {
  let opening = liability;
  const periods = payments.map((given, index) => {
    const payment = batchRound(given, round);
    const last = index === payments.length - 1;
    const interest = last ? batchAdd(payment, -batchRound(opening, round), round) : batchRound(opening * rate, round);
    const principal = last ? batchRound(opening, round) : batchAdd(payment, -interest, round);
    const closingLiability = batchAdd(opening, -principal, round);
    const openingLiability = batchRound(opening, round);
    opening = closingLiability;
    return { periodIndex: index + 1, openingLiability, interest, payment, principal, closingLiability };
  });

  const interests = periods.map(({ interest }) => interest);
  const amortization = finance
    ? leaseFinanceAmortization(rou, payments.length, round, sumExact)
    : leaseOperatingAmortization(rou, payments, interests, round, sumExact);
  let carrying = rou;
  return periods.map((period, index) => {
    const rouAmortization = batchRound(amortization[index] ?? 0, round);
    carrying = batchAdd(carrying, -rouAmortization, round);
    return { ...period, rouAmortization, rouCarrying: carrying };
  });
}

export function leaseFinanceAmortization(rou: number, periods: number, round: Round, sumExact: SumExact): number[] {
  if (periods === 0) return [];
  return closedAt(rou, Array(periods).fill(batchRound(rou / periods, round)), round, sumExact);
}

/** Interest and amortisation together cost the same in every period. */
export function leaseOperatingAmortization(
  rou: number,
  payments: readonly number[],
  interest: readonly number[],
  round: Round,
  sumExact: SumExact,
): number[] {
  if (interest.length === 0) return [];
  const levelCost = batchRound(batchSum(payments, sumExact) / interest.length, round);
  const amounts = interest.map((part) => batchAdd(levelCost, -part, round));
  return closedAt(rou, amounts, round, sumExact);
}

/** The amounts with the last one changed so that they add up to the total. */
function closedAt(total: number, amounts: readonly number[], round: Round, sumExact: SumExact): number[] {
  const difference = total - batchSum(amounts, sumExact);
  return amounts.map((amount, index) =>
    index === amounts.length - 1 ? batchRound(amount + difference, round) : amount,
  );
}

type MonthParts = { year: number; month: number; day: number };

function monthParts(date: string): MonthParts {
  const [year = 0, month = 0, day = 0] = datetime.date(date).split("-").map(Number);
  return { year, month, day };
}

function monthAfter(start: MonthParts, offset: number, firstDay: boolean): string {
  const months = start.year * 12 + start.month - 1 + offset;
  const year = Math.floor(months / 12);
  const month = months - year * 12 + 1;
  if (year < 1 || year > 9999) throw new Error("Schedule exceeds calendar years 0001-9999");
  const day = firstDay ? 1 : Math.min(start.day, daysInMonth(year, month));
  const padded = (value: number, length: number) => String(value).padStart(length, "0");
  return `${padded(year, 4)}-${padded(month, 2)}-${padded(day, 2)}`;
}

function daysInMonth(year: number, month: number): number {
  if (month === 2) return (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0 ? 29 : 28;
  return [4, 6, 9, 11].includes(month) ? 30 : 31;
}
