// Who is pointed out as possibly the same, to whom.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { newColleague, newCustomer, newVendor } from "../../testing/contacts.js";
import { newPerson } from "../../testing/people.js";
import { assertNoDuplicateContact, findDuplicateSuggestions, isCompletePhone } from "./contactDuplicates.service.js";

test("people are alike by number, address or, among customers, by name", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId, actorUserId } = company;
    // Both numbers are written with signs that must not matter: only their digits, 0700111222 and
    // 93799333444, are compared.
    const numbers = { phone1: "0700-111-222", phone4: "+93 (799) 333 444" };
    // The double blank in the name is deliberate, as a candidate with a single one has to match
    // it.
    const firm = await newCustomer(company, { name: "José  Peña", companyName: "Peña Ltd", ...numbers });
    const vendor = await newVendor(company, {
      name: "Peña Ltd",
      email: " Office@Pena.example",
      whatsapp: "0700111222",
    });
    // Because the privileges are handed over here, they are not looked up from the user; the next
    // test covers the lookup.
    const privileges = ["customers.manage", "vendors.manage"];
    const asking = { actorUserId, privileges, db: database };
    // A candidate is a customer unless it says otherwise.
    const alike = async (candidate: object, excluded: { contactType: "customer"; id: number } | null = null) =>
      (await findDuplicateSuggestions(legalEntityId, { contactType: "customer", ...candidate }, excluded, asking)).map(
        ({ id }) => id,
      );
    // Names are compared only within the candidate's own kind, so "peña ltd" finds the firm or the
    // vendor depending on contactType, while numbers and addresses are compared across both.
    // "111222" has six digits, one short of the seven that make a number complete. "+93 0700 111
    // 222" becomes 930700111222, which equals neither stored number, as no calling code is taken
    // off. An empty candidate has nothing to compare and finds nobody.
    const cases: [object, number[]][] = [
      [{ name: " josé PEÑA " }, [firm.id]],
      [{ name: "Jose Pena" }, []],
      [{ name: "peña ltd" }, [firm.id]],
      [{ name: "peña ltd", contactType: "vendor" }, [vendor.id]],
      [{ name: "P%" }, []],
      [{ phone: "(0700) 111 222" }, [firm.id, vendor.id]],
      [{ phones: [null, "93799333444"] }, [firm.id]],
      [{ phone: "111222" }, []],
      [{ phone: "+93 0700 111 222" }, []],
      [{ email: "OFFICE@pena.example " }, [vendor.id]],
      [{ email: "office@peña.example" }, []],
      [{}, []],
    ];
    for (const [candidate, expected] of cases)
      expect([candidate, await alike(candidate)]).toEqual([candidate, expected]);
    // Leaving out the customer must not leave out the vendor who shares the number: an exclusion
    // holds for one kind only.
    expect(await alike({ phone: "0700111222" }, { contactType: "customer", id: firm.id })).toEqual([vendor.id]);
    expect(isCompletePhone("+93")).toBe(false);
  }));

test("only those count whom the person may see, and only a changed identity is refused", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId, organizationId } = company;
    const marketer = await newPerson({ organizationId, role: "marketer" });
    const phone1 = "0700111222";
    const own = await newCustomer(company, { name: "Own", phone1, createdByUserId: marketer.id });
    // Has the same number, but was registered by a colleague, so the marketer may not learn of it.
    await newCustomer(company, { name: "Hidden", phone1, createdByUserId: await newColleague(company) });
    const changed = { legalEntityId, contactType: "customer" as const, name: "New", phone: phone1, db: database };
    // The matches are compared in full, so the hidden customer would show up here if the error
    // gave it away.
    await expect(assertNoDuplicateContact({ ...changed, actorUserId: marketer.id })).rejects.toMatchObject({
      ...{ code: "CONTACT_DUPLICATE", details: { matches: [{ id: own.id, contactType: "customer", name: "Own" }] } },
    });
    await assertNoDuplicateContact({ ...changed, actorUserId: marketer.id, excludeId: own.id });
    // Differs from the new values only in case, blanks and the field that holds the number. Both
    // give the same signature, so the check ends before it looks for matches, although Own has
    // that number.
    const previous = { name: "new ", phones: ["0700 111 222"] };
    await assertNoDuplicateContact({ ...changed, actorUserId: marketer.id, previous });
    // He belongs to another organisation, so his privileges do not count in this book and he is
    // shown no match.
    const stranger = await inNewCompany({}, async (other) => newPerson({ organizationId: other.organizationId }));
    await assertNoDuplicateContact({ ...changed, actorUserId: stranger.id });
    await assertNoDuplicateContact({ ...changed, actorUserId: null });
  }));
