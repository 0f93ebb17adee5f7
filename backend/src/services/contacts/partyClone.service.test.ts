// What a party takes along: into a new book, and from the accounts that older parts of the program write.
import { expect, test } from "vitest";
import { bookRequestContext } from "../../bookRequestContext.js";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { askerIn, newCustomer } from "../../testing/contacts.js";
import * as parties from "./party.service.js";
import { cloneProfileParties } from "./partyClone.service.js";
import { wrap } from "./partyCompatibility.service.js";
import { resolveBillParty, resolveInvoiceParty } from "./partyDisplay.js";
import { merge, relationship } from "./partyMerge.service.js";

// These tests follow a party beyond its own service. The first copies the accounts of one company
// into another with cloneProfileParties and checks which parties, links and source identities
// arrive. The second writes customer accounts through functions wrapped by wrap and watches the
// party change with them, or a failed write being undone. The last needs no database: it checks
// which partner an invoice or a bill is shown with.
test("a new book gets the parties of its accounts, still merged and related, and no live link to an address book", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const { legalEntityId: sourceLegalEntityId } = company;
    const tag = await database.crmTag.create({ data: { legalEntityId: sourceLegalEntityId, name: "VIP" } });
    const roles = ["customer", "lead"];
    const contactPoints = [{ kind: "phone", value: "0700 111 222" }];
    // Only A has a role that opens an account. B has to come along because A is merged into it,
    // whereas C is merely related and stays behind.
    const a = await parties.create(asker, { displayName: "A", roles, contactPoints, tagIds: [tag.id] });
    const b = await parties.create(asker, { displayName: "B" });
    const c = await parties.create(asker, { displayName: "C" });
    await relationship(asker, a.id, { toPartyId: b.id, kind: "partner" });
    await relationship(asker, a.id, { toPartyId: c.id, kind: "partner" });
    await merge(asker, a.id, { targetPartyId: b.id, expectedVersion: 1, targetVersion: 1, reason: "Same" });
    const binding = {
      partyId: a.id,
      provider: "googleContacts",
      sourceKey: "a".repeat(64),
      accountHash: "b".repeat(64),
    };
    const live = await database.partySourceIdentity.create({
      data: { ...binding, legalEntityId: sourceLegalEntityId },
    });
    // Read before the second company is set up, so that these are the accounts of the source
    // alone.
    const customers = await database.customer.findMany();

    await inNewCompany({}, ({ legalEntityId: targetLegalEntityId }) =>
      bookRequestContext.withoutScope(async () => {
        const copy = { sourceLegalEntityId, targetLegalEntityId, customers, vendors: [] };
        const copies = await database.$transaction((transaction) => cloneProfileParties(transaction, copy));
        // The result leads from each old id to the new one; C is missing from it.
        expect([...copies.keys()]).toEqual([a.id, b.id]);
        const copied = await database.party.findMany({
          where: { legalEntityId: targetLegalEntityId },
          include: { roles: true, contactPoints: true, tags: { include: { tag: true } }, relationshipsFrom: true },
          orderBy: { id: "asc" },
        });
        // The copy of A points to the copy of B, not to the original. It keeps the role that its
        // account stands for but not the lead, and loses the relation to C. Versions start again
        // at 1.
        expect(copied).toMatchObject([
          {
            ...{ displayName: "A", mergedIntoId: copies.get(b.id), version: 1, roles: [{ role: "customer" }] },
            ...{ contactPoints: [{ normalizedValue: "0700111222" }], tags: [{ tag: { name: "VIP" } }] },
            relationshipsFrom: [{ toPartyId: copies.get(b.id) }],
          },
          { displayName: "B", roles: [] },
        ]);
        const [archived] = await database.partySourceIdentity.findMany({
          where: { legalEntityId: targetLegalEntityId },
        });
        // The origin stays on record, but under another provider and another key, so it no longer
        // matches the live entry of the source company.
        expect(archived).toMatchObject({ partyId: copies.get(a.id), provider: "archived:googleContacts" });
        expect([archived?.id === live.id, archived?.sourceKey === live.sourceKey]).toEqual([false, false]);

        // An account whose party does not belong to the source company stops the whole copying.
        const foreign = { ...copy, customers: [{ partyId: 1 }] };
        await expect(database.$transaction((transaction) => cloneProfileParties(transaction, foreign))).rejects.toThrow(
          "foreign or missing Party",
        );
      }),
    );
  }));

