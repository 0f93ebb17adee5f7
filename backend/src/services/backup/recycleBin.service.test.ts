// What was deleted can be brought back once, into its own book, and as the person it was.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { managers, newCustomer } from "../../testing/contacts.js";
import { requestsIn } from "../../testing/requests.js";
import { ensureProfileIdentity, withIdentityTransaction } from "../contacts/contactIdentity.service.js";
import { listRecycleBin, prepareDeletion, purgeExpired, recordDeletion } from "./recycleBin.service.js";

type DeletedCustomer = Awaited<ReturnType<typeof newCustomer>>;

async function remove(customer: DeletedCustomer, fails = false) {
  await prepareDeletion();
  await database.$transaction(async (transaction) => {
    const { id, name, legalEntityId } = customer;
    const deletion = { entityType: "customer", entityId: id, payload: customer, displayName: name, legalEntityId };
    await recordDeletion(deletion, { transaction });
    await transaction.customer.delete({ where: { id } });
    if (fails) throw new Error("Refused");
  });
}

test("a customer comes back as the same person, with a code that is free", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId } = company;
    const { ask } = await requestsIn(company, { privileges: ["system.configure", "audit.read"] });
    const { id } = await newCustomer(company, {
      name: "Ali",
      code: "C1",
      nationalId: "1400-1",
      createdAt: new Date("2020-01-01"),
    });
    const contact = await withIdentityTransaction((transaction) =>
      ensureProfileIdentity(transaction, { legalEntityId, profileType: "customer", profileId: id }),
    );
    const customer = await database.customer.findUniqueOrThrow({ where: { id } });
    await expect(remove(customer, true)).rejects.toThrow("Refused");
    expect(await listRecycleBin({ entityType: "customer" })).toEqual([]);
    await remove(customer);
    await newCustomer(company, { name: "Omar", code: "C1" });

    const [item] = (await ask("get", "/admin/recycle-bin?entityType=customer&limit=5000")).body;
    expect(item).toMatchObject({ entityId: String(id), displayName: "Ali", legalEntityId });
    const [stored] = await database.$queryRaw<{ text: string }[]>`
      SELECT CAST(payload_json AS CHAR) AS text FROM recycle_bin WHERE id = ${item.id}`;
    expect(stored?.text).not.toContain("1400-1");

    const elsewhere = await inNewCompany({}, async (other) => requestsIn(other, { privileges: ["system.configure"] }));
    expect((await elsewhere.ask("post", `/admin/recycle-bin/${item.id}/restore`)).status).toBe(404);
    const answers = await Promise.all([1, 2].map(() => ask("post", `/admin/recycle-bin/${item.id}/restore`)));
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);
    const { restored } = answers.find(({ status }) => status === 200)?.body ?? {};
    expect(await database.customer.findUnique({ where: { id: restored.id } })).toMatchObject({
      ...{ name: "Ali", code: "C1 (restored)", nationalId: "1400-1", contactId: contact.id, partyId: customer.partyId },
    });
  }));

test("nobody comes back as somebody else, nor after a purge", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: [...managers, "system.configure", "audit.read"] });
    const customer = await newCustomer(company, { name: "Ali" });
    await remove(customer);
    const [item] = await listRecycleBin({ entityType: "customer" });
    expect(await purgeExpired({ olderThanDays: 1 })).toMatchObject({ purged: 0 });
    expect((await ask("post", `/admin/recycle-bin/${item?.id}/purge`)).body).toEqual({ ok: true });
    expect((await ask("post", `/admin/recycle-bin/${item?.id}/restore`)).status).toBe(400);
    expect((await ask("post", "/admin/recycle-bin/999999/restore")).status).toBe(404);
  }));
