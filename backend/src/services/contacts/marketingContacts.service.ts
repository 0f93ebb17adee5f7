// The desk where people bring customers and suppliers into a company. Everybody works with what he has registered himself, and
// whoever may see all with all. Possible duplicates are pointed out, never refused.
import type { TransactionClient } from "../../database.js";
import { database } from "../../database.js";
import { badRequest, conflict, errorMessage, field } from "../../errors.js";
import { logger } from "../../logging.js";
import { sha256Hex } from "../../security/digest.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { appendBusinessEvent } from "../ledger/businessCommand.service.js";
import { type ContactCenterRow, candidateOf, type RegistrationViewer, readRow } from "./contactCenterRow.js";
import { type DuplicateSuggestion, findDuplicateSuggestions } from "./contactDuplicates.service.js";
import { createIdentity, ensureProfileIdentity, KINDS } from "./contactIdentity.service.js";
import { type ContactActor, type ContactCompany, positiveId, runContactMutation } from "./contactMutation.service.js";
import type { ProfileKind } from "./contactProfileAccess.service.js";
import { mirrorProfile } from "./partyCompatibility.service.js";
import { salesCurrencyOf } from "./partyProfiles.js";
import { contactTypeOf, type Registration, readRegistration, requiredText } from "./registrationInput.js";

/**
 * Customer and vendor accounts are registered, shown, edited and given a second role here. Input
 * is checked first; then runCommand settles the legal entity and the acting person, and hands the
 * work a Command whose transaction client serves each step of a change. A change writes the
 * account, ties it to its contact identity and reads it back through readRow as the viewer may see
 * it. What a repeated request needs, or the event that tells of the change, is stored with the
 * same client. The search for duplicates follows only when that work is over.
 */
type Values = Record<string, unknown>;
/**
 * The id is unknown because it comes in unchecked; positiveId or runContactMutation has to accept
 * it before it is used. What canViewAll says is settled by the caller and passed on to the viewer
 * as it is.
 */
export type RegistrationActor = { actorUserId: unknown; sessionId?: string | null; canViewAll: boolean };
/**
 * Without the field no search was made, as when a request is sent again. An empty list means that
 * the search found nobody or failed.
 */
export type SuggestedRow = ContactCenterRow & { duplicateSuggestions?: DuplicateSuggestion[] };

/**
 * What runCommand gives to each piece of work. Queries have to go through transaction rather than
 * database, or they would neither see the rows just written nor be undone with them.
 */
type Command = {
  transaction: TransactionClient;
  entity: ContactCompany;
  actor: ContactActor;
  viewer: RegistrationViewer;
};

export async function getContact(
  contactType: unknown,
  id: unknown,
  asker: RegistrationActor,
): Promise<ContactCenterRow> {
  // Reading opens no transaction and so skips the check of the actor in runContactMutation; the id
  // is therefore checked here.
  const actorUserId = positiveId(asker.actorUserId, "Acting user");
  const legalEntityId = await getDefaultLegalEntityId();
  return readRow(database, { legalEntityId, actorUserId, canViewAll: asker.canViewAll }, contactType, id);
}

/** Sent again with the same key it answers the first registration, for as long as there is one. */
export async function createContact(
  body: Values,
  asker: RegistrationActor & { idempotencyKey?: string | null },
): Promise<SuggestedRow> {
  const registration = readRegistration(body);
  // A missing or null kind counts as unknown; any other value has to be one of KINDS exactly.
  const contactKind = KINDS.find((kind) => kind === (body.contactKind ?? "unknown"));
  if (!contactKind) throw badRequest("Contact kind must be unknown, person or organization.");
  // Null without a key: then nothing is looked up or stored, and sending the same details twice
  // registers two contacts.
  const keyed = keyedRequest(asker, registration, contactKind);
  const { row, isNew } = await runCommand(asker, async (command) => {
    const { transaction, viewer } = command;
    const { legalEntityId, actorUserId } = viewer;
    const earlier =
      keyed &&
      (await transaction.businessCommand.findUnique({
        where: { legalEntityId_commandKey: { legalEntityId, commandKey: keyed.commandKey } },
      }));
    if (earlier) {
      // Key "k1" sent first for Ali and then for Omar gives the same commandKey but another
      // requestHash. Answering with Ali's row would hide that Omar was never saved, hence the
      // conflict.
      if (earlier.requestHash !== keyed.requestHash) {
        throw conflict("This request key was used for different contact details", {
          code: "CONTACT_IDEMPOTENCY_CONFLICT",
        });
      }
      // Only the type and id were stored, so the row is read afresh: it shows later edits, and is
      // subject to what the viewer may see now.
      const { result } = earlier;
      return {
        row: await readRow(transaction, viewer, field(result, "contactType"), field(result, "id")),
        isNew: false,
      };
    }
    // The identity comes first, since the account is tied to its id.
    const contact = await createIdentity(transaction, {
      ...{ legalEntityId, actorUserId, displayName: registration.name, kind: contactKind },
    });
    const key = await createProfile(command, registration, contact.id);
    if (keyed) {
      // Stored last, because the result needs the id of the new account, and in the same
      // transaction, so that no key points to a registration that was undone. The key is unique
      // within the legal entity, so two requests arriving together cannot both store it.
      await transaction.businessCommand.create({
        data: {
          ...{ legalEntityId, actorUserId, ...keyed },
          ...{ action: "contact.register", sourceType: "contact", sourceId: contact.id, result: key },
        },
      });
    }
    return { row: await readRow(transaction, viewer, key.contactType, key.id), isNew: true };
  });
  return isNew ? withSuggestions(row, asker) : row;
}

