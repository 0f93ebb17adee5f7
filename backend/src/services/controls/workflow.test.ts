// Approvals from end to end: a journal waits until the right people have approved exactly what it posts.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { accountId, inNewCompany, type TestCompany } from "../../testing/company.js";
import { type Ask, requestsIn } from "../../testing/requests.js";
import { assertWorkflowApproved } from "./workflowGate.service.js";
import { matches } from "./workflowPolicy.service.js";
import { dueEscalations } from "./workflowReminder.service.js";

/**
 * Deciding on a journal takes both: workflow.approve satisfies mayDecide, and gl.manage is the
 * domain of journal.post. Neither right lets a person configure policies, which the test of
 * refused policies relies on.
 */
const accountantRights = { privileges: ["gl.manage", "workflow.approve"] };

test("a journal posts once every step has been approved, each by somebody else", () =>
  withJournal(async ({ company, ask, journalId, people, post }) => {
    const [first, second] = people;
    // No policy exists yet, so the gate returns before it looks at the journal, the actor or any
    // request.
    await expect(post()).resolves.toEqual({ required: false });
    const roleId = await sharedRole(first.id, second.id);
    // Both steps name the same role, so either person could take either step. That is what lets
    // the test show that one person cannot approve twice.
    await newPolicy(ask, { steps: [step({ roleId }), step({ roleId })] });
    await expect(post()).rejects.toMatchObject({ status: 409, code: "WORKFLOW_APPROVAL_REQUIRED" });

    const [request] = (await ask("post", "/workflows/requests", { ...wanted(journalId) })).body.rows;
    // One notice for each member of the role, although nobody has decided yet. The order holds
    // because loadWorkflowActors sorts by person id and the first approver was created before the
    // second.
    expect(await notified(company, request.id)).toEqual([first.id, second.id]);
    const approve = (by: Ask, expectedVersion: number) =>
      by("post", `/workflows/requests/${request.id}/decide`, { decision: "approve", expectedVersion });
    // The requester holds settings.manage and gl.manage, enough for both mayDecide and isInDomain,
    // so the 403 does not come from a missing right.
    const own = await approve(ask, request.version);
    expect([own.status, own.body.message]).toEqual([403, expect.stringContaining("not eligible")]);

    // Steps count from 0: currentStep 1 is the second of the two. canDecide is false because this
    // answer goes to the person who has just approved the first.
    const afterFirst = (await approve(first.ask, request.version)).body;
    expect(afterFirst).toMatchObject({ status: "pending", currentStep: 1, canDecide: false });
    // Sent with the current version, so this refusal is about the person. The next line turns it
    // round: an eligible person with an outdated version gets 409.
    expect((await approve(first.ask, afterFirst.version)).status).toBe(403);
    expect((await approve(second.ask, request.version)).status).toBe(409);
    expect((await approve(second.ask, afterFirst.version)).body.status).toBe("approved");

    // A posting that fails gives the approval back.
    await expect(post({ fails: true })).rejects.toThrow("Out of balance");
    // The gate marks the request as consumed inside the transaction of the posting, so the error
    // thrown afterwards rolls that back and leaves it approved.
    expect((await ask("get", `/workflows/requests/${request.id}`)).body.status).toBe("approved");
    await expect(post()).resolves.toEqual({ required: true, requestIds: [request.id] });
    const { status, events } = (await ask("get", `/workflows/requests/${request.id}`)).body;
    // The first entry is the status of the request, the others are its events in order. There is
    // one "consumed" event after two successful gate checks, because the event of the failed
    // posting was rolled back with it.
    expect([status, ...events.map((event: { kind: string }) => event.kind)]).toEqual([
      ...["consumed", "requested", "approved", "approved", "consumed"],
    ]);
    // The same unchanged journal passes again: a consumed request still counts for the gate, which
    // then has nothing left to use up.
    await expect(post()).resolves.toMatchObject({ required: true });
  }));

