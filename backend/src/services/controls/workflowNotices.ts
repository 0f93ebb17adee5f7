// Tells people of approvals that wait for them, within the transaction that makes them wait.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { TransactionClient } from "../../database.js";
import { enqueue } from "../messaging/businessNotification.service.js";
import { isInDomain, mayDecide, requireAction } from "./workflowActions.js";
import { loadWorkflowActors } from "./workflowActor.js";
import { mayDecideStep, type RequestWithEvents, stepsOf } from "./workflowRules.js";

/** The suffix tells one occasion of the same step from another. */
export async function notifyApprovers(
  transaction: TransactionClient,
  request: RequestWithEvents,
  suffix: string,
): Promise<void> {
  // currentStep is an index from 0. Past the last step there is nobody to tell.
  const step = stepsOf(request)[request.currentStep];
  if (!step) return;
  // A delegate comes before the person whom the step names. The result is null when a role decides
  // and nobody was delegated; then all members of the role are candidates.
  const decider = request.delegatedToUserId ?? step.userId;
  const candidates = await loadWorkflowActors(
    transaction,
    request.legalEntityId,
    decider === null
      ? Prisma.sql`person.id IN (SELECT userId FROM UserRole WHERE roleId = ${step.roleId})`
      : Prisma.sql`person.id = ${decider}`,
  );
  // Being named or holding the role is not enough: those who may not decide this request get no
  // notice.
  const approvers = candidates.filter((actor) => mayDecideStep(actor, request)).map(({ userId }) => userId);
  await notify(transaction, request, approvers, `${request.currentStep}:${suffix}`);
}

/** The contact learns of a late step, but gets no right to decide it. */
export async function notifyEscalationContact(
  transaction: TransactionClient,
  request: RequestWithEvents,
  suffix: string,
): Promise<void> {
  const contact = stepsOf(request)[request.currentStep]?.escalationUserId;
  // Whoever asked for the approval is not told of its delay as a contact, even if the step names
  // them.
  if (!contact || contact === request.requesterUserId) return;
  const found = await loadWorkflowActors(transaction, request.legalEntityId, Prisma.sql`person.id = ${contact}`);
  // The rights are checked when the notice is sent, so a contact who has lost one since the policy
  // was saved is left out.
  const informed = found.filter(
    ({ privileges }) => mayDecide(privileges) && isInDomain(privileges, requireAction(request.actionKey)),
  );
  const recipients = informed.map(({ userId }) => userId);
  await notify(transaction, request, recipients, `${request.currentStep}:${suffix}`);
}

export async function notifyRequester(transaction: TransactionClient, request: RequestWithEvents): Promise<void> {
  // The status is the occasion here, so each outcome has a key of its own.
  if (request.requesterUserId !== null) await notify(transaction, request, [request.requesterUserId], request.status);
}

async function notify(
  transaction: TransactionClient,
  { id, legalEntityId }: RequestWithEvents,
  userIds: readonly number[],
  occasion: string,
): Promise<void> {
  // The recipients of one occasion share a key and differ in userId. For request 12 at step 1 with
  // the suffix "x" it is "workflow:12:1:x".
  for (const userId of userIds) {
    await enqueue(transaction, {
      ...{ legalEntityId, userId, kind: "approval", dedupeKey: `workflow:${id}:${occasion}` },
      ...{ sourceType: "workflowRequest", sourceId: id },
    });
  }
}
