// Folds the movements of an account into its opening balance, the rows of the period with their running balances, and totals.
import { convertMap, type Factors, factorOf } from "./statementCurrencies.js";
import { addToMap, type CurrencyMap, type PartyStatementMovement, round2 } from "./statementRows.js";

export type StatementRow = PartyStatementMovement & {
  /** What the account came to after the row, in the row's currency. */
  balance: number;
  balanceInDisplay: number;
};

export type StatementTotals = {
  /** Of the period alone; the three below include what was carried into it. */
  debitByCurrency: CurrencyMap;
  creditByCurrency: CurrencyMap;
  netByCurrency: CurrencyMap;
  theyOweUsByCurrency: CurrencyMap;
  weOweThemByCurrency: CurrencyMap;
  debitInDisplay: number;
  creditInDisplay: number;
  theyOweUsInDisplay: number;
  weOweThemInDisplay: number;
  /** The account's balance. */
  netInDisplay: number;
};

type Period = {
  movements: readonly PartyStatementMovement[];
  fromDate?: string | null;
  toDate: string;
  factors: Factors;
};

/** Movements without a day belong to the period. */
export function rollUp({ movements, fromDate, toDate, factors }: Period) {
  const isBefore = ({ date }: PartyStatementMovement) => Boolean(fromDate && date && date < fromDate);
  const within = movements.filter(({ date }) => date <= toDate);
  const period = within.filter((movement) => !isBefore(movement));
  const openingByCurrency: CurrencyMap = {};
  for (const { currencyCode, debit, credit } of within.filter(isBefore)) {
    addToMap(openingByCurrency, currencyCode, round2(debit - credit));
  }
  const openingInDisplay = convertMap(openingByCurrency, factors);
  const rows = withBalances(period, { ...openingByCurrency }, openingInDisplay, factors);
  return {
    openingByCurrency,
    openingInDisplay,
    rows,
    totals: {
      ...totalsOf(period, factors, openingByCurrency),
      /** The last row's balance, which converts movement by movement and so may be cents away from the account's. */
      closingInDisplay: rows.at(-1)?.balanceInDisplay ?? openingInDisplay,
    },
  };
}

export function totalsOf(
  movements: readonly PartyStatementMovement[],
  factors: Factors,
  openingByCurrency: CurrencyMap = {},
): StatementTotals {
  const debitByCurrency: CurrencyMap = {};
  const creditByCurrency: CurrencyMap = {};
  for (const { currencyCode, debit, credit } of movements) {
    addToMap(debitByCurrency, currencyCode, debit);
    addToMap(creditByCurrency, currencyCode, credit);
  }
  const netByCurrency: CurrencyMap = {};
  const theyOweUsByCurrency: CurrencyMap = {};
  const weOweThemByCurrency: CurrencyMap = {};
  for (const code of Object.keys({ ...openingByCurrency, ...debitByCurrency, ...creditByCurrency })) {
    const net = round2((openingByCurrency[code] ?? 0) + (debitByCurrency[code] ?? 0) - (creditByCurrency[code] ?? 0));
    addToMap(netByCurrency, code, net);
    addToMap(net > 0 ? theyOweUsByCurrency : weOweThemByCurrency, code, Math.abs(net));
  }
  const theyOweUsInDisplay = convertMap(theyOweUsByCurrency, factors);
  const weOweThemInDisplay = convertMap(weOweThemByCurrency, factors);
  return {
    debitByCurrency,
    creditByCurrency,
    netByCurrency,
    theyOweUsByCurrency,
    weOweThemByCurrency,
    debitInDisplay: convertMap(debitByCurrency, factors),
    creditInDisplay: convertMap(creditByCurrency, factors),
    theyOweUsInDisplay,
    weOweThemInDisplay,
    netInDisplay: round2(theyOweUsInDisplay - weOweThemInDisplay),
  };
}

function withBalances(
  movements: readonly PartyStatementMovement[],
  balances: CurrencyMap,
  openingInDisplay: number,
  factors: Factors,
): StatementRow[] {
  let balanceInDisplay = openingInDisplay;
  return movements.map((movement) => {
    const { currencyCode, debit, credit } = movement;
    const change = round2(debit - credit);
    const balance = round2((balances[currencyCode] ?? 0) + change);
    balances[currencyCode] = balance;
    balanceInDisplay = round2(balanceInDisplay + change * factorOf(factors, currencyCode));
    return { ...movement, balance, balanceInDisplay };
  });
}
