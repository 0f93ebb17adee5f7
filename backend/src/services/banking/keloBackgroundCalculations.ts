// Reviews of bank matches: a small one at once, a large one on a worker, so that the server goes on answering meanwhile.
import { runKeloTask } from "../frame/keloWorkerPool.js";
import {
  MAX_REVIEW_PAIRS,
  type MatchCandidate,
  type MatchOptions,
  type MatchSuggestion,
  type StatementLine,
  suggestMatches,
} from "./bankMatchingEngine.service.js";

const pairsWorthAWorker = 5000;

export async function reviewBankMatches(
  lines: readonly StatementLine[],
  candidates: readonly MatchCandidate[],
  options: Omit<MatchOptions, "reviewOnly">,
  { signal }: { signal?: AbortSignal } = {},
): Promise<MatchSuggestion[]> {
  signal?.throwIfAborted();
  const pairs = lines.length * candidates.length;
  // Too many are refused by the engine itself, before a worker is troubled with them.
  if (pairs < pairsWorthAWorker || pairs > MAX_REVIEW_PAIRS) {
    return suggestMatches(lines, candidates, { ...options, reviewOnly: true });
  }
  return runKeloTask("bank-review", { lines, candidates, options }, { signal });
}
