// Marketers register customers and suppliers, each sees his own, and nothing is registered twice.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { getEvents } from "../../services/frame/audit.service.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { newCustomer } from "../../testing/contacts.js";
import { requestsIn } from "../../testing/requests.js";

/**
 * Reading the list and registering share this path; one contact is addressed by appending its type
 * and id, as in `/customer/12`.
 */
const path = "/contact-center/contacts";
const marketer = { role: "marketer" };
/**
 * Has no role, only two privileges: one for the contact list and one for the activity report, so a
 * single client can ask both.
 */
const administrator = { privileges: ["contacts.register", "marketing.activity.read"] };
/**
 * The name carries outer blanks and a double blank inside on purpose: the answers show that the
 * outer ones are cut and the inner ones stay. Tests spread this object and replace single fields.
 */
const ali = { contactType: "customer", name: " Ali  Khan ", phone: "+93 700 123 456", email: "ali@example.com" };

/** The same in every answer that a registration gives. */
const withKey = (key: string) => ({ "Idempotency-Key": key });

test("a registration sent again is one registration, whatever happened to the answer", () =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, marketer);
    // The three calls run at the same time, so none can count on another having finished. The key
    // has to settle the race: each call answers 201 as if it were the first, and all carry the
    // same id.
    const answers = await Promise.all([1, 2, 3].map(() => ask("post", path, ali, withKey("k1"))));
    expect(answers.map(({ status }) => status)).toEqual([201, 201, 201]);
    expect(new Set(answers.map(({ body }) => body.id)).size).toBe(1);
    const [first] = answers;
    expect(first?.body).toMatchObject({
      ...{ name: "Ali  Khan", phone1: "+93 700 123 456", contactKind: "unknown", isActive: true },
      ...{ createdBy: { id: person.id, name: "Test Person" }, roles: [{ contactType: "customer" }] },
    });
    // A key belongs to the content it first came with. The same key with another name is a
    // conflict, neither a replay of the first answer nor a second contact.
    expect((await ask("post", path, { ...ali, name: "Omar" }, withKey("k1"))).body.code).toBe(
      "CONTACT_IDEMPOTENCY_CONFLICT",
    );
    expect((await ask("post", path, ali, withKey("a b"))).body.message).toBe("Invalid Idempotency-Key header");
    // Without a key it is somebody else of that name, and the person is told.
    const again = await ask("post", path, { ...ali, contactType: "vendor" });
    // The vendor is registered all the same; the suggestion only points to the earlier customer.
    // Resemblance is therefore looked for across contact types.
    expect(again.body.duplicateSuggestions).toEqual([
      { id: first?.body.id, contactType: "customer", name: "Ali  Khan" },
    ]);
    // Six posts leave two contacts: three share k1, the conflict and the malformed key add none,
    // and the one without a key adds the second.
    expect(await database.contact.count()).toBe(2);
  }));

test("a customer becomes a supplier too, and both stay one person in the register", () =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, marketer);
    const colleague = await requestsIn(company, marketer);
    const { id } = (await ask("post", path, ali)).body;
    const role = { contactType: "vendor", reason: "Also delivers" };
    const added = await ask("post", `${path}/customer/${id}/roles`, role);
    // The first request for a role answers 201 with `created`. The same request again, below,
    // answers 200 with the same vendor id, so a client may repeat it without making a second
    // vendor.
    expect([added.status, added.body.created]).toEqual([201, true]);
    expect(added.body.record.roles).toEqual([
      { contactType: "customer", id },
      { contactType: "vendor", id: added.body.record.id },
    ]);
    const repeated = await ask("post", `${path}/customer/${id}/roles`, role);
    expect([repeated.status, repeated.body.record.id]).toEqual([200, added.body.record.id]);
    // The contact is a customer already, and asking for the type it is addressed by is refused
    // rather than treated as a repetition.
    expect((await ask("post", `${path}/customer/${id}/roles`, { ...role, contactType: "customer" })).status).toBe(400);

    // A colleague with the same role in the same company gets the answer for a contact that
    // doesn't exist, so nothing reveals that somebody else registered it.
    expect((await colleague.ask("get", `${path}/customer/${id}`)).body.message).toBe("Contact not found.");
    expect((await colleague.ask("put", `${path}/customer/${id}`, ali)).status).toBe(404);
    // Gives the vendor half to the colleague directly in the database. The marketer then owns the
    // customer half alone, and the request that answered 200 before is now refused with a code of
    // its own instead of showing the colleague's record.
    await database.vendor.update({
      where: { id: added.body.record.id },
      data: { createdByUserId: colleague.person.id },
    });
    const hidden = await ask("post", `${path}/customer/${id}/roles`, role);
    expect(hidden.body.code).toBe("CONTACT_ROLE_UNAVAILABLE");

    const changed = await ask("put", `${path}/customer/${id}`, { ...ali, name: "Alí Khan", phone: "0700 999 999" });
    // `companyName` follows the new name although the request sends only `name`.
    expect(changed.body).toMatchObject({ name: "Alí Khan", companyName: "Alí Khan", duplicateSuggestions: [] });
    const found = (await ask("get", "/contacts/register?search=0700 999")).body.rows;
    // One row with both roles, found by part of the new phone number: the register shows the
    // person, not the two records behind it.
    expect(found).toMatchObject([{ kind: "party", displayName: "Alí Khan", roles: ["customer", "vendor"] }]);
    // The first event is the update, which was the marketer's latest action, so events come newest
    // first. The id is compared as text because the audit entry holds it that way.
    const [event] = await getEvents({ area: "marketing", actorId: person.id });
    expect(event).toMatchObject({ action: "updateContact", entityType: "customer", entityId: String(id) });
  }));

