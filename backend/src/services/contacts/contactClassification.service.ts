// The groups that a company sorts its contacts into, for its reports. The group belongs to the person or organisation: whatever
// account or record it is given through, all others of them show it too.
import { type ContactClassification, Prisma } from "../../../../generated/prisma/client.js";
import { shortened } from "../../../../lib/shortened.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { badRequest, forbidden, notFound } from "../../errors.js";
import {
  contactForParty,
  contactIdsOfParties,
  createIdentity,
  ensureProfileIdentity,
} from "./contactIdentity.service.js";
import { canCreate, sqlWhere } from "./contactProfileAccess.service.js";
import {
  type CrmContext,
  can,
  event,
  page as pageOf,
  partySqlScope,
  positive,
  transaction,
} from "./crmCore.service.js";
import { enteredText } from "./enteredText.js";

export const READ = ["crm.read", "customers.manage", "vendors.manage", "contacts.register", "settings.manage"] as const;
export const EDIT = ["crm.edit", "customers.manage", "vendors.manage", "contacts.register", "settings.manage"] as const;

type Purpose = "reading" | "writing";
/** A table with the condition that leaves the records which the asker may reach. */
type Source = { from: Prisma.Sql; condition: Prisma.Sql; partyId: Prisma.Sql; name: Prisma.Sql };
type SourceRecord = { id: number; contactId: number | null; partyId: number | null; name: string };

export async function list(asker: CrmContext) {
  requireAccess(asker, "reading");
  const { legalEntityId } = asker;
  const orderBy = [{ name: "asc" }, { id: "asc" }] as const;
  return { rows: await database.contactClassification.findMany({ where: { legalEntityId }, orderBy: [...orderBy] }) };
}

/** A group of that name that is there already is answered as it is. */
export async function create(asker: CrmContext, body: Record<string, unknown>): Promise<ContactClassification> {
  requireAccess(asker, "writing");
  const name = typeof body.name === "string" ? enteredText(body.name) : "";
  if (!name || name.length > 100) throw badRequest("Classification name must contain 1 to 100 characters");
  const { legalEntityId } = asker;
  return transaction(asker, async (opened) => {
    const known = await opened.contactClassification.findFirst({ where: { legalEntityId, name } });
    if (known) return known;
    const created = await opened.contactClassification.create({ data: { legalEntityId, name } });
    await event(opened, asker, "contact.classification.created", "contactClassification", created.id, { name });
    return created;
  });
}

export async function assign(asker: CrmContext, source: unknown, rawId: unknown, body: Record<string, unknown>) {
  const reachable = sourceOf(asker, source, "writing");
  const sourceId = positive(rawId);
  if (!Object.hasOwn(body, "classificationId")) throw badRequest("classificationId is required; use null to clear");
  const classificationId = body.classificationId === null ? null : positive(body.classificationId);
  const { legalEntityId } = asker;
  return transaction(asker, async (opened) => {
    const [record] = await readRecords(opened, reachable, { sourceId, take: 1, skip: 0 });
    if (!record) throw notFound("Contact not found");
    const wanted = { id: classificationId ?? 0, legalEntityId, isActive: true };
    if (classificationId && !(await opened.contactClassification.findFirst({ where: wanted }))) {
      throw notFound("Active classification not found");
    }
    const contact = await contactToChange(opened, asker, String(source), record);
    await opened.contact.update({
      where: { id: contact.id },
      data: { classificationId, version: { increment: 1 } },
    });
    await event(opened, asker, "contact.classification.assigned", "contact", contact.id, {
      ...{ classificationId, previousClassificationId: contact.classificationId, source, sourceId },
    });
    return { source, sourceId, classificationId };
  });
}

/** Every record of a source that the asker may see, page by page, with its group: reports are put together from it. */
export async function assignments(asker: CrmContext, query: Record<string, unknown>) {
  const { source } = query;
  const reachable = sourceOf(asker, source, "reading");
  const sourceId = query.sourceId === undefined ? undefined : positive(query.sourceId);
  const { pageSize, ...asked } = pageOf(query);
  const { legalEntityId } = asker;
  return database.$transaction(
    async (opened) => {
      const total = await countRecords(opened, reachable, sourceId);
      const page = Math.min(asked.page, Math.max(1, Math.ceil(total / pageSize)));
      const records = await readRecords(opened, reachable, { sourceId, take: pageSize, skip: (page - 1) * pageSize });
      const groupOf = await readGroups(opened, legalEntityId, records);
      const rows = records.map((record) => {
        const group = groupOf(record);
        const shown = { classificationId: group?.id ?? null, classificationName: group?.name ?? null };
        return { source, sourceId: record.id, ...shown, isActive: group?.isActive ?? null };
      });
      return { rows, total, page, pageSize };
    },
    { isolationLevel: "RepeatableRead", timeout: 15_000 },
  );
}

