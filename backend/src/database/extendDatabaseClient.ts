// Puts around a database client the layers that every query passes, whichever service issues it.
import { AsyncLocalStorage } from "node:async_hooks";
import { Prisma, type PrismaClient } from "../../../generated/prisma/client.js";
import { internal } from "../errors.js";
import { buildPiiStorage } from "../services/frame/piiStorage.js";
import {
  assertJournalLineMutationAllowed,
  assertNoIndirectRoroviWrites,
} from "../services/ledger/journalImmutability.js";
import { isValidatedRestore } from "../services/ledger/roroviWriteContext.js";
import { scopeBookQuery } from "./bookScoping.js";
import type { DatabaseClient, TransactionClient, TransactionOptions } from "./clientTypes.js";
import { databaseGuard } from "./databaseAssurance.js";
import { dataModelOf, delegateName } from "./dataModel.js";
import { guardJournalEntryWrite } from "./journalGuards.js";
import { createJournalEntry } from "./journalLineInsert.js";
import { managedSchemaQueries } from "./managedSchema.js";
import { runPreparedQuery, transactionIdOf, transactionIdOfQuery } from "./prismaInternals.js";
import { asList, type QueryArguments } from "./queryArguments.js";
import { createReadCaches } from "./readCaches.js";
import { createUndoneTransactions } from "./undoneTransactions.js";

/**
 * A query on its way through the checks. What is passed to run replaces args, so a check hands on
 * its result by calling run with it.
 */
type ModelQuery = {
  model: string;
  operation: string;
  args: QueryArguments;
  transactionId: string | null;
  run: (args: QueryArguments) => Promise<unknown>;
};

/**
 * runQuery takes an operation that is missing here for a read: it is scoped and sent, without
 * journal checks and without clearing the caches.
 */
const writes = new Set(["create", "createMany", "update", "updateMany", "delete", "deleteMany", "upsert"]);

export function extendDatabaseClient(base: PrismaClient): DatabaseClient {
  const dataModel = dataModelOf(base);
  const caches = createReadCaches();
  const personalData = buildPiiStorage(dataModel);
  const assureDatabase = databaseGuard(base);
  const isMadeByMigration = managedSchemaQueries(base);
  const openTransactions = new Map<string, TransactionClient>();
  const undone = createUndoneTransactions();
  /** Present for everything inside a transaction of this client; without an id before it begins and after it ends. */
  const inTransaction = new AsyncLocalStorage<{ id?: string }>();

  const layered = base.$extends({
    query: {
      $allOperations(call) {
        const { model, operation, args } = call;
        const transactionId = transactionIdOfQuery(call);
        // The innermost step, the one that reaches Prisma. It carries the transaction's id so that
        // undone can tie the query's outcome to that transaction.
        const send = (stored: typeof args) => undone.runQuery(transactionId, () => call.query(stored));
        if (!model) return runRaw(operation, args, send);
        // Runs after scoping and the journal guards, which therefore see the arguments before
        // personalData changes them for storage.
        const run = (checked: QueryArguments) =>
          personalData.run(model, operation, checked, (stored) => whenAssured(() => send(stored)));
        const query = { model, operation, args, run, transactionId };
        // Inside a transaction the caches are passed by: it must see its own writes, and what it
        // reads may still be rolled back and must not be kept for others.
        if (inTransaction.getStore() || !caches.holds(model, operation)) return runQuery(query);
        return caches.read(model, args, () => runQuery(query));
      },
    },
  });

  /** The check that comes before a transaction holds for everything inside. */
  async function whenAssured<Result>(work: () => Promise<Result>): Promise<Result> {
    // The guard answers undefined while its last proof holds, and then nothing is awaited.
    const check = inTransaction.getStore() ? undefined : assureDatabase();
    if (check) await check;
    return work();
  }

  async function runRaw(operation: string, args: unknown, send: (args: unknown) => Promise<unknown>): Promise<unknown> {
    const changes = operation === "$executeRaw" || operation === "$executeRawUnsafe";
    // Such a statement is not sent. The caller gets 0, the answer of a statement that changed no
    // rows.
    if (changes && (await isMadeByMigration(statementOf(args)))) return 0;
    return whenAssured(() => send(withListsAsText(args)));
  }

  async function runQuery(query: ModelQuery): Promise<unknown> {
    const { model, operation, run } = query;
    // Scoping waits until it is called, because a journal write outside a transaction is sent
    // through these layers a second time and is scoped there.
    const scoped = () => scopeBookQuery(dataModel, model, operation, query.args);
    if (!writes.has(operation)) return run(scoped());
    // A validated restore skips the journal checks and the search for nested journal writes, but
    // is still scoped and still clears the caches.
    if (!isValidatedRestore()) {
      if (model === "JournalEntry" || model === "JournalLine") return writeJournal(query, scoped);
      assertNoIndirectRoroviWrites(dataModel, model, query.args);
    }
    if (!caches.isChangedBy(model)) return run(scoped());
    caches.clear();
    // Cleared a second time, since a read during the write may have stored the old state again.
    // This happens after a failure too.
    return run(scoped()).finally(caches.clear);
  }

  async function writeJournal(query: ModelQuery, scoped: () => QueryArguments): Promise<unknown> {
    const { model, operation, args, run, transactionId } = query;
    const transaction = openTransactions.get(transactionId ?? "");
    // Checks hold under the locks of the entries alone, so that a write outside a transaction gets one of its own.
    if (!transaction) {
      // An id here, with no open transaction found for the query, means that the outer client was
      // used inside a transaction's work.
      if (inTransaction.getStore()?.id) {
        throw internal(
          "Write journals with the client of the open transaction: beside it they would outlast its failure.",
        );
      }
      // Passes on the original arguments. The opened client leads back through the layers, now
      // with a transaction id, and so to the guards below.
      return client.$transaction((opened) => Reflect.get(delegateOf(opened, model), operation)(args));
    }
    if (operation === "upsert") return upsertJournal(delegateOf(transaction, model), args);
    const guard = model === "JournalEntry" ? guardJournalEntryWrite : assertJournalLineMutationAllowed;
    // The guard works with the transaction's client, so that its reads and locks belong to the
    // same transaction as the write that follows.
    const guarded = await guard(transaction, dataModel, operation, scoped());
    return model === "JournalEntry" && operation === "create"
      ? createJournalEntry(transaction, guarded, run)
      : run(guarded);
  }

  // Takes a function or a list of prepared queries. The object current is shared with the code
  // inside, which is how that code sees the id appear and go.
  async function runTransaction(work: unknown, options?: TransactionOptions): Promise<unknown> {
    const current: { id?: string } = {};
    const run = async (opened: object) => {
      const id = transactionIdOf(opened);
      const transaction: TransactionClient = offer(opened, { $transaction: undefined });
      openTransactions.set(id, transaction);
      current.id = id;
      try {
        const result = await (typeof work === "function" ? work(transaction) : runInOrder(work, id));
        // Still within Prisma's callback, so an error thrown here makes the transaction roll back
        // instead of committing, even if the work caught an earlier failure itself.
        undone.assertStanding(id);
        return result;
      } finally {
        undone.forget(id);
        openTransactions.delete(id);
        current.id = undefined;
      }
    };
    // Has to come before inTransaction.run, since whenAssured skips the check for whatever runs
    // inside.
    await whenAssured(async () => undefined);
    try {
      return await inTransaction.run(current, () => layered.$transaction(run, options));
    } finally {
      // Writes inside clear the caches before they are committed, and until then others may have
      // read and stored the old state.
      caches.clear();
    }
  }

  const client: DatabaseClient = offer(layered, { $transaction: runTransaction, clearKeloCache: caches.clear });
  return client;
}

