// Gives each request its id and its logger, and each answer the headers that keep browsers on the safe side.
import { randomUUID } from "node:crypto";
import type { Request, RequestHandler } from "express";
import { type Logger, withContext } from "../../../lib/kelo-structured-log.js";
import { isPublicSiteDocumentRequest } from "./publicSite.middleware.js";

const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

const safetyHeaders = {
  "X-Content-Type-Options": "nosniff",
  "X-Frame-Options": "DENY",
  "Referrer-Policy": "no-referrer",
  "Cache-Control": "no-store",
  "Cross-Origin-Opener-Policy": "same-origin",
  "Cross-Origin-Resource-Policy": "same-site",
  "Origin-Agent-Cluster": "?1",
  "Permissions-Policy": "accelerometer=(), camera=(), geolocation=(), gyroscope=(), microphone=(), payment=(), usb=()",
};

const dataPolicy = "default-src 'none'; frame-ancestors 'none'; base-uri 'none'";
const applicationPolicy = [
  "default-src 'self' blob:",
  "script-src 'self'",
  "worker-src 'self' blob:",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self' data:",
  "connect-src 'self'",
  "object-src 'none'",
  "base-uri 'self'",
  "frame-ancestors 'none'",
  "form-action 'self'",
].join("; ");

export function assignRequestIdAndHeaders(log: Logger): RequestHandler {
  return (request, response, next) => {
    const given = request.get("x-request-id");
    const requestId = given && uuid.test(given) ? given : randomUUID();
    request.requestId = requestId;
    // Asked anew for each line: the company's workspace is known only after a few steps.
    request.log = withContext(log, () => ({ requestId, tenant: request.tenant?.slug }));
    response.setHeader("X-Request-Id", requestId);
    response.setHeader("Content-Security-Policy", isHtmlNavigation(request) ? applicationPolicy : dataPolicy);
    for (const [name, value] of Object.entries(safetyHeaders)) response.setHeader(name, value);
    next();
  };
}

/** Someone opens a page, rather than a program asking for data: both use the same paths. */
export function isHtmlNavigation(request: Request): boolean {
  if (request.method !== "GET" && request.method !== "HEAD") return false;
  return (request.get("accept") ?? "").toLowerCase().includes("text/html") || isPublicSiteDocumentRequest(request);
}
