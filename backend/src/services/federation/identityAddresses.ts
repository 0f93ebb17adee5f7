// Tells real mailboxes from the addresses that this system makes up so that everybody has something to sign in with.
import { badRequest } from "../../errors.js";

const legacyAliasRoles = "owner|administrator|accountant|cashier|marketer|auditor|external_auditor|custom";

/** Everybody's alias ends in this domain. No mail is delivered there. */
export function identityAliasDomain(): string {
  return setting("KELO_IDENTITY_ALIAS_DOMAIN", "kelo.local");
}

export function isIdentityAlias(address: unknown): boolean {
  return textOf(address).endsWith(`@${identityAliasDomain()}`);
}

/** An address of the kind that older versions gave to users without a mailbox: a name at the domain of the user's role. */
export function isLegacyInternalAlias(address: unknown): boolean {
  const domain = textOf(address).split("@")[1] ?? "";
  const [role = "", ...rest] = domain.split(".");
  return (
    new RegExp(`^(${legacyAliasRoles})$`).test(role) && rest.join(".") === setting("KELO_LEGACY_ROLE_DOMAIN", "kelo")
  );
}

/** Where the operator does deliver mail to aliases, they may serve as mailboxes. */
export function areAliasesMailboxes(): boolean {
  return process.env.KELO_IDENTITY_MAILBOX_HOSTING_ENABLED === "true";
}

/** Trimmed and in lower case, as addresses are stored and compared. */
export function normalizedEmail(address: unknown, refusal = "Enter a valid email address."): string {
  const email = textOf(address);
  if (email.length > 254 || !/^[^\s@<>]+@[^\s@<>]+\.[^\s@<>]+$/.test(email)) {
    throw badRequest(refusal, { code: "EMAIL_INVALID" });
  }
  return email;
}

/** Only a real mailbox is claimed for a person unasked. */
export function isReservable(address: unknown): boolean {
  return textOf(address).includes(".") && !isIdentityAlias(address) && !isLegacyInternalAlias(address);
}

function textOf(address: unknown): string {
  return String(address ?? "")
    .trim()
    .toLowerCase();
}

function setting(name: string, fallback: string): string {
  return process.env[name]?.trim().toLowerCase() || fallback;
}
