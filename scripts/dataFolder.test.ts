// Bringing data up to date: whatever goes wrong on the way, the company's books are as they were.
import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Connection } from "mariadb";
import { afterAll, beforeAll, expect, inject, test } from "vitest";
import { connect, withConnection } from "./databaseConnection.mjs";
import { startDatabaseServer } from "./databaseServer.mjs";
import { completeDataFolder, copyDataFolder } from "./dataFolder.mjs";
import { pendingMigrations, readMigrations } from "./migrations.mjs";
import { mysqlProgram } from "./mysqlProgram.mjs";
import { testPassword as password } from "./testDatabase.mjs";

const folder = mkdtempSync(join(tmpdir(), "kelo-data-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("an update that fails half-way changes nothing, and the mended one goes through", async () => {
  const program = await mysqlProgram();
  const dataFolder = join(folder, "mysql");
  await copyDataFolder(inject("preparedDatabase"), dataFolder);
  const update = (second: string) => {
    const added = {
      name: "29990101000000_rates",
      checksum: second,
      statements: ["CREATE TABLE first (id INT)", second],
    };
    return completeDataFolder({ program, dataFolder, password, migrations: [...readMigrations(), added] });
  };

  await expect(update("CREATE TABLE second (id NOTHING)")).rejects.toThrow(
    /"29990101000000_rates" of the database failed/,
  );
  await update("CREATE TABLE second (id INT)");

  const server = await startDatabaseServer({
    program,
    dataFolder,
    password,
    logPath: join(folder, "log"),
    signal: "KILL",
  });
  const tables = await withConnection(server.url, (connection) =>
    connection.query("SHOW TABLES WHERE Tables_in_kelo IN ('first', 'second')"),
  );
  await server.stop();
  expect(tables).toHaveLength(2);
  expect(existsSync(`${dataFolder}.old`)).toBe(false);
}, 60_000);

test.each([
  { found: "half-applied", change: "finished_at = NULL", outcome: /never finished/ },
  { found: "rewritten since", change: "checksum = 'another'", outcome: /rewritten since/ },
  {
    found: "taken back",
    change: "finished_at = NULL, rolled_back_at = NOW(3)",
    outcome: /^pending: .*_independent_audit_witness$/,
  },
])("a migration that was $found is never passed over", async ({ change, outcome }) => {
  await connection.beginTransaction();
  await connection.query(
    `UPDATE _prisma_migrations SET ${change} WHERE migration_name LIKE '%independent_audit_witness'`,
  );
  const result = await pendingMigrations(connection, readMigrations()).then(
    (pending) => `pending: ${pending.map(({ name }) => name)}`,
    (error) => error.message,
  );
  await connection.rollback();
  expect(result).toMatch(outcome);
});

let connection: Connection;
beforeAll(async () => {
  connection = await connect(process.env.DATABASE_URL ?? "");
});
afterAll(() => connection.end());
