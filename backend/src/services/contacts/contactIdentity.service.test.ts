// One identity for each person of a book, whatever was recorded first, and none by a like name.
import { expect, test } from "vitest";
import { bookRequestContext } from "../../bookRequestContext.js";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { askerIn, newCustomer, newVendor } from "../../testing/contacts.js";
import {
  backfillIdentities,
  createIdentity,
  ensureProfileIdentity,
  type IdentityProfileType,
  withIdentityTransaction,
} from "./contactIdentity.service.js";
import { adoptLegacy } from "./legacyParty.service.js";
import * as parties from "./party.service.js";
import { merge, mergePreview, relationship, unmerge } from "./partyMerge.service.js";

/**
 * Without a contactId the profile finds or gets its identity; with one, it claims that contact and
 * may be refused. Each call is a transaction of its own, so a refusal undoes only that call.
 */
const link = (
  { legalEntityId }: TestCompany,
  profileType: IdentityProfileType,
  profileId: number,
  contactId?: number,
) =>
  withIdentityTransaction((transaction) =>
    ensureProfileIdentity(transaction, { legalEntityId, profileType, profileId, contactId }),
  );

/**
 * Written straight to the table, so the lead starts with no identity.
 */
const newLead = ({ legalEntityId }: TestCompany, values: { name: string; customerId?: number; company?: string }) =>
  database.crmLead.create({ data: { legalEntityId, ...values } });

/**
 * Ids give the order in which the events were recorded.
 */
const eventsOf = async ({ legalEntityId }: TestCompany) =>
  (await database.businessEvent.findMany({ where: { legalEntityId }, orderBy: { id: "asc" } })).map(
    ({ action }) => action,
  );

test("a profile gets one identity and one party, however often and at once it is asked for", () =>
  inNewCompany({}, async (company) => {
    // The second number is too short to identify anybody and must not become a contact point.
    const customer = await newCustomer(company, {
      name: "Ali",
      companyName: "Ali & Sons",
      phone1: "0700 123 456",
      phone2: "12",
    });
    // The three calls overlap, so each may start before another has stored its contact; all must
    // still end at the same one.
    const contacts = await Promise.all([1, 2, 3].map(() => link(company, "customer", customer.id)));
    expect(new Set(contacts.map(({ id }) => id)).size).toBe(1);
    expect(contacts[0]).toMatchObject({ displayName: "Ali & Sons", kind: "unknown" });
    const linked = await database.customer.findUniqueOrThrow({
      where: { id: customer.id },
      include: { party: { include: { roles: true, contactPoints: true } } },
    });
    // An unchanged updatedAt shows that linking does not count as an edit of the customer. The
    // number is kept as bare digits, and "12" is gone.
    expect(linked).toMatchObject({
      contactId: contacts[0]?.id,
      updatedAt: customer.updatedAt,
      party: { roles: [{ role: "customer" }], contactPoints: [{ normalizedValue: "0700123456" }] },
    });
    // Three requests leave one set of events, so those that found the identity in place recorded
    // nothing.
    expect(await eventsOf(company)).toEqual([
      "contact.identity.created",
      "crm.party.legacyLinked",
      "contact.profile.linked",
    ]);
  }));

test("a namesake is somebody else, and a lead is its customer", () =>
  inNewCompany({}, async (company) => {
    const same = { name: "Ali", email: "ali@example.com" };
    const customer = await newCustomer(company, same);
    const vendor = await newVendor(company, same);
    const lead = await newLead(company, { name: "Ali", customerId: customer.id });
    // The lead goes first on purpose: the customer behind it must then find the identity that the
    // lead was given.
    const viaLead = await link(company, "crmLead", lead.id);
    expect((await link(company, "customer", customer.id)).id).toBe(viaLead.id);
    // The same name and the same address are not enough to join the vendor to the customer.
    expect((await link(company, "vendor", vendor.id)).id).not.toBe(viaLead.id);
  }));

