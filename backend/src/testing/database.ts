// Gives a test worker its own database server and data folder, before anything that reads where they are is loaded.
import { join } from "node:path";
import { inject } from "vitest";
import { startTestDatabase } from "../../../scripts/testDatabase.mjs";

// Runs before each test file, while the worker, and so its server, serves many of them.
if (!process.env.KELO_TEST_WORKER) {
  const server = await startTestDatabase(inject("preparedDatabase"));
  process.env.KELO_TEST_WORKER = "1";
  process.env.KELO_SETTINGS_GIVEN = "1";
  process.env.DATABASE_URL = server.url;
  process.env.KELO_AUDIT_DATA_DIR = join(server.folder, "audit");
  // All tests ask from one address, more often in a minute than any person.
  process.env.KELO_RATE_LIMIT_DISABLED = "1";
  // On a busy machine a transaction takes its time, and its end is no fault that a test looks for.
  process.env.KELO_DB_TRANSACTION_WAIT_MS = "60000";
  process.env.KELO_DB_TRANSACTION_TIMEOUT_MS = "120000";
  // Refusals that a test provokes are no news. LOG_LEVEL=warn shows them.
  process.env.LOG_LEVEL ??= "silent";
  process.env.AUTH_SECRET = "only-for-tests-and-never-anywhere-else";
}
