// A company's approval policies: which documents need approval, and by whom, one step after the other.
import type { Prisma, WorkflowPolicy } from "../../../../generated/prisma/client.js";
import { booleanOf } from "../../../../lib/booleanOf.js";
import { isRecord, recordOf } from "../../../../lib/isRecord.js";
import { type AnyClient, database, type TransactionClient } from "../../database.js";
import { badRequest, conflict, forbidden, notFound } from "../../errors.js";
import { type CrmContext, event, number, positive, text, transaction } from "../contacts/crmCore.service.js";
import { companyAccountingDateKey } from "../ledger/accountingDate.service.js";
import { type ApprovalDocument, listApprovalDocuments } from "./approvalDocument.js";
import {
  ACTIONS,
  type ActionKey,
  actionKeys,
  actionsWithDiscount,
  isInDomain,
  mayConfigure,
  mayDecide,
  requireAction,
} from "./workflowActions.js";
import { requireWorkflowActor } from "./workflowActor.js";

/**
 * A condition that is absent does not restrict anything; those present must all hold.
 */
export type PolicyConditions = {
  currencyId?: number;
  departmentId?: number;
  minAmount?: number;
  maxAmount?: number;
  minDiscountAmount?: number;
};

export type WorkflowStep = {
  name: string;
  /** Either one person decides, or anyone of a role. */
  userId: number | null;
  roleId: number | null;
  /**
   * Whole hours from 1 to 2160, which is 90 days; 24 when not given.
   */
  dueHours: number;
  escalationUserId: number | null;
};

type PolicyContent = { name: string; actionKey: ActionKey; conditions: PolicyConditions; steps: WorkflowStep[] };

/**
 * Has to list the same keys as PolicyConditions: checkedConditions refuses whatever is missing
 * here.
 */
const conditionKeys = ["currencyId", "departmentId", "minAmount", "maxAmount", "minDiscountAmount"];

/** What the approval screens choose from. */
export async function catalogs({ legalEntityId, organizationId, actorUserId }: CrmContext) {
  // Uses the rights in the database, not those of the context, so a role changed since then takes
  // effect at once.
  const { privileges } = await requireWorkflowActor(database, legalEntityId, actorUserId);
  const canConfigure = mayConfigure(privileges);
  // Whoever configures policies needs every action to choose from; others see those of their own
  // domain.
  const actions = actionKeys.filter((key) => canConfigure || isInDomain(privileges, key));
  // A person with nothing but workflow.approve gets through with an empty list of actions; the
  // refusal needs both to be absent.
  if (actions.length === 0 && !privileges.some((privilege) => privilege.startsWith("workflow."))) {
    throw forbidden("Workflow access is required");
  }
  // `as const` keeps "asc" a literal, which the type of orderBy requires.
  const inOrganization = { where: { organizationId }, orderBy: { name: "asc" } } as const;
  const [accountingDate, users, roles, currencies, departments] = await Promise.all([
    companyAccountingDateKey({ legalEntityId }),
    database.user.findMany({
      where: { organizationId, isActive: true },
      orderBy: { name: "asc" },
      select: { id: true, name: true },
    }),
    database.role.findMany({ ...inOrganization, select: { id: true, name: true } }),
    database.currency.findMany({ where: { organizationId }, select: { id: true, code: true } }),
    database.department.findMany({ where: { legalEntityId }, select: { id: true, name: true } }),
  ]);
  return {
    actions: actions.map((key) => ({ key, label: ACTIONS[key].label, targetType: ACTIONS[key].targetType })),
    ...{ accountingDate, users, roles, currencies, departments, canConfigure },
    canDecide: mayDecide(privileges),
  };
}

export async function targets(context: CrmContext, query: { actionKey?: unknown; search?: unknown }) {
  const actionKey = requireAction(query.actionKey);
  // The right to configure is not enough here: settings.manage alone lists no journals, because
  // journal.post needs gl.manage.
  if (!isInDomain(context.privileges, actionKey)) throw forbidden("Permission to manage this document is required");
  const search = text(query.search, 80);
  const { legalEntityId } = context;
  return { rows: await listApprovalDocuments(database, { actionKey, legalEntityId, search }) };
}

export async function listPolicies(context: CrmContext): Promise<{ rows: WorkflowPolicy[] }> {
  requireConfiguration(context);
  const { legalEntityId } = context;
  return { rows: await database.workflowPolicy.findMany({ where: { legalEntityId }, orderBy: { id: "desc" } }) };
}

