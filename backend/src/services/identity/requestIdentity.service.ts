// Who is asking, and what they may do: read anew for every request, so that a right withdrawn is gone at once.
import { type AnyClient, getActiveClient } from "../../database.js";
import { canOpenTransaction } from "../../inTransaction.js";
import { ensureForUser } from "../federation/globalIdentity.service.js";
import type { UserPreferences } from "../settings/userPreferencesDocument.js";
import { mapUserWithPreferences, type PublicUser } from "./publicUser.js";
import { loadUserWithRoles } from "./userRights.js";

export type RequestIdentity = Omit<PublicUser, "isActive" | "activationPending"> & { preferences: UserPreferences };

/** Null for whoever may no longer do anything here: a missing or a deactivated user. */
export async function getUserPrivilegesById(
  userId: unknown,
  client: AnyClient = getActiveClient(),
): Promise<RequestIdentity | null> {
  const id = Number(userId);
  if (!(id > 0)) return null;
  const user = await loadUserWithRoles(id, client);
  if (!user?.isActive) return null;
  // The directory has connections of its own. Asked from within transactions, it could wait for one that never comes.
  if (user.organizationId && canOpenTransaction(client)) await ensureForUser(user, { client });
  const { isActive: _isActive, activationPending: _pending, ...identity } = mapUserWithPreferences(user);
  return identity;
}
