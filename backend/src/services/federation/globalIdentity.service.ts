// One person's identity across every workspace that shares the directory: the name, the alias to sign in with, the profile.
import type { GlobalIdentity, User } from "../../../../generated/prisma/client.js";
import { type AnyClient, database, getActiveClient } from "../../database.js";
import { conflict, field, internal, isUniqueViolation, notFound } from "../../errors.js";
import { areAliasesMailboxes, isIdentityAlias, isLegacyInternalAlias, isReservable } from "./identityAddresses.js";
import {
  aliasOf,
  createIdentity,
  type NewIdentity,
  usernameUnavailable,
  validateUsername,
} from "./identityAllocation.js";
import {
  controlClient,
  createMembership,
  type IdentityProfile,
  identityScope,
  type LocalAccount,
  membershipKey,
  type PublicIdentity,
  publicIdentity,
  recordIdentityEvent,
} from "./identityDirectory.js";

type Member = LocalAccount & { organizationId: number };

/** Comes before any local row of a new user: an address that somebody else holds refuses the user at once. */
export function reserveForNewUser(person: NewIdentity): Promise<GlobalIdentity> {
  return createIdentity(person);
}

/** Repeated for the same identity, it changes nothing. */
export async function attachMembership(
  user: { id: number; organizationId: number },
  identity: GlobalIdentity,
): Promise<PublicIdentity> {
  try {
    await controlClient().$transaction((transaction) => createMembership(transaction, user, identity.id));
  } catch (error) {
    if (!isUniqueViolation(error)) throw error;
    const membership = await controlClient().globalIdentityMembership.findUnique({ where: membershipKey(user) });
    if (membership?.globalIdentityId !== identity.id) {
      throw membershipConflict("Account membership already belongs to another identity.");
    }
  }
  return publicIdentity(identity);
}

/** Takes back a reservation whose user could not be created. An identity in use stays. */
export async function releaseUnusedIdentity(identityId: string): Promise<number> {
  const released = await controlClient().globalIdentity.deleteMany({
    where: { id: identityId, memberships: { none: {} }, providers: { none: {} } },
  });
  return released.count;
}

/** Gives the first owner the reserved name. An account that was turned into the owner keeps its identity under that name. */
export async function adoptOwnerReservation(
  owner: { id: number; organizationId: number; completedOwnerWizardAt: Date | null },
  reservation: GlobalIdentity,
): Promise<PublicIdentity> {
  const membership = await controlClient().globalIdentityMembership.findUnique({ where: membershipKey(owner) });
  if (!membership || membership.globalIdentityId === reservation.id) return attachMembership(owner, reservation);
  if (!owner.completedOwnerWizardAt) {
    throw conflict("Owner setup is incomplete.", { code: "OWNER_SETUP_REQUIRED" });
  }
  const { username, alias, displayName } = reservation;
  const identity = await controlClient().$transaction(async (transaction) => {
    const inUse = { OR: [{ memberships: { some: {} } }, { providers: { some: {} } }] };
    if (await transaction.globalIdentity.findFirst({ where: { id: reservation.id, ...inUse } })) {
      throw membershipConflict("Identity reservation is already in use.");
    }
    await transaction.globalIdentityEmail.updateMany({
      where: { globalIdentityId: reservation.id },
      data: { globalIdentityId: membership.globalIdentityId },
    });
    await transaction.globalIdentity.delete({ where: { id: reservation.id } });
    return transaction.globalIdentity.update({
      where: { id: membership.globalIdentityId },
      data: { username, alias, displayName },
    });
  });
  return publicIdentity(identity);
}

/**
 * The identity of a local user, published on first use. It is also put on the passed user, whose made-up address may give
 * way to the identity's alias. Runs with every request, so the usual case is one query.
 */
export async function ensureForUser(
  user: LocalAccount,
  { client = getActiveClient(), migrateLegacyAlias = true }: { client?: AnyClient; migrateLegacyAlias?: boolean } = {},
): Promise<PublicIdentity> {
  if (!isMember(user)) throw notFound("Account is unavailable.");
  const found = (await findIdentity(user)) ?? (await publish(user));
  const { claimedBy, ...identity } = found;
  if (migrateLegacyAlias) await migrateAlias(user, identity, client);
  const emailConflict = claimedBy !== null && claimedBy !== identity.id && isReservable(user.email);
  user.identity = { ...publicIdentity(identity), emailConflict };
  return user.identity;
}

