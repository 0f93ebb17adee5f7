// Administering users, as it should work, and as somebody with the right to it might abuse it.
import { expect, test } from "vitest";
import type { User } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { clientAt } from "../../testing/clients.js";
import { newPerson, testPassword } from "../../testing/people.js";

/**
 * Sent along with every change to users here, so that a refusal is about rights and not about a
 * missing confirmation of the password.
 */
const proof = { reauthPassword: testPassword };
const takenOver = { ...proof, password: "Taken-Over-2026" };

/** With which an owner has signed in since an older version. */
const formerAddress = "ahmad@owner.kelo";

/** May manage users, and little else. */
const newManager = (organizationId?: number) =>
  newPerson({ role: "office", privileges: ["users.manage", "dashboard.view"], organizationId });

// The manager may administer users as such, but not those who can do more than he can. Otherwise
// each of these routes would be a way to take over a stronger account.
test("nobody gets into the owner's account, or another with more rights, by managing users", async () => {
  const [manager, owner, accountant] = await Promise.all([newManager(), newPerson({ role: "owner" }), newPerson()]);
  const client = clientAt(manager.authorization);
  // Every part of this new user is valid, and the privilege is one the manager holds himself. It
  // is refused nevertheless: the power to manage users can't be passed on by him.
  const grant = { ...proof, role: "cashier", privileges: ["users.manage"], name: "Friend", password: testPassword };
  const attempts = await Promise.all([
    ...[owner, accountant].flatMap(({ id }) => [
      client.post(`/settings/users/${id}/invite-link`, proof),
      client.post(`/settings/users/${id}/password-reset-link`, proof),
      client.post(`/settings/users/${id}/mfa-reset-link`, proof),
      client.put(`/settings/users/${id}`, takenOver),
      client.delete(`/settings/users/${id}`, proof),
    ]),
    // An owner's rights for oneself, and a friend with the same power.
    client.put(`/settings/users/${manager.id}`, { ...proof, role: "owner" }),
    client.post("/settings/users", grant),
  ]);
  // Five attempts on each of two accounts, and the last two, make twelve.
  expect(attempts.map(({ status }) => status)).toEqual(Array(12).fill(403));
  const unchanged = await database.user.findMany({ where: { id: { in: [owner.id, accountant.id] } } });
  // Both accounts are compared with the owner's hash, which works because test people start with
  // the same one.
  expect(unchanged.every(({ passwordHash }) => passwordHash === owner.passwordHash)).toBe(true);
});

test("nobody gets more by taking away another's rights, and waiting for them to be given back", async () => {
  const [manager, administrator] = await Promise.all([newManager(), newPerson({ role: "administrator" })]);
  // Were this accepted, the administrator would have fewer rights than the manager, who could then
  // take over the account and wait until the rights are restored.
  const lowered = { ...takenOver, role: "office", privileges: [] };
  const refused = await clientAt(manager.authorization).put(`/settings/users/${administrator.id}`, lowered);
  expect(refused.status).toBe(403);
  expect((await clientAt(administrator.authorization).get("/settings/company")).status).toBe(200);
});

test.each(["invite-link", "password-reset-link", "mfa-reset-link"])(
  "the link of %s is worth nothing once its issuer could not issue it any more",
  async (kind) => {
    // One manager for each way in which an issuer loses the right to a link: the first sees the
    // person become an owner, the second has his own account closed.
    const [owner, ...managers] = await Promise.all([newPerson({ role: "owner" }), newManager(), newManager()]);
    const administration = clientAt(owner.authorization);
    const isInvited = kind === "invite-link";
    // An invitation fits only an account that was never opened, hence no password and no
    // activation date. The two reset links need an ordinary account.
    const unopened = isInvited ? { passwordHash: null, activatedAt: null } : {};
    for (const [index, manager] of managers.entries()) {
      const { id } = await newPerson({ role: "office", privileges: ["dashboard.view"], user: unopened });
      const { body } = await clientAt(manager.authorization).post(`/settings/users/${id}/${kind}`, proof);
      // The answer holds a path without a host, which `URL` can't parse alone; the host given here
      // is a mere filler.
      const path = new URL(body.activationPath ?? body.resetPath, "http://x");
      const change = index === 0 ? { role: "owner" } : { isActive: false };
      // In the first round the change concerns the person the link is for, in the second the
      // manager who issued it.
      const changed = await administration.put(`/settings/users/${index === 0 ? id : manager.id}`, {
        ...proof,
        ...change,
      });
      expect(changed.status).toBe(200);
      // Turns the path of the page into that of the API: `/activate-account` becomes
      // `/auth/activate`, `/reset-mfa` becomes `/auth/mfa/admin-reset`, and `/reset-password` only
      // gets the prefix.
      const page = path.pathname.replace("activate-account", "activate").replace("reset-mfa", "mfa/admin-reset");
      const given = { token: path.searchParams.get("token"), password: takenOver.password };
      // The rights of the issuer are thus judged again when the link is used, not just when it is
      // made.
      expect((await clientAt().post(`/auth${page}`, given)).status).toBe(409);
    }
  },
);

