// Puts around a database client the layers that every query passes, whichever service issues it.
import { AsyncLocalStorage } from "node:async_hooks";
import type { PrismaClient } from "../../../generated/prisma/client.js";
import { internal } from "../errors.js";
import {
  isRoroviTransaction,
  isValidatedRestore,
  roroviClient,
  runWithRoroviTransaction,
} from "../services/ledger/roroviWriteContext.js";
import { scopeBookQuery } from "./bookScoping.js";
import type { DatabaseClient, TransactionClient, TransactionOptions } from "./clientTypes.js";
import { dataModelOf, delegateName } from "./dataModel.js";
import { runPreparedQuery, transactionIdOf, transactionIdOfQuery } from "./prismaInternals.js";
import type { QueryArguments } from "./queryArguments.js";
import { createReadCaches } from "./readCaches.js";

type ModelQuery = {
  model: string;
  operation: string;
  args: QueryArguments;
  transactionId: string | null;
  run: (args: QueryArguments) => Promise<unknown>;
};

const writes = new Set(["create", "createMany", "update", "updateMany", "delete", "deleteMany", "upsert"]);

export function extendDatabaseClient(base: PrismaClient): DatabaseClient {
  const dataModel = dataModelOf(base);
  const caches = createReadCaches();
  /** True for everything inside a transaction of this client. */
  const inTransaction = new AsyncLocalStorage<boolean>();
  const openTransactions = new Map<string, TransactionClient>();

  const layered = base.$extends({
    query: {
      $allOperations(call) {
        const { model, operation, args, query: run } = call;
        if (!model) return run(args);
        const query = { model, operation, args, run, transactionId: transactionIdOfQuery(call) };
        if (inTransaction.getStore() || !caches.holds(model, operation)) return runQuery(query);
        return caches.read(model, args, () => runQuery(query));
      },
    },
  });

  async function runQuery(query: ModelQuery): Promise<unknown> {
    const { model, operation, run } = query;
    const isLedgerWrite = writes.has(operation) && (model === "JournalEntry" || model === "JournalLine");
    if (isLedgerWrite && !isValidatedRestore() && !query.transactionId) return inOwnTransaction(query);

    const args = scopeBookQuery(dataModel, model, operation, query.args);
    if (!writes.has(operation) || !caches.isChangedBy(model)) return run(args);
    caches.clear();
    return run(args).finally(caches.clear);
  }

  /** Journals are written under the locks of their entries, so that a write outside a transaction gets one of its own. */
  function inOwnTransaction({ model, operation, args }: ModelQuery): Promise<unknown> {
    const bound = roroviClient(client);
    const isBesideOpenOne = isRoroviTransaction() && [...openTransactions.values()].some((open) => open === bound);
    if (isBesideOpenOne) {
      throw internal(
        "Write journals with the client of the open transaction: beside it they would outlast its failure.",
      );
    }
    return client.$transaction((opened) => Reflect.get(Reflect.get(opened, delegateName(model)), operation)(args));
  }

  async function runTransaction(work: unknown, options?: TransactionOptions): Promise<unknown> {
    const run = async (opened: object) => {
      const id = transactionIdOf(opened);
      const transaction: TransactionClient = offer(opened, { $transaction: undefined });
      openTransactions.set(id, transaction);
      try {
        return await runWithRoroviTransaction(transaction, () =>
          typeof work === "function" ? work(transaction) : runInOrder(work, id),
        );
      } finally {
        openTransactions.delete(id);
      }
    };
    try {
      return await inTransaction.run(true, () => layered.$transaction(run, options));
    } finally {
      caches.clear();
    }
  }

  const client: DatabaseClient = offer(layered, { $transaction: runTransaction, clearKeloCache: caches.clear });
  return client;
}

async function runInOrder(queries: unknown, transactionId: string): Promise<unknown[]> {
  const results = [];
  for (const query of Array.isArray(queries) ? queries : [queries]) {
    results.push(await runPreparedQuery(query, transactionId));
  }
  return results;
}

/** The client with properties of our own, and without those that lead around the layers. */
function offer(client: object, own: Record<string, unknown>) {
  const properties: Record<PropertyKey, unknown> = { $parent: undefined, $extends: undefined, $on: undefined, ...own };
  return new Proxy(Object.create(null), {
    get: (_target, name) => (Object.hasOwn(properties, name) ? properties[name] : Reflect.get(client, name)),
    has: (_target, name) => (Object.hasOwn(properties, name) ? properties[name] !== undefined : name in client),
  });
}
