// Where an operator keeps the schema, the running server never changes it: what services would make on first use, a migration has made.
import type { PrismaClient } from "../../../generated/prisma/client.js";
import { internal } from "../errors.js";
import { sideTableDefinitions, sideTablesMigration } from "../services/frame/sideTableDefinitions.js";
import { hasMigration } from "./databaseAssurance.js";

/** Tells of each statement that it runs (false), or that it need not, since what it asks for is there. */
export function managedSchemaQueries(base: PrismaClient): (statement: string) => Promise<boolean> {
  let verified: Promise<void> | undefined;
  const verify = async () => {
    if (await hasMigration(base, sideTablesMigration)) return;
    throw internal("Apply managed feature schema migrations before starting this runtime", {
      code: "SCHEMA_MIGRATION_REQUIRED",
    });
  };
  return async (statement) => {
    if (process.env.KELO_DB_SCHEMA_MODE?.trim() !== "managed") return false;
    if (!/^\s*(CREATE|ALTER|DROP|TRUNCATE|GRANT|REVOKE|RENAME)\b/i.test(statement)) return false;
    const [, table = ""] = /^\s*(?:CREATE\s+TABLE\s+IF\s+NOT\s+EXISTS|ALTER\s+TABLE)\s+`?(\w+)/i.exec(statement) ?? [];
    if (!(await sideTableDefinitions()).has(table.toLowerCase())) {
      throw internal("Runtime schema changes require a database migration", { code: "RUNTIME_DDL_FORBIDDEN" });
    }
    verified ??= verify();
    await verified.catch((error) => {
      verified = undefined;
      throw error;
    });
    return true;
  };
}
