// Contacts are sorted into groups, whatever record they are reached through.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { managers, newCustomer, newVendor } from "../../testing/contacts.js";
import { requestsIn } from "../../testing/requests.js";

/**
 * Covers the sorting of contacts into groups through the API: first that one assignment shows
 * under every record of the same party, then who is refused and which input is. Customers and
 * vendors are created by helpers, groups and assignments by requests, and the results are read
 * back from lists, events and status codes.
 */
const path = "/contacts/classification-assignments";

test("a group given to a customer is that of its party and its supplier account too", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: managers });
    const group = async (name: string) => (await ask("post", "/contacts/classifications", { name })).body;
    const wholesale = await group(" Großhändler ");
    // Names are compared trimmed and without regard to case, and a name already there brings back
    // the existing group instead of a second one. Spelling still counts: "Grosshandler", with ss
    // and a, becomes a group of its own.
    expect(await group("großhändler")).toEqual(wholesale);
    expect((await group("Grosshandler")).id).not.toBe(wholesale.id);

    const customer = await newCustomer(company, { name: "Ali" });
    const classificationId = wholesale.id;
    const assigned = await ask("put", `${path}/customer/${customer.id}`, { classificationId });
    expect([assigned.status, assigned.body]).toEqual([
      200,
      { source: "customer", sourceId: customer.id, classificationId },
    ]);
    const { partyId } = await database.customer.findUniqueOrThrow({ where: { id: customer.id } });
    // This vendor shares the customer's party, so it must show the group without having been
    // assigned one. The other vendor is the counter-example and stays without.
    await newVendor(company, { name: "Ali", partyId });
    await newVendor(company, { name: "Other" });

    const rowsOf = async (source: string) => (await ask("get", `${path}?source=${source}`)).body.rows;
    const name = "Großhändler";
    expect(await rowsOf("party")).toMatchObject([{ sourceId: partyId, classificationName: name, isActive: true }]);
    expect(await rowsOf("vendor")).toMatchObject([
      { classificationName: name },
      { classificationId: null, isActive: null },
    ]);

    // Null takes the group away. It is done through the party this time, and the customer must
    // lose it as well.
    await ask("put", `${path}/party/${partyId}`, { classificationId: null });
    expect(await rowsOf("customer")).toMatchObject([{ classificationId: null, classificationName: null }]);
    const events = await database.businessEvent.findMany({ where: { action: "contact.classification.assigned" } });
    // Each change leaves an event with the group before and after, so the second one names the
    // group that was removed.
    expect(events.map(({ result }) => result)).toMatchObject([
      { classificationId, previousClassificationId: null },
      { classificationId: null, previousClassificationId: classificationId },
    ]);
  }));

test("nobody sorts or reads beyond his rights, and nonsense is refused", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { privileges: managers });
    const reader = await requestsIn(company, { privileges: ["crm.read"] });
    const clerk = await requestsIn(company, { privileges: ["customers.manage"] });
    const customer = await newCustomer(company, { name: "Ali" });
    const { id } = (await ask("post", "/contacts/classifications", { name: "Old" })).body;
    // The group is switched off directly in the database, so that assigning it below is answered
    // as if it did not exist.
    await database.contactClassification.update({ where: { id }, data: { isActive: false } });
    const target = `${path}/customer/${customer.id}`;
    // Each request stands beside the status it must bring. An empty body is refused with 400,
    // since a missing group is not the same as null, which clears it. An unknown source such as
    // "friend" gives 403 even to managers, who may assign elsewhere.
    const cases = [
      [await ask("post", "/contacts/classifications", { name: "x".repeat(101) }), 400],
      [await ask("post", "/contacts/classifications", { name: { a: 1 } }), 400],
      [await ask("put", target, {}), 400],
      [await ask("put", target, { classificationId: 0 }), 400],
      [await ask("put", target, { classificationId: id }), 404],
      [await ask("put", `${path}/customer/999999999`, { classificationId: null }), 404],
      [await ask("put", `${path}/friend/1`, { classificationId: null }), 403],
      [await clerk.ask("get", `${path}?source=employee`), 403],
      [await reader.ask("put", target, { classificationId: null }), 403],
      [await reader.ask("get", `${path}?source=customer&sourceId=${customer.id}`), 200],
    ] as const;
    expect(cases.map(([answer]) => answer.status)).toEqual(cases.map(([, status]) => status));
    // The reader may ask but gets no rows. The managers' list above still showed a customer
    // without a group, so the emptiness comes from the reader's rights and not from the missing
    // group.
    expect(cases.at(-1)?.[0].body).toEqual({ rows: [], total: 0, page: 1, pageSize: 25 });
    // The search finds "Ali" in any case, and managing customers is enough to see him in the
    // register.
    expect((await clerk.ask("get", "/contacts/register?search=ALI")).body).toMatchObject({
      total: 1,
      rows: [{ displayName: "Ali" }],
    });
  }));
