// A write that moves money runs once for each key its sender gives it: a repeat gets the first answer back.
import type { Request, RequestHandler, Response } from "express";
import { stableStringify } from "../../../lib/canonicalJson.js";
import { dayMilliseconds, hourMilliseconds } from "../../../lib/durations.js";
import { bookRequestContext } from "../bookRequestContext.js";
import { field } from "../errors.js";
import { sha256Hex } from "../security/digest.js";

/**
 * Remembers the answer to a write under the sender's key combined with tenant, book, person,
 * method and path. An entry is stored before the handler runs, with a null answer, so a repeat in
 * the meantime is refused as in progress. rememberAnswer then wraps response.json to fill the
 * entry on success or drop it from status 400 upwards. The parsed body, the signed-in user and the
 * book scope feed the lookup, so they must be set earlier in the chain.
 */
type Entry = { fingerprint: string; cachedAt: number; answer: { status: number; body: unknown } | null };

const lifeMilliseconds = dayMilliseconds;
const longestKey = 256;
/** Kept by this process alone: it serves the desktop and every deployment of one process. */
const entries = new Map<string, Entry>();

// Only frees memory, since a lookup tests the age itself. unref keeps the timer from holding the
// process open.
setInterval(removeExpired, hourMilliseconds).unref();

export const idempotent: RequestHandler = (request, response, next) => {
  const key = (request.get("idempotency-key") || request.get("x-idempotency-key") || "").trim();
  if (!key) return next();
  if (key.length > longestKey) {
    return refuse(response, 400, "IDEMPOTENCY_KEY_INVALID", "Idempotency-Key must be 256 characters or fewer.");
  }

  const scopeKey = scopeKeyOf(request, key);
  const fingerprint = fingerprintOf(request);
  const earlier = entries.get(scopeKey);
  if (earlier && !isExpired(earlier)) {
    if (earlier.fingerprint !== fingerprint) {
      const text = "This Idempotency-Key was already used with a different payload.";
      return refuse(response, 409, "IDEMPOTENCY_PAYLOAD_MISMATCH", text);
    }
    if (!earlier.answer) {
      const text = "A request with this Idempotency-Key is already in progress. Retry after a moment.";
      return refuse(response, 409, "IDEMPOTENCY_IN_PROGRESS", text);
    }
    response.setHeader("X-Idempotency-Replayed", "true");
    response.status(earlier.answer.status).json(earlier.answer.body);
    return;
  }

  const entry: Entry = { fingerprint, cachedAt: Date.now(), answer: null };
  // No await lies between the lookup and this line, so two simultaneous requests cannot both find
  // the key unused.
  entries.set(scopeKey, entry);
  rememberAnswer(response, scopeKey, entry);
  try {
    next();
  } catch (error) {
    forget(scopeKey, entry);
    throw error;
  }
};

/** Stores the body as the handler gives it. Masking comes after, and again for whoever asks for the replay. */
function rememberAnswer(response: Response, scopeKey: string, entry: Entry): void {
  const sendJson = response.json.bind(response);
  response.json = (body: unknown) => {
    if (response.statusCode >= 400) {
      forget(scopeKey, entry);
    } else {
      entry.answer = { status: response.statusCode, body };
      // The day counts from the answer, not from the arrival of the request.
      entry.cachedAt = Date.now();
    }
    return sendJson(body);
  };
  // A client that went away leaves its entry: the handler's transaction may still commit.
  response.once("finish", () => {
    // Catches error answers that were sent without response.json.
    if (response.statusCode >= 400 && !entry.answer) forget(scopeKey, entry);
  });
}

function scopeKeyOf(request: Request, key: string): string {
  const scope = bookRequestContext.current();
  const tenant = field(request, "tenant");
  // As a JSON array the parts keep their borders and places, so neighbouring values cannot run
  // together into another request's key.
  return JSON.stringify([
    field(tenant, "id") ?? null,
    field(tenant, "slug") ?? null,
    field(tenant, "databaseName") ?? null,
    scope?.legalEntityId ?? field(request.body, "legalEntityId") ?? request.query.legalEntityId ?? null,
    scope?.bookId ?? request.get("x-accounting-book-id") ?? null,
    request.authUserId ?? null,
    request.method.toUpperCase(),
    request.originalUrl.split("?", 1)[0],
    key,
  ]);
}

function fingerprintOf(request: Request): string {
  const payload = stableStringify({ body: request.body ?? null, query: request.query ?? null });
  return sha256Hex(payload);
}

function refuse(response: Response, status: number, code: string, error: string): void {
  response.status(status).json({ error, code });
}

function forget(scopeKey: string, entry: Entry): void {
  // A slow request may outlive its entry and fail after a newer one took the same key; the
  // identity test keeps the newer one.
  if (entries.get(scopeKey) === entry) entries.delete(scopeKey);
}

function isExpired(entry: Entry): boolean {
  return entry.cachedAt < Date.now() - lifeMilliseconds;
}

function removeExpired(): void {
  for (const [scopeKey, entry] of entries) if (isExpired(entry)) entries.delete(scopeKey);
}
