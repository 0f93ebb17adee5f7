// How to read the totals that the database keeps of each account, by UTC month and day, up to any instant.
import { type AccountingBook, Prisma } from "../../../../generated/prisma/client.js";
import { dayMilliseconds } from "../../../../lib/durations.js";

/** The kept base amounts are rounded to cents: companies whose base currency has other decimals sum their lines. */
export const precisionOfTotals = 2;

/**
 * The totals before the day's beginning that is nearest to the instant. A company's day begins some hours off these days: the
 * lines of the hours between are for the caller to add, or to take off when the day is later than the instant.
 */
export function totalsBefore(instant: Date): { condition: Prisma.Sql; day: Date } {
  const day = new Date(Math.round(instant.getTime() / dayMilliseconds) * dayMilliseconds);
  const month = new Date(Date.UTC(day.getUTCFullYear(), day.getUTCMonth()));
  const condition = Prisma.sql`((total.span = 'month' AND total.start < ${month})
    OR (total.span = 'day' AND total.start >= ${month} AND total.start < ${day}))`;
  return { condition, day };
}

/** The totals of a book. Journals that name none belong to the primary one, and are kept under 0. */
export function totalsOfBook(book: Pick<AccountingBook, "id" | "isPrimary">): Prisma.Sql {
  return Prisma.sql`total.bookId IN (${Prisma.join(book.isPrimary ? [book.id, 0] : [book.id])})`;
}
