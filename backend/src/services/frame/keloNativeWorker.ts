// Runs the native calculation program and speaks with it, one line of JSON each way. To the pool it looks like a worker thread.
// Whatever the program does against the rules ends it at once: a wrong figure would be worse than none.
import { type ChildProcessByStdio, spawn } from "node:child_process";
import { EventEmitter, once } from "node:events";
import { Socket } from "node:net";
import { tmpdir } from "node:os";
import type { Readable, Writable } from "node:stream";
import { createHttpError, field } from "../../errors.js";
import type { WorkerAnswer } from "./jobPool.js";
import { validateNativeArtifact } from "./nativeArtifact.js";
import { workerEnvironment } from "./workerThread.js";

/** What the pool may hand to a native program; its manifest says which of them it can do. */
export const NATIVE_TASKS: readonly string[] = ["report-groups", "schedule-production"];

const longestAnswerBytes = 16 * 1024 * 1024;
const lineFeed = 10;

type Events = { message: [WorkerAnswer]; error: [Error]; exit: [number | null] };

export class KeloNativeWorker extends EventEmitter<Events> {
  readonly #program: ChildProcessByStdio<Writable, Readable, Readable>;
  readonly #tasks: readonly string[];
  #line: Buffer[] = [];
  #lineBytes = 0;
  #requestId: number | null = null;
  #ended = false;
  #failed = false;

  constructor(executable: string) {
    super();
    const { productionTasks } = validateNativeArtifact(executable);
    this.#tasks = NATIVE_TASKS.filter((task) => productionTasks.includes(task));
    this.#program = spawn(executable, [], {
      cwd: tmpdir(),
      env: workerEnvironment(),
      stdio: ["pipe", "pipe", "pipe"],
      windowsHide: true,
    });
    this.#program.once("exit", (code) => this.#end(code));
    this.#program.on("error", () => {
      this.#fail();
      // A program that never started does not end either.
      if (this.#program.pid === undefined) this.#end(null);
    });
    this.#program.stdin.on("error", () => this.#fail());
    this.#program.stdout.on("data", (chunk: Buffer) => this.#receive(chunk));
    // It may repeat amounts and names of the calculation, so nobody keeps it.
    this.#program.stderr.resume();
  }

  /** The payload is JSON text already. One request at a time. */
  postTask(id: number, task: string, encodedPayload: string): void {
    if (this.#requestId !== null || !this.#tasks.includes(task) || !Number.isSafeInteger(id)) throw driverFailure();
    this.#requestId = id;
    this.#program.stdin.write(`{"id":${id},"task":${JSON.stringify(task)},"payload":${encodedPayload}}\n`);
  }

  ref(): void {
    this.#program.ref();
    for (const pipe of this.#pipes()) pipe.ref();
  }

  unref(): void {
    this.#program.unref();
    for (const pipe of this.#pipes()) pipe.unref();
  }

  async terminate(): Promise<void> {
    if (this.#ended) return;
    this.ref();
    const ended = once(this, "exit");
    this.#program.kill("SIGKILL");
    await ended;
  }

  #receive(chunk: Buffer): void {
    let rest = chunk;
    while (rest.length > 0 && !this.#failed) {
      const end = rest.indexOf(lineFeed);
      const piece = end < 0 ? rest : rest.subarray(0, end);
      this.#line.push(piece);
      this.#lineBytes += piece.length;
      if (this.#lineBytes > longestAnswerBytes) this.#fail();
      else if (end >= 0) this.#answer(this.#line.length === 1 ? piece : Buffer.concat(this.#line));
      rest = end < 0 ? rest.subarray(rest.length) : rest.subarray(end + 1);
    }
  }

  #answer(line: Buffer): void {
    const answer = parseAnswer(line);
    if (!answer || this.#requestId === null || answer.id !== this.#requestId) {
      this.#fail();
      return;
    }
    this.#line = [];
    this.#lineBytes = 0;
    this.#requestId = null;
    this.emit("message", answer);
  }

  #fail(): void {
    if (this.#failed || this.#ended) return;
    this.#failed = true;
    this.emit("error", driverFailure());
    this.#program.kill("SIGKILL");
  }

  #end(code: number | null): void {
    this.#ended = true;
    this.emit("exit", code);
  }

  #pipes(): Socket[] {
    const { stdin, stdout, stderr } = this.#program;
    return [stdin, stdout, stderr].filter((pipe) => pipe instanceof Socket);
  }
}

/** Null unless it holds either a result or a proper error. */
function parseAnswer(line: Buffer): WorkerAnswer | null {
  try {
    const answer = JSON.parse(line.toString("utf8"));
    if (Object.hasOwn(answer, "result") === Object.hasOwn(answer, "error")) return null;
    const { error } = answer;
    const proper = typeof field(error, "code") === "string" && typeof field(error, "message") === "string";
    return Object.hasOwn(answer, "error") && !proper ? null : answer;
  } catch {
    return null;
  }
}

const driverFailure = () =>
  createHttpError("Native calculation worker failed.", { code: "KELO_NATIVE_WORKER", status: 500 });
