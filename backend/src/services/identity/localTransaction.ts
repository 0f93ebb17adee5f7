// Opens a transaction, or joins the one already open: a transaction cannot hold another.
import { type AnyClient, type DatabaseClient, getActiveClient, type TransactionClient } from "../../database.js";

export function withLocalUserTransaction<Result>(
  work: (transaction: TransactionClient) => Promise<Result>,
  client: AnyClient = getActiveClient(),
): Promise<Result> {
  return canOpenTransaction(client) ? client.$transaction(work) : work(client);
}

/** False for the client of an open transaction. */
export function canOpenTransaction(client: AnyClient): client is DatabaseClient {
  return "$transaction" in client;
}
