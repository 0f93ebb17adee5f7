// Actions on documents that must take effect once, however often a client sends them, and the events that tell of them.

import { randomUUID } from "node:crypto";
import { Prisma } from "../../../../generated/prisma/client.js";
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { type AnyClient, getActiveTenantSlug, runWithClient, type TransactionClient } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";
import { runInventoryTransaction } from "../inventory/inventoryTransaction.js";
import { lockCompany } from "./companyLock.js";

type Source = {
  legalEntityId: number | string;
  /** Part of what makes the command the same: an action that may run again on its document needs a name of its own. */
  action: string;
  sourceType: string;
  sourceId: number | string;
  actorUserId?: number | string | null;
};

export type BusinessCommandContext = Source & {
  idempotencyKey?: string | null;
  /** What the client asked for. It decides only whether a repeated key belongs to the same request. */
  input?: unknown;
  /** Runs on every repeat too, so that nobody is given a result that they may no longer see. */
  authorize?: (transaction: TransactionClient) => Promise<unknown>;
};

export type BusinessEventContext = Source & { result?: unknown; commandId?: number | null };

/** A value as JSON gives it back: dates and exact amounts have become texts. */
export type Portable<Value> = Value extends { toJSON(): infer Text }
  ? Text
  : Value extends (infer Item)[]
    ? Portable<Item>[]
    : Value extends object
      ? { [Key in keyof Value]: Portable<Value[Key]> }
      : Value;

/**
 * Runs the work in one transaction under the company's lock, or answers what it answered the first time. The work reaches
 * nobody outside the database: others hear of it through its event, once it is certain.
 */
export async function runBusinessCommand<Result>(
  context: BusinessCommandContext,
  work: (transaction: TransactionClient) => Promise<Result>,
): Promise<Portable<Result>> {
  const source = checkedSource(context);
  const { legalEntityId, action, sourceType, sourceId, actorUserId } = source;
  const request = requestIdentity(context, source);
  const commandKey = digest(["source", action, sourceType, sourceId]);
  const tenantSlug = getActiveTenantSlug();

  const inTransaction = async (transaction: TransactionClient): Promise<Portable<Result>> => {
    const organizationId = await lockCompany(transaction, legalEntityId);
    if (organizationId === null) throw notFound("Accounting book not found");
    if (actorUserId !== null) await requireActor(transaction, actorUserId, organizationId);
    await context.authorize?.(transaction);

    const alias =
      request &&
      (await transaction.businessCommandRequest.findUnique({
        where: { legalEntityId_keyHash: { legalEntityId, keyHash: request.keyHash } },
        include: { command: true },
      }));
    if (alias) {
      if (alias.requestHash !== request.requestHash) {
        throw conflict("This idempotency key was already used for a different request");
      }
      return portable<Result>(alias.command.result);
    }

    const earlier = await transaction.businessCommand.findUnique({
      where: { legalEntityId_commandKey: { legalEntityId, commandKey } },
    });
    const result = earlier ? portable<Result>(earlier.result) : portable<Result>(await work(transaction));
    const command =
      earlier ??
      (await transaction.businessCommand.create({
        data: { ...source, commandKey, requestHash: request?.requestHash ?? null, result: stored(result) },
      }));
    if (request) {
      await transaction.businessCommandRequest.create({ data: { legalEntityId, commandId: command.id, ...request } });
    }
    if (!earlier) await appendBusinessEvent(transaction, { ...source, commandId: command.id, result });
    return result;
  };

  return runInventoryTransaction(
    (transaction) => runWithClient(transaction, () => inTransaction(transaction), { tenantSlug }),
    // Having waited for the company's lock, we must see what the one before us stored.
    { transactionOptions: { isolationLevel: "ReadCommitted" } },
  );
}

/** Writes an event in the caller's transaction: it tells of what that transaction does, or goes with it. */
export async function appendBusinessEvent(client: AnyClient, context: BusinessEventContext) {
  const data = checkedSource(context);
  return client.businessEvent.create({
    data: { ...data, commandId: context.commandId ?? null, result: stored(portable(context.result)) },
    select: { id: true },
  });
}

/** The same for a posting, while which everybody else who posts must wait: plain SQL takes a third of the time. */
export async function appendPostingEvent(client: AnyClient, context: Source & { result: object }): Promise<void> {
  const { legalEntityId, action, sourceType, sourceId, actorUserId } = checkedSource(context);
  await client.$executeRaw`
    INSERT INTO BusinessEvent (eventKey, legalEntityId, action, sourceType, sourceId, actorUserId, result)
    VALUES (${randomUUID()}, ${legalEntityId}, ${action}, ${sourceType}, ${sourceId}, ${actorUserId},
            ${JSON.stringify(context.result)})`;
}

/** The same for the same data, whatever the order of its keys. Stored keys are compared with it: it can never change. */
export function digest(value: unknown): string {
  return sha256Hex(stableStringify(portable(value)));
}

function checkedSource({ action, sourceType, ...given }: Source) {
  const legalEntityId = Number(given.legalEntityId);
  const sourceId = Number(given.sourceId);
  const actorUserId = given.actorUserId === null || given.actorUserId === undefined ? null : Number(given.actorUserId);
  if (!isId(legalEntityId) || !isId(sourceId)) {
    throw badRequest("A valid business document and accounting book are required");
  }
  if (!/^[a-z][\w.-]{0,95}$/i.test(action) || !/^[a-z][\w.-]{0,39}$/i.test(sourceType)) {
    throw badRequest("Invalid business command");
  }
  if (actorUserId !== null && !isId(actorUserId)) throw badRequest("Invalid workflow actor");
  const scope = bookRequestContext.current();
  if (scope && scope.legalEntityId !== legalEntityId) {
    throw notFound("Business document not found in this accounting book");
  }
  return { legalEntityId, action, sourceType, sourceId, actorUserId };
}

function requestIdentity(context: BusinessCommandContext, { action, sourceType, sourceId }: Source) {
  if (context.idempotencyKey === null || context.idempotencyKey === undefined) return null;
  const key = context.idempotencyKey.trim();
  if (key.length < 1 || key.length > 200) throw badRequest("Idempotency key must contain 1 to 200 characters");
  return {
    keyHash: digest([context.actorUserId ?? null, key]),
    requestHash: digest([action, sourceType, sourceId, context.input ?? {}]),
  };
}

async function requireActor(transaction: TransactionClient, id: number, organizationId: number): Promise<void> {
  const actor = await transaction.user.findFirst({
    where: { id, organizationId, isActive: true },
    select: { id: true },
  });
  if (!actor) throw notFound("Workflow actor not found for this company");
}

function portable<Value>(value: unknown): Portable<Value> {
  return JSON.parse(JSON.stringify(value) ?? "null");
}

function stored(value: unknown): Prisma.InputJsonValue | typeof Prisma.DbNull {
  return value === null ? Prisma.DbNull : JSON.parse(JSON.stringify(value));
}

function isId(value: number): boolean {
  return Number.isSafeInteger(value) && value > 0;
}
