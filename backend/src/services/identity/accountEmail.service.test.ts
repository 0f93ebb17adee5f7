// Proving addresses and recovering a password, with the letters as a person gets them: what each link opens, and when it stops.
import { randomUUID } from "node:crypto";
import { afterAll, expect, test } from "vitest";
import { database } from "../../database.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";
import { getStatus, removeEmail, verifyEmail } from "./accountEmail.service.js";
import { changeEmail, resendVerification } from "./emailVerification.service.js";
import { requestPasswordReset, resetPassword } from "./passwordRecovery.service.js";
import type { SecurityLetter } from "./securityMail.js";

const { KELO_APP_BASE_URL } = process.env;
process.env.KELO_APP_BASE_URL = "http://localhost:5001/books";
afterAll(() => Object.assign(process.env, { KELO_APP_BASE_URL }));

test("a new sign-in address counts once its own link is opened, and earlier links stop there", async () => {
  const { id, email: oldEmail } = await newPerson();
  const post = postOffice();
  const email = newAddress();
  await changeEmail(id, { kind: "Primary", email: newAddress() }, post);
  await changeEmail(id, { kind: "primary", email: ` ${email.toUpperCase()} ` }, post);
  expect(await getStatus(id)).toMatchObject({
    primaryEmail: { email: oldEmail, verified: false },
    pendingEmailChanges: [{ kind: "primary", email }],
  });

  const [first = "", second = ""] = post.links();
  expect(second).toMatch(/^http:\/\/localhost:5001\/verify-email#token=[\w-]{43}$/);
  await expect(verifyEmail(tokenOf(first))).rejects.toMatchObject({ status: 409 });
  expect(await verifyEmail(tokenOf(second), post.mail)).toMatchObject({ email, changeAlertQueued: true });
  await expect(verifyEmail(tokenOf(second))).rejects.toMatchObject({ status: 409 });
  expect(await changeEmail(id, { kind: "primary", email }, post)).toEqual({ ok: true, alreadyVerified: true });
  expect((await clientAt().post("/auth/login", { email, password: testPassword })).status).toBe(200);
});

test("nobody proves an address that somebody else has, not even by waiting for the other to take it", async () => {
  const [person, other] = await Promise.all([newPerson(), newPerson()]);
  const post = postOffice();
  const taken = changeEmail(person.id, { kind: "recovery", email: other.email }, post);
  await expect(taken).rejects.toMatchObject({ code: "EMAIL_UNAVAILABLE" });
  await expect(changeEmail(person.id, { kind: "recovery", email: "me@kelo.local" }, post)).rejects.toMatchObject({
    code: "IDENTITY_ALIAS_NOT_MAILBOX",
  });

  const email = newAddress();
  await changeEmail(person.id, { kind: "recovery", email }, post);
  await changeEmail(other.id, { kind: "recovery", email }, post);
  const outcomes = await Promise.allSettled(post.links().map((link) => verifyEmail(tokenOf(link))));
  expect(outcomes.filter(({ status }) => status === "fulfilled")).toHaveLength(1);
});

test("a reset link goes to proven addresses alone, sets one password, and ends every session", async () => {
  const person = await newPerson();
  const post = postOffice();
  const recovery = `josé.${randomUUID()}@people.example`;
  await requestPasswordReset(person.email, post);
  expect(post.letters).toEqual([]);

  await changeEmail(person.id, { kind: "recovery", email: recovery }, post);
  await verifyEmail(tokenOf(post.links()[0]));
  await requestPasswordReset(recovery.replace("é", "e"), post);
  await requestPasswordReset(recovery, post);
  await requestPasswordReset(recovery.toUpperCase(), post);
  const [, older, latest, ...others] = post.links();
  expect(others).toEqual([]);

  const reset = (link: string | undefined) =>
    resetPassword({ token: tokenOf(link), password: "Another-Horse-8" }, post.mail);
  await expect(reset(older)).rejects.toMatchObject({ status: 409 });
  const results = await Promise.allSettled([reset(latest), reset(latest)]);
  expect(results.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  expect(post.letters.at(-1)).toMatchObject({ template: "passwordChanged", recipient: recovery });
  expect((await clientAt(person.authorization).get("/auth/me")).status).toBe(401);
});

test("a link dies with the address to which it went, and with a letter that could not leave", async () => {
  const { id } = await newPerson();
  const post = postOffice();
  const email = newAddress();
  await changeEmail(id, { kind: "recovery", email }, post);
  await verifyEmail(tokenOf(post.links()[0]));
  await requestPasswordReset(email, post);
  await removeEmail(id, "recovery");
  const late = resetPassword({ token: tokenOf(post.links()[1]), password: "Another-Horse-8" });
  await expect(late).rejects.toMatchObject({ status: 409 });

  const refused = changeEmail(id, { kind: "recovery", email }, postOffice("suppressed"));
  await expect(refused).rejects.toMatchObject({ code: "EMAIL_SUPPRESSED" });
  expect(await getStatus(id)).toMatchObject({ recoveryEmail: null, pendingEmailChanges: [] });
});

test("an account from before addresses were proven can prove the one it signs in with", async () => {
  const { id, email } = await newPerson();
  const post = postOffice();
  await resendVerification(id, "recovery", post);
  await resendVerification(id, "primary", post);
  expect(post.letters).toMatchObject([{ recipient: email, template: "verifyEmail" }]);
  await verifyEmail(tokenOf(post.links()[0]));
  expect(await getStatus(id)).toMatchObject({ primaryEmail: { email, verified: true }, passwordRecoveryEnabled: true });
  expect((await database.user.findUniqueOrThrow({ where: { id } })).email).toBe(email);
});

/** Takes the letters as the outbox will, and keeps them to be read. */
function postOffice(status = "queued") {
  const letters: SecurityLetter[] = [];
  const enqueue = async (letter: SecurityLetter) => {
    letters.push(letter);
    return { id: randomUUID(), status };
  };
  const links = () => letters.flatMap(({ payload }) => payload.verifyUrl ?? payload.resetUrl ?? []);
  return { letters, links, mail: { assertPlatformReady: () => undefined, enqueue } };
}

function newAddress(): string {
  return `${randomUUID()}@people.example`;
}

function tokenOf(link: string | undefined): string | null {
  return new URLSearchParams(new URL(String(link)).hash.slice(1)).get("token");
}
