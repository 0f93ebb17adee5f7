// The queue behind every pool of workers: a bounded number of jobs waits, each worker runs one at a time, and a worker
// that fails, hangs or is no longer wanted is thrown away with its job.
import { createHttpError, type HttpError } from "../../errors.js";

/** One worker, a thread or a program: it answers each job once, by the job's id. */
export type PoolWorker = {
  on(event: "message", listener: (answer: WorkerAnswer) => void): unknown;
  on(event: "error" | "exit", listener: () => void): unknown;
  /** While it has a job, a worker keeps the server's process alive. */
  ref(): void;
  unref(): void;
  terminate(): Promise<unknown>;
};

/** The result has the type that the caller of `run` names: no type reaches across the border between threads. */
export type WorkerAnswer = { id: number; result: never; error?: WorkerFailure };
export type WorkerFailure = { code?: string; status?: number; message?: string };

export type PoolFailure = { code: string; message: string; status?: number };
export type PoolFailures = Record<
  | "unknownTask"
  | "closed"
  | "cancelled"
  | "busy"
  | "timeout"
  | "notTransferred"
  | "notStarted"
  | "workerFailed"
  | "workerExited"
  | "jobFailed",
  PoolFailure
>;

export type PoolLimits = { size: number; maxQueue: number; maxQueuedBytes: number; timeoutMs: number };

/** What a job takes along: its input in the form that its kind of worker reads, and the bytes it holds while waiting. */
export type JobInput<Kind extends string, Input> = { kind: Kind; input: Input; bytes: number };

type Options<Kind extends string, Worker extends PoolWorker, Input> = {
  tasks: readonly string[];
  limits: PoolLimits;
  failures: PoolFailures;
  startWorker: (kind: Kind) => Worker;
  send: (worker: Worker, job: { id: number; task: string; input: Input }) => void;
};

type Job<Kind extends string, Input> = JobInput<Kind, Input | undefined> & {
  id: number;
  task: string;
  finish: (outcome: { error: HttpError } | { result: never }) => void;
};

type Slot<Kind extends string, Worker, Input> = {
  worker: Worker;
  kind: Kind;
  job: Job<Kind, Input> | null;
  retired: boolean;
};

export class JobPool<Kind extends string, Worker extends PoolWorker, Input> {
  readonly #options: Options<Kind, Worker, Input>;
  readonly #slots = new Set<Slot<Kind, Worker, Input>>();
  readonly #terminations = new Set<Promise<void>>();
  #queue: Job<Kind, Input>[] = [];
  #queuedBytes = 0;
  #lastId = 0;
  #closed = false;

  constructor(options: Options<Kind, Worker, Input>) {
    this.#options = options;
  }

