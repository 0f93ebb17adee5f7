// A person's connection to Google Contacts, one for each company: how it comes about, whether it works, and how it ends.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { shortened } from "../../../../lib/shortened.js";
import { database, getActiveClient } from "../../database.js";
import { conflict, field, unauthorized } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";
import { getProviderConnection } from "../federation/identityProviders.service.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { lockActiveUser, platformGoogleConfig } from "./googleAccess.js";
import { CONTACTS_SCOPE } from "./googleAddresses.js";
import { expiryAfter, type GoogleCredentials, openCredentials, sealCredentials } from "./googleCredentials.js";
import { assertNoPending, disconnect as disconnectAt, pending } from "./googleRevocation.service.js";
import { cleanText, normalizeEmail, scopesFrom } from "./googleText.js";

/**
 * Holds the stored Google access of a person per company and guards how it is made and ended.
 * Connecting runs from connectUnified, which picks out a usable account, through
 * validateUnifiedGrant, which turns the token answer into credentials, to storeConnection, which
 * seals them and writes the row in one transaction. A pending revocation blocks both a new
 * connection and the use of a stored one. Ending a connection is handed to the revocation service,
 * narrowed to the present company or not.
 */
type Actor = { actorUserId: number };
type GoogleAccount = { subject: string; email: string; displayName?: unknown; credentials: GoogleCredentials };

/**
 * Bounds the new records of a single run, in import and in export alike; status reports it so that
 * a client can tell how far one run goes.
 */
export const maxCreatesPerSync = 100;

const connectionFields = {
  ...{ email: true, displayName: true, connectedAt: true, lastImportedAt: true },
  ...{ lastExportedAt: true, lastErrorAt: true, lastErrorCode: true },
} as const;

export async function status({ actorUserId }: Actor) {
  const legalEntityId = await getDefaultLegalEntityId();
  // A broken configuration becomes part of the answer instead of an error, so status still tells
  // about the connection itself.
  const configurationError = await platformGoogleConfig().then(
    () => null,
    (error) => {
      const code = field(error, "code");
      // A specific code is passed on; INTERNAL_ERROR, or an error without a textual code, becomes
      // the general "not configured" code.
      return typeof code === "string" && code !== "INTERNAL_ERROR" ? code : "GOOGLE_CONTACTS_NOT_CONFIGURED";
    },
  );
  // The three lookups do not depend on each other. A failing lookup of the linked account counts
  // as no linked account, while a failure of the other two fails the whole status.
  const [connection, linked, revocation] = await Promise.all([
    database.googleContactConnection.findFirst({
      where: { legalEntityId, userId: actorUserId },
      select: connectionFields,
    }),
    getProviderConnection(actorUserId, "google").catch(() => null),
    pending({ userId: actorUserId }),
  ]);
  // The row can still exist while its revocation is pending, so connected needs both conditions.
  // Without a row, spreading null adds nothing: email, connectedAt and the other selected fields
  // are then absent, not null.
  return {
    available: configurationError === null,
    configurationError,
    connected: connection !== null && !revocation.revocationPending,
    ...revocation,
    googleAccountLinked: linked !== null,
    linkedGoogleEmail: linked?.email ?? null,
    managedInAccountSettings: true,
    ...connection,
    maxCreatesPerSync,
  };
}

/** What Google answered to the account link, if it also opens the contacts and lasts without the person being there. */
export function validateUnifiedGrant(
  tokenResponse: Record<string, unknown>,
  previous?: Pick<GoogleCredentials, "refreshToken">,
): GoogleCredentials {
  // Takes the first truthy value among the spellings of a name, so an empty string counts as
  // missing and the next spelling is tried.
  const given = (...names: string[]) => names.map((name) => tokenResponse[name]).find(Boolean);
  const scopes = scopesFrom(given("scope", "scopes"));
  const accessToken = given("access_token", "accessToken");
  // The new token wins. The stored one steps in when the answer brings none, which connectUnified
  // allows for the same Google account alone.
  const refreshToken = given("refresh_token", "refreshToken") ?? previous?.refreshToken;
  // A valid sign-in is not enough: the person can have left the Contacts permission unticked, and
  // then the scope is missing although there is an access token.
  if (!accessToken || !scopes.includes(CONTACTS_SCOPE)) {
    throw unauthorized("Google did not grant Contacts access. Connect again and approve the Contacts permission.", {
      code: "GOOGLE_CONTACTS_PERMISSION_REQUIRED",
    });
  }
  // Reached when neither this answer nor an earlier grant holds a refresh token; without one the
  // access would end with the access token.
  if (!refreshToken) {
    throw unauthorized(
      "Google did not grant offline Contacts access. Connect again and approve the Contacts permission.",
      {
        code: "GOOGLE_CONTACTS_OFFLINE_ACCESS_REQUIRED",
      },
    );
  }
  // expires_at is read as seconds since 1970. If it is missing or not a number, the comparisons
  // below fail and the lifetime counts instead: 3600 gives one hour from now, 30 is raised to 60
  // seconds. 8.64e15 milliseconds is the furthest a Date reaches; beyond it toISOString would
  // throw.
  const endsAt = Number(tokenResponse.expires_at) * 1000;
  return {
    accessToken: String(accessToken),
    refreshToken: String(refreshToken),
    expiresAt:
      endsAt > 0 && endsAt < 8.64e15 ? new Date(endsAt).toISOString() : expiryAfter(given("expires_in", "expiresIn")),
    scopes,
  };
}

