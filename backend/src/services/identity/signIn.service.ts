// Checks an address and a password, and renews the stored form of a password while it is at hand.
import type { User } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { badRequest, forbidden, type HttpError, unauthorized } from "../../errors.js";
import { loginAliasUserId } from "../federation/globalIdentity.service.js";
import { isIdentityAlias } from "../federation/identityAddresses.js";
import { ensureAccountSeeds, isDevSeedModeEnabled, resolveNeedsCompanyOwner } from "./accountSeeds.service.js";
import { isTooLongForBcrypt } from "./bcryptPassword.js";
import { getBootstrapDeveloperEmail, normalizeLoginEmail } from "./loginAddress.js";
import { isStrongPassword } from "./passwordRules.js";
import { hashPasswordAsync, isMarkedForUpgrade, PASSWORD_UPGRADE_PREFIX, verifyPasswordAsync } from "./passwords.js";

/** No password has this hash. Checking one against it takes as long as checking it against a real one. */
const hashOfNobody = `$2b$12$${".".repeat(53)}`;

export async function authenticateCredentials(credentials: {
  email?: unknown;
  password?: unknown;
}): Promise<{ user: User; needsCompanyOwner: boolean }> {
  await ensureAccountSeeds();
  const email = normalizeLoginEmail(credentials.email);
  const password = String(credentials.password ?? "");
  if (!email || !password) throw badRequest("email and password are required");

  const user = await findAccount(email);
  if (!user?.isActive) {
    // An answer that came sooner than others would tell that nobody has this address.
    await verifyPasswordAsync(password, hashOfNobody);
    throw invalidCredentials("login_unknown_user");
  }
  if (!user.passwordHash) {
    const text = "This account must be activated before it can sign in.";
    throw forbidden(text, { code: "login_activation_required" });
  }
  const { ok, needsRehash } = await verifyPasswordAsync(password, user.passwordHash);
  if (!ok) throw invalidCredentials("login_wrong_password");
  const renewed = await renewedHash({ user, password, needsRehash });
  if (renewed && !(await replaceHash(user, renewed))) await assertStillOpens(user, password);
  return { user, needsCompanyOwner: await resolveNeedsCompanyOwner() };
}

/** By the alias, or by the one account with that address: of two, none is ever picked. */
async function findAccount(email: string): Promise<User | null> {
  const aliasUserId = isIdentityAlias(email) ? await loginAliasUserId(email) : null;
  const byAlias = aliasUserId && (await database.user.findUnique({ where: { id: aliasUserId } }));
  if (byAlias) return byAlias;
  const found = await database.user.findMany({ where: { OR: [{ email }, { legacyLoginEmail: email }] } });
  // The database passes over signs that nobody sees. Each such spelling would have a count of wrong passwords of its own.
  const [user, other] = found.filter((account) =>
    [account.email, account.legacyLoginEmail].some((address) => address?.toLowerCase() === email),
  );
  return user && !other ? user : null;
}

type Checked = { user: User; password: string; needsRehash: boolean };

async function renewedHash({ user, password, needsRehash }: Checked): Promise<string | null> {
  if (isTooLongForBcrypt(password)) {
    // Accepted by what bcrypt sees of it. From now on the account asks for one that it sees whole.
    return isMarkedForUpgrade(user.passwordHash) ? null : `${PASSWORD_UPGRADE_PREFIX}${user.passwordHash}`;
  }
  return needsRehash ? hashPasswordAsync(currentPasswordOf(user, password)) : null;
}

/** The account that developers start with moves off the password of older development databases. */
function currentPasswordOf(user: User, password: string): string {
  const { DEVELOPER_PASSWORD: current = "", DEVELOPER_LEGACY_PASSWORD: legacy } = process.env;
  const isLegacy = isDevSeedModeEnabled() && legacy === password && isStrongPassword(current);
  return isLegacy && normalizeLoginEmail(user.email) === getBootstrapDeveloperEmail() ? current : password;
}

async function replaceHash(user: User, passwordHash: string): Promise<boolean> {
  const replaced = await database.user.updateMany({
    where: { id: user.id, isActive: true, passwordHash: user.passwordHash },
    data: { passwordHash },
  });
  return replaced.count === 1;
}

/** Somebody changed the password a moment ago: the typed one counts only if it opens the account as it is now. */
async function assertStillOpens(before: User, password: string): Promise<void> {
  const user = await database.user.findUnique({ where: { id: before.id } });
  const isRenewed = user?.isActive && user.passwordHash && user.passwordHash !== before.passwordHash;
  const isMarked = !isTooLongForBcrypt(password) || isMarkedForUpgrade(user?.passwordHash);
  if (isRenewed && isMarked && (await verifyPasswordAsync(password, user.passwordHash)).ok) return;
  throw invalidCredentials("login_wrong_password");
}

/** The reason is for the audit trail. Whoever asks learns the same whatever it is. */
function invalidCredentials(reason: string): HttpError {
  return unauthorized("Invalid credentials", { code: reason });
}
