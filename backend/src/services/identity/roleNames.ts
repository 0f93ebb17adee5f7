// The names of roles. All owners share one role; everybody else has a role of their own, stored with the person's number.
import { badRequest } from "../../errors.js";

export const ROLE_NAME_USER_SCOPE_SUFFIX = "__u";
export const USER_ROLE_MAX_LENGTH = 64;

export function normalizeRoleName(raw: unknown, fallback = "custom"): string {
  return (
    String(raw ?? "")
      .trim()
      .toLowerCase() || fallback
  );
}

export function toStoredRoleNameForUser(roleName: unknown, userId: number): string {
  const name = normalizeRoleName(roleName, "accountant");
  return name === "owner" || !(userId > 0) ? name : `${name}${ROLE_NAME_USER_SCOPE_SUFFIX}${userId}`;
}

export function toDisplayRoleName(storedRoleName: unknown): string {
  const name = normalizeRoleName(storedRoleName);
  return splitUserScope(name)?.roleName ?? name;
}

export function isUserScopedRoleName(storedRoleName: unknown): boolean {
  return splitUserScope(normalizeRoleName(storedRoleName, "")) !== null;
}

/** Looks at the name as it was chosen, before the person's number is added. */
export function assertValidRoleName(roleName: unknown): void {
  const name = normalizeRoleName(roleName, "accountant");
  if (name.length > USER_ROLE_MAX_LENGTH) throw badRequest("role must be 64 characters or fewer");
  if (!/^[a-z0-9][a-z0-9._-]*$/i.test(name)) throw badRequest("role contains unsupported characters");
}

function splitUserScope(name: string): { roleName: string } | null {
  const position = name.lastIndexOf(ROLE_NAME_USER_SCOPE_SUFFIX);
  const userId = Number(name.slice(position + ROLE_NAME_USER_SCOPE_SUFFIX.length));
  return position > 0 && userId > 0 ? { roleName: name.slice(0, position) } : null;
}
