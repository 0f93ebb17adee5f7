// Where an operator keeps the schema, the server's own statements change nothing in it.
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { database } from "../database.js";

// The guard reads this variable anew for each statement, so setting it here works although the
// client was imported earlier.
beforeEach(() => vi.stubEnv("KELO_DB_SCHEMA_MODE", "managed"));
afterEach(() => vi.unstubAllEnvs());

// The second case is meant to match despite its capitals, since table names are compared in lower
// case.
test.each([
  ["CREATE TABLE IF NOT EXISTS `error_log` (id INT)", 0],
  ["\n alter table ERROR_LOG ADD COLUMN extra INT", 0],
  ["CREATE TABLE error_log (id INT)", "RUNTIME_DDL_FORBIDDEN"],
  ["ALTER TABLE JournalLine DROP COLUMN debit", "RUNTIME_DDL_FORBIDDEN"],
  ["Drop TABLE error_log", "RUNTIME_DDL_FORBIDDEN"],
  ["SET @created = 1", 0],
])("%s", async (statement, expected) => {
  expect(await database.$executeRawUnsafe(statement).catch((error) => error.code)).toBe(expected);
  // Zero alone could also come from a statement that ran; the missing column shows that the ALTER
  // was skipped.
  const columns = await database.$queryRaw`SHOW COLUMNS FROM error_log LIKE 'extra'`;
  expect(columns).toEqual([]);
});
