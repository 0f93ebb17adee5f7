// How often a caller may ask: counted here, or in Redis for all servers together.
import express, { type Request } from "express";
import request from "supertest";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startRedis } from "../testing/redis.js";
import {
  createRateLimiter,
  limitAddresses,
  limitTenants,
  type RateLimitSettings,
  tenantUserKey,
} from "./rateLimit.middleware.js";

/**
 * The tests send real HTTP requests through a small Express app and compare short results: 200, or
 * status, seconds to wait and code. Three of them move a fake clock by hand to reach the exact
 * edges of a window. The last one runs on real time against a Redis server that it stops and
 * starts again. Limiters are made inside each test, after the environment they read has been set.
 */
let now = Date.now();
beforeEach(() => {
  now += 3_600_000;
  // Only Date is replaced; real timers go on running, so the HTTP requests can finish.
  vi.useFakeTimers({ toFake: ["Date"], now });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/** Each answer as its status, and after a refusal the seconds to wait. */
function callers(limiter: ReturnType<typeof createRateLimiter>, identify: (request: Request) => void = () => {}) {
  const app = express();
  app.use((incoming, _response, next) => {
    identify(incoming);
    next();
  });
  app.use(limiter, (_request, response) => void response.end());
  return async (path = "/x") => {
    const { status, headers, body } = await request(app).get(path);
    return status === 200 ? 200 : [status, Number(headers["retry-after"]), body.code];
  };
}

/**
 * The path serves as the caller's key, so "/a" and "/b" count as two callers.
 */
const byHeader = (settings: RateLimitSettings) => createRateLimiter({ key: ({ path }) => path, ...settings });

test("a window begins with a caller's first request, and a new one when it has ended", async () => {
  const ask = callers(byHeader({ max: 2, windowMs: 60_000 }));
  expect([await ask(), await ask()]).toEqual([200, 200]);
  // 39,500 ms of the window are left, which rounds up to 40 seconds.
  vi.setSystemTime(now + 20_500);
  expect(await ask()).toEqual([429, 40, "RATE_LIMITED"]);
  expect(await ask("/other")).toBe(200);
  // Exactly 60,000 ms after the first request the window is over: the limiter compares with "less
  // than".
  vi.setSystemTime(now + 60_000);
  expect(await ask()).toBe(200);
});

test("while there is no room for further callers, new ones are refused and known ones served", async () => {
  const ask = callers(byHeader({ maxKeys: 2, windowMs: 60_000 }));
  // "/a" and "/b" fill both places. "/c" is told to wait a full window, as no place is known to
  // come free sooner.
  expect([await ask("/a"), await ask("/b"), await ask("/c")]).toEqual([200, 200, [429, 60, "RATE_LIMITED"]]);
  expect(await ask("/a")).toBe(200);
  // Both windows have ended, so the sweep before the count empties the map and "/c" finds room.
  vi.setSystemTime(now + 60_000);
  expect(await ask("/c")).toBe(200);
});

test("probes are never refused, and a company's budget is its own", async () => {
  vi.stubEnv("KELO_RATE_LIMIT_MAX", "1");
  const anyone = callers(limitAddresses());
  // "/status" is no exempt probe here: it uses up the budget of one, and the next call is refused.
  expect([await anyone("/status"), await anyone("/healthz"), await anyone("/readyz")]).toEqual([200, 200, 200]);
  expect(await anyone("/status")).toEqual([429, 60, "RATE_LIMITED"]);

  vi.stubEnv("TENANT_RATE_LIMIT_MAX", "1");
  let slug = "shop";
  // The slug is read at each request, so changing it later turns the same app's caller into
  // another company, even with the same id.
  const member = callers(limitTenants(), (incoming) => {
    incoming.tenant = { id: 1, slug, databaseName: "tenant_shop" };
  });
  expect([await member(), await member("/status")]).toEqual([200, 200]);
  expect(await member()).toEqual([429, 60, "TENANT_RATE_LIMITED"]);
  slug = "mill";
  expect(await member()).toBe(200);
});

test("servers that share a store share the budget, and without the store nobody is let through", async () => {
  vi.useRealTimers();
  const redis = await startRedis();
  vi.stubEnv("KELO_RATE_LIMIT_REDIS_URL", redis.url);
  const settings = { max: 2, windowMs: 60_000, key: tenantUserKey, skip: ({ path }: Request) => path === "/healthz" };
  // Equal settings give equal scopes, so both limiters draw on one budget. The other code below
  // makes a scope of its own, and waiting for the connection with it uses up nothing of theirs.
  const [one, two] = [callers(createRateLimiter(settings)), callers(createRateLimiter(settings))];
  const another = callers(createRateLimiter({ ...settings, code: "OTHER" }));
  // Nobody waits for the store longer than a moment, and the first connection may take that.
  await expect.poll(another).toBe(200);
  expect([await one(), await two()]).toEqual([200, 200]);
  for (const ask of [one, two])
    expect(await ask()).toEqual([429, expect.toSatisfy((seconds) => seconds > 30 && seconds <= 60), "RATE_LIMITED"]);
  // A different limit and window also change the scope, so this count starts afresh although the
  // caller's key is the same.
  const brief = callers(createRateLimiter({ ...settings, max: 1, windowMs: 2000 }));
  expect([await brief(), await brief()]).toEqual([200, [429, expect.any(Number), "RATE_LIMITED"]]);
  await expect.poll(brief).toBe(200);

  await redis.stop();
  const startedAt = Date.now();
  const unavailable = [503, 2, "RATE_LIMIT_STORE_UNAVAILABLE"];
  // The skip test comes before the store is asked, so "/healthz" is answered even while the store
  // is down.
  expect(await Promise.all([one(), two(), one("/healthz")])).toEqual([unavailable, unavailable, 200]);
  expect(Date.now() - startedAt).toBeLessThan(10_000);
  // The same port is needed because the stubbed URL still points there.
  const again = await startRedis(redis.port);
  await expect.poll(one).toBe(200);
  await again.stop();
});
