// Most people of an address book were taken over long ago: they are recognised by the hundred, so that the time of an exchange is
// left for those who are new.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { Prisma } from "../../../../generated/prisma/client.js";
import type { TransactionClient } from "../../database.js";
import { sha256Hex } from "../../security/digest.js";
import { type ProfileKind, sqlWhere } from "./contactProfileAccess.service.js";
import type { CrmAsker } from "./crmCore.service.js";
import type { personToKeloContact } from "./googlePeople.js";

type MappedPerson = ReturnType<typeof personToKeloContact>;

export const provider = "googleContacts";

/** What a party remembers of the person it came from; null for somebody who cannot be recognised again. */
export function sourceBinding({ googleSubject }: GoogleContactConnection, person: MappedPerson) {
  const { googleSourceId, googleResourceName: sourceResourceName } = person;
  if (!googleSourceId || !googleSubject) return null;
  const sourceKey = sha256Hex(JSON.stringify([googleSubject, googleSourceId]));
  return { provider, sourceKey, accountHash: sha256Hex(googleSubject), sourceResourceName };
}

/** The entry of the address book, as the contact behind an account remembers it. */
export function contactSourceOf({ googleSubject }: GoogleContactConnection, { googleSourceId }: MappedPerson) {
  return { sourceType: provider, issuer: googleSubject, externalSubject: `CONTACT:${googleSourceId}` };
}

/** Who was seen before, and whose links are complete: those are marked as seen again, and nothing is left to do for them. */
export async function renewKnownPeople(
  transaction: TransactionClient,
  asker: CrmAsker,
  connection: GoogleContactConnection,
  { contactType, people }: { contactType: ProfileKind; people: readonly MappedPerson[] },
): Promise<{ seen: Set<string>; finished: Set<string> }> {
  const { legalEntityId } = asker;
  const given = people.flatMap((person) => {
    const binding = sourceBinding(connection, person);
    return binding ? [{ ...binding, subject: contactSourceOf(connection, person).externalSubject }] : [];
  });
  const person = Prisma.sql`JSON_TABLE(${JSON.stringify(given)}, '$[*]' COLUMNS (
    sourceKey VARCHAR(64) PATH '$.sourceKey', resourceName VARCHAR(191) PATH '$.sourceResourceName',
    subject VARCHAR(1100) PATH '$.subject')) AS person`;
  const account = Prisma.raw(contactType);
  const found = await transaction.$queryRaw<{ id: string; sourceKey: string; incomplete: number }[]>`
    SELECT binding.id, binding.sourceKey, EXISTS (
      SELECT 1 FROM ${Prisma.raw(contactType === "customer" ? "Customer" : "Vendor")} AS ${account}
      WHERE ${sqlWhere(asker, contactType, contactType)} AND ${account}.partyId = binding.partyId AND NOT EXISTS (
        SELECT 1 FROM ContactSourceIdentity AS source
        WHERE source.legalEntityId = ${legalEntityId} AND source.sourceType = ${provider}
          AND source.issuer = ${connection.googleSubject} AND source.externalSubject = person.subject
          AND source.contactId = ${account}.contactId)
    ) AS incomplete
    FROM ${person} JOIN PartySourceIdentity AS binding
      ON binding.legalEntityId = ${legalEntityId} AND binding.provider = ${provider} AND binding.sourceKey = person.sourceKey`;
  const finished = found.filter(({ incomplete }) => !Number(incomplete));
  if (finished.length > 0) {
    await transaction.$executeRaw`
      UPDATE PartySourceIdentity AS binding JOIN ${person} ON person.sourceKey = binding.sourceKey
      SET binding.lastSeenAt = ${new Date()}, binding.sourceResourceName = person.resourceName
      WHERE binding.id IN (${Prisma.join(finished.map(({ id }) => id))})`;
  }
  const keysOf = (bindings: readonly { sourceKey: string }[]) => new Set(bindings.map(({ sourceKey }) => sourceKey));
  return { seen: keysOf(found), finished: keysOf(finished) };
}
