// For which site passkeys are made, and from which pages they are accepted. What a browser claims never decides that.
import { createHash } from "node:crypto";
import { getActiveTenantSlug } from "../../database.js";
import { workspaceOrigin } from "../platform/workspaceAddress.js";

export function rpConfig(): { id: string; name: string; origins: string[] } {
  const { WEBAUTHN_RP_ID: id, WEBAUTHN_RP_NAME: name, WEBAUTHN_ORIGINS: origins } = process.env;
  return {
    id: id || "localhost",
    name: name || "Kelo Rorovi",
    origins: (origins || "http://localhost:5173,http://localhost:5001")
      .split(",")
      .map((origin) => origin.trim())
      .filter(Boolean),
  };
}

/** In the hosted service, a company's passkeys work on the company's own pages alone. */
export function expectedOriginsForResponse(): string[] {
  const slug = getActiveTenantSlug();
  if (!slug || !process.env.BASE_TENANT_DOMAIN?.trim()) return rpConfig().origins;
  const origin = workspaceOrigin(slug);
  return origin ? [origin] : [];
}

/** What an authenticator keeps instead of the user's number. Changed, it would part people from their passkeys. */
export function userHandle(userId: number): Uint8Array<ArrayBuffer> {
  const text = `webauthn-user-handle:v2:${getActiveTenantSlug() ?? "standalone"}:${userId}`;
  return new Uint8Array(createHash("sha256").update(text).digest());
}
