// What must exist before anybody signs in: the roles and, on a developer's machine alone, accounts to start with.
import { DEFAULT_PERMISSIONS } from "../../../../lib/privileges.js";
import { database } from "../../database.js";
import { internal } from "../../errors.js";
import { isDesktopRuntime, isProduction } from "../../runtimeKind.js";
import { getBootstrapDeveloperEmail, normalizeLoginEmail } from "./loginAddress.js";
import { getOrganizationId } from "./organization.service.js";
import { isStrongPassword } from "./passwordRules.js";
import { hashPasswordAsync, verifyPasswordAsync } from "./passwords.js";
import { ensurePermissions, ensureRolesAndPermissions } from "./roles.service.js";

/**
 * Brings the roles into being in every mode, and in development seed mode also an owner and a
 * developer account taken from environment variables. Each step looks at what exists before it
 * writes, so ensureAccountSeeds can run again and again. The owner step may take over a lone
 * developer account that has not finished the owner wizard, which is why it runs before the step
 * that creates one. Its outcome is told by the result type below.
 */
export type OwnerSeedResult = {
  /**
   * False with neither "skipped" nor "updated" means that other accounts exist already and none of
   * them could be taken as the owner's.
   */
  created: boolean;
  skipped?: true;
  reason?: "dev_seed_mode_disabled" | "owner_password_not_strong_enough";
  updated?: true;
  email?: string;
};

/** Never in production, and never on the desktop, where the owner registers on first start. */
export function isDevSeedModeEnabled(): boolean {
  return process.env.SEED_DEFAULT_USERS === "1" && !isProduction() && !isDesktopRuntime();
}

export async function ensureAccountSeeds(): Promise<void> {
  // Comes first because assignOwnerRole throws when the owner role is missing.
  await ensureRolesAndPermissions();
  if (!isDevSeedModeEnabled()) return;
  // Must precede the developer step: on an empty database, a developer account made first would be
  // the only unfinished one, and this step would turn it into the owner's. A failure here reaches
  // the caller, unlike those of the two steps below.
  await ensureDevOwnerFromEnvIfNeeded();
  // A convenience for developers: whatever fails here must not keep anybody from signing in.
  await ensureBootstrapDeveloper().catch(() => null);
  await migrateBootstrapDeveloperPassword().catch(() => null);
}

export async function ensureOwnerAccount(): Promise<OwnerSeedResult> {
  await ensureRolesAndPermissions();
  return ensureDevOwnerFromEnvIfNeeded();
}

/** Also the rights that have left the catalogue: roles may still carry them. */
export async function getPermissions(): Promise<string[]> {
  await ensureAccountSeeds();
  await ensurePermissions(DEFAULT_PERMISSIONS);
  const permissions = await database.permission.findMany({ select: { key: true }, orderBy: { key: "asc" } });
  return permissions.map(({ key }) => key);
}

/** While nobody owns the workspace. The account that developers start with does not count until it has become the owner's. */
export async function resolveNeedsCompanyOwner(): Promise<boolean> {
  // Two rows are enough to tell none, one and several apart. None means an owner is needed,
  // several means not, and a single account is examined further.
  const [first, second] = await database.user.findMany({
    select: { email: true, completedOwnerWizardAt: true },
    take: 2,
  });
  if (!first || second) return !first;
  if (!first.email) return true;
  return normalizeLoginEmail(first.email) === getBootstrapDeveloperEmail() && !first.completedOwnerWizardAt;
}

/** Gives the account the organisation's shared owner role. */
async function assignOwnerRole(userId: number, organizationId: number): Promise<void> {
  const role = await database.role.findUnique({
    where: { organizationId_name: { organizationId, name: "owner" } },
  });
  if (!role) throw internal("owner role missing");
  // Skipping duplicates lets this run again for somebody who already has the role.
  await database.userRole.createMany({ data: [{ userId, roleId: role.id }], skipDuplicates: true });
}

