// Proof by passkey: who signed a fresh question with a registered key is the key's owner, whatever else the client says.
import type { AuthenticationResponseJSON, AuthenticatorTransportFuture } from "@simplewebauthn/server";
import type { User, WebauthnCredential } from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { type AnyClient, database, getActiveClient } from "../../database.js";
import { conflict, errorMessage, isInternalFailure, unauthorized } from "../../errors.js";
import { challengeOf, consumeChallenge, recordChallenge } from "./passkeyChallenge.service.js";
import { expectedOriginsForResponse, rpConfig } from "./passkeySettings.js";

/**
 * Must agree with publicCredentialFields: a field named only here breaks the build in
 * listCredentialsForUser, while one added only there is read and handed to callers without a
 * complaint.
 */
export type PublicCredential = Pick<
  WebauthnCredential,
  "id" | "credentialId" | "label" | "deviceType" | "backedUp" | "createdAt" | "lastUsedAt"
>;

const transportNames: readonly AuthenticatorTransportFuture[] = [
  "ble",
  "cable",
  "hybrid",
  "internal",
  "nfc",
  "smart-card",
  "usb",
];

/** Loaded with the first passkey: it takes memory that many an office never needs. */
export const passkeyProtocol = () => import("@simplewebauthn/server");

/**
 * Without a list of keys the browser offers whatever passkey it holds for this site. An account without passkeys gets the
 * same answer as an address that nobody has.
 */
export async function getAuthenticationOptions({ email }: { email?: unknown } = {}) {
  // Anything that is not text counts as no address. The lookup is then skipped, and sign-in goes
  // on with whatever key the browser offers.
  const address = typeof email === "string" ? email.trim().toLowerCase() : "";
  const user = address
    ? await database.user.findFirst({
        where: { email: address, isActive: true },
        select: { webauthnCredentials: { select: { credentialId: true, transports: true } } },
      })
    : null;
  const credentials = user?.webauthnCredentials ?? [];
  const { generateAuthenticationOptions } = await passkeyProtocol();
  // "required" makes the authenticator ask for a PIN, a fingerprint or the like. verifiedCounter
  // insists on the same, so the two settings must change together.
  const options = await generateAuthenticationOptions({
    rpID: rpConfig().id,
    userVerification: "required",
    allowCredentials: credentials.length > 0 ? credentials.map(credentialDescriptor) : undefined,
  });
  // Stored before the options leave, because consumeChallenge can claim only a row that exists.
  // The user stays null even when the address was found: the key that answers decides who signs
  // in.
  await recordChallenge(options.challenge, "authentication", null);
  return { options, origins: expectedOriginsForResponse() };
}

/**
 * The challenge is claimed before the signature is checked, so a failed attempt spends it too and
 * the browser must ask for new options.
 */
export async function verifyAuthentication(answer: unknown): Promise<User> {
  const response = authenticationResponseFrom(answer);
  // This value is only what the client says. consumeChallenge confirms that it was asked here, and
  // the signature check that the key signed this very one.
  const challenge = challengeOf(answer);
  if (!response || !challenge) throw unauthorized("Malformed WebAuthn authentication response.");
  if (!(await consumeChallenge(challenge, "authentication"))) {
    throw conflict("This passkey sign-in request has expired or was already used. Please try again.");
  }
  // The account follows from the key alone. An address given earlier and the userHandle in the
  // answer play no part in choosing it.
  const credential = await database.webauthnCredential.findUnique({ where: { credentialId: response.id } });
  if (!credential) throw unauthorized("This passkey is not registered with any account.");

  // Throws unless the signature holds, so nothing below runs on an unproven answer.
  const counter = await verifiedCounter(response, challenge, credential);
  const { user } = await database.webauthnCredential.update({
    where: { id: credential.id },
    data: { counter, lastUsedAt: new Date() },
    include: { user: true },
  });
  // getAuthenticationOptions looks for active users only when it gets an address. Without one, the
  // key of a deactivated account comes as far as this line.
  if (!user.isActive) throw unauthorized("This account is no longer active.");
  return user;
}

export function listCredentialsForUser(
  userId: number,
  client: AnyClient = getActiveClient(),
): Promise<PublicCredential[]> {
  return client.webauthnCredential.findMany({
    where: { userId },
    orderBy: { createdAt: "desc" },
    select: publicCredentialFields,
  });
}

/** The key itself and its counter stay here. */
export const publicCredentialFields = {
  id: true,
  credentialId: true,
  label: true,
  deviceType: true,
  backedUp: true,
  createdAt: true,
  lastUsedAt: true,
} as const;

export function credentialDescriptor(credential: Pick<WebauthnCredential, "credentialId" | "transports">) {
  return { id: credential.credentialId, transports: transportsFrom(credential.transports) };
}

export function transportsFrom(value: unknown): AuthenticatorTransportFuture[] | undefined {
  // Filtering the known names, not the stored ones, drops unknown entries and duplicates: ["usb",
  // "x", "internal", "usb"] becomes ["internal", "usb"]. A value that is no array gives undefined,
  // so the browser gets no hint.
  return Array.isArray(value) ? transportNames.filter((name) => value.includes(name)) : undefined;
}

async function verifiedCounter(
  response: AuthenticationResponseJSON,
  expectedChallenge: string,
  credential: WebauthnCredential,
): Promise<number> {
  const notVerified = "Passkey sign-in could not be verified.";
  try {
    const { verifyAuthenticationResponse } = await passkeyProtocol();
    // The library also compares counters: with 7 stored, an answer that carries 7 or less is
    // refused, while 0 on both sides passes, since many passkeys do not count.
    const { verified, authenticationInfo } = await verifyAuthenticationResponse({
      response,
      expectedChallenge,
      expectedOrigin: expectedOriginsForResponse(),
      expectedRPID: rpConfig().id,
      requireUserVerification: true,
      credential: {
        id: credential.credentialId,
        publicKey: new Uint8Array(Buffer.from(credential.publicKey, "base64url")),
        counter: Number(credential.counter),
        transports: transportsFrom(credential.transports),
      },
    });
    if (verified) return authenticationInfo.newCounter;
  } catch (cause) {
    // The library reads what a stranger sent: whatever it stumbles over is a refusal, not a fault of ours.
    throw unauthorized(isInternalFailure(cause) ? notVerified : errorMessage(cause), { cause });
  }
  // Reached when the library answers "not verified" without throwing. It stands outside the try,
  // so the catch does not wrap it a second time.
  throw unauthorized(notVerified);
}

function authenticationResponseFrom(answer: unknown): AuthenticationResponseJSON | null {
  if (!isRecord(answer) || !isRecord(answer.response) || typeof answer.id !== "string") return null;
  const { clientDataJSON, authenticatorData, signature, userHandle } = answer.response;
  if (typeof clientDataJSON !== "string" || typeof authenticatorData !== "string" || typeof signature !== "string") {
    return null;
  }
  // Built anew from checked fields, so nothing else that the client sent reaches the library. A
  // missing rawId becomes empty text and fails there, because the library wants it equal to the
  // id.
  return {
    id: answer.id,
    rawId: String(answer.rawId ?? ""),
    type: "public-key",
    clientExtensionResults: {},
    response: {
      clientDataJSON,
      authenticatorData,
      signature,
      userHandle: typeof userHandle === "string" ? userHandle : undefined,
    },
  };
}
