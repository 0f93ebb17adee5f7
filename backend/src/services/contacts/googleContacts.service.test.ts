// Contacts go to Google and come from it, over HTTPS, and access that is no longer wanted is withdrawn there.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { newCustomer, newVendor } from "../../testing/contacts.js";
import { type FakeGoogle, type GoogleAnswers, googlePerson, withGoogle } from "../../testing/google.js";
import type { TestPerson } from "../../testing/people.js";
import { type Ask, requestsIn } from "../../testing/requests.js";
import { connectUnified, disconnect, status, validateUnifiedGrant } from "./googleContacts.service.js";
import { openCredentials } from "./googleCredentials.js";

type Connected = { google: FakeGoogle; company: TestCompany; person: TestPerson; ask: Ask };

const connections = "/v1/people/me/connections";

/** Somebody who may register contacts and has connected the address book. */
const whileConnected = (work: (given: Connected) => Promise<void>) =>
  inNewCompany({}, (company) =>
    withGoogle(async (google) => {
      const privileges = ["contacts.register", "marketing.activity.read", "customers.manage"];
      const { ask, person } = await requestsIn(company, { privileges });
      await connect(google, person);
      await work({ google, company, person, ask });
    }),
  );

/**
 * Makes the token "access" known to the fake Google and connects with it. What a test passes in
 * tokenResponse wins over the defaults, and a key given as undefined removes the default, which is
 * how an answer without a refresh token is made.
 */
function connect(google: FakeGoogle, { id: actorUserId }: TestPerson, tokenResponse: object = {}) {
  google.tokens.add("access");
  const granted = { access_token: "access", refresh_token: "refresh", expires_in: 3600, scope: google.scope };
  const { sub: subject, email } = google.account;
  return connectUnified({ actorUserId, subject, email, tokenResponse: { ...granted, ...tokenResponse } });
}

test("people are taken over once, by what they are at Google and never by their names", () =>
  whileConnected(async ({ google, company, ask }) => {
    // Spelled without the accent. "a" is José and is still taken over, while "b" has exactly this
    // name with another number and is held back as a possible match.
    await newCustomer(company, { name: "Jose", phone1: "0700 000 001" });
    // Five people at two a page come on three pages, so the import must follow the page tokens to
    // scan them all.
    google.pageSize = 2;
    google.people = [
      googlePerson("a", "José", "0700 000 002", { addresses: [{ formattedValue: "Main street 1" }] }),
      googlePerson("b", "Jose", "0700 000 003"),
      googlePerson("c", "Omar"),
      googlePerson("d", "", "0700 000 004", { organizations: [{ name: "Paper Ltd" }] }),
      googlePerson("e", "Deleted", "0700 000 005", {
        metadata: { deleted: true, sources: [{ type: "CONTACT", id: "e" }] },
      }),
    ];
    // Of the five, "a" and "d" are created, the latter under the name of its organization. "b" is
    // the possible match; "c" has no number and "e" is deleted at Google, which makes the two
    // incomplete ones.
    const first = await ask("post", "/contact-center/google/import", {});
    expect([first.status, first.body]).toEqual([
      200,
      {
        ...{ scanned: 5, created: 2, skippedDuplicates: 0, skippedPossibleMatches: 1, skippedIncomplete: 2 },
        ...{ deferred: 0, partial: false },
      },
    ]);
    // Imported customers have a party and the Jose registered by hand has none, so this finds only
    // the new ones.
    const created = await database.customer.findMany({ where: { partyId: { not: null } }, orderBy: { id: "asc" } });
    expect(created).toMatchObject([
      { name: "José", address: "Main street 1" },
      { name: "Paper Ltd", phone1: "0700 000 004" },
    ]);
    // The identities are kept under the subject of the Google account, one for each person
    // created.
    expect(await database.contactSourceIdentity.count({ where: { issuer: google.account.sub } })).toBe(2);

    // Renamed and without a number, he is still the same man.
    google.people[0] = googlePerson("a", "Somebody else");
    // "a" now lacks a number but counts as a duplicate and not as incomplete: who somebody is at
    // Google is looked up before what is known about them. With "d" that makes two.
    const second = await ask("post", "/contact-center/google/import", {});
    expect(second.body).toMatchObject({ created: 0, skippedDuplicates: 2, skippedPossibleMatches: 1 });
    expect(await database.customer.count()).toBe(3);
  }));

test("access that runs out is renewed once for a whole exchange", () =>
  whileConnected(async ({ google, person, ask }) => {
    // A life of one second is raised to 60 when it is stored. accessToken wants more than 60
    // seconds left, so this access is due for renewal at the first request.
    await connect(google, person, { expires_in: 1 });
    google.pageSize = 1;
    google.people = ["a", "b", "c"].map((id) => googlePerson(id, id));
    expect((await ask("post", "/contact-center/google/import")).body).toMatchObject({ scanned: 3 });
    // Three pages but a single renewal: accessToken reads the stored credentials anew for each
    // request, so the second and third page find the access that the first one renewed.
    expect(google.log.map(({ path }) => path)).toEqual(["/token", connections, connections, connections]);
  }));

