// The tables beside the data model that services may ask for: the migration that makes them is their one definition.
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { installationRoot } from "../../../../lib/installationRoot.js";

export const sideTablesMigration = "20261113150000_managed_feature_schema";

let definitions: Promise<ReadonlyMap<string, string>> | undefined;

/** The statement that makes each table, by its name. */
export function sideTableDefinitions(): Promise<ReadonlyMap<string, string>> {
  definitions ??= readDefinitions();
  return definitions;
}

async function readDefinitions(): Promise<ReadonlyMap<string, string>> {
  const text = await readFile(
    join(installationRoot, "schema/migrations", sideTablesMigration, "migration.sql"),
    "utf8",
  );
  const statements = text.matchAll(/^CREATE TABLE IF NOT EXISTS `?(\w+)`?[^;]+;/gm);
  return new Map([...statements].map(([statement, table = ""]) => [table, statement.replace(/;$/, "")]));
}
