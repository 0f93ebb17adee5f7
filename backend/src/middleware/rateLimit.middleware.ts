// Limits how many requests a caller may make in a window of time: here, or in a store that all servers share.
import type { Request, RequestHandler, Response } from "express";
import { sha256Hex } from "../security/digest.js";
import * as sharedRateLimit from "../services/frame/sharedRateLimit.service.js";

export type RateLimitSettings = {
  windowMs?: number;
  max?: number;
  /** The most callers that this process counts at once. */
  maxKeys?: number;
  key?: (request: Request) => string;
  skip?: (request: Request) => boolean;
  code?: string;
  message?: string;
  /** Names the limiter in the shared store. By default its settings do, so that all servers of a deployment agree. */
  scope?: string;
  store?: Pick<typeof sharedRateLimit, "configured" | "consume">;
};

type Bucket = { count: number; startedAt: number };
type Refusal = { status: number; retryAfter: number; body: Record<string, unknown> };

const leastBetweenSweepsMs = 30_000;
const leastBetweenForcedSweepsMs = 1000;

export function createRateLimiter(settings: RateLimitSettings = {}): RequestHandler {
  const windowMs = positive(settings.windowMs, 60_000);
  const max = positive(settings.max, 600);
  const maxKeys = positive(settings.maxKeys, 10_000);
  const keyOf = settings.key ?? defaultKey;
  const store = settings.store ?? sharedRateLimit;
  const { code = "RATE_LIMITED", message = "Too many requests. Please slow down and try again shortly." } = settings;
  const scope = settings.scope ?? JSON.stringify([code, windowMs, max, message, keyIdentity(keyOf)]);
  const buckets = new Map<string, Bucket>();
  let sweptAt = 0;

  const overBudget = (request: Request, retryAfter: number): Refusal => ({
    status: 429,
    retryAfter,
    body: { error: "Too Many Requests", message, code, requestId: request.requestId },
  });

  const countShared = async (request: Request): Promise<Refusal | null> => {
    try {
      const { count, retryAfter } = await store.consume(scope, keyOf(request), windowMs);
      return count > max ? overBudget(request, retryAfter) : null;
    } catch {
      // Counting here instead would give each server a budget of its own, just when something is wrong.
      return { status: 503, retryAfter: 2, body: storeUnavailable };
    }
  };

  const sweep = (now: number) => {
    sweptAt = now;
    for (const [key, bucket] of buckets) if (now - bucket.startedAt >= windowMs) buckets.delete(key);
  };

  const countHere = (request: Request): Refusal | null => {
    const now = Date.now();
    if (now - sweptAt >= Math.max(windowMs, leastBetweenSweepsMs)) sweep(now);
    const key = keyOf(request);
    const bucket = buckets.get(key);
    if (bucket && now - bucket.startedAt < windowMs) {
      bucket.count += 1;
      const secondsLeft = Math.max(1, Math.ceil((bucket.startedAt + windowMs - now) / 1000));
      return bucket.count > max ? overBudget(request, secondsLeft) : null;
    }
    if (!bucket && buckets.size >= maxKeys) {
      // A flood of new callers must not make every request search the full map.
      if (now - sweptAt >= leastBetweenForcedSweepsMs) sweep(now);
      if (buckets.size >= maxKeys) {
        return { status: 429, retryAfter: Math.ceil(windowMs / 1000), body: { code, message } };
      }
    }
    buckets.set(key, { count: 1, startedAt: now });
    return null;
  };

  return async (request, response, next) => {
    if (settings.skip?.(request)) return next();
    const refusal = store.configured() ? await countShared(request) : countHere(request);
    if (refusal) refuse(response, refusal);
    else next();
  };
}

/** Every caller of the API, before anything is known but the address. */
export function limitAddresses(): RequestHandler {
  return createRateLimiter({
    windowMs: Number(process.env.KELO_RATE_LIMIT_WINDOW_MS),
    max: Number(process.env.KELO_RATE_LIMIT_MAX),
    // Refused, these would have a busy server taken out or restarted.
    skip: ({ path }) => path === "/healthz" || path === "/readyz",
  });
}

export function limitTenants(): RequestHandler {
  return createRateLimiter({
    windowMs: Number(process.env.TENANT_RATE_LIMIT_WINDOW_MS),
    max: Number(process.env.TENANT_RATE_LIMIT_MAX) || 3000,
    key: tenantAggregateKey,
    code: "TENANT_RATE_LIMITED",
    message: "This organization has made too many requests. Please slow down and try again shortly.",
    skip: ({ tenant, path }) => !tenant || path === "/status",
  });
}

/** Each address by itself; once a request belongs to a company's workspace, each address within it. */
export function defaultKey(request: Request): string {
  const address = request.ip ?? request.socket.remoteAddress ?? "unknown";
  return request.tenant ? `${request.tenant.slug}:${address}` : address;
}

/** One budget for a whole company, so that none can starve the others on its server. */
export function tenantAggregateKey(request: Request): string {
  return request.tenant?.slug ?? "unknown";
}

export function tenantUserKey(request: Request): string {
  const tenant = request.tenant?.id ?? request.tenant?.slug ?? "local";
  return JSON.stringify([tenant, request.authUserId === undefined ? "anonymous" : String(request.authUserId)]);
}

const storeUnavailable = {
  code: "RATE_LIMIT_STORE_UNAVAILABLE",
  message: "Request protection is temporarily unavailable. Retry shortly.",
};

function refuse(response: Response, { status, retryAfter, body }: Refusal): void {
  response.setHeader("Retry-After", String(retryAfter));
  response.status(status).json(body);
}

/** The same in every process that runs this version, also for a function written in place. */
function keyIdentity(keyOf: (request: Request) => string): string {
  return sha256Hex(keyOf.toString()).slice(0, 16);
}

function positive(value: number | undefined, fallback: number): number {
  return Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : fallback;
}