test.each<{ change: string; make: (given: Given & { policyId: number }) => Promise<unknown>; message: string }>([
  {
    change: "a changed line",
    // The amounts stay at 100 and just the memo differs, so the text of a line is part of what was
    // approved.
    make: () => database.journalLine.updateMany({ where: { memo: "Rent" }, data: { memo: "Gift" } }),
    message: "The document changed. Request approval for its current contents",
  },
  {
    change: "a changed policy",
    // The patch sends the same name, conditions and steps that newPolicy sent. Saving raises the
    // version from 1 to 2 all the same, and that is enough to make the earlier request stale.
    make: async ({ ask, policyId, people }) =>
      ask("patch", `/workflows/policies/${policyId}`, {
        ...policy([step({ userId: people[0].id })]),
        expectedVersion: 1,
      }),
    message: "The approval policy changed. Request approval under the current policy",
  },
])("after $change nobody can approve what was asked before", ({ make, message }) =>
  withJournal(async (given) => {
    const { ask, journalId, people, post } = given;
    const policyId = await newPolicy(ask, { steps: [step({ userId: people[0].id })] });
    const [request] = (await ask("post", "/workflows/requests", wanted(journalId))).body.rows;

    // Runs between the request and the decision, so the approver decides on something that has
    // changed since it was asked.
    await make({ ...given, policyId });

    const decision = { decision: "approve", expectedVersion: request.version };
    const refused = await people[0].ask("post", `/workflows/requests/${request.id}/decide`, decision);
    // The message is compared along with the status, because an outdated expectedVersion is
    // answered with 409 as well.
    expect([refused.status, refused.body.message]).toEqual([409, message]);
    await expect(post()).rejects.toMatchObject({ code: "WORKFLOW_APPROVAL_REQUIRED" });
    const [renewed] = (await ask("post", "/workflows/requests", wanted(journalId))).body.rows;
    // Asking again opens a new request for the same journal instead of reviving the stale one.
    expect(renewed.id).not.toBe(request.id);
  }),
);

test("a rejected document must be revised, and only the delegate decides a delegated step", () =>
  withJournal(async ({ ask, journalId, people }) => {
    const [first, second] = people;
    await newPolicy(ask, { steps: [step({ userId: first.id })] });
    const [request] = (await ask("post", "/workflows/requests", wanted(journalId))).body.rows;
    const decide = (by: Ask, decision: object) => by("post", `/workflows/requests/${request.id}/decide`, decision);
    const given = { expectedVersion: request.version, reason: "On leave" };

    const delegation = { ...given, decision: "delegate" };
    // A step cannot be handed to the person who asked for the approval. The refusal leaves the
    // version as it was, so the next delegation can send the same one.
    expect((await decide(first.ask, { ...delegation, delegatedToUserId: request.requesterUserId })).status).toBe(403);
    // The later decisions carry the version that the delegation returned, so their refusals are
    // not about an outdated version.
    const { version } = (await decide(first.ask, { ...delegation, delegatedToUserId: second.id })).body;
    const rejection = { decision: "reject", expectedVersion: version };
    // The step of the policy still names the first person, but the delegate takes their place, as
    // in notifyApprovers, where delegatedToUserId comes before the userId of the step.
    expect((await decide(first.ask, { ...rejection, reason: "No" })).status).toBe(403);
    // The delegate may decide, so what fails here is the missing reason.
    expect((await decide(second.ask, rejection)).body.message).toBe("A required value is missing");
    expect((await decide(second.ask, { ...rejection, reason: "No" })).body.status).toBe("rejected");

    // The journal has not changed since the rejection, so a new request for it is refused.
    const again = await ask("post", "/workflows/requests", wanted(journalId));
    expect([again.status, again.body.message]).toEqual([409, expect.stringContaining("Revise the document")]);
  }));

test("an overdue step is reminded of once a day, and a stale request never", () =>
  withJournal(async ({ company, ask, journalId, people }) => {
    const [approver, contact] = people;
    const steps = [step({ userId: approver.id, escalationUserId: contact.id, dueHours: 1 })];
    const policyId = await newPolicy(ask, { steps });
    const [request] = (await ask("post", "/workflows/requests", wanted(journalId))).body.rows;
    const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000);

    // With one hour allowed, nothing is late right after the request. At 2 hours the first
    // reminder goes out; 25 is 23 hours after it and too early, 27 is 25 hours after it and due
    // again.
    expect(await dueEscalations()).toBe(0);
    expect(await dueEscalations({ now: inHours(2) })).toBe(1);
    expect(await dueEscalations({ now: inHours(25) })).toBe(0);
    expect(await dueEscalations({ now: inHours(27) })).toBe(1);
    // Compared as sets, since repeated reminders can leave several notices for one person.
    expect(new Set(await notified(company, request.id))).toEqual(new Set([approver.id, contact.id]));

    // The next check is 33 hours after the last reminder, so a further one would be due. The count
    // of 0 therefore comes from the policy being switched off.
    await ask("patch", `/workflows/policies/${policyId}`, { ...policy(steps), expectedVersion: 1, isActive: false });
    expect(await dueEscalations({ now: inHours(60) })).toBe(0);
  }));

