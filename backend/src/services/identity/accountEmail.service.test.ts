// Proving addresses and recovering a password, with the letters as a person gets them: what each link opens, and when it stops.
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";
import { appAddress, openPostOffice } from "../../testing/postOffice.js";
import { getStatus, removeEmail, verifyEmail } from "./accountEmail.service.js";
import { changeEmail, resendVerification } from "./emailVerification.service.js";
import { requestPasswordReset, resetPassword } from "./passwordRecovery.service.js";

/**
 * The tests rely on `linksTo` giving the links of one address oldest first.
 */
const { lettersTo, linksTo } = openPostOffice();

test("a new sign-in address counts once its own link is opened, and earlier links stop there", async () => {
  const { id, email: oldEmail } = await newPerson();
  const [mistaken, email] = [newAddress(), newAddress()];
  await changeEmail(id, { kind: "Primary", email: mistaken }, {});
  // Other capitals and outer spaces still mean the same kind and address. This request replaces
  // the first one, so a single change is pending below.
  await changeEmail(id, { kind: "primary", email: ` ${email.toUpperCase()} ` }, {});
  expect(await getStatus(id)).toMatchObject({
    primaryEmail: { email: oldEmail, verified: false },
    pendingEmailChanges: [{ kind: "primary", email }],
  });

  const [first, second] = [await linksTo(mistaken), await linksTo(email)].map(([link]) => link);
  // The token stands behind the `#`, a part of the address that browsers do not send to the
  // server.
  expect(second).toMatch(new RegExp(`^${appAddress}/verify-email#token=[\\w-]{43}$`));
  // Tried before the second link is opened, so the refusal comes from the newer request and not
  // from a finished change.
  await expect(verifyEmail(tokenOf(first))).rejects.toMatchObject({ status: 409 });
  expect(await verifyEmail(tokenOf(second))).toMatchObject({ email, changeAlertQueued: true });
  await expect(verifyEmail(tokenOf(second))).rejects.toMatchObject({ status: 409 });
  expect(await changeEmail(id, { kind: "primary", email }, {})).toEqual({ ok: true, alreadyVerified: true });
  // Only the address has changed: the old password signs in with the new one.
  expect((await clientAt().post("/auth/login", { email, password: testPassword })).status).toBe(200);
});

test("nobody proves an address that somebody else has, not even by waiting for the other to take it", async () => {
  const [person, other] = await Promise.all([newPerson(), newPerson()]);
  const taken = changeEmail(person.id, { kind: "recovery", email: other.email }, {});
  await expect(taken).rejects.toMatchObject({ code: "EMAIL_UNAVAILABLE" });
  await expect(changeEmail(person.id, { kind: "recovery", email: "me@kelo.local" }, {})).rejects.toMatchObject({
    code: "IDENTITY_ALIAS_NOT_MAILBOX",
  });

  const email = newAddress();
  await changeEmail(person.id, { kind: "recovery", email }, {});
  // Both requests are accepted, because asking for a free address does not reserve it. Opening the
  // link decides.
  await changeEmail(other.id, { kind: "recovery", email }, {});
  // Either link may win the race, so the outcomes are sorted before they are compared: one is
  // fulfilled, one rejected.
  const outcomes = await Promise.allSettled((await linksTo(email)).map((link) => verifyEmail(tokenOf(link))));
  expect(outcomes.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
});

test("a reset link goes to proven addresses alone, sets one password, and ends every session", async () => {
  const person = await newPerson();
  const recovery = `josé.${randomUUID()}@people.example`;
  // The sign-in address is not proven yet. The request still succeeds, so the caller is not told
  // that no letter went out.
  await requestPasswordReset(person.email, {});
  expect(await lettersTo(person.email)).toEqual([]);

  await changeEmail(person.id, { kind: "recovery", email: recovery }, {});
  await verifyEmail(tokenOf((await linksTo(recovery))[0]));
  // Without its accent this is a different address. If it were taken for the same one, a further
  // letter to the recovery address would show up in `others`.
  await requestPasswordReset(recovery.replace("é", "e"), {});
  await requestPasswordReset(recovery, {});
  await requestPasswordReset(recovery.toUpperCase(), {});
  // Three links are expected: the skipped one proved the address, and the two resets come from the
  // exact and the upper-case spelling.
  const [, older, latest, ...others] = await linksTo(recovery);
  expect(others).toEqual([]);

  const reset = (link: string | undefined) => resetPassword({ token: tokenOf(link), password: "Another-Horse-8" });
  // Refused while the latest link is still unused, so it is the newer request that ends the older
  // link.
  await expect(reset(older)).rejects.toMatchObject({ status: 409 });
  // The same link is used twice at the same moment, and only one use may set the password.
  const results = await Promise.allSettled([reset(latest), reset(latest)]);
  expect(results.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  expect((await lettersTo(recovery)).at(-1)?.headers.subject).toBe("Your Kelo Rorovi password was changed");
  // This authorization dates from before the reset, so 401 shows that the earlier session has
  // ended.
  expect((await clientAt(person.authorization).get("/auth/me")).status).toBe(401);
});

test("a link dies with the address to which it went, and with a letter that could not leave", async () => {
  const { id, organizationId } = await newPerson();
  const email = newAddress();
  await changeEmail(id, { kind: "recovery", email }, {});
  await verifyEmail(tokenOf((await linksTo(email))[0]));
  await requestPasswordReset(email, {});
  const [, link] = await linksTo(email);
  // The reset link has not been used yet. Removing the address it went to is what makes it fail.
  await removeEmail(id, "recovery");
  const late = resetPassword({ token: tokenOf(link), password: "Another-Horse-8" });
  await expect(late).rejects.toMatchObject({ status: 409 });

  // Written straight into the table, so that the next letter to this address is refused. The
  // refused change must leave nothing pending.
  await database.emailSuppression.create({ data: { organizationId, email, reason: "hard_bounce" } });
  const refused = changeEmail(id, { kind: "recovery", email }, {});
  await expect(refused).rejects.toMatchObject({ code: "EMAIL_SUPPRESSED" });
  expect(await getStatus(id)).toMatchObject({ recoveryEmail: null, pendingEmailChanges: [] });
});

test("an account from before addresses were proven can prove the one it signs in with", async () => {
  const { id, email } = await newPerson();
  // There is no recovery address to prove, so this resolves without a letter, and the single link
  // below belongs to the primary request.
  await resendVerification(id, "recovery", {});
  await resendVerification(id, "primary", {});
  const links = await linksTo(email);
  expect(links).toHaveLength(1);
  await verifyEmail(tokenOf(links[0]));
  expect(await getStatus(id)).toMatchObject({ primaryEmail: { email, verified: true }, passwordRecoveryEnabled: true });
  expect((await database.user.findUniqueOrThrow({ where: { id } })).email).toBe(email);
});

/**
 * A random address for each call keeps the letters of one test out of what another one reads.
 */
function newAddress(): string {
  return `${randomUUID()}@people.example`;
}

/**
 * `slice(1)` drops the `#`, which would otherwise become part of the name: `#token=abc` would be
 * read as the key `#token`, and the result would be null. A missing link becomes the text
 * "undefined", which `new URL` rejects, so a letter that never came fails the test here.
 */
function tokenOf(link: string | undefined): string | null {
  return new URLSearchParams(new URL(String(link)).hash.slice(1)).get("token");
}
