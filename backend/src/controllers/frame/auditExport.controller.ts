// Hands the posted journals of a period to an auditor.
import * as auditExport from "../../services/frame/auditExport.service.js";
import { answer, queryText } from "../_http.js";
import { recordEvent } from "../audited.js";

/**
 * Passes the period and the asker to the service, then records an event with the row count and
 * hash from the manifest, by which an export can be matched with the trail later. The event does
 * not hold up the answer.
 */
export const exportJournalPopulation = answer(
  "Export journal population failed",
  async (request) => {
    const fromDate = queryText(request, "fromDate");
    const toDate = queryText(request, "toDate");
    const generatedByUserId = request.authUserId ?? null;
    const population = await auditExport.exportJournalPopulation({ fromDate, toDate, generatedByUserId });
    const { rowCount, sha256 } = population.manifest;
    const details = { fromDate, toDate, rowCount, sha256 };
    recordEvent(request, { area: "compliance", action: "exportJournalPopulation", details });
    return population;
  },
  { defaultStatus: 400 },
);
