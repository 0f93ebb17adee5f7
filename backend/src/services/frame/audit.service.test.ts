// The audit trail: what it keeps, that nothing in it can be changed unseen, and that an outage of the database loses nothing.
import { appendFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createBaseClient, database, runWithClient } from "../../database.js";
import { emptyAuditTrail, readAuditChain } from "../../testing/auditChain.js";
import { inNewCompany } from "../../testing/company.js";
import { getEvents, logEvent } from "./audit.service.js";
import { buildEvent, chainEvent, type EventDescription } from "./auditEvent.js";

/**
 * Runs the audit trail against a real database and reads the result back as a chain. Each test
 * starts with an empty trail and a new folder for the files beside it, so the tests share the
 * tables and must not run at the same time as others that write events. Events go in through
 * logEvent and come out through getEvents, or through readAuditChain, which answers the actions in
 * order and the fault it found, if any. An outage is played by a second client whose database
 * lacks the audit table, which sends events to the journal in the folder.
 */
const databaseUrl = process.env.DATABASE_URL ?? "";
/** Takes connections, but has no table for an event. */
const withoutTables = createBaseClient(databaseUrl.replace(/\/kelo$/, "/information_schema"));
let folder: string;

beforeEach(async () => {
  await emptyAuditTrail();
  folder = mkdtempSync(join(tmpdir(), "kelo-audit-"));
  vi.stubEnv("KELO_AUDIT_DATA_DIR", folder);
  vi.stubEnv("LOG_LEVEL", "silent");
});
afterEach(() => {
  rmSync(folder, { recursive: true });
  vi.unstubAllEnvs();
});

/**
 * A function, because the folder is known only once beforeEach has run and differs from test to
 * test. The name is that of the older file with the journal's ending added.
 */
const journalPath = () => join(folder, "audit-log.json.pending.jsonl");
/**
 * Relies on the database URL ending in /kelo: with any other ending the replacement above changes
 * nothing, and the event would reach the real table.
 */
const duringOutage = (action: string) => runWithClient(withoutTables, () => logEvent({ action }));

test("an event's hash is that of its text with sorted keys, as an auditor would compute it", () => {
  // The id and the time are fixed, as buildEvent makes new ones on each call. JavaScript lists the
  // keys 2 and 10 by number, but sorted as text "10" comes before "2", so the hash fails if the
  // keys are left in their own order. The é fixes the encoding as UTF-8.
  const event = { ...buildEvent({ action: "post", area: "gl", details: { 2: "é", 10: [1.5, null] } }), id: "1" };
  // printf %s '{"action":"post","actorId":null,"actorName":null,"area":"gl",…,"details":{"10":[1.5,null],"2":"é"},…}' | sha256sum
  expect(chainEvent({ ...event, at: "2026-03-31T00:00:00.000Z" }, null).hash).toBe(
    "141ff9c33aafe9ff00007321991822c228cfe729e9b33c61b9b34377473bac72",
  );
});

// The emoji takes two UTF-16 units, so 119 letters and the emoji make 121. The cut at 120 leaves
// half of it, which becomes the replacement character. An actor id of 2147483648 is one above the
// largest allowed and becomes null. Secret keys are compared without case, hyphens and
// underscores, so Pass_Word counts as password; empty and null secrets stay as they are, and an
// object under a secret key is replaced whole.
test.each<{ given: EventDescription; kept: object }>([
  { given: {}, kept: { action: "", area: "", success: true, details: null, actorId: null, entityId: null } },
  { given: { success: JSON.parse('"true"') }, kept: { success: false } },
  { given: { actorId: "42", entityId: 7 }, kept: { actorId: 42, entityId: "7" } },
  { given: { actorId: 2_147_483_648 }, kept: { actorId: null } },
  { given: { actorId: 1.5 }, kept: { actorId: null } },
  { given: { action: `${"a".repeat(119)}😀` }, kept: { action: `${"a".repeat(119)}\uFFFD` } },
  {
    given: { details: { Pass_Word: "x", lines: [{ "api-key": "", token: null, IBAN: { a: 1 }, note: "\uD800" }] } },
    kept: {
      details: { Pass_Word: "[REDACTED]", lines: [{ "api-key": "", token: null, IBAN: "[REDACTED]", note: "\uFFFD" }] },
    },
  },
  { given: { details: { "\uD800": new Date(0) } }, kept: { details: { "\uFFFD": "1970-01-01T00:00:00.000Z" } } },
])("of $given the trail keeps $kept", async ({ given, kept }) => {
  const stored = await logEvent(given);

  expect(stored).toMatchObject(kept);
  // Equality of all fields, the hash included, shows that what was hashed is also what the table
  // gives back.
  expect((await getEvents({ limit: 1 }))[0]).toEqual(stored);
});

