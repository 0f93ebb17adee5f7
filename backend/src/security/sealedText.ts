// A secret that must be read back later, sealed as one line of text: version, nonce, authentication tag and ciphertext.
import { createCipheriv, createDecipheriv, hkdfSync, randomBytes } from "node:crypto";

const algorithm = "aes-256-gcm";

type Form = {
  /** What the text is for. It opens for the same purpose alone, so that nobody can copy it to another place. */
  purpose?: string;
  separator?: string;
};

export function sealText(
  plain: string,
  version: string,
  key: Buffer,
  { purpose = "", separator = "." }: Form = {},
): string {
  const nonce = randomBytes(12);
  const cipher = createCipheriv(algorithm, key, nonce).setAAD(Buffer.from(purpose));
  const ciphertext = Buffer.concat([cipher.update(plain, "utf8"), cipher.final()]);
  return [version, ...[nonce, cipher.getAuthTag(), ciphertext].map((part) => part.toString("base64url"))].join(
    separator,
  );
}

/** Null when it is no sealed text of a known version. Throws when it was sealed under another key or has been altered. */
export function openText(
  sealed: string,
  keyOf: (version: string) => Buffer | null,
  { purpose = "", separator = "." }: Form = {},
): string | null {
  const [version = "", ...parts] = sealed.split(separator);
  const [nonce, tag, ciphertext] = parts.map(decodeCanonical);
  if (parts.length !== 3 || nonce?.length !== 12 || tag?.length !== 16 || !ciphertext) return null;
  const key = keyOf(version);
  if (!key) return null;
  const decipher = createDecipheriv(algorithm, key, nonce).setAAD(Buffer.from(purpose));
  decipher.setAuthTag(tag);
  return Buffer.concat([decipher.update(ciphertext), decipher.final()]).toString("utf8");
}

/** Each purpose has a key of its own, told apart by its label. */
export function keyFromSecret(secret: string, label: string): Buffer {
  return Buffer.from(hkdfSync("sha256", secret, "", label, 32));
}

/** One text for one value: padding or stray last bits make another text, and are refused. */
function decodeCanonical(text: string): Buffer | null {
  const bytes = Buffer.from(text, "base64url");
  return bytes.toString("base64url") === text ? bytes : null;
}
