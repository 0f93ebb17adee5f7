// Which customers and suppliers may be the same person or organisation as a new or changed one. It only points them out, and only
// to whoever may see them. Two names that differ by an accent belong to two people.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { AnyClient } from "../../database.js";
import { conflict } from "../../errors.js";
import { getUserPrivilegesById } from "../identity/requestIdentity.service.js";
import { type ProfileKind, profileKinds, sqlWhere } from "./contactProfileAccess.service.js";
import { enteredText } from "./enteredText.js";
import { sameName } from "./nameSearch.js";

export type ContactCandidate = {
  contactType?: ProfileKind;
  name?: string | null;
  phone?: string | null;
  phones?: readonly (string | null | undefined)[];
  whatsapp?: string | null;
  email?: string | null;
};

export type DuplicateSuggestion = { id: number; contactType: ProfileKind; name: string };

type Asking = { actorUserId: number | null | undefined; privileges?: readonly string[]; db: AnyClient };

const mostSuggestions = 10;
const leastPhoneDigits = 7;

const compared = {
  customer: {
    table: "Customer",
    names: ["companyName", "name"],
    phones: ["phone1", "phone2", "phone3", "phone4", "whatsapp"],
  },
  vendor: { table: "Vendor", names: ["name"], phones: ["phone", "whatsapp"] },
} as const;

export async function findDuplicateSuggestions(
  legalEntityId: number,
  candidate: ContactCandidate,
  excluded: { contactType: ProfileKind; id: number } | null,
  { actorUserId, privileges, db }: Asking,
): Promise<DuplicateSuggestion[]> {
  if (!actorUserId || !isId(actorUserId) || !isId(legalEntityId)) return [];
  const held = privileges ?? (await privilegesIn(legalEntityId, actorUserId, db));
  const suggestions: DuplicateSuggestion[] = [];
  for (const kind of profileKinds) {
    const like = likenessTo(candidate, kind);
    if (!like) continue;
    const { table, names } = compared[kind];
    const shown = names.length > 1 ? Prisma.sql`COALESCE(NULLIF(companyName, ''), name)` : Prisma.sql`name`;
    const visible = sqlWhere({ legalEntityId, actorUserId, privileges: held }, kind, kind);
    const found = await db.$queryRaw<{ id: number; name: string }[]>`
      SELECT id, ${shown} AS name FROM ${Prisma.raw(table)} AS ${Prisma.raw(kind)}
      WHERE ${visible} AND id <> ${excluded?.contactType === kind ? excluded.id : 0} AND (${like})
      ORDER BY id LIMIT ${mostSuggestions}`;
    suggestions.push(...found.map(({ id, name }) => ({ id, contactType: kind, name })));
  }
  return suggestions.slice(0, mostSuggestions);
}

/** For whoever must not save a second record of one person. What does not change who it is passes unasked. */
export async function assertNoDuplicateContact(
  given: ContactCandidate & {
    legalEntityId: number;
    contactType: ProfileKind;
    excludeId?: number;
    actorUserId: number | null | undefined;
    previous?: ContactCandidate;
    db: AnyClient;
  },
): Promise<void> {
  const { legalEntityId, contactType, excludeId, actorUserId, previous, db, ...candidate } = given;
  if (previous && signatureOf(previous) === signatureOf(candidate)) return;
  const excluded = excludeId ? { contactType, id: excludeId } : null;
  const asking = { actorUserId, db };
  const matches = await findDuplicateSuggestions(legalEntityId, { ...candidate, contactType }, excluded, asking);
  if (matches.length === 0) return;
  throw conflict(
    "Possible matching contacts were found. Review them in Contacts, where distinct people or organizations can be kept separate.",
    { code: "CONTACT_DUPLICATE", details: { matches } },
  );
}

/** Less than this is a calling code or an extension. */
export function isCompletePhone(text: string): boolean {
  return digitsOf(text).length >= leastPhoneDigits;
}

/** Each costly comparison comes after a cheap one that few records pass: the whole book waits for this. */
function likenessTo(candidate: ContactCandidate, kind: ProfileKind): Prisma.Sql | null {
  const { names, phones } = compared[kind];
  const email = emailOf(candidate);
  const name = candidate.contactType === kind ? nameOf(candidate) : "";
  const likes = [
    ...(email ? [Prisma.sql`LOWER(TRIM(email)) COLLATE utf8mb4_bin = ${email}`] : []),
    ...(name ? names.map((column) => sameWords(Prisma.raw(column), name)) : []),
    ...phonesOf(candidate).map((digits) => {
      const columns = phones.map((column) => Prisma.raw(column));
      const exactly = columns.map((column) => Prisma.sql`REGEXP_REPLACE(${column}, '[^0-9]', '') = ${digits}`);
      const inOrder = `%${[...digits].join("%")}%`;
      return Prisma.sql`(CONCAT_WS(' ', ${Prisma.join(columns)}) LIKE ${inOrder} AND (${Prisma.join(exactly, " OR ")}))`;
    }),
  ];
  return likes.length > 0 ? Prisma.join(likes, " OR ") : null;
}

function sameWords(column: Prisma.Sql, name: string): Prisma.Sql {
  const inOrder = `%${name.replace(/[\\%_]/g, "\\$&").replaceAll(" ", "%")}%`;
  const words = Prisma.sql`REGEXP_REPLACE(TRIM(${column}), '\\\\s+', ' ')`;
  return Prisma.sql`(${column} LIKE ${inOrder} AND ${sameName(words, name)})`;
}

async function privilegesIn(legalEntityId: number, userId: number, db: AnyClient): Promise<readonly string[]> {
  const user = await getUserPrivilegesById(userId, db);
  const company = await db.legalEntity.findUnique({ where: { id: legalEntityId }, select: { organizationId: true } });
  return user && company?.organizationId === user.organizationId ? user.privileges : [];
}

function signatureOf(candidate: ContactCandidate): string {
  return JSON.stringify([nameOf(candidate), emailOf(candidate), phonesOf(candidate)]);
}

function phonesOf({ phone, whatsapp, phones = [] }: ContactCandidate): string[] {
  const complete = [phone, whatsapp, ...phones].map((text) => digitsOf(text ?? "")).filter(isCompletePhone);
  return [...new Set(complete)].sort();
}

function nameOf({ name }: ContactCandidate): string {
  return enteredText(name ?? "")
    .replace(/\s+/g, " ")
    .toLowerCase();
}

const emailOf = ({ email }: ContactCandidate): string => (email ?? "").trim().toLowerCase();
const digitsOf = (text: string): string => text.replace(/[^0-9]/g, "");
const isId = (value: number): boolean => Number.isSafeInteger(value) && value > 0;
