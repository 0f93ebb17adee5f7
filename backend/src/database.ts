// The one way to the data. `database` is the client of the present request or job, whatever company's server it speaks to.
import { AsyncLocalStorage } from "node:async_hooks";
import type { Request } from "express";
import { runBound } from "./boundContext.js";
import { createBaseClient } from "./database/baseClient.js";
import type { AnyClient, DatabaseClient } from "./database/clientTypes.js";
import { extendDatabaseClient } from "./database/extendDatabaseClient.js";
import { errorMessage } from "./errors.js";
import { logger } from "./logging.js";
import { secureDatabaseUrl } from "./security/databaseTransport.js";

export type { AnyClient, DatabaseClient, TransactionClient } from "./database/clientTypes.js";
export { createBaseClient, extendDatabaseClient };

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

/** The client of the company that the request's address names; without one, the active client. */
export function getRequestClient(request: Request): AnyClient {
  return request.tenantClient ?? getActiveClient();
}

/** The process's own client; in the hosted service its database holds the registry of companies. */
export function getControlPlaneClient(): DatabaseClient {
  if (!processClient) {
    // Whoever starts another program on the same database gives it the same certificate.
    process.env.DATABASE_URL = secureDatabaseUrl(process.env.DATABASE_URL?.trim() ?? "");
    processClient = extendDatabaseClient(createBaseClient(process.env.DATABASE_URL));
  }
  return processClient;
}

export function getActiveTenantSlug(): string | null {
  return activeBinding.getStore()?.tenantSlug ?? null;
}

export function isInTransaction(): boolean {
  const client = activeBinding.getStore()?.client;
  return client !== undefined && !("$transaction" in client);
}

/** Runs the work with another client in force. The slug is not inherited: pass it on where lines and keys need it. */
export function runWithClient<Result>(
  client: AnyClient | null | undefined,
  work: () => Result,
  { tenantSlug = null }: { tenantSlug?: string | null } = {},
): Result {
  return runBound(activeBinding, { client: client ?? getControlPlaneClient(), tenantSlug }, work);
}

export async function disconnectDatabase(): Promise<void> {
  try {
    await processClient?.$disconnect();
  } catch (error) {
    logger.warn("Database disconnect failed", { message: errorMessage(error) });
  }
}
