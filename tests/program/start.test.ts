// npm start, as a person uses it who has worked with the program before.
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, inject, test, vi } from "vitest";
import { copyDataFolder } from "../../scripts/dataFolder.mjs";
import { freePort } from "../../scripts/freePort.mjs";
import { testPassword } from "../../scripts/testDatabase.mjs";

/**
 * Starts the real program as a child process on a copied database, and follows it through a second
 * start, a killed database and its end. `start` launches a process and collects its output,
 * `readiness` asks over HTTP whether it can serve, and `databaseProcess` reads the database's
 * process number from its file. The data folder and the port are shared by both starts, which is
 * how the second can find the first.
 */
const dataRoot = mkdtempSync(join(tmpdir(), "kelo-start-"));
const started: ChildProcess[] = [];
let port = 0;

beforeAll(async () => {
  port = await freePort();
  await copyDataFolder(inject("preparedDatabase"), join(dataRoot, "mysql"));
  // The copied database already has its password, so the secrets file must name that same one.
  const secrets = { databasePassword: testPassword, authSecret: process.env.AUTH_SECRET };
  writeFileSync(join(dataRoot, "secrets.json"), JSON.stringify(secrets));
});

afterAll(async () => {
  // A program with an exit code has ended, and waiting for its exit now would last forever.
  for (const program of started.filter(({ exitCode }) => exitCode === null)) {
    program.kill();
    await once(program, "exit");
  }
  rmSync(dataRoot, { recursive: true });
});

test("a second start finds the first, a killed database comes back, and the end leaves nothing running", async () => {
  const program = start();
  await vi.waitFor(async () => expect(await readiness()).toBe(200), { timeout: 30_000 });

  const fromGoogle = await fetch(`http://127.0.0.1:${port}/contact-center/google/callback`, { redirect: "manual" });
  expect(fromGoogle.headers.get("location")).toMatch(`http://localhost:${port}/contact-center?`);

  const second = start();
  expect(await once(second, "exit")).toEqual([0, null]);
  expect(second.output()).toContain(`already running, or just starting, at http://localhost:${port}/`);

  const killed = databaseProcess();
  process.kill(killed, "SIGKILL");
  // The file may show the old number for a while, so a different one is the sign of a new database
  // process.
  await vi.waitFor(() => expect(databaseProcess()).not.toBe(killed), { timeout: 30_000 });
  await vi.waitFor(async () => expect(await readiness()).toBe(200), { timeout: 30_000 });

  // The number is read before the program stops, while the file is sure to be there.
  const database = databaseProcess();
  program.kill("SIGINT");
  expect(await once(program, "exit")).toEqual([0, null]);
  expect(isRunning(database)).toBe(false);
  expect(await readiness()).toBe("no answer");
}, 60_000);

function start() {
  const environment = {
    ...process.env,
    PORT: String(port),
    KELO_DATA_DIR: dataRoot,
    KELO_NO_OPEN: "1",
    DATABASE_URL: "",
  };
  const program = spawn(process.execPath, ["scripts/start.mjs"], { env: environment });
  started.push(program);
  let output = "";
  // `output` is handed out as a function, so callers get the text collected up to that moment.
  for (const stream of [program.stdout, program.stderr]) stream.on("data", (text) => (output += text));
  return Object.assign(program, { output: () => output });
}

async function readiness() {
  const answer = await fetch(`http://127.0.0.1:${port}/readyz`, { signal: AbortSignal.timeout(5000) }).catch(
    () => undefined,
  );
  return answer?.status ?? "no answer";
}

const databaseProcess = () => Number(readFileSync(join(dataRoot, "mysql", "mysqld.pid"), "utf8"));

function isRunning(processId: number) {
  try {
    // Signal 0 sends nothing; it only throws when there is no such process.
    return process.kill(processId, 0);
  } catch {
    return false;
  }
}
