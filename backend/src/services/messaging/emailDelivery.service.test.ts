// What becomes of letters on their way: through a real mail server, and providers that refuse, fail or fall silent.
import { randomUUID } from "node:crypto";
import { createServer } from "node:http";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { listenOnFreePort } from "../../testing/connections.js";
import { newPerson } from "../../testing/people.js";
import { openPostOffice } from "../../testing/postOffice.js";
import { withRestoreBarrier } from "../backup/deliveryRestoreBarrier.service.js";
import { enqueue } from "./email.service.js";
import { decryptJson, encryptJson } from "./emailCrypto.service.js";
import { processDueBatch, recordProviderFeedback } from "./emailDelivery.service.js";
import { sendPlatform } from "./emailTransport.service.js";

/**
 * Follows letters from enqueue through processDueBatch to a mail server or to a local web server
 * that plays Postmark, Gmail and Google's token service. A test lays its answers ready before it
 * sends, and afterwards reads the stored message, its events and the recorded questions. Both
 * lists are shared by the tests, so each test that uses them has to take out what it caused.
 * Letters come from queueLetter, while historyOf turns the events into short strings to compare.
 */
const { lettersTo, refuse } = openPostOffice();

/** Stands for the providers that are asked over the web: answers what the test has laid ready, and keeps the questions. */
const questions: { path: string; authorization?: string; body: string }[] = [];
const answers: { status: number; body?: object }[] = [];
/**
 * Not an HTTP status but a mark for the server below, which then drops the connection without a
 * word.
 */
const silence = 0;
const provider = createServer(async (request, response) => {
  let body = "";
  for await (const chunk of request) body += chunk;
  // Noted before the answer is chosen, so that a question met with silence can be examined too.
  questions.push({ path: String(request.url), authorization: request.headers.authorization, body });
  // With nothing laid ready the answer is 200 and an empty object.
  const { status, body: answer = {} } = answers.shift() ?? { status: 200 };
  if (status === silence) return response.destroy();
  response.writeHead(status, { "Content-Type": "application/json" }).end(JSON.stringify(answer));
});

// All three services share one address, so answers are handed out in the order of the requests,
// whatever their path. The port is known once the server listens, which is why the variables are
// set here.
beforeAll(async () => {
  const address = `http://127.0.0.1:${await listenOnFreePort(provider)}`;
  vi.stubEnv("EMAIL_POSTMARK_API_URL", address);
  vi.stubEnv("EMAIL_GMAIL_API_URL", address);
  vi.stubEnv("EMAIL_GOOGLE_TOKEN_URL", address);
  vi.stubEnv("GOOGLE_EMAIL_OAUTH_CLIENT_ID", "us");
  vi.stubEnv("GOOGLE_EMAIL_OAUTH_CLIENT_SECRET", "only-for-tests");
});
afterAll(() => {
  vi.unstubAllEnvs();
  provider.close();
});

test("a letter arrives in the reader's language, with the headers by which it can be followed", async () => {
  const { id, recipient } = await queueLetter({ language: "fa-AF" });
  // No batch is run by hand here: by the time lettersTo answers, the letter has been sent, as the
  // history below shows.
  const [letter, ...others] = await lettersTo(recipient);
  expect(others).toEqual([]);
  expect(letter).toMatchObject({ account: "books@mail.example", from: "books@mail.example" });
  expect(letter?.headers).toMatchObject({
    from: "Kelo Rorovi <books@mail.example>",
    subject: "رمز Kelo Rorovi شما تغییر کرد",
    "x-kelo-message-id": id,
  });
  expect(letter?.html).toContain('dir="rtl"');
  expect(await historyOf(id)).toEqual(["queued", "sending", "sent smtp"]);
});

// A 5xx reply from a mail server is final, a 4xx reply is temporary. A connection that breaks off
// tells nothing about the letter and is tried again as well.
test.each([
  { answer: "550 nobody here", status: "failed", errorCategory: "permanent_rejection" },
  { answer: "451 come back later", status: "retrying", errorCategory: "provider_unavailable" },
  { answer: "hang up", status: "retrying", errorCategory: "delivery_error" },
])("a server that answers '$answer' leaves the letter $status", async ({ answer, ...outcome }) => {
  const { id, recipient } = await queueLetter();
  refuse(recipient, answer);
  await processDueBatch();
  const message = await database.emailMessage.findUniqueOrThrow({ where: { id } });
  // The attempt is counted in all three cases, and the worker has let go of the letter, without
  // which a retry could not be picked up in the ordinary way.
  expect(message).toMatchObject({ ...outcome, attemptCount: 1, workerId: null });
  const waits = message.nextAttemptAt.getTime() - Date.now();
  // The first retry is due after about a minute, with some leeway on both sides. For a letter that
  // failed, the time must lie outside this window.
  expect(waits > 55_000 && waits < 72_000).toBe(outcome.status === "retrying");
});

