// A database server of its own without any record, for tests of what happens first and once.
import { inject } from "vitest";
import { startTestDatabase } from "../../../scripts/testDatabase.mjs";
import { createBaseClient, extendDatabaseClient, runWithClient } from "../database.js";

export async function inFreshDatabase<Result>(work: (databaseUrl: string) => Promise<Result>): Promise<Result> {
  const server = await startTestDatabase(inject("preparedDatabase"));
  const client = extendDatabaseClient(createBaseClient(server.url));
  try {
    return await runWithClient(client, () => work(server.url));
  } finally {
    await client.$disconnect();
    await server.stop();
  }
}
