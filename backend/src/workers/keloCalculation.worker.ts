// The calculations that take long, on a thread of their own. Each module is loaded when its first task comes.
import { parentPort } from "node:worker_threads";
import type { ReportRow } from "../kelo/report-preparation.js";
import type { MatchCandidate, MatchOptions, StatementLine } from "../services/banking/bankMatchingEngine.service.js";
import { answerRequests } from "../services/frame/workerThread.js";

/**
 * Each task imports the module that does its work, passes the payload on and answers with that
 * module's result; the handlers share no state. A thread that only groups report rows therefore
 * never loads the matching engine through its handler. The types imported at the top do not load
 * those modules, since they are gone once compiled.
 */
type BankReview = { lines: StatementLine[]; candidates: MatchCandidate[]; options: MatchOptions };

answerRequests(parentPort, {
  async "bank-review"({ lines, candidates, options }: BankReview) {
    const { suggestMatches } = await import("../services/banking/bankMatchingEngine.service.js");
    // `reviewOnly` stands after the caller's options, so a caller that passes false still gets
    // true.
    return suggestMatches(lines, candidates, { ...options, reviewOnly: true });
  },
  async "report-groups"({ rows, types }: { rows: ReportRow[]; types: string[] }) {
    const { groupByType } = await import("../kelo/report-preparation.js");
    return groupByType(rows, types);
  },
  async "schedule-production"({ amount, units, totalUnits }: { amount: string; units: string[]; totalUnits: string }) {
    const { production } = await import("../kelo/schedule-rules.js");
    return production(amount, units, totalUnits);
  },
});
