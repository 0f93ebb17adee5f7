// The print layouts of the selected book: the company's and, beside them, each person's own.
import { recordOf } from "../../../../lib/isRecord.js";
import { getPrintDescriptor } from "../../../../lib/printTemplatePolicy/printDocuments.js";
import { changeTemplateEntry, type TemplateScope } from "../../../../lib/printTemplatePolicy/templateEntry.js";
import { database } from "../../database.js";
import { badRequest, conflict, field, isUniqueViolation, serviceUnavailable } from "../../errors.js";
import { getRequestLegalEntityId } from "../ledger/requestBookScope.service.js";

/**
 * Scope and operation are unknown because they are checked on the way: the scope in changeLayout,
 * the operation in changeTemplateEntry. The userId names the actor of the change, and for a
 * personal layout its owner as well.
 */
export type LayoutChange = { userId: number; documentType: string; scope: unknown; operation: unknown };

/**
 * Company and personal rows share one table and differ by ownerKey. The prefix "user:" keeps a
 * person's key from ever equaling the company's.
 */
const companyKey = "company";
const ownKey = (userId: number) => `user:${userId}`;

export async function getLibraries(userId: number) {
  const legalEntityId = getRequestLegalEntityId();
  // Read before the try, so that a failure here is passed on as it is and not mistaken for missing
  // layout storage.
  const letterhead = await readLetterhead(legalEntityId);
  try {
    const rows = await database.printLayoutState.findMany({
      where: { legalEntityId, ownerKey: { in: [companyKey, ownKey(userId)] } },
    });
    // Turns one owner's rows into an object keyed by document type. A type must begin with a
    // letter and have at most 64 letters, digits or underscores, which keeps a key such as
    // "__proto__" out. The revision column is spread last and so wins over a revision inside the
    // stored library.
    const libraryOf = (owner: string) =>
      Object.fromEntries(
        rows
          .filter(({ ownerKey, documentType }) => ownerKey === owner && /^[a-z]\w{0,63}$/i.test(documentType))
          .map(({ documentType, library, revision }) => [documentType, { ...recordOf(library), revision }]),
      );
    return {
      available: true,
      legalEntityId,
      letterhead,
      company: libraryOf(companyKey),
      personal: libraryOf(ownKey(userId)),
    };
  } catch (error) {
    if (!isStorageMissing(error)) throw error;
    // Documents still print, with the layouts that they had.
    return {
      ...{ available: false, legalEntityId, letterhead, company: {}, personal: {} },
      message:
        "Print layout storage requires the document-print-layouts database migration. Existing print layouts remain available.",
    };
  }
}

/**
 * Reads the stored entry, lets changeTemplateEntry work out the next one, and writes it only if
 * nobody else wrote in between. Nothing here asks for privileges, so the caller must have settled
 * whether this person may change the company's layouts.
 */
export async function changeLayout({ userId, documentType, scope, operation }: LayoutChange) {
  const target = scope;
  if (!isScope(target)) throw badRequest("Choose a personal or company layout scope.");
  if (!getPrintDescriptor(documentType)) throw badRequest("Unknown printable document type.");
  const key = {
    legalEntityId: getRequestLegalEntityId(),
    ownerKey: target === "company" ? companyKey : ownKey(userId),
    documentType,
  };
  try {
    // The three parts of the key are unique together, so there is one row at most. Null means a
    // first save, which takes the create branch below.
    const stored = await database.printLayoutState.findUnique({ where: { legalEntityId_ownerKey_documentType: key } });
    const existing = stored && { ...recordOf(stored.library), revision: stored.revision };
    const entry = changeTemplateEntry(existing, documentType, operation, { scope: target, actor: ownKey(userId) });
    // The revision is kept in a column of its own, where the update can compare it; the library is
    // stored without it.
    const { revision, ...library } = entry;
    if (!stored) await database.printLayoutState.create({ data: { ...key, revision, library } });
    else {
      // The revision in the filter is the lock. If two devices both read revision 3, the first
      // writes 4 and the second then matches no row, so its count is 0 and it overwrites nothing.
      const { count } = await database.printLayoutState.updateMany({
        where: { id: stored.id, revision: stored.revision },
        data: { revision, library },
      });
      if (count === 0) throw conflict("The print layout changed on another device. Reload before saving.");
    }
    return { documentType, scope: target, entry };
  } catch (error) {
    // Two first saves can both find no row. The unique key lets one create it, and the other
    // arrives here and is told of a conflict like any late update.
    if (isUniqueViolation(error)) {
      throw conflict("The print layout was created on another device. Reload before saving.");
    }
    if (!isStorageMissing(error)) throw error;
    throw serviceUnavailable(
      "Print layout storage is unavailable until its database migration is applied. No existing layouts were changed.",
    );
  }
}

async function readLetterhead(legalEntityId: number) {
  const company = await database.legalEntity.findFirst({ where: { id: legalEntityId } });
  if (!company) return null;
  // An empty trade name gives way to the registered name, and empty parts of the address leave no
  // stray commas. The other fields turn null into empty text.
  const { name, tradeName, address, city, province, country, phone, companyEmail, taxId, logoUrl } = company;
  return {
    name: tradeName || name,
    address: [address, city, province, country].filter(Boolean).join(", "),
    phone: phone ?? "",
    email: companyEmail ?? "",
    taxId: taxId ?? "",
    logoUrl: logoUrl ?? "",
  };
}

function isScope(scope: unknown): scope is TemplateScope {
  return scope === "company" || scope === "personal";
}

/** The table, or one of its columns, is not there: the database is older than the program. */
function isStorageMissing(error: unknown): boolean {
  // An error without a code becomes text that matches neither entry, so it is thrown on unchanged.
  return ["P2021", "P2022"].includes(String(field(error, "code")));
}