test("whoever is in the address book already is not written into it again", () =>
  whileConnected(async ({ google, company, ask }) => {
    // The same digits as 93700111111 below: the plus sign, brackets, spaces and hyphen must not
    // matter in the comparison.
    google.people = [googlePerson("a", "Old friend", "+93 (700) 111-111")];
    // One number is given twice, and the contact that is sent must hold it once.
    const numbers = { phone1: "0700 222 222", phone2: "0700 222 222", whatsapp: "0700 333 333" };
    await newCustomer(company, { name: "Ali", companyName: "Ali Ltd", ...numbers });
    await newCustomer(company, { name: "Known", phone1: "93700111111" });
    // This number, written without spaces, is the one Ali has. Ali goes out first, so this
    // customer is a duplicate of somebody written in the same export.
    await newCustomer(company, { name: "Same number", phone1: "0700222222" });
    await newCustomer(company, { name: "Nobody can reach him", phone1: "12" });
    await newVendor(company, { name: "Refused", email: "refused@example.com" });
    // The address book starts with one person, so the first contact is let through and each later
    // one is refused. Undefined leaves the answer to the fake's usual behaviour.
    google.answers["/v1/people:createContact"] = () =>
      google.people.length > 1 ? { status: 400, body: { error: { status: "INVALID_ARGUMENT" } } } : undefined;
    // Ali is created, "Known" and "Same number" are duplicates, the customer with "12" as a number
    // is incomplete, and the vendor is refused by Google. A single refusal is counted as failed
    // and does not end the export.
    const { body } = await ask("post", "/contact-center/google/export");
    expect(body).toEqual({
      ...{ scanned: 5, created: 1, skippedDuplicates: 2, skippedIncomplete: 1, deferred: 0, failed: 1, unknown: 0 },
      partial: false,
    });
    // The name of the company goes before that of the person, and the type tells where the contact
    // came from.
    expect(google.people[1]).toEqual({
      names: [{ unstructuredName: "Ali Ltd" }],
      userDefined: [{ key: "Kelo Rorovi type", value: "Customer" }],
      phoneNumbers: [{ value: "0700 222 222" }, { value: "0700 333 333" }],
    });
  }));

test("a contact that changes on its way out is not sent, and nothing goes out after the person may no longer", () =>
  whileConnected(async ({ google, company, person, ask }) => {
    const customer = await newCustomer(company, { name: "Ali", phone1: "0700 222 222" });
    const create = "/v1/people:createContact";
    // Every attempt to write is turned away, also with the renewed access. googleRequest renews
    // once and tries once more; the second 401 goes out to the caller, so there is no endless
    // loop.
    google.answers[create] = () => ({ status: 401 });
    expect((await ask("post", "/contact-center/google/export")).body.code).toBe("GOOGLE_CONTACTS_RECONNECT_REQUIRED");
    expect(google.log.map(({ path }) => path)).toEqual([connections, create, "/token", create]);

    // While the access is renewed, somebody edits the customer.
    google.answers["/token"] = () => async (response) => {
      // The edit falls between the refused attempt and its repetition. The check before each
      // attempt runs after the renewal, so it sees the new number and the outdated contact is not
      // sent again.
      await database.customer.update({ where: { id: customer.id }, data: { phone1: "0700 555 555" } });
      response.end(JSON.stringify({ access_token: "renewed" }));
    };
    expect((await ask("post", "/contact-center/google/export")).body.code).toBe("GOOGLE_CONTACT_CHANGED");

    // The renewal above was stored although the contact was not sent, so the next export comes
    // with this token and the fake Google has to know it.
    google.tokens.add("renewed");
    google.answers[connections] = () => async (response) => {
      // The session is locked while the address book is being read, that is, after the export was
      // admitted but before its first contact goes out.
      await database.userSession.updateMany({ where: { userId: person.id }, data: { appLockedAt: new Date() } });
      response.end("{}");
    };
    expect((await ask("post", "/contact-center/google/export")).body.code).toBe("GOOGLE_CONTACTS_SESSION_CHANGED");
    // Holds for all three exports: none of them has written anything.
    expect(google.people).toEqual([]);
  }));

/**
 * Each entry gives a name, an answer and the expected code. The first repeats one page token for
 * ever. The second adds a letter each time, "nullx" and then "nullxx", so no token comes twice and
 * only the limit on pages can stop it. The redirect ends like a broken line because fetch is told
 * to treat it as an error.
 */
