// The worker pool with real threads: nothing is lost, nothing hangs, and the limits hold.
import { afterEach, expect, test, vi } from "vitest";
import { BoundedWorkerPool, type BoundedWorkerPoolOptions } from "./boundedWorkerPool.js";
import { encodePayload, workerScript } from "./workerThread.js";

/**
 * Every pool in these tests accepts these names unless a test passes its own list. "nonsense" is
 * left out, which is what makes it an unknown operation further down.
 */
const tasks = ["echo", "thread", "wait", "fail", "crash", "exit", "secrets"];
const pools: BoundedWorkerPool[] = [];

/**
 * One worker unless a test asks for more, so a second job has to wait behind the first. The
 * options are spread last and replace whatever is set before them. A constructor that throws
 * leaves nothing in `pools` to close.
 */
function newPool(options: Partial<BoundedWorkerPoolOptions> = {}) {
  const pool = new BoundedWorkerPool({ filename: workerScript("trial.worker"), tasks, size: 1, ...options });
  pools.push(pool);
  return pool;
}

/**
 * Turns both endings into a plain value that can be compared. Wrapping a job at once also gives
 * its rejection a handler, so a job that fails while the test awaits another one is not reported
 * as unhandled.
 */
const outcomeOf = (answer: Promise<unknown>) =>
  answer.then(
    () => "answered",
    ({ code, status, message, expose }) => ({ code, status, message, expose }),
  );

// `splice(0)` empties the list while reading it, so the next test starts without the pools of this
// one.
afterEach(async () => {
  vi.useRealTimers();
  await Promise.all(pools.splice(0).map((pool) => pool.close()));
});

test("a job gets its payload as it was when it was asked, and nothing of the server's settings", async () => {
  const pool = newPool();
  const payload = { day: new Date("2026-03-21"), names: ["کابل"], none: null };
  const answer = pool.run("echo", payload);
  // Runs before the answer is awaited. The old names can come back only because `run` encodes the
  // payload during the call itself.
  payload.names.push("changed afterwards");
  expect(await answer).toEqual({ day: new Date("2026-03-21"), names: ["کابل"], none: null });
  expect(await pool.run("secrets", null)).not.toContain("AUTH_SECRET");
});

// An empty payload makes "fail" end in the pool's general words, while a code, status and message
// of the job's own come through unchanged. The last row sends a function, which cannot be copied
// to a thread.
test.each([
  ["fail", {}, { code: "BACKGROUND_FAILED", status: 500, message: "Background operation failed." }],
  ["fail", { code: "LOCKED", status: 423, message: "No." }, { code: "LOCKED", status: 423, message: "No." }],
  [
    "crash",
    null,
    { code: "BACKGROUND_WORKER_FAILED", status: 503, message: "Background worker failed. Try again shortly." },
  ],
  [
    "exit",
    null,
    { code: "BACKGROUND_WORKER_EXITED", status: 503, message: "Background worker stopped. Try again shortly." },
  ],
  ["nonsense", null, { code: "BACKGROUND_TASK_UNKNOWN", status: 400, message: "Unknown background operation." }],
  [
    "echo",
    () => "code",
    { code: "BACKGROUND_INPUT_INVALID", status: 400, message: "Background input must be transferable data." },
  ],
])("%s of %o is refused in words, and the next job is answered", async (task, payload, refusal) => {
  const pool = newPool();
  const next = outcomeOf(pool.run(task, payload));
  expect(await next).toEqual({ ...refusal, expose: true });
  // The pool has a single worker, so after "crash" or "exit" this answer must come from a new
  // thread.
  expect(await pool.run("echo", 1)).toBe(1);
});

