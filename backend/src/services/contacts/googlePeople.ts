// People as Google knows them, and as we do: read from an address book of thousands, and written for it.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { conflict } from "../../errors.js";
import type { ProfileKind } from "./contactProfileAccess.service.js";
import { googleRequest } from "./googleAccess.js";
import { googleAddress } from "./googleAddresses.js";
import { cleanText, normalizeEmail, normalizePhone } from "./googleText.js";

export type GooglePerson = Record<string, unknown>;

/** A customer or a supplier, as far as an address book has room for it. */
export type ExportedContact = {
  contactType: ProfileKind;
  name: string | null;
  email: string | null;
  address: string | null;
  phones: (string | null)[];
};

export const GOOGLE_PERSON_FIELDS = "names,emailAddresses,phoneNumbers,addresses,organizations,metadata";
export const MAX_GOOGLE_PAGES = 10;
export const MAX_GOOGLE_CONTACTS = 10_000;
const longestPageToken = 4096;

/** The whole address book, before anything is written on either side. */
export async function listGoogleContacts(
  connection: GoogleContactConnection,
  beforeRequest: () => Promise<unknown>,
): Promise<GooglePerson[]> {
  const people: GooglePerson[] = [];
  const seen = new Set<string>();
  for (let pageToken = ""; ; ) {
    if (seen.has(pageToken)) throw invalidPaging("Google returned a repeated contacts page. Retry synchronization.");
    if (seen.size === MAX_GOOGLE_PAGES) throw tooLarge();
    seen.add(pageToken);
    const page = await googleRequest(
      connection,
      googleAddress("connections", {
        personFields: GOOGLE_PERSON_FIELDS,
        pageSize: "1000",
        sources: "READ_SOURCE_TYPE_CONTACT",
        ...(pageToken ? { pageToken } : {}),
      }),
      { beforeRequest },
    );
    people.push(...itemsOf(page.connections));
    if (people.length > MAX_GOOGLE_CONTACTS) throw tooLarge();
    const { nextPageToken } = page;
    if (!nextPageToken) return people;
    if (typeof nextPageToken !== "string" || nextPageToken.length > longestPageToken) {
      throw invalidPaging("Google returned an invalid contacts page. Retry synchronization.");
    }
    pageToken = nextPageToken;
  }
}

export function personToKeloContact(person: GooglePerson) {
  const usable = (list: unknown, normalize: (value: unknown) => string) =>
    primaryValue(itemsOf(list).filter(({ value }) => normalize(value))).value;
  return {
    name: cleanText(primaryValue(person.names).displayName) ?? cleanText(primaryValue(person.organizations).name),
    phone: cleanText(usable(person.phoneNumbers, normalizePhone)),
    email: normalizeEmail(usable(person.emailAddresses, normalizeEmail)) || null,
    address: cleanText(primaryValue(person.addresses).formattedValue, 1000),
    googleResourceName: cleanText(person.resourceName),
    googleSourceId: contactSource(person),
  };
}

/** The one entry of the address book that the person stands for; null where it is none, several or a deleted one. */
export function contactSource({ metadata }: GooglePerson): string | null {
  const { deleted, sources } = recordOf(metadata);
  if (deleted) return null;
  const ids = itemsOf(sources).flatMap(({ type, id }) => (type === "CONTACT" && isSourceId(id) ? [id] : []));
  return new Set(ids).size === 1 ? (ids[0] ?? null) : null;
}

/** Compared as text with what was sent, so its members keep their order. */
export function keloContactToPerson({ contactType, name, email, address, phones }: ExportedContact): string {
  const numbers = [...new Set(phones.map((phone) => phone?.trim() ?? "").filter(Boolean))];
  const formattedValue = cleanText(address, 1000);
  const normalizedEmail = normalizeEmail(email);
  return JSON.stringify({
    names: [{ unstructuredName: cleanText(name) }],
    userDefined: [{ key: "Kelo Rorovi type", value: contactType === "vendor" ? "Vendor" : "Customer" }],
    ...(numbers.length > 0 ? { phoneNumbers: numbers.map((value) => ({ value })) } : {}),
    ...(normalizedEmail ? { emailAddresses: [{ value: normalizedEmail }] } : {}),
    ...(formattedValue ? { addresses: [{ formattedValue }] } : {}),
  });
}

/** Every address and number by which somebody in the address book can be recognised. */
export function googleDuplicateSets(people: readonly GooglePerson[]): Set<string> {
  const valuesOf = (list: unknown, normalize: (value: unknown) => string) =>
    itemsOf(list).flatMap(({ value }) => normalize(value) || []);
  return new Set(
    people.flatMap((person) => [
      ...valuesOf(person.emailAddresses, normalizeEmail),
      ...valuesOf(person.phoneNumbers, normalizePhone),
    ]),
  );
}

function primaryValue(list: unknown): Record<string, unknown> {
  const items = itemsOf(list);
  return items.find(({ metadata }) => recordOf(metadata).primary) ?? items[0] ?? {};
}

function itemsOf(list: unknown): Record<string, unknown>[] {
  return Array.isArray(list) ? list.map(recordOf) : [];
}

function isSourceId(id: unknown): id is string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: those are what must not be in it.
  return typeof id === "string" && id.length <= 1024 && /^[^\u0000-\u0020\u007f]+$/.test(id);
}

const invalidPaging = (text: string) => conflict(text, { code: "GOOGLE_CONTACTS_PAGING_INVALID" });
const tooLarge = () =>
  conflict("This Google address book exceeds the 10,000-contact sync limit. No synchronization was started.", {
    code: "GOOGLE_CONTACTS_TOO_LARGE",
  });
