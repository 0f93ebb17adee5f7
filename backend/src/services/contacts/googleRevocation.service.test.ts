// Consent that is no longer used is withdrawn at Google, however often that has to be tried.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { withGoogle } from "../../testing/google.js";
import { newPerson } from "../../testing/people.js";
import { accessToken } from "./googleAccess.js";
import { CONTACTS_SCOPE } from "./googleAddresses.js";
import { getConnection, status, storeConnection } from "./googleContacts.service.js";
import { openCredentials } from "./googleCredentials.js";
import {
  assertNoPending,
  disconnect,
  enqueue,
  pending,
  prepareDatabaseDeletion,
  processDue,
} from "./googleRevocation.service.js";

/**
 * Drives the withdrawal queue through its service functions and checks both their results and the
 * rows they leave. Each test starts from one stored connection, steers what Google answers through
 * `google.answers`, and then looks at errors, queue rows or `google.log`. No test waits for a
 * retry: a later `now` is handed to processDue, which compares it with nextAttemptAt.
 */
const minute = 60_000;

/** A person with a connection in a company. */
const whileConnected = (
  work: (
    given: Parameters<Parameters<typeof withGoogle>[0]>[0],
    userId: number,
    reconnect: () => Promise<void>,
  ) => Promise<void>,
) =>
  inNewCompany({}, ({ organizationId, legalEntityId }) =>
    withGoogle(async (google) => {
      const { id: userId } = await newPerson({ organizationId });
      // With only 59 seconds left, accessToken asks `/token` for a renewal instead of using the
      // stored token. The last test depends on that.
      const credentials = {
        ...{ accessToken: "access", refreshToken: "refresh", scopes: [CONTACTS_SCOPE] },
        expiresAt: new Date(Date.now() + 59_000).toISOString(),
      };
      const account = { subject: google.account.sub, email: "me@gmail.example", credentials };
      const connect = () => storeConnection({ organizationId, legalEntityId, userId }, account);
      await connect();
      await work(google, userId, connect);
    }),
  );

test("until the consent is withdrawn, the person can neither connect nor exchange", () =>
  whileConnected(async (google, userId, reconnect) => {
    // A 503 leaves the job queued. disconnect has then made the first attempt itself, so the next
    // one is due after 30 s * 2^1 = 1 minute.
    google.answers["/revoke"] = () => ({ status: 503 });
    expect(await disconnect({ userId })).toEqual({
      ...{ disconnected: false, count: 1, revocationPending: true, revocationFailed: false },
    });
    const refusal = { code: "GOOGLE_REVOCATION_PENDING" };
    await expect(reconnect()).rejects.toMatchObject(refusal);
    await expect(getConnection(userId)).rejects.toMatchObject(refusal);
    expect(await status({ actorUserId: userId })).toMatchObject({ connected: false, revocationPending: true });
    // The job is not due yet, so this call sends nothing and fails on the pending check alone. The
    // attempts stay at 1.
    await expect(prepareDatabaseDeletion(database)).rejects.toMatchObject(refusal);

    google.answers = {};
    // Two minutes ahead is past the one minute wait, so the job counts as due.
    expect(await processDue({ scope: { userId }, now: new Date(Date.now() + 2 * minute) })).toMatchObject([
      { revoked: true },
    ]);
    await reconnect();
    await assertNoPending({ userId });
  }));

// The wait is 30 s * 2^attempts, with the exponent held at 7 and the result at one hour. Six
// attempts give 32 minutes; eleven would give 64 and are cut to 60. The twelfth reaches
// MAX_ATTEMPTS and counts as failed.
test.each([
  { earlier: 0, waitMinutes: 1, failed: false },
  { earlier: 1, waitMinutes: 2, failed: false },
  { earlier: 5, waitMinutes: 32, failed: false },
  { earlier: 10, waitMinutes: 60, failed: false },
  { earlier: 11, waitMinutes: 60, failed: true },
])("after $earlier failures and one more the next try waits $waitMinutes min", ({ earlier, waitMinutes, failed }) =>
  whileConnected(async (google, userId) => {
    google.answers["/revoke"] = () => ({ status: 400 });
    // Deleting the row directly queues the job without trying it, as disconnect would, so the
    // attempts can be set before the first call.
    await database.googleContactConnection.deleteMany({ where: { userId } });
    await database.googleOAuthRevocation.updateMany({ where: { userId }, data: { attempts: earlier } });
    expect(await processDue({ scope: { userId } })).toMatchObject([{ revoked: false }]);
    const job = await database.googleOAuthRevocation.findFirstOrThrow({ where: { userId } });
    expect([job.attempts, job.lastErrorCode, job.leaseToken]).toEqual([
      earlier + 1,
      "GOOGLE_REVOCATION_HTTP_400",
      null,
    ]);
    // Precision 0 allows a difference of under half a minute, enough for the time the test itself
    // takes.
    expect((job.nextAttemptAt.getTime() - Date.now()) / minute).toBeCloseTo(waitMinutes, 0);
    expect((await pending({ userId })).revocationFailed).toBe(failed);
    // A day is longer than the longest wait, so only the attempt limit can still keep a job from
    // being picked.
    const later = new Date(Date.now() + 24 * 60 * minute);
    expect(await processDue({ scope: { userId }, now: later })).toHaveLength(failed ? 0 : 1);
  }),
);

test("one server asks, and one success ends all that was queued for a consent", () =>
  whileConnected(async (google, userId, reconnect) => {
    await enqueue(await getConnection(userId));
    // All three may read the same job, but the conditional update that claims it succeeds for one.
    // The others get a count of 0 and skip it, or no longer find it.
    const reports = await Promise.all([1, 2, 3].map(() => processDue({ scope: { userId } })));
    expect(reports.flat()).toMatchObject([{ revoked: true }]);
    expect(google.log.filter(({ path }) => path === "/revoke")).toHaveLength(1);

    await reconnect();
    const connection = await getConnection(userId);
    // A job's id is a hash of connection id and ciphertext, so the second "unreadable" is skipped
    // as a duplicate and two jobs remain.
    for (const credentialsCiphertext of [connection.credentialsCiphertext, "unreadable", "unreadable"]) {
      await enqueue({ ...connection, credentialsCiphertext });
    }
    expect(await database.googleOAuthRevocation.count({ where: { userId } })).toBe(2);
    // The order does not matter: the readable job, once confirmed, deletes every job of the same
    // connection, including one that cannot be opened.
    await processDue({ scope: { userId } });
    expect([await database.googleContactConnection.count(), await database.googleOAuthRevocation.count()]).toEqual([
      0, 0,
    ]);
  }));

test("access renewed while the person disconnects is withdrawn as well", () =>
  whileConnected(async (google, userId) => {
    const connection = await getConnection(userId);
    google.answers["/revoke"] = () => ({ status: 503 });
    // The person disconnects while the renewal is still waiting for its answer. A lock on the user
    // row held during that request would block disconnect here.
    google.answers["/token"] = () => async (response) => {
      await disconnect({ userId });
      response.end(JSON.stringify({ access_token: "new", refresh_token: "new refresh" }));
    };
    await expect(accessToken(connection)).rejects.toMatchObject({ code: "GOOGLE_CONTACTS_CONNECTION_CHANGED" });
    const queued = await database.googleOAuthRevocation.findMany({ where: { userId } });
    const tokens = queued.map(({ credentialsCiphertext }) => openCredentials(credentialsCiphertext).refreshToken);
    // The new tokens have another ciphertext and so a job of their own. Sorting is needed because
    // the query sets no order.
    expect(tokens.sort()).toEqual(["new refresh", "refresh"]);
  }));
