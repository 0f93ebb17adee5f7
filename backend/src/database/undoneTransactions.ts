// To end a deadlock, the database undoes one of the two transactions and tells it so once. Whatever that transaction writes
// afterwards would be stored at once and by itself: so it is refused, even where somebody has swallowed the failure.
import { field } from "../errors.js";

export function createUndoneTransactions() {
  const failures = new Map<string, unknown>();
  const assertStanding = (id: string) => {
    if (failures.has(id)) throw failures.get(id);
  };
  return {
    async runQuery<Result>(transactionId: string | null, query: () => Promise<Result>): Promise<Result> {
      if (transactionId === null) return query();
      assertStanding(transactionId);
      try {
        return await query();
      } catch (error) {
        if (isDeadlock(error)) failures.set(transactionId, error);
        throw error;
      }
    },
    /** Before its end, which would otherwise report success. */
    assertStanding,
    forget: (transactionId: string) => failures.delete(transactionId),
  };
}

export function isDeadlock(error: unknown): boolean {
  return field(error, "code") === "P2034" || /Code: `1213`/.test(String(field(error, "message")));
}
