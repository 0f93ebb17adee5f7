// Asks a person at Google for access to the contacts alone, and takes the answer: once, within ten minutes, and only for the
// Google account that the person has linked.
import { createHash, randomBytes } from "node:crypto";
import type { GoogleContactOAuthState } from "../../../../generated/prisma/client.js";
import { database, getActiveClient, getActiveTenantSlug, getControlPlaneClient } from "../../database.js";
import { badRequest, conflict, unauthorized } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { getProviderConnection } from "../federation/identityProviders.service.js";
import { frontendRedirectBase, redirectUri as signInRedirectUri } from "../federation/ssoOrigins.js";
import { logEvent } from "../frame/audit.service.js";
import { decryptOrgSecret, encryptOrgSecret } from "../identity/orgSecretCiphertext.js";
import { isWorkspaceLabel } from "../platform/workspaceAddress.js";
import { exchangeCode, platformGoogleConfig } from "./googleAccess.js";
import { CONTACTS_SCOPE, GOOGLE_SCOPES, googleAddress } from "./googleAddresses.js";
import { responseJson } from "./googleAnswer.js";
import { companyOf, storeConnection } from "./googleContacts.service.js";
import { assertNoPending } from "./googleRevocation.service.js";
import { normalizeEmail } from "./googleText.js";

export const STATE_TTL_MS = 10 * 60_000;

type Answered = { state?: string; code?: string; ip?: string | null; userAgent?: string | null };

/**
 * Stores the question and returns the address at which Google puts it. The callback brings back
 * little more than state and code, so the row must hold everything else that complete needs: who
 * asked, for which company, the expected Google account, the verifier and the redirect address.
 */
export async function start(given: { actorUserId: number; tenantSlug?: string | null }) {
  const { actorUserId } = given;
  // Comes before anything is written: when it throws, no question is left behind.
  await assertNoPending({ userId: actorUserId });
  const { clientId, hostedDomain } = await platformGoogleConfig();
  const company = await companyOf(actorUserId);
  const linked = await getProviderConnection(actorUserId, "google");
  if (!linked?.subject) {
    throw conflict("Connect a Google account in My Account before granting Contacts access.", {
      code: "GOOGLE_ACCOUNT_LINK_REQUIRED",
    });
  }
  // Only the hash of the state is stored. The state itself travels through the browser, and
  // findState hashes it again to find the row, so the table alone does not yield a state that
  // would be accepted.
  const state = randomBytes(32).toString("base64url");
  // 64 characters, within the 43 to 128 that PKCE allows. Google sees only the hash of it now and
  // the verifier itself when the code is exchanged, which ties the two steps together.
  const verifier = randomBytes(48).toString("base64url");
  const tenantSlug = resolveTenantSlug(given.tenantSlug);
  const redirectUri = callbackAddress();
  // The answer arrives at the deployment's own address, which knows no workspace yet.
  const { googleContactOAuthState: states } = tenantSlug ? getControlPlaneClient() : getActiveClient();
  // Questions that nobody answered are cleared away whenever a new one is put. It must be the same
  // client as for the create below, or the old rows would be sought in another database.
  await states.deleteMany({ where: { expiresAt: { lte: new Date() } } });
  await states.create({
    data: {
      ...{ stateHash: sha256Hex(state), actorUserId, ...company, tenantSlug, redirectUri },
      googleSubjectHash: sha256Hex(linked.subject),
      codeVerifierCiphertext: encryptOrgSecret(JSON.stringify({ verifier })),
      expiresAt: new Date(Date.now() + STATE_TTL_MS),
    },
  });
  // Offline access together with a forced consent makes Google hand out a refresh token even to
  // somebody who has agreed before; connect refuses an answer without one. The redirect address
  // must be the same here and in the exchange, which is why it is stored with the question. The
  // hosted domain merely steers Google's choice of accounts.
  return {
    authorizationUrl: googleAddress("authorization", {
      client_id: clientId,
      redirect_uri: redirectUri,
      response_type: "code",
      state,
      code_challenge: createHash("sha256").update(verifier).digest("base64url"),
      code_challenge_method: "S256",
      access_type: "offline",
      prompt: "consent",
      include_granted_scopes: "true",
      scope: GOOGLE_SCOPES,
      ...(hostedDomain ? { hd: hostedDomain } : {}),
    }),
  };
}

/** Whatever fails after the question was found, the error says to which workspace the browser belongs. */
export async function complete({ state, code, ip, userAgent }: Answered) {
  // Thrown before the question is looked up, so an answer without a code does not use it up.
  if (!state || !code) throw badRequest("Google Contacts authorization was declined.");
  const asked = await findState(state);
  // Spent before Google is asked for tokens: if connect fails afterwards, the person has to start
  // again. Unknown, late and used states all get the same answer.
  if (!asked || !(await spend(asked))) throw conflict("Google Contacts authorization expired or was already used.");
  const { tenantSlug, actorUserId } = asked;
  try {
    await connect(asked, code, { ip, userAgent });
    return { tenantSlug, actorUserId };
  } catch (error) {
    // The error object itself is passed on, so its status and code survive; only something thrown
    // that is not an Error gets wrapped.
    throw Object.assign(error instanceof Error ? error : new Error(String(error)), {
      googleContactsTenantSlug: tenantSlug,
    });
  }
}

