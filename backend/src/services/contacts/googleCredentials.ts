// A person's access to Google Contacts: readable in memory alone, sealed wherever it is stored.
import { isRecord } from "../../../../lib/isRecord.js";
import { decryptOrgSecret, encryptOrgSecret } from "../identity/orgSecretCiphertext.js";
import { scopesFrom } from "./googleText.js";

export type GoogleCredentials = {
  accessToken: string;
  refreshToken: string;
  /** When the access token ends. */
  expiresAt: string;
  scopes: string[];
};

export function sealCredentials(credentials: GoogleCredentials): string {
  return encryptOrgSecret(JSON.stringify(credentials));
}

/** Fails on what this server did not seal. */
export function openCredentials(ciphertext: string): GoogleCredentials {
  const stored: unknown = JSON.parse(decryptOrgSecret(ciphertext));
  const { accessToken, refreshToken, expiresAt, scopes } = isRecord(stored) ? stored : {};
  const textOf = (value: unknown) => (typeof value === "string" ? value : "");
  return {
    accessToken: textOf(accessToken),
    refreshToken: textOf(refreshToken),
    expiresAt: textOf(expiresAt),
    scopes: scopesFrom(scopes),
  };
}

/** From a lifetime in seconds, as token answers give it. */
export function expiryAfter(lifetimeSeconds: unknown): string {
  return new Date(Date.now() + Math.max(60, Number(lifetimeSeconds) || 3600) * 1000).toISOString();
}
