// The connections to one physical database, without the layers that every query of a service passes.
import { PrismaMariaDb } from "@prisma/adapter-mariadb";
import { PrismaClient } from "../../../generated/prisma/client.js";
import { logger } from "../logging.js";
import { mysqlConnectionOptions } from "../security/databaseTransport.js";
import { createConnectionPool } from "./connectionPool.js";
import { withPhysicalDatabase } from "./physicalDatabase.js";

export function createBaseClient(databaseUrl: string): PrismaClient {
  const connections = {
    ...mysqlConnectionOptions(databaseUrl),
    connectionLimit: Number(new URL(databaseUrl).searchParams.get("connection_limit") ?? 10),
    prepareCacheLength: 0,
    // Tables that only SQL reaches keep their times in UTC.
    initSql: "SET time_zone = '+00:00'",
  };
  // Prepared on the server, each query would take two trips, and a statement that cannot be prepared would end the process.
  const options = { useTextProtocol: true, disposeExternalPool: true };
  const adapter = new PrismaMariaDb(connections, options);
  // Not before the first query, and anew for the next one after a disconnection.
  adapter.connect = () => new PrismaMariaDb(createConnectionPool(connections), options).connect();
  const client = new PrismaClient({
    adapter,
    errorFormat: "minimal",
    transactionOptions: {
      maxWait: milliseconds("KELO_DB_TRANSACTION_WAIT_MS", 5000),
      timeout: milliseconds("KELO_DB_TRANSACTION_TIMEOUT_MS", 15_000),
    },
    log: [
      { emit: "event", level: "warn" },
      { emit: "event", level: "error" },
    ],
  });
  client.$on("warn", ({ message, target }) => logger.warn(withoutArguments(message), { target }));
  client.$on("error", ({ message, target }) => logger.error(withoutArguments(message), { target }));
  return withPhysicalDatabase(client, databaseUrl);
}

/** Above its last line, a message shows the query with all its values: people's names and numbers among them. */
function withoutArguments(message: string): string {
  return message.trim().split("\n").at(-1) ?? "";
}

function milliseconds(setting: string, standard: number): number {
  const value = Number(process.env[setting]);
  return Number.isSafeInteger(value) && value > 0 ? value : standard;
}
