// Secrets of the organisation that other systems ask for again, such as the one for single sign-on: stored sealed, opened
// only where they are used.
import { orgSecretLabel } from "../../constants/permanentLabels.js";
import { internal } from "../../errors.js";
import { authSecret } from "../../security/authSecret.js";
import { keyFromSecret, openText, sealText } from "../../security/sealedText.js";

export const longestSecretBytes = 64 * 1024;
const longestCiphertext = 128 * 1024;

export function encryptOrgSecret(secret: unknown): string {
  const plain = String(secret ?? "");
  if (Buffer.byteLength(plain) > longestSecretBytes) throw internal("Organization secret exceeds the 64 KiB limit");
  return sealText(plain, "v1", deriveOrgSecretEncryptionKey());
}

/** Whoever changes AUTH_SECRET must enter these secrets again. */
export function decryptOrgSecret(payload: unknown): string {
  const sealed = String(payload ?? "");
  const isReadable = sealed.length <= longestCiphertext;
  const plain = isReadable
    ? openText(sealed, (version) => (version === "v1" ? deriveOrgSecretEncryptionKey() : null))
    : null;
  if (plain === null) throw internal("invalid_org_secret");
  return plain;
}

export function deriveOrgSecretEncryptionKey(): Buffer {
  return keyFromSecret(authSecret("to store organization secrets"), orgSecretLabel);
}
