// What an outside witness is told of an event, and the receipt it signs: events cannot be rewritten without contradicting it.
import { createHmac, type KeyObject, verify } from "node:crypto";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { auditScopeLabel } from "../../constants/permanentLabels.js";
import { badRequest } from "../../errors.js";
import { authSecret } from "../../security/authSecret.js";
import { sha256Hex } from "../../security/digest.js";
import type { ChainedEvent } from "./auditEvent.js";

/**
 * Turns a chained event into the few values an outside witness needs, and checks the receipt that
 * the witness gives back. A checkpoint carries hashes, an id and a time, but none of the event's
 * content. Checkpoints made here and those inside receipts pass the same validation, so both have
 * exactly one accepted form. Receipts are checked for shape first, then for signature and hash,
 * both over text with sorted keys.
 */
export type AuditCheckpoint = {
  version: 1;
  /** Names the chain without telling whose it is. */
  scope: string;
  id: string;
  hash: string;
  previousHash: string | null;
  at: string;
};

export type WitnessReceipt = {
  version: 1;
  keyId: string;
  /** The receipts of all chains follow one another: 1, 2, 3 … */
  sequence: number;
  previousReceiptHash: string | null;
  checkpoint: AuditCheckpoint;
  receivedAt: string;
  signature: string;
  receiptHash: string;
};

const sha256Pattern = /^[0-9a-f]{64}$/;

/**
 * The scope is keyed with the server's secret, so the same text gives the same scope only while
 * that secret stays the same. After a change of secret the chain would appear to the witness as a
 * new one.
 */
export function checkpointFor(event: ChainedEvent, scopeText: string): AuditCheckpoint {
  const scope = createHmac("sha256", authSecret("to sign audit checkpoints"))
    .update(auditScopeLabel + scopeText)
    .digest("hex");
  const { id, hash, previousHash, at } = event;
  return validateCheckpoint({ version: 1, scope, id, hash, previousHash: previousHash || null, at });
}

export function validateCheckpoint(value: unknown): AuditCheckpoint {
  // Anything that is not a record yields undefined fields and ends in the same refusal as a wrong
  // value.
  const { version, scope, id, hash, previousHash, at } = isRecord(value) ? value : {};
  // Exactly six keys are allowed, so nothing extra can travel along. The time must survive a round
  // trip: 2026-03-31T00:00:00Z fits the pattern but comes back with .000 before the Z, and is
  // refused. The test for NaN has to come first, because toISOString throws on an invalid date.
  if (
    Object.keys(value ?? {}).length === 6 &&
    version === 1 &&
    isText(scope, sha256Pattern) &&
    isText(id, /^[A-Za-z0-9:-]{1,128}$/) &&
    isText(hash, sha256Pattern) &&
    (previousHash === null || isText(previousHash, sha256Pattern)) &&
    isText(at, /^[\d+-]+-\d\d-\d\dT[\d:.]+Z$/) &&
    !Number.isNaN(Date.parse(at)) &&
    new Date(at).toISOString() === at
  ) {
    return { version, scope, id, hash, previousHash, at };
  }
  throw badRequest("Invalid audit checkpoint", { code: "INVALID_CHECKPOINT" });
}

/** Answers the receipt when the witness of this key has signed it just as it stands. */
export function verifyReceipt(receipt: unknown, publicKey: KeyObject): WitnessReceipt {
  if (!isReceipt(receipt)) throw new Error("Invalid witness receipt");
  // The signature covers all fields but itself and receiptHash; receiptHash then covers those
  // fields and the signature. A field added to the receipt therefore changes both.
  const { signature, receiptHash, ...core } = receipt;
  // With null as algorithm, the type of the key decides how the signature is checked. The 86
  // base64url characters required by isReceipt are 64 bytes.
  const isSigned = verify(null, Buffer.from(stableStringify(core)), publicKey, Buffer.from(signature, "base64url"));
  if (!isSigned || receiptHash !== sha256Hex(stableStringify({ ...core, signature }))) {
    throw new Error("Audit witness signature verification failed");
  }
  return receipt;
}

/** The name under which a witness's key is known. */
export function keyIdOf(publicKey: KeyObject): string {
  return sha256Hex(publicKey.export({ type: "spki", format: "der" }));
}

function isReceipt(value: unknown): value is WitnessReceipt {
  if (!isRecord(value)) return false;
  const { version, sequence, receiptHash, signature, checkpoint } = value;
  const isWellFormed =
    version === 1 &&
    Number.isSafeInteger(sequence) &&
    Number(sequence) >= 1 &&
    isText(receiptHash, sha256Pattern) &&
    isText(signature, /^[\w-]{86}$/);
  // A malformed checkpoint throws here instead of giving false, so the caller gets the error with
  // the code INVALID_CHECKPOINT.
  if (isWellFormed) validateCheckpoint(checkpoint);
  return isWellFormed;
}

function isText(value: unknown, pattern: RegExp): value is string {
  return typeof value === "string" && pattern.test(value);
}
