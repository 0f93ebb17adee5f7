// The secret that a person's authenticator app shares with the server, sealed for storage.
import { createHash } from "node:crypto";
import { mfaSecretLabel } from "../../constants/permanentLabels.js";
import { internal } from "../../errors.js";
import { authSecret } from "../../security/authSecret.js";
import { keyFromSecret, openText, sealText } from "../../security/sealedText.js";

export function encryptSecret(secret: string): string {
  return sealText(secret, "v2", keyFromSecret(authSecret("to use MFA"), mfaSecretLabel));
}

export function decryptSecret(ciphertext: string): string {
  const secret = openText(ciphertext, (version) => {
    if (version === "v2") return keyFromSecret(authSecret("to use MFA"), mfaSecretLabel);
    // Secrets of older enrolments: read until their owners enrol again.
    return version === "v1" ? createHash("sha256").update(authSecret("to use MFA")).digest() : null;
  });
  if (secret === null) throw internal("invalid_mfa_secret");
  return secret;
}
