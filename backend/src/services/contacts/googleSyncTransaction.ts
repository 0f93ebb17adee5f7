// An exchange of contacts takes a while: before each step everything is asked again that allowed it to begin.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import type { TransactionClient } from "../../database.js";
import { conflict, forbidden, unauthorized } from "../../errors.js";
import { inActiveTransaction } from "../../inTransaction.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { getUserPrivilegesById } from "../identity/requestIdentity.service.js";
import { lockCompany } from "../ledger/companyLock.js";
import { assertBookOpen, lockPrimaryBook } from "./contactMutation.service.js";
import type { CrmAsker } from "./crmCore.service.js";
import { generationOf } from "./googleAccess.js";
import { CONTACTS_SCOPE } from "./googleAddresses.js";
import { assertNoPending } from "./googleRevocation.service.js";
import { scopesFrom } from "./googleText.js";

/**
 * Runs one step of an exchange in a transaction, once book, company, person, session and
 * connection have passed their checks. The choice of book is compared before the transaction
 * opens; the rest is read inside it, with locks that last until it ends. A failed check throws
 * before `work` is called, so a refused step writes nothing of its own. `work` receives an asker
 * built from the values just read, not from what the caller knew.
 */
export type SyncActor = { actorUserId: number; sessionId?: string | null };

const refusals = {
  closed: "Reopen this book before synchronizing contacts",
  locked: "Unlock this book before synchronizing contacts",
};

export async function syncTransaction<Result>(
  connection: GoogleContactConnection,
  { actorUserId, sessionId }: SyncActor,
  work: (transaction: TransactionClient, asker: CrmAsker) => Promise<Result>,
): Promise<Result> {
  const { legalEntityId, organizationId } = connection;
  // Without a selected book the connection's own is taken, so this half of the check passes and
  // the default book decides. With book 7 selected and a connection of book 3, the step is
  // refused.
  const selected = bookRequestContext.current()?.legalEntityId ?? legalEntityId;
  if (selected !== legalEntityId || (await getDefaultLegalEntityId()) !== legalEntityId) {
    throw forbidden("The Google Contacts accounting book changed");
  }
  return inActiveTransaction(async (transaction) => {
    const book = await lockPrimaryBook(transaction, legalEntityId);
    // The lock also answers with the company that the book belongs to, which must still be the one
    // stored with the connection.
    if ((await lockCompany(transaction, legalEntityId)) !== organizationId) {
      throw forbidden("The Google Contacts company is no longer available");
    }
    await assertBookOpen(transaction, book, { actorUserId, sessionId }, refusals);
    // Read anew for each step, so a privilege withdrawn during an exchange stops the next one.
    const actor = await getUserPrivilegesById(actorUserId, transaction);
    const isEntitled = actor?.organizationId === organizationId && actor.privileges.includes("contacts.register");
    // The privilege alone is not enough: the connection must be the actor's own, even within the
    // same company.
    if (!actor || !isEntitled || connection.userId !== actorUserId) {
      throw forbidden("Your current account cannot synchronize contacts for this company");
    }
    // A caller without a session id skips this check; the other checks still apply.
    if (sessionId) await requireSession(transaction, { actorUserId, sessionId });
    await requireConnection(transaction, connection);
    const { name: actorName, privileges } = actor;
    return work(transaction, { legalEntityId, organizationId, actorUserId, actorName, privileges });
  });
}

async function requireSession(transaction: TransactionClient, given: { actorUserId: number; sessionId: string }) {
  const { actorUserId: userId, sessionId } = given;
  // A session that is revoked, app-locked or expired is treated like one that does not exist.
  const session = await transaction.userSession.findFirst({
    where: { userId, sessionId, revokedAt: null, appLockedAt: null, expiresAt: { gt: new Date() } },
    select: { id: true },
  });
  if (!session) {
    throw unauthorized("Sign in again before synchronizing contacts", { code: "GOOGLE_CONTACTS_SESSION_CHANGED" });
  }
}

async function requireConnection(transaction: TransactionClient, connection: GoogleContactConnection) {
  const { legalEntityId, userId } = connection;
  // Holds the row until the transaction ends, so it cannot be deleted while `work` runs. The
  // result is not used: a row already gone shows up in the query below.
  await transaction.$queryRaw`SELECT id FROM GoogleContactConnection WHERE id = ${connection.id} FOR UPDATE`;
  // Asked by person and not by book, since a consent covers all of them.
  await assertNoPending({ userId }, transaction);
  const current = await transaction.googleContactConnection.findFirst({
    where: { ...generationOf(connection), legalEntityId, userId },
    select: { grantedScopes: true },
  });
  // A replaced connection and a missing contacts scope end in the same refusal, as both need a new
  // connection.
  if (!current || !scopesFrom(current.grantedScopes).includes(CONTACTS_SCOPE)) {
    throw conflict("Google Contacts access changed. Reconnect before synchronizing.", {
      code: "GOOGLE_CONTACTS_CONNECTION_CHANGED",
    });
  }
}
