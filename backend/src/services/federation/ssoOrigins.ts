// Where a browser comes back to after signing in elsewhere: one address for the whole deployment, and the client's own.
import { isProduction } from "../../runtimeKind.js";

const label = /^[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?$/;

/** Registered with every outside provider. */
export function redirectUri(): string {
  const port = process.env.PORT?.trim() || "5001";
  return `${configuredSsoOrigin("SSO_CALLBACK_BASE_URL", `http://localhost:${port}`)}/auth/sso/callback`;
}

/** The workspace's own address, else the one client that there is. */
export function frontendRedirectBase(tenantSlug?: string | null): string {
  return tenantOrigin(tenantSlug) ?? configuredSsoOrigin("SSO_FRONTEND_REDIRECT_BASE", "http://localhost:5123");
}

export function tenantOrigin(tenantSlug: string | null | undefined): string | null {
  const slug = validTenantSlug(tenantSlug);
  const domain = (process.env.BASE_TENANT_DOMAIN ?? "")
    .trim()
    .toLowerCase()
    .replace(/^\.+|\.+$/g, "");
  const labels = domain.split(".");
  const scheme = isProduction() ? "https" : (process.env.PUBLIC_APP_SCHEME ?? "http").trim().replace(/:$/, "");
  if (!slug || labels.length < 2 || !labels.every((part) => label.test(part))) return null;
  return scheme === "http" || scheme === "https" ? `${scheme}://${slug}.${domain}` : null;
}

export function validTenantSlug(value: string | null | undefined): string | null {
  const slug = (value ?? "").trim().toLowerCase();
  return /^[a-z0-9]([a-z0-9-]{0,78}[a-z0-9])?$/.test(slug) ? slug : null;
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