test("an invitation opens no account that has got its password in another way, closed or not", async () => {
  const client = clientAt((await newPerson({ role: "owner" })).authorization);
  const invited = { ...proof, name: "Guest", role: "cashier", inviteOnly: true };
  const { id, activationPath } = (await client.post("/settings/users", invited)).body;
  // The owner sets a password while the invitation is still out, and then closes the account. The
  // old token must neither replace that password nor make the account active again.
  await client.put(`/settings/users/${id}`, { ...proof, password: testPassword });
  await client.put(`/settings/users/${id}`, { ...proof, isActive: false });
  const token = new URL(activationPath, "http://x").searchParams.get("token");
  expect((await clientAt().post("/auth/activate", { token, password: takenOver.password })).status).toBe(409);
  expect(await database.user.findUnique({ where: { id } })).toMatchObject({ isActive: false });
});

test("a second owner with fewer rights takes none from the first", async () => {
  const client = clientAt((await newPerson({ role: "owner" })).authorization);
  const second = { ...proof, name: "Second", role: "owner", privileges: ["dashboard.view"], inviteOnly: true };
  // The request names `dashboard.view` alone, but the answer contains `users.manage`: an owner
  // isn't limited by the privileges sent along.
  expect((await client.post("/settings/users", second)).body.privileges).toContain("users.manage");
  expect((await client.get("/settings/users")).status).toBe(200);
});

test("of the last two owners only one can step down", async () => {
  // Needs an organisation of its own, since owners made by other tests would count as remaining
  // ones and let both step down.
  const organization = await database.organization.create({ data: { name: `Two owners ${Date.now()}` } });
  const owner = { role: "owner", organizationId: organization.id };
  const owners = [await newPerson(owner), await newPerson(owner)];
  const stepDown = ({ id, authorization }: (typeof owners)[number]) =>
    clientAt(authorization).put(`/settings/users/${id}`, { ...proof, role: "accountant" });
  // Both requests run at once, so each could still see the other as an owner. Exactly one may
  // succeed; the answers are sorted because either can be first.
  const answers = await Promise.all(owners.map(stepDown));
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);
});

test("users of another organisation look like none, on every route", async () => {
  const organization = await database.organization.create({ data: { name: `Elsewhere ${Date.now()}` } });
  const [owner, stranger] = await Promise.all([
    newPerson({ role: "owner" }),
    newPerson({ organizationId: organization.id }),
  ]);
  const client = clientAt(owner.authorization);
  const path = `/settings/users/${stranger.id}`;
  // All six answer 404 and not 403, since a refusal for lack of rights would confirm that the id
  // exists. The session of the stranger is treated the same way.
  const answers = await Promise.all([
    client.put(path, takenOver),
    client.delete(path, proof),
    ...["invite-link", "password-reset-link", "mfa-reset-link"].map((link) => client.post(`${path}/${link}`, proof)),
    client.delete(`/auth/sessions/${(await sessionOf(stranger)).id}`, proof),
  ]);
  expect(answers.map(({ status }) => status)).toEqual(Array(6).fill(404));
  expect((await client.get("/settings/users")).body.map(({ id }: User) => id)).not.toContain(stranger.id);
});