test("contradictions are refused, and leave the profile as it was", () =>
  inNewCompany({}, async (company) => {
    const [one, two, three] = await Promise.all(["A", "B", "C"].map((name) => newCustomer(company, { name })));
    const vendor = await newVendor(company, { name: "A" });
    const [first, second] = [
      await link(company, "customer", one?.id ?? 0),
      await link(company, "customer", two?.id ?? 0),
    ];
    // The first customer already has an identity, and naming another does not move it there.
    await expect(link(company, "customer", one?.id ?? 0, second.id)).rejects.toMatchObject({
      code: "CONTACT_PROFILE_ALREADY_LINKED",
    });
    // The third customer is still free, but the contact already stands for a customer and takes no
    // second one.
    await expect(link(company, "customer", three?.id ?? 0, first.id)).rejects.toMatchObject({
      code: "CONTACT_ROLE_EXISTS",
    });
    await expect(link(company, "customer", 999_999_999)).rejects.toMatchObject({ status: 404 });

    // The party of one and the contact of the other would make two people one.
    const { partyId } = await database.customer.findUniqueOrThrow({ where: { id: two?.id } });
    // Gives the vendor the second customer's party but no contact, so that the claim on the first
    // contact contradicts the party.
    await database.vendor.update({ where: { id: vendor.id }, data: { partyId } });
    await expect(link(company, "vendor", vendor.id, first.id)).rejects.toMatchObject({
      code: "CONTACT_PARTY_LINK_CONFLICT",
    });
    // The refusal left no trace. Asked again without a claim, the vendor follows its party to the
    // second contact, which may be customer and vendor at once.
    expect((await database.vendor.findUniqueOrThrow({ where: { id: vendor.id } })).contactId).toBeNull();
    expect((await link(company, "vendor", vendor.id)).id).toBe(second.id);

    await database.contact.update({ where: { id: first.id }, data: { isActive: false } });
    // A new vendor without any links, so nothing but the inactive contact can be the reason for
    // the refusal.
    const late = await newVendor(company, { name: "Late" });
    await expect(link(company, "vendor", late.id, first.id)).rejects.toMatchObject({ code: "CONTACT_INACTIVE" });
  }));

test("an identity belongs to its book, and is written only in a transaction", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId } = company;
    // Status 500 marks this as a mistake in the calling code, not in what a user entered.
    await expect(createIdentity(database, { legalEntityId, displayName: "X" })).rejects.toMatchObject({ status: 500 });
    const customer = await newCustomer(company, { name: "Ali" });
    // The call names the customer's own book but runs within another company, and the book in
    // scope decides. With the scope lifted, the very same call succeeds.
    await inNewCompany({}, async () => {
      await expect(link(company, "customer", customer.id)).rejects.toThrow("Contact not found in this accounting book");
    });
    expect(await bookRequestContext.withoutScope(() => link(company, "customer", customer.id))).toMatchObject({
      legalEntityId,
    });
  }));

test("an older book is linked bit by bit, and tried out first", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId } = company;
    const names = ["A", "B", "", "D"];
    // One after another, so that the ids follow the order of the names.
    for (const name of names) await newCustomer(company, { name });
    // The emoji takes two UTF-16 units, which makes 192 in all. A plain cut at 191 would leave
    // half of it, so the name must end after the 190 letters.
    await newLead(company, { name: "x".repeat(190).concat("😀") });
    // Without apply nothing is written, yet the answer already tells that a batch of three does
    // not cover four customers.
    const tried = await backfillIdentities({ legalEntityId, batchSize: 3 });
    expect(tried).toMatchObject({ dryRun: true, hasMore: true });
    expect(await database.contact.count()).toBe(0);
    const first = await backfillIdentities({ legalEntityId, batchSize: 3, apply: true });
    // Starts from where the first run stopped, which leaves one customer.
    const second = await backfillIdentities({ legalEntityId, batchSize: 3, apply: true, after: first.next });
    expect([first.hasMore, second.hasMore, second.profiles.customer?.length]).toEqual([true, false, 1]);
    const contacts = await database.contact.findMany({ orderBy: { id: "asc" } });
    // The third customer has no name, so its identity is called after the kind and id of the
    // profile.
    const nameless = first.profiles.customer?.[2]?.profileId;
    // The batch size counts for each kind of profile separately: the first run takes three
    // customers and also the lead, whose contact therefore precedes that of D.
    const named = ["A", "B", `customer #${nameless}`, "x".repeat(190), "D"];
    expect(contacts.map(({ displayName }) => displayName)).toEqual(named);
  }));

