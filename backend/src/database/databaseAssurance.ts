// Proves, before the first query and then every ten minutes, that a hosted database is what the operator promised: migrated,
// encrypted on the wire and on disk, and open to this process for its records alone.
import type { PrismaClient } from "../../../generated/prisma/client.js";
import { createHttpError } from "../errors.js";
import { isDesktopRuntime, isProduction } from "../runtimeKind.js";

const lifeMilliseconds = 600_000;
const witnessMigration = "20261113170000_independent_audit_witness";
const allowedPrivileges = new Set(["SELECT", "INSERT", "UPDATE", "DELETE", "SHOW VIEW"]);

type Settings = { name: string | null; roles: string; localInfile: unknown } & Record<string, unknown>;

/** Answers nothing where there is nothing to wait for. Whoever comes during a check waits for that one. */
export function databaseGuard(base: PrismaClient): () => Promise<unknown> | undefined {
  let validUntil = 0;
  let running: Promise<unknown> | undefined;
  return () => {
    if (!isProduction() || isDesktopRuntime() || Date.now() < validUntil) return undefined;
    running ??= verifyDatabaseSecurity(base)
      .then(() => {
        validUntil = Date.now() + lifeMilliseconds;
      })
      .finally(() => {
        running = undefined;
      });
    return running;
  };
}

export async function verifyDatabaseSecurity(base: PrismaClient): Promise<{ verified: true }> {
  if ((await hasMigration(base, witnessMigration)) && (await isProtected(base))) return { verified: true };
  throw createHttpError("Database security verification failed; inspect the private deployment checks", {
    status: 503,
    code: "DATABASE_SECURITY_REQUIRED",
  });
}

export async function hasMigration(base: PrismaClient, name: string): Promise<boolean> {
  const applied = await base.$queryRaw<unknown[]>`
    SELECT 1 FROM _prisma_migrations
    WHERE migration_name = ${name} AND finished_at IS NOT NULL AND rolled_back_at IS NULL`;
  return applied.length === 1;
}

async function isProtected(base: PrismaClient): Promise<boolean> {
  const [settings] = await base.$queryRaw<Settings[]>`
    SELECT DATABASE() AS name, CURRENT_ROLE() AS roles, @@local_infile AS localInfile,
      @@require_secure_transport AS transport, @@default_table_encryption AS tables, @@innodb_redo_log_encrypt AS redoLog,
      @@innodb_undo_log_encrypt AS undoLog, @@binlog_encryption AS binaryLog`;
  const [cipher] = await base.$queryRaw<{ Value: string }[]>`SHOW SESSION STATUS LIKE 'Ssl_cipher'`;
  if (!settings?.name || !cipher?.Value || settings.roles !== "NONE" || Number(settings.localInfile) !== 0)
    return false;
  const encrypted = ["transport", "tables", "redoLog", "undoLog", "binaryLog"];
  if (!encrypted.every((setting) => Number(settings[setting]) === 1)) return false;

  const grants = await base.$queryRaw<Record<string, string>[]>`SHOW GRANTS FOR CURRENT_USER()`;
  const database = settings.name;
  return grants.flatMap((row) => Object.values(row)).every((grant) => reachesRecordsAlone(grant, database));
}

/** An underscore that is not escaped stands for any letter, and so for other companies' databases. */
function reachesRecordsAlone(grant: string, database: string): boolean {
  if (/^GRANT USAGE ON \*\.\* TO /.test(grant)) return true;
  const [, privileges = "", name] = /^GRANT ([A-Z ,]+) ON `([^`]+)`\.\* TO /.exec(grant) ?? [];
  return (
    name === database.replaceAll("_", "\\_") &&
    !grant.includes("WITH GRANT OPTION") &&
    privileges.split(",").every((privilege) => allowedPrivileges.has(privilege.trim()))
  );
}
