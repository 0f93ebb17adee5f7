// Encrypts single values for the database, so that a stolen copy of it shows no account or identity numbers. An envelope reads
// enc:v1 or enc:v2, then nonce, authentication tag and ciphertext in base64.
import { createCipheriv, createDecipheriv, randomBytes, scryptSync } from "node:crypto";
import { fieldContextLabel, fieldEnvelopeSalt } from "../../constants/permanentLabels.js";
import { authSecret } from "../../security/authSecret.js";
import { keyFromSecret } from "../../security/sealedText.js";

type FieldContext = { context?: string };

const unbound = "enc:v1:";
const bound = "enc:v2:";
const algorithm = "aes-256-gcm";
const purpose = "to use field encryption";

/** With a context the envelope opens for that very field alone, so that nobody can copy it to another. */
export function encryptField<Value extends string | null | undefined>(value: Value, { context }: FieldContext = {}) {
  if (!value) return value;
  if (isEncrypted(value)) {
    const plain = decryptField(value, { context });
    return context && value.startsWith(unbound) ? seal(plain, context) : value;
  }
  return seal(value, context);
}

/** Text that was stored before it was protected is given back as it is. A damaged or foreign envelope is an error. */
export function decryptField<Value extends string | null | undefined>(value: Value, { context }: FieldContext = {}) {
  if (!value || !isEncrypted(value)) return value;
  const isBound = value.startsWith(bound);
  if (isBound && !context) throw new Error("Encrypted field context is required");
  const parts = value.slice(bound.length).split(":");
  const [nonce, tag, ciphertext] = parts.map((part) => Buffer.from(part, "base64"));
  const isCanonical = [nonce, tag, ciphertext].every(
    (part, index) => part?.length && part.toString("base64") === parts[index],
  );
  if (parts.length !== 3 || !isCanonical || !ciphertext || nonce?.length !== 12 || tag?.length !== 16) {
    throw new Error("Malformed encrypted field");
  }
  const decipher = createDecipheriv(algorithm, isBound ? boundKey() : unboundKey(), nonce);
  if (isBound && context) decipher.setAAD(Buffer.from(context));
  decipher.setAuthTag(tag);
  return Buffer.concat([decipher.update(ciphertext), decipher.final()]).toString("utf8");
}

export function isEncrypted(value: unknown): value is string {
  return typeof value === "string" && (value.startsWith(unbound) || value.startsWith(bound));
}

/** Encrypted, and for one field alone. */
export function isBoundEnvelope(value: unknown): value is string {
  return typeof value === "string" && value.startsWith(bound);
}

function seal(plain: string, context: string | undefined): string {
  const nonce = randomBytes(12);
  const cipher = createCipheriv(algorithm, context ? boundKey() : unboundKey(), nonce);
  if (context) cipher.setAAD(Buffer.from(context));
  const ciphertext = Buffer.concat([cipher.update(plain, "utf8"), cipher.final()]);
  const parts = [nonce, cipher.getAuthTag(), ciphertext].map((part) => part.toString("base64"));
  return (context ? bound : unbound) + parts.join(":");
}

function boundKey(): Buffer {
  return keyFromSecret(authSecret(purpose), fieldContextLabel);
}

const unboundKeys = new Map<string, Buffer>();

/** Made slowly on purpose, so it is made once. */
function unboundKey(): Buffer {
  const secret = authSecret(purpose);
  const key = unboundKeys.get(secret) ?? scryptSync(secret, fieldEnvelopeSalt, 32, { N: 16384, r: 8, p: 1 });
  unboundKeys.set(secret, key);
  return key;
}