/** Replaces the whole policy. Whatever was asked under its earlier version no longer counts. */
export async function savePolicy(context: CrmContext, id: unknown, given: unknown): Promise<WorkflowPolicy> {
  requireConfiguration(context);
  const { legalEntityId, actorUserId } = context;
  const input = recordOf(given);
  // The checks of currency, department and approvers run in the same transaction as the write and
  // its event, so a refusal leaves nothing behind.
  return transaction(context, async (opened) => {
    const content = {
      ...(await normalizePolicy(opened, context, input)),
      isActive: booleanOf(input.isActive) !== false,
    };
    // Without an id a policy is created and expectedVersion is ignored; with one, changePolicy
    // insists on it.
    const saved =
      id === undefined
        ? await opened.workflowPolicy.create({ data: { ...content, legalEntityId, createdByUserId: actorUserId } })
        : await changePolicy(opened, legalEntityId, positive(id), input.expectedVersion, content);
    const { version, isActive, actionKey, conditions, steps } = saved;
    const action = id === undefined ? "workflow.policy.created" : "workflow.policy.changed";
    // Logs the saved row, so the entry holds the version and steps that now apply.
    await event(opened, context, action, "workflowPolicy", saved.id, {
      version,
      isActive,
      actionKey,
      conditions,
      steps,
    });
    return saved;
  });
}

/** The active policies that ask for approval of this document. */
export async function matchingPolicies(
  client: AnyClient,
  { actionKey, legalEntityId }: { actionKey: ActionKey; legalEntityId: number },
  document: ApprovalDocument,
): Promise<WorkflowPolicy[]> {
  const policies = await activePolicies(client, { actionKey, legalEntityId });
  // The conditions are stored as JSON and read back as a record. Several policies can match one
  // document, and the gate then needs an approval under each.
  return policies.filter(({ conditions }) => matches(recordOf(conditions), document));
}

/**
 * Sorted by id, so the gate names missing approvals in a stable order.
 */
export function activePolicies(
  client: AnyClient,
  { actionKey, legalEntityId }: { actionKey: string; legalEntityId: number },
): Promise<WorkflowPolicy[]> {
  return client.workflowPolicy.findMany({
    where: { legalEntityId, actionKey, isActive: true },
    orderBy: { id: "asc" },
  });
}

/** An amount is compared in the currency that the condition names, and in no other. */
export function matches(
  { currencyId, departmentId, minAmount, maxAmount, minDiscountAmount }: PolicyConditions,
  document: Pick<
    ApprovalDocument,
    "approvalCurrencyId" | "approvalAmount" | "amountsByCurrency" | "departmentIds" | "discountAmount"
  >,
): boolean {
  const amountInCurrency = currencyId === undefined ? undefined : document.amountsByCurrency[currencyId];
  // An amount of 0 in the named currency is kept, since ?? falls back for a missing one alone. The
  // fallback cannot mix currencies: the first test below then requires approvalCurrencyId to be
  // the one named.
  const amount = amountInCurrency ?? document.approvalAmount;
  // Without conditions every test passes and the policy applies to each document. Limits include
  // their own value, and a document without an amount fails a minimum as well as a maximum.
  return (
    (currencyId === undefined || document.approvalCurrencyId === currencyId || amountInCurrency !== undefined) &&
    (departmentId === undefined || document.departmentIds.includes(departmentId)) &&
    (minAmount === undefined || (amount !== null && amount >= minAmount)) &&
    (maxAmount === undefined || (amount !== null && amount <= maxAmount)) &&
    (minDiscountAmount === undefined || document.discountAmount >= minDiscountAmount)
  );
}

function requireConfiguration({ privileges }: CrmContext): void {
  if (!mayConfigure(privileges)) throw forbidden("Workflow configuration permission is required");
}

async function changePolicy(
  opened: TransactionClient,
  legalEntityId: number,
  id: number,
  expectedVersion: unknown,
  content: Omit<Prisma.WorkflowPolicyUncheckedUpdateInput, "version">,
): Promise<WorkflowPolicy> {
  // Searched by company as well, so the id of another company's policy is answered as not found.
  const policy = await opened.workflowPolicy.findFirst({ where: { id, legalEntityId } });
  if (!policy) throw notFound("Policy not found");
  // A missing or null version becomes NaN, which equals nothing, so a change without it is a
  // conflict. The text "3" counts as 3.
  if (policy.version !== Number(expectedVersion ?? Number.NaN)) {
    throw conflict("This policy changed. Refresh before editing");
  }
  // The type of content leaves out version, so it can move in no other way than up by one.
  // Requests made under the earlier version become stale through this.
  return opened.workflowPolicy.update({ where: { id }, data: { ...content, version: { increment: 1 } } });
}

