// Takes the heavy calculations off the server's event loop: onto worker threads, or into the native program where there is one.
import { isAbsolute } from "node:path";
import { Worker } from "node:worker_threads";
import type { ReportGroup, ReportRow } from "../../kelo/report-preparation.js";
import { areWholeNumbersOfAtLeast } from "./boundedWorkerPool.js";
import { JobPool, type PoolFailure, type PoolFailures, poolError } from "./jobPool.js";
import { KeloNativeWorker, NATIVE_TASKS } from "./keloNativeWorker.js";
import { resolveNativeExecutable } from "./nativeArtifact.js";
import { encodePayload, sendToThread, startWorkerThread, workerScript } from "./workerThread.js";

/**
 * Encodes a payload, checks its size and chooses by task and length between a thread and the
 * native program, while `JobPool` does the queueing, the time-outs and the replacing of workers.
 * The encoding sits in a callback that `JobPool` calls only after its first checks, so an unknown
 * or already cancelled job is never encoded. The kind chosen there later decides which worker is
 * started and in which form `send` hands the input over. The functions at the end share one pool,
 * built at the first use and dropped on closing.
 */
export type KeloTask = "bank-review" | "report-groups" | "schedule-production";

export type KeloWorkerPoolOptions = {
  size?: number;
  maxQueue?: number;
  maxQueuedBytes?: number;
  maxInputBytes?: number;
  timeoutMs?: number;
  /**
   * Left out, the path comes from the environment; null or an empty string means threads only.
   */
  nativeExecutable?: string | null;
};
type RunOptions = { signal?: AbortSignal };

/** Bytes for a thread, JSON text for the native program. */
type Input = Buffer<ArrayBuffer> | string;

const mebibyte = 1024 * 1024;
const threadMemoryMb = 128;
/** The program reads lines of up to 1 MiB, and the request has a few words around the payload. */
const longestNativePayload = mebibyte - 128;

/**
 * An entry without a status is answered with 503, the default of `poolError`.
 */
const failures: PoolFailures = {
  unknownTask: { code: "KELO_JOB_UNKNOWN", status: 400, message: "Unknown calculation." },
  closed: { code: "KELO_POOL_CLOSED", message: "Calculation service is stopping." },
  cancelled: { code: "KELO_JOB_CANCELLED", status: 499, message: "Calculation cancelled." },
  busy: { code: "KELO_QUEUE_FULL", message: "Calculations are busy. Try again shortly." },
  timeout: { code: "KELO_JOB_TIMEOUT", status: 504, message: "Calculation timed out; narrow the selection." },
  notTransferred: { code: "KELO_JOB_INPUT", status: 400, message: "Calculation input could not be transferred." },
  notStarted: { code: "KELO_WORKER_FAILED", message: "Calculation worker could not start." },
  workerFailed: { code: "KELO_WORKER_FAILED", message: "Calculation worker failed." },
  workerExited: { code: "KELO_WORKER_EXITED", message: "Calculation worker stopped." },
  jobFailed: { code: "KELO_JOB_FAILED", status: 500, message: "Calculation failed." },
};
const inputInvalid: PoolFailure = {
  code: "KELO_JOB_INPUT",
  status: 400,
  message: "Calculation input must contain plain transferable data.",
};
const inputTooLarge: PoolFailure = {
  code: "KELO_JOB_TOO_LARGE",
  status: 422,
  message: "Calculation input is too large; narrow the selection.",
};

export class KeloWorkerPool {
  readonly nativeExecutable: string | null;
  readonly #jobs: JobPool<"thread" | "native", Worker | KeloNativeWorker, Input>;
  /**
   * The limit for a single job; `maxQueuedBytes` limits the sum of those waiting.
   */
  readonly #maxInputBytes: number;

