// Counts requests in Redis, so that all servers of a deployment share one budget. Nobody waits for it longer than a moment.
import { Redis } from "ioredis";
import { serviceUnavailable } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";

const patienceMilliseconds = 1500;

/** One step for Redis: two servers that count at the same moment cannot lose the end of the window. */
const countScript = `local count = redis.call("INCR", KEYS[1])
if count == 1 then redis.call("PEXPIRE", KEYS[1], ARGV[1]) end
return {count, redis.call("PTTL", KEYS[1])}`;

let client: { url: string; redis: Redis } | undefined;
let connecting: Promise<unknown> | undefined;

export function configured(): boolean {
  return Boolean(process.env.KELO_RATE_LIMIT_REDIS_URL);
}

/** The key's count in its present window, this request included, and the whole seconds until the window ends. */
export async function consume(
  scope: string,
  key: string,
  windowMs: number,
): Promise<{ count: number; retryAfter: number }> {
  const redis = await readyClient();
  const digest = sha256Hex(JSON.stringify([scope, key]));
  const answer = await redis.eval(countScript, 1, `kelo:rate:${digest}`, windowMs);
  const [count, remainingMs] = Array.isArray(answer) ? answer.map(Number) : [];
  if (count === undefined || remainingMs === undefined) throw storeUnavailable();
  return { count, retryAfter: Math.max(1, Math.ceil(remainingMs / 1000)) };
}

async function readyClient(): Promise<Redis> {
  const redis = currentClient();
  if (redis.status === "ready") return redis;
  if (redis.status === "wait" || redis.status === "end") {
    connecting = redis
      .connect()
      .catch(() => undefined)
      .finally(() => {
        connecting = undefined;
      });
  }
  // After a first failure it tries again by itself, and nobody waits for that.
  if (connecting) await withinPatience(connecting);
  if (!isReady(redis)) throw storeUnavailable();
  return redis;
}

function currentClient(): Redis {
  const url = process.env.KELO_RATE_LIMIT_REDIS_URL ?? "";
  if (client?.url === url) return client.redis;
  client?.redis.disconnect();
  const redis = new Redis(url, {
    lazyConnect: true,
    enableOfflineQueue: false,
    connectTimeout: patienceMilliseconds,
    commandTimeout: patienceMilliseconds,
    // Sent again after a broken connection, a request would count twice.
    autoResendUnfulfilledCommands: false,
    maxRetriesPerRequest: 0,
    retryStrategy: (attempt) => Math.min(1000, 100 * attempt),
  });
  // Not logged: the text of these errors can hold the address with its password.
  redis.on("error", () => {});
  client = { url, redis };
  return redis;
}

function isReady(redis: Redis): boolean {
  return redis.status === "ready";
}

function withinPatience(work: Promise<unknown>): Promise<unknown> {
  let timer: NodeJS.Timeout | undefined;
  const timeIsUp = new Promise((resolve) => {
    timer = setTimeout(resolve, patienceMilliseconds);
  });
  return Promise.race([work, timeIsUp]).finally(() => clearTimeout(timer));
}

function storeUnavailable() {
  return serviceUnavailable("RATE_LIMIT_STORE_UNAVAILABLE", { code: "RATE_LIMIT_STORE_UNAVAILABLE" });
}
