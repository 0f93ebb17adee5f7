// Whether debits and credits are equal, to the cent, as the server will judge them.

export type DraftLine = { debit?: string | number | null; credit?: string | number | null };
export type JournalBalance = {
  debit: number;
  credit: number;
  /** Debits less credits. */
  difference: number;
  hasAmounts: boolean;
  isBalanced: boolean;
};

export function journalBalance(lines: readonly DraftLine[]): JournalBalance {
  const cents = (side: "debit" | "credit") =>
    lines.reduce((sum, line) => sum + Math.max(0, Math.round((Number(line[side]) || 0) * 100)), 0);
  const debit = cents("debit");
  const credit = cents("credit");
  return {
    debit: debit / 100,
    credit: credit / 100,
    difference: (debit - credit) / 100,
    hasAmounts: debit > 0 || credit > 0,
    isBalanced: debit === credit,
  };
}
