// The path of a request for logs and stored errors, without its query: security links carry one-time credentials there.
import type { Request } from "express";

export function requestPathForLog(request: Pick<Request, "path" | "url" | "originalUrl">): string {
  const path = String(request.path || request.originalUrl || request.url || "/").trim();
  return path.split(/[?#]/, 1)[0] || "/";
}
