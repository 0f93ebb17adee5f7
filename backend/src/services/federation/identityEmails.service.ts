// Whose an address is. In the whole directory it belongs to one person, whatever workspace the person proves it in.
import type { GlobalIdentityEmail } from "../../../../generated/prisma/client.js";
import { type AnyClient, getActiveClient } from "../../database.js";
import { badRequest, isUniqueViolation } from "../../errors.js";
import { ensureForUser, isProvenPrimary } from "./globalIdentity.service.js";
import { areAliasesMailboxes, isIdentityAlias, isLegacyInternalAlias, normalizedEmail } from "./identityAddresses.js";
import { emailUnavailable } from "./identityAllocation.js";
import { controlClient, type LocalAccount, type PublicIdentity, recordIdentityEvent } from "./identityDirectory.js";

type LocalClient = { client?: AnyClient };

/**
 * Passes when the address is unclaimed or already this person's own, and hands back the identity
 * with the normalized address. It reserves nothing, so claimEmail has to check again when it
 * writes.
 */
export async function assertEmailAvailable(
  user: LocalAccount,
  address: unknown,
  { client = getActiveClient() }: LocalClient = {},
): Promise<{ identity: PublicIdentity; email: string }> {
  const email = normalizedEmail(address);
  // An alias is refused unless aliases are delivered as mailboxes. A legacy alias passes only if
  // it is the user's present email and also proven; the comparison comes first, so the proof is
  // looked up only for a match.
  const isMadeUp =
    (isIdentityAlias(email) && !areAliasesMailboxes()) ||
    (isLegacyInternalAlias(email) &&
      !(email === user.email?.toLowerCase() && (await isProvenPrimary(user, email, client))));
  if (isMadeUp) {
    const text = "Use a personal email mailbox for verification and recovery.";
    throw badRequest(text, { code: "IDENTITY_ALIAS_NOT_MAILBOX" });
  }
  const identity = await ensureForUser(user, { client, migrateLegacyAlias: false });
  const claim = await controlClient().globalIdentityEmail.findUnique({ where: { normalizedEmail: email } });
  if (claim && claim.globalIdentityId !== identity.id) throw emailUnavailable();
  return { identity, email };
}

/** Of two people who prove one address at the same moment, in whatever databases, one gets it. */
export async function claimEmail(
  user: LocalAccount,
  address: unknown,
  verifiedAt: Date | null = null,
  options: LocalClient = {},
): Promise<GlobalIdentityEmail> {
  const { identity, email } = await assertEmailAvailable(user, address, options);
  try {
    return await controlClient().$transaction(async (transaction) => {
      // Read again inside the transaction, because somebody else may have claimed the address
      // since the first check.
      const earlier = await transaction.globalIdentityEmail.findUnique({ where: { normalizedEmail: email } });
      if (earlier && earlier.globalIdentityId !== identity.id) throw emailUnavailable();
      // An alias row is returned as it is. A plain reservation also leaves an existing claim
      // alone, so it cannot replace an earlier verification date with null.
      if (earlier?.kind === "alias" || (earlier && !verifiedAt)) return earlier;
      const claim = earlier
        ? await transaction.globalIdentityEmail.update({ where: { id: earlier.id }, data: { verifiedAt } })
        : await transaction.globalIdentityEmail.create({
            data: { globalIdentityId: identity.id, normalizedEmail: email, verifiedAt },
          });
      // Recorded for a new claim and for the first verification. Reserving and then verifying
      // gives two events; verifying once more renews the date without a third.
      if (!earlier?.verifiedAt) {
        await recordIdentityEvent(transaction, {
          identityId: identity.id,
          actorUserId: user.id,
          action: verifiedAt ? "identity.email.verified" : "identity.email.reserved",
          details: { email },
        });
      }
      return claim;
    });
  } catch (error) {
    // Two requests can both find no row and both insert. The unique key refuses the later one,
    // whose caller gets the same answer as if the claim had been seen in time.
    throw isUniqueViolation(error) ? emailUnavailable() : error;
  }
}

export function claimVerifiedEmail(user: LocalAccount, address: unknown, options: LocalClient = {}) {
  return claimEmail(user, address, new Date(), options);
}

/**
 * The identity is part of the condition, so an address of somebody else stays untouched. The
 * result is 0 when there was nothing of this person's to delete, and that is not an error.
 */
export async function releaseEmail(user: LocalAccount, address: unknown): Promise<number> {
  const email = normalizedEmail(address);
  const { id } = await ensureForUser(user);
  const released = await controlClient().globalIdentityEmail.deleteMany({
    where: { globalIdentityId: id, normalizedEmail: email },
  });
  return released.count;
}
