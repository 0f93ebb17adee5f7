// Gives a test worker its own database server, before anything that reads DATABASE_URL is loaded.
import { inject } from "vitest";
import { startTestDatabase } from "../../../scripts/testDatabase.mjs";

// Runs before each test file, while the worker, and so its server, serves many of them.
if (!process.env.KELO_TEST_WORKER) {
  const server = await startTestDatabase(inject("preparedDatabase"));
  process.env.KELO_TEST_WORKER = "1";
  process.env.DATABASE_URL = server.url;
  process.env.AUTH_SECRET = "only-for-tests-and-never-anywhere-else";
}
