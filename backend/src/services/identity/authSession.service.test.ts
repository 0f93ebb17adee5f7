// Sessions end when they should: by time, by idleness, by too many of them, and when two refresh one at once.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { newPerson, withSecurityPolicy } from "../../testing/people.js";
import { createSessionForUser, rotateSession, verifyActiveSessionToken } from "./authSession.service.js";
import { listActiveSessionsForUser, markCurrentSessionTrustedForUser } from "./sessionList.service.js";

/**
 * Runs the session functions against the database under a chosen security policy and checks both
 * the returned value and what remains stored. Instead of waiting, the tests move the times in the
 * session row into the past.
 */
const minute = 60_000;

// One second to either side of the limit of 60,000 ms.
test.each([
  { seenAgo: 59_000, lives: true },
  { seenAgo: 61_000, lives: false },
])("with one idle minute, a session last seen $seenAgo ms ago lives on: $lives", ({ seenAgo, lives }) =>
  withSecurityPolicy({ sessionIdleMinutes: 1 }, async () => {
    const { id } = await newPerson();
    const { token, sessionId } = await createSessionForUser(id);
    await database.userSession.update({ where: { sessionId }, data: { lastSeenAt: new Date(Date.now() - seenAgo) } });

    expect(await verifyActiveSessionToken(token)).toEqual(lives ? expect.objectContaining({ userId: id }) : null);

    const row = await database.userSession.findUniqueOrThrow({ where: { sessionId } });
    // Checking a token also writes: an idle session is revoked, a live one is marked as seen. The
    // row was set 59 seconds back, so being under 30 seconds now proves that the check renewed it.
    expect({ ended: row.revokedAt !== null, seenNow: Date.now() - row.lastSeenAt.getTime() < minute / 2 }).toEqual({
      ended: !lives,
      seenNow: lives,
    });
  }),
);

test("the session longest unseen makes room for a new one", () =>
  withSecurityPolicy({ maxConcurrentSessions: 2 }, async () => {
    const { id, sessionId: oldest } = await newPerson();
    const second = await createSessionForUser(id);
    // Puts the first session at 1970, so it is plainly the one longest unseen when the third
    // arrives at the limit of two.
    await database.userSession.update({ where: { sessionId: oldest }, data: { lastSeenAt: new Date(0) } });
    const third = await createSessionForUser(id);
    const left = await listActiveSessionsForUser(id);
    // Both sides are sorted because the order of the list is not what is tested.
    expect(left.map(({ sessionId }) => sessionId).sort()).toEqual([second.sessionId, third.sessionId].sort());
  }));

test("where a changed network asks for a new sign-in, the old one keeps its session", () =>
  withSecurityPolicy({ ipChangeReauth: true }, async () => {
    const { id } = await newPerson();
    const { token } = await createSessionForUser(id, { ipAddress: "10.0.0.1" });
    expect(await verifyActiveSessionToken(token, undefined, { currentIp: "10.0.0.2" })).toEqual({
      rejected: "ip_changed",
    });
    // The same token works again from the first address, which shows that the rejection did not
    // revoke the session.
    expect(await verifyActiveSessionToken(token, undefined, { currentIp: "10.0.0.1" })).toMatchObject({ userId: id });
  }));

test("of several refreshes at once one gets the successor, which is as old and as trusted as the session was", () =>
  withSecurityPolicy({ trustedDevicePolicy: { enabled: true, lifetimeDays: 7 } }, async () => {
    const { id } = await newPerson();
    const { token, sessionId } = await createSessionForUser(id, { authenticationMethod: "passkey" });
    await markCurrentSessionTrustedForUser(id, sessionId, new Date(Date.now() + 60 * minute));
    // Half an hour back, so a successor that took the present time as its sign-in would fail the
    // last check.
    const signedInAt = new Date(Date.now() - 30 * minute);
    await database.userSession.update({ where: { sessionId }, data: { lastAuthenticatedAt: signedInAt } });

    // The three calls start together on the same token; those that lose return null and are
    // filtered out.
    const refreshed = (await Promise.all([1, 2, 3].map(() => rotateSession(token)))).filter(
      (result) => result !== null,
    );

    expect(refreshed).toHaveLength(1);
    // The old token ends with the refresh, so only the successor can be used from here on.
    expect(await verifyActiveSessionToken(token)).toBeNull();
    expect(await verifyActiveSessionToken(refreshed[0]?.token ?? "")).toMatchObject({
      authenticationMethod: "passkey",
      lastAuthenticatedAt: signedInAt,
      trusted: true,
    });
  }));
