// What services of people and approvals begin with: who asks in which book and may do what, checked values, the book's lock.
import {
  type Activity,
  type CrmLead,
  type CrmOpportunity,
  type Party,
  Prisma,
} from "../../../../generated/prisma/client.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, forbidden, notFound } from "../../errors.js";
import { inActiveTransaction } from "../../inTransaction.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { instantOrNull, timezoneFromPolicy } from "../ledger/accountingDate.service.js";
import { appendBusinessEvent } from "../ledger/businessCommand.service.js";
import { lockCompany } from "../ledger/companyLock.js";
import { enteredText } from "./enteredText.js";

/**
 * Gives the contact services their common ground: who asks, what they may do, which records they
 * see and whether the input holds. A request becomes a CrmContext through context; can and
 * requireAction then decide on actions, while all, scope and partySqlScope narrow the records. The
 * two are separate, so a narrowed query does not replace the check of the action. Writers work
 * inside transaction, which locks the book first, and compare versions there. The helpers at the
 * end turn unknown input into typed values or throw a bad request.
 */
export type CrmContext = {
  legalEntityId: number;
  organizationId: number;
  actorUserId: number;
  actorName: string | null;
  privileges: readonly string[];
  timezone: string;
};

/** Who asks, as far as rights and ownership go. */
export type CrmAsker = Omit<CrmContext, "timezone">;

/** What services that act below a request know of it: no right is asked of them any more. */
export type BookActor = { legalEntityId: number; actorUserId: number | null };

export type CrmAction = "read" | "create" | "edit" | "assign" | "convert" | "configure" | "export";

/**
 * The keys drive ownerFields and finders as well, so a new kind of record does not compile until
 * both know it.
 */
type CrmRecords = { party: Party; lead: CrmLead; opportunity: CrmOpportunity; activity: Activity };
export type CrmRecordType = keyof CrmRecords;

export const priorities = ["low", "normal", "high", "urgent"] as const;

/** Whoever stands in one of these fields of a record sees it, also without seeing everybody's. */
const ownerFields = {
  party: ["ownerUserId", "marketerUserId", "createdByUserId"],
  lead: ["ownerUserId", "createdByUserId"],
  opportunity: ["ownerUserId", "createdByUserId"],
  activity: ["assignedUserId", "createdByUserId"],
} as const;

type OwnerFields = { [Field in (typeof ownerFields)[CrmRecordType][number]]?: number };

/**
 * With at most 100 rows a page, this keeps the number of skipped rows below 100 million.
 */
const lastPage = 1_000_000;

/** The actor must belong to the organisation of the selected book, whatever the request says. */
export async function context(given: { actorUserId: unknown; privileges?: readonly string[] }): Promise<CrmContext> {
  const legalEntityId = await getDefaultLegalEntityId();
  const actorUserId = positive(given.actorUserId, "Actor");
  const { organizationId, policySettings } = await database.legalEntity.findUniqueOrThrow({
    where: { id: legalEntityId },
    select: { organizationId: true, policySettings: true },
  });
  // A user of another organisation, an inactive one and one that does not exist all end in the
  // same refusal.
  const actor = await database.user.findFirst({
    where: { id: actorUserId, organizationId, isActive: true },
    select: { name: true },
  });
  if (!actor) throw forbidden("The actor is not active in this organization");
  const timezone = timezoneFromPolicy(policySettings);
  // Without privileges the context is still made, but can then refuses every action.
  const privileges = given.privileges ?? [];
  return { legalEntityId, organizationId, actorUserId, actorName: actor.name, privileges, timezone };
}

