// The register of a company's standalone books: complete sets of books beside each other, each in a legal entity of its own.
import type { Prisma } from "../../../../generated/prisma/client.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { database } from "../../database.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { dateKeyInTimezone, timezoneFromPolicy } from "../ledger/accountingDate.service.js";
import { ensurePrimaryBook } from "../ledger/book.service.js";
import { type BookIdentity, isUnlocked } from "./bookSecurity.service.js";

/** "deleted" are those that wait to be purged; otherwise they stay hidden. */
export type BookView = "current" | "deleted" | "all";

const listed = {
  id: true,
  legalEntityId: true,
  name: true,
  code: true,
  isPrimary: true,
  isStandalone: true,
  status: true,
  creationMode: true,
  sourceBookId: true,
  effectiveDate: true,
  metadata: true,
  openingFinalizedAt: true,
  closedAt: true,
  archivedAt: true,
  createdAt: true,
  updatedAt: true,
  autoLockMinutes: true,
  lastActivityAt: true,
  createdByUserId: true,
  deletionRequestedAt: true,
  deletionRequestedByUserId: true,
  purgeEligibleAt: true,
  deletionPreviousStatus: true,
  passwordHash: true,
  deletionSnapshot: true,
  createdBy: { select: { name: true, email: true } },
  legalEntity: {
    select: { name: true, policySettings: true, baseCurrency: { select: { id: true, code: true, name: true } } },
  },
} as const satisfies Prisma.AccountingBookSelect;

/** Every signed-in user may ask: without this list no book can be chosen to work in. */
export async function listStandaloneBooks(view: BookView, identity: BookIdentity) {
  const rootId = await companyRootId();
  // The list goes over all books, so the selected one must not confine it.
  return bookRequestContext.withoutScope(async () => {
    await ensurePrimaryBook(rootId);
    const status = view === "all" ? undefined : view === "deleted" ? "pendingDeletion" : { not: "pendingDeletion" };
    const books = await database.accountingBook.findMany({
      where: {
        isStandalone: true,
        isPrimary: true,
        status,
        legalEntity: { OR: [{ id: rootId }, { bookParentId: rootId }] },
      },
      select: listed,
      orderBy: [{ createdAt: "asc" }, { id: "asc" }],
    });
    const now = new Date();
    return Promise.all(
      books.map(async ({ passwordHash, deletionSnapshot, legalEntity, createdBy, ...book }) => {
        const zone = timezoneFromPolicy(legalEntity.policySettings);
        return {
          ...book,
          legalEntityName: legalEntity.name,
          baseCurrency: legalEntity.baseCurrency,
          passwordProtected: passwordHash !== null,
          lifecycleStatus: book.status === "opening" ? "draft" : book.status,
          recoverySnapshotVerified: deletionSnapshot !== null,
          isCompanyPrimary: book.legalEntityId === rootId,
          createdBy: createdBy && (createdBy.name || createdBy.email),
          // A check that fails shows the book locked; the others must still be there to choose.
          unlocked: await isUnlocked({ id: book.id, passwordHash }, identity).catch(() => false),
          accountingTimezone: zone,
          accountingDate: dateKeyInTimezone(now, zone),
          effectiveDateKey: book.effectiveDate && dateKeyInTimezone(book.effectiveDate, zone),
        };
      }),
    );
  });
}

async function companyRootId(): Promise<number> {
  const selected = bookRequestContext.current()?.rootLegalEntityId;
  if (selected !== undefined) return selected;
  const id = await getDefaultLegalEntityId();
  const company = await database.legalEntity.findUnique({ where: { id }, select: { bookParentId: true } });
  return company?.bookParentId ?? id;
}
