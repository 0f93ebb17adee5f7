// Switches the authenticator app on and off for the signed-in person, and renews the codes for emergencies.
import { isRecord } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { badRequest, conflict, notFound, unauthorized, unprocessable } from "../../errors.js";
import {
  generateRecoveryCodes,
  hashRecoveryCodes,
  storedHashes,
  verifyUserMfaCode,
  withoutAuthenticatorApp,
} from "./mfa.service.js";
import { decryptSecret, encryptSecret } from "./mfaSecret.js";
import { hasAuthenticatorApp } from "./publicUser.js";
import {
  createUserSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
  revokeActiveUserSecurityTokens,
  TOKEN_KINDS,
} from "./securityToken.service.js";
import { buildOtpAuthUri, generateTotpSecret, matchingTotpStep } from "./totp.js";

/** Nothing changes for the account until a code from the app shows that the secret has arrived there. */
export async function startMfaEnrollment(userId: number) {
  const user = await database.user.findUnique({ where: { id: userId } });
  if (!user) throw notFound("user not found");
  // Whoever has an app must switch it off first, which takes a code; a running enrolment can
  // therefore not begin over a working factor.
  if (hasAuthenticatorApp(user)) throw conflict("MFA is already enabled for this account.");
  const secret = generateTotpSecret();
  const recoveryCodes = generateRecoveryCodes();
  // For 900 seconds, a quarter of an hour, the token's row keeps the sealed secret and the hashes
  // of the recovery codes. Completion reads them from there, so the browser never sends a secret
  // back.
  const { token: challengeToken, row } = await createUserSecurityToken({
    userId,
    kind: TOKEN_KINDS.mfaEnroll,
    expiresInSeconds: 900,
    metadata: { secretCiphertext: encryptSecret(secret), recoveryCodeHashes: hashRecoveryCodes(recoveryCodes) },
  });
  const otpauthUri = buildOtpAuthUri({ issuer: "Kelo Rorovi", accountName: user.email, secret });
  // The recovery codes leave in plain text here and nowhere later: only their hashes are stored.
  return { challengeToken, secret, otpauthUri, recoveryCodes, expiresAt: row.expiresAt };
}

export async function completeMfaEnrollment(given: {
  userId: number;
  challengeToken: unknown;
  code: unknown;
}): Promise<{ enabled: true }> {
  const { userId, challengeToken, code } = given;
  const pending = await getActiveUserSecurityToken(challengeToken, TOKEN_KINDS.mfaEnroll);
  // A challenge that is not found gives `undefined`, which equals no user id, so this one check
  // refuses both a lapsed challenge and one that belongs to somebody else.
  if (pending?.userId !== userId) throw conflict("MFA enrollment is invalid or has expired.");
  const { secretCiphertext, recoveryCodeHashes } = isRecord(pending.metadata) ? pending.metadata : {};
  const hashes = storedHashes(recoveryCodeHashes);
  // The metadata may have any shape. Without a sealed secret, or with no usable hash left, the
  // account would end up with an app or a list that opens nothing.
  if (typeof secretCiphertext !== "string" || hashes.length === 0) throw unprocessable("MFA enrollment is incomplete.");
  const step = matchingTotpStep(decryptSecret(secretCiphertext), code);
  // Thrown before the challenge is spent: after a mistyped code the person can try again with the
  // same one until it expires.
  if (step === null) throw badRequest("Verification code is incorrect.");
  // Must come before the account is written: a challenge that was spent in the meantime stops here
  // and changes nothing.
  if (!(await markUserSecurityTokenConsumed(pending.id))) throw badRequest("MFA enrollment is no longer active.");
  // All four fields change in one write. If the code belonged to step 100, `consumeTotpForUser`
  // refuses step 100 from now on, as it asks for a last step below the new one, and accepts 101.
  await database.user.update({
    where: { id: userId },
    data: {
      mfaEnabledAt: new Date(),
      mfaSecretCiphertext: secretCiphertext,
      mfaRecoveryCodes: hashes,
      // The code that finished the enrolment signs nobody in.
      mfaLastUsedStep: step,
    },
  });
  return { enabled: true };
}

/** The caller has asked for the proof of the account; here the factor itself must be shown once more. */
export async function disableMfaForUser(userId: number, code: unknown): Promise<{ disabled: boolean }> {
  const user = await database.user.findUnique({ where: { id: userId } });
  // Nothing to switch off is no error, and no code is looked at.
  if (!user || !hasAuthenticatorApp(user)) return { disabled: false };
  // A recovery code does as well as one from the app, so a lost phone does not keep the factor on.
  // Whichever it was, it is spent by this check.
  if (!(await verifyUserMfaCode(user, code))) {
    throw unauthorized("MFA code is incorrect.", { code: "MFA_CODE_INCORRECT" });
  }
  await database.user.update({ where: { id: userId }, data: withoutAuthenticatorApp });
  // An enrolment still open could otherwise be completed afterwards and switch the app on again
  // with its own secret.
  await revokeActiveUserSecurityTokens({ userId, kind: TOKEN_KINDS.mfaEnroll });
  return { disabled: true };
}

export async function regenerateRecoveryCodesForUser(userId: number): Promise<{ recoveryCodes: string[] }> {
  const user = await database.user.findUnique({ where: { id: userId } });
  if (!user || !hasAuthenticatorApp(user)) {
    throw badRequest("MFA must be enabled before recovery codes can be regenerated.");
  }
  const recoveryCodes = generateRecoveryCodes();
  // The whole list is replaced: with three of eight codes used, the five left over stop working
  // and eight new ones count. The secret and the last used step stay, so the app goes on as
  // before.
  await database.user.update({
    where: { id: userId },
    data: { mfaRecoveryCodes: hashRecoveryCodes(recoveryCodes) },
  });
  return { recoveryCodes };
}
