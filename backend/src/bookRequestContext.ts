// Which company's records the present request or job may touch. Held beside the work, never process-wide: two people can
// work in different books at the same moment.
import { AsyncLocalStorage } from "node:async_hooks";
import { runBound } from "./boundContext.js";

export type RequestBookScope = {
  /** Null while the company has no primary book yet; absent where a job works for a company alone. */
  bookId?: number | null;
  legalEntityId: number;
  rootLegalEntityId?: number;
};

const storage = new AsyncLocalStorage<RequestBookScope | null>();

export const bookRequestContext = {
  current: (): RequestBookScope | null => storage.getStore() ?? null,
  run: <Result>(scope: RequestBookScope, work: () => Result): Result => runBound(storage, scope, work),
  /** For whole-company reads and upkeep across books: nothing inside is confined to a book. */
  withoutScope: <Result>(work: () => Result): Result => runBound(storage, null, work),
};
