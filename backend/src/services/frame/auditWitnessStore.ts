// The memory of the witness, for the service that runs apart from the books it watches: every checkpoint with its receipt,
// none of which can be changed or taken out.
import { createPrivateKey, createPublicKey, type KeyObject, sign } from "node:crypto";
import { open } from "node:fs/promises";
import { join } from "node:path";
import Database from "better-sqlite3";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { conflict, field } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { privateDirectory, privateFile } from "../../security/privateFiles.js";
import {
  type AuditCheckpoint,
  keyIdOf,
  validateCheckpoint,
  verifyReceipt,
  type WitnessReceipt,
} from "./auditCheckpoint.js";

/**
 * The columns repeat what the signed receipt contains, for lookup and uniqueness. The receipt is
 * the authority: on opening, each column must agree with it.
 */
type Row = { sequence: number; scope: string; event_id: string; checkpoint_json: string; receipt_json: string };

const tables = `
  CREATE TABLE IF NOT EXISTS checkpoint (
    sequence INTEGER PRIMARY KEY,
    scope TEXT NOT NULL,
    event_id TEXT NOT NULL,
    checkpoint_json TEXT NOT NULL,
    receipt_json TEXT NOT NULL,
    UNIQUE (scope, event_id)
  );
  CREATE TRIGGER IF NOT EXISTS checkpoint_no_update BEFORE UPDATE ON checkpoint
    BEGIN SELECT RAISE(ABORT, 'Immutable checkpoint'); END;
  CREATE TRIGGER IF NOT EXISTS checkpoint_no_delete BEFORE DELETE ON checkpoint
    BEGIN SELECT RAISE(ABORT, 'Immutable checkpoint'); END;`;

/** Opens the store only if its whole history holds: signed with this key, without a gap, and unchanged. */
export async function openWitnessStore({ directory, privateKey: pem }: { directory: string; privateKey: string }) {
  const path = join(directory, "audit-witness.sqlite3");
  await privateDirectory(directory);
  // Made before SQLite opens the path, as SQLite would otherwise create the file itself, with the
  // default permissions.
  await createPrivateFile(path);

  const privateKey = createPrivateKey(pem);
  if (privateKey.asymmetricKeyType !== "ed25519") throw new Error("Audit witness requires an Ed25519 signing key");
  const publicKey = createPublicKey(privateKey);
  const keyId = keyIdOf(publicKey);

  // Waits up to five seconds for another connection's lock before a statement fails.
  const store = new Database(path, { timeout: 5000 });
  try {
    // The table must exist before it can be verified; a new store has no rows and passes.
    prepare(store);
    verifyHistory(store, publicKey);
  } catch (error) {
    // The caller gets no handle when opening fails, so the connection has to be closed here.
    store.close();
    throw error;
  }
  // An append runs as an immediate transaction, which takes the write lock before signOnce reads
  // the last row. With a later lock, two processes could both read sequence 7 and both sign an 8.
  return {
    keyId,
    /** A checkpoint that was signed before gets the receipt it was given then. */
    append: (checkpoint: unknown): WitnessReceipt =>
      store.transaction(() => signOnce(store, validateCheckpoint(checkpoint), privateKey, keyId)).immediate(),
    receipts: (): Iterable<WitnessReceipt> => receiptsOf(store),
    close: (): void => {
      store.close();
    },
  };
}

async function createPrivateFile(path: string): Promise<void> {
  try {
    // The flag "wx" creates the file or fails, and never empties one that exists. EEXIST is
    // therefore the normal case when a store is reopened.
    await (await open(path, "wx", 0o600)).close();
  } catch (error) {
    if (field(error, "code") !== "EEXIST") throw error;
  }
  await privateFile(path);
}

function prepare(store: Database.Database): void {
  store.pragma("journal_mode = WAL");
  // In WAL mode this syncs the log at every commit, so a receipt that has been handed out is not
  // lost with the power.
  store.pragma("synchronous = FULL");
  store.pragma("trusted_schema = OFF");
  store.pragma("foreign_keys = ON");
  // In defensive mode nobody can write around the triggers, and this setting stays off whatever is asked.
  store.pragma("writable_schema = ON");
  if (store.pragma("writable_schema", { simple: true }) !== 0) throw new Error("Audit witness requires defensive mode");
  store.exec(tables);
}

