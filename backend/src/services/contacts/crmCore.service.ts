// What services of people and approvals begin with: who asks in which book, checked values, and the book's lock.
import {
  type AnyClient,
  database,
  getActiveTenantSlug,
  runWithClient,
  type TransactionClient,
} from "../../database.js";
import { badRequest, forbidden, notFound } from "../../errors.js";
import { getDefaultLegalEntityId } from "../frame/setup.service.js";
import { timezoneFromPolicy } from "../ledger/accountingDate.service.js";
import { appendBusinessEvent } from "../ledger/businessCommand.service.js";
import { lockCompany } from "../ledger/companyLock.js";

export type CrmContext = {
  legalEntityId: number;
  organizationId: number;
  actorUserId: number;
  actorName: string | null;
  privileges: readonly string[];
  timezone: string;
};

/** The actor must belong to the organisation of the selected book, whatever the request says. */
export async function context(given: { actorUserId: unknown; privileges?: readonly string[] }): Promise<CrmContext> {
  const legalEntityId = await getDefaultLegalEntityId();
  const actorUserId = positive(given.actorUserId, "Actor");
  const { organizationId, policySettings } = await database.legalEntity.findUniqueOrThrow({
    where: { id: legalEntityId },
    select: { organizationId: true, policySettings: true },
  });
  const actor = await database.user.findFirst({
    where: { id: actorUserId, organizationId, isActive: true },
    select: { name: true },
  });
  if (!actor) throw forbidden("The actor is not active in this organization");
  const timezone = timezoneFromPolicy(policySettings);
  const privileges = given.privileges ?? [];
  return { legalEntityId, organizationId, actorUserId, actorName: actor.name, privileges, timezone };
}

/** Holds the company's row, and has every service that the work calls write through the same transaction. */
export function transaction<Result>(
  { legalEntityId }: Pick<CrmContext, "legalEntityId">,
  work: (transaction: TransactionClient) => Promise<Result>,
): Promise<Result> {
  const tenantSlug = getActiveTenantSlug();
  return database.$transaction((opened) =>
    runWithClient(
      opened,
      async () => {
        if ((await lockCompany(opened, legalEntityId)) === null) throw notFound("Accounting book not found");
        return work(opened);
      },
      { tenantSlug },
    ),
  );
}

export function event(
  client: AnyClient,
  { legalEntityId, actorUserId }: Pick<CrmContext, "legalEntityId" | "actorUserId">,
  action: string,
  sourceType: string,
  sourceId: number,
  result: object = {},
) {
  return appendBusinessEvent(client, { legalEntityId, actorUserId, action, sourceType, sourceId, result });
}

export function text(value: unknown, max: number, required: true): string;
export function text(value: unknown, max?: number, required?: boolean): string | null;
export function text(value: unknown, max = 1000, required = false): string | null {
  if (value !== null && value !== undefined && typeof value !== "string") throw badRequest("Expected a text value");
  const trimmed = value?.trim() || null;
  if (!trimmed && required) throw badRequest("A required value is missing");
  if (trimmed && trimmed.length > max) throw badRequest(`Text must be at most ${max} characters`);
  return trimmed;
}

export function positive(value: unknown, label = "Record"): number {
  const id = typeof value === "string" || typeof value === "number" ? Number(value) : Number.NaN;
  if (!Number.isSafeInteger(id) || id < 1) throw badRequest(`${label} must be a positive integer`);
  return id;
}

export function number(value: unknown, { min = 0, max = 1e12, integer = false } = {}): number {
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
  const chosen = choices.find((choice) => choice === (value ?? fallback));
  if (!chosen) throw badRequest(`Choose one of: ${choices.join(", ")}`);
  return chosen;
}