test("two workers send a letter once, and one whose worker died is never sent again", async () => {
  const [first, second] = [await queueLetter(), await queueLetter()];
  // Puts the letter in the state that a worker leaves when it dies while sending: claimed, with a
  // lease that ran out a millisecond ago. Written straight to the row, this adds no event, so
  // "sending" is absent from the history below.
  await database.emailMessage.update({
    where: { id: second.id },
    data: { status: "sending", workerId: "dead", leaseUntil: new Date(Date.now() - 1) },
  });
  await Promise.all([processDueBatch(), processDueBatch()]);
  expect(await lettersTo(first.recipient)).toHaveLength(1);
  expect(await lettersTo(second.recipient)).toHaveLength(0);
  // Nobody can tell whether the mail server had already taken the letter, so it ends as failed and
  // does not risk arriving twice.
  expect(await historyOf(second.id)).toEqual(["queued", "failed unknown_delivery"]);
});

test("a letter stays when its reader has left, and waits while the database is being restored", async () => {
  const { id, recipient, userId } = await queueLetter();
  // The letter is due, yet the batch takes nothing while the barrier is up. The history below has
  // one "sending", which shows that no attempt was begun here.
  const during = await withRestoreBarrier(database, () => processDueBatch());
  expect(during).toMatchObject({ processed: 0, deferred: true });
  // The person could receive mail when the letter was queued, so this proves that eligibility is
  // examined again at the time of sending.
  await database.user.update({ where: { id: userId }, data: { isActive: false } });
  expect(await lettersTo(recipient)).toEqual([]);
  expect(await historyOf(id)).toEqual(["queued", "sending", "suppressed user_not_found"]);
});

test("whoever complains gets no more letters", async () => {
  const { id, recipient, letter } = await queueLetter();
  await lettersTo(recipient);
  // The provider's id is on the message once it has been sent, hence the call to lettersTo before
  // this.
  const { providerMessageId } = await database.emailMessage.findUniqueOrThrow({ where: { id } });
  const tell = (type: string) => recordProviderFeedback({ providerMessageId, recipient, type });
  expect(await tell("delivered")).toMatchObject({ matched: true, status: "delivered" });
  expect(await tell("delivered")).toMatchObject({ matched: true });
  expect(await tell("complaint")).toMatchObject({ status: "bounced" });
  // The first three events are queued, sending and sent. "delivered" was reported twice but stands
  // here once, and a complaint still changes a letter that was already delivered.
  expect((await historyOf(id)).slice(3)).toEqual(["delivered", "bounced complaint"]);
  // The new key makes this another occasion, not a duplicate. The letter is stored, but as
  // suppressed, so enqueue does not throw.
  expect(await enqueue({ ...letter, idempotencyKey: randomUUID() })).toMatchObject({ status: "suppressed" });
  // The id alone is not enough: feedback that names a different recipient finds no letter.
  expect(await recordProviderFeedback({ providerMessageId, recipient: "a@b.example", type: "complaint" })).toEqual({
    matched: false,
  });
});

