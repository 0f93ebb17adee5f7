// Decides in which book a signed-in request works, and holds it to that book's state: closing a book really ends posting.
import type { Request, RequestHandler } from "express";
import { changesData } from "../../../lib/httpMethods.js";
import { bookRequestContext, type RequestBookScope } from "../bookRequestContext.js";
import { database } from "../database.js";
import { field } from "../errors.js";
import { isGiven } from "../requestInput.js";
import { assertRequestUnlocked } from "../services/books/bookSecurity.service.js";
import { getDefaultLegalEntityId } from "../services/frame/setup.service.js";
import { isApiCredentialRecoveryRequest, isBookLockRecoveryPath, isUnder } from "./requestPaths.js";

/**
 * Settles the accounting book and legal entity for a request before the rest of the chain runs. A
 * header that names a book leads to a lookup by id, and a request without one is held to the
 * primary book of the default legal entity. Both ways end in null (go on without a scope), a
 * refusal that is sent as JSON, or a scope that bookRequestContext holds for everything behind
 * next. Status and lock are tested only on paths that are not administrative, so a closed or
 * locked book can still be managed.
 */
type Refusal = { status: number; body: { error: string; code?: string } };
type Selection = { scope: RequestBookScope } | { refusal: Refusal } | null;

const groupPaths = ["/entities", "/intercompany", "/treasury", "/reports/consolidated"];
const bookControlPaths = ["/books", "/accounting-books"];
const personalPaths = [
  "/auth",
  "/security",
  "/notifications",
  "/email",
  "/admin/email",
  "/settings/me/preferences",
  "/settings/me/email-notifications",
  "/settings/company-email",
];
/** Not "/desktop" whole: below it also lies a search, which a locked book does not answer. */
const setupPaths = ["/setup", "/desktop/setup"];
const currencyPaths = ["/settings/currencies", "/settings/exchange-rates"];
const bookFields = {
  id: true,
  legalEntityId: true,
  status: true,
  passwordHash: true,
  autoLockMinutes: true,
  lastActivityAt: true,
} as const;

export const selectAccountingBook: RequestHandler = async (request, response, next) => {
  // Other programs bring a key, and the key its book.
  if (isUnder(request.path, ["/api/v1"])) return next();
  const header = request.get("X-Accounting-Book-Id")?.trim();
  // A header of blanks trims to nothing and falls to the primary book, whereas "0" counts as a
  // name and is refused as invalid.
  const selection = header ? await selectNamedBook(request, header) : await selectPrimaryBook(request);
  if (!selection) next();
  else if ("refusal" in selection) response.status(selection.refusal.status).json(selection.refusal.body);
  else bookRequestContext.run(selection.scope, next);
};

/** Older clients name no book. They are held to the primary book all the same. */
async function selectPrimaryBook(request: Request): Promise<Selection> {
  if (!request.authUserId || isUnder(request.path, [...groupPaths, "/accounting-books"])) return null;
  const legalEntityId = await getDefaultLegalEntityId();
  const book = await database.accountingBook.findFirst({
    where: { legalEntityId, isPrimary: true },
    select: bookFields,
  });
  // Stands outside the administrative exception below, so naming another company is refused on
  // setup and book control paths too.
  if (namesOtherCompany(request, legalEntityId)) return refuse(403, "Record belongs to a different accounting book");
  if (book && !isAdministrative(request, [...setupPaths, ...bookControlPaths])) {
    // Only changes depend on the status, so a closed book stays readable. The lock check after it
    // applies to reads as well.
    if (changesData(request.method) && book.status !== "active") {
      return refuse(409, `Book is ${book.status}; reopen it before posting.`);
    }
    await assertRequestUnlocked(book, identityOf(request));
  }
  // Without a primary book the scope still fixes the legal entity, with a null bookId.
  return { scope: { bookId: book?.id ?? null, legalEntityId, rootLegalEntityId: legalEntityId } };
}

async function selectNamedBook(request: Request, header: string): Promise<Selection> {
  const bookId = Number(header);
  // Number gives NaN for "abc", which is no safe integer; "7.5" and "0" end here too.
  if (!Number.isSafeInteger(bookId) || bookId < 1) return refuse(400, "Invalid accounting book");
  const book = await database.accountingBook.findFirst({
    // Numbers past the column's range would fail instead of finding nothing.
    where: { id: Math.min(bookId, 2 ** 31 - 1), isStandalone: true },
    select: { ...bookFields, legalEntity: { select: { bookParentId: true } } },
  });
  // An entity without a parent is its own root. For example, entity 5 with bookParentId 1 has root
  // 1, and its book is found only while 1 is the default entity. A book under another root gets
  // the same 404 as a missing one.
  const rootLegalEntityId = book && (book.legalEntity.bookParentId ?? book.legalEntityId);
  if (!book || rootLegalEntityId !== (await getDefaultLegalEntityId())) return refuse(404, "Accounting book not found");
  if (
    request.method === "POST" &&
    /^\/(intercompany\/transactions|treasury\/funding-transfers)\/?$/.test(request.path)
  ) {
    return refuse(409, "Cross-entity transfers cannot be posted inside one accounting book");
  }

  // The currencies of a book are set up before it is opened.
  const openingPaths = book.status === "opening" ? currencyPaths : [];
  if (!isAdministrative(request, [...bookControlPaths, ...openingPaths])) {
    // Comes before the method is looked at, so even reading is refused here, unlike the other
    // inactive states below.
    if (book.status === "pendingDeletion") {
      return refuse(409, "This book is pending deletion and cannot be opened", "BOOK_PENDING_DELETION");
    }
    if (changesData(request.method) && book.status !== "active") {
      return refuse(409, `Book is ${book.status}; finalize or reopen it before posting.`);
    }
    await assertRequestUnlocked(book, identityOf(request));
  }
  const { legalEntityId } = book;
  if (namesOtherCompany(request, legalEntityId)) return refuse(403, "Record belongs to a different accounting book");
  return { scope: { bookId: book.id, legalEntityId, rootLegalEntityId } };
}

function isAdministrative(request: Request, furtherPaths: readonly string[]): boolean {
  return (
    isUnder(request.path, [...personalPaths, ...furtherPaths]) ||
    isBookLockRecoveryPath(request.path) ||
    isApiCredentialRecoveryRequest(request)
  );
}

function namesOtherCompany(request: Request, legalEntityId: number): boolean {
  // Body and query are both checked, so neither can name another company unnoticed. Text such as
  // "12" is compared as a number, and unreadable text becomes NaN, which equals no id and is
  // refused.
  const named = [field(request.body, "legalEntityId"), request.query.legalEntityId];
  return named.some((id) => isGiven(id) && Number(id) !== legalEntityId);
}

function identityOf(request: Request) {
  return { userId: request.authUserId, sessionId: request.authSession?.sessionId };
}

function refuse(status: number, error: string, code?: string): Selection {
  return { refusal: { status, body: { error, ...(code ? { code } : {}) } } };
}
