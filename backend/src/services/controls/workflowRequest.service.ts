// Approval requests: asked for one document with its present content, and decided one step after the other.
import type { Prisma, WorkflowPolicy, WorkflowRequest } from "../../../../generated/prisma/client.js";
import { hourMilliseconds } from "../../../../lib/durations.js";
import { recordOf } from "../../../../lib/isRecord.js";
import { database, type TransactionClient } from "../../database.js";
import { conflict, forbidden, notFound } from "../../errors.js";
import { type CrmContext, enumeration, positive, text, transaction } from "../contacts/crmCore.service.js";
import { companyAccountingDateRange } from "../ledger/accountingDate.service.js";
import { type ApprovalDocument, loadApprovalDocument } from "./approvalDocument.js";
import { ACTIONS, type ActionKey, actionKeys, isInDomain, requireAction } from "./workflowActions.js";
import { requireWorkflowActor, type WorkflowActor } from "./workflowActor.js";
import { notifyApprovers, notifyRequester } from "./workflowNotices.js";
import { matchingPolicies } from "./workflowPolicy.service.js";
import {
  history,
  isStale,
  isVisible,
  mayDecideStep,
  type RequestWithPolicy,
  serialize,
  stepsOf,
} from "./workflowRules.js";

/**
 * Opens a request for each policy that matches a document, carries it through its steps, and lists
 * what the reader may see. Asking and deciding run inside a transaction and pass its client to
 * their helpers, while the lists and the detail view read through the shared database client. A
 * request carries its own copy of the policy's steps and the fingerprint of the document, and a
 * decision is accepted only while policy version and fingerprint still match. Approval moves
 * currentStep forward; the status leaves "pending" on a rejection or when no step is left. The
 * version goes up with each decision.
 */
const pageSize = 25;
const longestList = 2000;
const decisions = ["approve", "reject", "delegate"] as const;
const statuses = ["pending", "approved", "rejected", "consumed"] as const;

/** Asks for approval under every policy that the document meets. What was asked before for the same content is kept. */
export async function requestApproval(context: CrmContext, body: unknown) {
  const input = recordOf(body);
  const actionKey = requireAction(input.actionKey);
  if (!isInDomain(context.privileges, actionKey)) throw forbidden("Permission to manage this document is required");
  const reason = text(input.reason, 1000, true);
  const { legalEntityId } = context;
  return transaction(context, async (opened) => {
    const document = await loadApprovalDocument(opened, { actionKey, legalEntityId, targetId: input.targetId });
    const rows: WorkflowRequest[] = [];
    // Several policies can match, and each gets its own request. With no match the loop does not
    // run, and the answer is an empty list with required false.
    for (const policy of await matchingPolicies(opened, { actionKey, legalEntityId }, document)) {
      const earlier = await findRequest(opened, policy, document);
      // A rejection holds for this policy version and this fingerprint: asking again finds the
      // same row and stops here until one of the two changes. Pending, approved and consumed
      // requests are passed on as they stand, and the new reason is not written to them.
      if (earlier?.status === "rejected") {
        throw conflict("This document was rejected. Revise the document before requesting approval again");
      }
      rows.push(earlier ?? (await openRequest(opened, context, { actionKey, policy, document, reason })));
    }
    return { rows, required: rows.length > 0 };
  });
}

/**
 * The checks go from seeing to deciding to delegating, and the update comes after them all.
 * Raising the version with each decision makes a second answer based on the same screen fail in
 * requireDecidable.
 */
export async function decide(context: CrmContext, id: unknown, body: unknown) {
  const input = recordOf(body);
  const decision = enumeration(input.decision, decisions);
  const reason = text(input.reason, 1000, decision !== "approve");
  return transaction(context, async (opened) => {
    const { legalEntityId } = context;
    const actor = await requireWorkflowActor(opened, legalEntityId, context.actorUserId);
    const request = await requireVisible(opened, legalEntityId, actor, id);
    await requireDecidable(opened, request, actor, input.expectedVersion);
    const delegatedToUserId =
      decision === "delegate" ? await requireDelegate(opened, request, actor, input.delegatedToUserId) : null;

    // The event takes currentStep from the request as it was read, so it names the step that was
    // decided and not the one that follows. The later policy key replaces the short selection in
    // history, so the whole policy row comes back.
    const decided = await opened.workflowRequest.update({
      where: { id: request.id },
      data: {
        ...changesOf(decision, request, delegatedToUserId),
        version: { increment: 1 },
        events: {
          create: {
            ...{ legalEntityId, stepIndex: request.currentStep, actorUserId: actor.userId, reason },
            kind: { approve: "approved", reject: "rejected", delegate: "delegated" }[decision],
            ...(delegatedToUserId === null ? {} : { details: { toUserId: delegatedToUserId } }),
          },
        },
      },
      include: { ...history, policy: true },
    });
    // Still pending means that a further step or a delegate is now waiting, so the approvers are
    // told; the new version makes the suffix differ from one decision to the next. A rejection or
    // the last approval goes to the requester instead.
    if (decided.status === "pending") await notifyApprovers(opened, decided, `assigned:${decided.version}`);
    else await notifyRequester(opened, decided);
    return serialize(decided, actor);
  });
}

