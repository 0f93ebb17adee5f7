// Tables beside the data model. The migration that makes them is their one definition; an older database gets them on first use.
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { installationRoot } from "../../../../lib/installationRoot.js";
import { type AnyClient, getActiveClient, isInTransaction } from "../../database.js";
import { internal } from "../../errors.js";

const migration = join(installationRoot, "schema/migrations/20261113150000_managed_feature_schema/migration.sql");

/** Once for each database client; a client that is let go is forgotten. */
const prepared = new WeakMap<AnyClient, Map<string, Promise<void>>>();
let definitions: Promise<Map<string, string>> | undefined;

export function ensureSideTable(table: string): Promise<void> {
  const client = getActiveClient();
  const tables = prepared.get(client) ?? new Map<string, Promise<void>>();
  prepared.set(client, tables);
  const ready = tables.get(table) ?? createTable(client, table);
  tables.set(table, ready);
  ready.catch(() => tables.delete(table));
  return ready;
}

async function createTable(client: AnyClient, table: string): Promise<void> {
  const existing = await client.$queryRaw<unknown[]>`
    SELECT 1 FROM information_schema.TABLES WHERE TABLE_SCHEMA = DATABASE() AND TABLE_NAME = ${table}`;
  if (existing.length > 0) return;
  // MySQL commits whatever transaction is open when a table is made.
  if (isInTransaction()) throw internal(`The table ${table} must exist before a transaction uses it.`);
  definitions ??= readDefinitions();
  const statement = (await definitions).get(table);
  if (!statement) throw internal(`No migration defines the table ${table}.`);
  await client.$executeRawUnsafe(statement);
}

async function readDefinitions(): Promise<Map<string, string>> {
  const text = await readFile(migration, "utf8");
  const statements = text.matchAll(/^CREATE TABLE IF NOT EXISTS `?(\w+)`?[^;]+;/gm);
  return new Map([...statements].map(([statement, table = ""]) => [table, statement.replace(/;$/, "")]));
}
