// Whether a validated restore is replacing the records of a company as a whole: the guards of the journals then stand aside.
import { AsyncLocalStorage } from "node:async_hooks";
import { runBound } from "../../boundContext.js";

const storage = new AsyncLocalStorage<boolean>();

/**
 * For a restore whose data was checked before it is written, and for the purge of a book. The database's own triggers stand
 * aside only where the connection's variable `kelo_validated_backup_restore` is 1.
 */
export async function runWithValidatedRestore<Result>(work: () => Result): Promise<Awaited<Result>> {
  return await runBound(storage, true, work);
}

export function isValidatedRestore(): boolean {
  return storage.getStore() === true;
}
