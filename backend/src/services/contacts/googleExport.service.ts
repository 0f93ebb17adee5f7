// Writes the company's customers and suppliers into a person's Google address book, but for those who are in it already.
import type { GoogleContactConnection } from "../../../../generated/prisma/client.js";
import { database, type TransactionClient } from "../../database.js";
import { conflict, forbidden } from "../../errors.js";
import { type ProfileKind, profileKinds } from "./contactProfileAccess.service.js";
import type { CrmAsker } from "./crmCore.service.js";
import { generationOf, googleRequest } from "./googleAccess.js";
import { googleAddress } from "./googleAddresses.js";
import { googleStatusOf } from "./googleAnswer.js";
import { getConnection, maxCreatesPerSync } from "./googleContacts.service.js";
import {
  type ExportedContact,
  GOOGLE_PERSON_FIELDS,
  googleDuplicateSets,
  keloContactToPerson,
  listGoogleContacts,
} from "./googlePeople.js";
import { boundedSync, syncExhausted } from "./googleSyncBudget.js";
import { type SyncActor, syncTransaction } from "./googleSyncTransaction.js";
import { cleanText, normalizeEmail, normalizePhone } from "./googleText.js";

/**
 * Creates Google contacts from the customers and vendors the actor may export, unless their email
 * or a number is already in the address book. exportToGoogle reads the whole address book first
 * and then lets exportKind walk through one kind after the other by ascending id. Both kinds share
 * the known marks and the counts, so a customer just created holds back a vendor with the same
 * number, and the creation limit covers the whole run. Records are read in sync transactions of
 * their own, and each is read again before it is sent.
 */
const batchSize = 100;

/**
 * Deferred also holds records that were not scanned. With 250 new customers and 40 vendors, 100
 * are created and scanned, and 150 + 40 = 190 are deferred.
 */
type Counts = {
  scanned: number;
  created: number;
  skippedDuplicates: number;
  skippedIncomplete: number;
  deferred: number;
  failed: number;
  /** Cut off on the way: whether Google has stored it is open. */
  unknown: number;
};

export const exportToGoogle = boundedSync(async (actor: SyncActor) => {
  const connection = await getConnection(actor.actorUserId);
  // An empty piece of work: what counts is that syncTransaction accepts the connection and the
  // actor, here at the start and again as the hook for the address book requests.
  const revalidate = () => syncTransaction(connection, actor, async () => undefined);
  await revalidate();
  const known = googleDuplicateSets(await listGoogleContacts(connection, revalidate));
  const counts: Counts = {
    ...{ scanned: 0, created: 0, skippedDuplicates: 0, skippedIncomplete: 0 },
    ...{ deferred: 0, failed: 0, unknown: 0 },
  };
  const isPartial = [];
  // One kind after the other, not in parallel, because both change the same counts and known
  // marks.
  for (const kind of profileKinds) isPartial.push(await exportKind({ connection, actor, kind, known, counts }));
  // updateMany does not throw when no row matches, so a connection that was replaced or removed
  // during the run stays untouched.
  await database.googleContactConnection.updateMany({
    where: generationOf(connection),
    data: { lastExportedAt: new Date(), lastErrorAt: null, lastErrorCode: null },
  });
  return { ...counts, partial: isPartial.includes(true) };
});

type KindExport = {
  connection: GoogleContactConnection;
  actor: SyncActor;
  kind: ProfileKind;
  /** The addresses and numbers that are in the address book by now. */
  known: Set<string>;
  counts: Counts;
};

/** Answers whether time or answers ran out before all were looked at. */
async function exportKind({ connection, actor, kind, known, counts }: KindExport): Promise<boolean> {
  const inSync = <Result>(work: (transaction: TransactionClient, asker: CrmAsker) => Promise<Result>) =>
    syncTransaction(connection, actor, work);
  // Failed attempts count too, so refusals cannot stretch the run: 60 created and 40 failed make
  // it full.
  const isFull = () => counts.created + counts.failed >= maxCreatesPerSync;
  for (let cursor = 0; ; ) {
    if (isFull() || syncExhausted()) {
      // What lies behind the cursor is only counted. For a kind that starts when the limit is
      // already reached, the cursor is 0 and all its candidates are deferred.
      counts.deferred += await inSync((transaction, asker) => countAfter(transaction, asker, kind, cursor));
      // Reaching the creation limit alone does not make the run partial; those left over show in
      // deferred.
      return syncExhausted();
    }
    const ids = await inSync((transaction, asker) => idsAfter(transaction, asker, kind, cursor));
    if (ids.length === 0) return false;
    for (const id of ids) {
      // Leaves the batch with the cursor on the last record taken, so the outer loop counts the
      // rest as deferred.
      if (syncExhausted()) break;
      // Moves on before the outcome is known, so that a skipped or failed record is not fetched
      // again in the next batch.
      cursor = id;
      counts.scanned += 1;
      const read = () => inSync((transaction, asker) => readContact(transaction, asker, kind, id));
      const contact = await read();
      // The same normal forms as in the known set, without which equal numbers written differently
      // would not meet. Empty values are dropped, as they would match nothing real.
      const marks = [normalizeEmail(contact.email), ...contact.phones.map(normalizePhone)].filter(Boolean);
      // The limit is asked last, so in a batch already begun, incomplete and duplicate records are
      // still counted as such and not as deferred.
      if (!cleanText(contact.name) || marks.length === 0) counts.skippedIncomplete += 1;
      else if (marks.some((mark) => known.has(mark))) counts.skippedDuplicates += 1;
      else if (isFull()) counts.deferred += 1;
      else {
        const outcome = await createGoogleContact(connection, contact, read);
        counts[outcome] += 1;
        // This record is already behind the cursor, so it is counted as unknown and not as
        // deferred as well.
        if (outcome === "unknown") break;
        if (outcome === "created") for (const mark of marks) known.add(mark);
      }
    }
  }
}

