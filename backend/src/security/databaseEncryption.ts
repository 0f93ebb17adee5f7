// Encrypts the tables of a database on disk, for databases from before the server did so by itself.
import { createConnection } from "mariadb";
import type { PrismaClient } from "../../../generated/prisma/client.js";
import { mysqlConnectionOptions } from "./databaseTransport.js";

type StoredTable = { name: string; options: string | null };

export async function encryptDatabaseTables(
  client: PrismaClient,
  { databaseUrl }: { databaseUrl: string },
): Promise<{ verifiedTables: number; encryptedTables: number }> {
  const [current] = await client.$queryRaw<{ name: string | null; isEncrypting: unknown }[]>`
    SELECT DATABASE() AS name, @@default_table_encryption AS isEncrypting`;
  if (!current?.name || Number(current.isEncrypting) !== 1) {
    throw new Error("Database encryption must be enabled before migrating production storage");
  }
  const { database } = mysqlConnectionOptions(databaseUrl);
  if (database !== current.name) throw new Error("Storage maintenance must target the same physical database");

  const tables = await storedTables(client);
  const plain = tables.filter((table) => !isEncrypted(table));
  const connection = await createConnection(mysqlConnectionOptions(databaseUrl));
  try {
    await connection.query(`ALTER DATABASE ${quoted(current.name)} DEFAULT ENCRYPTION = 'Y'`);
    for (const { name } of plain) await connection.query(`ALTER TABLE ${quoted(name)} ENCRYPTION = 'Y'`);
  } finally {
    await connection.end();
  }
  if (!(await storedTables(client)).every(isEncrypted)) throw new Error("Database encryption verification failed");
  return { verifiedTables: tables.length, encryptedTables: plain.length };
}

function storedTables(client: PrismaClient): Promise<StoredTable[]> {
  return client.$queryRaw<StoredTable[]>`
    SELECT TABLE_NAME AS name, CREATE_OPTIONS AS options FROM information_schema.TABLES
    WHERE TABLE_SCHEMA = DATABASE() AND TABLE_TYPE = 'BASE TABLE' AND ENGINE = 'InnoDB'`;
}

function isEncrypted({ options }: StoredTable): boolean {
  return /ENCRYPTION\s*=\s*['"]Y['"]/i.test(options ?? "");
}

function quoted(name: string): string {
  if (!/^\w{1,64}$/.test(name)) throw new Error("Invalid database storage identifier");
  return `\`${name}\``;
}