/** Whether a request may be seen depends on its steps, so the newest are read and then sorted out. */
export async function listRequests(context: CrmContext, query: { status?: unknown; page?: unknown }) {
  const page = positive(query.page ?? 1);
  const status = query.status === undefined || query.status === "all" ? null : enumeration(query.status, statuses);
  const actor = await requireWorkflowActor(database, context.legalEntityId, context.actorUserId);
  const found = await readInDomain(context, actor, status ? { status } : {}, longestList);
  const visible = found.filter((request) => isVisible(actor, request));
  // Paging comes after the visibility filter, so total counts only what this actor may see. Page 2
  // is slice(25, 50); a page past the end gives no rows.
  return {
    rows: visible.slice((page - 1) * pageSize, page * pageSize).map((request) => serialize(request, actor)),
    ...{ total: visible.length, page, pageSize, truncated: found.length === longestList },
  };
}

export async function detail({ legalEntityId, actorUserId }: CrmContext, id: unknown) {
  const actor = await requireWorkflowActor(database, legalEntityId, actorUserId);
  return serialize(await requireVisible(database, legalEntityId, actor, id), actor);
}

/** For reports: what was asked for in a range of the company's days, as far as the reader may see it. */
export async function reportRequests(
  context: Pick<CrmContext, "legalEntityId" | "actorUserId">,
  { fromDate, toDate }: { fromDate?: unknown; toDate?: unknown },
) {
  const { legalEntityId } = context;
  const { startInclusive, endExclusive } = await companyAccountingDateRange({ legalEntityId, fromDate, toDate });
  const actor = await requireWorkflowActor(database, legalEntityId, context.actorUserId);
  // The end is exclusive, so a request created at that very instant falls outside. Without a start
  // the range is open towards the past.
  const createdAt = { lt: endExclusive, ...(startInclusive && { gte: startInclusive }) };
  // One row more than the limit is read just to learn whether there are more: 2001 found means
  // truncated, 2000 means complete. The extra row is cut off before filtering.
  const found = await readInDomain(context, actor, { createdAt }, longestList + 1);
  const rows = found.slice(0, longestList).filter((request) => isVisible(actor, request));
  return { rows, truncated: found.length > longestList };
}

/** The one request for this version of the policy and this content of the document. */
export function findRequest(
  client: TransactionClient,
  { id, version }: WorkflowPolicy,
  { id: targetId, fingerprint }: ApprovalDocument,
): Promise<WorkflowRequest | null> {
  return client.workflowRequest.findUnique({
    where: {
      policyId_policyVersion_targetId_fingerprint: { policyId: id, policyVersion: version, targetId, fingerprint },
    },
  });
}

async function openRequest(
  opened: TransactionClient,
  { legalEntityId, actorUserId }: CrmContext,
  given: { actionKey: ActionKey; policy: WorkflowPolicy; document: ApprovalDocument; reason: string },
): Promise<WorkflowRequest> {
  const { actionKey, policy, document, reason } = given;
  // Steps and snapshot are stored as plain JSON copies, so a later edit of the policy does not
  // alter the steps of a request already open. The events are read back for the notice and then
  // left out of the returned row.
  const { events, ...request } = await opened.workflowRequest.create({
    data: {
      ...{ legalEntityId, actionKey, reason, requesterUserId: actorUserId },
      ...{ policyId: policy.id, policyVersion: policy.version, steps: JSON.parse(JSON.stringify(policy.steps)) },
      ...{ targetType: ACTIONS[actionKey].targetType, targetId: document.id, documentLabel: document.label },
      ...{ fingerprint: document.fingerprint, snapshot: JSON.parse(JSON.stringify(document.snapshot)) },
      stepDueAt: dueAt(stepsOf(policy)[0]?.dueHours),
      events: { create: { legalEntityId, stepIndex: 0, kind: "requested", actorUserId, reason } },
    },
    include: { events: true },
  });
  await notifyApprovers(opened, { ...request, events }, "assigned");
  return request;
}