test("the backlog of parties is worked off in hundreds, also where whoever registered somebody is gone", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const { legalEntityId, currencyIds } = company;
    // User 1 stands for a registrar who is no longer there. The company name is empty, so each
    // customer goes by its own name.
    const customer = { legalEntityId, companyName: "", defaultCurrencyId: currencyIds.USD, createdByUserId: 1 };
    await database.customer.createMany({ data: [...Array(101).keys()].map((n) => ({ ...customer, name: `C${n}` })) });
    const { id: customerId } = await database.customer.findFirstOrThrow({ orderBy: { id: "asc" } });
    const lead = await newLead(company, { name: "Lead", customerId, company: "Lead Ltd" });
    // With the lead there are 102 records. The first round takes a hundred customers and the one
    // lead, which makes 101 and leaves a single customer for the second round.
    expect(await adoptLegacy(asker)).toEqual({ adopted: 101, remaining: 1, complete: false });
    expect(await adoptLegacy(asker)).toEqual({ adopted: 1, remaining: 0, complete: true });
    // The lead belongs to the first customer, so both share one party. It bears the customer's
    // name, not the lead's, and has both roles.
    const { partyId } = await database.crmLead.findUniqueOrThrow({ where: { id: lead.id } });
    expect(await parties.get(asker, partyId)).toMatchObject({ displayName: "C0", roles: ["customer", "lead"] });
  }));

test("a merge moves nothing and can be undone", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const roles = ["customer"];
    const [a, b, firm] = [
      await parties.create(asker, { displayName: "A", roles }),
      await parties.create(asker, { displayName: "B", roles }),
      await parties.create(asker, { displayName: "Firm", kind: "organization" }),
    ];
    const profileIds = [a, b].flatMap((party) => party.customerProfiles.map(({ id }) => id));
    // The accounts of both parties are kept, which is what makes it possible to take the merge
    // back.
    expect(await mergePreview(asker, a.id, { targetPartyId: b.id })).toMatchObject({ retainedCustomerIds: profileIds });
    await expect(mergePreview(asker, a.id, { targetPartyId: firm.id })).rejects.toThrow("A person and organization");
    // Both versions are checked, as the merge rests on the state of both parties. The attempt with
    // a wrong target version changes nothing, so these values still hold for the next one.
    const wanted = { targetPartyId: b.id, expectedVersion: 1, targetVersion: 1, reason: "Entered twice" };
    await expect(merge(asker, a.id, { ...wanted, targetVersion: 2 })).rejects.toMatchObject({
      code: "CRM_VERSION_CONFLICT",
    });
    expect(await merge(asker, a.id, wanted)).toEqual({ partyId: b.id, mergedPartyId: a.id });

    expect((await parties.list(asker)).rows.map(({ displayName }) => displayName)).toEqual(["B", "Firm"]);
    // Version 2 is the right one after the merge, so the edit is refused because the party is
    // merged and not because it is out of date.
    await expect(parties.update(asker, a.id, { notes: "x", expectedVersion: 2 })).rejects.toThrow(
      "Edit the surviving contact",
    );
    // Though gone from the list, the merged party can still be opened and has kept its own
    // account.
    expect((await parties.get(asker, a.id)).customerProfiles).toHaveLength(1);

    // The merge raised the version from 1 to 2, and the refused edit did not raise it further.
    const undone = { expectedVersion: 2, reason: "Father and son" };
    expect(await unmerge(asker, a.id, undone)).toEqual({ partyId: a.id });
    // The version goes along to 3, so that only the missing merge can be the reason.
    await expect(unmerge(asker, a.id, { ...undone, expectedVersion: 3 })).rejects.toThrow("This contact is not merged");

    const related = { toPartyId: firm.id, kind: "employedBy", title: "Driver" };
    const { id } = await relationship(asker, a.id, related);
    // The same two parties and the same kind give the relationship that is there already. Its
    // title is replaced, and an empty one is stored as null.
    expect(await relationship(asker, a.id, { ...related, title: "" })).toMatchObject({ id, title: null });
    await expect(relationship(asker, a.id, { ...related, toPartyId: a.id })).rejects.toThrow("cannot relate to itself");
  }));
