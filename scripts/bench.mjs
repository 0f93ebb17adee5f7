// @ts-check
// Measures the program on this machine: npm run bench. It prints figures and judges nothing.
//
// Each file in scripts/bench/ is one group of rows and exports `measure(program, row)`. All run one after another against
// the same program, on a database of its own that is empty at first, and print each figure as soon as they have it.
import "./nodeVersion.mjs";
import { readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { startApi } from "./apiServer.mjs";
import { build } from "./build.mjs";
import { inCheckout } from "./checkout.mjs";
import { freePort } from "./freePort.mjs";
import { installPackages } from "./packages.mjs";
import { readSecrets, startPrivateDatabase } from "./privateDatabase.mjs";
import { explain } from "./problem.mjs";
import { measureStart } from "./startTime.mjs";

/**
 * @typedef {{ address: string, databaseUrl: string, authSecret: string, apiProcessId: number }} BenchedProgram
 * @typedef {(what: string, figure: number, unit: string) => void} Row
 */

/** @type {Row} */
const row = (what, figure, unit) => {
  const digits = figure < 10 ? 2 : figure < 100 ? 1 : 0;
  const number = figure.toLocaleString("en-US", { minimumFractionDigits: digits, maximumFractionDigits: digits });
  console.log(`${what.padEnd(64)}${number.padStart(10)} ${unit}`);
};

try {
  await installPackages();
  await build();
  const dataRoot = inCheckout(".cache", "bench");
  rmSync(dataRoot, { recursive: true, force: true });
  row("Start, everything being set up, until /healthz answers", await measureStart(dataRoot), "s");

  const database = await startPrivateDatabase({ dataRoot });
  const { authSecret } = readSecrets(dataRoot);
  const environment = { ...process.env, KELO_RATE_LIMIT_DISABLED: "1" };
  const api = await startApi({ databaseUrl: database.url, authSecret, port: await freePort(), dataRoot, environment });
  const program = { address: api.address, databaseUrl: database.url, authSecret, apiProcessId: api.processId() };
  for (const name of readdirSync(inCheckout("scripts", "bench")).sort()) {
    const { measure } = await import(join(inCheckout("scripts", "bench"), name));
    await measure(program, row);
  }
  await api.stop();
  await database.stop();
  rmSync(dataRoot, { recursive: true, force: true });
  process.exit(0);
} catch (error) {
  console.error(`\n${explain(error)}\n`);
  process.exit(1);
}
