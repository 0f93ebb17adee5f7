// The outside accounts, such as Google's, with which a person can sign in.
import type { GlobalIdentityProvider, User } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { badRequest, conflict, isUniqueViolation } from "../../errors.js";
import { ensureForUser, identityForUser } from "./globalIdentity.service.js";
import { areAliasesMailboxes, isIdentityAlias, normalizedEmail } from "./identityAddresses.js";
import { emailUnavailable } from "./identityAllocation.js";
import { controlClient, identityScope, type LocalAccount, recordIdentityEvent } from "./identityDirectory.js";

/**
 * The provider and subject together identify the outside account and find it again at sign-in. The
 * email is checked and claimed when linking, but is not used to look up the link.
 */
export type ProviderAccount = {
  provider: string;
  subject: string;
  email: string;
  emailVerified: boolean;
  profileName?: string | null;
  picture?: string | null;
};

/**
 * An identity has at most one link for each provider, so the pair is a unique key. The result is
 * null when nothing is linked.
 */
export async function getProviderConnection(
  userId: number,
  provider = "google",
): Promise<GlobalIdentityProvider | null> {
  const { id } = await identityForUser(userId);
  return controlClient().globalIdentityProvider.findUnique({
    where: { globalIdentityId_provider: { globalIdentityId: id, provider } },
  });
}

/**
 * Claims the email, stores the link, copies the profile and records the event in one transaction.
 * A refusal at any step undoes the earlier ones, so an address is not left claimed for a link that
 * failed.
 */
export async function linkProvider(user: LocalAccount, account: ProviderAccount): Promise<GlobalIdentityProvider> {
  const { provider, subject, emailVerified } = account;
  // The email must be explicitly verified, because linking marks it as verified in the directory
  // too. This runs before any lookup or write.
  if (emailVerified !== true || !subject || subject.length > 191 || !["google", "microsoft"].includes(provider)) {
    throw badRequest("A verified provider identity is required.", { code: "PROVIDER_IDENTITY_INVALID" });
  }
  const { id: globalIdentityId } = await ensureForUser(user);
  const email = normalizedEmail(account.email);
  if (isIdentityAlias(email) && !areAliasesMailboxes()) {
    throw badRequest("Identity aliases are not hosted mailboxes.", { code: "IDENTITY_ALIAS_NOT_MAILBOX" });
  }
  const profile = importedProfile(account);
  try {
    return await controlClient().$transaction(async (transaction) => {
      const claim = await transaction.globalIdentityEmail.findUnique({ where: { normalizedEmail: email } });
      // A claim of another identity stops the link, even though the provider vouches for the
      // address.
      if (claim && claim.globalIdentityId !== globalIdentityId) throw emailUnavailable();
      const verifiedAt = new Date();
      if (!claim) {
        // Inserted, not upserted: an address that somebody else claims at this moment must fail the whole link.
        await transaction.globalIdentityEmail.create({
          data: { globalIdentityId, normalizedEmail: email, verifiedAt },
        });
      } else if (claim.kind !== "alias") {
        // The person's own mailbox gets a new verification date, while an alias row keeps what it
        // has.
        await transaction.globalIdentityEmail.update({ where: { id: claim.id }, data: { verifiedAt } });
      }

      const linked = await transaction.globalIdentityProvider.findUnique({
        where: { provider_subject: { provider, subject } },
      });
      // An outside account signs in one identity only, so it is not moved here from one to
      // another. Linking it again to the same identity goes through.
      if (linked && linked.globalIdentityId !== globalIdentityId) {
        throw alreadyLinked("This provider account is linked to another identity.");
      }
      // Keyed by identity and provider, not by subject: a person who has one Google account linked
      // and connects a second keeps a single row, which now holds the second subject and email.
      const link = await transaction.globalIdentityProvider.upsert({
        where: { globalIdentityId_provider: { globalIdentityId, provider } },
        create: { globalIdentityId, provider, subject, email },
        update: { subject, email },
      });
      const profileFields = Object.keys(profile);
      // With neither a usable name nor a picture there is nothing to copy, and the identity keeps
      // its present profile.
      if (profileFields.length > 0) {
        await transaction.globalIdentity.update({ where: { id: globalIdentityId }, data: profile });
      }
      await recordIdentityEvent(transaction, {
        identityId: globalIdentityId,
        actorUserId: user.id,
        action: "identity.provider.connected",
        details: { provider, email, profileFields },
      });
      return link;
    });
  } catch (error) {
    // A race can break the unique key of the address or that of the link, and both are reported
    // with this one conflict. Refusals thrown inside the transaction pass through with their own
    // code.
    throw isUniqueViolation(error) ? alreadyLinked("Provider account or email is already linked.") : error;
  }
}

/**
 * Returns how many links were removed: 1, or 0 when the provider was not linked.
 */
export async function unlinkProvider(user: LocalAccount, provider = "google"): Promise<number> {
  const { id: identityId } = await ensureForUser(user);
  return controlClient().$transaction(async (transaction) => {
    // Locks the identity as a merge does: a link that has just moved to another identity must not be reported as removed.
    await transaction.globalIdentity.update({ where: { id: identityId }, data: { updatedAt: new Date() } });
    const removed = await transaction.globalIdentityProvider.deleteMany({
      where: { globalIdentityId: identityId, provider },
    });
    // Repeating the call removes nothing and so adds no second event to the history.
    if (removed.count > 0) {
      await recordIdentityEvent(transaction, {
        identityId,
        actorUserId: user.id,
        action: "identity.provider.disconnected",
        details: { provider },
      });
    }
    return removed.count;
  });
}

/** The local user whom an outside account signs in. */
export async function findUserByProvider(account: { provider: string; subject: string }): Promise<User | null> {
  const { provider, subject } = account;
  // Goes from the outside account to the identity and on to its membership in the present scope.
  // The scope matters because local user numbers count within one company database: user 7 in
  // another scope is somebody else.
  const link = await controlClient().globalIdentityProvider.findUnique({
    where: { provider_subject: { provider, subject } },
    include: { identity: { include: { memberships: { where: { scopeKey: identityScope() }, take: 1 } } } },
  });
  // An unknown account and a person without a membership in this scope both end in null.
  const membership = link?.identity.memberships[0];
  return membership ? database.user.findUnique({ where: { id: membership.localUserId } }) : null;
}

/** A picture elsewhere is never fetched: only one that came along is taken. */
function importedProfile({ profileName, picture }: ProviderAccount) {
  // A name of blanks only becomes empty and is left out below.
  const displayName = profileName?.trim().slice(0, 160);
  // Only an embedded PNG is taken, and its whole text, prefix included, must be shorter than
  // 350,000 characters.
  const isUsable = picture?.startsWith("data:image/png;base64,") && picture.length < 350_000;
  // Unusable values are omitted, not set to null, so the update in linkProvider does not erase a
  // name or picture that the person already has.
  return { ...(displayName ? { displayName } : {}), ...(isUsable ? { avatarDataUrl: picture } : {}) };
}

function alreadyLinked(text: string) {
  return conflict(text, { code: "PROVIDER_ALREADY_LINKED" });
}