async function normalizePolicy(
  opened: TransactionClient,
  context: CrmContext,
  input: Record<string, unknown>,
): Promise<PolicyContent> {
  // Checked first, because whether a discount condition is allowed depends on the action.
  const actionKey = requireAction(input.actionKey);
  const conditions = checkedConditions(actionKey, input.conditions);
  const { currencyId, departmentId } = conditions;
  const { legalEntityId, organizationId } = context;
  // Currencies belong to the organisation, departments to the single company, hence the different
  // filters.
  if (currencyId && !(await opened.currency.findFirst({ where: { id: currencyId, organizationId } }))) {
    throw notFound("Currency not found");
  }
  if (departmentId && !(await opened.department.findFirst({ where: { id: departmentId, legalEntityId } }))) {
    throw notFound("Department not found");
  }
  const steps = await checkedSteps(opened, organizationId, input.steps);
  return { name: text(input.name, 120, true), actionKey, conditions, steps };
}

function checkedConditions(actionKey: ActionKey, given: unknown): PolicyConditions {
  // Missing conditions are allowed and mean that the policy applies to every document of the
  // action.
  if (given !== null && given !== undefined && !isRecord(given)) throw badRequest("Conditions must be an object");
  // An unknown key is refused even when its value is empty, because the check runs before empty
  // values are dropped. For known keys, null and "" mean not set.
  const present = Object.entries(recordOf(given)).filter(([key, value]) => {
    if (!conditionKeys.includes(key)) throw badRequest(`Unsupported approval condition: ${key}`);
    return value !== null && value !== "";
  });
  // The ending of the key decides: "currencyId" is read as an id, "minAmount" as a number. A new
  // condition has to follow that naming.
  const conditions: PolicyConditions = Object.fromEntries(
    present.map(([key, value]) => [key, key.endsWith("Id") ? positive(value) : number(value)]),
  );
  const { currencyId, minAmount, maxAmount, minDiscountAmount } = conditions;
  // Compares with undefined, so a minimum of 0 needs a currency too.
  if (currencyId === undefined && [minAmount, maxAmount, minDiscountAmount].some((amount) => amount !== undefined)) {
    throw badRequest("Amount conditions require an explicit currency; currencies are never combined");
  }
  // Equal limits are allowed and match exactly that amount.
  if (minAmount !== undefined && maxAmount !== undefined && minAmount > maxAmount) {
    throw badRequest("Minimum amount exceeds maximum");
  }
  if (minDiscountAmount !== undefined && !actionsWithDiscount.includes(actionKey)) {
    throw badRequest("Discount conditions apply only to sales documents");
  }
  return conditions;
}

async function checkedSteps(
  opened: TransactionClient,
  organizationId: number,
  given: unknown,
): Promise<WorkflowStep[]> {
  // The order of the array is the order of approval, since currentStep of a request is an index
  // into it.
  if (!Array.isArray(given) || given.length < 1 || given.length > 12) {
    throw badRequest("Provide one to twelve ordered approval steps");
  }
  // An id of 0 or "" counts as not chosen and becomes null, which the check below relies on.
  const steps = given.map(recordOf).map((step) => ({
    name: text(step.name, 120, true),
    userId: step.userId ? positive(step.userId) : null,
    roleId: step.roleId ? positive(step.roleId) : null,
    dueHours: number(step.dueHours ?? 24, { min: 1, max: 2160, integer: true }),
    escalationUserId: step.escalationUserId ? positive(step.escalationUserId) : null,
  }));
  // True when both are null or both are set: a step with neither is refused just like one with a
  // user and a role.
  if (steps.some(({ userId, roleId }) => (userId === null) === (roleId === null))) {
    throw badRequest("Choose exactly one user or role for each step");
  }
  // Steps without such an id add nothing to the list, because flatMap flattens the empty array
  // away.
  const idsOf = (key: "userId" | "roleId" | "escalationUserId") => steps.flatMap((step) => step[key] ?? []);
  // Approvers and escalation contacts share one query and must both be active people of this
  // organisation.
  const [users, roles] = await Promise.all([
    opened.user.findMany({
      where: { id: { in: [...idsOf("userId"), ...idsOf("escalationUserId")] }, organizationId, isActive: true },
      select: { id: true },
    }),
    opened.role.findMany({ where: { id: { in: idsOf("roleId") }, organizationId }, select: { id: true } }),
  ]);
  // Looks up each id instead of comparing counts: a person named in two steps comes back as one
  // row and would otherwise seem to be missing.
  const isKnown = (found: { id: number }[]) => (id: number) => found.some((row) => row.id === id);
  if (!idsOf("userId").every(isKnown(users))) throw notFound("Approver not found");
  if (!idsOf("roleId").every(isKnown(roles))) throw notFound("Approval role not found");
  if (!idsOf("escalationUserId").every(isKnown(users))) throw notFound("Escalation contact not found");
  return steps;
}