test("a busy pool lets as many wait as it may, by count and by bytes", async () => {
  // Without a queue a job is either started or refused. The echo is turned away while the wait
  // runs, and the same echo is taken once the worker is free.
  const noQueue = newPool({ maxQueue: 0 });
  const running = noQueue.run("wait", 100);
  expect(await outcomeOf(noQueue.run("echo", 1))).toMatchObject({ code: "BACKGROUND_BUSY", status: 503 });
  await running;
  expect(await noQueue.run("echo", 1)).toBe(1);

  const text = "x".repeat(100);
  // Limits are measured on the encoded payload, so its length is taken here instead of the 100
  // characters.
  const bytes = encodePayload(text).byteLength;
  const small = newPool({ maxInputBytes: bytes, maxQueuedBytes: bytes });
  // The wait takes the only worker and the text fills the queue to its last byte. The empty text
  // still encodes to some bytes, so it finds no room. The text with one more character is over the
  // limit for a single input and gets 413 instead of busy.
  const answers = [
    small.run("wait", 50),
    small.run("echo", text),
    small.run("echo", ""),
    small.run("echo", `${text}x`),
  ];
  expect(await Promise.all(answers.map(outcomeOf))).toMatchObject([
    "answered",
    "answered",
    { code: "BACKGROUND_BUSY" },
    { code: "BACKGROUND_INPUT_TOO_LARGE", status: 413 },
  ]);
});

test("waiting counts against the time-out, and a job that hangs costs its worker, not the pool", async () => {
  // The server's clock alone stands still: a thread may take as long as it likes to start.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const pool = newPool({ timeoutMs: 400 });
  const first = await pool.run("thread", null);
  // The first job holds the worker and the second never starts. Both clocks began at the call, so
  // one step of 400 ms ends both.
  const answers = [outcomeOf(pool.run("wait", 60_000)), outcomeOf(pool.run("echo", 1))];
  vi.advanceTimersByTime(400);
  expect(await Promise.all(answers)).toMatchObject([
    { code: "BACKGROUND_TIMEOUT", status: 504 },
    { code: "BACKGROUND_TIMEOUT" },
  ]);
  expect(await pool.run("thread", null)).not.toBe(first);
});

test("whoever leaves takes the job along: before, while it waits, and while it runs", async () => {
  const pool = newPool();
  const thread = await pool.run("thread", null);
  const [waiting, running] = [new AbortController(), new AbortController()];
  const hung = outcomeOf(pool.run("wait", 60_000, { signal: running.signal }));
  const queued = outcomeOf(pool.run("wait", 60_000, { signal: waiting.signal }));
  const last = pool.run("thread", null);
  // Only the waiting job is given up here. The running one carries on until its own signal is
  // aborted, which costs the thread, so `last` must be answered by a different one.
  waiting.abort();
  expect(await queued).toMatchObject({ code: "BACKGROUND_CANCELLED", status: 499 });
  running.abort();
  expect(await hung).toMatchObject({ code: "BACKGROUND_CANCELLED" });
  expect(await last).not.toBe(thread);
  expect(await outcomeOf(pool.run("echo", 1, { signal: AbortSignal.abort() }))).toMatchObject({ status: 499 });
});

test("closing fails what runs and what waits, and lets nothing in afterwards", async () => {
  const pool = newPool();
  // The outcomes are attached before closing, since closing is what rejects both jobs.
  const jobs = [pool.run("wait", 60_000), pool.run("echo", 1)].map(outcomeOf);
  await pool.close();
  const refused = { code: "BACKGROUND_POOL_CLOSED", status: 503, message: "Background service is stopping." };
  expect(await Promise.all([...jobs, outcomeOf(pool.run("echo", 1))])).toMatchObject([refused, refused, refused]);
});

// Each row breaks one rule, mostly by the smallest step: 0 and 5 lie on either side of the sizes 1
// to 4, and 15 is just below the least memory of 16.
test.each([
  { size: 0 },
  { size: 5 },
  { memoryMb: 15 },
  { maxQueue: -1 },
  { filename: "worker.js" },
  { tasks: [] },
  { timeoutMs: 1.5 },
])("limits of %o are a mistake of the program", (options) => {
  expect(() => newPool(options)).toThrow("Invalid background worker limits");
});
