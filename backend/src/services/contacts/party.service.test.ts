// Who counts as somebody else, who is found, and what a party's accounts make of its changes.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { askerIn, newColleague } from "../../testing/contacts.js";
import * as parties from "./party.service.js";
import { normalizePoint, points } from "./partyContactPoints.js";

/**
 * The tests that need a database each work in a company made by inNewCompany, with askers whose
 * rights differ where rights matter. They save parties through the service, then look at its
 * answers and at the stored rows, above all at duplicates, versions, accounts and visibility. The
 * last two tables call normalizePoint and points directly and need no company. The helper here
 * gives a list with one phone, ready to be used as contact points.
 */
const phone = (value: string) => [{ kind: "phone", value }];
/**
 * Used with toMatchObject, so an error may carry more than the code.
 */
const duplicate = { code: "CONTACT_DUPLICATE" };

/** Each pair is two people; some are also searched for as others would type them. */
const almostAlike = [
  { script: "Latin", names: ["José Peña", "Jose Pena"], searches: { "jose pena": 2, JOSÉ: 2, "Jose\u0301": 2 } },
  { script: "Cyrillic", names: ["Пётр Ёлкин", "Петр Елкин"], searches: { елкин: 2, ПЁТР: 2 } },
  { script: "Greek", names: ["Ελένη", "Ελενη"], searches: { ΕΛΕΝΗ: 2 } },
  { script: "Arabic", names: ["أحمد عليّ", "احمد علی"], searches: { "احمد علي": 2, أحْمَد: 2 } },
  { script: "Hebrew", names: ["שָׂרָה", "שרה"], searches: { שרה: 2, שָׂרָה: 2 } },
  { script: "Devanagari", names: ["राज़", "राज"], searches: { राज: 2, राज़: 2 } },
  { script: "Thai", names: ["เสือ", "เสื่อ"], searches: { เสื่อ: 2 } },
  { script: "Vietnamese", names: ["Nguyễn", "Nguyên"], searches: { nguyen: 2 } },
];

test.each(almostAlike)(
  "$script names that differ by a mark stay two people, and both are found",
  ({ names, searches }) =>
    inNewCompany({}, async (company) => {
      const asker = await askerIn(company);
      // One after the other, so that the second name meets the first already saved. A comparison
      // that ignored the mark would refuse it here.
      for (const displayName of names) await parties.create(asker, { displayName });

      const found = async (search: string) =>
        (await parties.list(asker, { search })).rows.map((row) => row.displayName);
      // A name may be typed with its accents set apart, but comes back composed, hence NFC on the
      // expected side.
      for (const name of names) expect(await found(name)).toContain(name.normalize("NFC"));
      // Each search must find both people. The searches only read, so they can run together.
      const counts = Object.keys(searches).map(async (search) => [search, (await found(search)).length]);
      expect(Object.fromEntries(await Promise.all(counts))).toEqual(searches);

      // "José Peña" in capitals and with its accents set apart is still the same name. The list
      // must hold exactly one match, so "Jose Pena" must not turn up beside it.
      await expect(
        parties.create(asker, { displayName: names[0]?.normalize("NFD").toUpperCase() }),
      ).rejects.toMatchObject({
        ...duplicate,
        details: { matches: [{ displayName: names[0]?.normalize("NFC"), reasons: ["name"] }] },
      });
    }),
);

test("a possible duplicate is shown, and saved only with a reason", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const first = await parties.create(asker, { displayName: "Ali", contactPoints: phone("+93 (70) 012-3456") });
    // Written differently, but the digits of both numbers are 93700123456. The names differ, so
    // the phone is the only reason given. Ali was entered without a role and is shown as a
    // prospect.
    const second = { displayName: "Omar", contactPoints: phone("9370 0123456") };
    await expect(parties.create(asker, second)).rejects.toMatchObject({
      ...duplicate,
      details: { matches: [{ id: first.id, reasons: ["phone"], roles: ["prospect"] }] },
    });
    // Without its spaces the reason is a single letter, which is too short to count as one.
    await expect(
      parties.create(asker, { ...second, duplicateDecision: { kind: "separate", reason: " x " } }),
    ).rejects.toThrow("Explain why");
    const saved = await parties.create(asker, {
      ...second,
      duplicateDecision: { kind: "separate", reason: " Brothers in one office " },
    });
    const [event] = await database.businessEvent.findMany({ where: { action: "crm.party.duplicateReviewed" } });
    // The reason is stored trimmed, together with the candidates that the decision was about.
    expect(event?.result).toEqual({
      ...{ partyId: saved.id, decision: "separate" },
      ...{ candidateIds: [first.id], reason: "Brothers in one office" },
    });
    // Only a changed identity is looked at again.
    const { version } = await parties.update(asker, saved.id, { notes: "Second floor", expectedVersion: 1 });
    // The change of notes just before went through although the phone is still shared with Ali.
    // Taking his name changes the identity, so the comparison is made again.
    await expect(
      parties.update(asker, saved.id, { displayName: "Ali", expectedVersion: version }),
    ).rejects.toMatchObject(duplicate);
    // The version has moved on since 1, so an edit based on the old state must not overwrite the
    // newer one.
    await expect(parties.update(asker, saved.id, { notes: "", expectedVersion: 1 })).rejects.toMatchObject({
      code: "CRM_VERSION_CONFLICT",
    });
  }));

test("two who enter the same person at the same moment save one", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const entered = { displayName: "Shirin", contactPoints: phone("0700123456") };
    // All three start before any has finished. If each merely looked for duplicates and then
    // wrote, several could find nobody and be saved. allSettled keeps the refusals instead of
    // stopping at the first.
    const outcomes = await Promise.allSettled([1, 2, 3].map(() => parties.create(asker, entered)));
    // Which of them wins is open, so the outcomes are sorted before they are compared.
    expect(outcomes.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected", "rejected"]);
  }));