test("a company writes from its own mailbox, whose access is renewed on the way and kept sealed", () =>
  inNewCompany({}, async ({ organizationId, legalEntityId, actorUserId }) => {
    const address = "sales@company.example";
    // Has to be the same text that the delivery uses to open the configuration, since sealed
    // content does not open under another purpose.
    const purpose = `identity:${legalEntityId}:${address}`;
    // The expiry lies in the past, which forces a renewal before the letter can go out.
    const expired = {
      provider: "google",
      accessToken: "old",
      refreshToken: "renew",
      expiresAt: "2020-01-01T00:00:00Z",
    };
    const now = new Date();
    const identity = await database.emailSendingIdentity.create({
      data: {
        ...{ organizationId, legalEntityId, address, displayName: "Azizi, Sons", provider: "google", isDefault: true },
        ...{ configCiphertext: encryptJson(expired, purpose), verifiedAt: now, connectionCheckedAt: now },
      },
    });
    const proven = { kind: "primary", email: "owner@company.example", organizationId, verifiedAt: now };
    await database.userEmailAddress.create({ data: { userId: actorUserId, ...proven } });
    const letter = {
      ...{ organizationId, legalEntityId, recipient: proven.email, idempotencyKey: randomUUID() },
      ...{ category: "test", template: "testEmail", identityKind: "company" as const },
      recipientRef: { type: "user" as const, id: actorUserId },
    };
    // Naming an author brings in the check of sending rights, which this person does not pass. It
    // comes before the letter is stored, so the same idempotency key is still free for the call
    // below, where nobody is named and the check is left out.
    await expect(enqueue({ ...letter, actorUserId })).rejects.toMatchObject({
      code: "EMAIL_SENDER_PERMISSION_REQUIRED",
    });

    const { id } = await enqueue(letter);
    // The order matters: the first answer goes to the request for a new token, the second to the
    // sending itself.
    answers.push({ status: 200, body: { access_token: "new", expires_in: 10 } }, { status: 200, body: { id: "g1" } });
    await processDueBatch();
    expect(await historyOf(id)).toEqual(["queued", "sending", "sent google"]);
    // Taking the questions out also leaves the list empty for the next test.
    const [renewal, sending] = questions.splice(0);
    expect(renewal?.body).toContain("refresh_token=renew");
    expect(sending).toMatchObject({ path: "/gmail/v1/users/me/messages/send", authorization: "Bearer new" });
    // Gmail takes the whole message as base64url in "raw". The name needs its quotes there,
    // because the comma would otherwise split it into two senders.
    const raw = Buffer.from(JSON.parse(String(sending?.body)).raw, "base64url").toString();
    expect(raw).toContain(`From: "Azizi, Sons" <${address}>`);
    const { configCiphertext } = await database.emailSendingIdentity.findUniqueOrThrow({ where: { id: identity.id } });
    // Google's answer held no new refresh token, so the old one must survive the renewal; without
    // it the next one would be impossible.
    expect(decryptJson(String(configCiphertext), purpose)).toMatchObject({ accessToken: "new", refreshToken: "renew" });
  }));

// A refused token, a server error or silence sends a security letter on to the second provider. A
// 422 is about the letter itself and ends the matter with an error.
test.each([
  { status: 401, category: "security", outcome: "smtp" },
  { status: 500, category: "security", outcome: "smtp" },
  { status: 422, category: "security", outcome: "POSTMARK_422" },
  { status: silence, category: "security", outcome: "smtp" },
  // It may have been taken all the same, and nobody wants the same report twice.
  { status: silence, category: "report", outcome: "fetch failed" },
])("when Postmark answers $status, a letter of $category ends with $outcome", async ({ category, status, outcome }) => {
  answers.push({ status });
  // Handed over as an argument, so the choice of providers does not touch the environment of other
  // tests.
  const environment = {
    ...process.env,
    EMAIL_PROVIDER: "Postmark",
    EMAIL_FAILOVER_PROVIDER: "smtp",
    EMAIL_POSTMARK_SERVER_TOKEN: "token",
  };
  const words = { to: "me@people.example", subject: "Hello", text: "Hello", html: "Hello" };
  const letter = { ...words, messageId: randomUUID(), category, listUnsubscribeUrl: null };
  // Brings success and failure down to one string: the provider that sent it, or else the error's
  // code, or its message where it has no code, as with "fetch failed".
  const end = await sendPlatform(letter, environment).then(
    (sent) => sent.provider,
    (error) => error.code ?? error.message,
  );
  expect(end).toBe(outcome);
  // The first question is the one to Postmark. Links in security letters must not be rewritten for
  // tracking, while for the report the field is left out.
  const { TrackLinks } = JSON.parse(questions.splice(0)[0]?.body ?? "");
  expect(TrackLinks).toBe(category === "security" ? "None" : undefined);
});

/** A letter about an account, on its way to a person with a proven address. */
async function queueLetter(payload = {}) {
  const { id: userId, organizationId, email: recipient } = await newPerson();
  const proven = { email: recipient, organizationId, kind: "primary", verifiedAt: new Date() };
  await database.userEmailAddress.create({ data: { userId, ...proven } });
  const letter = {
    ...{ organizationId, recipient, recipientRef: { type: "user" as const, id: userId } },
    ...{ category: "security", template: "passwordChanged", payload, idempotencyKey: randomUUID() },
  };
  // The letter itself is returned too, so that a test can enqueue it again under another key.
  return { ...(await enqueue(letter)), recipient, userId, letter };
}

async function historyOf(messageId: string): Promise<string[]> {
  const events = await database.emailDeliveryEvent.findMany({ where: { messageId }, orderBy: { id: "asc" } });
  // Empty parts drop out, so a plain step reads "queued" and one with a provider "sent smtp".
  return events.map(({ status, errorCategory, providerCode }) =>
    [status, errorCategory, providerCode].filter(Boolean).join(" "),
  );
}
