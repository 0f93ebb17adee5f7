// Holds a sign-in open between the password and the code of the second factor. No session exists until both are right.
import type { UserSecurityToken } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { unauthorized } from "../../errors.js";
import { inActiveTransaction } from "../../inTransaction.js";
import { verifyUserMfaCode } from "./mfa.service.js";
import {
  type ActiveSecurityToken,
  createUserSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
  TOKEN_KINDS,
} from "./securityToken.service.js";
import {
  assertLoginSessionAllowed,
  type Caller,
  createAuthenticatedSessionPayload,
  type SignedInPayload,
  type SignInOptions,
} from "./signedInSession.service.js";

/** A new challenge ends the one before it. */
export function createMfaLoginChallenge(
  userId: number,
  {
    needsCompanyOwner = false,
    authenticationMethod,
  }: Pick<SignInOptions, "needsCompanyOwner" | "authenticationMethod">,
): Promise<{ token: string; row: UserSecurityToken }> {
  return createUserSecurityToken({
    userId,
    kind: TOKEN_KINDS.loginMfa,
    expiresInSeconds: 300,
    metadata: { needsCompanyOwner, authenticationMethod: authenticationMethod === "oidc" ? "oidc" : "password_mfa" },
  });
}

export async function findMfaLoginChallenge(challengeToken: string): Promise<ActiveSecurityToken> {
  const challenge = await getActiveUserSecurityToken(challengeToken, TOKEN_KINDS.loginMfa);
  if (!challenge) throw unauthorized("Sign-in challenge is invalid or has expired.");
  return challenge;
}

/** A mistyped code leaves the challenge open. The caller counts the attempts. */
export async function completeMfaLogin(
  challenge: ActiveSecurityToken,
  { code, ...caller }: { code: unknown } & Caller,
): Promise<SignedInPayload> {
  const { id, user, metadata } = challenge;
  // Together: a code that comes too late for this sign-in stays good for the next.
  await inActiveTransaction(async () => {
    if (!(await verifyUserMfaCode(user, code))) throw unauthorized("Verification code is incorrect.");
    assertLoginSessionAllowed(user);
    if (!(await markUserSecurityTokenConsumed(id))) throw unauthorized("Sign-in challenge is no longer active.");
  });
  const { needsCompanyOwner, authenticationMethod } = isRecord(metadata) ? metadata : {};
  return createAuthenticatedSessionPayload(user.id, {
    needsCompanyOwner: needsCompanyOwner === true,
    authenticationMethod: authenticationMethod === "oidc" ? "oidc" : "password_mfa",
    ...caller,
  });
}
