// Makes sure that a database holds its organisation and default company, and tells everyone which company a call works for.
import type { Currency, LegalEntity, Organization } from "../../../../generated/prisma/client.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, database, getActiveClient, isInTransaction, type TransactionClient } from "../../database.js";
import { seedCompany } from "./companySeed.js";

type Bootstrap = { org: Organization; currency: Currency; legalEntity: LegalEntity };
export type CompanySetup = { legalEntityId: number; legalEntity: LegalEntity | null };

/** What is known of one database. Runs are shared by everyone who asks while they go on. */
type SetupState = {
  bootstrap?: Promise<Bootstrap>;
  fullSetup?: Promise<CompanySetup>;
  seededLegalEntityId?: number;
};

/** Two databases may use the same ids, so each client has a state of its own; a client that is let go takes it along. */
const states = new WeakMap<AnyClient, SetupState>();

/** The company of the selected book; outside of any book, the database's default company. */
export async function getDefaultLegalEntityId(): Promise<number> {
  return bookRequestContext.current()?.legalEntityId ?? (await ensureBootstrap()).legalEntity.id;
}

export async function ensureBootstrap(): Promise<Bootstrap> {
  // A transaction that posts must not seed: what it wrote would vanish with a refused posting.
  if (isInTransaction()) return readBootstrap();
  const state = currentSetupState();
  if (!state.bootstrap) {
    const run = bookRequestContext.withoutScope(runBootstrap);
    state.bootstrap = run;
    run.catch(() => {
      if (state.bootstrap === run) delete state.bootstrap;
    });
  }
  return state.bootstrap;
}

/** The default company with everything that postings need. Services call it before they open their transaction. */
export async function ensureFullSetup({ force = false }: { force?: boolean } = {}): Promise<CompanySetup> {
  if (isInTransaction()) {
    const { legalEntity } = await readBootstrap();
    return { legalEntityId: legalEntity.id, legalEntity };
  }
  if (force) {
    invalidateSetupCache();
    return startFullSetup(currentSetupState());
  }
  const { seededLegalEntityId } = currentSetupState();
  if (seededLegalEntityId !== undefined) {
    const legalEntity = await database.legalEntity.findFirst({ where: { id: seededLegalEntityId } });
    if (legalEntity) return { legalEntityId: legalEntity.id, legalEntity };
    invalidateSetupCache();
  }
  const state = currentSetupState();
  return state.fullSetup ?? startFullSetup(state);
}

/** What posting services call first: the selected book's company as it is, or the default company made ready. */
export async function setupAccountsService(): Promise<CompanySetup> {
  const scope = bookRequestContext.current();
  if (!scope) return ensureFullSetup({ force: true });
  const { legalEntityId } = scope;
  return { legalEntityId, legalEntity: await database.legalEntity.findUnique({ where: { id: legalEntityId } }) };
}

/** For whoever removed or replaced the seeded records: the next caller seeds again. */
export function invalidateSetupCache(): void {
  states.delete(getActiveClient());
}

/** After a restore the restored records are the truth: seeding would change them. */
export function primeSetupCacheAfterRestore(restored: {
  organization: Organization;
  currency: Currency;
  legalEntity: LegalEntity;
}): void {
  const { organization, currency, legalEntity } = restored;
  if (!organization?.id || !currency?.id || !legalEntity?.id) {
    throw new Error("Cannot prime setup cache without restored bootstrap rows");
  }
  states.set(getActiveClient(), {
    bootstrap: Promise.resolve({ org: organization, currency, legalEntity }),
    seededLegalEntityId: legalEntity.id,
  });
}

function currentSetupState(): SetupState {
  const client = getActiveClient();
  const state = states.get(client) ?? {};
  states.set(client, state);
  return state;
}

function startFullSetup(state: SetupState): Promise<CompanySetup> {
  const run = bookRequestContext.withoutScope(async () => {
    const { legalEntity } = await ensureBootstrap();
    await database.$transaction((transaction) => seedCompany(transaction, legalEntity.id));
    state.seededLegalEntityId = legalEntity.id;
    return { legalEntityId: legalEntity.id, legalEntity };
  });
  state.fullSetup = run;
  const forget = () => {
    if (state.fullSetup === run) delete state.fullSetup;
  };
  run.then(forget, forget);
  return run;
}

async function runBootstrap(): Promise<Bootstrap> {
  const org = (await findOrganization()) ?? (await createOrganization());
  return database.$transaction(async (transaction) => {
    // First of all, so that of two servers starting at once the second finds the company that the other has made.
    await transaction.$queryRaw`SELECT id FROM Organization WHERE id = ${org.id} FOR UPDATE`;
    const currency = await ensureCurrency(transaction, org.id, { code: "USD", name: "US Dollar", symbol: "$" });
    await ensureCurrency(transaction, org.id, { code: "AFN", name: "Afghan Afghani", symbol: "؋" });
    return { org, currency, legalEntity: await ensureDefaultCompany(transaction, org.id, currency.id) };
  });
}

/** A database holds one organisation, whatever its name has become. */
function findOrganization(): Promise<Organization | null> {
  return database.organization.findFirst({ orderBy: { id: "asc" } });
}

async function createOrganization(): Promise<Organization> {
  await database.organization.createMany({ data: [{ name: "Default Organization" }], skipDuplicates: true });
  return database.organization.findFirstOrThrow({ orderBy: { id: "asc" } });
}

function ensureCurrency(
  transaction: TransactionClient,
  organizationId: number,
  { code, ...seed }: { code: string; name: string; symbol: string },
): Promise<Currency> {
  const values = { ...seed, precision: 2 };
  return transaction.currency.upsert({
    where: { organizationId_code: { organizationId, code } },
    create: { organizationId, code, ...values },
    update: values,
  });
}

async function ensureDefaultCompany(transaction: TransactionClient, organizationId: number, currencyId: number) {
  const company = await findDefaultCompany(transaction, organizationId);
  if (!company) {
    return transaction.legalEntity.create({
      data: {
        organizationId,
        name: "Default Entity",
        baseCurrencyId: currencyId,
        country: "Afghanistan",
        fiscalYearStartMonth: 3,
        fiscalYearStartDay: 21,
        useCustomFiscalYear: true,
      },
    });
  }
  // A currency that the company chose stays.
  if (company.baseCurrencyId !== null) return company;
  return transaction.legalEntity.update({ where: { id: company.id }, data: { baseCurrencyId: currencyId } });
}

/** By age, not by name: the company may have been renamed since. */
function findDefaultCompany(client: AnyClient, organizationId: number): Promise<LegalEntity | null> {
  return client.legalEntity.findFirst({ where: { organizationId }, orderBy: { id: "asc" } });
}

async function readBootstrap(): Promise<Bootstrap> {
  const org = await findOrganization();
  const legalEntity = org && (await findDefaultCompany(database, org.id));
  const currency =
    legalEntity?.baseCurrencyId && (await database.currency.findUnique({ where: { id: legalEntity.baseCurrencyId } }));
  if (!org || !legalEntity || !currency) {
    throw new Error("Complete company setup before starting a business transaction");
  }
  return { org, currency, legalEntity };
}
