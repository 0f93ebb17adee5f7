// Accepts the codes of the second factor, each of them once: from the authenticator app, or from the list for emergencies.
import { randomBytes } from "node:crypto";
import { Prisma, type User } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { sha256Hex } from "../../security/digest.js";
import { decryptSecret } from "./mfaSecret.js";
import { hasAuthenticatorApp } from "./publicUser.js";
import { matchingTotpStep, normalizeCode, type TotpOptions, toBase32 } from "./totp.js";

export const RECOVERY_CODE_COUNT = 8;
export const RECOVERY_CODE_LENGTH = 20;

/** What a user row holds once the authenticator app is switched off. */
export const withoutAuthenticatorApp = {
  mfaEnabledAt: null,
  mfaSecretCiphertext: null,
  mfaRecoveryCodes: Prisma.DbNull,
  mfaLastUsedStep: null,
};

type Factor = Pick<User, "id" | "mfaEnabledAt" | "mfaSecretCiphertext">;

/** Which kind of code it was. An accepted code is spent. */
export async function verifyUserMfaCode(user: Factor, code: unknown): Promise<"totp" | "recovery" | false> {
  if (!hasAuthenticatorApp(user)) return false;
  if (await consumeTotpForUser(user, code)) return "totp";
  return (await consumeRecoveryCodeForUser(user.id, code)) && "recovery";
}

export async function consumeTotpForUser(user: Factor, code: unknown, options?: TotpOptions): Promise<boolean> {
  const { id, mfaEnabledAt, mfaSecretCiphertext } = user;
  if (!mfaEnabledAt || !mfaSecretCiphertext) return false;
  const secret = readableSecret(mfaSecretCiphertext);
  const step = secret === null ? null : matchingTotpStep(secret, code, options);
  if (step === null) return false;
  // Two sign-ins with one code, at whatever servers: the second finds the step taken.
  const accepted = await database.user.updateMany({
    where: {
      id,
      isActive: true,
      mfaEnabledAt,
      mfaSecretCiphertext,
      OR: [{ mfaLastUsedStep: null }, { mfaLastUsedStep: { lt: step } }],
    },
    data: { mfaLastUsedStep: step },
  });
  return accepted.count === 1;
}

export async function consumeRecoveryCodeForUser(userId: number, code: unknown): Promise<boolean> {
  const user = await database.user.findUnique({ where: { id: userId } });
  if (!user?.isActive || !hasAuthenticatorApp(user)) return false;
  const hashes = storedHashes(user.mfaRecoveryCodes);
  const used = sha256Hex(normalizeCode(code));
  if (!hashes.includes(used)) return false;
  const { mfaEnabledAt, mfaSecretCiphertext } = user;
  const accepted = await database.user.updateMany({
    where: { id: userId, isActive: true, mfaEnabledAt, mfaSecretCiphertext, mfaRecoveryCodes: { equals: hashes } },
    data: { mfaRecoveryCodes: hashes.filter((hash) => hash !== used) },
  });
  return accepted.count === 1;
}

/** Shown to the person once, in groups of four. */
export function generateRecoveryCodes(): string[] {
  const codes = new Set<string>();
  while (codes.size < RECOVERY_CODE_COUNT) codes.add(toBase32(randomBytes(13)).slice(0, RECOVERY_CODE_LENGTH));
  return [...codes].map((code) => (code.match(/.{4}/g) ?? []).join("-"));
}

export function hashRecoveryCodes(codes: unknown): string[] {
  return Array.isArray(codes) ? codes.map((code) => sha256Hex(normalizeCode(code))) : [];
}

export function storedHashes(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((hash) => typeof hash === "string" && hash !== "") : [];
}

/** A secret sealed under a former AUTH_SECRET matches nothing: the recovery codes must still open the account. */
function readableSecret(ciphertext: string): string | null {
  try {
    return decryptSecret(ciphertext);
  } catch {
    return null;
  }
}
