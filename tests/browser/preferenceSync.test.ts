// Preferences reach the server in batches, and only that of their own person.
import { expect, test } from "vitest";
import { withClientModules } from "./clientModules.js";

/**
 * Runs the client's own sync module in a page while the test plays the server, then compares the
 * bodies sent and the final state. These steps come before the script of each case and give it
 * short names for queueing, flushing and signing in. Person 7 is signed in first, so `person(8)`
 * in a script is a change of person.
 */
const steps = `
  const sync = await import("/src/lib/preferenceSync.ts");
  const session = await import("/src/lib/session.ts");
  const { queuePreferenceChanges: queue, flushPreferenceChanges: flush, getPreferenceSyncState: state } = sync;
  const person = (id) => session.storeSignedInUser({ id, preferences: {} });
`;

// `fails` says how many requests, counted from the first, are answered with status 500. With 1,
// the first body is refused and the second accepted, so the third case sends the time zone again
// beside the page size of 100.
test.each<[what: string, script: string, fails: number, outcome: { sent: unknown[]; state: string }]>([
  [
    "Changes join in one request",
    "queue({ erp: { pageSize: 50 } }); queue({ erp: { timezone: 'Asia/Kabul' } }); await flush();",
    0,
    { sent: [{ erp: { pageSize: 50, timezone: "Asia/Kabul" } }], state: "saved" },
  ],
  [
    "What changes on the way goes out right after",
    "queue({ erp: { pageSize: 50 } }); const first = flush(); queue({ erp: { pageSize: 100 } }); await first;",
    0,
    { sent: [{ erp: { pageSize: 50 } }, { erp: { pageSize: 100 } }], state: "saved" },
  ],
  [
    "What failed goes with the next change, and the newer value wins",
    "queue({ erp: { pageSize: 50, timezone: 'UTC' } }); await flush(); queue({ erp: { pageSize: 100 } }); await flush();",
    1,
    { sent: [{ erp: { pageSize: 50, timezone: "UTC" } }, { erp: { pageSize: 100, timezone: "UTC" } }], state: "saved" },
  ],
  [
    "The next person is spared the changes of the last",
    "queue({ erp: { pageSize: 50 } }); await person(8); await flush();",
    0,
    { sent: [], state: "saved" },
  ],
  [
    "An answer that comes after another person signed in says nothing of theirs",
    "queue({ erp: { pageSize: 50 } }); const first = flush(); await person(8); await first;",
    1,
    { sent: [{ erp: { pageSize: 50 } }], state: "saved" },
  ],
])("%s", async (_what, script, fails, outcome) => {
  // Bodies are recorded before the answer is chosen, so refused ones are listed too.
  const sent: unknown[] = [];
  await withClientModules(
    (route, request) =>
      route.fulfill(sent.push(request.postDataJSON()) <= fails ? { status: 500 } : { json: { preferences: {} } }),
    async (page) => {
      const state = await page.evaluate<string>(
        `(async () => { ${steps} await person(7); ${script} return state(); })()`,
      );
      expect({ sent, state }).toEqual(outcome);
    },
  );
});