test("an account written by itself keeps its party in step, and leaves alone what was entered for the party", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const numbers = { phone1: "0700 000 001", phone2: "0700 000 002" };
    // This writer returns the customer itself, the next one returns it under "after"; wrap has to
    // find the account in both forms.
    const create = wrap("customer", (values: { name: string }, _options: { actorUserId: number }) =>
      newCustomer(company, { ...values, ...numbers }),
    );
    const update = wrap("customer", async (id: number, data: object) => ({
      after: await database.customer.update({ where: { id }, data }),
    }));
    const { id, partyId } = await create({ name: "Ali" }, { actorUserId: company.actorUserId });
    // Gives the name and the last digit of each contact point in order, so "Ali 1 2" stands for
    // Ali with 0700000001 and 0700000002.
    const shown = async () => {
      const party = await parties.get(asker, partyId);
      return [party.displayName, ...party.contactPoints.map(({ normalizedValue }) => normalizedValue.slice(-1))].join(
        " ",
      );
    };
    expect(await shown()).toBe("Ali 1 2");
    expect((await update(id, { phone1: "0700 000 003" })).after.partyId).toBe(partyId);
    // The new number is added, and the 1 that the account no longer has stays with the party.
    expect(await shown()).toBe("Ali 1 2 3");
    await update(id, { phone1: "0700 000 004", phone2: "0700 000 003", companyName: "Ali Ltd" });
    // The 4 is new and the 3 has moved to phone2, so they follow in the account's order, after the
    // 1 and 2. The company name now takes the place of the name.
    expect(await shown()).toBe("Ali Ltd 1 2 4 3");
    await update(id, { phone1: "0700 000 003", phone2: "0700 000 004" });
    // Swapping the two numbers changes only their order and doubles neither.
    expect(await shown()).toBe("Ali Ltd 1 2 3 4");
    await update(id, { phone1: null, phone2: "12" });
    // The 3 and 4 go when the account drops them, while 1 and 2 remain. "12" is too short for a
    // phone and is left out instead of making the write fail.
    expect(await shown()).toBe("Ali Ltd 1 2");
    // The change is written before the error is thrown, so the count below shows whether wrap
    // undoes it.
    const failing = wrap("customer", async () => {
      await database.customer.update({ where: { id }, data: { name: "Lost" } });
      throw new Error("Refused");
    });
    await expect(failing()).rejects.toThrow("Refused");
    expect(await database.customer.count({ where: { name: "Lost" } })).toBe(0);
  }));

// A walk-in name comes first unless it is blank, then the vendor, then the customer. The name of a
// loaded customer wins over the partner name written on the invoice. With only an id the name is
// made from it, as in "Customer #4", and with nothing at all a dash is shown.
test.each([
  [{ walkInName: " Passer-by ", customerId: 1 }, "walkIn null Passer-by"],
  [{ walkInName: "   ", vendorId: 3, customerId: 1, partnerName: "Paper" }, "vendor 3 Paper"],
  [{ customer: { id: 4, name: "Ali", companyName: "Ali Ltd" }, partnerName: "Old name" }, "customer 4 Ali Ltd"],
  [{ customerId: 4 }, "customer 4 Customer #4"],
  [{ partnerName: "Gone" }, "none null Gone"],
  [{}, "none null —"],
])("an invoice with %j is with %s", (invoice, expected) => {
  const { kind, id, name } = resolveInvoiceParty(invoice);
  expect(`${kind} ${id} ${name}`).toBe(expected);
  // An empty name is treated like a missing one, and a vendor without an id still counts as a
  // vendor.
  expect(resolveBillParty({ vendor: { name: "" } })).toEqual({ kind: "vendor", id: null, name: "—" });
});