/** Takes over the access that came with the person's Google account link. */
export async function connectUnified(given: {
  actorUserId: number;
  subject: unknown;
  email: unknown;
  displayName?: unknown;
  tokenResponse: Record<string, unknown>;
}) {
  const { actorUserId } = given;
  const subject = String(given.subject ?? "").trim();
  const email = normalizeEmail(given.email);
  // Refuses a zero user id, a blank subject or an email that normalizes to nothing before any
  // lookup is made.
  if (!actorUserId || !subject || !email) {
    throw unauthorized("Google did not return a usable account for Contacts access.");
  }
  // An early refusal; storeConnection asks again inside its transaction, because a revocation can
  // begin in between.
  await assertNoPending({ userId: actorUserId });
  const { legalEntityId, organizationId } = await companyOf(actorUserId);
  const stored = await database.googleContactConnection.findFirst({ where: { legalEntityId, userId: actorUserId } });
  // Google sends the lasting token only once: renewed for the same account, the access goes on with the stored one.
  const previous = stored?.googleSubject === subject ? readable(stored.credentialsCiphertext) : undefined;
  const credentials = validateUnifiedGrant(given.tokenResponse, previous);
  const account = { subject, email, displayName: given.displayName, credentials };
  await storeConnection({ legalEntityId, organizationId, userId: actorUserId }, account);
  return { contactsEnabled: true, scopes: credentials.scopes, legalEntityId };
}

/** The connection with which contacts are exchanged now. */
export async function getConnection(actorUserId: number): Promise<GoogleContactConnection> {
  // Asked before the row is read, since a row whose revocation is pending must not serve an
  // exchange.
  await assertNoPending({ userId: actorUserId });
  const legalEntityId = await getDefaultLegalEntityId();
  const connection = await database.googleContactConnection.findFirst({
    where: { legalEntityId, userId: actorUserId },
  });
  if (connection) return connection;
  throw conflict("Connect Google Contacts before synchronizing.", { code: "GOOGLE_CONTACTS_NOT_CONNECTED" });
}

/** Of the present company alone. */
export async function disconnect({ actorUserId }: Actor) {
  return disconnectAt({ userId: actorUserId, legalEntityId: await getDefaultLegalEntityId() });
}

/**
 * Names no company, so the request covers the person's connections without that limit.
 */
export function disconnectAll({ actorUserId }: Actor) {
  return disconnectAt({ userId: actorUserId });
}

/** Writes the connection in the place of an older one to the same Google account; another account must go first. */
export async function storeConnection(
  owner: { legalEntityId: number; organizationId: number; userId: number },
  { subject, email, displayName, credentials }: GoogleAccount,
): Promise<void> {
  const { legalEntityId, userId } = owner;
  // Shortened before both the comparison and the write, so that the stored and the new subject are
  // compared in the same form.
  const googleSubject = shortened(subject, 191);
  const values = {
    ...{ googleSubject, email, displayName: cleanText(displayName) },
    ...{ credentialsCiphertext: sealCredentials(credentials), grantedScopes: credentials.scopes.join(" ") },
  };
  // The user is locked first, and the checks and the write follow in the same transaction, so what
  // they find still holds when the row is written.
  await inTransaction(getActiveClient(), async (transaction) => {
    if (!(await lockActiveUser(transaction, userId))) {
      throw unauthorized("Your account can no longer connect Google Contacts.");
    }
    await assertNoPending({ userId }, transaction);
    const stored = await transaction.googleContactConnection.findFirst({ where: { legalEntityId, userId } });
    // With account A stored, a renewed grant for A passes and replaces the credentials, while B is
    // refused until A has been disconnected.
    if (stored && stored.googleSubject !== googleSubject) {
      throw conflict("Disconnect the existing Google account before connecting another account.", {
        code: "GOOGLE_CONTACTS_ACCOUNT_MISMATCH",
      });
    }
    // A renewal starts connectedAt anew and clears the last error, but leaves the times of the
    // last import and export as they were.
    await transaction.googleContactConnection.upsert({
      where: { legalEntityId_userId: { legalEntityId, userId } },
      create: { ...owner, ...values },
      update: { ...values, connectedAt: new Date(), lastErrorAt: null, lastErrorCode: null },
    });
  });
}

/** The company that the person works in at this moment, as long as the person belongs to it. */
export async function companyOf(userId: number): Promise<{ legalEntityId: number; organizationId: number }> {
  const legalEntityId = await getDefaultLegalEntityId();
  const company = await database.legalEntity.findUnique({
    where: { id: legalEntityId },
    select: { organizationId: true },
  });
  // A company that is not found gives 0 here, which leaves the refusal to the user lookup below.
  const organizationId = company?.organizationId ?? 0;
  const user = await database.user.findFirst({
    where: { id: userId, organizationId, isActive: true },
    select: { id: true },
  });
  if (!user) throw unauthorized("Your account cannot connect contacts for this company.");
  return { legalEntityId, organizationId };
}

/** What cannot be read any more is replaced. */
function readable(ciphertext: string): GoogleCredentials | undefined {
  // Unreadable credentials count as no earlier grant. Google must then send a refresh token again,
  // or validateUnifiedGrant refuses the connection.
  try {
    return openCredentials(ciphertext);
  } catch {
    return undefined;
  }
}