test("details that are no data are skipped, and nobody fails because of it", async () => {
  // JSON.stringify throws on a bigint while the event is being built, before any write is begun.
  // The outer catch of logEvent turns that into null.
  expect(await logEvent({ action: "count", details: { rows: 1n } })).toBeNull();
});

// Changes each column of the middle event in turn, then removes the middle event, removes the last
// one, and adds a foreign row. Removing the last breaks no link between the rows that remain, so
// it can be noticed only by comparing them with something kept apart from them.
test.each([
  ...Object.entries({
    id: "'forged'",
    occurred_at: "occurred_at + INTERVAL 1 SECOND",
    action_key: "'approveJournal'",
    area_key: "'ap'",
    is_success: "1 - is_success",
    details_json: `'{"amount":999}'`,
    actor_id: "2",
    actor_name: "NULL",
    ip_address: "'10.0.0.1'",
    user_agent: "'x'",
    entity_type: "'bill'",
    entity_id: "'8'",
    previous_hash: "NULL",
    hash: "REPEAT('0', 64)",
  }).map(([column, value]) => `UPDATE audit_event_log SET ${column} = ${value} WHERE action_key = 'second'`),
  "DELETE FROM audit_event_log WHERE action_key = 'second'",
  "DELETE FROM audit_event_log WHERE action_key = 'third'",
  "INSERT INTO audit_event_log (id, occurred_at, action_key, area_key, is_success, hash) VALUES ('1', NOW(), '', '', 1, '')",
])("tampering shows: %s", async (statement) => {
  await logEvent({ action: "first" });
  // Every optional field is filled, so that each UPDATE above really alters a value. Setting
  // actor_name to NULL, for instance, would change nothing in an event without a name.
  await logEvent({
    ...{ action: "second", area: "ar", details: { amount: 100 }, actorId: 1, actorName: "Laila", ip: "127.0.0.1" },
    ...{ userAgent: "test", entityType: "invoice", entityId: 7 },
  });
  await logEvent({ action: "third" });
  // The chain must be whole beforehand, or a fault found later would prove nothing about the
  // statement.
  expect((await readAuditChain(database)).fault).toBeNull();

  const undo = new Error("undone, for the other tests");
  const tampering = database.$transaction(async (transaction) => {
    await transaction.$executeRawUnsafe(statement);
    // Reads through the same transaction, since the change is not committed and other connections
    // need not see it.
    expect((await readAuditChain(transaction)).fault).not.toBeNull();
    throw undo;
  });
  // Compares the very error object: a refused statement or a failed expectation inside would
  // reject with another error, and the test would fail instead of passing by mistake.
  await expect(tampering).rejects.toBe(undo);
});

test("two processes writing at once extend one chain", async () => {
  const otherProcess = createBaseClient(databaseUrl);

  // Thirty events go through each client. Two clients hold separate connections, so nothing but
  // the database can put their writes in order.
  const events = await Promise.all(
    Array.from({ length: 60 }, (_, index) =>
      runWithClient(index % 2 ? otherProcess : null, () => logEvent({ action: "atOnce" })),
    ),
  );
  await otherProcess.$disconnect();

  // logEvent never rejects, so a lost event shows as null and one left in the journal as a null
  // hash; both would be listed here.
  expect(events.filter((event) => !event?.hash)).toEqual([]);
  expect(await readAuditChain(database)).toEqual({ actions: Array(60).fill("atOnce"), fault: null });
});

