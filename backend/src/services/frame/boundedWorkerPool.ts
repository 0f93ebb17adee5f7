// Takes heavy work of a fixed kind off the server's event loop, onto a few worker threads with limits on everything.
import { isAbsolute } from "node:path";
import type { Worker } from "node:worker_threads";
import { JobPool, type PoolFailure, type PoolFailures, poolError } from "./jobPool.js";
import { encodePayload, sendToThread, startWorkerThread } from "./workerThread.js";

export type BoundedWorkerPoolOptions = {
  /** The compiled worker script, as `workerScript` finds it. */
  filename: string;
  /**
   * The names that `run` accepts. An empty list is refused by the constructor.
   */
  tasks: readonly string[];
  size?: number;
  /**
   * How many jobs may wait while all workers are busy. Zero is allowed and means that nothing
   * waits.
   */
  maxQueue?: number;
  maxInputBytes?: number;
  maxQueuedBytes?: number;
  /** From the call to the answer, waiting included. */
  timeoutMs?: number;
  memoryMb?: number;
};

const mebibyte = 1024 * 1024;

/**
 * Entries without a status reach the caller as 503. `jobFailed` is the fallback for a job that
 * fails without a code and message of its own.
 */
const failures: PoolFailures = {
  unknownTask: { code: "BACKGROUND_TASK_UNKNOWN", status: 400, message: "Unknown background operation." },
  closed: { code: "BACKGROUND_POOL_CLOSED", message: "Background service is stopping." },
  cancelled: { code: "BACKGROUND_CANCELLED", status: 499, message: "Operation cancelled." },
  busy: { code: "BACKGROUND_BUSY", message: "Background operations are busy. Try again shortly." },
  timeout: {
    code: "BACKGROUND_TIMEOUT",
    status: 504,
    message: "Background operation timed out. Try again shortly.",
  },
  notTransferred: {
    code: "BACKGROUND_INPUT_INVALID",
    status: 400,
    message: "Background input could not be transferred.",
  },
  notStarted: { code: "BACKGROUND_WORKER_FAILED", message: "Background worker could not start." },
  workerFailed: { code: "BACKGROUND_WORKER_FAILED", message: "Background worker failed. Try again shortly." },
  workerExited: { code: "BACKGROUND_WORKER_EXITED", message: "Background worker stopped. Try again shortly." },
  jobFailed: { code: "BACKGROUND_FAILED", status: 500, message: "Background operation failed." },
};
const inputInvalid: PoolFailure = {
  code: "BACKGROUND_INPUT_INVALID",
  status: 400,
  message: "Background input must be transferable data.",
};
const inputTooLarge: PoolFailure = {
  code: "BACKGROUND_INPUT_TOO_LARGE",
  status: 413,
  message: "Background input exceeds the supported size.",
};

/**
 * Adds the checks of limits and payload around a `JobPool`, which does the queueing, the timing
 * and the replacing of workers.
 */
export class BoundedWorkerPool {
  readonly #jobs: JobPool<"thread", Worker, Buffer<ArrayBuffer>>;
  readonly #maxInputBytes: number;

  constructor(options: BoundedWorkerPoolOptions) {
    const { filename, tasks, ...given } = options;
    // Given options replace the defaults. One that is passed as undefined replaces its default
    // too, and is then refused by the check below.
    const limits = {
      size: 2,
      maxQueue: 16,
      maxInputBytes: mebibyte,
      maxQueuedBytes: 4 * mebibyte,
      timeoutMs: 30_000,
      memoryMb: 128,
      ...given,
    };
    // The lower bounds. Only `size` has an upper one as well, which is 4.
    const least = { size: 1, maxQueue: 0, maxInputBytes: 1, maxQueuedBytes: 1, timeoutMs: 1, memoryMb: 16 };
    const valid =
      isAbsolute(filename) && tasks.length > 0 && limits.size <= 4 && areWholeNumbersOfAtLeast(limits, least);
    if (!valid) throw new Error("Invalid background worker limits");

    this.#maxInputBytes = limits.maxInputBytes;
    this.#jobs = new JobPool({
      tasks,
      limits,
      failures,
      // Handed over as a function because a worker lost to a crash, a time-out or an abort is
      // followed by a new one.
      startWorker: () => startWorkerThread(filename, limits.memoryMb),
      send: sendToThread,
    });
  }

  /** Answers what the worker answers. An aborted signal ends the job, and the worker that runs it. */
  run<Result>(task: string, payload: unknown, { signal }: { signal?: AbortSignal } = {}): Promise<Result> {
    // The payload is encoded inside this callback, before `run` returns, so later changes by the
    // caller do not reach the worker. What the callback throws arrives as a rejected promise.
    return this.#jobs.run(task, signal, () => {
      const input = this.#encode(payload);
      // An input of exactly the limit passes: by default 1,048,576 encoded bytes are taken and one
      // more is refused. The same length then counts towards `maxQueuedBytes`.
      if (input.byteLength > this.#maxInputBytes) throw poolError(inputTooLarge);
      return { kind: "thread", input, bytes: input.byteLength };
    });
  }

  close(): Promise<void> {
    return this.#jobs.close();
  }

  /**
   * Gives a payload that cannot be encoded, such as a function, the pool's own refusal, and keeps
   * the original error as its cause.
   */
  #encode(payload: unknown): Buffer<ArrayBuffer> {
    try {
      return encodePayload(payload);
    } catch (cause) {
      throw poolError(inputInvalid, cause);
    }
  }
}

/**
 * Looks only at the names in `least`, so other values go unchecked. A missing value becomes NaN
 * and fails, as do 1.5 and Infinity; -1 is whole but fails against a minimum of 0.
 */
export function areWholeNumbersOfAtLeast(values: Record<string, number>, least: Record<string, number>): boolean {
  return Object.entries(least).every(([name, minimum]) => {
    const value = Number(values[name]);
    return Number.isSafeInteger(value) && value >= minimum;
  });
}
