// Writes into the books of the program under test what no page can enter yet.
import { createBaseClient, extendDatabaseClient, runWithClient } from "../../backend/src/database.js";

export async function inProgramDatabase<Result>(work: () => Promise<Result>): Promise<Result> {
  const client = extendDatabaseClient(createBaseClient(process.env.KELO_TEST_PROGRAM_DATABASE ?? ""));
  try {
    return await runWithClient(client, work);
  } finally {
    await client.$disconnect();
  }
}
