// A worker that behaves and misbehaves on demand, for the tests of the worker pools.
import { setTimeout as wait } from "node:timers/promises";
import { parentPort, threadId } from "node:worker_threads";
import { answerRequests } from "../services/frame/workerThread.js";

answerRequests(parentPort, {
  echo: (payload: unknown) => payload,
  thread: () => threadId,
  wait: (milliseconds: number) => wait(milliseconds, threadId),
  fail: (failure: object) => {
    throw Object.assign(new Error(), failure);
  },
  crash: () => {
    setImmediate(() => {
      throw new Error("A fault outside the task");
    });
    return wait(60_000);
  },
  exit: () => process.exit(3),
  secrets: () => Object.keys(process.env).sort(),
});
