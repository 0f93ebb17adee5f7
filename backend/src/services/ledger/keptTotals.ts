// How to sum an account's lines up to any instant: from the totals that the database keeps of each account by UTC month and day.
import { type AccountingBook, Prisma } from "../../../../generated/prisma/client.js";
import { dayMilliseconds } from "../../../../lib/durations.js";

/** Whether the figures of a part are added to the sum or taken off it. */
export type Sign = 1 | -1;
type Books = { legalEntityId: number; book: Pick<AccountingBook, "id" | "isPrimary"> };

/** The kept base amounts are rounded to cents: companies whose base currency has other decimals sum their lines. */
export const precisionOfTotals = 2;

/** Of kept totals and single lines together, joined by a union. */
export const summedFigures = Prisma.sql`SUM(lineCount) AS lineCount, SUM(debit) AS debit, SUM(credit) AS credit,
  SUM(baseDebit) AS baseDebit, SUM(baseCredit) AS baseCredit`;

/**
 * What to read of the kept totals for everything before the instant. A company's day begins some hours off the kept ones: the
 * lines of these hours are for the caller to add, or to take off when the totals hold them already.
 */
export function totalsBefore(instant: Date, sign: Sign, { legalEntityId, book }: Books) {
  const day = new Date(Math.round(instant.getTime() / dayMilliseconds) * dayMilliseconds);
  const month = new Date(Date.UTC(day.getUTCFullYear(), day.getUTCMonth()));
  const figures = Prisma.sql`${sign} * total.lineCount AS lineCount, ${sign} * total.debit AS debit,
    ${sign} * total.credit AS credit, ${sign} * total.baseDebit AS baseDebit, ${sign} * total.baseCredit AS baseCredit`;
  // Journals that name no book belong to the primary one, and are kept under 0.
  const condition = Prisma.sql`total.legalEntityId = ${legalEntityId}
    AND total.bookId IN (${Prisma.join(book.isPrimary ? [book.id, 0] : [book.id])})
    AND ((total.span = 'month' AND total.start < ${month})
      OR (total.span = 'day' AND total.start >= ${month} AND total.start < ${day}))`;
  return { figures, condition, hours: hoursBetween(day, instant, sign) };
}

/** The same figures of a single line. */
export function lineFigures(sign: Sign, basePrecision: number): Prisma.Sql {
  const inBase = (side: "debit" | "credit") =>
    Prisma.sql`${sign} * ROUND(line.${Prisma.raw(side)} * COALESCE(line.fxRate, 0), ${basePrecision})`;
  return Prisma.sql`${sign} AS lineCount, ${sign} * line.debit AS debit, ${sign} * line.credit AS credit,
    ${inBase("debit")} AS baseDebit, ${inBase("credit")} AS baseCredit`;
}

function hoursBetween(day: Date, instant: Date, sign: Sign): { sign: Sign; start: Date; endExclusive: Date } | null {
  if (day < instant) return { sign, start: day, endExclusive: instant };
  if (day > instant) return { sign: sign === 1 ? -1 : 1, start: instant, endExclusive: day };
  return null;
}
