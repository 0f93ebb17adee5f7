// Gives a test its own company, so that tests run in any order and side by side, and reads its books afterwards.
import { randomUUID } from "node:crypto";
import { bookRequestContext } from "../bookRequestContext.js";
import { database } from "../database.js";
import { seedCompany } from "../services/frame/companySeed.js";
import { requireRequestBookScope } from "../services/ledger/requestBookScope.service.js";

export type NewCompanyOptions = {
  baseCurrency?: "USD" | "AFN";
  /** "YYYY-MM": a month that takes no more postings. */
  lockedMonth?: string;
};

export type TestCompany = {
  organizationId: number;
  legalEntityId: number;
  bookId: number;
  /** The person who does what the test does. */
  actorUserId: number;
  currencyIds: { USD: number; AFN: number };
};

/** Makes a company with its primary book, two currencies and all that postings need, and does the work in that book. */
export async function inNewCompany<Result>(
  options: NewCompanyOptions,
  work: (company: TestCompany) => Promise<Result>,
): Promise<Result> {
  const company = await createCompany(options);
  const { bookId, legalEntityId } = company;
  return bookRequestContext.run({ bookId, legalEntityId, rootLegalEntityId: legalEntityId }, async () => {
    if (options.lockedMonth) await lockMonth(legalEntityId, options.lockedMonth);
    return work(company);
  });
}

/** The id of one of the company's accounts: accountId("1100") is its receivables. */
export async function accountId(code: string): Promise<number> {
  const { legalEntityId } = requireRequestBookScope();
  return (await database.account.findUniqueOrThrow({ where: { legalEntityId_code: { legalEntityId, code } } })).id;
}

/** What the posted journals leave on an account: debits less credits. */
export async function accountBalance(id: number): Promise<number> {
  const { _sum } = await database.journalLine.aggregate({
    where: { accountId: id, entry: { status: "posted" } },
    _sum: { debit: true, credit: true },
  });
  return Number(_sum.debit ?? 0) - Number(_sum.credit ?? 0);
}

async function createCompany({ baseCurrency = "USD" }: NewCompanyOptions): Promise<TestCompany> {
  const unique = randomUUID();
  const organization = await database.organization.create({
    data: {
      name: `Test ${unique}`,
      users: { create: { email: `${unique}@test.local`, name: "Test Person" } },
      currencies: {
        create: [
          { code: "USD", name: "US Dollar", symbol: "$" },
          { code: "AFN", name: "Afghan Afghani", symbol: "؋" },
        ],
      },
    },
    include: { users: true, currencies: true },
  });
  const currencyIds = Object.fromEntries(organization.currencies.map(({ code, id }) => [code, id]));
  const { USD = 0, AFN = 0 } = currencyIds;
  const legalEntity = await database.legalEntity.create({
    data: {
      organizationId: organization.id,
      name: "Test Company",
      country: "Afghanistan",
      baseCurrencyId: currencyIds[baseCurrency] ?? USD,
    },
  });
  const legalEntityId = legalEntity.id;
  const book = await database.accountingBook.create({
    data: {
      legalEntityId,
      code: "PRIMARY",
      name: "Primary",
      isPrimary: true,
      isStandalone: true,
      openingFinalizedAt: new Date(),
    },
  });
  await bookRequestContext.run({ bookId: book.id, legalEntityId, rootLegalEntityId: legalEntityId }, () =>
    database.$transaction((transaction) => seedCompany(transaction, legalEntityId)),
  );
  return {
    organizationId: organization.id,
    legalEntityId,
    bookId: book.id,
    actorUserId: organization.users[0]?.id ?? 0,
    currencyIds: { USD, AFN },
  };
}

/** The company's fiscal years begin on 21 March. */
async function lockMonth(legalEntityId: number, month: string) {
  const startDate = new Date(`${month}-01T00:00:00Z`);
  const endDate = new Date(Date.UTC(startDate.getUTCFullYear(), startDate.getUTCMonth() + 1) - 1);
  const year = startDate.getUTCFullYear() - (startDate.getUTCMonth() < 3 ? 1 : 0);
  const fiscalYear = await database.fiscalYear.create({
    data: {
      legalEntityId,
      name: `FY${year}`,
      startDate: new Date(Date.UTC(year, 2, 21)),
      endDate: new Date(Date.UTC(year + 1, 2, 21) - 1),
    },
  });
  await database.accountingPeriod.create({
    data: {
      legalEntityId,
      fiscalYearId: fiscalYear.id,
      name: month,
      startDate,
      endDate,
      isLocked: true,
      lockedAt: new Date(),
    },
  });
}
