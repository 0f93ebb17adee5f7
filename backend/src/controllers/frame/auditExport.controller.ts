// Hands the posted journals of a period to an auditor.
import { logEvent } from "../../services/frame/audit.service.js";
import * as auditExport from "../../services/frame/auditExport.service.js";
import { actorMeta, answer, queryText } from "../_http.js";

export const exportJournalPopulation = answer(
  "Export journal population failed",
  async (request) => {
    const fromDate = queryText(request, "fromDate");
    const toDate = queryText(request, "toDate");
    const generatedByUserId = request.authUserId ?? null;
    const population = await auditExport.exportJournalPopulation({ fromDate, toDate, generatedByUserId });
    const { rowCount, sha256 } = population.manifest;
    const details = { fromDate, toDate, rowCount, sha256 };
    void logEvent({ area: "compliance", action: "exportJournalPopulation", details, ...actorMeta(request) });
    return population;
  },
  { defaultStatus: 400 },
);
