// Gives a person a name in the directory that nobody else has or ever had.
import { randomBytes } from "node:crypto";
import type { GlobalIdentity } from "../../../../generated/prisma/client.js";
import { badRequest, conflict, isUniqueViolation } from "../../errors.js";
import { identityAliasDomain, isReservable, normalizedEmail } from "./identityAddresses.js";
import { controlClient, createMembership, membershipKey } from "./identityDirectory.js";

/**
 * The email serves twice: its local part is the first source of the username, and the address
 * itself is stored only when the caller lets it be claimed and it is reservable. An empty phone
 * number or avatar is stored as null.
 */
export type NewIdentity = {
  name?: string | null;
  email?: string | null;
  phoneNumber?: string | null;
  avatarDataUrl?: string | null;
};

type AllocationOptions = {
  claimEmail?: boolean;
  /** The user whose membership is published together with the identity. */
  localUser?: { id: number; organizationId: number };
};

/**
 * Bounds the loop in createIdentity, so that repeated clashes end in a conflict instead of running
 * on.
 */
const mostAttempts = 100;
const reservedUsernames = [
  "admin",
  "administrator",
  "support",
  "security",
  "postmaster",
  "abuse",
  "noreply",
  "no-reply",
  "www",
  "api",
];

/**
 * Looks for a free username first, but leaves the decision to the unique keys: it inserts, and on
 * a violation tries again with a fresh random suffix. An email that is already claimed ends the
 * call, since no other username would help.
 */
export async function createIdentity(
  person: NewIdentity,
  { claimEmail = true, localUser }: AllocationOptions = {},
): Promise<GlobalIdentity> {
  const base = usernameBase(person);
  const email = claimEmail && isReservable(person.email) ? normalizedEmail(person.email) : null;
  // The alias row stands for the username, so one lookup among the addresses shows whether the
  // name is in use. A reserved or used base gets a suffix from the first attempt: "admin" becomes
  // something like "admin.1f2e3d4c".
  const isTaken = reservedUsernames.includes(base) || (await isClaimed(aliasOf(base)));
  for (let attempt = 0; attempt < mostAttempts; attempt += 1) {
    // Asked anew on each attempt, because the violation just caught may have come from the email
    // and not the username. Without this, a lost race for the email would be retried under new
    // names until the attempts ran out.
    if (email && (await isClaimed(email))) throw emailUnavailable();
    const username = attempt === 0 && !isTaken ? base : `${base}${suffix()}`;
    try {
      return await insertIdentity({ ...person, name: person.name || base }, { username, email, localUser });
    } catch (error) {
      // Only a unique violation is worth another attempt; other errors go straight to the caller.
      if (!isUniqueViolation(error)) throw error;
      // Another request may have published the same user a moment before.
      const published = localUser && (await identityOfMember(localUser));
      // Both requests then return the same identity, and the local user is not given a second one.
      if (published) return published;
    }
  }
  const text = "A unique identity could not be allocated. Try again.";
  throw conflict(text, { code: "IDENTITY_ALLOCATION_FAILED" });
}

export function aliasOf(username: string): string {
  return `${username}@${identityAliasDomain()}`;
}

/** The name that a person chooses, as it is stored. */
export function validateUsername(value: unknown): string {
  const username = String(value ?? "")
    .trim()
    .toLowerCase();
  // The first and last characters must be a letter or digit, with 1 to 62 characters between them,
  // which gives the 3 to 64 of the message.
  if (!/^[a-z0-9][a-z0-9._-]{1,62}[a-z0-9]$/.test(username)) {
    const text = "Username must contain 3–64 letters, numbers, dots, underscores or hyphens.";
    throw badRequest(text, { code: "USERNAME_INVALID" });
  }
  if (reservedUsernames.includes(username)) throw usernameUnavailable();
  return username;
}

export function usernameUnavailable() {
  return conflict("Username is unavailable.", { code: "USERNAME_UNAVAILABLE" });
}

export function emailUnavailable() {
  return conflict("Email address is unavailable.", { code: "EMAIL_UNAVAILABLE" });
}

function insertIdentity(
  { name, phoneNumber, avatarDataUrl }: NewIdentity,
  given: { username: string; email: string | null; localUser: AllocationOptions["localUser"] },
): Promise<GlobalIdentity> {
  const { username, email, localUser } = given;
  const alias = aliasOf(username);
  // The identity, its addresses and the membership are written together or not at all, so a clash
  // on one leaves no half-made person behind. Alias and mailbox share one table and one unique
  // key, so neither can repeat an address held by somebody else.
  return controlClient().$transaction(async (transaction) => {
    const identity = await transaction.globalIdentity.create({
      data: {
        username,
        alias,
        displayName: (name ?? "").slice(0, 160),
        phoneNumber: phoneNumber || null,
        avatarDataUrl: avatarDataUrl || null,
        emails: { create: [{ normalizedEmail: alias, kind: "alias" }, ...(email ? [{ normalizedEmail: email }] : [])] },
      },
    });
    if (localUser) await createMembership(transaction, localUser, identity.id);
    return identity;
  });
}

async function isClaimed(address: string): Promise<boolean> {
  return (await controlClient().globalIdentityEmail.findUnique({ where: { normalizedEmail: address } })) !== null;
}

async function identityOfMember(localUser: {
  id: number;
  organizationId: number;
}): Promise<GlobalIdentity | undefined> {
  const membership = await controlClient().globalIdentityMembership.findUnique({
    where: membershipKey(localUser),
    include: { identity: true },
  });
  return membership?.identity;
}

function usernameBase({ name, email }: NewIdentity): string {
  const localPart = (email ?? "").split("@")[0] || (name ?? "");
  return (
    localPart
      .normalize("NFKD")
      .replace(/[\u0300-\u036f]/g, "")
      .toLowerCase()
      .replace(/[^a-z0-9._-]+/g, ".")
      .replace(/^[._-]+|[._-]+$/g, "")
      .replace(/\.{2,}/g, ".")
      .slice(0, 48) || "user"
  );
}

function suffix(): string {
  return `.${randomBytes(4).toString("hex")}`;
}
