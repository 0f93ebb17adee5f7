// Seals what e-mails carry and what opens mailboxes, so that the database shows no letter, link or password.
import { internal, serviceUnavailable } from "../../errors.js";
import { openText, sealText } from "../../security/sealedText.js";

const longestContentBytes = 64 * 1024;
const longestEnvelope = 90 * 1024;

/** Read anew each time, since the operator may set it while the server runs. */
export function encryptionKey(environment: NodeJS.ProcessEnv = process.env): Buffer {
  const secret = environment.EMAIL_CONTENT_ENCRYPTION_KEY?.trim() ?? "";
  const key = Buffer.from(secret, /^[0-9a-f]{64}$/i.test(secret) ? "hex" : "base64");
  if (key.length === 32) return key;
  throw serviceUnavailable("EMAIL_CONTENT_ENCRYPTION_KEY must be a 32-byte hex or base64 secret", {
    code: "EMAIL_ENCRYPTION_NOT_CONFIGURED",
  });
}

/** The purpose names the record that the content belongs to. Copied to another one it does not open. */
export function encryptJson(value: unknown, purpose: string, environment?: NodeJS.ProcessEnv): string {
  const content = JSON.stringify(value);
  if (Buffer.byteLength(content) > longestContentBytes) throw internal("Email content exceeds the 64 KiB limit");
  return sealText(content, "v1", encryptionKey(environment), { purpose, separator: ":" });
}

export function decryptJson(envelope: string, purpose: string, environment?: NodeJS.ProcessEnv): unknown {
  const keyOf = (version: string) => (version === "v1" ? encryptionKey(environment) : null);
  const content = envelope.length <= longestEnvelope ? openText(envelope, keyOf, { purpose, separator: ":" }) : null;
  if (!content) throw internal("Invalid encrypted email content");
  return JSON.parse(content);
}
