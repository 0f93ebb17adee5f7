// Four eyes: whoever asks for something cannot approve it.
import { forbidden } from "../../errors.js";

export function assertDistinctApprover(given: {
  requesterUserId: unknown;
  approverUserId: unknown;
  /** How the refusal names what was to be approved, such as "payment-run". */
  workflow?: string;
  /** A document below the company's threshold is approved by no person at all. */
  approvalMode?: "manual" | "automatic";
}): void {
  const { workflow = "transaction", approvalMode = "manual" } = given;
  if (approvalMode === "automatic") return;
  const approverUserId = Number(given.approverUserId);
  const requesterUserId = Number(given.requesterUserId);
  if (!(approverUserId > 0)) {
    throw forbidden(`A verified approver is required for this ${workflow}`, {
      ...{ code: "APPROVER_ID_REQUIRED", details: { workflow } },
    });
  }
  if (requesterUserId > 0 && requesterUserId === approverUserId) {
    throw forbidden(`The ${workflow} requester cannot approve their own request`, {
      ...{ code: "MAKER_CHECKER_VIOLATION", details: { workflow, requesterUserId, approverUserId } },
    });
  }
}
