// Everybody is listed once, and nobody is shown more than his rights open.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { askerIn, newColleague, newCustomer, newVendor } from "../../testing/contacts.js";
import { getRegister } from "./contactDirectory.service.js";
import * as parties from "./party.service.js";
import { merge } from "./partyMerge.service.js";

/** A party with an account, one merged into it, a supplier by itself, and what a colleague has registered. */
async function acquaintances(company: TestCompany) {
  const asker = await askerIn(company);
  const marketerId = await newColleague(company, "Marketer");
  // He holds nothing but contacts.register, so Zahra, whom he registers below, is his own entry
  // while the others belong to somebody else.
  const marketer = await askerIn(company, ["contacts.register"], marketerId);
  const phone = (value: string) => [{ kind: "phone", value }];
  const ali = await parties.create(asker, {
    displayName: "Ali",
    roles: ["customer"],
    contactPoints: phone("0700 111 111"),
  });
  // The name, the lead role and the second number are found nowhere on Ali himself. A query that
  // finds Ali by one of them has therefore gone through the merged party.
  const twin = await parties.create(asker, {
    displayName: "Aly",
    roles: ["lead"],
    contactPoints: phone("0700 222 222"),
  });
  await merge(asker, twin.id, { targetPartyId: ali.id, expectedVersion: 1, targetVersion: 1, reason: "Same man" });
  // This vendor is made without a party and so has to be listed by itself. The percent sign in the
  // name is there for the search test.
  await newVendor(company, { name: "Paper 100% Ltd", createdByUserId: company.actorUserId });
  await parties.create(marketer, {
    displayName: "Zahra",
    roles: ["vendor"],
    addresses: [{ line1: "x", city: "Herat" }],
  });
  // Three things are tested with this customer: an account without a party, an inactive one, and a
  // country that only the account knows.
  await newCustomer(company, { name: "Old", companyName: "Old & Co", isActive: false, country: "Iran" });
  return { asker, marketerId };
}

test("each person sees his part of the list", () =>
  inNewCompany({}, async (company) => {
    const { marketerId } = await acquaintances(company);
    // The marketer asks each time, so only the privileges differ. Comparing total with the rows
    // catches an entry that is counted but then dropped when it is described.
    const listed = async (privileges: string[], query = {}, actorUserId = marketerId) => {
      const { rows, total } = await getRegister(await askerIn(company, privileges, actorUserId), query);
      expect(total).toBe(rows.length);
      return rows.map(({ kind, displayName, customerProfiles, vendorProfiles }) =>
        [kind, displayName, `${customerProfiles.length}+${vendorProfiles.length}`].join(" "),
      );
    };
    // The figures count customer accounts and vendor accounts: "1+0" is one customer account and
    // no vendor account.
    const all = ["party Ali 1+0", "customer Old & Co 1+0", "vendor Paper 100% Ltd 0+1", "party Zahra 0+1"];
    expect(await listed(["customers.manage", "vendors.manage"])).toEqual(all);
    // Zahra's party stays in view, but 0+0 shows that her vendor account does not open with the
    // right to customers.
    expect(await listed(["customers.manage"])).toEqual(["party Ali 1+0", "customer Old & Co 1+0", "party Zahra 0+0"]);
    // Without a view of the party, the same account is listed as a vendor in its own right.
    expect(await listed(["vendors.manage"])).toEqual(["vendor Paper 100% Ltd 0+1", "vendor Zahra 0+1"]);
    expect(await listed(["contacts.register"])).toEqual(["party Zahra 0+1"]);
    // Relationship rights show parties without their accounts, so the two entries that have no
    // party drop out.
    expect(await listed(["crm.read", "crm.read.all"])).toEqual(["party Ali 0+0", "party Zahra 0+0"]);
    // The second privilege opens the accounts that others registered, but not their parties: Ali
    // appears as a customer, while Zahra, his own, remains a party.
    expect(await listed(["contacts.register", "marketing.activity.read"])).toEqual([
      ...["customer Ali 1+0", "customer Old & Co 1+0", "vendor Paper 100% Ltd 0+1", "party Zahra 0+1"],
    ]);
    await expect(listed(["reports.view"])).rejects.toMatchObject({ status: 403 });
  }));

test("the list is filtered, searched and sorted as a whole", () =>
  inNewCompany({}, async (company) => {
    const { asker } = await acquaintances(company);
    const listed = async (query: Record<string, unknown>) =>
      (await getRegister(asker, query)).rows.map(({ displayName }) => displayName);
    // A party and those merged into it are matched as one: "aly" is the twin's name, yet the
    // customer role in the same query is Ali's. The percent sign is taken literally, so "1%0" does
    // not find "100%". Four entries at three a page make two pages, so page 9 falls back to page
    // 2, which holds Zahra alone. Sorted by isActive, the inactive one comes first, and among the
    // active ones the two parties precede the vendor without one.
    const cases: [Record<string, unknown>, string[]][] = [
      [{ role: "customer" }, ["Ali", "Old & Co"]],
      [{ role: "lead" }, ["Ali"]],
      [{ role: "vendor", sortDir: "desc" }, ["Zahra", "Paper 100% Ltd"]],
      [{ status: "inactive" }, ["Old & Co"]],
      [{ search: "222 222" }, ["Ali"]],
      [{ search: "aly", status: "active", role: "customer" }, ["Ali"]],
      [{ search: "100%" }, ["Paper 100% Ltd"]],
      [{ search: "1%0" }, []],
      [{ search: "!" }, []],
      [{ pageSize: "3", page: "9" }, ["Zahra"]],
      [{ sortKey: "isActive" }, ["Old & Co", "Ali", "Zahra", "Paper 100% Ltd"]],
    ];
    // The query stands on both sides so that a failure shows which case it was.
    for (const [query, expected] of cases) expect([query, await listed(query)]).toEqual([query, expected]);
    await expect(listed({ role: "friend" })).rejects.toThrow("Choose a valid contact role");

    // In this order the first row is Old & Co and the fourth is Paper 100% Ltd, both accounts
    // without a party.
    const [old, , , zahra] = (await getRegister(asker, { sortKey: "isActive" })).rows;
    expect(old).toMatchObject({
      partyId: null,
      country: "Iran",
      geographySource: "customerProfile",
      roles: ["customer"],
    });
    // No country was given for this vendor, so there is nothing to take a place from, and its role
    // follows from the kind of account.
    expect(zahra).toMatchObject({ roles: ["vendor"], geographySource: "unavailable" });
    // An inactive party no longer stands for its account.
    await database.party.updateMany({ where: { displayName: "Ali" }, data: { isActive: false } });
    // The customer account itself is still active. It therefore passes the status filter and takes
    // the place of the party's row.
    const { rows } = await getRegister(asker, { status: "active", role: "customer" });
    expect(rows).toMatchObject([
      { kind: "customer", displayName: "Ali", access: { relationship: false, customerAccount: true } },
    ]);
  }));
