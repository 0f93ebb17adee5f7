// Journals for tests, written straight to the ledger: on any day, in any currency, and without asking any service.
import { database } from "../database.js";
import { accountId, type TestCompany } from "./company.js";

export type TestLine = {
  /** The account's code. */
  code: string;
  debit?: string;
  credit?: string;
  currencyId?: number;
  fxRate?: string;
  projectId?: number;
};

let lastNumber = 0;

/** Posted, unless more says otherwise. */
export async function writeJournal(
  { legalEntityId }: Pick<TestCompany, "legalEntityId">,
  postingDate: string,
  lines: readonly TestLine[],
  more: { status?: string; bookId?: number; referenceType?: string; referenceId?: number } = {},
) {
  const withAccounts = await Promise.all(
    lines.map(async ({ code, ...line }) => ({ ...line, accountId: await accountId(code) })),
  );
  return database.journalEntry.create({
    data: {
      legalEntityId,
      entryNumber: `T-${++lastNumber}`,
      status: "posted",
      postingDate: new Date(postingDate),
      ...more,
      lines: { create: withAccounts },
    },
    include: { lines: true },
  });
}

/** What an afghani is worth in dollars from that day on. */
export async function setAfghaniRate({ organizationId, currencyIds }: TestCompany, day: string, rate: string) {
  const pair = { baseCurrencyId: currencyIds.USD, quoteCurrencyId: currencyIds.AFN };
  await database.exchangeRate.create({ data: { organizationId, ...pair, rateDate: new Date(day), rate } });
}
