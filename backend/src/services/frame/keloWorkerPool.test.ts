// The calculation pool on real threads and real programs, well-behaved and not.
import { createHash } from "node:crypto";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, expect, test } from "vitest";
import { KeloWorkerPool, type KeloWorkerPoolOptions } from "./keloWorkerPool.js";
import { resolveNativeExecutable } from "./nativeArtifact.js";
import { workerScript } from "./workerThread.js";

/**
 * Each test builds a pool with room for one worker and, where it needs one, a throwaway native
 * program: a Node script beside a manifest whose digests are computed on the spot. Changing the
 * script gives a program that breaks the line protocol, and changing the manifest gives one that
 * is refused before it starts. `bank-review` is no native task, so running it after a failure
 * shows that the slot is free again for a thread. Pools and folders put their removal into one
 * shared list, which is worked off after each test.
 */
const cleanUps: (() => unknown)[] = [];
afterEach(async () => {
  // Backwards, because a program's folder is registered before the pool that runs it: the pool
  // must have stopped its worker before the folder goes.
  for (const cleanUp of cleanUps.splice(0).reverse()) await cleanUp();
});

function newPool(options: KeloWorkerPoolOptions) {
  // With one slot, a job of the other kind can only run once the idle worker has been stopped.
  const pool = new KeloWorkerPool({ size: 1, ...options });
  cleanUps.push(() => pool.close());
  return pool;
}

const rules = `import(${JSON.stringify(workerScript("native-worker"))})`;
/**
 * Serves the same rules that the threads use, so equal figures are expected from both ways.
 */
const wellBehaved = `${rules}.then(({ serveLines }) => serveLines(process.stdin, process.stdout));`;
/**
 * `answer` is source text pasted into the script, run once for each request line; of the request
 * it sees only `id`.
 */
const answering = (answer: string) =>
  `require("node:readline").createInterface({ input: process.stdin }).on("line", (line) => { const { id } = JSON.parse(line); ${answer} });`;
const print = (answer: string) => `process.stdout.write(JSON.stringify(${answer}) + "\\n");`;

/** A program with the manifest that its build would have written. */
function nativeProgram(script: string, manifest: object = {}): string {
  const folder = mkdtempSync(join(tmpdir(), "kelo-native-"));
  cleanUps.push(() => rmSync(folder, { recursive: true }));
  const executable = join(folder, "rorovi-worker");
  writeFileSync(executable, `#!${process.execPath}\n${script}`, { mode: 0o755 });
  // Reads the file at the time of the call, so the executable must be written before `built` is
  // put together.
  const digest = (path: string) => createHash("sha256").update(readFileSync(path)).digest("hex");
  const modules =
    "aging-settlement bank-import bank-matching budget-variance calculation-previews import-mappings money-policy report-preparation schedule-rules cash-forecast native-worker";
  const source = (module: string) => fileURLToPath(new URL(`../../kelo/${module}.ts`, import.meta.url));
  const built = {
    platform: process.platform,
    arch: process.arch,
    binarySha256: digest(executable),
    compiler: "Kelo native 2.4",
    productionTasks: ["report-groups", "schedule-production"],
    sources: Object.fromEntries(modules.split(" ").map((module) => [`${module}.kelo`, digest(source(module))])),
  };
  // The spread is shallow: `{ sources: {} }` replaces all the digests, not single ones.
  writeFileSync(join(folder, "manifest.json"), JSON.stringify({ ...built, ...manifest }));
  return executable;
}

/**
 * A tie that shows binary rounding: as a floating-point number 1.005 lies just below the half and
 * would give 1.00, not 1.01.
 */
const report = { rows: [{ index: 0, type: "asset", balance: "1.005" }], types: ["asset"] };
const groups = [{ type: "asset", lines: [{ index: 0, amount: "1.01" }], subtotal: "1.01" }];
const review = {
  lines: [{ id: 1, amount: 5, date: "2026-01-01", description: "Acme" }],
  candidates: [{ sourceType: "arReceipt", sourceId: 2, amount: 5, date: "2026-01-01", party: "Acme" }],
  options: {},
};
const outcomeOf = (answer: Promise<unknown>) =>
  answer.catch(({ code, status, message }) => ({ code, status, message }));

