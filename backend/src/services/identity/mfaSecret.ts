// The secret that a person's authenticator app shares with the server, sealed for storage.
import { createHash } from "node:crypto";
import { mfaSecretLabel } from "../../constants/permanentLabels.js";
import { internal } from "../../errors.js";
import { keyFromSecret, openText, sealText } from "./sealedText.js";

export function encryptSecret(secret: string): string {
  return sealText(secret, "v2", keyFromSecret(authenticationSecret(), mfaSecretLabel));
}

export function decryptSecret(ciphertext: string): string {
  const secret = openText(ciphertext, (version) => {
    if (version === "v2") return keyFromSecret(authenticationSecret(), mfaSecretLabel);
    // Secrets of older enrolments: read until their owners enrol again.
    return version === "v1" ? createHash("sha256").update(authenticationSecret()).digest() : null;
  });
  if (secret === null) throw internal("invalid_mfa_secret");
  return secret;
}

function authenticationSecret(): string {
  const secret = process.env.AUTH_SECRET ?? "";
  if (secret.length < 32) throw internal("AUTH_SECRET must be set to use MFA");
  return secret;
}