/** The person has said no: the question cannot be answered any more. */
export async function cancel({ state }: { state?: string }): Promise<string | null> {
  // Null means that no question was spent, or that the one spent belonged to no workspace.
  const asked = state ? await findState(state) : null;
  return asked && (await spend(asked)) ? asked.tenantSlug : null;
}

export function contactCenterRedirect(status: string, tenantSlug?: string | null): string {
  const address = new URL("/contact-center", frontendRedirectBase(tenantSlug));
  // Only the exact word "success" counts as connected; any other status, misspelled ones included,
  // shows an error.
  address.searchParams.set("googleContacts", status === "success" ? "connected" : "error");
  return address.href;
}

/**
 * Trades the code for tokens, asks Google whose they are, and stores them last. Each check throws
 * before storeConnection, so a refused answer leaves an existing connection as it was.
 */
async function connect(
  asked: GoogleContactOAuthState,
  code: string,
  origin: { ip?: string | null; userAgent?: string | null },
) {
  const { organizationId, legalEntityId, actorUserId: userId, redirectUri } = asked;
  const { verifier } = JSON.parse(decryptOrgSecret(asked.codeVerifierCiphertext));
  const credentials = await exchangeCode({ code, redirectUri, verifier });
  // exchangeCode turns a missing token into an empty string, which fails here. The scope is
  // checked as well, because people can untick single permissions on Google's consent page and
  // still come back with a valid code.
  if (!credentials.accessToken || !credentials.refreshToken || !credentials.scopes.includes(CONTACTS_SCOPE)) {
    throw unauthorized(
      "Google did not grant offline Contacts access. Please connect again and approve Contacts access.",
    );
  }
  const headers = { Authorization: `Bearer ${credentials.accessToken}` };
  const failure = "Google account profile could not be verified";
  const profile = await responseJson(googleAddress("userinfo"), { headers }, failure);
  const email = normalizeEmail(profile.email);
  // Compared strictly with true: a missing value or the text "true" is refused.
  if (!profile.sub || profile.email_verified !== true || !email) {
    throw unauthorized("Google did not return a verified account for Contacts access.");
  }
  const subject = String(profile.sub);
  // Held against the account that was linked when the question was put, not against the link as it
  // stands now. Only hashes are compared, as the row does not hold the subject itself.
  if (sha256Hex(subject) !== asked.googleSubjectHash) {
    throw unauthorized("Choose the same Google account that is connected in Kelo Rorovi My Account.", {
      code: "GOOGLE_CONTACTS_ACCOUNT_MISMATCH",
    });
  }
  // The workspaces of the hosted service have databases of their own, which are reached through its registry alone.
  if (asked.tenantSlug) throw unauthorized("This workspace is unavailable.");

  // Up to ten minutes have passed since the question was put, so the person must still be active
  // and the company must still belong to the same organization.
  const user = await database.user.findFirst({ where: { id: userId, organizationId, isActive: true } });
  const company = await database.legalEntity.findFirst({ where: { id: legalEntityId, organizationId } });
  if (!user || !company) throw unauthorized("Your account can no longer connect contacts for this company.");
  const owner = { legalEntityId, organizationId, userId };
  await storeConnection(owner, { subject, email, displayName: profile.name, credentials });
  await logEvent({
    ...{ area: "contacts", action: "connectGoogleContacts", actorId: userId, ...origin },
    details: { legalEntityId, provider: "google" },
  });
}

function findState(state: string): Promise<GoogleContactOAuthState | null> {
  // Later than now, the exact opposite of the clean-up in start: a question that expires at this
  // very moment is already too late for both.
  return getControlPlaneClient().googleContactOAuthState.findFirst({
    where: { stateHash: sha256Hex(state), expiresAt: { gt: new Date() } },
  });
}

/** Of two answers to one question the first counts. Spent stays spent, also when the rest fails. */
async function spend({ id, stateHash }: GoogleContactOAuthState): Promise<boolean> {
  // The delete itself decides. When two answers have both found the row, the database removes it
  // for one of them, and the other gets a count of 0. The expiry is tested again, since time may
  // have run out after findState.
  const { count } = await getControlPlaneClient().googleContactOAuthState.deleteMany({
    where: { id, stateHash, expiresAt: { gt: new Date() } },
  });
  return count === 1;
}

function resolveTenantSlug(given: string | null | undefined): string | null {
  // Undefined means the workspace of the current request, while null says outright that there is
  // none. " Acme " becomes "acme", and a blank name counts as no workspace.
  const slug = (given === undefined ? getActiveTenantSlug() : given)?.trim().toLowerCase();
  if (!slug) return null;
  if (!isWorkspaceLabel(slug)) throw badRequest("The Google Contacts request has an invalid workspace.");
  return slug;
}

/**
 * The path begins with a slash, so it replaces the whole path of the sign-in address and keeps
 * only its origin.
 */
const callbackAddress = () => new URL("/contact-center/google/callback", signInRedirectUri()).href;
