// Which e-mails a user wants beyond those about the account's safety. All are off until the user turns them on.
import { type AnyClient, database } from "../../database.js";
import { badRequest, notFound } from "../../errors.js";

const nothingWanted = {
  productUpdates: false,
  financialSummaries: false,
  paymentNotifications: false,
  invoiceNotifications: false,
  accountActivity: false,
  businessAnnouncements: false,
};

export type UserEmailPreferences = typeof nothingWanted;
export type Eligibility = { allowed: true } | { allowed: false; reason: string };

/** Any other kind of e-mail is no matter of taste. */
const preferenceOfCategory: Readonly<Record<string, keyof UserEmailPreferences>> = {
  product: "productUpdates",
  business: "businessAnnouncements",
  invoice: "invoiceNotifications",
  payment: "paymentNotifications",
  statement: "financialSummaries",
  balance: "financialSummaries",
  reminder: "invoiceNotifications",
  account: "accountActivity",
  report: "financialSummaries",
};

export async function getUserPreferences(userId: number): Promise<UserEmailPreferences> {
  const omit = { id: true, userId: true };
  return (await database.userEmailPreference.findUnique({ where: { userId }, omit })) ?? nothingWanted;
}

/** One wrong value stops the whole change. */
export async function updateUserPreferences(
  userId: number,
  values: Record<string, unknown>,
): Promise<UserEmailPreferences> {
  const user = await database.user.findUnique({ where: { id: userId }, select: { id: true } });
  if (!user) throw notFound("User not found");
  const changes: Record<string, boolean> = {};
  for (const [name, value] of Object.entries(values).filter(([given]) => Object.hasOwn(nothingWanted, given))) {
    if (typeof value !== "boolean") throw badRequest(`${name} must be true or false`);
    changes[name] = value;
  }
  if (Object.keys(changes).length > 0) {
    await database.userEmailPreference.upsert({ where: { userId }, create: { userId, ...changes }, update: changes });
  }
  return getUserPreferences(userId);
}

/** Only to an address that the user has proven, and only what the user wants. */
export async function canSendUser(
  given: { organizationId: number; userId: number; recipient: string; category: string },
  client: AnyClient = database,
): Promise<Eligibility> {
  const { organizationId, userId, recipient, category } = given;
  const user = await client.user.findFirst({
    where: { id: userId, organizationId, isActive: true },
    select: {
      emailPreference: true,
      userEmailAddresses: { where: { organizationId, email: recipient.toLowerCase(), verifiedAt: { not: null } } },
    },
  });
  if (!user) return { allowed: false, reason: "user_not_found" };
  if (user.userEmailAddresses.length === 0) return { allowed: false, reason: "email_unverified" };
  const preference = Object.hasOwn(preferenceOfCategory, category) ? preferenceOfCategory[category] : undefined;
  const isWanted = !preference || user.emailPreference?.[preference] === true;
  return isWanted ? { allowed: true } : { allowed: false, reason: "preference_disabled" };
}
