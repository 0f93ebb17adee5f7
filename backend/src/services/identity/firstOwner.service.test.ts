// The one moment in which a workspace is anybody's: on a new database of its own, since users of other tests would end it.
import { createHash } from "node:crypto";
import { afterAll, beforeAll, expect, inject, test } from "vitest";
import { startTestDatabase } from "../../../../scripts/testDatabase.mjs";
import { createBaseClient, database, extendDatabaseClient, runWithClient } from "../../database.js";
import { clientAt } from "../../testing/clients.js";
import { testPassword } from "../../testing/people.js";
import { registerFirstOwner } from "./firstOwner.service.js";
import { getSetupStatus } from "./setupStatus.service.js";
import { authenticateCredentials } from "./signIn.service.js";

/**
 * The hooks below fill both. The first test alone works on them; the requests further down go to
 * the database that the test run is set up with.
 */
let server: Awaited<ReturnType<typeof startTestDatabase>>;
let client: ReturnType<typeof extendDatabaseClient>;

beforeAll(async () => {
  server = await startTestDatabase(inject("preparedDatabase"));
  client = extendDatabaseClient(createBaseClient(server.url));
});
afterAll(async () => {
  // The client goes first, so that it does not hold connections to a server that has stopped.
  await client.$disconnect();
  await server.stop();
});

// Neither the services nor `database` take a client as argument here: `runWithClient` points them
// all at the new database for as long as the callback runs.
test("of two who register at once one becomes the owner, and nobody after", () =>
  runWithClient(client, async () => {
    expect(await getSetupStatus()).toEqual({ databaseOk: true, needsOwner: true, needsFirstRunSetup: false });

    const names = ["first", "second"];
    // One of the two must fail, and `Promise.all` would reject at that failure before the winner
    // could be looked at.
    const results = await Promise.allSettled(
      names.map((name) => registerFirstOwner({ email: `${name}@owners.example`, name, password: testPassword })),
    );

    // Losers are dropped here, so the one-element list below proves both that somebody won and
    // that nobody else did.
    const registered = results.flatMap((result) => (result.status === "fulfilled" ? result.value : []));
    expect(registered).toEqual([
      expect.objectContaining({ role: "owner", privileges: expect.arrayContaining(["users.manage"]) }),
    ]);
    // The loser must leave no user row behind, and a later attempt meets the same conflict
    // although nothing runs beside it.
    expect(await database.user.count()).toBe(1);
    await expect(registerFirstOwner({ email: "third@owners.example", password: testPassword })).rejects.toMatchObject({
      status: 409,
    });
    // Either of the two may have won, so the address comes from the result and not from `names`.
    const { user } = await authenticateCredentials({ email: registered[0]?.email, password: testPassword });
    expect(user.id).toBe(registered[0]?.id);
    expect(await getSetupStatus()).toEqual({ databaseOk: true, needsOwner: false, needsFirstRunSetup: true });
  }));

// The first row has everything right and gets past the token check, only to find that users exist:
// 409. Each other row changes one thing and ends at 403. With -1 the token ran out a minute ago;
// 60 is refused although it still lies ahead, so too long a life counts as wrong too.
test.each([
  { token: "right", email: "owner@here.example", minutes: 10, status: 409 },
  { token: "wrong", email: "owner@here.example", minutes: 10, status: 403 },
  { token: "right", email: "other@here.example", minutes: 10, status: 403 },
  { token: "right", email: "owner@here.example", minutes: -1, status: 403 },
  { token: "right", email: "owner@here.example", minutes: 60, status: 403 },
])("the $token token for $email, good for $minutes minutes, answers $status", async (given) => {
  Object.assign(process.env, {
    KELO_OWNER_SETUP_TOKEN_HASH: createHash("sha256").update("right").digest("hex"),
    KELO_OWNER_SETUP_EXPIRES_AT: new Date(Date.now() + given.minutes * 60_000).toISOString(),
    KELO_OWNER_SETUP_EMAIL: "owner@here.example",
  });
  // Makes sure that there is somebody already.
  await database.organization.upsert({
    where: { name: "Owned" },
    create: {
      name: "Owned",
      users: {
        create: [
          { email: "a@owned.example", name: "A" },
          { email: "b@owned.example", name: "B" },
        ],
      },
    },
    update: {},
  });
  const operator = clientAt({ "X-Kelo-Setup-Token": given.token });
  const { status } = await operator.post("/setup/register-owner", { email: given.email, password: testPassword });
  expect(status).toBe(given.status);
});

// No token header goes along here. `toEqual` compares the whole body, so a further field with a
// value would fail the test.
test("strangers never hear that a workspace waits for its owner", async () => {
  const { body } = await clientAt().get("/setup/status");
  expect(body).toEqual({ databaseOk: true, needsOwner: false, needsFirstRunSetup: false, auth: { sso: null } });
});