/** Managing customers covers all of it but configuring and exporting, which take rights of their own. */
export function can({ privileges }: Pick<CrmContext, "privileges">, action: CrmAction): boolean {
  const holds = (key: string) => privileges.includes(key);
  // Exporting and configuring must be settled before the general line below, or customers.manage
  // would grant them too.
  if (action === "export") return holds("crm.export");
  if (action === "configure") return holds("crm.configure") || (holds("customers.manage") && holds("settings.manage"));
  if (holds("customers.manage") || holds(`crm.${action}`)) return true;
  // Registering contacts covers these three only; to assign or convert takes customers.manage or
  // the action's own right.
  return ["read", "create", "edit"].includes(action) && holds("contacts.register");
}

export function requireAction(asker: Pick<CrmContext, "privileges">, action: CrmAction): void {
  if (!can(asker, action)) throw forbidden(`This action requires crm.${action}`);
}

/** Whether the actor sees everybody's records of the book, not just those that name the actor. */
export function all({ privileges }: Pick<CrmContext, "privileges">): boolean {
  // crm.read.all widens crm.read and counts for nothing alone. Someone with only contacts.register
  // may read, but sees just the records that name them.
  return (
    privileges.includes("customers.manage") || (privileges.includes("crm.read") && privileges.includes("crm.read.all"))
  );
}

/**
 * For actor 7 without sight of everything, a lead gives OR: [{ ownerUserId: 7 }, {
 * createdByUserId: 7 }]. A caller that spreads this beside an OR of its own loses one of the two;
 * combine them under AND.
 */
export function scope(
  asker: Pick<CrmAsker, "legalEntityId" | "actorUserId" | "privileges">,
  type: CrmRecordType,
): { legalEntityId: number; OR?: OwnerFields[] } {
  const { legalEntityId, actorUserId } = asker;
  return all(asker)
    ? { legalEntityId }
    : { legalEntityId, OR: ownerFields[type].map((field) => ({ [field]: actorUserId })) };
}

/** The same for parties in SQL, for a table under the given alias. */
export function partySqlScope(asker: CrmAsker, alias: "party" | "root" = "party"): Prisma.Sql {
  const { legalEntityId, actorUserId } = asker;
  // An alias cannot be a bound parameter, so it goes in raw; its type admits only two fixed words.
  const party = Prisma.raw(alias);
  const ofBook = Prisma.sql`${party}.legalEntityId = ${legalEntityId}`;
  if (all(asker)) return ofBook;
  // Must name the same columns as ownerFields.party. Empty columns do no harm: 7 IN (NULL, 7,
  // NULL) is true, and with no match the result is NULL, which WHERE treats as no.
  return Prisma.sql`${ofBook} AND ${actorUserId} IN (${party}.ownerUserId, ${party}.marketerUserId, ${party}.createdByUserId)`;
}

/** A record that the actor may not see is as good as none. */
export async function record<Type extends CrmRecordType>(
  client: AnyClient,
  asker: CrmAsker,
  type: Type,
  rawId: unknown,
  { active = true }: { active?: boolean } = {},
): Promise<CrmRecords[Type]> {
  // Checks own keys only, so that an inherited name such as "toString" is not taken for a finder.
  if (!Object.hasOwn(finders, type)) throw badRequest("Unsupported CRM record");
  // With active set to false the condition is dropped, so inactive records are found along with
  // active ones.
  const found = await finders[type](client, asker, { id: positive(rawId), ...(active ? { isActive: true } : {}) });
  if (!found) throw notFound("CRM record not found");
  return found;
}

type Wanted = { id: number; isActive?: boolean };
/**
 * Each spreads the wanted id and state after the scope; as Wanted has neither legalEntityId nor
 * OR, it cannot widen what the asker sees.
 */
const finders: {
  [Type in CrmRecordType]: (client: AnyClient, asker: CrmAsker, wanted: Wanted) => Promise<CrmRecords[Type] | null>;
} = {
  party: (client, asker, wanted) => client.party.findFirst({ where: { ...scope(asker, "party"), ...wanted } }),
  lead: (client, asker, wanted) => client.crmLead.findFirst({ where: { ...scope(asker, "lead"), ...wanted } }),
  opportunity: (client, asker, wanted) =>
    client.crmOpportunity.findFirst({ where: { ...scope(asker, "opportunity"), ...wanted } }),
  activity: (client, asker, wanted) => client.activity.findFirst({ where: { ...scope(asker, "activity"), ...wanted } }),
};

