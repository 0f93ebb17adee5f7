// The list of unusual journals, what became of them, and the rules that put them there.
import { recordOf } from "../../../../lib/isRecord.js";
import { text } from "../../services/contacts/crmCore.service.js";
import * as anomalies from "../../services/controls/anomalyDetection.service.js";
import { answer, idParam } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Reads go straight to the anomaly service, while a decision on an exception and a change of the
 * policy run through audited. Both describe more after a success than after a failure, because
 * some of it is known or true only then.
 */
const area = "compliance";

export const listExceptions = answer("Load transaction exceptions failed", ({ query }) =>
  anomalies.listExceptions({ status: query.status }),
);

export const getException = answer("Load transaction exception failed", (request) =>
  anomalies.getException({ exceptionId: idParam(request) }),
);

export const updateDisposition = answer("Update transaction exception failed", (request) => {
  // Runs before audited starts, so a request that ends here with an error leaves no event.
  const exceptionId = idParam(request);
  const { status, notes } = recordOf(request.body);
  return audited(
    request,
    {
      ...{ area, action: "dispositionTransactionException" },
      // The requested status is recorded only once the work succeeded; a failed attempt names just
      // the exception.
      describe: (changed) =>
        changed
          ? { entityType: "transactionException", entityId: exceptionId, details: { id: exceptionId, status } }
          : { details: { id: exceptionId } },
    },
    async () =>
      anomalies.updateDisposition({
        ...{ exceptionId, status, notes: text(notes, 4000), dispositionByUserId: request.authUserId ?? null },
      }),
  );
});

export const getPolicy = answer("Load anomaly policy failed", () => anomalies.getPolicy());

export const updatePolicy = answer("Update anomaly policy failed", (request) => {
  // The policy that changes is always that of the selected book.
  const { legalEntityId: _ignored, ...policy } = recordOf(request.body);
  return audited(
    request,
    {
      ...{ area, action: "updateAnomalyPolicy" },
      // The entity is the book that the service reports back, as the one given in the body was
      // dropped above. A failed change names no entity.
      describe: (changed) =>
        changed ? { entityType: "anomalyPolicy", entityId: changed.legalEntityId, details: changed } : {},
    },
    () => anomalies.updatePolicy(policy),
  );
});
