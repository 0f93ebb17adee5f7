// Reads and changes one person's preferences. Two devices that save different sections at once both keep their change.
import { database } from "../../database.js";
import { badRequest } from "../../errors.js";
import { withLocalUserTransaction } from "../identity/localTransaction.js";
import {
  mergeUserPreferencesPatch,
  normalizeUserPreferences,
  type UserPreferences,
} from "./userPreferencesDocument.js";

const longestPatch = 600_000;
/** Every request of the person reads the document: grown patch by patch, it would hold up everyone. */
const longestDocument = 2_000_000;

export async function getUserPreferencesForUser(userId: unknown): Promise<UserPreferences> {
  const id = Number(userId);
  const user = id > 0 ? await database.user.findUnique({ where: { id }, select: { preferences: true } }) : null;
  return normalizeUserPreferences(user?.preferences);
}

export async function patchUserPreferencesForUser(userId: unknown, patch: unknown): Promise<UserPreferences> {
  const id = Number(userId);
  if (!id) throw badRequest("valid user id is required");
  if (JSON.stringify(patch ?? {}).length > longestPatch) throw badRequest("preferences payload too large");
  return withLocalUserTransaction(async (transaction) => {
    await transaction.$queryRaw`SELECT id FROM User WHERE id = ${id} FOR UPDATE`;
    const user = await transaction.user.findUniqueOrThrow({ where: { id }, select: { preferences: true } });
    const merged = mergeUserPreferencesPatch(user.preferences, patch);
    const json = JSON.stringify(merged);
    if (json.length > longestDocument) throw badRequest("preferences payload too large");
    await transaction.user.update({ where: { id }, data: { preferences: JSON.parse(json) } });
    return merged;
  });
}