test("an invitation opens the account once, the latest alone, and the address is free again after deletion", async () => {
  const owner = await newPerson({ role: "owner" });
  const client = clientAt(owner.authorization);
  const email = `guest-${owner.id}@people.example`;
  const invitation = { ...proof, name: "Guest", email, role: "cashier", inviteOnly: true };
  // The first link is made together with the account, and `renewed` replaces it while it is still
  // unused.
  const invited = (await client.post("/settings/users", invitation)).body;
  const renewed = (await client.post(`/settings/users/${invited.id}/invite-link`, proof)).body;

  const open = (path: string) =>
    clientAt().post("/auth/activate", {
      token: new URL(path, "http://x").searchParams.get("token"),
      password: testPassword,
    });
  // The calls wait for each other, and their order is the point: the replaced link fails, the
  // latest works, and the same one fails when used again.
  const statuses = [
    await open(invited.activationPath),
    await open(renewed.activationPath),
    await open(renewed.activationPath),
  ];
  expect(statuses.map(({ status }) => status)).toEqual([409, 200, 409]);
  // Activation also returns a token, so the guest needn't sign in separately.
  expect(statuses[1]?.body).toMatchObject({ email, role: "cashier", isActive: true, token: expect.any(String) });

  expect((await client.delete(`/settings/users/${invited.id}`, proof)).body).toEqual({ id: invited.id, email });
  // The same invitation with the same address is accepted again, so a deleted user doesn't keep it
  // occupied.
  expect((await client.post("/settings/users", invitation)).status).toBe(200);
});

test("closing an account, or giving it a new password, ends its sessions and its links at once", async () => {
  const [owner, first, second] = await Promise.all([newPerson({ role: "owner" }), newPerson(), newPerson()]);
  const client = clientAt(owner.authorization);
  // Made before the password changes, so that an open link exists which the change has to void.
  const { resetPath } = (await client.post(`/settings/users/${second.id}/password-reset-link`, proof)).body;
  expect(resetPath).toMatch(/^\/reset-password\?token=[\w-]{43}$/);

  await client.put(`/settings/users/${first.id}`, { ...proof, isActive: false });
  // The first person is closed out and the second gets a new password. Both were signed in, and
  // both must get 401 with their old sessions.
  await client.put(`/settings/users/${second.id}`, takenOver);

  const stillIn = await Promise.all([first, second].map((person) => clientAt(person.authorization).get("/auth/me")));
  expect(stillIn.map(({ status }) => status)).toEqual([401, 401]);
  // No token is left unconsumed, so the earlier reset link can't undo the password that has just
  // been set.
  expect(await database.userSecurityToken.count({ where: { userId: second.id, consumedAt: null } })).toBe(0);
  const signIn = await clientAt().post("/auth/login", { email: second.email, password: takenOver.password });
  expect(signIn.status).toBe(200);
});

// Two rows are less plain than the rest. Forty times `é` is short in letters but 80 bytes in
// UTF-8, and has a status of its own, 422. The former address is well formed but already belongs
// to the owner, so it is a conflict, 409.
test.each([
  { given: { password: "short" }, status: 400 },
  { given: { password: "Password123" }, status: 400 },
  { given: { password: "é".repeat(40) }, status: 422 },
  { given: { role: "no such role!" }, status: 400 },
  { given: { privileges: ["gl.manage", 7] }, status: 400 },
  { given: { privileges: ["gl.mange"] }, status: 400 },
  { given: { name: " " }, status: 400 },
  { given: { name: { first: "A" } }, status: 400 },
  { given: { email: "nobody" }, status: 400 },
  { given: { email: formerAddress }, status: 409 },
  { given: { email: `${"a".repeat(250)}@x.example` }, status: 400 },
])("a new user with $given is refused with $status", async ({ given, status }) => {
  const owner = await newPerson({ role: "owner", user: { legacyLoginEmail: formerAddress } });
  // `given` comes last and overrides one field of an otherwise valid user, whose address is unique
  // through the owner's id.
  const user = { ...proof, name: "New", email: `new-${owner.id}@people.example`, password: testPassword, ...given };
  const answered = await clientAt(owner.authorization).post("/settings/users", user);
  expect({ status: answered.status, says: answered.body.message }).toEqual({ status, says: expect.any(String) });
});

/**
 * Test people carry the `sessionId`, while the route for ending a session takes the `id` of its
 * row. A missing session throws here instead of sending `undefined` in the path.
 */
function sessionOf({ sessionId }: { sessionId: string }) {
  return database.userSession.findUniqueOrThrow({ where: { sessionId } });
}
