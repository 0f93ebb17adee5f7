// The stored password: how it is written, and what older forms still open the account.
import { type HttpError, unprocessable } from "../../errors.js";
import { equalInConstantTime, sha256Hex } from "../../security/digest.js";
import { compareSync, hashSync, isTooLongForBcrypt, needsRehash } from "./bcryptPassword.js";
import { compare, hash } from "./passwordWork.js";

/**
 * Before a hash of a password that was once accepted although longer than bcrypt can see: it opens the account, and the
 * person must choose a new one.
 */
export const PASSWORD_UPGRADE_PREFIX = "kelo:password-upgrade:";

export type PasswordVerification = {
  ok: boolean;
  /** The hash is of an older form and should be replaced while the password is at hand. */
  needsRehash: boolean;
  passwordUpgradeRequired?: true;
};

export async function hashPasswordAsync(password: string): Promise<string> {
  if (isTooLongForBcrypt(password)) throw tooLong();
  return hash(password);
}

/** For callers that cannot wait for the workers: it holds up the whole process meanwhile. */
export function hashPassword(password: string): string {
  if (isTooLongForBcrypt(password)) throw tooLong();
  return hashSync(password);
}

/** The oldest form, without salt. It is only read, never written. */
export function hashPasswordLegacy(password: string): string {
  return sha256Hex(password);
}

export async function verifyPasswordAsync(password: unknown, storedHash: unknown): Promise<PasswordVerification> {
  const { text, encoded, isMarked } = partsOf(password, storedHash);
  return describe(
    text,
    encoded,
    isMarked,
    isBcrypt(encoded) ? await compare(text, encoded) : matchesLegacy(text, encoded),
  );
}

export function verifyPassword(password: unknown, storedHash: unknown): PasswordVerification {
  const { text, encoded, isMarked } = partsOf(password, storedHash);
  return describe(
    text,
    encoded,
    isMarked,
    isBcrypt(encoded) ? compareSync(text, encoded) : matchesLegacy(text, encoded),
  );
}

export function isMarkedForUpgrade(storedHash: string | null | undefined): boolean {
  return Boolean(storedHash?.startsWith(PASSWORD_UPGRADE_PREFIX));
}

function partsOf(password: unknown, storedHash: unknown) {
  const stored = String(storedHash ?? "");
  const isMarked = isMarkedForUpgrade(stored);
  return {
    text: String(password ?? ""),
    encoded: isMarked ? stored.slice(PASSWORD_UPGRADE_PREFIX.length) : stored,
    isMarked,
  };
}

function describe(password: string, encoded: string, isMarked: boolean, ok: boolean): PasswordVerification {
  const isOutdated = isBcrypt(encoded) ? !isTooLongForBcrypt(password) && needsRehash(encoded) : true;
  return {
    ok,
    needsRehash: ok && !isMarked && isOutdated,
    ...(isMarked && encoded ? { passwordUpgradeRequired: true } : {}),
  };
}

function isBcrypt(encoded: string): boolean {
  return encoded.startsWith("$2");
}

function matchesLegacy(password: string, encoded: string): boolean {
  return encoded !== "" && equalInConstantTime(encoded, hashPasswordLegacy(password));
}

function tooLong(): HttpError {
  return unprocessable("Password must use at most 72 UTF-8 bytes.", { code: "PASSWORD_TOO_LONG" });
}