test.each([
  [{}, true],
  [{ currencyId: 1, minAmount: 100, maxAmount: 100 }, true],
  [{ currencyId: 1, minAmount: 100.01 }, false],
  [{ currencyId: 2, minAmount: 100 }, false],
  [{ currencyId: 3 }, false],
  [{ departmentId: 7 }, true],
  [{ departmentId: 8 }, false],
])("the conditions %o match a journal of 100 in one currency and 40 in another: %s", (conditions, expected) => {
  // With approvalAmount null, amounts can come from amountsByCurrency alone. Currency 2 holds 40,
  // so a minimum of 100 fails there although the other currency reaches it; currency 3 is absent
  // and matches nothing. Bounds are inclusive: 100 passes a minimum and a maximum of 100, but not
  // a minimum of 100.01.
  const journal = { approvalCurrencyId: null, approvalAmount: null, amountsByCurrency: { 1: 100, 2: 40 } };
  expect(matches(conditions, { ...journal, departmentIds: [7], discountAmount: 0 })).toBe(expected);
});

test("a policy that makes no sense is refused", () =>
  withJournal(async ({ company, ask, people }) => {
    const own = step({ userId: people[0].id });
    // Each case is the change to an otherwise valid policy, the status, and a part of the message.
    const cases: [object, number, string][] = [
      [{ actionKey: "journal.delete" }, 400, "Unsupported approval action"],
      [{ conditions: { minAmount: 5 } }, 400, "Amount conditions require an explicit currency"],
      [{ conditions: { color: "red" } }, 400, "Unsupported approval condition: color"],
      [{ conditions: { currencyId: 999_999 } }, 404, "Currency not found"],
      [{ conditions: { currencyId: company.currencyIds.USD, minAmount: 2, maxAmount: 1 } }, 400, "exceeds maximum"],
      [{ conditions: { currencyId: company.currencyIds.USD, minDiscountAmount: 1 } }, 400, "only to sales documents"],
      [{ steps: [] }, 400, "one to twelve"],
      [{ steps: Array(13).fill(own) }, 400, "one to twelve"],
      [{ steps: [step({})] }, 400, "exactly one user or role"],
      [{ steps: [step({ userId: 999_999 })] }, 404, "Approver not found"],
      [{ steps: [{ ...own, dueHours: 1.5 }] }, 400, "outside the allowed range"],
      [{ name: 5 }, 400, "Expected a text value"],
    ];
    for (const [change, status, message] of cases) {
      // The change is spread last and replaces whole fields, so each request differs from a valid
      // policy in one field.
      const { body, status: answered } = await ask("post", "/workflows/policies", { ...policy([own]), ...change });
      expect([answered, body.message], JSON.stringify(change)).toEqual([status, expect.stringContaining(message)]);
    }
    // No refused policy may leave a row behind.
    expect((await ask("get", "/workflows/policies")).body.rows).toEqual([]);
    // The policy itself is valid here; the approver lacks the right to configure.
    expect((await people[0].ask("post", "/workflows/policies", policy([own]))).status).toBe(403);
  }));

test("documents of every kind are found, and those of another book are not", () =>
  inNewCompany({}, async (company) => {
    const { ask } = await requestsIn(company, { role: "administrator" });
    const { actions, departments } = (await ask("get", "/workflows/catalogs")).body;
    // The 11 is the number of entries in ACTIONS and has to follow when an action is added. An
    // administrator may configure, so catalogs returns the actions of each domain.
    expect([actions.length, departments]).toEqual([11, []]);
    for (const { key: actionKey } of actions) {
      expect((await ask("get", `/workflows/targets?search=1&actionKey=${actionKey}`)).body, actionKey).toEqual({
        rows: [],
      });
      // Whether or not id 1 exists in another book, the answer is the same as for a document that
      // does not exist.
      const asked = await ask("post", "/workflows/requests", { actionKey, targetId: 1, reason: "Please" });
      expect(asked.body.message, actionKey).toBe("Approval document not found");
    }
  }));

