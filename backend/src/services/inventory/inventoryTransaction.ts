// Runs work in one transaction, and again from its beginning when another's locks got in its way.
import type { TransactionOptions } from "../../database/clientTypes.js";
import { type DatabaseClient, database, type TransactionClient } from "../../database.js";
import { conflict, errorMessage, field } from "../../errors.js";

const lockConflicts = new Set(["P2034", "1213", "1205", "40001", "ER_LOCK_DEADLOCK", "ER_LOCK_WAIT_TIMEOUT"]);

/** Whatever the work does outside its transaction would happen again with each attempt: it must do nothing there. */
export async function runInventoryTransaction<Result>(
  work: (transaction: TransactionClient) => Promise<Result>,
  options: { client?: DatabaseClient; maxAttempts?: number; transactionOptions?: TransactionOptions } = {},
): Promise<Result> {
  const { client = database, transactionOptions } = options;
  const attempts = Math.max(1, Math.trunc(options.maxAttempts ?? 3));
  let lastFailure: unknown;
  for (let attempt = 1; attempt <= attempts; attempt += 1) {
    try {
      return await client.$transaction(work, transactionOptions);
    } catch (error) {
      if (!isRetryableInventoryConflict(error)) throw error;
      lastFailure = error;
    }
  }
  throw conflict("Inventory changed concurrently. Retry the request.", {
    code: "INVENTORY_WRITE_CONFLICT",
    details: { attempts },
    cause: lastFailure,
  });
}

/** A refusal is never one: it would be the same the next time. */
export function isRetryableInventoryConflict(error: unknown): boolean {
  if (Number.isInteger(Number(field(error, "status") ?? field(error, "statusCode") ?? Number.NaN))) return false;
  const code = field(error, "code") ?? field(error, "errno") ?? field(error, "sqlState");
  return (
    lockConflicts.has(String(code).toUpperCase()) ||
    /\b(deadlock|serialization failure|write conflict|lock wait timeout)\b/i.test(errorMessage(error))
  );
}