function requireAccess({ privileges }: CrmContext, purpose: Purpose): void {
  const sufficient: readonly string[] = purpose === "reading" ? READ : EDIT;
  if (!sufficient.some((key) => privileges.includes(key))) throw forbidden("Contact classification access is required");
}

function sourceOf(asker: CrmContext, source: unknown, purpose: Purpose): Source {
  requireAccess(asker, purpose);
  if (source === "party") {
    if (!can(asker, purpose === "reading" ? "read" : "edit"))
      throw forbidden("Contact relationship access is required");
    return {
      from: Prisma.sql`Party AS party`,
      condition: Prisma.sql`${partySqlScope(asker)} AND party.mergedIntoId IS NULL`,
      partyId: Prisma.sql`id`,
      name: Prisma.sql`displayName`,
    };
  }
  if (source === "customer" || source === "vendor") {
    if (purpose === "writing" && !canCreate(asker, source))
      throw forbidden("Contact account editing access is required");
    const from = source === "customer" ? Prisma.sql`Customer AS customer` : Prisma.sql`Vendor AS vendor`;
    return { from, condition: sqlWhere(asker, source, source), partyId: Prisma.sql`partyId`, name: Prisma.sql`name` };
  }
  if (source === "employee" && asker.privileges.includes("settings.manage")) {
    const condition = Prisma.sql`legalEntityId = ${asker.legalEntityId}`;
    return { from: Prisma.sql`Employee`, condition, partyId: Prisma.sql`partyId`, name: Prisma.sql`displayName` };
  }
  throw forbidden("This contact source is not available");
}

function only(sourceId: number | undefined): Prisma.Sql {
  return sourceId === undefined ? Prisma.empty : Prisma.sql`AND id = ${sourceId}`;
}

async function countRecords(client: AnyClient, { from, condition }: Source, sourceId?: number): Promise<number> {
  const [counted] = await client.$queryRaw<{ total: bigint }[]>`
    SELECT COUNT(*) AS total FROM ${from} WHERE ${condition} ${only(sourceId)}`;
  return Number(counted?.total ?? 0);
}

function readRecords(
  client: AnyClient,
  { from, condition, partyId, name }: Source,
  { sourceId, take, skip }: { sourceId?: number; take: number; skip: number },
): Promise<SourceRecord[]> {
  return client.$queryRaw`
    SELECT id, contactId, ${partyId} AS partyId, ${name} AS name FROM ${from}
    WHERE ${condition} ${only(sourceId)} ORDER BY id LIMIT ${take} OFFSET ${skip}`;
}

/** A record's own contact speaks for it, else the one that its party stands for. */
async function readGroups(client: AnyClient, legalEntityId: number, records: readonly SourceRecord[]) {
  const idsOf = (ids: readonly (number | null | undefined)[]) => ids.flatMap((id) => id ?? []);
  const groups = { where: { legalEntityId }, include: { classification: true } } as const;
  const readContacts = (ids: number[]) =>
    client.contact.findMany({ ...groups, where: { ...groups.where, id: { in: ids } } });
  const own = await readContacts(idsOf(records.map(({ contactId }) => contactId)));
  const contacts = new Map(own.map((contact) => [contact.id, contact]));
  const without = records.filter(({ contactId }) => !contacts.has(contactId ?? 0));
  const viaParty = await contactIdsOfParties(client, legalEntityId, idsOf(without.map(({ partyId }) => partyId)));
  for (const contact of await readContacts([...viaParty.values()])) contacts.set(contact.id, contact);
  return ({ contactId, partyId }: SourceRecord) =>
    (contacts.get(contactId ?? 0) ?? contacts.get(viaParty.get(partyId ?? 0) ?? 0))?.classification;
}

/** Whoever is put into a group needs an identity to carry it, and gets one here if need be. */
async function contactToChange(opened: TransactionClient, asker: CrmContext, source: string, record: SourceRecord) {
  const { legalEntityId, actorUserId } = asker;
  const own = record.contactId
    ? await opened.contact.findFirst({ where: { id: record.contactId, legalEntityId } })
    : null;
  // Also for a record with a contact of its own: a party that stands for another one must be looked at by a person.
  const ofParty = await contactForParty(opened, legalEntityId, record.partyId);
  const known = own ?? ofParty;
  if (source !== "party") {
    const linkage = { legalEntityId, actorUserId, profileType: source, profileId: record.id };
    return known ?? ensureProfileIdentity(opened, { ...linkage, reason: "classification_assignment" });
  }
  const displayName = shortened(record.name, 191);
  const contact = known ?? (await createIdentity(opened, { legalEntityId, actorUserId, displayName }));
  if (record.contactId !== contact.id) {
    await opened.party.update({ where: { id: record.id }, data: { contactId: contact.id } });
  }
  return contact;
}
