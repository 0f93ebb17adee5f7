// The lines of an account as its ledger shows them: the amounts as posted, their worth in base currency, and what it comes to.
import { Decimal, decimalOf } from "../../../../lib/decimalArithmetic.js";
import { roundMoney, toMoneyNumber } from "../../../../lib/money.js";
import { DEBIT_NORMAL } from "./accountClassification.js";
import type { ReportCurrency } from "./reportCurrencies.js";

export type AccountLine = {
  lineId: number;
  journalId: number;
  entryNumber: string;
  postingDate: Date;
  description: string | null;
  memo: string | null;
  referenceType: string | null;
  referenceId: number | null;
  debit: unknown;
  credit: unknown;
  currencyId: number | null;
  currencyCode: string | null;
  fxRate: unknown;
};

export type AccountRoroviRow = Omit<AccountLine, "debit" | "credit" | "currencyId" | "currencyCode" | "fxRate"> & {
  debit: number;
  credit: number;
  currencyCode: string;
  fxRate: number | null;
  /** Null, as the two below, for a foreign line without a rate. */
  baseDebit: number | null;
  baseCredit: number | null;
  baseAmount: number | null;
  conversionComplete: boolean;
  /** Null from the first line on that has no worth in base currency. */
  runningBalance: number | null;
};

export type AccountRoroviWarning = { code: string; message: string; lineId?: number; currencyCode?: string };

export type BuiltRows = {
  rows: AccountRoroviRow[];
  closingBalance: number | null;
  complete: boolean;
  warnings: AccountRoroviWarning[];
};

/** The lines come in order; the opening balance is what the lines before them came to, null when some had no worth. */
export function buildAccountRoroviRows(
  account: { type: string },
  lines: readonly AccountLine[],
  base: ReportCurrency,
  openingBalance: Decimal | null = new Decimal(0),
): BuiltRows {
  const warnings: AccountRoroviWarning[] = [];
  let balance = openingBalance;
  const rows = lines.map((line) => {
    const worth = worthInBase(line, base);
    if (worth) {
      balance = balance?.plus(naturalBalance(account, worth)) ?? null;
    } else {
      balance = null;
      warnings.push(missingRate(line));
    }
    const debit = toMoneyNumber(decimalOf(line.debit));
    const baseDebit = worth && toMoneyNumber(worth.debit);
    const baseCredit = worth && toMoneyNumber(worth.credit);
    const { currencyId: _id, fxRate, ...shown } = line;
    return {
      ...shown,
      debit,
      credit: toMoneyNumber(decimalOf(line.credit)),
      currencyCode: line.currencyCode ?? base.code,
      fxRate: decimalOf(fxRate).greaterThan(0) ? decimalOf(fxRate).toNumber() : null,
      baseDebit,
      baseCredit,
      baseAmount: debit === 0 ? baseCredit : baseDebit,
      conversionComplete: worth !== null,
      runningBalance: balance && toMoneyNumber(balance),
    };
  });
  return { rows, closingBalance: balance && toMoneyNumber(balance), complete: balance !== null, warnings };
}

/** Debits less credits, or the other way about for accounts that grow on the credit side. */
export function naturalBalance({ type }: { type: string }, { debit, credit }: { debit: Decimal; credit: Decimal }) {
  return DEBIT_NORMAL.includes(type) ? debit.minus(credit) : credit.minus(debit);
}

/** A line without a currency is in base currency; a foreign one is worth what it was posted at. */
function worthInBase({ debit, credit, currencyId, fxRate }: AccountLine, base: ReportCurrency) {
  const rate = currencyId === null || currencyId === base.id ? new Decimal(1) : decimalOf(fxRate);
  if (!rate.greaterThan(0)) return null;
  const worth = (amount: unknown) => roundMoney(decimalOf(amount).times(rate), base.precision);
  return { debit: worth(debit), credit: worth(credit) };
}

function missingRate({ lineId, currencyCode }: AccountLine): AccountRoroviWarning {
  return {
    code: "MISSING_HISTORICAL_FX_RATE",
    message: `Journal line ${lineId} in ${currencyCode} has no valid historical exchange rate. Functional balances are unavailable from this line onward.`,
    lineId,
    currencyCode: currencyCode ?? undefined,
  };
}
