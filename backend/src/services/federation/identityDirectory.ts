// The directory of people, which several company databases can share. It records who somebody is; what the person may do
// stays in each company's own database.
import type { GlobalIdentity } from "../../../../generated/prisma/client.js";
import {
  createBaseClient,
  type DatabaseClient,
  extendDatabaseClient,
  getActiveTenantSlug,
  getControlPlaneClient,
  type TransactionClient,
} from "../../database.js";
import { internal } from "../../errors.js";

export type PublicIdentity = {
  id: string;
  username: string;
  alias: string;
  address: string;
  displayName: string;
  phoneNumber: string | null;
  avatarDataUrl: string | null;
  mailboxHosted: false;
  /** The person's own address is claimed by somebody else. */
  emailConflict?: boolean;
};

/** A user of a company's own database, as far as the directory needs it. */
export type LocalAccount = {
  id: number;
  organizationId: number | null;
  name?: string | null;
  email?: string | null;
  legacyLoginEmail?: string | null;
  phoneNumber?: string | null;
  avatarDataUrl?: string | null;
  identity?: PublicIdentity | null;
};

/** What others may know of an identity, as it is stored. */
export type IdentityProfile = Omit<GlobalIdentity, "createdAt" | "updatedAt">;

let ownClient: DatabaseClient | undefined;

export function controlClient(): DatabaseClient {
  if (!hasOwnDatabase()) return getControlPlaneClient();
  ownClient ??= extendDatabaseClient(createBaseClient(process.env.CONTROL_PLANE_DATABASE_URL ?? ""));
  return ownClient;
}

/** Which company database a local user number belongs to. */
export function identityScope(): string {
  const given = getActiveTenantSlug() ?? process.env.KELO_IDENTITY_SCOPE;
  if (!given && hasOwnDatabase()) {
    throw internal("KELO_IDENTITY_SCOPE is required when a separate control-plane database is configured");
  }
  const scope = (given || "local").trim().toLowerCase();
  if (!/^[a-z0-9][a-z0-9_-]{0,79}$/.test(scope)) throw internal("Invalid identity database scope");
  return scope;
}

export function publicIdentity(identity: IdentityProfile): PublicIdentity;
export function publicIdentity(identity: IdentityProfile | null | undefined): PublicIdentity | null;
export function publicIdentity(identity: IdentityProfile | null | undefined): PublicIdentity | null {
  if (!identity) return null;
  return {
    id: identity.id,
    username: identity.username,
    alias: identity.alias,
    address: identity.alias,
    displayName: identity.displayName,
    phoneNumber: identity.phoneNumber || null,
    avatarDataUrl: identity.avatarDataUrl || null,
    mailboxHosted: false,
  };
}

/** The membership of a local user, by its unique key. */
export function membershipKey({ id, organizationId }: { id: number; organizationId: number }) {
  return {
    scopeKey_organizationId_localUserId: { scopeKey: identityScope(), organizationId, localUserId: id },
  };
}

/** Publishes a local user as the person's own. The unique key lets a user belong to one identity only. */
export async function createMembership(
  transaction: TransactionClient,
  { id: localUserId, organizationId }: { id: number; organizationId: number },
  identityId: string,
): Promise<void> {
  await transaction.globalIdentityMembership.create({
    data: { scopeKey: identityScope(), organizationId, localUserId, globalIdentityId: identityId },
  });
  await recordIdentityEvent(transaction, {
    identityId,
    actorUserId: localUserId,
    action: "identity.membership.created",
    details: { organizationId },
  });
}

/** The directory's own history: who changed what about a person. */
export async function recordIdentityEvent(
  transaction: TransactionClient,
  event: {
    identityId: string;
    actorUserId: number;
    action: string;
    details: Record<string, string | number | string[]>;
  },
): Promise<void> {
  await transaction.globalIdentityEvent.create({
    data: {
      globalIdentityId: event.identityId,
      actorScopeKey: identityScope(),
      actorUserId: event.actorUserId,
      action: event.action,
      details: event.details,
    },
  });
}

function hasOwnDatabase(): boolean {
  const { CONTROL_PLANE_DATABASE_URL: url, DATABASE_URL: processUrl } = process.env;
  return Boolean(url) && url !== processUrl;
}
