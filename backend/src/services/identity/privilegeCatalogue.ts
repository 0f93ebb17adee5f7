// Every right that can be granted, and the bundles in which roles are usually given.
import enterprisePrivileges from "../../../../src/lib/enterprisePrivileges.json" with { type: "json" };
import { badRequest } from "../../errors.js";

export const DEFAULT_PERMISSIONS: readonly string[] = [
  ...Object.keys(enterprisePrivileges),
  "dashboard.view",
  "customers.manage",
  "vendors.manage",
  "contacts.register",
  "marketing.activity.read",
  "products.manage",
  "inventory.manage",
  "ar.invoices.manage",
  "ar.receipts.manage",
  "ap.bills.manage",
  "ap.payments.manage",
  "banking.manage",
  "reports.view",
  "gl.manage",
  "settings.manage",
  "audit.read",
  "backup.manage",
  "maintenance.run",
  "system.configure",
  "users.manage",
  "pbc.manage",
  "pbc.respond",
  "book.view",
  "book.create",
  "book.open",
  "book.edit",
  "book.close",
  "book.archive",
  "book.delete",
  "book.restore",
  "book.password.manage",
  "opening.view",
  "opening.edit",
  "opening.finalize",
];

const accountantPreset = [
  "dashboard.view",
  "customers.manage",
  "vendors.manage",
  "products.manage",
  "inventory.manage",
  "ar.invoices.manage",
  "ar.receipts.manage",
  "ap.bills.manage",
  "ap.payments.manage",
  "banking.manage",
  "reports.view",
  "gl.manage",
  "book.view",
  "book.open",
  "opening.view",
  "opening.edit",
  "opening.finalize",
];

export const ROLE_PRESETS: ReadonlyMap<string, readonly string[]> = new Map([
  ["owner", DEFAULT_PERMISSIONS],
  ["administrator", DEFAULT_PERMISSIONS.filter((key) => key !== "users.manage")],
  ["accountant", accountantPreset],
  ["cashier", ["dashboard.view", "customers.manage", "products.manage", "ar.invoices.manage", "ar.receipts.manage"]],
  ["marketer", ["contacts.register"]],
  ["auditor", ["dashboard.view", "reports.view", "audit.read", "book.view", "book.open", "opening.view"]],
  ["external_auditor", ["dashboard.view", "reports.view", "audit.read", "pbc.respond"]],
]);

export const MAX_PRIVILEGES_PER_USER = 64;

/** What a person in that role may do. A marketer's rights are fixed; every other role takes what it is given. */
export function privilegesForRole(role: string, inputPrivileges?: unknown): string[] {
  if (role === "marketer") return [...(ROLE_PRESETS.get("marketer") ?? [])];
  return normalizeAndValidatePrivileges(inputPrivileges, ROLE_PRESETS.get(role) ?? accountantPreset);
}

/** An empty list stands: it means no rights at all. Only a missing one takes the fallback. */
export function normalizeAndValidatePrivileges(inputPrivileges: unknown, fallback: readonly string[]): string[] {
  const given: unknown = inputPrivileges ?? fallback;
  if (!Array.isArray(given) || !given.every((key) => typeof key === "string" && key.trim())) {
    throw badRequest("privileges must be an array of nonempty permission keys");
  }
  const keys = [...new Set(given.map((key: string) => key.trim().toLowerCase()))];
  if (keys.length > MAX_PRIVILEGES_PER_USER) throw badRequest("privileges cannot contain more than 64 entries");
  const unknown = keys.find((key) => !DEFAULT_PERMISSIONS.includes(key));
  if (unknown !== undefined) throw badRequest(`Invalid privilege key: ${unknown}`);
  return keys;
}
