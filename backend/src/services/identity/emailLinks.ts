// Where the links in letters lead: to the address that the operator has set, never to one that a request names.
import { serviceUnavailable } from "../../errors.js";
import { isProduction } from "../../runtimeKind.js";
import { workspaceOrigin } from "../platform/workspaceAddress.js";

/** The token stands behind the "#", so that opening the link writes it into no server's log. */
export function trustedAppLink(path: string, token: string, tenantSlug?: string | null): string {
  const link = new URL(path, trustedAppBase(tenantSlug));
  link.hash = new URLSearchParams({ token }).toString();
  return link.toString();
}

export function trustedAppBase(tenantSlug?: string | null): URL {
  return tenantSlug ? workspaceBase(tenantSlug) : configuredBase();
}

function workspaceBase(slug: string): URL {
  const origin = workspaceOrigin(slug);
  if (!origin) throw missingOrigin("Email link origin is not configured.");
  if ((process.env.PUBLIC_APP_SCHEME || "https").trim().toLowerCase() !== "https") {
    throw serviceUnavailable("Email links require HTTPS.", { code: "EMAIL_LINK_ORIGIN_INSECURE" });
  }
  return new URL(origin);
}

function configuredBase(): URL {
  const setting = process.env.KELO_APP_BASE_URL?.trim() ?? "";
  const url = URL.canParse(setting) ? new URL(setting) : null;
  const isLocal = url?.protocol === "http:" && ["localhost", "127.0.0.1"].includes(url.hostname);
  const isSecure = url?.protocol === "https:" || (isLocal && !isProduction());
  if (!url?.host || !isSecure || url.username || url.password || url.search || url.hash) {
    throw missingOrigin("Email link origin is not configured securely.");
  }
  return url;
}

function missingOrigin(text: string) {
  return serviceUnavailable(text, { code: "EMAIL_LINK_ORIGIN_MISSING" });
}