// Each row replaces one field of a valid registration, so the message can come from that field
// alone. Two rows sit right at a limit: 192 characters where 191 are allowed, and `12-34-56` with
// six digits where seven are needed.
test.each([
  [{ contactType: "friend" }, "Contact type must be customer or vendor."],
  [{ name: "  " }, "Company / person name is required."],
  [{ name: ["Ali"] }, "Company / person name must be text."],
  [{ name: "x".repeat(192) }, "Company / person name must be 191 characters or fewer."],
  [{ phone: "12-34-56" }, "Enter a complete phone number with at least 7 digits."],
  [{ email: "ali@example" }, "Enter a valid email address."],
  [{ contactKind: "robot" }, "Contact kind must be unknown, person or organization."],
])("a registration with %j is refused: %s", (wrong, message) =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, marketer);
    const refused = await ask("post", path, { ...ali, ...wrong });
    expect([refused.status, refused.body.message, refused.body.error]).toEqual([400, message, "Create contact failed"]);
  }),
);

test("the pages of the list hold everybody once, in the order of their numbers", () =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, administrator);
    const names = [...Array(25).keys()].map((number) => `Shop ${number + 1}`);
    // Sorted as plain text, Shop 10 would come before Shop 2. The expected order is 1 to 25, so
    // numbers inside a name must be compared as numbers.
    await registered(company, names, person.id);
    await registered(company, ["Stranger"], null);
    // Asks for five rows a page and gets ten, the smallest size given here. With 25 matches that
    // makes three pages, so page 9 is answered with page 3.
    const pages = await Promise.all(
      [1, 2, 3, 9].map((page) => ask("get", `${path}?sortKey=name&sortDir=asc&pageSize=5&page=${page}&search=shop`)),
    );
    expect(pages.map(({ body }) => [body.page, body.pageSize, body.total])).toEqual([
      ...[
        [1, 10, 25],
        [2, 10, 25],
        [3, 10, 25],
        [3, 10, 25],
      ],
    ]);
    // Leaves out the fourth answer, which repeats page 3. The other three joined must give each
    // name once, without a gap or an overlap at the page borders.
    expect(pages.slice(0, 3).flatMap(({ body }) => body.rows.map((row: { name: string }) => row.name))).toEqual(names);
    const listed = async (query: string) => (await ask("get", `${path}?${query}`)).body;
    // The Stranger, registered by nobody, counts here: 25 shops and one more make 26, while the
    // filter by person below finds 25.
    expect((await listed("")).summary).toEqual({ total: 26, customers: 26, vendors: 0, today: 26, thisMonth: 26 });
    expect((await listed(`createdByUserId=${person.id}`)).total).toBe(25);
    expect((await listed("search=vend")).total).toBe(0);
    expect((await listed("search=CUS")).total).toBe(26);
    expect((await listed("contactType=vendor")).rows).toEqual([]);
    // `__proto__` exists on every plain object, so a sort key looked up carelessly would seem to
    // be known. It and the page `x` fall back to usable values, and the first page holds 25 of the
    // 26 contacts.
    expect((await listed("sortKey=__proto__&page=x")).rows).toHaveLength(25);
  }));

test("what marketers have registered is counted by person and day", () =>
  inNewCompany({}, async (company) => {
    const first = await requestsIn(company, marketer);
    const second = await requestsIn(company, marketer);
    const { ask } = await requestsIn(company, administrator);
    await first.ask("post", path, ali);
    await first.ask("post", path, { ...ali, contactType: "vendor", name: "Paper" });
    await ask("post", path, { ...ali, name: "By the administrator" });
    // The last second of a leap day in UTC. Grouping by a local time east of UTC would move this
    // contact to the first of March.
    await registered(company, ["Long ago"], second.person.id, new Date("2024-02-29T23:59:59Z"));
    const { body } = await ask("get", "/admin/marketing-activity");
    const mine = [first.person.id, second.person.id];
    // Keeps the two marketers only, so the check doesn't depend on who else the report lists.
    const performance = body.performance.filter(({ userId }: { userId: number }) => mine.includes(userId));
    expect(performance).toMatchObject([
      { userId: mine[0], total: 2, customers: 1, vendors: 1, today: 2, thisMonth: 2 },
      { userId: mine[1], total: 1, customers: 1, vendors: 0, today: 0, thisMonth: 0 },
    ]);
    // Three contacts were registered today, yet the day counts two: the administrator's own is
    // left out. Days come newest first, and those without a registration are missing rather than
    // zero.
    expect(body.daily).toEqual([
      { period: new Date().toISOString().slice(0, 10), total: 2 },
      { period: "2024-02-29", total: 1 },
    ]);
    expect((await first.ask("get", "/admin/marketing-activity")).status).toBe(403);
  }));

/**
 * Creates the customers one after another, last name first, so that the order of creation is the
 * opposite of the expected one and can't pass for sorting by name. It reverses a copy, because the
 * caller still compares its own array afterwards.
 */
async function registered(company: TestCompany, names: string[], createdByUserId: number | null, createdAt?: Date) {
  for (const name of [...names].reverse())
    await newCustomer(company, { name, companyName: name, createdByUserId, createdAt });
}
