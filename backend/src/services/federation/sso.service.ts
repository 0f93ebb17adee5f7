// Which outside provider vouches for people here.
import { getActiveClient, getActiveTenantSlug, getControlPlaneClient } from "../../database.js";
import { unprocessable } from "../../errors.js";
import { getSettings } from "../identity/organizationSettings.service.js";
import type { SsoPolicy } from "../identity/securityPolicy.js";

export type OidcSettings = SsoPolicy & { issuer: string; clientId: string; clientSecretCiphertext: string };

/** The one account of the deployment at Google. Workspaces of the hosted service share it and never hold its secret. */
export async function getPlatformGoogleSettings(): Promise<OidcSettings> {
  const client = getActiveTenantSlug() ? getControlPlaneClient() : getActiveClient();
  const { sso } = await getSettings({ client });
  if (!isComplete(sso) || !isGoogleIssuer(sso.issuer)) {
    throw unprocessable("Google account linking is not configured for this platform.");
  }
  return sso;
}

export function isGoogleIssuer(issuer: string): boolean {
  const normalized = issuer.trim().replace(/\/+$/, "").toLowerCase();
  return normalized === "https://accounts.google.com" || normalized === "accounts.google.com";
}

function isComplete(sso: SsoPolicy): sso is OidcSettings {
  return sso.enabled && sso.protocol === "oidc" && Boolean(sso.issuer && sso.clientId && sso.clientSecretCiphertext);
}