type Approver = { id: number; ask: Ask };
type Given = {
  company: TestCompany;
  /** As the accountant who made the journal and configures the policies. */
  ask: Ask;
  journalId: number;
  people: [Approver, Approver];
  /**
   * Stands in for a posting: it runs the gate in a transaction of its own and, with `fails`,
   * throws once the gate has let it through.
   */
  post: (given?: { fails?: boolean }) => Promise<unknown>;
};

function withJournal(work: (given: Given) => Promise<void>) {
  return inNewCompany({}, async (company) => {
    // gl.manage lets this person request and post journals, settings.manage lets them save
    // policies.
    const { ask, person } = await requestsIn(company, { privileges: ["gl.manage", "settings.manage"] });
    const approver = async (): Promise<Approver> => {
      const asked = await requestsIn(company, accountantRights);
      return { id: asked.person.id, ask: asked.ask };
    };
    // The lines balance at 100, and the memo "Rent" is what the test of a changed line searches
    // for.
    const { id: journalId } = await database.journalEntry.create({
      data: {
        ...{
          legalEntityId: company.legalEntityId,
          entryNumber: "JE-1",
          postingDate: new Date(),
          createdById: person.id,
        },
        lines: {
          create: [
            { accountId: await accountId("1000"), credit: 100 },
            { accountId: await accountId("6110"), debit: 100, memo: "Rent" },
          ],
        },
      },
    });
    const post = ({ fails = false } = {}) =>
      database.$transaction(async (transaction) => {
        const outcome = await assertWorkflowApproved(transaction, {
          ...{ actionKey: "journal.post", targetId: journalId, legalEntityId: company.legalEntityId },
          actorUserId: person.id,
        });
        // Thrown after the gate has consumed the approvals and before the commit, which is what
        // makes the rollback observable.
        if (fails) throw new Error("Out of balance");
        return outcome;
      });
    // The approvers are created one after the other, so the first has the lower id.
    await work({ company, ask, journalId, people: [await approver(), await approver()], post });
  });
}

async function newPolicy(ask: Ask, { steps }: { steps: object[] }): Promise<number> {
  const { body, status } = await ask("post", "/workflows/policies", policy(steps));
  // The body serves as the failure message, so a policy refused by mistake shows its reason here
  // and not as a puzzling result later.
  expect(status, JSON.stringify(body)).toBe(200);
  return body.id;
}

/**
 * The role carries no permissions; the right to decide comes from accountantRights. Without any
 * ids the lookup for user 0 throws. The ids become part of the name, such as "Approvers 4,5",
 * which keeps roles for different people apart.
 */
async function sharedRole(...userIds: number[]): Promise<number> {
  const { organizationId } = await database.user.findFirstOrThrow({ where: { id: userIds[0] ?? 0 } });
  const { id } = await database.role.create({ data: { organizationId, name: `Approvers ${userIds}` } });
  await database.userRole.createMany({ data: userIds.map((userId) => ({ userId, roleId: id })) });
  return id;
}

/**
 * Returns one entry for each notice in the order of creation, so a person with two notices appears
 * twice.
 */
async function notified({ legalEntityId }: TestCompany, sourceId: number): Promise<number[]> {
  const notices = await database.businessNotification.findMany({
    where: { legalEntityId, sourceType: "workflowRequest", sourceId },
    orderBy: { id: "asc" },
  });
  return notices.map(({ userId }) => userId);
}

/**
 * Empty conditions match every journal, so a policy made here applies to the one from withJournal.
 */
function policy(steps: object[]) {
  return { name: "Journals", actionKey: "journal.post", conditions: {}, steps };
}

/**
 * Names no approver and no dueHours by itself: the caller chooses the approver, and checkedSteps
 * fills in 24 hours.
 */
function step(chosen: object) {
  return { name: "Review", ...chosen };
}

function wanted(targetId: number) {
  return { actionKey: "journal.post", targetId, reason: "Month end" };
}
