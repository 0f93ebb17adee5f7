// The web address of a company's workspace in the hosted service: its name as the one label below the service's own domain.
import { isReservedTenantSlug } from "./reservedTenantHosts.js";

/** Null for a name that no workspace can have, and where the service has no domain to put it under. */
export function workspaceOrigin(slug: string | null | undefined, scheme: "https" | "http" = "https"): string | null {
  const workspace = slug?.trim().toLowerCase() ?? "";
  const domain =
    process.env.BASE_TENANT_DOMAIN?.trim()
      .toLowerCase()
      .replace(/^\.+|\.+$/g, "") ?? "";
  const labels = domain.split(".");
  const isDomain = labels.length > 1 && labels.every((label) => /^[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?$/.test(label));
  return isDomain && isWorkspaceLabel(workspace) ? `${scheme}://${workspace}.${domain}` : null;
}

export function isWorkspaceLabel(label: string): boolean {
  return /^[a-z0-9]([a-z0-9-]{0,46}[a-z0-9])?$/.test(label) && !isReservedTenantSlug(label);
}
