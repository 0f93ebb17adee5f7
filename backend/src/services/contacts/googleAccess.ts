// Asks Google in a person's name: with the access that the person has granted, renewed when it runs out.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { database, getActiveClient, type TransactionClient } from "../../database.js";
import { conflict, field, unauthorized } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { getPlatformGoogleSettings } from "../federation/sso.service.js";
import { decryptOrgSecret } from "../identity/orgSecretCiphertext.js";
import { googleAddress } from "./googleAddresses.js";
import { googleStatusOf, responseJson } from "./googleAnswer.js";
import { expiryAfter, type GoogleCredentials, openCredentials, sealCredentials } from "./googleCredentials.js";
import { enqueue } from "./googleRevocation.service.js";
import { scopesFrom } from "./googleText.js";

type AuthorizedRequest = {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  /** Runs before each attempt, after the access has been renewed: what it refuses is not sent. */
  beforeRequest?: () => Promise<unknown>;
};

const renewalAheadMilliseconds = 60_000;
const formHeaders = { "Content-Type": "application/x-www-form-urlencoded" };

/** Read anew each time: the operator may have changed it. */
export async function platformGoogleConfig() {
  const { clientId, clientSecretCiphertext, hostedDomain } = await getPlatformGoogleSettings();
  return { clientId, clientSecret: decryptOrgSecret(clientSecretCiphertext), hostedDomain };
}

export async function googleRequest(
  connection: GoogleContactConnection,
  address: string,
  { beforeRequest, headers, ...options }: AuthorizedRequest = {},
): Promise<Record<string, unknown>> {
  const send = async (token: string) => {
    await beforeRequest?.();
    return responseJson(address, { ...options, headers: { ...headers, Authorization: `Bearer ${token}` } });
  };
  const token = await accessToken(connection);
  try {
    return await send(token);
  } catch (error) {
    if (googleStatusOf(error) !== 401) throw error;
    return send(await accessToken(connection, { forceRefresh: true }));
  }
}

export async function accessToken(
  connection: GoogleContactConnection,
  { forceRefresh = false }: { forceRefresh?: boolean } = {},
): Promise<string> {
  // Read anew: an earlier request of the same exchange may have renewed the access, and the refresh token with it.
  const stored = await database.googleContactConnection.findFirst({ where: generationOf(connection) });
  const credentials = openCredentials((stored ?? connection).credentialsCiphertext);
  const isFresh = Date.parse(credentials.expiresAt) > Date.now() + renewalAheadMilliseconds;
  if (!forceRefresh && isFresh) return credentials.accessToken;
  if (!credentials.refreshToken) {
    throw unauthorized("Reconnect Google Contacts to continue.", { code: "GOOGLE_CONTACTS_RECONNECT_REQUIRED" });
  }
  try {
    return await refreshAccessToken(connection, credentials);
  } catch (error) {
    const lastErrorCode = String(field(error, "code") ?? "GOOGLE_CONTACTS_REFRESH_FAILED").slice(0, 64);
    await database.googleContactConnection
      .updateMany({ where: generationOf(connection), data: { lastErrorAt: new Date(), lastErrorCode } })
      .catch(() => undefined);
    throw error;
  }
}

export async function exchangeCode(given: {
  code: string;
  redirectUri: string;
  verifier: string;
}): Promise<GoogleCredentials> {
  const answer = await askForTokens(
    {
      code: given.code,
      redirect_uri: given.redirectUri,
      grant_type: "authorization_code",
      code_verifier: given.verifier,
    },
    "Google Contacts authorization failed",
  );
  return {
    accessToken: String(answer.access_token ?? ""),
    refreshToken: String(answer.refresh_token ?? ""),
    expiresAt: expiryAfter(answer.expires_in),
    scopes: scopesFrom(answer.scope),
  };
}

/** One consent: whoever writes for an older one must find nothing to write to. */
export function generationOf({ id, googleSubject, connectedAt }: GoogleContactConnection) {
  return { id, googleSubject, connectedAt };
}

/** Whoever connects, renews or disconnects takes this lock first. False for a person who may do none of it any more. */
export async function lockActiveUser(transaction: TransactionClient, userId: number): Promise<boolean> {
  const found = await transaction.$queryRaw<unknown[]>`
    SELECT id FROM User WHERE id = ${userId} AND isActive = 1 FOR UPDATE`;
  return found.length > 0;
}

async function refreshAccessToken(connection: GoogleContactConnection, known: GoogleCredentials): Promise<string> {
  const answer = await askForTokens(
    { refresh_token: known.refreshToken, grant_type: "refresh_token" },
    "Reconnect Google Contacts to continue",
  );
  const credentials = {
    accessToken: String(answer.access_token ?? ""),
    refreshToken: answer.refresh_token ? String(answer.refresh_token) : known.refreshToken,
    expiresAt: expiryAfter(answer.expires_in),
    scopes: answer.scope ? scopesFrom(answer.scope) : known.scopes,
  };
  const credentialsCiphertext = sealCredentials(credentials);
  const { userId } = connection;
  const isStored = await inTransaction(getActiveClient(), async (transaction) => {
    const isWithdrawn =
      !(await lockActiveUser(transaction, userId)) ||
      (await transaction.googleOAuthRevocation.findFirst({ where: { userId }, select: { id: true } })) !== null;
    const { count } = isWithdrawn
      ? { count: 0 }
      : await transaction.googleContactConnection.updateMany({
          where: generationOf(connection),
          data: {
            ...{ credentialsCiphertext, grantedScopes: credentials.scopes.join(" ") },
            ...{ lastErrorAt: null, lastErrorCode: null },
          },
        });
    // Google has just given new tokens for a consent that nobody holds any more: they are withdrawn like the old ones.
    if (count !== 1) await enqueue({ ...connection, credentialsCiphertext }, transaction);
    return count === 1;
  });
  if (isStored) return credentials.accessToken;
  throw conflict("Google Contacts access changed. Reconnect before synchronizing.", {
    code: "GOOGLE_CONTACTS_CONNECTION_CHANGED",
  });
}

async function askForTokens(grant: Record<string, string>, failure: string): Promise<Record<string, unknown>> {
  const { clientId, clientSecret } = await platformGoogleConfig();
  const form = new URLSearchParams({ client_id: clientId, client_secret: clientSecret, ...grant });
  return responseJson(googleAddress("token"), { method: "POST", headers: formHeaders, body: form.toString() }, failure);
}
