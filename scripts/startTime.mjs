// @ts-check
// How long a person waits for the program who has stopped it and starts it again.
import { mkdirSync } from "node:fs";
import { answersHealthy } from "./address.mjs";
import { inCheckout } from "./checkout.mjs";
import { freePort } from "./freePort.mjs";
import { Problem } from "./problem.mjs";
import { startTethered } from "./tether.mjs";

/** The seconds of a second start on the data folder; the first one, which sets everything up, is not counted. */
export async function measureStart(/** @type {string} */ dataRoot) {
  mkdirSync(dataRoot, { recursive: true });
  await timeOneStart(dataRoot);
  return timeOneStart(dataRoot);
}

async function timeOneStart(/** @type {string} */ dataRoot) {
  const port = await freePort();
  const startedAt = performance.now();
  const program = startTethered(process.execPath, [inCheckout("scripts", "start.mjs")], {
    env: { ...process.env, PORT: String(port), KELO_DATA_DIR: dataRoot, KELO_NO_OPEN: "1", DATABASE_URL: "" },
  });
  if (!(await answersHealthy(`http://127.0.0.1:${port}`, program.hasExited))) {
    throw new Problem("The program did not start. See what `npm start` says.");
  }
  const seconds = (performance.now() - startedAt) / 1000;
  await program.stop();
  return seconds;
}
