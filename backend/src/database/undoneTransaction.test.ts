// A transaction that the database has undone, because two waited for each other, must not live on in pieces.
import { expect, test } from "vitest";
import { database, type TransactionClient } from "../database.js";
import { inNewCompany } from "../testing/company.js";

/**
 * A deadlock is recognised by an error code or by the wording of the message, so both ways of
 * writing are tried.
 */
const rename = {
  "the client": (transaction: TransactionClient, id: number, code: string): Promise<unknown> =>
    transaction.warehouse.update({ where: { id }, data: { code } }),
  "plain SQL": (transaction: TransactionClient, id: number, code: string): Promise<unknown> =>
    transaction.$executeRaw`UPDATE Warehouse SET code = ${code} WHERE id = ${id}`,
};

test.each(["the client", "plain SQL"] as const)("a deadlock that %s met and somebody swallowed leaves nothing", (way) =>
  inNewCompany({}, async ({ legalEntityId }) => {
    const newWarehouse = async (name: string) =>
      (await database.warehouse.create({ data: { legalEntityId, name, code: name } })).id;
    const [first, second, third] = [await newWarehouse("A"), await newWarehouse("B"), await newWarehouse("C")];
    // Both transactions share this count. Each waits until it is 2, so both hold a row before
    // either wants the other's; otherwise one could finish first and no deadlock would arise.
    let holdingTheirFirst = 0;
    const renameBoth = (code: string, one: number, other: number) =>
      database.$transaction(async (transaction) => {
        await rename[way](transaction, one, code);
        holdingTheirFirst += 1;
        await expect.poll(() => holdingTheirFirst).toBe(2);
        // As the audit trail does, which never fails.
        await rename[way](transaction, other, code).catch(() => undefined);
        // For the undone transaction this write must be refused. Let through, it could be stored
        // alone and leave a mix such as 2,2,1.
        await rename[way](transaction, third, code).catch(() => undefined);
      });

    // The opposite order closes the circle: one holds the first row and wants the second, the
    // other the reverse.
    const outcomes = await Promise.allSettled([renameBoth("1", first, second), renameBoth("2", second, first)]);

    const failed = outcomes.filter(({ status }) => status === "rejected");
    // Exactly one fails, although its callback swallowed the error: the refusal has to come when
    // the transaction ends.
    expect(failed).toMatchObject([{ reason: { message: expect.stringMatching(/deadlock/i) } }]);
    const warehouses = await database.warehouse.findMany({ where: { id: { in: [first, second, third] } } });
    expect(["1,1,1", "2,2,2"]).toContain(warehouses.map(({ code }) => code).join());
  }),
);
