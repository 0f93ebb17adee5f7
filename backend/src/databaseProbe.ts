// Tells whether the database answers, without adding to its load when it is in trouble.
import { getControlPlaneClient } from "./database.js";
import { errorMessage, field } from "./errors.js";

export type DatabaseHealth = { ok: boolean; checkedAt: Date; latencyMs: number; code: string | null; message: string };

const lifeMilliseconds = 4000;
const timeoutMilliseconds = 2500;

let latest: DatabaseHealth | undefined;
let running: Promise<DatabaseHealth> | undefined;

/** Never fails. However many ask, one question at a time reaches the database. */
export function probeDatabaseConnection(): Promise<DatabaseHealth> {
  // Failures are kept as well as successes. The age counts from the end of the probe: after 3,999
  // ms the answer is reused, after 4,000 a new one is sought.
  if (latest && Date.now() - latest.checkedAt.getTime() < lifeMilliseconds) return Promise.resolve(latest);
  // Assigned before anything is awaited, so callers arriving meanwhile share the promise. It is
  // cleared only on fulfilment, which relies on probe turning its failures into results.
  running ??= probe().then((health) => {
    running = undefined;
    latest = health;
    return health;
  });
  return running;
}

async function probe(): Promise<DatabaseHealth> {
  const startedAt = Date.now();
  const outcome = (result: Pick<DatabaseHealth, "ok" | "code" | "message">): DatabaseHealth => ({
    ...result,
    checkedAt: new Date(),
    latencyMs: Date.now() - startedAt,
  });
  let timer: NodeJS.Timeout | undefined;
  const timedOut = new Promise<never>((_resolve, reject) => {
    const error = Object.assign(new Error("Database health check timed out."), { code: "DB_HEALTH_TIMEOUT" });
    timer = setTimeout(() => reject(error), timeoutMilliseconds);
  });
  try {
    // The client is obtained inside the try, so a failure to get it becomes an unhealthy result
    // too.
    await Promise.race([getControlPlaneClient().$queryRaw`SELECT 1`, timedOut]);
    return outcome({ ok: true, code: null, message: "Database connection is healthy." });
  } catch (error) {
    // An empty code also falls through to the error's name.
    const code = String(field(error, "code") || field(error, "name") || "DB_HEALTH_FAILED");
    return outcome({ ok: false, code, message: errorMessage(error) || "Database health check failed." });
  } finally {
    // When the query settles first, a timer left pending could keep the process alive for up to
    // 2.5 seconds.
    clearTimeout(timer);
  }
}
