// What one exchange of contacts with Google may take: a minute, and 16 MiB of answers. Two run at once, further ones are refused.
import { AsyncLocalStorage } from "node:async_hooks";
import { conflict, serviceUnavailable } from "../../errors.js";

type SyncBudget = { deadline: number; bytes: number; exhausted: boolean };

export const MAX_GOOGLE_RESPONSE_BYTES = 8 * 1024 * 1024;
export const MAX_SYNC_RESPONSE_BYTES = 16 * 1024 * 1024;
const syncMilliseconds = 60_000;
const mostAtOnce = 2;

const budgets = new AsyncLocalStorage<SyncBudget>();
let running = 0;

/** Gives each call a budget that follows all of its work. */
export function boundedSync<Request, Result>(
  synchronize: (request: Request) => Promise<Result>,
): (request: Request) => Promise<Result> {
  return async (request) => {
    if (running >= mostAtOnce) {
      throw serviceUnavailable("Google synchronization is busy. Retry shortly.", { code: "GOOGLE_CONTACTS_BUSY" });
    }
    running += 1;
    try {
      const budget = { deadline: Date.now() + syncMilliseconds, bytes: 0, exhausted: false };
      return await budgets.run(budget, () => synchronize(request));
    } finally {
      running -= 1;
    }
  };
}

/** Outside an exchange there is nothing to run out. */
export function syncExhausted(): boolean {
  const budget = budgets.getStore();
  return budget !== undefined && (budget.exhausted || Date.now() >= budget.deadline);
}

export function millisecondsLeft(most: number): number {
  const budget = budgets.getStore();
  return budget ? Math.min(most, Math.max(1, budget.deadline - Date.now())) : most;
}

/** Counts what an answer has brought, of which `ofAnswer` bytes in all by now. */
export function spendBytes(bytes: number, ofAnswer: number): void {
  const budget = budgets.getStore();
  if (budget) budget.bytes += bytes;
  if (ofAnswer <= MAX_GOOGLE_RESPONSE_BYTES && (budget?.bytes ?? 0) <= MAX_SYNC_RESPONSE_BYTES) return;
  if (budget) budget.exhausted = true;
  throw budgetError("GOOGLE_CONTACTS_RESPONSE_TOO_LARGE");
}

export function budgetError(code = "GOOGLE_CONTACTS_SYNC_DEADLINE") {
  return conflict("Google synchronization reached its work limit. Review the partial result and run another sync.", {
    code,
  });
}
