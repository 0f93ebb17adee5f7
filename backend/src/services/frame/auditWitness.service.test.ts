// The outside witness: it signs every event, and books that it has seen cannot be rewritten, by whomever.
import { createPublicKey, generateKeyPairSync } from "node:crypto";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Sqlite from "better-sqlite3";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { database, getControlPlaneClient } from "../../database.js";
import { emptyAuditTrail, readAuditChain } from "../../testing/auditChain.js";
import { startWitness } from "../../testing/witness.js";
import { getEvents, logEvent } from "./audit.service.js";
import { verifyReceipt } from "./auditCheckpoint.js";
import { chainEvent } from "./auditEvent.js";
import { flush, probe, runOnce } from "./auditWitness.service.js";
import { openWitnessStore } from "./auditWitnessStore.js";

let folder: string;
let witness: Awaited<ReturnType<typeof startWitness>>;
let now = Date.now();

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), "kelo-witness-"));
  witness = await startWitness(folder);
});
afterAll(async () => {
  await witness.stop();
  rmSync(folder, { recursive: true });
});
beforeEach(async () => {
  await emptyAuditTrail();
  await database.$executeRaw`DELETE FROM audit_witness_outbox`;
  witness.misbehave = null;
  for (const [name, value] of Object.entries({ ...witness.settings, LOG_LEVEL: "silent" })) vi.stubEnv(name, value);
  // What the last test learned of the witness is forgotten after three seconds.
  now += 10_000;
  vi.useFakeTimers({ toFake: ["Date"], now });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const waiting = async () => (await database.$queryRaw<unknown[]>`SELECT event_id FROM audit_witness_outbox`).length;
const receipts = async () => {
  const rows = await database.$queryRaw<{ witness_receipt: string | null }[]>`
    SELECT witness_receipt FROM audit_event_log ORDER BY occurred_at, id`;
  return rows.map((row) => (row.witness_receipt === null ? null : JSON.parse(row.witness_receipt)));
};
const withoutReceipt = async () => (await receipts()).filter((receipt) => receipt === null).length;

test("every event gets a receipt, and a repeated question the same one", async () => {
  const event = await logEvent({ action: "post" });
  const [receipt] = await receipts();

  const publicKey = createPublicKey(readFileSync(witness.settings.KELO_AUDIT_WITNESS_PUBLIC_KEY_FILE ?? ""));
  expect(verifyReceipt(receipt, publicKey).checkpoint).toMatchObject({ id: event?.id, hash: event?.hash });
  expect(await waiting()).toBe(0);

  // As after a crash between the answer of the witness and its receipt's place in the database.
  const checkpoint = JSON.stringify(receipt.checkpoint);
  await database.$executeRaw`INSERT INTO audit_witness_outbox (event_id, checkpoint_json) VALUES (${event?.id}, ${checkpoint})`;
  expect(await flush(getControlPlaneClient())).toEqual({ delivered: 1 });
  expect(await receipts()).toEqual([receipt]);
});

test.each<{ answer: string; misbehave: typeof witness.misbehave }>([
  { answer: "a changed receipt", misbehave: (receipt) => JSON.stringify({ ...receipt, receivedAt: "2000-01-01" }) },
  { answer: "an addition to a receipt", misbehave: (receipt) => JSON.stringify({ ...receipt, note: "" }) },
  { answer: "another event's receipt", misbehave: () => JSON.stringify([...witness.store.receipts()][0]) },
  { answer: "a padded signature", misbehave: (it) => JSON.stringify({ ...it, signature: `${it.signature}==` }) },
  { answer: "too much", misbehave: (receipt) => JSON.stringify(receipt) + " ".repeat(16_384) },
  { answer: "no JSON", misbehave: () => "ok" },
  {
    answer: "a refusal",
    misbehave: () => {
      throw new Error("Out of order");
    },
  },
])("$answer counts as none: the event waits, and the books stay closed for changes", async ({ misbehave }) => {
  await logEvent({ action: "before" });
  expect(await probe()).toEqual({ ok: true, enabled: true });

  witness.misbehave = misbehave;
  expect((await logEvent({ action: "unseen" }))?.hash).toBeTruthy();
  expect(await probe()).toEqual({ ok: false, enabled: true });
  expect([await waiting(), await withoutReceipt()]).toEqual([1, 1]);

  witness.misbehave = null;
  await runOnce();
  expect([await waiting(), await withoutReceipt()]).toEqual([0, 0]);
  vi.setSystemTime(now + 3000);
  expect(await probe()).toEqual({ ok: true, enabled: true });
});

test("a witness with another key, or without the pinned certificate, is not believed", async () => {
  vi.stubEnv("KELO_AUDIT_WITNESS_URL", `${witness.settings.KELO_AUDIT_WITNESS_URL}/path`);
  expect((await probe()).ok).toBe(false);

  vi.setSystemTime(now + 3000);
  vi.stubEnv("KELO_AUDIT_WITNESS_URL", witness.settings.KELO_AUDIT_WITNESS_URL);
  vi.stubEnv("KELO_DB_TLS_CA_FILE", "/etc/ssl/certs/ca-certificates.crt");
  expect((await probe()).ok).toBe(false);

  vi.setSystemTime(now + 6000);
  vi.stubEnv("KELO_AUDIT_WITNESS_URL", "");
  expect(await probe()).toEqual({ ok: true, enabled: false });
});

test("a chain rewritten from its first event on holds by itself, but not against the witness", async () => {
  await logEvent({ action: "pay", details: { amount: 900 } });
  vi.setSystemTime(now + 1);
  await logEvent({ action: "approve" });
  const [approve, pay] = await getEvents();
  if (!approve || !pay) throw new Error("Events are missing.");

  const forgedPay = chainEvent({ ...without(pay), details: { amount: 100 } }, null);
  const forgedApprove = chainEvent(without(approve), forgedPay.hash);
  for (const { id, details, previousHash, hash } of [forgedPay, forgedApprove]) {
    await database.$executeRaw`
      UPDATE audit_event_log SET hash = ${hash}, previous_hash = ${previousHash},
        details_json = ${details ? JSON.stringify(details) : null} WHERE id = ${id}`;
  }
  await database.$executeRaw`UPDATE audit_chain_head SET hash = ${forgedApprove.hash}`;

  expect((await readAuditChain(database)).fault).toBeNull();
  const seen = [...witness.store.receipts()].map((receipt) => receipt.checkpoint.hash);
  expect(seen.slice(-2)).toEqual([pay.hash, approve.hash]);
  // Told of the forged event, it refuses, as it has signed another under that name.
  const checkpoint = { ...(await receipts())[0].checkpoint, hash: forgedPay.hash };
  expect(() => witness.store.append(checkpoint)).toThrow("A witnessed event cannot be replaced");
});

test.each([
  { change: "none", sql: "SELECT 1", opens: true },
  { change: "an edited event", sql: "UPDATE checkpoint SET event_id = 'x' WHERE sequence = 2", opens: false },
  {
    change: "an edited receipt",
    sql: "UPDATE checkpoint SET receipt_json = replace(receipt_json, '2026-', '2025-') WHERE sequence = 2",
    opens: false,
  },
  { change: "a gap", sql: "DELETE FROM checkpoint WHERE sequence = 2", opens: false },
  { change: "a lost beginning", sql: "DELETE FROM checkpoint WHERE sequence = 1", opens: false },
])("a store with $change opens: $opens", async ({ sql, opens }) => {
  const directory = mkdtempSync(join(folder, "store-"));
  const newKey = () => generateKeyPairSync("ed25519").privateKey.export({ type: "pkcs8", format: "pem" }).toString();
  const privateKey = newKey();
  const store = await openWitnessStore({ directory, privateKey });
  const checkpoint = (id: string) => ({
    ...{ version: 1, scope: "a".repeat(64), id, hash: "b".repeat(64), previousHash: null },
    at: "2026-01-01T00:00:00.000Z",
  });
  const sequences = ["1", "2", "3", "2"].map((id) => store.append(checkpoint(id)).sequence);
  expect(sequences).toEqual([1, 2, 3, 2]);
  expect(() => store.append({ ...checkpoint("4"), at: "2026-01-01" })).toThrow("Invalid audit checkpoint");
  store.close();

  const intruder = new Sqlite(join(directory, "audit-witness.sqlite3"));
  if (!opens) expect(() => intruder.exec(sql)).toThrow("Immutable checkpoint");
  intruder.exec(`DROP TRIGGER checkpoint_no_update; DROP TRIGGER checkpoint_no_delete; ${sql}`);
  intruder.close();

  const reopened = openWitnessStore({ directory, privateKey }).then((again) => {
    const { sequence } = again.append(checkpoint("4"));
    again.close();
    return sequence;
  });
  await (opens ? expect(reopened).resolves.toBe(4) : expect(reopened).rejects.toThrow("history failed verification"));
  await expect(openWitnessStore({ directory, privateKey: newKey() })).rejects.toThrow("history failed verification");
});

function without<Event extends { hash: unknown; previousHash: unknown }>(event: Event) {
  const { hash: _hash, previousHash: _previousHash, ...unchained } = event;
  return unchained;
}
