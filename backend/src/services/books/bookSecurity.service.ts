// Books with a password of their own: who has unlocked one, and for how long.
import type { AccountingBook } from "../../../../generated/prisma/client.js";
import { type AnyClient, database } from "../../database.js";
import { conflict, createHttpError, unauthorized } from "../../errors.js";
import { inTransaction } from "../../inTransaction.js";

/** The signed-in user and sign-in of the request, never what its body says. */
export type BookIdentity = { userId?: number | null; sessionId?: string | null };

export type SecuredBook = Pick<AccountingBook, "id" | "status" | "passwordHash" | "autoLockMinutes" | "lastActivityAt">;

const activityStampMilliseconds = 60_000;

/** Lets a request work in the book, and keeps the unlock alive while its user does. */
export async function assertRequestUnlocked(
  book: SecuredBook,
  identity: BookIdentity,
  client: AnyClient = database,
): Promise<true> {
  if (book.status === "pendingDeletion") {
    throw conflict("This book is pending deletion and cannot be opened", { code: "BOOK_PENDING_DELETION" });
  }
  const now = new Date();
  if (!book.passwordHash) {
    // Once a minute is enough to show when the book was last worked in.
    if (now.getTime() - (book.lastActivityAt?.getTime() ?? 0) >= activityStampMilliseconds) {
      await client.accountingBook.updateMany({ where: { id: book.id }, data: { lastActivityAt: now } });
    }
    return true;
  }
  const unlock = await findUnlock(book, identity, client);
  if (!unlock || unlock.expiresAt <= now) {
    if (unlock) await client.bookUnlockSession.deleteMany({ where: { id: unlock.id, expiresAt: { lte: now } } });
    throw createHttpError("Unlock this protected book to continue.", {
      status: 423,
      code: "BOOK_LOCKED",
      details: { bookId: book.id, passwordProtected: true },
    });
  }
  await inTransaction(client, async (transaction) => {
    const expiresAt = new Date(now.getTime() + book.autoLockMinutes * 60_000);
    await transaction.bookUnlockSession.updateMany({
      where: { id: unlock.id },
      data: { lastActivityAt: now, expiresAt },
    });
    await transaction.accountingBook.updateMany({ where: { id: book.id }, data: { lastActivityAt: now } });
  });
  return true;
}

/** The same question without extending the unlock, for services that ask within their own transaction. */
export async function isUnlocked(
  book: Pick<SecuredBook, "id" | "passwordHash">,
  identity: BookIdentity,
  client: AnyClient = database,
): Promise<boolean> {
  if (!book.passwordHash) return true;
  const unlock = await findUnlock(book, identity, client);
  return unlock !== null && unlock.expiresAt > new Date();
}

function findUnlock(book: Pick<SecuredBook, "id">, identity: BookIdentity, client: AnyClient) {
  const { userId, sessionId } = requireIdentity(identity);
  return client.bookUnlockSession.findUnique({
    where: { bookId_userId_sessionId: { bookId: book.id, userId, sessionId } },
  });
}

function requireIdentity({ userId, sessionId }: BookIdentity): { userId: number; sessionId: string } {
  const session = sessionId?.trim();
  if (!userId || !Number.isInteger(userId) || userId < 1 || !session) {
    throw unauthorized("A current authenticated session is required to unlock this book", {
      code: "BOOK_SESSION_REQUIRED",
    });
  }
  return { userId, sessionId: session };
}
