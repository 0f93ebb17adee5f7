// The end of every way to sign in: a new session, and all that the client must know about the person.
import { type AnyClient, database, getActiveClient } from "../../database.js";
import { unauthorized } from "../../errors.js";
import { ensureForUser } from "../federation/globalIdentity.service.js";
import { queueNewDeviceLogin } from "../messaging/emailSecurityNotification.service.js";
import type { UserPreferences } from "../settings/userPreferencesDocument.js";
import { type AuthenticationMethod, createSessionForUser } from "./authSession.service.js";
import { getSettings } from "./organizationSettings.service.js";
import { getAuthPasswordRequirements, type PasswordRequirements } from "./passwordRules.js";
import { mapUserWithPreferences, type PublicUser } from "./publicUser.js";
import { loadUserWithRoles, type UserWithRights } from "./userRights.js";

export type SignedInPayload = PublicUser &
  PasswordRequirements & { preferences: UserPreferences; token: string; needsCompanyOwner: boolean };

/** Who signs in, as the request tells it. */
export type Caller = { ipAddress?: string | null; userAgent?: string | null; language?: string };

export type SignInOptions = Caller & { needsCompanyOwner?: boolean; authenticationMethod?: AuthenticationMethod };

export async function createAuthenticatedSessionPayload(
  userId: number,
  { needsCompanyOwner = false, authenticationMethod, ...caller }: SignInOptions = {},
): Promise<SignedInPayload> {
  const user = assertLoginSessionAllowed(await loadUserWithIdentity(userId));
  const { ipAddress, language } = caller;
  const userAgent = caller.userAgent?.slice(0, 255) ?? "";
  const isNewDevice = userAgent !== "" && (await database.userSession.count({ where: { userId, userAgent } })) === 0;
  const { token } = await createSessionForUser(userId, { ipAddress, userAgent, authenticationMethod });
  // The person is in, whether or not the letter can be written.
  if (isNewDevice) await queueNewDeviceLogin({ user, userAgent, ipAddress, language }).catch(() => undefined);
  return {
    ...mapUserWithPreferences(user),
    ...getAuthPasswordRequirements(user, await getSettings()),
    token,
    needsCompanyOwner,
  };
}

/** A user with rights and, where the user belongs to an organisation, with the identity in the directory. */
export async function loadUserWithIdentity(
  userId: number,
  client: AnyClient = getActiveClient(),
): Promise<UserWithRights | null> {
  const user = await loadUserWithRoles(userId, client);
  if (user?.organizationId) await ensureForUser(user, { client });
  return user;
}

export function assertLoginSessionAllowed<Account extends { isActive: boolean }>(user: Account | null): Account {
  if (!user?.isActive) throw unauthorized("This account is no longer active.");
  return user;
}