/** For lists: what the directory knows already comes in two queries, and only newcomers are published one by one. */
export async function ensureForUsers(
  users: readonly LocalAccount[],
  client: AnyClient = getActiveClient(),
): Promise<void> {
  const members = users.filter(isMember);
  const [memberships, claims] = await Promise.all([
    controlClient().globalIdentityMembership.findMany({
      where: { scopeKey: identityScope(), localUserId: { in: members.map(({ id }) => id) } },
      include: { identity: true },
    }),
    controlClient().globalIdentityEmail.findMany({
      where: { normalizedEmail: { in: members.map(({ email }) => (email ?? "").toLowerCase()) } },
    }),
  ]);
  const identities = new Map(memberships.map((row) => [`${row.organizationId}:${row.localUserId}`, row.identity]));
  const claimants = new Map(claims.map((claim) => [claim.normalizedEmail, claim.globalIdentityId]));
  await Promise.all(
    members.map(async (user) => {
      const identity = identities.get(`${user.organizationId}:${user.id}`);
      if (!identity || isOutdatedAlias(user, identity)) return ensureForUser(user, { client });
      const claimant = claimants.get((user.email ?? "").toLowerCase());
      const emailConflict = claimant !== undefined && claimant !== identity.id && isReservable(user.email);
      user.identity = { ...publicIdentity(identity), emailConflict };
    }),
  );
}

/** A deleted user's address must be free for the same person to be invited again. An identity used elsewhere stays. */
export async function releaseMembership(user: { id: number; organizationId: number }): Promise<void> {
  const where = membershipKey(user);
  const membership = await controlClient().globalIdentityMembership.findUnique({ where });
  if (!membership) return;
  await controlClient().globalIdentityMembership.delete({ where });
  await releaseUnusedIdentity(membership.globalIdentityId);
}

export async function identityForUser(userId: number): Promise<PublicIdentity> {
  const user = await database.user.findUnique({ where: { id: userId } });
  if (!user) throw notFound("Account is unavailable.");
  return ensureForUser(user);
}

/** The one local user who signs in with that alias, or with one that the person had before. */
export async function loginAliasUserId(
  address: string,
  { organizationId }: { organizationId?: number } = {},
): Promise<number | null> {
  const alias = address.trim().toLowerCase();
  const claim = await controlClient().globalIdentityEmail.findUnique({ where: { normalizedEmail: alias } });
  const memberships = await controlClient().globalIdentityMembership.findMany({
    where: {
      scopeKey: identityScope(),
      organizationId,
      identity: claim?.kind === "alias" ? { id: claim.globalIdentityId } : { alias },
    },
    take: 2,
  });
  return memberships.length === 1 ? (memberships[0]?.localUserId ?? null) : null;
}

/** The caller has checked the values. */
export async function updateProfile(
  userId: number,
  patch: { name?: string; displayName?: string; phoneNumber?: string | null; avatarDataUrl?: string | null },
): Promise<PublicIdentity> {
  const { id: identityId } = await identityForUser(userId);
  const displayName = patch.displayName ?? patch.name;
  const data = {
    ...(displayName === undefined ? {} : { displayName: displayName.trim().slice(0, 160) }),
    ...(patch.phoneNumber === undefined ? {} : { phoneNumber: patch.phoneNumber || null }),
    ...(patch.avatarDataUrl === undefined ? {} : { avatarDataUrl: patch.avatarDataUrl || null }),
  };
  const identity = await controlClient().$transaction(async (transaction) => {
    const updated = await transaction.globalIdentity.update({ where: { id: identityId }, data });
    const details = { fields: Object.keys(data) };
    await recordIdentityEvent(transaction, {
      identityId,
      actorUserId: userId,
      action: "identity.profile.updated",
      details,
    });
    return updated;
  });
  return publicIdentity(identity);
}