const troubles: [string, GoogleAnswers[string], string][] = [
  ["the same page again", () => ({ body: { nextPageToken: "x" } }), "GOOGLE_CONTACTS_PAGING_INVALID"],
  ["an 11th page", (form) => ({ body: { nextPageToken: `${form.get("pageToken")}x` } }), "GOOGLE_CONTACTS_TOO_LARGE"],
  ["a huge answer", () => (response) => response.end("x".repeat(9 * 2 ** 20)), "GOOGLE_CONTACTS_RESPONSE_TOO_LARGE"],
  ["a refusal", () => ({ status: 403, body: { error: { status: "PERMISSION_DENIED" } } }), "PERMISSION_DENIED"],
  [
    "a redirect",
    () => (response) => response.writeHead(302, { Location: "/token" }).end(),
    "GOOGLE_CONTACTS_UNAVAILABLE",
  ],
  ["a broken line", () => (response) => response.destroy(), "GOOGLE_CONTACTS_UNAVAILABLE"],
];

test.each(troubles)("%s from Google ends the import before anything is written", (_what, answer, code) =>
  whileConnected(async ({ google, ask }) => {
    google.answers[connections] = answer;
    expect((await ask("post", "/contact-center/google/import")).body.code).toBe(code);
    // The fault shows while pages are still being read, and no party may exist by then.
    expect(await database.party.count()).toBe(0);
  }),
);

test("a third exchange at once is refused", () =>
  whileConnected(async ({ google, ask }) => {
    let release = () => {};
    // Keeps both answers waiting until release is called, so that the two imports are surely still
    // running when the third exchange comes.
    const held = new Promise<void>((resolve) => {
      release = resolve;
    });
    google.answers[connections] = () => (response) => held.then(() => response.end("{}"));
    const two = [1, 2].map(() => ask("post", "/contact-center/google/import"));
    // Waits until both requests have reached the fake Google. Without this the export might arrive
    // before the imports have taken their places.
    await expect.poll(() => google.log.length).toBe(2);
    const third = await ask("post", "/contact-center/google/export");
    // Released before the expectations, so that a failing one does not leave the two imports
    // hanging. The third is an export: imports and exports share one limit.
    release();
    expect([third.status, third.body.code]).toEqual([503, "GOOGLE_CONTACTS_BUSY"]);
    expect((await Promise.all(two)).map((answer) => answer.status)).toEqual([200, 200]);
  }));

test("access lasts as long as Google says, is renewed for the same account, and gives way to no other", () =>
  whileConnected(async ({ google, person }) => {
    const { scope } = google;
    // Rounded to whole seconds, since a few milliseconds pass between the reckoning of the expiry
    // and the reading of the clock here.
    const secondsOf = (response: object) =>
      Math.round(
        (Date.parse(validateUnifiedGrant({ access_token: "a", refresh_token: "r", scope, ...response }).expiresAt) -
          Date.now()) /
          1000,
      );
    // A life of 30 seconds is raised to 60, a missing one counts as an hour, and the other
    // spelling with the number as text is understood too.
    expect([{ expires_at: 0, expires_in: 30 }, {}, { expiresIn: "120" }].map(secondsOf)).toEqual([60, 3600, 120]);
    // An answer without a refresh token is accepted for the same account: the new access is stored
    // and the old refresh token stays beside it.
    await connect(google, person, { access_token: "second", refresh_token: undefined });
    const { credentialsCiphertext } = await database.googleContactConnection.findFirstOrThrow({});
    expect(openCredentials(credentialsCiphertext)).toMatchObject({ accessToken: "second", refreshToken: "refresh" });
    expect(credentialsCiphertext).not.toContain("refresh");
    google.account.sub = "another";
    // The stored refresh token belongs to the first account and must not be lent to another, so
    // here the missing one is an error.
    await expect(connect(google, person, { refresh_token: undefined })).rejects.toMatchObject({
      code: "GOOGLE_CONTACTS_OFFLINE_ACCESS_REQUIRED",
    });
    await expect(connect(google, person)).rejects.toMatchObject({ code: "GOOGLE_CONTACTS_ACCOUNT_MISMATCH" });
    // The account is still the wrong one, yet the missing permission is what gets reported: the
    // scopes are checked before the account.
    await expect(connect(google, person, { scope: "openid" })).rejects.toMatchObject({
      code: "GOOGLE_CONTACTS_PERMISSION_REQUIRED",
    });
    // The three refusals have left the first connection in place.
    expect(await status({ actorUserId: person.id })).toMatchObject({ available: true, connected: true });
    expect(await disconnect({ actorUserId: person.id })).toMatchObject({ disconnected: true, count: 1 });
    // What is withdrawn is the refresh token kept from the first grant, not the newer access
    // "second": at Google, revoking a refresh token ends the access that came from it as well.
    expect(google.log.at(-1)).toMatchObject({ path: "/revoke", form: new URLSearchParams({ token: "refresh" }) });
  }));