async function requireVisible(
  client: TransactionClient,
  legalEntityId: number,
  actor: WorkflowActor,
  id: unknown,
): Promise<RequestWithPolicy> {
  const request = await client.workflowRequest.findFirst({
    where: { id: positive(id), legalEntityId },
    include: history,
  });
  // A request that exists but may not be seen gets the same answer as an unknown id or one of
  // another company, so its existence is not given away.
  if (!request || !isVisible(actor, request)) throw notFound("Approval request not found");
  return request;
}

async function requireDecidable(
  opened: TransactionClient,
  request: RequestWithPolicy,
  actor: WorkflowActor,
  expectedVersion: unknown,
): Promise<void> {
  // A missing version becomes NaN, which equals nothing, so leaving it out is refused just like an
  // outdated one.
  if (request.version !== Number(expectedVersion ?? Number.NaN)) {
    throw conflict("This approval changed. Refresh before deciding");
  }
  if (request.status !== "pending") throw conflict("This approval is no longer pending");
  if (!mayDecideStep(actor, request)) {
    throw forbidden("You are not eligible for the current step; requesters and earlier approvers cannot approve it");
  }
  if (isStale(request)) {
    throw conflict("The approval policy changed. Request approval under the current policy");
  }
  const { legalEntityId, targetId, fingerprint } = request;
  const actionKey = requireAction(request.actionKey);
  // The document is loaded afresh, because it can have been edited since the request was opened.
  // This holds for rejecting and delegating too, not only for approving.
  const document = await loadApprovalDocument(opened, { actionKey, legalEntityId, targetId });
  if (document.fingerprint !== fingerprint) {
    throw conflict("The document changed. Request approval for its current contents");
  }
}

async function requireDelegate(
  opened: TransactionClient,
  request: RequestWithPolicy,
  actor: WorkflowActor,
  userId: unknown,
): Promise<number> {
  const delegate = await requireWorkflowActor(opened, request.legalEntityId, userId, "Delegate");
  // The request is tried out as if already delegated. mayDecideStep then skips the user or role
  // named in the step and asks only whether the delegate is independent: permitted to decide in
  // this domain, and neither requester, maker nor earlier approver.
  const delegated = { ...request, delegatedToUserId: delegate.userId };
  if (delegate.userId === actor.userId || !mayDecideStep(delegate, delegated)) {
    throw forbidden(
      "Choose another active approver with the document permission; makers and earlier approvers cannot be delegates",
    );
  }
  return delegate.userId;
}

function changesOf(
  decision: (typeof decisions)[number],
  request: RequestWithPolicy,
  delegatedToUserId: number | null,
): Prisma.WorkflowRequestUncheckedUpdateInput {
  if (decision === "reject") return { status: "rejected" };
  if (decision === "delegate") return { delegatedToUserId };
  // With two steps, approving step 0 gives currentStep 1 and a new due time. Approving step 1
  // gives 2, where no step exists, so the request becomes approved and has no due time.
  const currentStep = request.currentStep + 1;
  const next = stepsOf(request)[currentStep];
  const done = next ? {} : { status: "approved", approvedAt: new Date() };
  // Delegation and reminder date belong to the finished step. If they were kept, the old delegate
  // would hold the next step as well, and its first reminder could be held back. Delegating itself
  // leaves the due time running.
  return { currentStep, delegatedToUserId: null, lastReminderAt: null, stepDueAt: dueAt(next?.dueHours), ...done };
}

function readInDomain(
  { legalEntityId }: Pick<CrmContext, "legalEntityId">,
  { privileges }: WorkflowActor,
  condition: Prisma.WorkflowRequestWhereInput,
  take: number,
): Promise<RequestWithPolicy[]> {
  // Filtering by action in the query keeps requests outside the actor's domain from using up the
  // places that take allows. The fixed keys come after the condition, so a condition cannot widen
  // them.
  const actionKey = { in: actionKeys.filter((key) => isInDomain(privileges, key)) };
  return database.workflowRequest.findMany({
    where: { ...condition, legalEntityId, actionKey },
    orderBy: { id: "desc" },
    take,
    include: history,
  });
}

/**
 * Null stands for no deadline, and the reminder query does not pick up such a row, since a
 * comparison with NULL is not true.
 */
function dueAt(dueHours: number | undefined): Date | null {
  return dueHours === undefined ? null : new Date(Date.now() + dueHours * hourMilliseconds);
}
