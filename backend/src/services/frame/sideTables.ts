// Tables beside the data model. The migration that makes them is their one definition; an older database gets them on first use.
import { type AnyClient, getActiveClient, isInTransaction } from "../../database.js";
import { internal } from "../../errors.js";
import { sideTableDefinitions } from "./sideTableDefinitions.js";

/** Once for each database client; a client that is let go is forgotten. */
const prepared = new WeakMap<AnyClient, Map<string, Promise<void>>>();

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
  const statement = (await sideTableDefinitions()).get(table);
  if (!statement) throw internal(`No migration defines the table ${table}.`);
  await client.$executeRawUnsafe(statement);
}