test("threads and the native program give the same figures, and make room for each other", async () => {
  for (const nativeExecutable of [null, nativeProgram(wellBehaved)]) {
    const pool = newPool({ nativeExecutable });
    expect(await pool.run("report-groups", report)).toEqual(groups);
    expect(await pool.run("bank-review", review)).toMatchObject([{ match: { sourceId: 2 }, autoApply: false }]);
    // The parts are the steps between the rounded running totals 33.33, 66.67 and 100.00, so no
    // cent is lost.
    const payload = { amount: "100", units: ["1", "1", "1"], totalUnits: "3" };
    expect(await pool.run("schedule-production", payload)).toEqual(["33.33", "33.34", "33.33"]);
    // The rules refuse the exponent in "1e5". Their own code must come through on both ways, not
    // the pool's general KELO_JOB_FAILED.
    const failure = outcomeOf(
      pool.run("report-groups", { ...report, rows: [{ index: 0, type: "asset", balance: "1e5" }] }),
    );
    expect(await failure).toMatchObject({ code: "KELO_DECIMAL_INPUT", status: 500 });
  }
});

test("only what fits into one line goes to the native program", async () => {
  // The program answers "native" whatever it is asked, so the result tells which way a job went.
  const pool = newPool({ nativeExecutable: nativeProgram(answering(print(`{ id, result: "native" }`))) });
  const withText = (length: number) => ({ ...report, note: "x".repeat(length) });
  // 1,048,448 is 1 MiB less 128 bytes, the longest payload for the program. Each "x" adds one
  // byte, so `room` fills it exactly and one more sends the job to a thread.
  const room = 1_048_448 - JSON.stringify(withText(0)).length;
  expect(await pool.run("report-groups", withText(room))).toBe("native");
  expect(await pool.run("report-groups", withText(room + 1))).toEqual(groups);
  expect(await outcomeOf(pool.run("report-groups", withText(8 * 1024 * 1024)))).toMatchObject({
    code: "KELO_JOB_TOO_LARGE",
    status: 422,
  });
});

test.each([
  ["answers for another job", answering(print("{ id: id + 1, result: 1 }"))],
  ["answers both ways", answering(print(`{ id, result: 1, error: { code: "A", message: "B" } }`))],
  ["answers neither way", answering(print("{ id }"))],
  ["fails without a proper code", answering(print(`{ id, error: { code: 5, message: "B" } }`))],
  ["prints what is no JSON", answering(`process.stdout.write("ready\\n");`)],
  ["never ends its line", answering(`process.stdout.write("x".repeat(16 * 1024 * 1024 + 1));`)],
])("a program that %s is ended, and costs one job", async (_name, script) => {
  const pool = newPool({ nativeExecutable: nativeProgram(script) });
  const failure = { code: "KELO_WORKER_FAILED", status: 503, message: "Calculation worker failed." };
  // The pool hears the error before the kill leads to an exit, so the job fails as
  // KELO_WORKER_FAILED and not as KELO_WORKER_EXITED.
  expect(await outcomeOf(pool.run("report-groups", report))).toEqual(failure);
  expect(await pool.run("bank-review", review)).toHaveLength(1);
});

test.each([
  { binarySha256: "0" },
  { platform: "other" },
  { compiler: "Kelo native 3.0" },
  { sources: {} },
  { productionTasks: ["schedule-production"] },
])("a program built from something else, %o, is not run", async (manifest) => {
  const executable = nativeProgram(answering(print("{ id, result: 1 }")), manifest);
  // The search passes over a program that does not fit; a pool that is given the path directly
  // fails the job at the start instead.
  expect(resolveNativeExecutable({}, [executable])).toBeNull();
  const pool = newPool({ nativeExecutable: executable });
  expect(await outcomeOf(pool.run("report-groups", report))).toMatchObject({
    code: "KELO_WORKER_FAILED",
    message: "Calculation worker could not start.",
  });
  expect(await pool.run("bank-review", review)).toHaveLength(1);
});

test("the first program that fits is taken, unless it is switched off or another is named", () => {
  const fitting = nativeProgram(wellBehaved);
  const places = [
    "/nowhere/rorovi-worker",
    nativeProgram(wellBehaved, { productionTasks: ["report-groups"] }),
    fitting,
  ];
  expect(resolveNativeExecutable({}, places)).toBe(fitting);
  // A named path is returned without a look at the file; the manifest is checked when a worker
  // starts.
  expect(resolveNativeExecutable({ KELO_NATIVE_EXECUTABLE: "/else" }, places)).toBe("/else");
  expect(resolveNativeExecutable({ KELO_NATIVE_EXECUTABLE: "/else", KELO_NATIVE_DISABLE: "1" }, places)).toBeNull();
});
