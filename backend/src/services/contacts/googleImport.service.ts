// Takes the people of a Google address book over as customers or suppliers. Who was taken over before is known by a recorded
// link alone: a like name, number or address never links anybody, it only keeps a second record from being made.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, field } from "../../errors.js";
import { findDuplicateSuggestions } from "./contactDuplicates.service.js";
import { ensureProfileIdentity } from "./contactIdentity.service.js";
import { type ProfileKind, profileKinds, where } from "./contactProfileAccess.service.js";
import { type CrmAsker, event } from "./crmCore.service.js";
import { generationOf } from "./googleAccess.js";
import { getConnection, maxCreatesPerSync } from "./googleContacts.service.js";
import { contactSourceOf, provider, renewKnownPeople, sourceBinding } from "./googleKnownPeople.js";
import { type GooglePerson, listGoogleContacts, personToKeloContact } from "./googlePeople.js";
import { boundedSync, syncExhausted } from "./googleSyncBudget.js";
import { type SyncActor, syncTransaction } from "./googleSyncTransaction.js";
import { writeInTransaction } from "./partyWriter.js";

/**
 * Turns address book entries into parties with the chosen role, and records a source key for each
 * so that a later run recognises it. importFromGoogle reads the whole address book and goes
 * through it in batches: people with complete links are settled together by renewKnownPeople,
 * simple refusals are decided from memory, and the others go one by one to importGooglePerson.
 * There the party, its links and the events share one transaction. An outcome is also the name of
 * the counter it raises.
 */
type Outcome = "created" | "skippedDuplicates" | "skippedPossibleMatches" | "skippedIncomplete" | "deferred";
type MappedPerson = ReturnType<typeof personToKeloContact>;
type ImportRequest = SyncActor & { contactType?: unknown };

/** How many people are looked up at once. */
const batchSize = 500;

export const importFromGoogle = boundedSync(async ({ contactType: given, ...actor }: ImportRequest) => {
  // Checked before the connection is read, so a wrong kind is refused without asking Google.
  // Without a kind, people become customers.
  const contactType = contactTypeOf(given ?? "customer");
  const connection = await getConnection(actor.actorUserId);
  const revalidate = () => syncTransaction(connection, actor, async () => undefined);
  await revalidate();
  const people = await listGoogleContacts(connection, revalidate);
  const counts = { created: 0, skippedDuplicates: 0, skippedPossibleMatches: 0, skippedIncomplete: 0, deferred: 0 };
  // Settles what needs no transaction of its own. Somebody seen before, but with incomplete links,
  // passes even without a name or phone and after the limit is reached, since completing links
  // creates no party. At 100 created, a new person is deferred while a seen one still goes on.
  const outcomeOf = async (person: GooglePerson, { seen, finished }: Awaited<ReturnType<typeof renewKnownPeople>>) => {
    const mapped = personToKeloContact(person);
    const sourceKey = sourceBinding(connection, mapped)?.sourceKey;
    const allowCreate = counts.created < maxCreatesPerSync;
    if (!sourceKey) return "skippedIncomplete";
    if (finished.has(sourceKey)) return "skippedDuplicates";
    if (!seen.has(sourceKey) && !(mapped.name && mapped.phone)) return "skippedIncomplete";
    if (!seen.has(sourceKey) && !allowCreate) return "deferred";
    return importGooglePerson(connection, person, { ...actor, contactType, allowCreate });
  };
  let handled = 0;
  // handled grows with each person who got an outcome, so it stays exact when time runs out in the
  // middle of a batch.
  while (handled < people.length && !syncExhausted()) {
    const batch = people.slice(handled, handled + batchSize);
    // Looked up afresh for each batch in one transaction, instead of one for each person.
    const known = await syncTransaction(connection, actor, (transaction, asker) =>
      renewKnownPeople(transaction, asker, connection, { contactType, people: batch.map(personToKeloContact) }),
    );
    for (const person of batch) {
      if (syncExhausted()) break;
      counts[await outcomeOf(person, known)] += 1;
      handled += 1;
    }
  }
  // People not reached count as deferred: if time ends after 700 of 1200, 500 are added. Those
  // held back by the creation limit were counted in the loop already.
  counts.deferred += people.length - handled;
  // Also reached when time ran out, so a partial import sets the time and clears the last error; a
  // thrown error skips this.
  await database.googleContactConnection.updateMany({
    where: generationOf(connection),
    data: { lastImportedAt: new Date(), lastErrorAt: null, lastErrorCode: null },
  });
  // scanned is the size of the address book, and the five counters add up to it. Only lack of time
  // makes the run partial, not the creation limit.
  return { scanned: people.length, ...counts, partial: handled < people.length };
});

/**
 * Decides on its own, without the batch's findings, and can therefore be called for a single
 * person; creation is then allowed unless the caller forbids it.
 */