function statementOf(args: unknown): string {
  return args instanceof Prisma.Sql ? args.sql : String(asList(args)[0]);
}

/** In raw SQL the driver would spell out a list as several values, and a request could so change what the statement does. */
function withListsAsText(args: unknown): unknown {
  // The list [1, 2] goes out as the one text "[1,2]"; values that are no lists stay as they are.
  const asText = (value: unknown) => (Array.isArray(value) ? JSON.stringify(value) : value);
  if (Array.isArray(args)) return args.map(asText);
  return args instanceof Prisma.Sql ? new Prisma.Sql(args.strings, args.values.map(asText)) : args;
}

/** Goes on as the creation or the update that it is, each with its own checks, so that neither can pass for the other. */
async function upsertJournal(delegate: object, { where, create, update, ...result }: QueryArguments) {
  // Asks for the id alone, since just the existence matters. What is left in result, such as
  // select or include, goes on to the chosen operation.
  const existing = await Reflect.get(delegate, "findUnique")({ where, select: { id: true } });
  return existing
    ? Reflect.get(delegate, "update")({ where, data: update, ...result })
    : Reflect.get(delegate, "create")({ data: create, ...result });
}

async function runInOrder(queries: unknown, transactionId: string): Promise<unknown[]> {
  const results = [];
  // One after another, in the order given, so that a later query finds what an earlier one wrote,
  // and the first failure stops the rest.
  for (const query of Array.isArray(queries) ? queries : [queries]) {
    results.push(await runPreparedQuery(query, transactionId));
  }
  return results;
}

function delegateOf(client: object, model: string): object {
  return Reflect.get(client, delegateName(model));
}

/** The client with properties of our own, and without those that lead around the layers. */
function offer(client: object, own: Record<string, unknown>) {
  // A name listed with undefined counts as present, so get answers undefined without asking the
  // client. Being spread last, own wins over the names before it.
  const properties: Record<PropertyKey, unknown> = { $parent: undefined, $extends: undefined, $on: undefined, ...own };
  return new Proxy(Object.create(null), {
    get(_target, name) {
      // Kept, since every query asks for its model, and Prisma looks it up through several layers.
      if (!Object.hasOwn(properties, name)) properties[name] = Reflect.get(client, name);
      return properties[name];
    },
    // Agrees with get: a hidden name is reported as absent although the client has it.
    has: (_target, name) => (name in properties ? properties[name] !== undefined : name in client),
  });
}
