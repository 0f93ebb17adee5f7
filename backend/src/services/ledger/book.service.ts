// The books of a company: the primary one with its actual postings, and parallel ones that report it under another basis.
import { type AccountingBook, Prisma } from "../../../../generated/prisma/client.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, database } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { isGiven, readText, recordIdOrNull } from "../../requestInput.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";

/** An id, a code, or nothing for the primary book. */
export type BookSelector = number | string | null | undefined;

type CompanyOption = { legalEntityId?: number | null; client?: AnyClient };

export const PRIMARY_CODE = "PRIMARY";
const bases = ["gaap", "ifrs", "tax", "mgmt"];
const summary = { id: true, code: true, name: true, basis: true, isPrimary: true } as const;

/** The company that a service works for when it was given none: that of the selected book, else the database's default one. */
export async function resolveLegalEntityId(legalEntityId?: unknown, client?: AnyClient): Promise<number> {
  if (isGiven(legalEntityId)) {
    const id = recordIdOrNull(legalEntityId);
    if (!id) throw badRequest("Invalid legalEntityId");
    return id;
  }
  if (!client) return getDefaultLegalEntityId();
  const selected = bookRequestContext.current()?.legalEntityId;
  if (selected !== undefined) return selected;
  const company = await client.legalEntity.findFirst({ orderBy: { id: "asc" }, select: { id: true } });
  if (!company) throw notFound("Legal entity not found");
  return company.id;
}

/** Makes the primary book where a company has none yet: reading may call it as well as posting. */
export async function ensurePrimaryBook(legalEntityId?: number | null, client?: AnyClient): Promise<AccountingBook> {
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  const books = (client ?? database).accountingBook;
  const find = () => books.findFirst({ where: { legalEntityId: companyId, isPrimary: true } });
  const existing = await find();
  if (existing) return existing;
  try {
    return await books.create({
      data: {
        legalEntityId: companyId,
        code: PRIMARY_CODE,
        name: "Primary",
        basis: "gaap",
        isPrimary: true,
        isStandalone: true,
        creationMode: "legacy",
        openingFinalizedAt: new Date(),
      },
    });
  } catch (error) {
    // Someone else has just made it.
    const made = await find();
    if (!made) throw error;
    return made;
  }
}

/** The book that a person or a report names. An unknown one is refused: the primary book in its place would show other figures. */
export async function resolveBook(
  legalEntityId: number | null | undefined,
  selector: BookSelector,
  client?: AnyClient,
): Promise<AccountingBook> {
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  if (isPrimarySelector(selector)) return ensurePrimaryBook(companyId, client);
  const isNumeric = Number.isFinite(Number(selector));
  const which = isNumeric ? { id: recordIdOrNull(selector) ?? 0 } : { code: String(selector).trim().toUpperCase() };
  const book = await (client ?? database).accountingBook.findFirst({ where: { legalEntityId: companyId, ...which } });
  if (!book) throw notFound("Accounting book not found");
  return book;
}

/** The journals of a book. Those without a book belong to the primary one. */
export function entryBookWhere(book: Pick<AccountingBook, "id" | "isPrimary">): Prisma.JournalEntryWhereInput {
  return book.isPrimary ? { OR: [{ bookId: book.id }, { bookId: null }] } : { bookId: book.id };
}

/** The same condition for SQL. The alias is the query's own name for the table of journals, never text from outside. */
export function sqlBookClause(book: Pick<AccountingBook, "id" | "isPrimary">, alias = "je"): Prisma.Sql {
  const column = Prisma.raw(`${alias}.bookId`);
  return book.isPrimary
    ? Prisma.sql`(${column} = ${book.id} OR ${column} IS NULL)`
    : Prisma.sql`${column} = ${book.id}`;
}

export async function listBooks({ legalEntityId, client }: CompanyOption = {}) {
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  await ensurePrimaryBook(companyId, client);
  return (client ?? database).accountingBook.findMany({
    where: { legalEntityId: companyId },
    select: summary,
    orderBy: [{ isPrimary: "desc" }, { code: "asc" }],
  });
}

export async function createBook({
  legalEntityId,
  client,
  ...given
}: CompanyOption & { code?: unknown; name?: unknown; basis?: unknown }) {
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  const code = readText(given.code, "Book code").toUpperCase();
  if (!code) throw badRequest("Book code is required");
  if (code === PRIMARY_CODE) throw badRequest("PRIMARY is reserved for the primary book");
  const name = requireName(given.name);
  const books = (client ?? database).accountingBook;
  if (await books.findFirst({ where: { legalEntityId: companyId, code }, select: { id: true } })) {
    throw conflict("A book with this code already exists");
  }
  const basis = isBasis(given.basis) ? given.basis : "gaap";
  return books.create({ data: { legalEntityId: companyId, code, name, basis, isPrimary: false }, select: summary });
}

export async function updateBook({
  id,
  legalEntityId,
  client,
  name,
  basis,
}: CompanyOption & { id: unknown; name?: unknown; basis?: unknown }) {
  const book = await requireBook(id, legalEntityId, client);
  const data: Prisma.AccountingBookUpdateInput = {};
  if (name !== undefined) data.name = requireName(name);
  if (basis !== undefined) {
    if (book.isPrimary) throw badRequest("The primary book basis cannot be changed");
    if (!isBasis(basis)) throw badRequest("Invalid book basis");
    data.basis = basis;
  }
  return (client ?? database).accountingBook.update({ where: { id: book.id }, data, select: summary });
}

export async function deleteBook({ id, legalEntityId, client }: CompanyOption & { id: unknown }) {
  const book = await requireBook(id, legalEntityId, client);
  if (book.isPrimary) throw badRequest("The primary book cannot be deleted");
  const used = await (client ?? database).journalEntry.findFirst({ where: { bookId: book.id }, select: { id: true } });
  if (used) throw badRequest("This book has journal entries and cannot be deleted");
  await (client ?? database).accountingBook.delete({ where: { id: book.id } });
  return { ok: true };
}

async function requireBook(id: unknown, legalEntityId: number | null | undefined, client: AnyClient | undefined) {
  const companyId = await resolveLegalEntityId(legalEntityId, client);
  const bookId = recordIdOrNull(id);
  const book = bookId
    ? await (client ?? database).accountingBook.findFirst({ where: { id: bookId, legalEntityId: companyId } })
    : null;
  if (!book) throw notFound("Accounting book not found");
  return book;
}

function isPrimarySelector(selector: BookSelector): boolean {
  return selector === undefined || selector === null || ["", PRIMARY_CODE, "primary"].includes(String(selector));
}

function requireName(value: unknown): string {
  const name = readText(value, "Book name");
  if (!name) throw badRequest("Book name is required");
  return name;
}

function isBasis(value: unknown): value is string {
  return typeof value === "string" && bases.includes(value);
}
