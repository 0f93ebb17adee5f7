// How strong a password must be, and when a person has to choose a new one.
import { dayMilliseconds } from "../../../../lib/durations.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { badRequest, unprocessable } from "../../errors.js";
import { isTooLongForBcrypt, PASSWORD_MAX_BYTES } from "./bcryptPassword.js";
import { isDevelopmentBootstrapIdentity } from "./loginAddress.js";
import { getSettings } from "./organizationSettings.service.js";
import { isMarkedForUpgrade } from "./passwords.js";
import type { PasswordPolicy } from "./securityPolicy.js";

/**
 * A floor, not a default alone: an organisation may ask for more, never for less. The message in
 * assertStrongPassword spells out the 12 and the "three" itself and must be changed along with
 * these constants.
 */
export const PASSWORD_MIN_LENGTH = 12;
const leastClasses = 3;

/**
 * Entries must be in lower case, because isCommonPassword lowers what it looks up. Any white space
 * parts them, the line break included.
 */
const commonPasswords = new Set(
  `password password1 password12 password123 12345678 123456789 1234567890 111111 qwerty qwerty123 qwertyuiop
  welcome welcome1 welcome123 admin admin123 changeme change-me letmein`.split(/\s+/),
);

/**
 * Both ends are allowed. A setting without an entry here is refused by
 * validatePasswordPolicyPatch, so a new one needs its bounds first. For expiryDays, 0 means that
 * passwords do not expire.
 */
const policyBounds: Record<string, [least: number, most: number]> = {
  minLength: [PASSWORD_MIN_LENGTH, PASSWORD_MAX_BYTES],
  requiredCharacterClasses: [leastClasses, 4],
  expiryDays: [0, 3650],
};

export type PasswordRequirements = {
  passwordChangeRequired: boolean;
  /**
   * When both reasons hold, "upgrade" is the one given.
   */
  passwordChangeReason: "upgrade" | "expired" | null;
  passwordExpiresAt: string | null;
  passwordPolicy: { minLength: number; requiredCharacterClasses: number; maxBytes: number };
};

/** A stored user, or the record that a request carries of one. */
export type PasswordHolder = {
  email?: string | null;
  passwordHash?: string | null;
  /**
   * If present, it wins over passwordHash, so a record that does not carry the hash can still say
   * that there is one.
   */
  hasPassword?: boolean;
  passwordUpgradeRequired?: boolean;
  passwordChangedAt?: Date | null;
  activatedAt?: Date | null;
  createdAt?: Date | null;
};

/** One point for each kind of character. Whatever is no letter or digit of English counts as a symbol. */
export function getPasswordComplexityScore(password: string): number {
  // "Summer-2024" scores 4. In "éa1" the é counts as a symbol, which makes 3.
  return [/[a-z]/, /[A-Z]/, /[0-9]/, /[^A-Za-z0-9]/].filter((kind) => kind.test(password)).length;
}

export function isStrongPassword(password: string): boolean {
  return (
    password.length >= PASSWORD_MIN_LENGTH &&
    !isTooLongForBcrypt(password) &&
    getPasswordComplexityScore(password) >= leastClasses
  );
}

export function isCommonPassword(password: string): boolean {
  // Only the whole password is compared: "Welcome1" is found, "Welcome1-abcd" is not.
  return commonPasswords.has(password.toLowerCase());
}

export function assertStrongPassword(password: string, fieldName = "password"): void {
  // Asked first, because isStrongPassword refuses long passwords too, and its message would speak
  // of too few characters. Bytes count here: 37 times "é" is 37 characters but 74 bytes.
  if (isTooLongForBcrypt(password)) {
    const text = "must use at most 72 UTF-8 bytes (non-English characters may use more than one byte).";
    throw unprocessable(`${fieldName} ${text}`, { code: "PASSWORD_TOO_LONG" });
  }
  // Every listed word is shorter than 12 characters and would fail the next test as well. Standing
  // before it, this gives the fitting reason.
  if (isCommonPassword(password)) {
    throw badRequest(`${fieldName} is too common — choose something less guessable.`);
  }
  if (!isStrongPassword(password)) {
    const text =
      "must be at least 12 characters and include at least three of uppercase, lowercase, number, and symbol";
    throw badRequest(`${fieldName} ${text}`);
  }
}

