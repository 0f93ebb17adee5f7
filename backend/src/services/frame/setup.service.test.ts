// The first start of a company's database, and every later one.
import { expect, test } from "vitest";
import { createBaseClient, database, extendDatabaseClient, runWithClient } from "../../database.js";
import { inFreshDatabase } from "../../testing/freshDatabase.js";
import { resolveGlAccount } from "../ledger/glDefaults.service.js";
import { ensureBootstrap, ensureFullSetup, getDefaultLegalEntityId, invalidateSetupCache } from "./setup.service.js";

/**
 * Counts whole tables with no filter, so a second organisation or company left behind by any
 * client shows up here.
 */
const countRecords = async () => ({
  organizations: await database.organization.count(),
  companies: await database.legalEntity.count(),
  currencies: await database.currency.count(),
  accounts: await database.account.count(),
  taxCodes: await database.taxCode.count(),
  taxRates: await database.taxRate.count(),
  warehouses: await database.warehouse.count(),
});
/**
 * The two currencies are the USD and AFN that the bootstrap upserts. A change to the seeds has to
 * change these numbers too.
 */
const complete = {
  organizations: 1,
  companies: 1,
  currencies: 2,
  accounts: 29,
  taxCodes: 2,
  taxRates: 2,
  warehouses: 1,
};

// A database server has to start first.
const patience = { timeout: 60_000 };

test(
  "an empty database gets one company, however many servers ask at once, and keeps what people change",
  patience,
  () =>
    inFreshDatabase(async (databaseUrl) => {
      // Has to run while the database is still empty: inside a transaction the bootstrap only
      // reads, finds no organisation and throws.
      await expect(database.$transaction((transaction) => runWithClient(transaction, ensureBootstrap))).rejects.toThrow(
        "Complete company setup before starting a business transaction",
      );

      // A second client is what a second server is to the database.
      const otherServer = extendDatabaseClient(createBaseClient(databaseUrl));
      // The two plain calls share one run, since they find the same client's state. The other
      // client has its own state, so its run competes in the database itself, where the lock on
      // the organisation row makes one wait for the other.
      await Promise.all([
        ensureFullSetup(),
        ensureFullSetup(),
        getDefaultLegalEntityId(),
        runWithClient(otherServer, ensureFullSetup),
      ]);
      expect(await countRecords()).toEqual(complete);

      const { legalEntityId } = await ensureFullSetup();
      const bank = await database.account.findFirstOrThrow({ where: { code: "1010" } });
      // Seeding must bring these two back, while the account renamed below must keep its name.
      await database.account.deleteMany({ where: { code: { in: ["1230", "6120"] } } });
      await database.account.updateMany({ where: { code: "1100" }, data: { name: "Trade debtors" } });
      await database.legalEntity.update({
        where: { id: legalEntityId },
        data: {
          name: "Herat Trading",
          glDefaults: { cash: bank.id },
          numbering: { arInvoice: { prefix: "H-", next: 7 } },
        },
      });
      await database.organization.updateMany({ data: { name: "Herat Group" } });
      // Without this the remembered company id would answer the next call before any seeding, and
      // the two deleted accounts would stay missing.
      invalidateSetupCache();

      expect(await ensureFullSetup()).toMatchObject({ legalEntityId, legalEntity: { name: "Herat Trading" } });
      expect(await countRecords()).toEqual(complete);
      const company = await database.legalEntity.findUniqueOrThrow({ where: { id: legalEntityId } });
      expect(company.numbering).toEqual({ arInvoice: { prefix: "H-", next: 7 } });
      expect(await resolveGlAccount(database, legalEntityId, "cash")).toMatchObject({ code: "1010" });
      expect(await resolveGlAccount(database, legalEntityId, "accountsReceivable")).toMatchObject({
        name: "Trade debtors",
      });
      // This client was made by the test, so the test also closes it.
      await otherServer.$disconnect();
    }),
);
