// Closes a listener without cutting anybody off: what is being answered is finished first, within a limit.
import type { Server } from "node:http";

/** The main listener; on a desktop that shares its books, with the one that serves the office beside it. */
export type ApiListener = Server & { lanCompanion?: Server };

export type DrainResult = { drained: boolean; waitedMs: number };

type DrainOptions = { drainMs?: number; onForce?: (drainMs: number) => void };

const usualDrainMs = 15_000;
const reapEveryMs = 250;

export async function drainHttpServer(
  listener: ApiListener | null | undefined,
  options: DrainOptions = {},
): Promise<DrainResult> {
  if (!listener) return { drained: true, waitedMs: 0 };
  const { lanCompanion } = listener;
  delete listener.lanCompanion;
  const results = await Promise.all([listener, lanCompanion].map((server) => drain(server, options)));
  return {
    drained: results.every(({ drained }) => drained),
    waitedMs: Math.max(...results.map(({ waitedMs }) => waitedMs)),
  };
}

async function drain(server: Server | undefined, options: DrainOptions): Promise<DrainResult> {
  if (!server?.listening) return { drained: true, waitedMs: 0 };
  const startedAt = Date.now();
  const drainMs = options.drainMs || Number(process.env.KELO_SHUTDOWN_DRAIN_MS) || usualDrainMs;
  const closed = new Promise<true>((resolve) => {
    server.close(() => resolve(true));
  });
  // A connection kept open for a next request would otherwise hold the end up for as long as it may idle.
  server.closeIdleConnections();
  const reaper = setInterval(() => server.closeIdleConnections(), reapEveryMs).unref();
  let timer: NodeJS.Timeout | undefined;
  const timeIsUp = new Promise<false>((resolve) => {
    timer = setTimeout(() => resolve(false), drainMs);
  });
  const drained = await Promise.race([closed, timeIsUp]);
  clearInterval(reaper);
  clearTimeout(timer);
  if (!drained) {
    options.onForce?.(drainMs);
    server.closeAllConnections();
    await closed;
  }
  return { drained, waitedMs: Date.now() - startedAt };
}
