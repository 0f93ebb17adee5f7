// Sensitive actions take two people, and what is done is exactly what was approved, once and in time.
import { afterEach, expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { payloadHash } from "../../security/approvalPayload.js";
import { inNewCompany, type TestCompany } from "../../testing/company.js";
import { requestsIn } from "../../testing/requests.js";
import { approveApproval, consumeApprovedRequest, createApproval } from "./approval.service.js";
import { assertDistinctApprover } from "./approvalIdentity.service.js";

afterEach(() => vi.useRealTimers());

const payload = { vendorId: 7, changes: { iban: "AF00 1234 5678", accountName: "Paper & Co" } };
const change = { actionKey: "vendor.bankDetails.change", targetType: "vendorBankAccount", targetId: 3, payload };
const hour = 3_600_000;

test.each<{ attempt: string; given?: object; hoursLater?: number; by?: "maker"; outcome: string }>([
  { attempt: "the same", outcome: "consumed" },
  {
    attempt: "the same in another order",
    given: { payload: { changes: { accountName: "Paper & Co", iban: "AF00 1234 5678" }, vendorId: 7 }, targetId: "3" },
    outcome: "consumed",
  },
  { attempt: "another account", given: { payload: { ...payload, vendorId: 8 } }, outcome: "Approval payload mismatch" },
  { attempt: "another target", given: { targetId: 4 }, outcome: "Approval target id mismatch" },
  { attempt: "another action", given: { actionKey: "vendor.delete" }, outcome: "Approval action mismatch" },
  { attempt: "the maker's own", by: "maker", outcome: "Executor must be different from requester" },
  { attempt: "a late one", hoursLater: 49, outcome: "Approval request has expired" },
])("$attempt change gives: $outcome", ({ given, hoursLater = 47, by, outcome }) =>
  inNewCompany({}, async (company) => {
    const [maker, checker] = [company.actorUserId, await colleague(company)];
    const { id } = await createApproval({ ...change, reason: " New bank ", requestedByUserId: maker });
    await expect(approveApproval({ id, approvedByUserId: maker })).rejects.toThrow("different from requester");
    await approveApproval({ id, approvedByUserId: checker });
    await expect(approveApproval({ id, approvedByUserId: checker })).rejects.toMatchObject({ status: 409 });

    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + hoursLater * hour });
    const execute = () =>
      consumeApprovedRequest({ ...change, ...given, approvalId: id, executorUserId: by === "maker" ? maker : checker });
    expect(
      await execute().then(
        ({ status }) => status,
        (error) => error.message,
      ),
    ).toBe(outcome);
    if (outcome === "consumed") await expect(execute()).rejects.toThrow("Approval request is not approved");
  }),
);

test("of two people approving or executing at once, one succeeds", () =>
  inNewCompany({}, async (company) => {
    const checkers = [await colleague(company), await colleague(company)];
    const { id } = await createApproval({ ...change, reason: "New bank", requestedByUserId: company.actorUserId });
    const succeeded = async (attempts: Promise<unknown>[]) =>
      (await Promise.allSettled(attempts)).filter(({ status }) => status === "fulfilled").length;

    expect(await succeeded(checkers.map((approvedByUserId) => approveApproval({ id, approvedByUserId })))).toBe(1);
    const execute = (executorUserId: number) => consumeApprovedRequest({ ...change, approvalId: id, executorUserId });
    expect(await succeeded(checkers.map(execute))).toBe(1);
  }));

test("the queue shows what is asked for, but the database holds no bank number in the clear", () =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, { privileges: ["settings.manage", "banking.manage"] });
    expect((await ask("post", "/controls/approvals", { ...change, reason: "1234567" })).status).toBe(400);
    const { id } = (await ask("post", "/controls/approvals", { ...change, reason: "New bank" })).body;

    const [listed] = (await ask("get", "/controls/approvals")).body;
    expect(listed).toMatchObject({ id, payload, targetId: "3", requestedByProfile: { id: person.id } });
    const [stored] = await database.$queryRaw<{ payload_json: string }[]>`
      SELECT payload_json FROM control_approval WHERE id = ${id}`;
    expect(stored?.payload_json).not.toContain("5678");
    expect((await ask("post", `/controls/approvals/${id}/approve`)).status).toBe(400);
    expect((await ask("get", "/controls/approvals?status=approved")).body).toEqual([]);

    // As approvals of earlier versions were hashed.
    await database.$executeRaw`
      UPDATE control_approval SET payload_hash = ${payloadHash(payload)}, payload_hash_version = 1 WHERE id = ${id}`;
    const checker = await colleague(company);
    await approveApproval({ id, approvedByUserId: checker });
    await consumeApprovedRequest({ ...change, approvalId: id, executorUserId: checker });
  }));

test.each([
  [{ requesterUserId: 1, approverUserId: 2 }, null],
  [{ requesterUserId: null, approverUserId: 2 }, null],
  [{ requesterUserId: 1, approverUserId: "1" }, "MAKER_CHECKER_VIOLATION"],
  [{ requesterUserId: 1, approverUserId: null }, "APPROVER_ID_REQUIRED"],
  [{ requesterUserId: 1, approverUserId: 1, approvalMode: "automatic" as const }, null],
])("%o gives %s", (given, code) => {
  const check = () => assertDistinctApprover({ workflow: "quotation", ...given });
  if (code) expect(check).toThrow(expect.objectContaining({ status: 403, code }));
  else expect(check).not.toThrow();
});

async function colleague({ organizationId }: TestCompany): Promise<number> {
  const email = `${crypto.randomUUID()}@test.local`;
  return (await database.user.create({ data: { organizationId, email, name: "Colleague" } })).id;
}
