// Names and addresses in the directory: nobody gets another's, and nobody loses their own.
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";
import { ensureForUser, loginAliasUserId, renameUsername, reserveForNewUser } from "./globalIdentity.service.js";
import { claimVerifiedEmail } from "./identityEmails.service.js";
import { findUserByProvider, linkProvider, unlinkProvider } from "./identityProviders.service.js";

/**
 * Runs the identity services against the directory itself and checks who ends up holding a
 * username, an address or a provider account. Each test makes its own people, and random parts in
 * names, addresses and subjects keep it apart from rows left by other tests or earlier runs.
 * Refusals are checked by their error code, not by their wording.
 */
const unique = randomUUID().slice(0, 8);

// The order of the rows matters: the first takes the plain name, so the second, with the same part
// before the @, must get eight hex digits added. "admin" gets them even without a rival, and "+++"
// leaves no usable letters and falls back to "user", with or without digits.
test.each([
  { email: `José.Pérez${unique}@a.example`, username: new RegExp(`^jose\\.perez${unique}$`) },
  { email: `jose.perez${unique}@b.example`, username: new RegExp(`^jose\\.perez${unique}\\.[0-9a-f]{8}$`) },
  { email: `admin@${unique}.example`, username: /^admin\.[0-9a-f]{8}$/ },
  { email: `+++@${unique}.example`, username: /^user(\.[0-9a-f]{8})?$/ },
])("$email becomes $username", async ({ email, username }) => {
  const { username: given, alias } = await reserveForNewUser({ name: "A Person", email });
  expect(given).toMatch(username);
  expect(alias).toBe(`${given}@kelo.local`);
});

test("an address that somebody has refuses a new user, and only marks an old one", async () => {
  const email = `${randomUUID()}@people.example`;
  await reserveForNewUser({ name: "First", email });
  await expect(reserveForNewUser({ name: "Second", email })).rejects.toMatchObject({ code: "EMAIL_UNAVAILABLE" });
  // This person exists locally with an address that the first reservation holds. ensureForUser
  // then publishes the identity without claiming the address and reports the conflict, while
  // claiming it outright is still refused.
  const person = await newPerson({ user: { email } });
  expect(await ensureForUser(person)).toMatchObject({ emailConflict: true });
  await expect(claimVerifiedEmail(person, email)).rejects.toMatchObject({ code: "EMAIL_UNAVAILABLE" });
});

test("after a new name the old one still signs in, stays taken, and can be had back", async () => {
  const [person, other] = await Promise.all([newPerson(), newPerson()]);
  const { username: oldName, alias: oldAlias } = await ensureForUser(person);
  const newName = `new-${unique}`;
  const { alias } = await renameUsername(person.id, newName.toUpperCase());
  // Both aliases lead to the same person because a rename adds a claim for the new alias and
  // leaves the old claim in place. That is also why the old name can be taken back below.
  expect([await loginAliasUserId(oldAlias), await loginAliasUserId(alias)]).toEqual([person.id, person.id]);
  expect((await clientAt().post("/auth/login", { email: oldAlias, password: testPassword })).status).toBe(200);
  await expect(renameUsername(other.id, newName)).rejects.toMatchObject({ code: "USERNAME_UNAVAILABLE" });
  await expect(renameUsername(other.id, "Support")).rejects.toMatchObject({ code: "USERNAME_UNAVAILABLE" });
  await expect(renameUsername(other.id, "-x")).rejects.toMatchObject({ code: "USERNAME_INVALID" });
  expect(await renameUsername(person.id, oldName)).toMatchObject({ username: oldName });
});

test("an account at a provider signs in one person, and only a verified one counts", async () => {
  const [person, other] = await Promise.all([newPerson(), newPerson()]);
  const account = {
    provider: "google",
    subject: randomUUID(),
    email: `${randomUUID()}@gmail.example`,
    emailVerified: true,
  };
  // The text "true" is not the boolean true, and must not pass for a verified address.
  const unverified = Object.assign({}, account, { emailVerified: "true" });
  await expect(linkProvider(person, unverified)).rejects.toMatchObject({ code: "PROVIDER_IDENTITY_INVALID" });
  // Both people try to link the same account at once, and either may win. The outcomes are
  // therefore sorted, and the owner is read from the result.
  const links = await Promise.allSettled([person, other].map((user) => linkProvider(user, account)));
  expect(links.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  const owner = links[0]?.status === "fulfilled" ? person : other;
  expect((await findUserByProvider(account))?.id).toBe(owner.id);
  // The calls run one after the other: the first removes the link, the second finds none and
  // answers 0 without failing.
  expect([await unlinkProvider(owner), await unlinkProvider(owner)]).toEqual([1, 0]);
  expect(await findUserByProvider(account)).toBeNull();
});