export async function assertOrganizationPasswordPolicy(password: string, fieldName = "password"): Promise<void> {
  assertStrongPassword(password, fieldName);
  const { minLength, requiredCharacterClasses } = (await getSettings()).passwordPolicy;
  // The policy can only tighten what has passed above: "Abcdefgh1234" has 12 characters of three
  // kinds, and fails here once minLength is 14 or four kinds are required.
  if (password.length >= minLength && getPasswordComplexityScore(password) >= requiredCharacterClasses) return;
  throw badRequest(
    `${fieldName} must be at least ${minLength} characters and include at least ${requiredCharacterClasses} of uppercase, lowercase, number, and symbol`,
  );
}

export function validatePasswordPolicyPatch(policy: unknown): Partial<PasswordPolicy> {
  const refuse = (message: string) => badRequest(message, { code: "PASSWORD_POLICY_INVALID" });
  if (!isRecord(policy)) throw refuse("Password policy must be an object.");
  for (const [name, value] of Object.entries(policy)) {
    // Object.hasOwn keeps inherited names such as "constructor" from passing as settings. An
    // unknown name gets [0, 0], and the 0 as upper bound marks it for refusal.
    const [least, most] = (Object.hasOwn(policyBounds, name) && policyBounds[name]) || [0, 0];
    // Text is refused even if it looks like a number, since Number.isInteger("14") is false. A
    // minLength of 11 fails, 12 passes.
    if (most === 0 || !Number.isInteger(value) || Number(value) < least || Number(value) > most) {
      throw refuse(`Password policy ${name} must be an integer from ${least} to ${most}.`);
    }
  }
  return { ...policy };
}

export function getPasswordRequirements(
  user: PasswordHolder,
  settings: { passwordPolicy?: Partial<PasswordPolicy> } = {},
  now = Date.now(),
): PasswordRequirements {
  const policy = settings.passwordPolicy ?? {};
  const hasPassword = user.hasPassword ?? Boolean(user.passwordHash);
  const mustUpgrade = hasPassword && (user.passwordUpgradeRequired || isMarkedForUpgrade(user.passwordHash));
  const expiryDays = policy.expiryDays ?? 0;
  // The best known date of the password: its last change, else the activation, else the creation
  // of the account.
  const changedAt = user.passwordChangedAt ?? user.activatedAt ?? user.createdAt;
  const expiresAt = expiryDays > 0 && changedAt ? new Date(changedAt.getTime() + expiryDays * dayMilliseconds) : null;
  // Once expiry is on, a password with no known date counts as expired. With expiryDays 90, one
  // changed 100 days ago ran out 10 days ago.
  const isExpired = hasPassword && expiryDays > 0 && (!expiresAt || expiresAt.getTime() <= now);
  return {
    passwordChangeRequired: mustUpgrade || isExpired,
    passwordChangeReason: mustUpgrade ? "upgrade" : isExpired ? "expired" : null,
    passwordExpiresAt: expiresAt?.toISOString() ?? null,
    passwordPolicy: {
      minLength: within(policy.minLength || PASSWORD_MIN_LENGTH, PASSWORD_MIN_LENGTH, PASSWORD_MAX_BYTES),
      requiredCharacterClasses: within(policy.requiredCharacterClasses || leastClasses, leastClasses, 4),
      maxBytes: PASSWORD_MAX_BYTES,
    },
  };
}

/** A developer's database may be months old: its account must not ask for a new password at every start. */
export function getAuthPasswordRequirements(
  user: PasswordHolder,
  settings: { passwordPolicy?: Partial<PasswordPolicy> } = {},
  now = Date.now(),
  environment: Record<string, string | undefined> = process.env,
): PasswordRequirements {
  const neverExpires = isDevelopmentBootstrapIdentity(user, environment);
  // A copy, because the policy may be the document that getSettings shares. Only expiry is
  // switched off: a password marked for upgrade must still be changed.
  const policy = neverExpires ? { ...settings.passwordPolicy, expiryDays: 0 } : settings.passwordPolicy;
  return getPasswordRequirements(user, { passwordPolicy: policy }, now);
}

/**
 * Brings stored values that lie outside the bounds back to the nearest end: a minLength of 8 is
 * reported as 12, and 6 character classes as 4.
 */
function within(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
