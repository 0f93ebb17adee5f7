// The one way to the data. `database` is the client of the present request or job, whatever company's server it speaks to.
import { AsyncLocalStorage } from "node:async_hooks";
import { PrismaMariaDb } from "@prisma/adapter-mariadb";
import { type Prisma, PrismaClient } from "../../generated/prisma/client.js";
import { errorMessage } from "./errors.js";
import { logger } from "./logging.js";

export type DatabaseClient = PrismaClient;
/** What a transaction's callback receives: the same models, but no transaction of its own. */
export type TransactionClient = Prisma.TransactionClient;
export type AnyClient = DatabaseClient | TransactionClient;

type Binding = { client: AnyClient; tenantSlug: string | null };

const activeBinding = new AsyncLocalStorage<Binding>();
let processClient: DatabaseClient | undefined;

/** Every property is looked up on the active client at that moment, so services need not be handed one. */
export const database: DatabaseClient = new Proxy({} as DatabaseClient, {
  get(_target, property) {
    const client = getActiveClient();
    const value = Reflect.get(client, property);
    return typeof value === "function" ? value.bind(client) : value;
  },
});

export function getActiveClient(): AnyClient {
  return activeBinding.getStore()?.client ?? getControlPlaneClient();
}

/** The process's own client; in the hosted service its database holds the registry of companies. */
export function getControlPlaneClient(): DatabaseClient {
  processClient ??= createBaseClient(process.env.DATABASE_URL ?? "");
  return processClient;
}

export function getActiveTenantSlug(): string | null {
  return activeBinding.getStore()?.tenantSlug ?? null;
}

export function isInTransaction(): boolean {
  const client = activeBinding.getStore()?.client;
  // A transaction has savepoints under the same name, but no connection to open or close.
  return client !== undefined && !("$connect" in client);
}

/** Runs the work with another client in force. The slug is not inherited: pass it on where lines and keys need it. */
export function runWithClient<Result>(
  client: AnyClient | null | undefined,
  work: () => Result,
  { tenantSlug = null }: { tenantSlug?: string | null } = {},
): Result {
  return activeBinding.run({ client: client ?? getControlPlaneClient(), tenantSlug }, work);
}

export async function disconnectDatabase(): Promise<void> {
  try {
    await processClient?.$disconnect();
  } catch (error) {
    logger.warn("Database disconnect failed", { message: errorMessage(error) });
  }
}

export function createBaseClient(databaseUrl: string): DatabaseClient {
  const url = new URL(databaseUrl);
  const adapter = new PrismaMariaDb({
    host: url.hostname.replace(/^\[|\]$/g, ""),
    port: Number(url.port || 3306),
    user: decodeURIComponent(url.username),
    password: decodeURIComponent(url.password),
    database: decodeURIComponent(url.pathname.slice(1)),
    connectionLimit: Number(url.searchParams.get("connection_limit") ?? 10),
    // Tables that only SQL reaches keep their times in UTC.
    initSql: "SET time_zone = '+00:00'",
    // Without TLS the server's public key must be asked for, or no account can sign in.
    allowPublicKeyRetrieval: true,
  });
  return new PrismaClient({ adapter, errorFormat: "minimal", transactionOptions: { maxWait: 5000, timeout: 15000 } });
}
