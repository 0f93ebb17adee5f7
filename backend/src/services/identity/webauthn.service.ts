// Registers and removes the passkeys of the signed-in person.
import type { RegistrationResponseJSON } from "@simplewebauthn/server";
import { isRecord } from "../../../../lib/isRecord.js";
import { database } from "../../database.js";
import { badRequest, conflict, errorMessage, isInternalFailure } from "../../errors.js";
import { recordIdOrNull } from "../../requestInput.js";
import { withLocalUserTransaction } from "./localTransaction.js";
import {
  credentialDescriptor,
  type PublicCredential,
  passkeyProtocol,
  publicCredentialFields,
  transportsFrom,
} from "./passkeyAssertion.service.js";
import { challengeOf, consumeChallenge, recordChallenge } from "./passkeyChallenge.service.js";
import { expectedOriginsForResponse, rpConfig, userHandle } from "./passkeySettings.js";

type KeyOwner = { id: number; email: string; name: string | null };

export async function getRegistrationOptions(user: KeyOwner) {
  const { id: rpID, name: rpName } = rpConfig();
  const registered = await database.webauthnCredential.findMany({ where: { userId: user.id } });
  const { generateRegistrationOptions } = await passkeyProtocol();
  const options = await generateRegistrationOptions({
    rpID,
    rpName,
    userID: userHandle(user.id),
    userName: user.email,
    userDisplayName: user.name || user.email,
    attestationType: "none",
    excludeCredentials: registered.map(credentialDescriptor),
    authenticatorSelection: { residentKey: "preferred", userVerification: "required" },
  });
  await recordChallenge(options.challenge, "registration", user.id);
  return options;
}

export async function verifyRegistration(
  user: Pick<KeyOwner, "id">,
  answer: unknown,
  { label }: { label?: unknown } = {},
): Promise<PublicCredential> {
  const response = registrationResponseFrom(answer);
  const challenge = challengeOf(answer);
  if (!response || !challenge) throw badRequest("Malformed WebAuthn registration response.");
  if ((await consumeChallenge(challenge, "registration"))?.userId !== user.id) {
    throw conflict("This passkey registration request has expired or was already used. Please try again.");
  }
  const { credential, credentialDeviceType, credentialBackedUp } = await verified(response, challenge);
  return database.webauthnCredential.create({
    data: {
      userId: user.id,
      credentialId: credential.id,
      publicKey: Buffer.from(credential.publicKey).toString("base64url"),
      counter: credential.counter,
      transports: transportsFrom(response.response.transports),
      deviceType: credentialDeviceType,
      backedUp: credentialBackedUp,
      label: (typeof label === "string" ? label.trim().slice(0, 120) : "") || "Passkey",
    },
    select: publicCredentialFields,
  });
}

/** The person's row is locked meanwhile: of the last two passkeys, two removals at once must not take both. */
export async function deleteCredential(userId: number, credentialRowId: unknown): Promise<boolean> {
  const id = recordIdOrNull(credentialRowId);
  if (!id) return false;
  return withLocalUserTransaction(async (transaction) => {
    const [user] = await transaction.$queryRaw<{ passwordHash: string | null }[]>`
      SELECT passwordHash FROM User WHERE id = ${userId} FOR UPDATE`;
    const credentials = await transaction.webauthnCredential.findMany({ where: { userId }, select: { id: true } });
    if (!user || !credentials.some((credential) => credential.id === id)) return false;
    if (credentials.length === 1 && !user.passwordHash) {
      const text = "Add another sign-in method before removing your last passkey.";
      throw conflict(text, { code: "LAST_SIGN_IN_METHOD" });
    }
    return (await transaction.webauthnCredential.deleteMany({ where: { id, userId } })).count === 1;
  });
}

async function verified(response: RegistrationResponseJSON, expectedChallenge: string) {
  const notVerified = "Passkey registration could not be verified.";
  try {
    const { verifyRegistrationResponse } = await passkeyProtocol();
    const result = await verifyRegistrationResponse({
      response,
      expectedChallenge,
      expectedOrigin: expectedOriginsForResponse(),
      expectedRPID: rpConfig().id,
      requireUserVerification: true,
    });
    if (result.verified) return result.registrationInfo;
  } catch (cause) {
    throw badRequest(isInternalFailure(cause) ? notVerified : errorMessage(cause), { cause });
  }
  throw badRequest(notVerified);
}

function registrationResponseFrom(answer: unknown): RegistrationResponseJSON | null {
  if (!isRecord(answer) || !isRecord(answer.response) || typeof answer.id !== "string") return null;
  const { clientDataJSON, attestationObject, transports } = answer.response;
  if (typeof clientDataJSON !== "string" || typeof attestationObject !== "string") return null;
  return {
    id: answer.id,
    rawId: String(answer.rawId ?? ""),
    type: "public-key",
    clientExtensionResults: {},
    response: { clientDataJSON, attestationObject, transports: transportsFrom(transports) },
  };
}