  /** Measures and copies the input only for a job that could still run. The time-out includes the time spent waiting. */
  async run<Result>(
    task: string,
    signal: AbortSignal | undefined,
    prepare: () => JobInput<Kind, Input>,
  ): Promise<Result> {
    const { tasks, limits, failures } = this.#options;
    if (!tasks.includes(task)) throw poolError(failures.unknownTask);
    if (this.#closed) throw poolError(failures.closed);
    if (signal?.aborted) throw poolError(failures.cancelled);
    const prepared = prepare();
    const saturated = this.#slots.size >= limits.size && ![...this.#slots].some((slot) => !slot.job);
    const full = this.#queue.length >= limits.maxQueue || this.#queuedBytes + prepared.bytes > limits.maxQueuedBytes;
    if (saturated && full) throw poolError(failures.busy);

    return new Promise((resolve, reject) => {
      const abort = () => this.#cancel(job, failures.cancelled);
      const timer = setTimeout(() => this.#cancel(job, failures.timeout), limits.timeoutMs);
      const job: Job<Kind, Input> = {
        ...prepared,
        id: ++this.#lastId,
        task,
        finish(outcome) {
          clearTimeout(timer);
          signal?.removeEventListener("abort", abort);
          job.input = undefined;
          if ("error" in outcome) reject(outcome.error);
          else resolve(outcome.result);
        },
      };
      signal?.addEventListener("abort", abort, { once: true });
      this.#queue.push(job);
      this.#queuedBytes += job.bytes;
      this.#dispatch();
    });
  }

  /** For good: waiting and running jobs fail. Completes when every worker has stopped. */
  async close(): Promise<void> {
    const { closed } = this.#options.failures;
    this.#closed = true;
    for (const job of this.#queue.splice(0)) job.finish({ error: poolError(closed) });
    this.#queuedBytes = 0;
    for (const slot of [...this.#slots]) this.#retire(slot, closed);
    await Promise.all(this.#terminations);
  }

  #dispatch(): void {
    const { failures, send } = this.#options;
    for (let job = this.#queue[0]; job && !this.#closed; job = this.#queue[0]) {
      let slot: Slot<Kind, Worker, Input> | null;
      try {
        slot = this.#idleSlot(job.kind);
      } catch (cause) {
        this.#leaveQueue(job);
        job.finish({ error: poolError(failures.notStarted, cause) });
        continue;
      }
      if (!slot) return;
      this.#leaveQueue(job);
      slot.job = job;
      slot.worker.ref();
      try {
        if (job.input !== undefined) send(slot.worker, { id: job.id, task: job.task, input: job.input });
        job.input = undefined;
      } catch {
        this.#retire(slot, failures.notTransferred);
      }
    }
  }

  /** Null when the job must wait. An idle worker of another kind gives way, or the job might wait for ever. */
  #idleSlot(kind: Kind): Slot<Kind, Worker, Input> | null {
    const idle = [...this.#slots].filter((slot) => !slot.job);
    const fitting = idle.find((slot) => slot.kind === kind);
    if (fitting) return fitting;
    if (this.#slots.size >= this.#options.limits.size) {
      const other = idle[0];
      if (!other) return null;
      this.#stop(other);
    }
    return this.#spawn(kind);
  }

  #spawn(kind: Kind): Slot<Kind, Worker, Input> {
    const { failures, startWorker } = this.#options;
    const slot: Slot<Kind, Worker, Input> = { worker: startWorker(kind), kind, job: null, retired: false };
    this.#slots.add(slot);
    slot.worker.on("message", (answer) => this.#receive(slot, answer));
    slot.worker.on("error", () => this.#retire(slot, failures.workerFailed));
    slot.worker.on("exit", () => this.#retire(slot, failures.workerExited));
    slot.worker.unref();
    return slot;
  }

  #receive(slot: Slot<Kind, Worker, Input>, { id, result, error }: WorkerAnswer): void {
    const { job } = slot;
    // An answer can arrive after its job was given up.
    if (slot.retired || !job || job.id !== id) return;
    slot.job = null;
    slot.worker.unref();
    job.finish(error ? { error: answeredError(error, this.#options.failures.jobFailed) } : { result });
    this.#dispatch();
  }

  #cancel(job: Job<Kind, Input>, failure: PoolFailure): void {
    if (this.#queue.includes(job)) {
      this.#leaveQueue(job);
      job.finish({ error: poolError(failure) });
      return;
    }
    const slot = [...this.#slots].find((candidate) => candidate.job === job);
    if (slot) this.#retire(slot, failure);
  }

  #retire(slot: Slot<Kind, Worker, Input>, failure: PoolFailure): void {
    if (slot.retired) return;
    const { job } = slot;
    slot.job = null;
    this.#stop(slot);
    job?.finish({ error: poolError(failure) });
    this.#dispatch();
  }

  #stop(slot: Slot<Kind, Worker, Input>): void {
    slot.retired = true;
    this.#slots.delete(slot);
    const termination: Promise<void> = slot.worker
      .terminate()
      .then(
        () => undefined,
        () => undefined,
      )
      .finally(() => this.#terminations.delete(termination));
    this.#terminations.add(termination);
  }

  #leaveQueue(job: Job<Kind, Input>): void {
    this.#queue = this.#queue.filter((waiting) => waiting !== job);
    this.#queuedBytes -= job.bytes;
  }
}

/** Shown to the person even on a server fault: it says what to do. */
export function poolError({ code, message, status = 503 }: PoolFailure, cause?: unknown): HttpError {
  return createHttpError(message, { code, status, expose: true, cause });
}

function answeredError(answered: WorkerFailure, fallback: PoolFailure): HttpError {
  return poolError({
    code: answered.code || fallback.code,
    message: answered.message || fallback.message,
    status: answered.status || fallback.status,
  });
}
