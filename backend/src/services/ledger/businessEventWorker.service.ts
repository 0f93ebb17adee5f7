// Tells of what happened in the books, once it is certain: every event that was stored together with its change is delivered
// here, however often that takes.
import { randomUUID } from "node:crypto";
import type { BusinessEvent, Prisma } from "../../../../generated/prisma/client.js";
import { hourMilliseconds } from "../../../../lib/durations.js";
import { database, getActiveClient, getControlPlaneClient, runWithClient } from "../../database.js";
import { errorMessage, field } from "../../errors.js";
import { logger } from "../../logging.js";
import { limitOf } from "../../pagination.js";
import { withDeliveryLease } from "../backup/deliveryRestoreBarrier.service.js";
import { dueEscalations } from "../controls/workflowReminder.service.js";
import { logEvent } from "../frame/audit.service.js";
import { periodicJob } from "../frame/periodicJob.js";
import { dueReminders, fromEvent } from "../messaging/businessNotification.service.js";

const leaseMilliseconds = 5 * 60_000;
const longestWaitMilliseconds = hourMilliseconds;

export const { start, stop, runOnce } = periodicJob(deliverInAllDatabases, {
  intervalMs: 30_000,
  isEnabled: () => process.env.BUSINESS_EVENT_WORKER_DISABLED !== "1",
});

type Pass = { limit?: number; now?: Date; deliver?: (event: BusinessEvent) => Promise<void> };

/** Delivers the events that are due, oldest first. Several processes may do so at once: each event goes to one of them. */
export function processActiveDatabase(pass: Pass = {}): Promise<{ id: number; delivered: boolean }[]> {
  return withDeliveryLease(getActiveClient(), () => deliverDue(pass));
}

/** Whatever fails is done again from the start, so every step must bear being repeated. */
export async function deliverEvent(event: BusinessEvent): Promise<void> {
  const { id, legalEntityId, commandId, action, actorUserId, sourceType, sourceId } = event;
  await fromEvent(event);
  const mirrored = await logEvent({
    ...{ area: "businessWorkflow", action, actorId: actorUserId, entityType: sourceType, entityId: sourceId },
    details: { businessEventId: id, legalEntityId, commandId },
  });
  if (!mirrored) throw new Error("Workflow audit mirror unavailable");
}

async function deliverDue({ limit = 25, now = new Date(), deliver = deliverEvent }: Pass) {
  const isDue: Prisma.BusinessEventWhereInput = {
    deliveredAt: null,
    nextAttemptAt: { lte: now },
    // A lease that ran out belonged to a process that died.
    OR: [{ lockedUntil: null }, { lockedUntil: { lte: now } }],
  };
  const take = limitOf(limit, 25, 100);
  const events = await database.businessEvent.findMany({ where: isDue, orderBy: { id: "asc" }, take });
  const reports = [];
  for (const event of events) {
    const leaseToken = randomUUID();
    const { count } = await database.businessEvent.updateMany({
      where: { id: event.id, legalEntityId: event.legalEntityId, ...isDue },
      data: { leaseToken, lockedUntil: new Date(now.getTime() + leaseMilliseconds), attempts: { increment: 1 } },
    });
    if (count === 1) reports.push({ id: event.id, delivered: await deliverLeased(event, leaseToken, deliver) });
  }
  return reports;
}

async function deliverLeased(
  event: BusinessEvent,
  leaseToken: string,
  deliver: (event: BusinessEvent) => Promise<void>,
): Promise<boolean> {
  let outcome: Prisma.BusinessEventUpdateManyMutationInput;
  try {
    await deliver(event);
    outcome = { deliveredAt: new Date(), lastError: null };
  } catch (error) {
    const wait = Math.min(longestWaitMilliseconds, 1000 * 2 ** Math.min(12, event.attempts + 1));
    const lastError = (errorMessage(error) || "Delivery failed").slice(0, 1000);
    outcome = { nextAttemptAt: new Date(Date.now() + wait), lastError };
  }
  // Who has lost the lease meanwhile leaves the event to its new holder.
  const { count } = await database.businessEvent.updateMany({
    where: { id: event.id, leaseToken },
    data: { ...outcome, lockedUntil: null, leaseToken: null },
  });
  return count === 1 && "deliveredAt" in outcome;
}

async function deliverInAllDatabases() {
  try {
    return await runWithClient(getControlPlaneClient(), async () => ({
      events: await processActiveDatabase(),
      reminders: await dueReminders(),
      approvals: await dueEscalations(),
    }));
  } catch (error) {
    logger.warn("Business event worker failed", { code: field(error, "code"), message: errorMessage(error) });
  }
}