/** A customer becomes a supplier too, or the other way round: a second account of one identity. */
export async function addRole(
  rawType: unknown,
  rawId: unknown,
  body: Values,
  asker: RegistrationActor,
): Promise<{ record: ContactCenterRow; created: boolean }> {
  // An unknown type on either side and twice the same type are refused alike: the role to add must
  // differ from the one the account has.
  const [sourceType, contactType] = [contactTypeOf(rawType), contactTypeOf(body.contactType)];
  if (!sourceType || !contactType || sourceType === contactType) throw badRequest("Choose the other contact role.");
  const reason = requiredText(body.reason, "Reason", 1000);
  if (reason.length < 3) throw badRequest("Reason must contain at least 3 characters.");
  const sourceId = positiveId(rawId, "Contact profile");
  return runCommand(asker, async (command) => {
    const { transaction, viewer } = command;
    const { legalEntityId, actorUserId } = viewer;
    // Read as the viewer, so that a role can be added only to an account that the person may see.
    const source = await readRow(transaction, viewer, sourceType, sourceId);
    if (!source.isActive) throw conflict("Activate this profile before adding a role", { code: "CONTACT_INACTIVE" });
    const linkage = { legalEntityId, actorUserId, profileType: sourceType, profileId: sourceId };
    const contact = await ensureProfileIdentity(transaction, linkage);
    // Searched by identity and without regard to who registered it, so an account hidden from this
    // person is found as well and no second one is made. What may be told of it is left to
    // readKnownRole.
    const held = { where: { legalEntityId, contactId: contact.id }, select: { id: true } };
    const { customer, vendor } = transaction;
    const known = contactType === "customer" ? await customer.findFirst(held) : await vendor.findFirst(held);
    if (known) return { record: await readKnownRole(command, contactType, known.id), created: false };

    // The source row serves as the input for the new account, which thus starts with the same name
    // and phone; only the type is replaced.
    const key = await createProfile(command, readRegistration(source, contactType), contact.id, reason);
    await appendBusinessEvent(transaction, {
      ...{ legalEntityId, actorUserId, action: "contact.role.added", sourceType: "contact", sourceId: contact.id },
      result: { source: { contactType: sourceType, id: sourceId }, role: key, reason },
    });
    return { record: await readRow(transaction, viewer, contactType, key.id), created: true };
  });
}

export async function updateContact(
  rawType: unknown,
  rawId: unknown,
  body: Values,
  asker: RegistrationActor,
): Promise<{ before: ContactCenterRow; after: SuggestedRow }> {
  // The type from the caller is spread last and wins over one in the body, so an edit cannot turn
  // a customer into a vendor. Name and phone are taken out because the two tables store them
  // differently.
  const { contactType, name, phone, ...values } = readRegistration({ ...body, contactType: rawType });
  const { before, after } = await runCommand(asker, async ({ transaction, actor, viewer }) => {
    const { legalEntityId, actorUserId } = viewer;
    const before = await readRow(transaction, viewer, contactType, rawId);
    const profile = { legalEntityId, actorUserId, profileType: contactType, profileId: before.id };
    const contact = await ensureProfileIdentity(transaction, profile);
    const changes = { ...values, name, updatedByUserId: actorUserId, updatedByName: actor.name };
    const where = { id: before.id };
    if (contactType === "customer") {
      // A customer carries the name in two columns and the phone in phone1. Leaving out
      // companyName would keep the former name there.
      await transaction.customer.update({ where, data: { ...changes, companyName: name, phone1: phone } });
    } else {
      await transaction.vendor.update({ where, data: { ...changes, phone } });
    }
    // Else the register of contacts would go on showing the person as before.
    await mirrorProfile(transaction, viewer, contactType, before.id);
    const after = await readRow(transaction, viewer, contactType, before.id);
    // The event keeps the account's own fields without the roles; the caller still gets both rows
    // whole.
    const [{ roles: _earlier, ...was }, { roles: _now, ...is }] = [before, after];
    await appendBusinessEvent(transaction, {
      ...{ legalEntityId, actorUserId, action: "contact.profile.updated", sourceType: "contact", sourceId: contact.id },
      result: { contactType, profileId: before.id, before: was, after: is },
    });
    return { before, after };
  });
  return { before, after: await withSuggestions(after, asker) };
}