test("events of an outage wait in the journal, and come before the next event", async () => {
  expect(await duringOutage("first")).toMatchObject({ pending: true, hash: null });
  await Promise.all(Array.from({ length: 150 }, (_, index) => duringOutage(`${index}`)));
  // Cut off while writing, as by a loss of power.
  appendFileSync(journalPath(), '{"id":"torn","act');
  // The torn text has no line feed at its end, so readers of the journal pass over it and still
  // find the first event.
  expect((await runWithClient(withoutTables, () => getEvents({ action: "first" }))).length).toBe(1);
  await logEvent({ action: "back" });
  // This write first cuts the torn text off the journal; otherwise the new event would be glued to
  // it and neither could be parsed.
  await duringOutage("second outage");
  await logEvent({ action: "backAgain" });

  const journalled = readFileSync(journalPath(), "utf8")
    .trimEnd()
    .split("\n")
    .map((line) => JSON.parse(line).action);
  // One event, then 150, then one more. An event takes at most 100 waiting ones into the chain
  // before itself, so "back" follows the first 100 and "backAgain" follows the other 52. The order
  // is taken from the journal, as the 150 were logged at once.
  expect(journalled.length).toBe(152);
  const actions = [...journalled.slice(0, 100), "back", ...journalled.slice(100), "backAgain"];
  expect(await readAuditChain(database)).toEqual({ actions, fault: null });
});

test("a journal read a second time adds nothing", async () => {
  await duringOutage("once");
  await logEvent({ action: "back" });
  // The line of "once" still stands in the journal after it has reached the chain. With this
  // column cleared it is met again, and must not be chained twice.
  await database.$executeRaw`UPDATE audit_chain_head SET fallbackFile = NULL`;
  await logEvent({ action: "backAgain" });

  expect(await readAuditChain(database)).toEqual({ actions: ["once", "back", "backAgain"], fault: null });
});

test("the file of earlier versions is taken over once, and the chain goes on from it", async () => {
  // These times lie ahead of the clock, so the events logged below are built with earlier times
  // than those they have to follow.
  const at = (second: number) => `2099-01-01T00:00:0${second}.000Z`;
  const older = chainEvent({ ...buildEvent({ action: "older" }), at: at(1) }, null);
  const newer = chainEvent({ ...buildEvent({ action: "newer" }), at: at(2) }, older.hash);
  // The older file lists the newest event first, while the chain expects the oldest first.
  writeFileSync(join(folder, "audit-log.json"), JSON.stringify({ events: [newer, older] }));

  await logEvent({ action: "first" });
  await logEvent({ action: "second" });

  expect(await readAuditChain(database)).toEqual({ actions: ["older", "newer", "first", "second"], fault: null });
});

test("an event told of inside a transaction goes with it", async () => {
  const undone = database.$transaction(async (transaction) => {
    const event = await runWithClient(transaction, () => logEvent({ action: "undone" }));
    // A hash shows that the event went into the table through the transaction. In the journal it
    // would have outlived the rollback.
    expect(event?.hash).toMatch(/^[0-9a-f]{64}$/);
    throw new Error("refused");
  });
  await expect(undone).rejects.toThrow("refused");

  expect(await readAuditChain(database)).toEqual({ actions: [], fault: null });
});

test("events are found by what they tell, and one damaged row hides no other", () =>
  inNewCompany({}, async ({ actorUserId }) => {
    await logEvent({ action: "damaged", area: "ap", details: {}, actorId: actorUserId });
    // Has no condition, so it must run while the damaged event is the only row.
    await database.$executeRaw`UPDATE audit_event_log SET details_json = '{'`;
    await logEvent({ action: "void", area: "ap", entityType: "bill", entityId: 12, details: { reason: "Paid twice" } });

    const found = async (filters: object) => (await getEvents(filters)).map(({ action }) => action);
    expect(await found({})).toEqual(["void", "damaged"]);
    // When no row matches, getEvents goes on to the files, which hold nothing here.
    expect(await found({ area: "ar" })).toEqual([]);
    expect(await found({ limit: 1 })).toEqual(["void"]);
    expect(await found({ search: "paid TWICE" })).toEqual(["void"]);
    expect(await found({ entityType: "bill", entityId: 12 })).toEqual(["void"]);
    expect(await found({ actorId: actorUserId })).toEqual(["damaged"]);
    expect(await found({ toDate: "2000-01-01" })).toEqual([]);
    // The event was logged without a name, so the name comes from the user's record at the time of
    // reading.
    expect((await getEvents({ action: "damaged" }))[0]).toMatchObject({ details: null, actorName: "Test Person" });
  }));
