// The frame of every command on contacts: whether the book is open to the person is asked again under its lock, since it may
// have been closed while the command waited.
import type { AccountingBook, User } from "../../../../generated/prisma/client.js";
import { database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, createHttpError, notFound } from "../../errors.js";
import { isUnlocked } from "../books/bookSecurity.service.js";
import { lockCompany } from "../ledger/companyLock.js";

export type ContactCommand = { legalEntityId: unknown; actorUserId: unknown; sessionId?: string | null };

export type ContactCompany = {
  id: number;
  organizationId: number;
  country: string | null;
  province: string | null;
  city: string | null;
  baseCurrencyId: number | null;
  defaultSalesCurrencyId: number | null;
};

export type ContactActor = Pick<User, "id" | "name">;

type PrimaryBook = Pick<AccountingBook, "id" | "status" | "passwordHash">;

const companyFields = {
  id: true,
  organizationId: true,
  country: true,
  province: true,
  city: true,
  baseCurrencyId: true,
  defaultSalesCurrencyId: true,
} as const;

export async function runContactMutation<Result>(
  command: ContactCommand,
  work: (transaction: TransactionClient, given: { entity: ContactCompany; actor: ContactActor }) => Promise<Result>,
): Promise<Result> {
  const legalEntityId = positiveId(command.legalEntityId, "Accounting book");
  const actorUserId = positiveId(command.actorUserId, "Acting user");
  return database.$transaction(async (transaction) => {
    const book = await lockPrimaryBook(transaction, legalEntityId);
    const organizationId = await lockCompany(transaction, legalEntityId);
    if (organizationId === null) throw notFound("Accounting book not found");
    await assertBookOpen(
      transaction,
      book,
      { actorUserId, sessionId: command.sessionId },
      {
        closed: "Reopen the accounting book before changing contacts",
        locked: "Unlock this accounting book before changing contacts",
      },
    );
    const entity = await transaction.legalEntity.findUniqueOrThrow({
      where: { id: legalEntityId },
      select: companyFields,
    });
    const actor = await transaction.user.findFirst({
      where: { id: actorUserId, organizationId, isActive: true },
      select: { id: true, name: true },
    });
    if (!actor) throw notFound("Acting user not found for this company");
    return work(transaction, { entity, actor });
  });
}

/** Comes before the company's own lock, as everywhere. */
export async function lockPrimaryBook(
  transaction: TransactionClient,
  legalEntityId: number,
): Promise<PrimaryBook | undefined> {
  const [book] = await transaction.$queryRaw<PrimaryBook[]>`
    SELECT id, status, passwordHash FROM AccountingBook
    WHERE legalEntityId = ${legalEntityId} AND isPrimary = 1 FOR UPDATE`;
  return book;
}

/** What the request found when it chose the book authorises nothing any more. A company without a primary book has none to close. */
export async function assertBookOpen(
  transaction: TransactionClient,
  book: PrimaryBook | undefined,
  { actorUserId, sessionId }: { actorUserId: number; sessionId?: string | null },
  refusals: { closed: string; locked: string },
): Promise<void> {
  if (!book) return;
  if (book.status !== "active") throw conflict(refusals.closed, { code: "BOOK_NOT_ACTIVE" });
  if (!book.passwordHash) return;
  if (!sessionId || !(await isUnlocked(book, { userId: actorUserId, sessionId }, transaction))) {
    throw createHttpError(refusals.locked, { status: 423, code: "BOOK_LOCKED" });
  }
}

export function positiveId(value: unknown, label: string): number {
  const id = exactIdOrNull(value);
  if (id === null) throw badRequest(`${label} must be a positive integer`);
  return id;
}

/** Stricter than a form's number: only digits name a record here. */
export function exactIdOrNull(value: unknown): number | null {
  if (typeof value !== "number" && (typeof value !== "string" || !/^\d+$/.test(value))) return null;
  const id = Number(value);
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}
