// Seals a backup under a password and opens it again. Deriving the key takes time and memory: requests use the forms that run on
// the backup workers.
import { createCipheriv, createDecipheriv, randomBytes, scryptSync } from "node:crypto";
import { BACKUP_FORMAT_KEY } from "../../../../lib/backupFormat.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { run, type WorkOptions } from "./backupWork.service.js";

/** The members stand in the file in this order. */
export type EncryptedBackupEnvelope = typeof sealedWith & {
  salt: string;
  iv: string;
  tag: string;
  ciphertext: string;
};

export const MAX_PAYLOAD_BYTES = 18 * 1024 * 1024;

const sealedWith = {
  format: BACKUP_FORMAT_KEY,
  encrypted: true,
  cryptoVersion: 1,
  kdf: "scrypt",
  scryptN: 16384,
  scryptR: 8,
  scryptP: 1,
} as const;
const algorithm = "aes-256-gcm";
const longestPasswordBytes = 1024;
const keyMemoryBytes = 64 * 1024 * 1024;

export function encryptBackupPayload(jsonText: string, password: string): EncryptedBackupEnvelope {
  assertPassword(password);
  const bytes = Buffer.byteLength(jsonText);
  if (bytes === 0 || bytes > MAX_PAYLOAD_BYTES) throw new Error("Backup payload exceeds the supported size limit");
  const [salt, iv] = [randomBytes(16), randomBytes(12)];
  const cipher = createCipheriv(algorithm, keyOf(password, salt), iv);
  const ciphertext = Buffer.concat([cipher.update(jsonText, "utf8"), cipher.final()]);
  return {
    ...sealedWith,
    salt: salt.toString("base64"),
    iv: iv.toString("base64"),
    tag: cipher.getAuthTag().toString("base64"),
    ciphertext: ciphertext.toString("base64"),
  };
}

/** A wrong password and a changed byte look the same: both fail. */
export function decryptBackupPayload(envelope: unknown, password: string): string {
  const { salt, iv, tag, ciphertext } = validateEnvelope(envelope, password);
  const decipher = createDecipheriv(algorithm, keyOf(password, salt), iv).setAuthTag(tag);
  return Buffer.concat([decipher.update(ciphertext), decipher.final()]).toString("utf8");
}

export function encryptBackupPayloadAsync(
  json: string,
  password: string,
  options?: WorkOptions,
): Promise<EncryptedBackupEnvelope> {
  return run("encrypt", { json, password }, options);
}

export function decryptBackupPayloadAsync(envelope: unknown, password: string, options?: WorkOptions): Promise<string> {
  return run("decrypt", { envelope, password }, options);
}

/** The cost of the key is never taken from the file: one that asks for another cost is refused, not obeyed. */
export function validateEnvelope(envelope: unknown, password: string) {
  assertPassword(password);
  if (!isRecord(envelope) || Object.entries(sealedWith).some(([name, value]) => envelope[name] !== value)) {
    throw new Error("Unsupported encrypted backup format or key derivation parameters");
  }
  return {
    salt: decoded(envelope.salt, "salt", 16),
    iv: decoded(envelope.iv, "IV", 12),
    tag: decoded(envelope.tag, "tag", 16),
    ciphertext: decoded(envelope.ciphertext, "ciphertext"),
  };
}

function assertPassword(password: unknown): void {
  const isUsable =
    typeof password === "string" && password !== "" && Buffer.byteLength(password) <= longestPasswordBytes;
  if (!isUsable) throw new Error("A backup password of at most 1024 UTF-8 bytes is required");
}

/** One text for one value: missing padding, blanks or stray last bits make another text. */
function decoded(text: unknown, name: string, length?: number): Buffer {
  const longestText = (MAX_PAYLOAD_BYTES / 3) * 4;
  const bytes = typeof text === "string" && text.length <= longestText ? Buffer.from(text, "base64") : null;
  const isCanonical = bytes !== null && bytes.length > 0 && bytes.toString("base64") === text;
  if (!isCanonical || bytes.length !== (length ?? bytes.length)) throw new Error(`Invalid encrypted backup ${name}`);
  return bytes;
}

function keyOf(password: string, salt: Buffer): Buffer {
  const { scryptN: N, scryptR: r, scryptP: p } = sealedWith;
  return scryptSync(password, salt, 32, { N, r, p, maxmem: keyMemoryBytes });
}
