// Journal entries as the server gives them, and what can be told from them.
import type { DraftLine } from "../../lib/journalBalance.js";

export type JournalLine = {
  id: number;
  accountId: number;
  account: { code: string; name: string } | null;
  debit: string | number;
  credit: string | number;
  memo: string | null;
  projectId: number | null;
  currencyId: number | null;
  /** What one unit of the line's currency is worth in the company's own. */
  fxRate: string | number | null;
};

export type Journal = {
  id: number;
  entryNumber: string;
  postingDate: string;
  status: "draft" | "posted";
  description: string | null;
  referenceType: string | null;
  referenceId: string | null;
  lines: JournalLine[];
};

export function journalPath(id: number): string {
  return `/gl/journals?journalId=${id}`;
}

type CurrencyLine = DraftLine & { currencyId?: unknown; fxRate?: unknown };

/**
 * Lines whose debits and credits may be added up: as they are when all are in one currency, else in the company's own,
 * since amounts in different currencies are never added.
 */
export function comparableLines<Line extends CurrencyLine>(lines: readonly Line[]): readonly Line[] {
  const withAmount = lines.filter(({ debit, credit }) => Number(debit) > 0 || Number(credit) > 0);
  if (new Set(withAmount.map(({ currencyId }) => String(currencyId ?? ""))).size < 2) return lines;
  return lines.map((line) => {
    const rate = Number(line.fxRate) || 1;
    return { ...line, debit: Number(line.debit) * rate || "", credit: Number(line.credit) * rate || "" };
  });
}

/** The currency that all lines with an amount share; null when they differ. */
export function sharedCurrencyId(lines: readonly CurrencyLine[]): number | null {
  const withAmount = lines.filter(({ debit, credit }) => Number(debit) > 0 || Number(credit) > 0);
  const ids = new Set(withAmount.map(({ currencyId }) => Number(currencyId) || null));
  return ids.size === 1 ? ([...ids][0] ?? null) : null;
}
