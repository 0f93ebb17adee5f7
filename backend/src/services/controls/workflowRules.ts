// Who may see an approval request, and who may decide its steps. Asked anew each time: people come, go and change their roles.
import type { WorkflowApprovalEvent, WorkflowPolicy, WorkflowRequest } from "../../../../generated/prisma/client.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { ACTIONS, isInDomain, mayConfigure, mayDecide, requireAction } from "./workflowActions.js";
import type { WorkflowActor } from "./workflowActor.js";
import type { WorkflowStep } from "./workflowPolicy.service.js";

export type RequestWithEvents = WorkflowRequest & { events: WorkflowApprovalEvent[] };
export type RequestWithPolicy = RequestWithEvents & { policy: Pick<WorkflowPolicy, "name" | "version" | "isActive"> };

/** Read with every request that is judged or answered. */
export const history = {
  events: { orderBy: { id: "asc" } },
  policy: { select: { name: true, version: true, isActive: true } },
} as const;

export function stepsOf(request: Pick<WorkflowRequest, "steps">): WorkflowStep[] {
  const idOrNull = (value: unknown) => (typeof value === "number" ? value : null);
  return (Array.isArray(request.steps) ? request.steps : []).map(recordOf).map((step) => ({
    name: String(step.name ?? ""),
    userId: idOrNull(step.userId),
    roleId: idOrNull(step.roleId),
    dueHours: Number(step.dueHours ?? 24),
    escalationUserId: idOrNull(step.escalationUserId),
  }));
}

/** One person approves at most one step, and never what they made or asked for themselves. */
export function mayDecideStep(actor: WorkflowActor, request: RequestWithEvents, index = request.currentStep): boolean {
  const step = stepsOf(request)[index];
  if (!step || !isIndependent(actor, request)) return false;
  if (index === request.currentStep && request.delegatedToUserId !== null) {
    return request.delegatedToUserId === actor.userId;
  }
  return step.userId === null ? actor.roleIds.includes(step.roleId ?? 0) : step.userId === actor.userId;
}

export function isVisible(actor: WorkflowActor, request: RequestWithEvents): boolean {
  const steps = stepsOf(request);
  return (
    isInDomain(actor.privileges, requireAction(request.actionKey)) &&
    (mayConfigure(actor.privileges) ||
      request.requesterUserId === actor.userId ||
      steps.some((_step, index) => mayDecideStep(actor, request, index)) ||
      (mayDecide(actor.privileges) && steps.some((step) => step.escalationUserId === actor.userId)) ||
      request.events.some((event) => event.actorUserId === actor.userId))
  );
}

/** A changed policy asks again: what was requested under the earlier one can be neither decided nor used. */
export function isStale({ policy, policyVersion }: RequestWithPolicy): boolean {
  return !policy.isActive || policy.version !== policyVersion;
}

export function serialize<Request extends RequestWithPolicy>(request: Request, actor: WorkflowActor) {
  const stalePolicy = isStale(request);
  return {
    ...request,
    stalePolicy,
    canDecide: request.status === "pending" && !stalePolicy && mayDecideStep(actor, request),
    href: `${ACTIONS[requireAction(request.actionKey)].href}${request.targetId}`,
  };
}

function isIndependent(actor: WorkflowActor, request: RequestWithEvents): boolean {
  const { makerUserIds } = recordOf(request.snapshot);
  return (
    mayDecide(actor.privileges) &&
    isInDomain(actor.privileges, requireAction(request.actionKey)) &&
    request.requesterUserId !== actor.userId &&
    !(Array.isArray(makerUserIds) && makerUserIds.includes(actor.userId)) &&
    !request.events.some((event) => event.kind === "approved" && event.actorUserId === actor.userId)
  );
}
