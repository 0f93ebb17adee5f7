// Work that repeats while the server runs, never twice at once.

export type PeriodicJob<Result> = {
  /** Runs at once and then again and again. Started a second time it goes on as before. */
  start: (intervalMs?: number) => void;
  /** A run that has begun finishes by itself. */
  stop: () => void;
  runOnce: () => Promise<Result | { skipped: true }>;
};

const shortestIntervalMs = 1000;

export function periodicJob<Result>(
  run: () => Promise<Result>,
  options: { intervalMs: number; isEnabled: () => boolean },
): PeriodicJob<Result> {
  let timer: NodeJS.Timeout | undefined;
  let running = false;

  const runOnce = async () => {
    if (running) return { skipped: true as const };
    running = true;
    try {
      return await run();
    } finally {
      running = false;
    }
  };
  return {
    start: (intervalMs = options.intervalMs) => {
      if (timer || !options.isEnabled()) return;
      timer = setInterval(() => void runOnce(), Math.max(shortestIntervalMs, intervalMs));
      // The timer alone must not keep a process alive that has nothing else to do.
      timer.unref();
      void runOnce();
    },
    stop: () => {
      clearInterval(timer);
      timer = undefined;
    },
    runOnce,
  };
}