async function createGoogleContact(
  connection: GoogleContactConnection,
  contact: ExportedContact,
  readAgain: () => Promise<ExportedContact>,
): Promise<"created" | "failed" | "unknown"> {
  const body = keloContactToPerson(contact);
  const beforeRequest = async () => {
    // Compares the finished text, so changes to fields that are not exported do not matter.
    if (keloContactToPerson(await readAgain()) === body) return;
    throw conflict("A contact changed during Google export. Review it and retry synchronization.", {
      code: "GOOGLE_CONTACT_CHANGED",
    });
  };
  const address = googleAddress("createContact", { personFields: `${GOOGLE_PERSON_FIELDS},userDefined` });
  const headers = { "Content-Type": "application/json" };
  try {
    await googleRequest(connection, address, { method: "POST", headers, body, beforeRequest });
    return "created";
  } catch (error) {
    // Asked before the status: once time has run out, a failed request does not prove that Google
    // stored nothing, and calling it failed could mislead.
    if (syncExhausted()) return "unknown";
    // A 400 concerns this one contact, so the run goes on with the next; other errors end it.
    if (googleStatusOf(error) === 400) return "failed";
    throw error;
  }
}

/** Colleagues' registrations go only into the address book of whoever may see them all. */
function candidates({ legalEntityId, actorUserId, privileges }: CrmAsker) {
  const own = privileges.includes("marketing.activity.read") ? {} : { createdByUserId: actorUserId };
  return { legalEntityId, isActive: true, ...own };
}

/**
 * Pages by id instead of by offset, so records that drop out during the run do not shift the later
 * ones past the cursor.
 */
async function idsAfter(transaction: TransactionClient, asker: CrmAsker, kind: ProfileKind, cursor: number) {
  const query = {
    where: { ...candidates(asker), id: { gt: cursor } },
    select: { id: true },
    orderBy: { id: "asc" },
    take: batchSize,
  } as const;
  const { customer, vendor } = transaction;
  const found = kind === "customer" ? await customer.findMany(query) : await vendor.findMany(query);
  return found.map(({ id }) => id);
}

/**
 * Uses the same conditions as idsAfter, so it counts just what further batches would have brought.
 */
function countAfter(transaction: TransactionClient, asker: CrmAsker, kind: ProfileKind, cursor: number) {
  const query = { where: { ...candidates(asker), id: { gt: cursor } } };
  return kind === "customer" ? transaction.customer.count(query) : transaction.vendor.count(query);
}

async function readContact(
  transaction: TransactionClient,
  asker: CrmAsker,
  contactType: ProfileKind,
  id: number,
): Promise<ExportedContact> {
  // The conditions apply again here: a record deactivated or withdrawn from the actor since its id
  // was fetched is not found, and that ends the export.
  const query = { where: { ...candidates(asker), id } };
  if (contactType === "customer") {
    const customer = await transaction.customer.findFirst(query);
    if (!customer) throw noLongerThere();
    const { companyName, name, email, address, phone1, phone2, phone3, phone4, whatsapp } = customer;
    const phones = [phone1, phone2, phone3, phone4, whatsapp];
    // An empty company name falls back to the person's name. Phones may hold null; the marks and
    // the request body both drop it.
    return { contactType, name: companyName || name, email, address, phones };
  }
  const vendor = await transaction.vendor.findFirst(query);
  if (!vendor) throw noLongerThere();
  const { name, email, address, phone, whatsapp } = vendor;
  return { contactType, name, email, address, phones: [phone, whatsapp] };
}

const noLongerThere = () =>
  forbidden("A contact is no longer available for Google export", { code: "GOOGLE_CONTACT_VISIBILITY_CHANGED" });