  constructor({ nativeExecutable, ...given }: KeloWorkerPoolOptions = {}) {
    const limits = {
      size: 2,
      maxQueue: 16,
      maxQueuedBytes: 32 * mebibyte,
      maxInputBytes: 8 * mebibyte,
      timeoutMs: 30_000,
      ...given,
    };
    // `maxQueue` may be 0: a job is then accepted only if a worker is idle or another may still be
    // started.
    const least = { size: 1, maxQueue: 0, maxQueuedBytes: 1, maxInputBytes: 1, timeoutMs: 1 };
    if (limits.size > 8 || !areWholeNumbersOfAtLeast(limits, least)) throw new Error("Invalid calculation pool limits");
    const executable = nativeExecutable === undefined ? process.env.KELO_NATIVE_EXECUTABLE : nativeExecutable;
    if (executable && !isAbsolute(executable)) throw new Error("KELO_NATIVE_EXECUTABLE must be an absolute path");

    this.nativeExecutable = executable || null;
    this.#maxInputBytes = limits.maxInputBytes;
    this.#jobs = new JobPool({
      tasks: ["bank-review", ...NATIVE_TASKS],
      limits,
      failures,
      // A constructor that throws here, as for a manifest that does not fit, fails only the job
      // that needed the worker, with `notStarted`.
      startWorker: (kind) =>
        kind === "native" && executable
          ? new KeloNativeWorker(executable)
          : startWorkerThread(workerScript("keloCalculation.worker"), threadMemoryMb),
      // `run` pairs each kind with its form of input, so one branch fits. A pair that fits neither
      // would send nothing, and the job would hang until its time-out.
      send: (worker, { id, task, input }) => {
        if (worker instanceof Worker && typeof input !== "string") sendToThread(worker, { id, task, input });
        else if (worker instanceof KeloNativeWorker && typeof input === "string") worker.postTask(id, task, input);
      },
    });
  }

  run<Result>(task: KeloTask, payload: unknown, { signal }: RunOptions = {}): Promise<Result> {
    return this.#jobs.run(task, signal, () => {
      // Done for native jobs too: this size is the one held against the limit and counted in the
      // queue.
      const bytes = encoded(() => encodePayload(payload));
      if (bytes.byteLength > this.#maxInputBytes) throw poolError(inputTooLarge);
      if (this.nativeExecutable && NATIVE_TASKS.includes(task)) {
        const text = encoded(() => JSON.stringify(payload));
        // Counted in bytes, not characters: "é" is one character but two bytes. A longer text
        // falls through to a thread.
        if (Buffer.byteLength(text) <= longestNativePayload) {
          return { kind: "native", input: text, bytes: bytes.byteLength };
        }
      }
      return { kind: "thread", input: bytes, bytes: bytes.byteLength };
    });
  }

  close(): Promise<void> {
    return this.#jobs.close();
  }
}

let shared: KeloWorkerPool | null = null;

/** The result is what the task's rule gives: the caller names its type, and checks its figures. */
export async function runKeloTask<Result>(task: KeloTask, payload: unknown, options?: RunOptions): Promise<Result> {
  // Being async, this turns an error while the pool is built into a rejection.
  return sharedPool().run(task, payload, options);
}

export function runPreparedReportTask(
  payload: { rows: readonly ReportRow[]; types: readonly string[] },
  options?: RunOptions,
): Promise<ReportGroup[]> {
  return runKeloTask("report-groups", payload, options);
}

/** Whether short calculations are worth handing over too. */
export function hasNativeKelo(): boolean {
  // Asking builds the shared pool but starts no worker; that waits for the first job.
  return sharedPool().nativeExecutable !== null;
}

export async function closeKeloWorkers(): Promise<void> {
  const pool = shared;
  // Cleared before the wait, so that a call made meanwhile gets a new pool and not the closing
  // one.
  shared = null;
  await pool?.close();
}

function sharedPool(): KeloWorkerPool {
  // Null is passed on as it is, which keeps the constructor from reading the environment again.
  shared ??= new KeloWorkerPool({ nativeExecutable: resolveNativeExecutable() });
  return shared;
}

/**
 * What cannot be encoded, such as a cycle or a BigInt in JSON, is the caller's mistake: a 400 with
 * the original error as its cause.
 */
function encoded<Encoded>(encode: () => Encoded): Encoded {
  try {
    return encode();
  } catch (cause) {
    throw poolError(inputInvalid, cause);
  }
}