async function ensureDevOwnerFromEnvIfNeeded(): Promise<OwnerSeedResult> {
  // Asked again here because ensureOwnerAccount calls this without asking first.
  if (!isDevSeedModeEnabled()) return { created: false, skipped: true, reason: "dev_seed_mode_disabled" };
  const email = process.env.OWNER_EMAIL?.trim().toLowerCase();
  const password = process.env.OWNER_PASSWORD ?? "";
  if (!email) return { created: false, skipped: true };
  if (!isStrongPassword(password)) {
    return { created: false, skipped: true, reason: "owner_password_not_strong_enough" };
  }
  const organizationId = await getOrganizationId();
  const existing = await database.user.findUnique({ where: { organizationId_email: { organizationId, email } } });
  const users = await database.user.findMany({ where: { organizationId }, orderBy: { id: "asc" }, take: 2 });
  // An account with the owner's address wins; failing that, the lone developer account is taken
  // over and gets that address.
  const account = existing ?? onlyUnfinishedBootstrapAccount(users);
  // With other people in the organisation and no match, no owner is added beside them.
  if (!account && users.length > 0) return { created: false, email };

  const passwordHash = await hashPasswordAsync(password);
  const name = existing?.name || "Owner";
  // Each run sets the password from the environment again and reactivates the account. An earlier
  // wizard date is kept; a developer account taken over gets the present time, so it no longer
  // counts as unfinished.
  if (account) {
    const completedOwnerWizardAt = existing?.completedOwnerWizardAt ?? new Date();
    const data = { email, name, passwordHash, isActive: true, completedOwnerWizardAt };
    await database.user.update({ where: { id: account.id }, data });
    await assignOwnerRole(account.id, organizationId);
    return { created: false, updated: true, email };
  }
  const owner = await database.user.create({ data: { organizationId, email, name, passwordHash, isActive: true } });
  await assignOwnerRole(owner.id, organizationId);
  return { created: true, email };
}

function onlyUnfinishedBootstrapAccount<User extends { email: string; completedOwnerWizardAt: Date | null }>(
  users: readonly User[],
): User | null {
  // The caller fetches at most two users, so a missing second one proves that the first is alone.
  const [first, second] = users;
  const isBootstrap = first && !second && normalizeLoginEmail(first.email) === getBootstrapDeveloperEmail();
  return isBootstrap && !first.completedOwnerWizardAt ? first : null;
}

async function ensureBootstrapDeveloper(): Promise<void> {
  const password = process.env.DEVELOPER_PASSWORD ?? "";
  if (!isStrongPassword(password)) return;
  const organizationId = await getOrganizationId();
  const email = getBootstrapDeveloperEmail();
  // An existing account is left as it is, even if its password differs; the migration below deals
  // with the old password.
  if (await database.user.findUnique({ where: { organizationId_email: { organizationId, email } } })) return;
  const developer = await database.user.create({
    data: { organizationId, email, name: "Developer", passwordHash: await hashPasswordAsync(password), isActive: true },
  });
  await assignOwnerRole(developer.id, organizationId);
}

/** Moves the account off the password with which older development databases were made. */
async function migrateBootstrapDeveloperPassword(): Promise<void> {
  const { DEVELOPER_PASSWORD: password = "", DEVELOPER_LEGACY_PASSWORD: legacyPassword } = process.env;
  if (!isStrongPassword(password) || !legacyPassword) return;
  const organizationId = await getOrganizationId();
  const email = getBootstrapDeveloperEmail();
  // The organisation's own account is preferred; otherwise the active one with the lowest id and
  // this address, in whatever organisation.
  const account =
    (await database.user.findUnique({ where: { organizationId_email: { organizationId, email } } })) ??
    (await database.user.findFirst({ where: { email, isActive: true }, orderBy: { id: "asc" } }));
  if (!account?.passwordHash || (await verifyPasswordAsync(password, account.passwordHash)).ok) return;
  // Only an account still on the legacy password is moved. A password that somebody chose matches
  // neither and stays.
  if (!(await verifyPasswordAsync(legacyPassword, account.passwordHash)).ok) return;
  const passwordHash = await hashPasswordAsync(password);
  // The old hash is part of the condition: if the password changes between reading and writing, no
  // row matches and the newer password survives.
  await database.user.updateMany({
    where: { id: account.id, passwordHash: account.passwordHash },
    data: { passwordHash },
  });
}
