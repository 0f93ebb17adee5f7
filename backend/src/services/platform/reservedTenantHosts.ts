// Host labels that belong to the service itself, so that no company's workspace can take them.
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { installationRoot } from "../../../../lib/installationRoot.js";

const reserved = new Set<string>(
  JSON.parse(readFileSync(join(installationRoot, "lib/reserved-tenant-hosts.json"), "utf8")),
);

export function isReservedTenantSlug(value: string): boolean {
  return reserved.has(value.trim().toLowerCase());
}
