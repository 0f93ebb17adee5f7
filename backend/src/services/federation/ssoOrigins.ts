// Where a browser comes back to after signing in elsewhere: one address for the whole deployment, and the client's own.
import { isProduction } from "../../runtimeKind.js";
import { workspaceOrigin } from "../platform/workspaceAddress.js";

/** Registered with every outside provider. */
export function redirectUri(): string {
  const port = process.env.PORT?.trim() || "5001";
  return `${configuredSsoOrigin("SSO_CALLBACK_BASE_URL", `http://localhost:${port}`)}/auth/sso/callback`;
}

/** The workspace's own address, else the one client that there is. */
export function frontendRedirectBase(tenantSlug?: string | null): string {
  return tenantOrigin(tenantSlug) ?? configuredSsoOrigin("SSO_FRONTEND_REDIRECT_BASE", "http://localhost:5123");
}

/** Only while developing may it be without encryption. */
export function tenantOrigin(tenantSlug: string | null | undefined): string | null {
  const scheme = isProduction() ? "https" : (process.env.PUBLIC_APP_SCHEME ?? "http").trim().replace(/:$/, "");
  return scheme === "http" || scheme === "https" ? workspaceOrigin(tenantSlug, scheme) : null;
}

/** In production somebody could otherwise be sent back to an address that anyone on the way can read or change. */
export function configuredSsoOrigin(setting: string, standard: string): string {
  const value = (process.env[setting] ?? "").trim().replace(/\/+$/, "");
  if (!isProduction()) return value || standard;
  const origin = URL.canParse(value) ? new URL(value).origin : null;
  if (origin !== value || !value.startsWith("https://")) {
    throw new Error(`${setting} must be configured as an explicit HTTPS origin in production.`);
  }
  return value;
}
