// What the outbox takes and what it refuses, through the real database.
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { newPerson } from "../../testing/people.js";
import { openPostOffice } from "../../testing/postOffice.js";
import { enqueue, type NewEmail } from "./email.service.js";
import { decryptJson, encryptJson } from "./emailCrypto.service.js";

// Runs enqueue against the database, and the sealing functions by themselves. Most tests start
// from newLetter, which creates a fresh person with a verified address and a random idempotency
// key, and then change one thing about that letter. Because the recipient is new each time, rows
// can be counted by address without meeting those of another test.
openPostOffice();

// Each row spoils a letter that would otherwise pass, so the code shows which check stopped it.
// Some values sit just past a limit: 192 characters where 191 are allowed, 367 days where 366 are.
// "constructor" is a name that plain objects inherit, so a lookup without Object.hasOwn would find
// it. "one day" gives an invalid date, whose NaN fails the comparison with the furthest date.
test.each<[Partial<NewEmail>, string]>([
  [{ template: "invoice" }, "EMAIL_TEMPLATE_CATEGORY_INVALID"],
  [{ category: "unknown" }, "EMAIL_TEMPLATE_CATEGORY_INVALID"],
  [{ category: "constructor" }, "EMAIL_TEMPLATE_CATEGORY_INVALID"],
  [{ identityKind: "company", legalEntityId: 1 }, "EMAIL_IDENTITY_INVALID"],
  [{ identityKind: "company", category: "test", template: "testEmail" }, "EMAIL_COMPANY_REQUIRED"],
  [{ senderIdentityId: 1 }, "EMAIL_SENDER_INVALID"],
  [{ recipient: "a@b.example\r\nBcc: all@people.example" }, "EMAIL_INVALID"],
  [{ recipientRef: { type: "user", id: 0 } }, "EMAIL_RECIPIENT_REFERENCE_REQUIRED"],
  [{ idempotencyKey: "x".repeat(192) }, "EMAIL_IDEMPOTENCY_REQUIRED"],
  [{ idempotencyKey: "two\nlines" }, "EMAIL_IDEMPOTENCY_REQUIRED"],
  [{ scheduledAt: new Date(Date.now() + 367 * 86_400_000) }, "EMAIL_SCHEDULE_INVALID"],
  [{ scheduledAt: "one day" }, "EMAIL_SCHEDULE_INVALID"],
  [{ recipient: "stranger@people.example" }, "EMAIL_EMAIL_UNVERIFIED"],
  [{ category: "product", template: "product-update" }, "EMAIL_PREFERENCE_DISABLED"],
  [{ category: "invoice", template: "invoice" }, "EMAIL_CUSTOMER_REQUIRED"],
])("a letter with %o is refused with %s, and nothing is stored", async (wrong, code) => {
  const letter = await newLetter();
  await expect(enqueue({ ...letter, ...wrong })).rejects.toMatchObject({ code });
  expect(await database.emailMessage.count({ where: { recipientEmail: letter.recipient } })).toBe(0);
});

test("an occasion told of twice makes one letter, also within a transaction that began before the other", async () => {
  const letter = await newLetter();
  const [late, first] = await database.$transaction(async (transaction) => {
    // From here on the transaction sees the database as it is now.
    await transaction.user.count();
    // Without the transaction as its client this letter is stored outside it, after the snapshot
    // was taken. The next insert then meets the unique key, and a plain read would not show the
    // row that caused it.
    const stored = await enqueue(letter);
    return [await enqueue({ ...letter, payload: { name: "Other" } }, transaction), stored];
  });
  // The differing payload does not matter: recipient, category and identity decide whether it is
  // the same letter.
  expect(late).toEqual({ ...first, duplicate: true });
  const other = { ...letter, category: "test", template: "testEmail" };
  await expect(enqueue(other)).rejects.toMatchObject({ code: "EMAIL_IDEMPOTENCY_CONFLICT" });
});

test("a letter that belongs to work which fails is gone with it", async () => {
  const letter = await newLetter();
  const failing = database.$transaction(async (transaction) => {
    // Passing the transaction on is what ties the letter to it; the error below then rolls both
    // back.
    await enqueue(letter, transaction);
    throw new Error("The rest did not work.");
  });
  await expect(failing).rejects.toThrow("The rest did not work.");
  expect(await database.emailMessage.count({ where: { recipientEmail: letter.recipient } })).toBe(0);
});

test("one address gets fifty letters a day, whichever book is open, and those held back do not count", async () => {
  const letter = await newLetter();
  const { id } = await enqueue(letter);
  const row = await database.emailMessage.findUniqueOrThrow({ where: { id } });
  // Two of the 50 copies are suppressed and 48 failed. With the original that makes 1 + 48 = 49
  // that count, so one more letter fits and the next is refused.
  const copies = Array.from({ length: 50 }, (_, index) => ({
    ...row,
    ...{ id: randomUUID(), idempotencyKey: randomUUID(), status: index < 2 ? "suppressed" : "failed" },
  }));
  await database.emailMessage.createMany({ data: copies });
  const again = () => inNewCompany({}, () => enqueue({ ...letter, idempotencyKey: randomUUID() }));
  expect(await again()).toMatchObject({ status: "queued" });
  await expect(again()).rejects.toMatchObject({ status: 429, code: "EMAIL_QUOTA_REACHED" });
});

test("what a letter says opens for that very letter alone, and not when a single sign has changed", async () => {
  const sealed = encryptJson({ link: "secret" }, "message:1");
  expect(decryptJson(sealed, "message:1")).toEqual({ link: "secret" });
  expect(() => decryptJson(sealed, "message:2")).toThrow();
  // Goes through every position of the envelope, so the version and the separators are covered as
  // well as the sealed content.
  for (const index of sealed.split("").keys()) {
    const other = sealed[index] === "A" ? "B" : "A";
    expect(() => decryptJson(sealed.slice(0, index) + other + sealed.slice(index + 1), "message:1")).toThrow();
  }
});

/** To a person with a proven address. */
async function newLetter(): Promise<NewEmail> {
  const { id, organizationId, email } = await newPerson();
  const proven = { email, organizationId, kind: "primary", verifiedAt: new Date() };
  await database.userEmailAddress.create({ data: { userId: id, ...proven } });
  return {
    ...{ organizationId, recipient: email, recipientRef: { type: "user", id } },
    ...{ category: "security", template: "passwordChanged", idempotencyKey: randomUUID() },
  };
}
