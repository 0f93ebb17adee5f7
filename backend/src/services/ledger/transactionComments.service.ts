// Remarks on bills, invoices and journals. Whoever may work with a kind of document may also talk about it.
import type { TransactionComment } from "../../../../generated/prisma/client.js";
import { database } from "../../database.js";
import { badRequest, createHttpError, forbidden, notFound, unauthorized } from "../../errors.js";
import { readText, recordIdOrNull } from "../../requestInput.js";
import type { AuthUser } from "../../requestTypes.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";

type Reader = Pick<AuthUser, "id" | "organizationId" | "privileges">;
/**
 * A document that has passed requireDocument: its type is one of those below, and its number is
 * valid.
 */
type Place = { documentType: string; documentId: number };

/**
 * The count is limited to one company, so another company's document gives 0, just like one that
 * does not exist.
 */
type Kind = {
  privilege: string;
  exists: (where: { id: number; legalEntityId: number }) => Promise<number>;
};

/**
 * Looked up with unchecked input, which is why the keys are unknown: anything that is not exactly
 * one of these names finds nothing and is refused. A further kind of document needs only an entry
 * here.
 */
const kinds: ReadonlyMap<unknown, Kind> = new Map<unknown, Kind>([
  ["apBill", { privilege: "ap.bills.manage", exists: (where) => database.aPBill.count({ where }) }],
  ["arInvoice", { privilege: "ar.invoices.manage", exists: (where) => database.aRInvoice.count({ where }) }],
  ["journalEntry", { privilege: "reports.view", exists: (where) => database.journalEntry.count({ where }) }],
]);
const longestBody = 2000;

/** Oldest first. */
export async function listComments(reader: Reader, document: Record<"documentType" | "documentId", unknown>) {
  const legalEntityId = await companyOf(reader);
  const place = await requireDocument(reader, legalEntityId, document);
  // The number decides between comments of the same instant, so their order does not change from
  // one call to the next.
  return database.transactionComment.findMany({
    where: { legalEntityId, ...place },
    orderBy: [{ createdAt: "asc" }, { id: "asc" }],
  });
}

/**
 * Every check comes before the insert, so a refused comment leaves nothing behind.
 */
export async function addComment(
  author: Reader,
  { body: given, ...document }: Record<"documentType" | "documentId" | "body", unknown>,
): Promise<TransactionComment> {
  const legalEntityId = await companyOf(author);
  const place = await requireDocument(author, legalEntityId, document);
  const body = readText(given, "Comment body");
  if (!body) throw badRequest("Comment body is required.");
  // Measured on the text as readText returns it: 2000 characters pass, 2001 do not.
  if (body.length > longestBody) throw badRequest("Comment too long.");
  // The caller knows only the author's number, so the name is read here. It is stored with the
  // comment, which keeps it when the user is renamed; an empty name gives way to the email
  // address.
  const { name, email } = await database.user.findUniqueOrThrow({
    where: { id: author.id },
    select: { name: true, email: true },
  });
  return database.transactionComment.create({
    data: { legalEntityId, ...place, authorId: author.id, authorName: name || email || "User", body },
  });
}

/** One's own, or anybody's for those who manage the settings; in both cases only with access to the document. */
export async function deleteComment(reader: Reader, commentId: unknown): Promise<void> {
  const legalEntityId = await companyOf(reader);
  const id = requireId(commentId);
  const comment = await database.transactionComment.findFirst({ where: { id, legalEntityId } });
  if (!comment) throw notFound("Comment not found.");
  // The stored comment goes through the same checks as a request. Authors who have lost the
  // privilege for the document can no longer delete their own remarks on it.
  await requireDocument(reader, legalEntityId, comment);
  if (comment.authorId !== reader.id && !reader.privileges.includes("settings.manage")) {
    throw forbidden("Cannot delete another user's comment.");
  }
  // Unlike delete, deleteMany does not throw when no row is left, so a second request that removes
  // the same comment in the meantime does no harm.
  await database.transactionComment.deleteMany({ where: { id, legalEntityId } });
}

/**
 * The default company counts only if it belongs to the user's organization. Its number limits all
 * the queries for documents and comments.
 */
async function companyOf({ organizationId }: Reader): Promise<number> {
  if (!organizationId) throw unauthorized("User organization not found.");
  const id = await getDefaultLegalEntityId();
  const company = await database.legalEntity.findFirst({ where: { id, organizationId }, select: { id: true } });
  if (!company) throw notFound("No legal entity found.");
  return company.id;
}

/**
 * The privilege is checked before the document is looked up, so a user without it gets the same
 * 403 whether or not the document exists.
 */
async function requireDocument(
  reader: Reader,
  legalEntityId: number,
  { documentType, documentId }: Record<"documentType" | "documentId", unknown>,
): Promise<Place> {
  const kind = kinds.get(documentType);
  if (!kind) {
    throw badRequest("Unsupported comment document type.", { code: "ANNOTATION_INVALID_DOCUMENT" });
  }
  const id = requireId(documentId);
  if (!reader.privileges.includes(kind.privilege)) {
    throw createHttpError(`This action requires the "${kind.privilege}" privilege.`, {
      status: 403,
      code: "AUTH_MISSING_PRIVILEGE",
    });
  }
  if ((await kind.exists({ id, legalEntityId })) === 0) {
    throw notFound("Document not found.", { code: "ANNOTATION_DOCUMENT_NOT_FOUND" });
  }
  // Already a string, since it was found among the keys; the conversion only satisfies the type.
  return { documentType: String(documentType), documentId: id };
}

function requireId(value: unknown): number {
  const id = recordIdOrNull(value);
  if (!id) throw badRequest("A valid document or comment ID is required.", { code: "ANNOTATION_INVALID_ID" });
  return id;
}
