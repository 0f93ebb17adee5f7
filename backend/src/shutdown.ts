// Ends the process in order: nothing new is taken in, what has begun is finished, and the database is left last.
import { disconnectDatabase } from "./database.js";
import { errorMessage } from "./errors.js";
import { type ApiListener, drainHttpServer } from "./httpDrain.js";
import { beginDraining } from "./lifecycle.js";
import { logger } from "./logging.js";
import { closeBackupWorkers } from "./services/backup/backupWork.service.js";
import { flushAuditEvents } from "./services/frame/auditStorage.service.js";
import { closeKeloWorkers } from "./services/frame/keloWorkerPool.js";
import { closePasswordWorkers } from "./services/identity/passwordWork.js";

/** Its timer never keeps the process alive, and started twice it runs once. */
export type BackgroundJob = { start: () => void; stop: () => void };

export function registerShutdownHooks(listener: ApiListener, backgroundJobs: readonly BackgroundJob[]): void {
  let stopping = false;
  const gracefulShutdown = async (signal: string, exitCode: number): Promise<void> => {
    if (stopping) return;
    stopping = true;
    logger.info("Backend shutdown requested", { signal, exitCode });
    beginDraining();
    stopJobs(backgroundJobs, signal);
    await drainListener(listener, signal);
    // Requests that still finished have used them until now.
    await closeKeloWorkers();
    await closePasswordWorkers();
    await closeBackupWorkers();
    await flushAuditEvents();
    await disconnectDatabase();
    process.exit(exitCode);
  };

  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => void gracefulShutdown(signal, 0));
  process.on("uncaughtException", (error) => {
    logger.error("Uncaught exception", { message: errorMessage(error), err: error });
    void gracefulShutdown("uncaughtException", 1);
  });
  process.on("unhandledRejection", (reason) => {
    logger.error("Unhandled promise rejection", { message: errorMessage(reason), err: reason ?? null });
  });
  // Keeps a run in a terminal alive. Elsewhere the input is closed, and reading it would end the process.
  if (process.stdin.isTTY) process.stdin.resume();
}

function stopJobs(jobs: readonly BackgroundJob[], signal: string): void {
  for (const job of jobs) {
    try {
      job.stop();
    } catch (error) {
      logger.warn("Background job stop warning", { signal, message: errorMessage(error) });
    }
  }
}

async function drainListener(listener: ApiListener, signal: string): Promise<void> {
  try {
    const result = await drainHttpServer(listener, {
      onForce: (drainMs) => logger.warn("Drain window elapsed; closing remaining connections", { signal, drainMs }),
    });
    logger.info("HTTP server drained", { signal, ...result });
  } catch (error) {
    logger.warn("HTTP server close warning", { signal, message: errorMessage(error) });
  }
}
