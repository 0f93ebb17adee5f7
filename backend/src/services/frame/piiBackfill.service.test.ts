// A database from before the protection is brought under it and back, and nothing that cannot be proven is touched.
import { expect, test } from "vitest";
import { createBaseClient, database } from "../../database.js";
import { payloadHash } from "../../security/approvalPayload.js";
import { inNewCompany } from "../../testing/company.js";
import { inFreshDatabase } from "../../testing/freshDatabase.js";
import { backfillPii } from "./piiBackfill.service.js";

test("old rows are sealed once, can be opened again, and a forged approval stops everything", { timeout: 30_000 }, () =>
  inFreshDatabase((databaseUrl) =>
    inNewCompany({}, async ({ legalEntityId, currencyIds, organizationId }) => {
      // This client reads and writes the columns as they are stored, while database seals on
      // writing and opens on reading; the test needs both views.
      const base = createBaseClient(databaseUrl);
      for (const name of ["A", "B", "C"]) {
        const customer = { legalEntityId, name, companyName: "", defaultCurrencyId: currencyIds.AFN };
        await base.customer.create({ data: { ...customer, nationalId: `1400-${name}` } });
      }
      await base.legalEntity.update({ where: { id: legalEntityId }, data: { uiTemplate: { bank: { iban: "AF1" } } } });
      const payload = { vendor: { accountNumber: "123" } };
      // Made without id or organization, this is the weaker hash, so the approval is due for a new
      // hash as well as for a sealed payload.
      const hash = payloadHash(payload);
      await base.$executeRaw`
        INSERT INTO control_approval (id, organization_id, action_key, target_type, payload_json, payload_hash, reason, requested_by, expires_at)
        VALUES ('a-1', ${organizationId}, 'pay', 'vendor', ${JSON.stringify(payload)}, ${hash}, '', 1, NOW(3))`;
      const customersAsStored = () => base.customer.findMany({ select: { nationalId: true }, orderBy: { id: "asc" } });
      const before = await customersAsStored();

      // Three customers, the company, and the approval twice: its payload and its hash.
      const due = { rowsNeedingChange: 6, changed: 0 };
      // Check is the default mode and writes nothing. A batch size of two makes the three
      // customers span two pages, so paging by key is covered too.
      expect(await backfillPii(base, { batchSize: 2 })).toMatchObject(due);
      expect(await backfillPii(base, { mode: "encrypt", batchSize: 2 })).toMatchObject({ ...due, changed: 6 });
      // Rows already sealed are recognised and left alone, so a repeated run finds nothing to do.
      expect(await backfillPii(base, { mode: "encrypt" })).toMatchObject({ rowsNeedingChange: 0, changed: 0 });
      for (const { nationalId } of await customersAsStored()) expect(nationalId).toMatch(/^enc:v2:/);
      expect(
        (await database.customer.findMany({ orderBy: { id: "asc" } })).map(({ nationalId }) => nationalId),
      ).toEqual(before.map(({ nationalId }) => nationalId));

      await base.$executeRaw`UPDATE control_approval SET payload_hash = REPEAT('0', 64)`;
      const forged = { code: "APPROVAL_BACKFILL_AUTH_FAILED" };
      await expect(backfillPii(base, { mode: "decrypt" })).rejects.toMatchObject(forged);
      // Approval hashes are checked last, after the customers. That these are still sealed shows
      // that the whole check ran before decrypt changed its first row.
      for (const { nationalId } of await customersAsStored()) expect(nationalId).toMatch(/^enc:v2:/);
      await base.$executeRaw`DELETE FROM control_approval`;
      // Three customers and the company remain; the two changes for the approval went with its
      // row.
      expect(await backfillPii(base, { mode: "decrypt" })).toMatchObject({ changed: 4 });
      expect(await customersAsStored()).toEqual(before);
      await base.$disconnect();
    }),
  ),
);
