// @ts-check
// Brings a database to the present data model: applies the files schema/migrations/NAME/migration.sql that it lacks.
//
// How such a file is written: each statement ends in a semicolon at the end of its line, followed by an empty line (or
// the file's end). So a trigger's BEGIN … END may hold semicolons, but no empty line after one. The history is kept in
// the table and form of Prisma's own tool, which reads the same files: either can go on where the other stopped.
import { createHash, randomUUID } from "node:crypto";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { inCheckout } from "./checkout.mjs";
import { Problem } from "./problem.mjs";

const migrationsFolder = inCheckout("schema", "migrations");

/** @typedef {{ name: string, checksum: string, statements: string[] }} Migration */

/** @returns {Migration[]} */
export function readMigrations(folder = migrationsFolder) {
  if (!existsSync(folder)) return [];
  const names = readdirSync(folder).filter((name) => existsSync(join(folder, name, "migration.sql")));
  return names.sort().map((name) => {
    const text = readFileSync(join(folder, name, "migration.sql"), "utf8");
    return { name, checksum: createHash("sha256").update(text).digest("hex"), statements: splitStatements(text) };
  });
}

function splitStatements(/** @type {string} */ text) {
  const withoutComments = (/** @type {string} */ part) => part.replace(/^\s*--.*$/gm, "").trim();
  return `${text}\n\n`.split(/;[ \t]*\r?\n(?:[ \t]*\r?\n)+/).filter((part) => withoutComments(part) !== "");
}

/** One text for the whole data model: it changes when any migration does. */
export function migrationsHash(/** @type {Migration[]} */ migrations) {
  return createHash("sha256")
    .update(migrations.map(({ name, checksum }) => `${name} ${checksum}`).join("\n"))
    .digest("hex");
}

/**
 * The migrations that the database lacks. Refuses a database that a half-applied or since changed one has left in doubt.
 * @param {import("mariadb").Connection} connection
 * @param {Migration[]} migrations
 */
export async function pendingMigrations(connection, migrations) {
  const applied = await readHistory(connection);
  const unfinished = applied.find((row) => !row.finished_at);
  if (unfinished) {
    throw new Problem(
      `The change "${unfinished.migration_name}" of the database was begun on ${unfinished.started_at.toISOString()} and never finished.${unfinished.logs ? `\nThe database said: ${unfinished.logs}` : ""}
MySQL cannot take back half a change. Restore the backup made before it, or complete its statements by hand (schema/migrations/${unfinished.migration_name}/migration.sql) and record that with: npx prisma migrate resolve --applied ${unfinished.migration_name}`,
    );
  }
  const checksums = new Map(applied.map((row) => [row.migration_name, row.checksum]));
  const changed = migrations.find(({ name, checksum }) => checksums.has(name) && checksums.get(name) !== checksum);
  if (changed) {
    throw new Problem(
      `The database was made by an earlier form of "${changed.name}", which has been rewritten since: its tables may lack what this version needs.`,
    );
  }
  return migrations.filter(({ name }) => !checksums.has(name));
}

/**
 * @param {import("mariadb").Connection} connection
 * @param {Migration[]} pending
 * @param {(howFar: string) => void} [report]
 */
export async function applyMigrations(connection, pending, report = () => {}) {
  await connection.query(historyTable);
  const [{ finished }] = await connection.query("SELECT COUNT(*) AS finished FROM _prisma_migrations");
  // Links between tables without a row need no check, and without it each takes a tenth of the time.
  if (Number(finished) === 0) await connection.query("SET SESSION foreign_key_checks = 0");
  const total = pending.reduce((sum, { statements }) => sum + statements.length, 0);
  let done = 0;
  for (const { name, checksum, statements } of pending) {
    const id = randomUUID();
    await connection.query("INSERT INTO _prisma_migrations (id, checksum, migration_name) VALUES (?, ?, ?)", [
      id,
      checksum,
      name,
    ]);
    for (const statement of statements) {
      try {
        await connection.query(statement);
      } catch (error) {
        const reason = error instanceof Error && "sqlMessage" in error ? String(error.sqlMessage) : String(error);
        await connection.query("UPDATE _prisma_migrations SET logs = ? WHERE id = ?", [reason, id]);
        throw new Problem(
          `The change "${name}" of the database failed: ${reason}\n\n${statement.trim().slice(0, 600)}`,
        );
      }
      done += 1;
      report(`${done} of ${total}`);
    }
    await connection.query("UPDATE _prisma_migrations SET finished_at = NOW(3), applied_steps_count = 1 WHERE id = ?", [
      id,
    ]);
  }
}

/**
 * @typedef {{ migration_name: string, checksum: string, started_at: Date, finished_at: Date | null, logs: string | null }} HistoryRow
 * @param {import("mariadb").Connection} connection
 * @returns {Promise<HistoryRow[]>}
 */
async function readHistory(connection) {
  const tables = await connection.query("SHOW TABLES LIKE '\\_prisma\\_migrations'");
  if (tables.length === 0) return [];
  return connection.query(
    "SELECT migration_name, checksum, started_at, finished_at, logs FROM _prisma_migrations WHERE rolled_back_at IS NULL",
  );
}

const historyTable = `CREATE TABLE IF NOT EXISTS _prisma_migrations (
  id VARCHAR(36) PRIMARY KEY NOT NULL,
  checksum VARCHAR(64) NOT NULL,
  finished_at DATETIME(3),
  migration_name VARCHAR(255) NOT NULL,
  logs TEXT,
  rolled_back_at DATETIME(3),
  started_at DATETIME(3) NOT NULL DEFAULT CURRENT_TIMESTAMP(3),
  applied_steps_count INTEGER UNSIGNED NOT NULL DEFAULT 0
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_unicode_ci`;
