// Keeps a copy of every deleted master record, from which an administrator can bring it back: as a new record, under new values
// where others have taken its own meanwhile, and as the same person where it stood for one.
import { Prisma } from "../../../../generated/prisma/client.js";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { dataModelOf, delegateName } from "../../database/dataModel.js";
import { database, getActiveClient, type TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { limitOf } from "../../pagination.js";
import { ensureProfileIdentity, lockIdentityBook } from "../contacts/contactIdentity.service.js";
import { protectJson } from "../frame/piiStorage.js";
import { ensureSideTable } from "../frame/sideTables.js";
import { appendBusinessEvent } from "../ledger/businessCommand.service.js";

type Row = Record<string, unknown>;

type Deletion = {
  entityType: string;
  entityId: number | string;
  /** The whole record as it was read. */
  payload?: object | null;
  displayName?: string | null;
  legalEntityId?: number | null;
  deletedByUserId?: number | null;
};

type Restorer = { model: string; uniqueFields: readonly string[]; isContactProfile?: boolean };

const restorers: Readonly<Record<string, Restorer>> = {
  account: { model: "Account", uniqueFields: ["code", "name"] },
  product: { model: "Product", uniqueFields: ["modelNumber", "sku"] },
  productCategory: { model: "ProductCategory", uniqueFields: ["name"] },
  employee: { model: "Employee", uniqueFields: ["employeeNo"], isContactProfile: true },
  project: { model: "Project", uniqueFields: ["name"] },
  department: { model: "Department", uniqueFields: ["name"] },
  location: { model: "Location", uniqueFields: ["name"] },
  taxCode: { model: "TaxCode", uniqueFields: ["code"] },
  vendor: { model: "Vendor", uniqueFields: ["code"], isContactProfile: true },
  customer: { model: "Customer", uniqueFields: ["code"], isContactProfile: true },
  warehouse: { model: "Warehouse", uniqueFields: ["name"] },
};

const table = "recycle_bin";
const usualListLength = 200;
const usualRetentionDays = 30;

/** For whoever records within a transaction: a table made there would end it. */
export function prepareDeletion(): Promise<void> {
  return ensureSideTable(table);
}

/** With the transaction that deletes the record, the copy stands or falls with the deletion. */
export async function recordDeletion(
  { entityType, entityId, payload = {}, displayName = null, legalEntityId = null, deletedByUserId = null }: Deletion,
  { transaction = null }: { transaction?: TransactionClient | null } = {},
): Promise<void> {
  if (!transaction) await prepareDeletion();
  const client = transaction ?? getActiveClient();
  const row: Row = { ...payload };
  const recovery =
    restorers[entityType]?.isContactProfile && row.contactId
      ? {
          _contactRecovery: await readContact(
            client,
            Number(row.contactId),
            legalEntityId ?? Number(row.legalEntityId),
          ),
        }
      : {};
  const copy = JSON.stringify(protectJson({ ...row, ...recovery }));
  await client.$executeRaw`
    INSERT INTO recycle_bin (entity_type, entity_id, display_name, legal_entity_id, payload_json, deleted_by_user_id, deleted_at)
    VALUES (${entityType}, ${String(entityId)}, ${displayName}, ${legalEntityId}, ${copy}, ${deletedByUserId}, ${new Date()})`;
}

export async function listRecycleBin({ entityType, limit }: { entityType?: string; limit?: unknown } = {}) {
  await prepareDeletion();
  const most = limitOf(limit, usualListLength, 1000);
  const ofType = entityType ? Prisma.sql`AND entity_type = ${entityType}` : Prisma.empty;
  const rows = await database.$queryRaw<ListedRow[]>`
    SELECT id, entity_type AS entityType, entity_id AS entityId, display_name AS displayName,
      legal_entity_id AS legalEntityId, deleted_by_user_id AS deletedByUserId, deleted_at AS deletedAt
    FROM recycle_bin WHERE restored_at IS NULL AND purged_at IS NULL ${ofType}
    ORDER BY deleted_at DESC, id DESC LIMIT ${most}`;
  return rows.map((row) => ({ ...row, deletedAt: row.deletedAt.toISOString() }));
}

type ListedRow = {
  id: number;
  entityType: string;
  entityId: string;
  displayName: string | null;
  legalEntityId: number | null;
  deletedByUserId: number | null;
  deletedAt: Date;
};

export async function restoreItem({ id }: { id: number }) {
  await prepareDeletion();
  return database.$transaction(async (transaction) => {
    const [entry] = await transaction.$queryRaw<Entry[]>`SELECT * FROM recycle_bin WHERE id = ${id} FOR UPDATE`;
    if (!entry) throw notFound("Recycle bin item not found");
    if (entry.restored_at) throw conflict("This item has already been restored");
    if (entry.purged_at) throw badRequest("This item was permanently purged and cannot be restored");
    const { entity_type: entityType } = entry;
    const restorer = Object.hasOwn(restorers, entityType) ? restorers[entityType] : undefined;
    if (!restorer) throw badRequest(`Restore is not supported for "${entityType}"`);

    const stored = typeof entry.payload_json === "string" ? JSON.parse(entry.payload_json) : entry.payload_json;
    const payload = recordOf(protectJson(stored, true));
    const legalEntityId = Number(payload.legalEntityId) || null;
    if (entry.legal_entity_id && entry.legal_entity_id !== legalEntityId) {
      throw conflict("Recycle item has inconsistent accounting book ownership");
    }
    const scope = bookRequestContext.current();
    if (scope && scope.legalEntityId !== legalEntityId) {
      throw notFound("Recycle bin item not found in this accounting book");
    }
    const restored = await restore(transaction, entityType, restorer, payload);
    await transaction.$executeRaw`
      UPDATE recycle_bin SET restored_at = ${new Date()}, restored_entity_id = ${String(restored.id ?? "")} WHERE id = ${id}`;
    return { ok: true, entityType, restored };
  });
}

type Entry = {
  entity_type: string;
  legal_entity_id: number | null;
  payload_json: unknown;
  restored_at: Date | null;
  purged_at: Date | null;
};

/** It stays in the table, and can never be brought back. */
export async function purgeItem({ id }: { id: number }): Promise<{ ok: true }> {
  await prepareDeletion();
  await database.$executeRaw`UPDATE recycle_bin SET purged_at = ${new Date()} WHERE id = ${id} AND purged_at IS NULL`;
  return { ok: true };
}

export async function purgeExpired({ olderThanDays }: { olderThanDays?: number } = {}) {
  await prepareDeletion();
  const days = Math.max(1, Number(olderThanDays) || usualRetentionDays);
  const purged = await database.$executeRaw`
    UPDATE recycle_bin SET purged_at = ${new Date()}
    WHERE restored_at IS NULL AND purged_at IS NULL AND deleted_at < ${new Date(Date.now() - days * dayMilliseconds)}`;
  return { ok: true, purged };
}

/** With the copy goes what proves later that a contact is still the same person. */
async function readContact(client: Pick<TransactionClient, "contact">, id: number, legalEntityId: number) {
  const found = await client.contact.findFirst({
    where: { id, legalEntityId },
    include: { contactSourceIdentities: true, classification: true },
  });
  if (!found) throw conflict("The profile's contact does not belong to this accounting book");
  const { contactSourceIdentities: sources, classification, ...contact } = found;
  return { contact, sources, classifications: classification ? [classification] : [] };
}

async function restore(
  transaction: TransactionClient,
  entityType: string,
  { model, uniqueFields, isContactProfile }: Restorer,
  payload: Row,
): Promise<Row> {
  const delegate = Reflect.get(transaction, delegateName(model));
  const columns = dataModelOf(transaction).get(model)?.columns;
  const dropped = new Set(["id", "createdAt", "updatedAt"]);
  const row = Object.fromEntries(
    Object.entries(payload).filter(
      ([name, value]) => columns?.has(name) && !dropped.has(name) && (value === null || typeof value !== "object"),
    ),
  );
  const legalEntityId = Number(row.legalEntityId);
  if (isContactProfile) {
    await lockIdentityBook(transaction, legalEntityId);
    if (row.contactId) await requireSameContact(transaction, { entityType, delegate, row, payload });
    if (entityType === "employee") await requireFreeAccount(transaction, row);
  }
  for (const name of uniqueFields) row[name] = await uniqueValue(delegate, { name, value: row[name], legalEntityId });
  const created: Row = await delegate.create({ data: row });
  if (!isContactProfile) return created;

  const linkage = { legalEntityId, profileType: entityType, profileId: created.id, reason: "recycle_restore" };
  const { id: contactId } = await ensureProfileIdentity(transaction, linkage);
  await appendBusinessEvent(transaction, {
    ...{ legalEntityId, action: "contact.profile.restored", sourceType: entityType, sourceId: Number(created.id) },
    result: { originalProfileId: payload.id ?? null, contactId },
  });
  return { ...created, contactId };
}

type ContactCheck = {
  entityType: string;
  delegate: { findFirst: (query: object) => Promise<unknown> };
  row: Row;
  payload: Row;
};

/** Numbers are given again after a restore of the whole book: only its origin shows that the contact is the one of before. */
async function requireSameContact(
  transaction: TransactionClient,
  { entityType, delegate, row, payload }: ContactCheck,
) {
  const { legalEntityId, contactId } = row;
  const contact = await transaction.contact.findFirst({
    where: { id: Number(contactId), legalEntityId: Number(legalEntityId) },
  });
  if (!contact) {
    throw conflict("The original contact is unavailable; review its identity before restoration", {
      code: "RECYCLE_CONTACT_MISSING",
    });
  }
  const captured = recordOf(recordOf(payload._contactRecovery).contact);
  if (captured.originKey !== contact.originKey) {
    throw conflict("The original contact identity cannot be proven; review this recovery item", {
      code: "RECYCLE_CONTACT_ORIGIN_MISMATCH",
    });
  }
  const holds = entityType !== "employee" && (await delegate.findFirst({ where: { legalEntityId, contactId } }));
  if (holds) {
    throw conflict("This contact already has that account role; review the existing account before restoring", {
      code: "RECYCLE_CONTACT_ROLE_EXISTS",
    });
  }
}

/** Removing an employee frees the account that the salary was owed on: two must never share one balance. */
async function requireFreeAccount(transaction: TransactionClient, { legalEntityId, ...row }: Row) {
  for (const [kind, column] of [
    ["customer", "accountCustomerId"],
    ["vendor", "accountVendorId"],
  ] as const) {
    const accountId = Number(row[column]);
    const holder =
      accountId &&
      (await transaction.employee.findFirst({
        where: { legalEntityId: Number(legalEntityId), [column]: accountId },
        select: { id: true },
      }));
    if (holder) {
      throw conflict(`That ${kind} is already assigned to another employee`, {
        code: "EMPLOYEE_CONTACT_ALREADY_LINKED",
      });
    }
  }
}

async function uniqueValue(
  delegate: ContactCheck["delegate"],
  { name, value, legalEntityId }: { name: string; value: unknown; legalEntityId: number },
): Promise<unknown> {
  if (value === null || value === undefined || value === "") return value;
  const endings = ["", " (restored)", ...Array.from({ length: 48 }, (_, index) => ` (restored ${index + 2})`)];
  for (const ending of endings) {
    const candidate = `${value}${ending}`;
    const where = { [name]: candidate, ...(legalEntityId ? { legalEntityId } : {}) };
    if (!(await delegate.findFirst({ where, select: { id: true } }))) return candidate;
  }
  return `${value} (restored ${Date.now()})`;
}
