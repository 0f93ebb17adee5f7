// @ts-check
// Writes the typed database client anew when the data model has changed. By hand: node scripts/prismaClient.mjs
import { createHash } from "node:crypto";
import { existsSync, lstatSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { inCheckout } from "./checkout.mjs";
import { lastLines, run } from "./commands.mjs";
import { withLock } from "./locks.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

const folder = inCheckout("generated");
const hashFile = inCheckout("generated", "schema-hash");

export async function generatePrismaClient() {
  if (isPresent()) return;
  await withLock(inCheckout(".cache", "prisma-client.lock"), async () => {
    if (isPresent()) return;
    // A link leads to another checkout, whose data model may differ from ours: it keeps its client, and we get our own.
    if (existsSync(folder) && lstatSync(folder).isSymbolicLink()) rmSync(folder);
    rmSync(hashFile, { force: true });
    await step("Writing the database client", generate);
    mkdirSync(folder, { recursive: true });
    writeFileSync(hashFile, schemaHash());
  });
}

function isPresent() {
  return existsSync(hashFile) && readFileSync(hashFile, "utf8") === schemaHash();
}

/** The data model, and the version of the tool that writes the client for it. */
function schemaHash() {
  const hash = createHash("sha256").update(readFileSync(inCheckout("node_modules", "prisma", "package.json")));
  const files = readdirSync(inCheckout("schema")).filter((name) => name.endsWith(".prisma"));
  for (const name of files.sort()) hash.update(name).update(readFileSync(inCheckout("schema", name)));
  return hash.digest("hex");
}

async function generate() {
  const { ok, output } = await run(
    process.execPath,
    [inCheckout("node_modules", "prisma", "build", "index.js"), "generate", "--no-hints"],
    // The tool would fetch an engine that only its own migrations need: any program that exists keeps it from that.
    { env: { PRISMA_SCHEMA_ENGINE_BINARY: process.execPath, ...process.env, PRISMA_HIDE_UPDATE_MESSAGE: "1" } },
  );
  if (!ok) throw new Problem(`The database client could not be written.\n\n${lastLines(output, 40)}`);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await generatePrismaClient();