export async function importGooglePerson(
  connection: GoogleContactConnection,
  person: GooglePerson,
  { contactType: given, allowCreate = true, ...actor }: SyncActor & { contactType: unknown; allowCreate?: boolean },
): Promise<Outcome> {
  const contactType = contactTypeOf(given);
  const mapped = personToKeloContact(person);
  const binding = sourceBinding(connection, mapped);
  if (!binding) return "skippedIncomplete";
  try {
    return await syncTransaction(connection, actor, async (transaction, asker): Promise<Outcome> => {
      const { legalEntityId } = asker;
      const { sourceKey, sourceResourceName } = binding;
      // Asked again inside the transaction, because the link can be newer than the batch lookup:
      // if an entry comes twice in one batch, the second finds here what the first has just
      // recorded.
      const known = await transaction.partySourceIdentity.findFirst({ where: { legalEntityId, provider, sourceKey } });
      if (known) {
        // Renews the link alone. Name, phone, email and address from Google do not overwrite what
        // the party holds.
        await transaction.partySourceIdentity.update({
          where: { id: known.id },
          data: { lastSeenAt: new Date(), sourceResourceName },
        });
        await retainContactSource(transaction, asker, { partyId: known.partyId, contactType, connection, mapped });
        return "skippedDuplicates";
      }
      // Needed for a new party only, hence after the lookup: a known person who lost the phone
      // number at Google still has the link renewed.
      if (!mapped.name || !mapped.phone) return "skippedIncomplete";
      if (!allowCreate) return "deferred";
      // The search runs on this transaction, so it sees the same state as the writes that follow.
      const asking = { actorUserId: asker.actorUserId, privileges: asker.privileges, db: transaction };
      const { name, phone, email } = mapped;
      const alike = await findDuplicateSuggestions(legalEntityId, { contactType, name, phone, email }, null, asking);
      // A single suggestion is enough to hold the person back; nothing is linked, so the next run
      // asks again.
      if (alike.length > 0) return "skippedPossibleMatches";
      const partyId = await createParty(transaction, asker, contactType, mapped);
      // Written together with the party. A party left without this link would not be recognised by
      // its source key next time.
      const linked = await transaction.partySourceIdentity.create({ data: { ...binding, legalEntityId, partyId } });
      const result = { provider, sourceIdentityId: linked.id };
      await event(transaction, asker, "crm.party.sourceLinked", "party", partyId, result);
      await retainContactSource(transaction, asker, { partyId, contactType, connection, mapped });
      return "created";
    });
  } catch (error) {
    // Caught outside the transaction, so whatever was begun for this person is undone before the
    // outcome is counted. Other errors end the import.
    if (field(error, "code") === "CONTACT_DUPLICATE") return "skippedPossibleMatches";
    throw error;
  }
}

async function createParty(
  transaction: TransactionClient,
  asker: CrmAsker,
  contactType: ProfileKind,
  { name, phone, email, address }: MappedPerson,
): Promise<number> {
  // The mapped address is one line of text without a country of its own, so the company's country
  // is used.
  const company = await transaction.legalEntity.findUniqueOrThrow({
    where: { id: asker.legalEntityId },
    select: { country: true },
  });
  // A missing value gives an empty list: with a phone and no email, the party gets a single
  // contact point.
  const pointOf = (kind: string, value: string | null) => (value ? [{ kind, value, isPrimary: true }] : []);
  // The mapped name can come from a person or from an organization, and the mapping does not say
  // which, so the kind stays open.
  const party = await writeInTransaction(transaction, asker, {
    ...{ kind: "unknown", displayName: name, roles: [contactType], source: "Google Contacts" },
    contactPoints: [...pointOf("phone", phone), ...pointOf("email", email)],
    addresses: address ? [{ kind: "main", line1: address, country: company.country, isPrimary: true }] : [],
  });
  return party.id;
}

/** Also ties the person at Google to the contact behind the account, as long as the actor may see that account. */
async function retainContactSource(
  transaction: TransactionClient,
  asker: CrmAsker,
  given: { partyId: number; contactType: ProfileKind; connection: GoogleContactConnection; mapped: MappedPerson },
): Promise<void> {
  const { legalEntityId, actorUserId } = asker;
  const { partyId, contactType, connection, mapped } = given;
  // The access conditions are joined with the party, so a profile the actor may not see is treated
  // like one that does not exist.
  const visible = { where: { ...where(asker, contactType), partyId }, select: { id: true } };
  const profile =
    contactType === "customer"
      ? await transaction.customer.findFirst(visible)
      : await transaction.vendor.findFirst(visible);
  // No error: the link of the party remains, and the tie to the contact can follow in a later run.
  if (!profile) return;
  const { id: contactId } = await ensureProfileIdentity(transaction, {
    ...{ legalEntityId, profileType: contactType, profileId: profile.id, actorUserId },
    reason: "google_contacts_import",
  });
  const source = contactSourceOf(connection, mapped);
  const known = await transaction.contactSourceIdentity.findFirst({ where: { legalEntityId, ...source } });
  // Already tied to this contact, so a repeated import writes neither a second row nor a second
  // event.
  if (known?.contactId === contactId) return;
  // One Google entry belongs to one contact. The error undoes the whole transaction, including a
  // party just created, and ends the import, since only CONTACT_DUPLICATE is turned into an
  // outcome.
  if (known) {
    throw conflict("Google source provenance belongs to another contact; review the identity before importing.", {
      code: "GOOGLE_CONTACTS_IDENTITY_CHANGED",
    });
  }
  const { id } = await transaction.contactSourceIdentity.create({
    data: { legalEntityId, ...source, contactId, createdByUserId: actorUserId },
  });
  // Recorded only for a new tie, in the same transaction, so the event and the row stand or fall
  // together.
  await event(transaction, asker, "contact.source.linked", "contact", contactId, {
    ...{ contactSourceIdentityId: id, ...source, googleResourceName: mapped.googleResourceName },
    profile: { contactType, id: profile.id },
  });
}

/**
 * Case does not matter: "Vendor" gives vendor. A missing value becomes the text "undefined" and is
 * refused, so a default has to be set by the caller.
 */
function contactTypeOf(value: unknown): ProfileKind {
  const contactType = profileKinds.find((kind) => kind === String(value).toLowerCase());
  if (!contactType) throw badRequest("Imported contacts must be customers or vendors.");
  return contactType;
}