/** To take a record oneself, or to leave it where it is, needs no right; to hand it to somebody else does. */
export async function assignee(
  client: AnyClient,
  asker: CrmAsker,
  rawId: unknown,
  { allowSelf = true, current }: { allowSelf?: boolean; current?: number | null } = {},
): Promise<number | null> {
  const { actorUserId, organizationId } = asker;
  // Clearing a record that is free or one's own needs no right; clearing one that somebody else
  // holds does.
  if (rawId === undefined || rawId === null || rawId === "") {
    if (current && current !== actorUserId) requireAction(asker, "assign");
    return null;
  }
  const id = positive(rawId, "Assigned user");
  // If 5 holds the record and 7 asks, 5 and 7 pass and 9 needs the right. With allowSelf off, 7
  // needs it too.
  if (id !== current && !(allowSelf && id === actorUserId)) requireAction(asker, "assign");
  // Runs for an unchanged holder as well, so saving with a holder who has become inactive fails.
  const user = await client.user.findFirst({ where: { id, organizationId, isActive: true }, select: { id: true } });
  if (!user) throw notFound("Assigned user not found");
  return user.id;
}

/** Holds only under the book's lock: then nobody can have read the same version. Every writer raises it by one. */
export function version(row: { version: number }, expected: unknown): void {
  // A missing or malformed version is a bad request; only a well-formed one that differs is a
  // conflict. Nothing is raised here: that is left to the writer.
  if (positive(expected, "Expected version") !== row.version) {
    throw conflict("This record changed. Refresh it before saving.", { code: "CRM_VERSION_CONFLICT" });
  }
}

/** Holds the company's row, and has every service that the work calls write through the same transaction. */
export function transaction<Result>(
  { legalEntityId }: Pick<CrmContext, "legalEntityId">,
  work: (transaction: TransactionClient) => Promise<Result>,
): Promise<Result> {
  return inActiveTransaction(async (opened) => {
    // The lock comes before the work, so what the work reads through this transaction is read
    // while the row is held. Without such a book the work never starts.
    if ((await lockCompany(opened, legalEntityId)) === null) throw notFound("Accounting book not found");
    return work(opened);
  });
}

/**
 * Takes a BookActor, which carries no privileges, so rights must have been checked before.
 */
export function event(
  client: AnyClient,
  { legalEntityId, actorUserId }: BookActor,
  action: string,
  sourceType: string,
  sourceId: number,
  result: object = {},
) {
  return appendBusinessEvent(client, { legalEntityId, actorUserId, action, sourceType, sourceId, result });
}

/**
 * The size falls back to 25 before the lower bound applies; the other way round, 0 would become 1.
 */
export function page(query: { page?: unknown; pageSize?: unknown } = {}): { page: number; pageSize: number } {
  const numberIn = (value: unknown) => Number.parseInt(String(value), 10) || 0;
  return {
    page: Math.min(lastPage, Math.max(1, numberIn(query.page))),
    pageSize: Math.min(100, Math.max(1, numberIn(query.pageSize) || 25)),
  };
}