/**
 * Turns the raw asker into a Command. The viewer's id is taken from the actor that
 * runContactMutation hands back, not from the unchecked input.
 */
async function runCommand<Result>(
  { actorUserId, sessionId, canViewAll }: RegistrationActor,
  work: (command: Command) => Promise<Result>,
): Promise<Result> {
  const legalEntityId = await getDefaultLegalEntityId();
  return runContactMutation({ legalEntityId, actorUserId, sessionId }, (transaction, { entity, actor }) =>
    work({ transaction, entity, actor, viewer: { legalEntityId, actorUserId: actor.id, canViewAll } }),
  );
}

/**
 * Shared by createContact and addRole. It writes the account, ties it to the given contact and
 * returns just the key, from which the callers read the row. Only addRole gives a reason.
 */
async function createProfile(
  { transaction, entity, actor, viewer: { legalEntityId, actorUserId } }: Command,
  { contactType, name, phone, ...values }: Registration,
  contactId: number,
  reason?: string,
): Promise<{ contactType: ProfileKind; id: number }> {
  const registered = {
    ...{ ...values, legalEntityId, name, createdByUserId: actorUserId, updatedByUserId: actorUserId },
    ...{ createdByName: actor.name, updatedByName: actor.name },
  };
  // A customer also needs a place and a currency. An empty text falls through like a missing one:
  // with province "" and city "Herat" the province becomes "Herat", and with neither "Not
  // specified".
  const { id } =
    contactType === "vendor"
      ? await transaction.vendor.create({ data: { ...registered, phone } })
      : await transaction.customer.create({
          data: {
            ...{ ...registered, companyName: name, phone1: phone },
            country: entity.country || "Afghanistan",
            province: entity.province || entity.city || "Not specified",
            defaultCurrencyId: await salesCurrencyOf(transaction, legalEntityId),
          },
        });
  const linkage = { legalEntityId, actorUserId, profileType: contactType, profileId: id, contactId, reason };
  await ensureProfileIdentity(transaction, linkage);
  return { contactType, id };
}

/** Somebody else's registration is not told of, only that there is one. */
async function readKnownRole({ transaction, viewer }: Command, contactType: ProfileKind, id: number) {
  try {
    // The await matters: a promise returned without it would reject outside this try, and the 404
    // would reach the person unchanged.
    return await readRow(transaction, viewer, contactType, id);
  } catch (error) {
    // Only the 404 is reworded; a failure of another sort must not pass for a role that is taken.
    if (field(error, "status") !== 404) throw error;
    throw conflict("This role cannot be added. Ask an authorized contact administrator to review it.", {
      code: "CONTACT_ROLE_UNAVAILABLE",
    });
  }
}

/** Only once the record is saved: the search reads all contacts of the company, which nobody else should have to wait for. */
async function withSuggestions(row: ContactCenterRow, asker: RegistrationActor): Promise<SuggestedRow> {
  // The transaction is over by now, so the search gets the ordinary client.
  const asking = { actorUserId: Number(asker.actorUserId), db: database };
  const legalEntityId = await getDefaultLegalEntityId();
  const search = findDuplicateSuggestions(legalEntityId, candidateOf(row), row, asking);
  const duplicateSuggestions = await search.catch((error) => {
    // An error would tell the person that nothing was saved, and to enter it all again.
    logger.warn("The search for contacts like a saved one failed", { message: errorMessage(error) });
    return [];
  });
  return { ...row, duplicateSuggestions };
}

/** Stored with the registration, so neither text may ever be made in another way. */
function keyedRequest(
  { idempotencyKey, actorUserId }: { idempotencyKey?: string | null; actorUserId: unknown },
  { contactType, name, phone, whatsapp, email, address, businessType, notes }: Registration,
  contactKind: string,
): { commandKey: string; requestHash: string } | null {
  // Checked before the key, so that a bad actor is refused whether or not a key was sent.
  const actor = positiveId(actorUserId, "Acting user");
  if (idempotencyKey === undefined || idempotencyKey === null) return null;
  // From 1 to 200 visible ASCII characters: "order-17" passes, while an empty key or one with a
  // space is refused.
  if (!/^[!-~]{1,200}$/.test(idempotencyKey)) throw badRequest("Invalid Idempotency-Key header");
  // JSON.stringify writes the fields in the order given here. Another order would change the hash
  // and turn an honest repeat into a conflict. The actor is part of the key, so two people may use
  // the same one.
  const registration = { contactType, name, phone, whatsapp, email, address, businessType, notes };
  return {
    commandKey: digest(["contact.register", actor, idempotencyKey]),
    requestHash: digest([registration, contactKind]),
  };
}

/**
 * As JSON the parts stay apart: [1,"23"] and [12,"3"] differ, whereas simply joined both would
 * read 123.
 */
const digest = (value: unknown) => sha256Hex(JSON.stringify(value));
