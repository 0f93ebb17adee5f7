// What the layers must know of a query and Prisma does not say in public. A test fails should a new version say it otherwise.
import { field } from "../errors.js";

/** The id of the transaction that an intercepted query really runs in, whatever its caller believes. */
export function transactionIdOfQuery(intercepted: unknown): string | null {
  const id = field(field(field(intercepted, "__internalParams"), "transaction"), "id");
  return typeof id === "string" ? id : null;
}

/** Runs a prepared query, which was made with any client, inside an open transaction. */
export function runPreparedQuery(query: unknown, transactionId: string): unknown {
  const start = field(query, "requestTransaction");
  if (typeof start !== "function")
    throw new TypeError("A transaction takes a callback, or queries that are not awaited.");
  return Reflect.apply(start, query, [{ kind: "itx", id: transactionId }]);
}

/** The id under which the queries of a transaction client name their transaction. */
export function transactionIdOf(client: unknown): string {
  const id = field(field(client, Symbol.for("prisma.client.transaction.scope_context")), "txId");
  if (typeof id !== "string") throw new Error("The transaction client does not tell its transaction.");
  return id;
}

/** The text of the data model that the generated client was written for. */
export function dataModelTextOf(client: unknown): string {
  const text = field(field(client, "_engineConfig"), "inlineSchema");
  if (typeof text !== "string") throw new Error("The database client does not tell its data model.");
  return text;
}
