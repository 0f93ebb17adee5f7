// Reminds the approvers of an overdue step once a day, until somebody decides it.
import { Prisma } from "../../../../generated/prisma/client.js";
import { dayMilliseconds } from "../../../../lib/durations.js";
import { bookRequestContext } from "../../bookRequestContext.js";
import { database } from "../../database.js";
import { transaction } from "../contacts/crmCore.service.js";
import { notifyApprovers, notifyEscalationContact } from "./workflowNotices.js";
import { history, isStale } from "./workflowRules.js";

/** In the selected book, or in every book of the database when none is selected. Answers how many were reminded of. */
export async function dueEscalations({ now = new Date(), limit = 100 } = {}): Promise<number> {
  const legalEntityId = bookRequestContext.current()?.legalEntityId;
  const inBook = legalEntityId ? Prisma.sql`request.legalEntityId = ${legalEntityId}` : Prisma.sql`TRUE`;
  const aDayAgo = new Date(now.getTime() - dayMilliseconds);
  // Requests of a changed policy stay pending for good: read along with the others, they would soon take all the places.
  const due = await database.$queryRaw<{ id: number; legalEntityId: number }[]>`
    SELECT request.id, request.legalEntityId FROM WorkflowRequest AS request
    JOIN WorkflowPolicy AS policy
      ON policy.id = request.policyId AND policy.isActive AND policy.version = request.policyVersion
    WHERE ${inBook} AND request.status = 'pending' AND request.stepDueAt <= ${now}
      AND (request.lastReminderAt IS NULL OR request.lastReminderAt <= ${aDayAgo})
    ORDER BY request.stepDueAt, request.id LIMIT ${Math.min(100, Math.max(1, limit))}`;
  let reminded = 0;
  for (const request of due) if (await remind(request, now, aDayAgo)) reminded += 1;
  return reminded;
}

/** Looked at again under the company's lock: it may have been decided meanwhile, or reminded of by another process. */
function remind(due: { id: number; legalEntityId: number }, now: Date, aDayAgo: Date): Promise<boolean> {
  return transaction(due, async (opened) => {
    const request = await opened.workflowRequest.findFirst({
      where: { ...due, status: "pending", OR: [{ lastReminderAt: null }, { lastReminderAt: { lte: aDayAgo } }] },
      include: history,
    });
    if (!request || isStale(request)) return false;
    const suffix = `escalation:${now.toISOString().slice(0, 10)}`;
    await notifyApprovers(opened, request, suffix);
    await notifyEscalationContact(opened, request, suffix);
    await opened.workflowRequest.update({
      where: { id: request.id },
      data: {
        lastReminderAt: now,
        events: {
          create: {
            ...{ legalEntityId: request.legalEntityId, stepIndex: request.currentStep, kind: "escalated" },
            reason: "Overdue step reminder; approval authority is unchanged",
          },
        },
      },
    });
    return true;
  });
}
