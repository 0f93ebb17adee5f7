// The revaluation of open foreign invoices and bills, over HTTP.
import { recordOf } from "../../../../lib/isRecord.js";
import { previewRevaluation } from "../../services/ledger/fxRevaluation.service.js";
import { postRevaluation } from "../../services/ledger/fxRevaluationPosting.service.js";
import { answer } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Previews a foreign currency revaluation or posts it. The preview takes its day from the query
 * and only asks the service, while posting takes it from the body and runs inside audited.
 */
export const previewFxRevaluation = answer("Preview FX revaluation failed", (request) =>
  previewRevaluation({ asOf: request.query.asOf }),
);

export const postFxRevaluation = answer("Post FX revaluation failed", (request) => {
  const { asOf } = recordOf(request.body);
  return audited(
    request,
    {
      area: "gl",
      action: "postFxRevaluation",
      // The details grow with the outcome: the day alone without a result, then the posted flag,
      // and the journal's id and net adjustment only if something was posted.
      describe: (result) => ({
        details: {
          asOf,
          ...(result && { posted: result.posted }),
          ...(result?.posted && { journalId: result.journal.id, netAdjustment: result.netAdjustment }),
        },
      }),
    },
    () => postRevaluation({ asOf, actorUserId: request.authUserId }),
  );
});
