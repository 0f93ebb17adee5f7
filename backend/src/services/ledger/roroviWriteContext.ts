// What the ledger's guards must know of the work they check: on which client it runs, whether rows can be locked there, and
// whether a validated restore is replacing the company's records as a whole.
import { AsyncLocalStorage } from "node:async_hooks";
import { runBound } from "../../boundContext.js";
import type { AnyClient, TransactionClient } from "../../database.js";

type WriteContext = { client: AnyClient | null; transaction: boolean; validatedRestore: boolean };

const outside: WriteContext = { client: null, transaction: false, validatedRestore: false };
const storage = new AsyncLocalStorage<WriteContext>();
const current = () => storage.getStore() ?? outside;

export function runWithRoroviClient<Result>(client: AnyClient, work: () => Result): Result {
  const transaction = current().transaction && current().client === client;
  return runBound(storage, { ...current(), client, transaction }, work);
}

export function runWithRoroviTransaction<Result>(client: TransactionClient, work: () => Result): Result {
  return runBound(storage, { ...current(), client, transaction: true }, work);
}

/**
 * Every guard of the journals stands aside inside: for a restore whose data was checked as a whole, and for the purge of a book.
 * The database's own triggers do so only where the connection's variable `kelo_validated_backup_restore` is 1.
 */
export async function runWithValidatedRestore<Result>(work: () => Result): Promise<Awaited<Result>> {
  return await runBound(storage, { ...current(), validatedRestore: true }, work);
}

export function roroviClient<Fallback extends AnyClient>(fallback: Fallback): AnyClient {
  return current().client ?? fallback;
}

export function isRoroviTransaction(): boolean {
  return current().transaction;
}

export function isValidatedRestore(): boolean {
  return current().validatedRestore;
}
