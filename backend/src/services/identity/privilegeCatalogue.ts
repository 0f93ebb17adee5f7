// What a person in a role may do, read from a request.
import { DEFAULT_PERMISSIONS, ROLE_PRESETS } from "../../../../lib/privileges.js";
import { badRequest } from "../../errors.js";

export const MAX_PRIVILEGES_PER_USER = 64;

/**
 * What a person in that role may do. Every role takes what it is given but a marketer's and an owner's: all owners share one
 * role, so that less for one would be less for all.
 */
export function privilegesForRole(role: string, inputPrivileges?: unknown): string[] {
  if (role === "marketer" || role === "owner") return [...(ROLE_PRESETS.get(role) ?? [])];
  return normalizeAndValidatePrivileges(
    inputPrivileges,
    ROLE_PRESETS.get(role) ?? ROLE_PRESETS.get("accountant") ?? [],
  );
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
