// E-mail over HTTP: letters about sign-ins, the trial letter, announcements, and what the provider reports.
import { randomUUID } from "node:crypto";
import { expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";
import { openPostOffice } from "../../testing/postOffice.js";

/**
 * The post office serves the whole file. The tests stay apart because each makes new people and
 * asks only for letters to their addresses.
 */
const { lettersTo } = openPostOffice();

test("a sign-in from a new browser is told to the person once, in the language of that browser", async () => {
  const { email } = await newProvenPerson();
  // A language without a weight counts as 1, so Russian comes before English at 0.5, and the
  // letter must be in Russian.
  const signIn = (userAgent: string) =>
    clientAt({ "User-Agent": userAgent, "Accept-Language": "ru-RU,en;q=0.5" }).post("/auth/login", {
      email,
      password: testPassword,
    });
  const firefox = "Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0";
  expect((await signIn(firefox)).status).toBe(200);
  await signIn(firefox);
  const letters = await lettersTo(email);
  // The list has exactly one subject after two sign-ins, so the second one from the same browser
  // sent nothing.
  expect(letters.map(({ headers }) => headers.subject)).toEqual(["Новый вход в Kelo Rorovi"]);
  expect(letters[0]?.text).toMatch(/Firefox on Linux \(IP [\d.]+\)/);
  // The added digit turns "Firefox/140.0" into "Firefox/140.01". A different User-Agent counts as
  // a new browser, even for the same person at the same address, and brings a second letter.
  await signIn(`${firefox}1`);
  expect(await lettersTo(email)).toHaveLength(2);
});

test("the trial letter goes to the asker's own proven address and to nobody else", async () => {
  const { email, authorization } = await newProvenPerson({ role: "owner" });
  const client = clientAt(authorization);
  const elsewhere = await client.post("/admin/email/test", { recipient: "friend@people.example" });
  expect(elsewhere.status).toBe(400);
  // The address is compared without regard to capitals. The 202 says that the letter was accepted,
  // and the next check that it arrived.
  expect((await client.post("/admin/email/test", { recipient: email.toUpperCase() })).status).toBe(202);
  expect((await lettersTo(email)).map(({ headers }) => headers.subject)).toEqual(["Kelo Rorovi test email"]);
  // The cashier is refused for lack of the right, with 403, whereas the owner's wrong recipient
  // above gave 400.
  const cashier = clientAt((await newProvenPerson({ role: "cashier" })).authorization);
  expect((await cashier.post("/admin/email/test", { recipient: email })).status).toBe(403);
});

test("an announcement reaches those who want it, once", async () => {
  const [owner, reader] = [await newProvenPerson({ role: "owner" }), await newProvenPerson()];
  const choices = "/settings/me/email-notifications";
  // The text "yes" is refused and not taken for true, so nobody is signed up by a careless value.
  const wrong = await clientAt(reader.authorization).patch(choices, { businessAnnouncements: "yes" });
  expect([wrong.status, wrong.body.message]).toEqual([400, "businessAnnouncements must be true or false"]);
  const wanted = await clientAt(reader.authorization).patch(choices, { businessAnnouncements: true });
  // Choosing one kind of letter leaves the other switched off.
  expect(wanted.body).toMatchObject({ businessAnnouncements: true, productUpdates: false });

  // Both calls carry the same key, as when someone presses the button twice.
  const announce = () =>
    clientAt({ ...owner.authorization, "Idempotency-Key": "stocktaking-2026" }).post("/admin/email/announcement", {
      template: "maintenance-notice",
      payload: { title: "Closed on Friday", when: "2026-03-06" },
    });
  // Only the reader is considered. The owner never asked for announcements, and sending one does
  // not change that.
  expect((await announce()).body).toMatchObject({ considered: 1, queued: 1, duplicates: 0, failed: 0 });
  // The repeat does not just return the first answer: it looks at the recipients again and counts
  // the reader as a duplicate.
  expect((await announce()).body).toMatchObject({ queued: 0, duplicates: 1 });
  const [letter] = await lettersTo(reader.email);
  expect(letter?.text).toContain("Closed on Friday");
  expect(letter?.headers["list-unsubscribe"]).toBe("<http://localhost:5001/settings/notifications/email>");
  expect(await lettersTo(owner.email)).toEqual([]);
});

test("only the provider reports what became of letters", async () => {
  // Without an argument no Authorization header is sent at all, while ":" sends an empty name with
  // an empty password. The two cases are tried separately.
  const report = (credentials?: string, body = {}) => {
    const basic = `Basic ${Buffer.from(credentials ?? "").toString("base64")}`;
    return clientAt(credentials === undefined ? {} : { Authorization: basic }).post("/email/webhooks/postmark", body);
  };
  // This runs before the name and password are set, so that empty credentials do not pass as equal
  // to settings that are absent.
  expect((await report(":")).status).toBe(401);
  vi.stubEnv("EMAIL_POSTMARK_WEBHOOK_USERNAME", "postmark");
  vi.stubEnv("EMAIL_POSTMARK_WEBHOOK_PASSWORD", "secret");
  expect([(await report()).status, (await report("postmark:wrong")).status]).toEqual([401, 401]);

  const { id, email, organizationId } = await newProvenPerson();
  // One random id serves as the row's id, its idempotency key and the provider's message id, so
  // the reports below can name the letter through MessageID.
  const row = { id: randomUUID(), organizationId, recipientEmail: email, recipientRefType: "user", recipientRefId: id };
  const sent = { identityKind: "platform", category: "security", template: "welcome", payloadCiphertext: "" };
  await database.emailMessage.create({
    data: {
      ...row,
      ...sent,
      idempotencyKey: row.id,
      status: "sent",
      nextAttemptAt: new Date(),
      providerMessageId: row.id,
    },
  });
  const bounce = { RecordType: "Bounce", MessageID: row.id, Email: email };
  // The two reports differ only in TypeCode. Code 2 is accepted but leaves the address usable,
  // while code 1 matches the letter and puts the address on the suppression list.
  expect((await report("postmark:secret", { ...bounce, TypeCode: 2 })).body).toEqual({
    accepted: true,
    matched: false,
  });
  expect(await database.emailSuppression.count({ where: { email } })).toBe(0);
  expect((await report("postmark:secret", { ...bounce, TypeCode: 1 })).body).toEqual({ accepted: true, matched: true });
  expect(await database.emailSuppression.count({ where: { email } })).toBe(1);
});

/**
 * Adds a verified primary address to a new person. The address row repeats the person's e-mail and
 * organization, so both must come from the same person. The person is returned unchanged, with the
 * authorization that the tests sign their requests with.
 */
async function newProvenPerson(options = {}) {
  const person = await newPerson(options);
  const proven = {
    email: person.email,
    organizationId: person.organizationId,
    kind: "primary",
    verifiedAt: new Date(),
  };
  await database.userEmailAddress.create({ data: { userId: person.id, ...proven } });
  return person;
}
