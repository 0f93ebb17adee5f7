// The mailboxes of its own from which a company writes to its customers.
import type { EmailSendingIdentity } from "../../../../generated/prisma/client.js";
import { type AnyClient, database } from "../../database.js";
import { unprocessable } from "../../errors.js";
import { areAliasesMailboxes, isIdentityAlias } from "../federation/identityAddresses.js";
import { normalizeEmail, platformAddress } from "./emailAddress.js";

/** Which addresses may ever speak for a company: no mailbox of ours, and none that nobody reads. */
export function assertCompanySenderAddress(address: unknown): string {
  const email = normalizeEmail(address);
  if (email === platformAddress()) {
    throw unprocessable(
      `${email} is reserved for Kelo Rorovi platform messages and cannot be selected as a company sender.`,
      { code: "EMAIL_PLATFORM_ADDRESS_RESERVED" },
    );
  }
  if (isIdentityAlias(email) && !areAliasesMailboxes()) {
    throw unprocessable("Kelo Rorovi identity aliases are not mailboxes. Connect a verified company mailbox instead.", {
      code: "EMAIL_IDENTITY_ALIAS_NOT_MAILBOX",
    });
  }
  return email;
}

/** The chosen mailbox, else the company's default: proven to be the company's, connected, and not given up. */
export async function findCompanyIdentity(
  { legalEntityId, senderIdentityId }: { legalEntityId: number; senderIdentityId?: number | null },
  client: AnyClient = database,
): Promise<EmailSendingIdentity | null> {
  const identity = await client.emailSendingIdentity.findFirst({
    where: {
      legalEntityId,
      ...(senderIdentityId ? { id: senderIdentityId } : { isDefault: true }),
      ...isConnected,
    },
    orderBy: { id: "desc" },
  });
  return identity && isCompanySenderAddress(identity.address) ? identity : null;
}

export const isConnected = { verifiedAt: { not: null }, connectionCheckedAt: { not: null }, disabledAt: null };

function isCompanySenderAddress(address: string): boolean {
  try {
    return assertCompanySenderAddress(address) === address;
  } catch {
    return false;
  }
}
