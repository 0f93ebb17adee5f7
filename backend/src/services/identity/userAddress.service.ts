// Makes up a sign-in address for a user who has none.
import { database } from "../../database.js";
import { conflict } from "../../errors.js";
import { identityAliasDomain } from "../federation/identityAddresses.js";
import { normalizeRoleName } from "./roleNames.js";

const mostCandidates = 100;

/** The name at the domain of aliases, with a number where others have the name already. */
export async function buildUniqueRoleEmail({
  organizationId,
  name,
  roleName,
  excludeUserId,
}: {
  organizationId: number;
  name: string;
  roleName: string;
  excludeUserId?: number;
}): Promise<string> {
  const localPart = slugOf(name) || normalizeRoleName(roleName, "accountant");
  const candidates = Array.from(
    { length: mostCandidates },
    (_, index) => `${localPart}${index === 0 ? "" : index + 1}@${identityAliasDomain()}`,
  );
  const holders = await database.user.findMany({
    where: { organizationId, email: { in: candidates }, id: { not: excludeUserId } },
    select: { email: true },
  });
  const taken = new Set(holders.map(({ email }) => email));
  const free = candidates.find((candidate) => !taken.has(candidate));
  if (!free) throw conflict("Could not generate a unique user email");
  return free;
}

function slugOf(name: string): string {
  return name
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ".")
    .replace(/^\.|\.$/g, "");
}