/** Earlier names stay with the person: they go on opening the account, and nobody else can take them. */
export async function renameUsername(userId: number, newUsername: unknown): Promise<PublicIdentity> {
  const username = validateUsername(newUsername);
  const { id: identityId, username: previousUsername } = await identityForUser(userId);
  const alias = aliasOf(username);
  try {
    const identity = await controlClient().$transaction(async (transaction) => {
      const claim = await transaction.globalIdentityEmail.findUnique({ where: { normalizedEmail: alias } });
      if (claim && claim.globalIdentityId !== identityId) throw usernameUnavailable();
      if (!claim) {
        await transaction.globalIdentityEmail.create({
          data: { globalIdentityId: identityId, normalizedEmail: alias, kind: "alias" },
        });
      }
      const renamed = await transaction.globalIdentity.update({
        where: { id: identityId },
        data: { username, alias },
      });
      await recordIdentityEvent(transaction, {
        identityId,
        actorUserId: userId,
        action: "identity.username.changed",
        details: { previousUsername, username },
      });
      return renamed;
    });
    return publicIdentity(identity);
  } catch (error) {
    throw isUniqueViolation(error) ? usernameUnavailable() : error;
  }
}

export function changeUsername(user: { id: number }, username: unknown): Promise<PublicIdentity> {
  return renameUsername(user.id, username);
}

export async function listMemberships(userId: number) {
  const { id } = await identityForUser(userId);
  const memberships = await controlClient().globalIdentityMembership.findMany({
    where: { globalIdentityId: id },
    orderBy: { createdAt: "asc" },
  });
  const scope = identityScope();
  return memberships.map(({ scopeKey, organizationId, localUserId }) => ({
    scopeKey,
    organizationId,
    localUserId,
    current: scopeKey === scope && localUserId === userId,
  }));
}

type FoundIdentity = IdentityProfile & { claimedBy: string | null };

/** The identity, and whose the user's address is, in one look. */
async function findIdentity({ id, organizationId, email }: Member): Promise<FoundIdentity | undefined> {
  const address = (email ?? "").trim().toLowerCase();
  const [found] = await controlClient().$queryRaw<FoundIdentity[]>`
    SELECT identity.id, identity.username, identity.alias, identity.displayName, identity.phoneNumber,
           identity.avatarDataUrl, claim.globalIdentityId AS claimedBy
    FROM GlobalIdentityMembership AS membership
    JOIN GlobalIdentity AS identity ON identity.id = membership.globalIdentityId
    LEFT JOIN GlobalIdentityEmail AS claim ON claim.normalizedEmail = ${address}
    WHERE membership.scopeKey = ${identityScope()}
      AND membership.organizationId = ${organizationId} AND membership.localUserId = ${id}`;
  return found;
}

/** An address that somebody else holds does not keep an existing user out: the identity goes without it. */
async function publish(user: Member): Promise<FoundIdentity> {
  try {
    await createIdentity(user, { localUser: user });
  } catch (error) {
    if (field(error, "code") !== "EMAIL_UNAVAILABLE") throw error;
    await createIdentity(user, { localUser: user, claimEmail: false });
  }
  const published = await findIdentity(user);
  if (!published) throw internal("Identity membership could not be loaded");
  return published;
}

/** Replaces an address that this system once made up by the person's present alias. The old one still opens the account. */
async function migrateAlias(user: Member, identity: IdentityProfile, client: AnyClient): Promise<void> {
  if (!isOutdatedAlias(user, identity)) return;
  const oldAlias = user.email ?? "";
  if ((!isIdentityAlias(oldAlias) || areAliasesMailboxes()) && (await isProvenPrimary(user, oldAlias, client))) return;

  const change = { email: identity.alias, legacyLoginEmail: user.legacyLoginEmail || oldAlias };
  const changed = await client.user.updateMany({ where: { id: user.id, email: oldAlias }, data: change });
  if (changed.count === 1) {
    await controlClient().$transaction((transaction) =>
      recordIdentityEvent(transaction, {
        identityId: identity.id,
        actorUserId: user.id,
        action: "identity.alias.migrated",
        details: { oldAlias, alias: identity.alias },
      }),
    );
  }
  Object.assign(user, change satisfies Partial<User>);
}

function isOutdatedAlias({ email }: Member, identity: IdentityProfile): boolean {
  return isLegacyInternalAlias(email) || (isIdentityAlias(email) && email !== identity.alias);
}

export async function isProvenPrimary(user: { id: number }, address: string, client: AnyClient): Promise<boolean> {
  const proven = await client.userEmailAddress.findFirst({
    where: { userId: user.id, kind: "primary", email: address.toLowerCase(), verifiedAt: { not: null } },
  });
  return proven !== null;
}

function isMember(user: LocalAccount): user is Member {
  return Boolean(user.id && user.organizationId);
}

function membershipConflict(text: string) {
  return conflict(text, { code: "IDENTITY_MEMBERSHIP_CONFLICT" });
}
