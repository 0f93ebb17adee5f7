// Values that belong to one request or job and follow all its asynchronous work: its client, its book, its ledger writes.
import type { AsyncLocalStorage } from "node:async_hooks";
import { field } from "./errors.js";

/**
 * Runs the work with the value bound. A query starts only once someone waits for it, and that may be outside, where another
 * book is selected or none: so a query that the work returns is started here.
 */
export function runBound<Value, Result>(storage: AsyncLocalStorage<Value>, value: Value, work: () => Result): Result {
  return storage.run(value, () => {
    const result = work();
    if (isPreparedQuery(result)) result.catch(() => undefined);
    return result;
  });
}

/** Its failure is not lost: whoever waits for the same query gets it. */
function isPreparedQuery(value: unknown): value is Promise<unknown> {
  return field(value, Symbol.toStringTag) === "PrismaPromise";
}
