// Asked by every posting before it changes anything: has the document, as it stands now, the approvals that it needs?
import type { TransactionClient } from "../../database.js";
import { conflict, forbidden, notFound } from "../../errors.js";
import { lockCompany } from "../ledger/companyLock.js";
import { loadApprovalDocument } from "./approvalDocument.js";
import { ACTIONS, type ActionKey, isInDomain, requireAction } from "./workflowActions.js";
import { requireWorkflowActor } from "./workflowActor.js";
import { activePolicies, matchingPolicies } from "./workflowPolicy.service.js";
import { findRequest } from "./workflowRequest.service.js";

type GatedAction = { actionKey: ActionKey; targetId: number; legalEntityId: number };

/**
 * Tells whether a policy applies, not whether the approval has been given. It takes no lock and
 * uses nothing up.
 */
export async function requiresWorkflowApproval(client: TransactionClient, action: GatedAction): Promise<boolean> {
  if ((await activePolicies(client, action)).length === 0) return false;
  return (await matchingPolicies(client, action, await loadApprovalDocument(client, action))).length > 0;
}

/**
 * Refuses the action while an approval is missing, and uses up those that are there. Give it the transaction of the posting:
 * if that fails, the approvals can serve the next attempt.
 */
export async function assertWorkflowApproved(
  transaction: TransactionClient,
  action: GatedAction & { actorUserId: unknown },
): Promise<{ required: false } | { required: true; requestIds: number[] }> {
  const { legalEntityId, targetId, actorUserId } = action;
  const actionKey = requireAction(action.actionKey);
  // Comes before the policies, the document and the requests are read, so that all of them are
  // read under the lock. A null result means that there is no such book.
  if ((await lockCompany(transaction, legalEntityId)) === null) throw notFound("Accounting book not found");
  // Without an active policy the document is not loaded and the actor is not checked, so companies
  // that use no approvals skip that work.
  if ((await activePolicies(transaction, action)).length === 0) return { required: false };
  const document = await loadApprovalDocument(transaction, action);
  const policies = await matchingPolicies(transaction, action, document);
  if (policies.length === 0) return { required: false };

  // The rights are loaded within this transaction, and not taken from the caller.
  const executor = await requireWorkflowActor(transaction, legalEntityId, actorUserId);
  if (!isInDomain(executor.privileges, actionKey)) {
    throw forbidden("The executor needs the underlying document permission");
  }
  // Gathers the names of all unapproved policies before refusing, so that the person can request
  // every approval at once.
  const missing: string[] = [];
  const requestIds: number[] = [];
  const unused: number[] = [];
  for (const policy of policies) {
    const request = await findRequest(transaction, policy, document);
    // Used once, it still proves that this content was approved, for the later steps of the same document.
    if (request?.status !== "approved" && request?.status !== "consumed") missing.push(policy.name);
    else requestIds.push(request.id);
    // With one approved and one consumed request, requestIds holds both and unused just the first,
    // so the consumed one gets no second event.
    if (request?.status === "approved") unused.push(request.id);
  }
  // Refuses before anything is consumed: if one of two policies lacks approval, the approval under
  // the other stays unused.
  if (missing.length > 0) {
    const { targetType } = ACTIONS[actionKey];
    const href = `/workflows?actionKey=${encodeURIComponent(actionKey)}&targetId=${targetId}`;
    throw conflict(`Approval required: ${missing.join(", ")}. Request approval in Workflows, then retry this action.`, {
      code: "WORKFLOW_APPROVAL_REQUIRED",
      details: { actionKey, targetId, targetType, href },
    });
  }
  await consume(transaction, legalEntityId, unused, executor.userId);
  return { required: true, requestIds };
}

async function consume(
  transaction: TransactionClient,
  legalEntityId: number,
  ids: number[],
  actorUserId: number,
): Promise<void> {
  // Happens when all requests were consumed by an earlier step.
  if (ids.length === 0) return;
  const requests = await transaction.workflowRequest.findMany({
    where: { id: { in: ids }, legalEntityId },
    select: { id: true, currentStep: true },
  });
  // Raising the version makes decisions that still carry the earlier one out of date.
  await transaction.workflowRequest.updateMany({
    where: { id: { in: ids }, legalEntityId },
    data: { status: "consumed", consumedAt: new Date(), version: { increment: 1 } },
  });
  // Records who used each approval, in the same transaction as the change of status, so that
  // neither exists without the other.
  await transaction.workflowApprovalEvent.createMany({
    data: requests.map(({ id, currentStep }) => ({
      ...{ legalEntityId, requestId: id, stepIndex: currentStep, kind: "consumed", actorUserId },
    })),
  });
}
