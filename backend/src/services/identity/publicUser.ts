// The one form in which a user leaves the server. No hash, secret or recovery code is ever part of it.
import type { PublicIdentity } from "../federation/identityDirectory.js";
import { normalizeUserPreferences, type UserPreferences } from "../settings/userPreferencesDocument.js";
import { isMarkedForUpgrade } from "./passwords.js";
import type { UserWithRights } from "./userRights.js";

/**
 * Fields are copied by name in mapUser, never spread from the user, so a new database column stays
 * inside the server until it is added in both places.
 */
export type PublicUser = {
  id: number;
  organizationId: number | null;
  name: string;
  email: string;
  identity: PublicIdentity | null;
  username: string | null;
  identityAlias: string | null;
  phoneNumber: string | null;
  avatarDataUrl: string | null;
  isActive: boolean;
  /**
   * The opposite of hasPassword: both are read from the same stored hash, and an empty one counts
   * as missing.
   */
  activationPending: boolean;
  activatedAt: Date | null;
  emailVerificationRequired: boolean;
  emailVerificationRequiredAt: Date | null;
  hasPassword: boolean;
  appLockPinConfigured: boolean;
  passwordChangedAt: Date | null;
  createdAt: Date;
  /**
   * The stored hash carries the upgrade prefix: the password still opens the account, but a new
   * one must be chosen.
   */
  passwordUpgradeRequired: boolean;
  mfaEnabled: boolean;
  role: string;
  privileges: string[];
};

/** Where the person's identity in the directory is known, its name and picture are the ones to show. */
export function mapUser(user: UserWithRights & { identity?: PublicIdentity | null }): PublicUser {
  const identity = user.identity ?? null;
  // Both come from one source. With an identity present, an empty picture there gives null even if
  // the user's own record has one, whereas an empty display name does fall back to the user's
  // name.
  const { phoneNumber, avatarDataUrl } = identity ?? user;
  return {
    id: user.id,
    organizationId: user.organizationId,
    name: identity?.displayName || user.name,
    email: user.email,
    identity,
    username: identity?.username ?? null,
    identityAlias: identity?.alias ?? null,
    phoneNumber: phoneNumber || null,
    avatarDataUrl: avatarDataUrl || null,
    isActive: user.isActive,
    activationPending: !user.passwordHash,
    activatedAt: user.activatedAt,
    emailVerificationRequired: user.emailVerificationRequiredAt !== null,
    emailVerificationRequiredAt: user.emailVerificationRequiredAt,
    hasPassword: Boolean(user.passwordHash),
    appLockPinConfigured: Boolean(user.appLockPinHash),
    passwordChangedAt: user.passwordChangedAt,
    createdAt: user.createdAt,
    passwordUpgradeRequired: isMarkedForUpgrade(user.passwordHash),
    mfaEnabled: hasAuthenticatorApp(user),
    role: user.rights.role,
    privileges: user.rights.privileges,
  };
}

/**
 * Request identities are built from this form, which then lose isActive and activationPending; a
 * field added to the public user reaches them as well.
 */
export function mapUserWithPreferences(
  user: UserWithRights & { identity?: PublicIdentity | null },
): PublicUser & { preferences: UserPreferences } {
  return { ...mapUser(user), preferences: normalizeUserPreferences(user.preferences) };
}

/** Half an enrolment is none. */
export function hasAuthenticatorApp(user: { mfaEnabledAt: Date | null; mfaSecretCiphertext: string | null }): boolean {
  // Without Boolean, the expression would return the ciphertext itself, and mapUser would send it
  // out as mfaEnabled. A date without a secret, or a secret without a date, gives false.
  return Boolean(user.mfaEnabledAt && user.mfaSecretCiphertext);
}