/**
 * Walks the rows in order, carrying the expected sequence and the hash of the receipt before. The
 * first row must have sequence 1 and no previous hash. If row 2 of three is gone, the second step
 * expects 2, finds 3 and throws.
 */
function verifyHistory(store: Database.Database, publicKey: KeyObject): void {
  const keyId = keyIdOf(publicKey);
  let sequence = 0;
  let previousReceiptHash: string | null = null;
  for (const row of store.prepare<[], Row>("SELECT * FROM checkpoint ORDER BY sequence").iterate()) {
    sequence += 1;
    const receipt = receiptOf(row, publicKey);
    const { checkpoint } = receipt ?? {};
    if (
      !receipt ||
      row.sequence !== sequence ||
      receipt.sequence !== sequence ||
      receipt.previousReceiptHash !== previousReceiptHash ||
      receipt.keyId !== keyId ||
      row.checkpoint_json !== stableStringify(checkpoint) ||
      row.scope !== checkpoint?.scope ||
      row.event_id !== checkpoint.id
    ) {
      throw new Error("Audit witness history failed verification");
    }
    previousReceiptHash = receipt.receiptHash;
  }
}

/**
 * Answers null for broken JSON as for a bad signature, so that both end in the one verification
 * error of verifyHistory.
 */
function receiptOf(row: Row, publicKey: KeyObject): WitnessReceipt | null {
  try {
    return verifyReceipt(JSON.parse(row.receipt_json), publicKey);
  } catch {
    return null;
  }
}

function signOnce(
  store: Database.Database,
  checkpoint: AuditCheckpoint,
  privateKey: KeyObject,
  keyId: string,
): WitnessReceipt {
  // The stable form does not depend on the order of the keys, so the same checkpoint sent again
  // compares equal as text.
  const text = stableStringify(checkpoint);
  const known = store
    .prepare<[string, string], Row>("SELECT * FROM checkpoint WHERE scope = ? AND event_id = ?")
    .get(checkpoint.scope, checkpoint.id);
  if (known) {
    // Equal text means a repeated delivery, which must get the old receipt with its old time. The
    // same event with another hash is a conflict, and nothing is written.
    if (known.checkpoint_json === text) return JSON.parse(known.receipt_json);
    throw conflict("A witnessed event cannot be replaced", { code: "CHECKPOINT_CONFLICT" });
  }

  // The new receipt continues from the newest row: an empty store gives sequence 1 and a null
  // previous hash, and after receipt 2 comes 3 with the hash of receipt 2.
  const lastRow = store.prepare<[], Row>("SELECT * FROM checkpoint ORDER BY sequence DESC LIMIT 1").get();
  const last: WitnessReceipt | null = lastRow ? JSON.parse(lastRow.receipt_json) : null;
  const core = {
    version: 1 as const,
    keyId,
    sequence: (last?.sequence ?? 0) + 1,
    previousReceiptHash: last?.receiptHash ?? null,
    checkpoint,
    receivedAt: new Date().toISOString(),
  };
  // Ed25519 does its own hashing, hence no algorithm is named. The signature covers the core
  // alone, while the receipt hash covers core and signature, so the next receipt fixes both.
  const signature = sign(null, Buffer.from(stableStringify(core)), privateKey).toString("base64url");
  const receipt = { ...core, signature, receiptHash: sha256Hex(stableStringify({ ...core, signature })) };
  store
    .prepare("INSERT INTO checkpoint (sequence, scope, event_id, checkpoint_json, receipt_json) VALUES (?, ?, ?, ?, ?)")
    .run(receipt.sequence, checkpoint.scope, checkpoint.id, text, JSON.stringify(receipt));
  return receipt;
}

/**
 * Reads row by row as the caller iterates, without verifying again. The connection stays busy
 * until the iteration ends, so finish it before appending.
 */
function* receiptsOf(store: Database.Database): Generator<WitnessReceipt> {
  const rows = store.prepare<[], Row>("SELECT * FROM checkpoint ORDER BY sequence").iterate();
  for (const row of rows) yield JSON.parse(row.receipt_json);
}
