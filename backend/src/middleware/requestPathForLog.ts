// The path of a request for logs and stored errors, without its query: security links carry one-time credentials there.
import type { Request } from "express";

/** As it was asked for: below a router of its own, `path` lacks the beginning. */
export function requestPathForLog(request: Pick<Request, "url" | "originalUrl">): string {
  const path = String(request.originalUrl || request.url || "/").trim();
  return path.split(/[?#]/, 1)[0] || "/";
}
