// For services that take part in a caller's transaction where there is one, and need one of their own where there is none.
import type { TransactionOptions } from "./database/clientTypes.js";
import {
  type AnyClient,
  type DatabaseClient,
  database,
  getActiveClient,
  getActiveTenantSlug,
  runWithClient,
  type TransactionClient,
} from "./database.js";

export function inTransaction<Result>(
  client: AnyClient,
  work: (transaction: TransactionClient) => Promise<Result>,
  /** For a transaction of its own: the caller's is as it is. */
  options?: TransactionOptions,
): Promise<Result> {
  const active = client === database ? getActiveClient() : client;
  return canOpenTransaction(active) ? active.$transaction(work, options) : work(active);
}

/** False for the client of an open transaction: it cannot hold another. */
export function canOpenTransaction(client: AnyClient): client is DatabaseClient {
  return "$transaction" in client;
}

/** The transaction of the present request or job: every service that the work calls writes through it, unasked. */
export function inActiveTransaction<Result>(
  work: (transaction: TransactionClient) => Promise<Result>,
): Promise<Result> {
  const tenantSlug = getActiveTenantSlug();
  return inTransaction(database, (transaction) => runWithClient(transaction, () => work(transaction), { tenantSlug }));
}
