// Starts a worker thread and speaks with it. A thread gets plain data only: no settings, no secrets, no database.
import { existsSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { deserialize, serialize } from "node:v8";
import { type MessagePort, Worker } from "node:worker_threads";
import { installationRoot } from "../../../../lib/installationRoot.js";
import { errorMessage, field } from "../../errors.js";

type Request = { id: number; task: string; payload: Uint8Array };
type Tasks = Record<string, (payload: never) => unknown>;

/** The compiled script of a worker in `backend/src/workers`. Tests run from the sources, and compile the workers beforehand. */
export function workerScript(name: string): string {
  const compiled = fileURLToPath(new URL(`../../workers/${name}.js`, import.meta.url));
  return existsSync(compiled) ? compiled : join(installationRoot, ".cache/workers", `${name}.js`);
}

export function startWorkerThread(script: string, memoryMb: number): Worker {
  return new Worker(script, {
    execArgv: [],
    env: workerEnvironment(),
    resourceLimits: { maxOldGenerationSizeMb: memoryMb, stackSizeMb: 4 },
  });
}

export function workerEnvironment(): Record<string, string> {
  const { NODE_ENV = "production", TZ } = process.env;
  return { NODE_ENV, ...(TZ === undefined ? {} : { TZ }) };
}

/** The payload as it is sent: its size is known before, and later changes of the caller's objects cannot reach it. */
export const encodePayload = (payload: unknown): Buffer<ArrayBuffer> => serialize(payload);

/** Hands the bytes over instead of copying them once more. */
export function sendToThread(worker: Worker, job: { id: number; task: string; input: Buffer<ArrayBuffer> }): void {
  const request: Request = { id: job.id, task: job.task, payload: job.input };
  worker.postMessage(request, [job.input.buffer]);
}

/** The worker's side: answers each request once, with the task's result or its failure. */
export function answerRequests(port: MessagePort | null, tasks: Tasks): void {
  port?.on("message", async ({ id, task, payload }: Request) => {
    try {
      const work = tasks[task];
      if (!work) throw new Error(`The worker has no task ${task}.`);
      port.postMessage({ id, result: await Reflect.apply(work, undefined, [deserialize(payload)]) });
    } catch (error) {
      const failure = { code: field(error, "code"), status: field(error, "status"), message: errorMessage(error) };
      port.postMessage({ id, error: failure });
    }
  });
}
