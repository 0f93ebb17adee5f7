// The database client as services see it.
import type { Prisma, PrismaClient } from "../../../generated/prisma/client.js";

/** What a transaction's callback receives: the same models, but no transaction of its own. */
export type TransactionClient = Omit<Prisma.TransactionClient, "$transaction">;

export type DatabaseClient = Omit<PrismaClient, "$extends" | "$on" | "$transaction"> & {
  /** Everything that the callback writes with its transaction client is there in the end, or nothing is. */
  $transaction<Result>(
    work: (transaction: TransactionClient) => Promise<Result>,
    options?: TransactionOptions,
  ): Promise<Result>;
  /** The same for queries that are given without being awaited. */
  $transaction<Queries extends Prisma.PrismaPromise<unknown>[]>(
    queries: [...Queries],
    options?: TransactionOptions,
  ): Promise<{ [Index in keyof Queries]: Awaited<Queries[Index]> }>;
  /** For whoever replaces data behind the client's back, as a restore does. */
  clearKeloCache(): void;
};

export type AnyClient = DatabaseClient | TransactionClient;

export type TransactionOptions = {
  /** Milliseconds to wait for a connection. */
  maxWait?: number;
  /** Milliseconds after which the transaction is undone. */
  timeout?: number;
  isolationLevel?: Prisma.TransactionIsolationLevel;
};
