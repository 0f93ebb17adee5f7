// For the services of accounts, which all join the transaction that is open already.
import { type AnyClient, getActiveClient, type TransactionClient } from "../../database.js";
import { inTransaction } from "../../inTransaction.js";

export function withLocalUserTransaction<Result>(
  work: (transaction: TransactionClient) => Promise<Result>,
  client: AnyClient = getActiveClient(),
): Promise<Result> {
  return inTransaction(client, work);
}