/** The record's own fields as the company has defined them. What has no value is left out. */
export async function customFields(
  client: AnyClient,
  { legalEntityId }: Pick<CrmContext, "legalEntityId">,
  entityType: CrmRecordType,
  values: unknown = {},
): Promise<Prisma.InputJsonObject> {
  if (!isRecord(values)) throw badRequest("Custom fields must be an object");
  // The order of ids fixes which missing or invalid field is reported first.
  const definitions = await client.crmCustomFieldDefinition.findMany({
    where: { legalEntityId, entityType, isActive: true },
    orderBy: { id: "asc" },
  });
  const known = new Set(definitions.map(({ key }) => key));
  // Refuses unknown keys instead of dropping them; a field that was made inactive counts as
  // unknown.
  const unknown = Object.keys(values).find((key) => !known.has(key));
  if (unknown !== undefined) throw badRequest(`Unknown custom field: ${unknown}`);
  const filled = definitions.flatMap((definition) => {
    const value = values[definition.key];
    if (value !== undefined && value !== null && value !== "")
      return [[definition.key, customValue(value, definition)]];
    // Stored values are not consulted, so a caller that changes one field must still pass the
    // required ones.
    if (definition.required) throw badRequest(`${definition.label} is required`);
    return [];
  });
  return Object.fromEntries(filled);
}

function customValue(
  value: unknown,
  { label, valueType, options }: { label: string; valueType: string; options: unknown },
) {
  // The lower bound is given because number refuses negatives by default.
  if (valueType === "number") return number(value, { min: -1e12 });
  // The result goes into JSON, so the date is kept as ISO text.
  if (valueType === "date") return date(value)?.toISOString() ?? null;
  if (valueType === "boolean") {
    if (typeof value !== "boolean") throw badRequest(`${label} must be true or false`);
    return value;
  }
  if (valueType === "select") {
    // Compares strictly: with the option "1", the number 1 is refused. The options are of unknown
    // type, hence the array check.
    if (!Array.isArray(options) || !options.includes(value)) throw badRequest(`Invalid ${label}`);
    return String(value);
  }
  // Any other valueType is treated as text, so a number or a boolean is refused here.
  return text(value, 4000);
}

/**
 * With a literal true for `required` the result is typed as a string, which spares callers the
 * null check.
 */
export function text(value: unknown, max: number, required: true): string;
export function text(value: unknown, max?: number, required?: boolean): string | null;
export function text(value: unknown, max = 1000, required = false): string | null {
  if (value !== null && value !== undefined && typeof value !== "string") throw badRequest("Expected a text value");
  const trimmed = enteredText(value ?? "") || null;
  if (!trimmed && required) throw badRequest("A required value is missing");
  // The length is measured on what enteredText returned, not on the raw input.
  if (trimmed && trimmed.length > max) throw badRequest(`Text must be at most ${max} characters`);
  return trimmed;
}

export function positive(value: unknown, label = "Record"): number {
  // Only strings and numbers are converted, since Number would also turn true into 1 and [5] into
  // 5. An empty string becomes 0 and fails below.
  const id = typeof value === "string" || typeof value === "number" ? Number(value) : Number.NaN;
  if (!Number.isSafeInteger(id) || id < 1) throw badRequest(`${label} must be a positive integer`);
  return id;
}

export function number(value: unknown, { min = 0, max = 1e12, integer = false } = {}): number {
  // Number reads a blank string as 0, so blanks are made NaN and refused instead of passing as
  // zero.
  const amount = typeof value === "number" || (typeof value === "string" && value.trim()) ? Number(value) : Number.NaN;
  if (!Number.isFinite(amount) || amount < min || amount > max || (integer && !Number.isInteger(amount))) {
    throw badRequest("Numeric value is outside the allowed range");
  }
  return amount;
}

export function enumeration<Choice extends string>(
  value: unknown,
  choices: readonly Choice[],
  fallback?: Choice,
): Choice {
  // The fallback stands in for null and undefined only; an empty string is compared as it is.
  const chosen = choices.find((choice) => choice === (value ?? fallback));
  if (!chosen) throw badRequest(`Choose one of: ${choices.join(", ")}`);
  return chosen;
}

export function date(value: unknown): Date | null {
  // No value is no error here; a caller that needs a date must check for null.
  if (value === undefined || value === null || value === "") return null;
  const instant = instantOrNull(value);
  if (!instant) throw badRequest("Invalid date");
  return instant;
}