test("the accounts of a party follow it, and open with its role", () =>
  inNewCompany({}, async (company) => {
    const asker = await askerIn(company);
    const created = await parties.create(asker, {
      ...{ displayName: "Kabul Traders", legalName: "Kabul Traders Ltd", kind: "organization" },
      roles: ["customer", "customer", "lead"],
      contactPoints: [...phone("0700111222"), { kind: "email", value: " Office@Traders.example " }],
      addresses: [{ line1: "Old street" }, { line1: "Main street", city: "Kabul", isPrimary: true }],
    });
    // The customer role was sent twice, but is kept once and opens one account.
    expect(created).toMatchObject({ roles: ["customer", "lead"], customerProfiles: [{ name: "Kabul Traders" }] });
    // Who registered the account is not part of what the service returns.
    expect(created.customerProfiles[0]).not.toHaveProperty("createdByUserId");
    const customer = () => database.customer.findFirstOrThrow({ where: { partyId: created.id } });
    // The legal name becomes the company name, the email loses its spaces but keeps its capitals,
    // and the primary address is taken although it comes second.
    expect(await customer()).toMatchObject({
      ...{ companyName: "Kabul Traders Ltd", phone1: "0700111222", email: "Office@Traders.example" },
      ...{ address: "Main street", city: "Kabul", defaultCurrencyId: company.currencyIds.USD },
    });

    const changed = await parties.update(asker, created.id, {
      ...{ expectedVersion: 1, displayName: "Kabul Trading", roles: ["lead", "vendor"], addresses: [] },
    });
    // Dropping the customer role leaves the customer account in place, while the new vendor role
    // opens one. An empty object matches any account, so only the number of them is checked.
    expect(changed).toMatchObject({
      roles: ["lead", "vendor"],
      customerProfiles: [{}],
      vendorProfiles: [{}],
      version: 2,
    });
    // The account still follows the party after the role is gone: it takes the new name, and the
    // empty list of addresses clears its own.
    expect(await customer()).toMatchObject({
      name: "Kabul Trading",
      address: null,
      city: null,
      updatedByName: "Test Person",
    });
  }));

test("people see what is theirs, register what they may, and hand on only with the right to", () =>
  inNewCompany({}, async (company) => {
    const manager = await askerIn(company);
    const marketer = await askerIn(company, ["contacts.register"], await newColleague(company));
    const reader = await askerIn(company, ["crm.read", "crm.create"], await newColleague(company));
    const hidden = await parties.create(manager, { displayName: "Hidden", contactPoints: phone("0700999999") });
    // The number is the same as that of the hidden party, yet nothing is refused: a refusal would
    // tell the marketer of somebody he may not see.
    const own = await parties.create(marketer, {
      ...{ displayName: "Own", roles: ["customer"], contactPoints: phone("0700999999") },
    });
    expect(own.customerProfiles).toHaveLength(1);
    expect((await parties.list(marketer)).rows.map(({ id }) => id)).toEqual([own.id]);
    // Not found rather than forbidden, so the answer does not reveal that the party exists.
    await expect(parties.get(marketer, hidden.id)).rejects.toMatchObject({ status: 404 });
    await expect(parties.create(reader, { displayName: "New", roles: ["vendor"] })).rejects.toThrow(
      "Supplier registration permission is required",
    );
    // The refusal over the vendor account must leave no party behind either.
    expect(await database.party.count({ where: { displayName: "New" } })).toBe(0);
    // Naming another person as owner hands the party on, and that takes a right of its own.
    const given = { displayName: "Given", ownerUserId: manager.actorUserId };
    await expect(parties.create(marketer, given)).rejects.toThrow("This action requires crm.assign");
  }));

// The third column is either the form used for comparing or the message of the refusal. Six digits
// are too few for a phone and sixteen too many. Half of a surrogate pair becomes the replacement
// character, and a website gets its host in small letters and a closing slash.
test.each([
  ["phone", "+93 (70) 012-3456", "93700123456"],
  ["phone", "123456", "Enter a complete phone number"],
  ["whatsapp", "1234567890123456", "Enter a complete phone number"],
  ["email", "  Some.One@Example.COM ", "some.one@example.com"],
  ["email", "some one@example.com", "Invalid email address"],
  ["email", 7, "Expected a text value"],
  ["email", "half\ud83d@example.com", "half\ufffd@example.com"],
  ["website", "HTTPS://Example.COM", "https://example.com/"],
  ["website", "example.com", "Enter an absolute website URL"],
  ["website", "ftp://example.com", "Website must use HTTP or HTTPS"],
])("%s %j is compared as, or refused with, %s", (kind, value, expected) => {
  // Brings a returned value and a thrown message into one form, so that one table can hold both.
  const outcome = () => {
    try {
      return normalizePoint(kind, value);
    } catch (error) {
      return error instanceof Error ? error.message : error;
    }
  };
  expect(outcome()).toBe(expected);
});

// Two spellings of one number count as the same point. An entry that is null is refused like an
// unknown kind, and a text in place of the list gets the message about its size.
test.each([
  [phone("0700 123 456").concat(phone("0700123456")), "Contact points must be distinct"],
  [
    ["a@b.cd", "e@f.gh"].map((value) => ({ kind: "email", value, isPrimary: true })),
    "Choose one primary contact point per type",
  ],
  [[{ kind: "fax", value: "0700123456" }], "Choose one of: email, phone, whatsapp, website"],
  [[null], "Choose one of: email, phone, whatsapp, website"],
  ["0700123456", "Use up to 30 contact points"],
])("the contact points %j are refused: %s", (given, text) => {
  expect(() => points(given)).toThrow(text);
});
