// The queue of sensitive actions that wait for a second person.
import { recordOf } from "../../../../lib/isRecord.js";
import { getActiveClient } from "../../database.js";
import * as approvals from "../../services/controls/approval.service.js";
import { enrichActors } from "../../services/identity/accountProfile.service.js";
import { answer, queryText } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Lists, creates and approves requests for sensitive actions. Who requests or approves is taken
 * from the signed-in user and not from the body, and both of these steps leave an event through
 * audited.
 */
const area = "controls";

export const listApprovals = answer("Load approvals failed", async (request) => {
  // Without a limit in the query, Number(undefined) hands NaN to the service.
  const rows = await approvals.listApprovals({
    status: queryText(request, "status"),
    limit: Number(queryText(request, "limit")),
    actorUserId: request.authUserId,
  });
  const people = ["requestedByUserId", "approvedByUserId"];
  // The profiles of the two people are an extra: if they cannot be loaded, the plain rows are
  // still the answer.
  return enrichActors(rows, getActiveClient(), request.authUserId, people).catch(() => rows);
});

export const createApproval = answer("Create approval failed", (request) => {
  const { actionKey, targetType, targetId, payload, reason } = recordOf(request.body);
  return audited(
    request,
    {
      ...{ area, action: "createApproval" },
      // After a failure created is undefined, and so are the details given here. A request without
      // a target id is logged with null.
      describe: (created) => ({
        details: created && { id: created.id, actionKey, targetType, targetId: targetId ?? null },
      }),
    },
    () =>
      approvals.createApproval({
        ...{ actionKey, targetType, targetId, payload, reason, requestedByUserId: request.authUserId },
      }),
  );
});

export const approveApproval = answer("Approve request failed", (request) => {
  const { id } = request.params;
  return audited(request, { area, action: "approveRequest", describe: () => ({ details: { id } }) }, () =>
    approvals.approveApproval({ id, approvedByUserId: request.authUserId }),
  );
});
