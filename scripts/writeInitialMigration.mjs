// @ts-check
// Writes the first migration anew from the data model, until a release has run it: node scripts/writeInitialMigration.mjs
//
// What Prisma's tool leaves out is added here: a column's own collation, named above its field as `/// @collate NAME`.
// Columns that later migrations bring are taken out again. Tables that only SQL reaches, and triggers, have migrations of their own.
import { execFileSync } from "node:child_process";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const schemaFolder = join(root, "schema");

const broughtLater = [
  { table: "ARInvoice", column: "warehouseId" },
  { table: "ARInvoice", column: "discountAmount" },
  { table: "APBill", column: "discountAmount" },
  { table: "LegalEntity", column: "businessConfig" },
];

let sql = execFileSync("npx", ["prisma", "migrate", "diff", "--from-empty", "--to-schema", "schema", "--script"], {
  cwd: root,
  encoding: "utf8",
  env: { ...process.env, DATABASE_URL: process.env.DATABASE_URL ?? "mysql://nobody@localhost/none" },
});
sql = sql.slice(sql.indexOf("-- CreateTable"));
for (const { table, column } of broughtLater) sql = withoutColumn(sql, table, column);
for (const { table, column, collation } of namedCollations()) sql = withCollation(sql, table, column, collation);
writeFileSync(join(schemaFolder, "migrations/20260101000000_initial/migration.sql"), sql.trimEnd().concat("\n"));

/** @returns {{ table: string, column: string, collation: string }[]} */
function namedCollations() {
  const found = [];
  for (const file of readdirSync(schemaFolder).filter((name) => name.endsWith(".prisma"))) {
    const text = readFileSync(join(schemaFolder, file), "utf8");
    for (const [, model = "", body = ""] of text.matchAll(/^model (\w+) \{\n([\s\S]*?)^\}/gm)) {
      const table = /@@map\("(\w+)"\)/.exec(body)?.[1] ?? model;
      for (const [, collation = "", line = ""] of body.matchAll(
        /\/\/\/ @collate (\w+)[^\n]*\n(?:\s*\/\/\/[^\n]*\n)*([^\n]+)/g,
      )) {
        const column = /@map\("(\w+)"\)/.exec(line)?.[1] ?? /\w+/.exec(line)?.[0] ?? "";
        found.push({ table, column, collation });
      }
    }
  }
  return found;
}

/** @param {string} sql @param {string} table @param {string} column @param {string} collation */
function withCollation(sql, table, column, collation) {
  return changeTable(sql, table, (body) => {
    const changed = body.replace(
      new RegExp(`(\n\\s+\`${column}\` (?:VARCHAR\\(\\d+\\)|CHAR\\(\\d+\\)|\\w*TEXT))`),
      `$1 CHARACTER SET utf8mb4 COLLATE ${collation}`,
    );
    if (changed === body) throw new Error(`${table}.${column} is no text column: it takes no collation.`);
    return changed;
  });
}

/** @param {string} sql @param {string} table @param {string} column */
function withoutColumn(sql, table, column) {
  return changeTable(sql, table, (body) =>
    body.replace(new RegExp(`\n\\s+(?:INDEX )?\`(?:${column}|${table}_${column}_idx)\`[^\n]*`, "g"), ""),
  ).replace(
    new RegExp(`-- AddForeignKey\nALTER TABLE \`${table}\` ADD CONSTRAINT \`${table}_${column}_fkey\`[^\n]*\n+`),
    "",
  );
}

/** @param {string} sql @param {string} table @param {(body: string) => string} change */
function changeTable(sql, table, change) {
  const start = sql.indexOf(`CREATE TABLE \`${table}\` (`);
  if (start < 0) throw new Error(`There is no table ${table}.`);
  const end = sql.indexOf("\n) ", start);
  return sql.slice(0, start) + change(sql.slice(start, end)) + sql.slice(end);
}
